/* The close of bets, when every station writes at once and the ball is on its way. */

set term ^ ;

/* "counter,amount;" as often as needed. */
create or alter procedure COUNT_TOGETHER(address varchar(24), counts varchar(4000))
as
declare comma integer;
declare semicolon integer;
begin
  while (counts <> '') do
  begin
    comma = position(',' in counts);
    semicolon = position(';' in counts);
    execute procedure INC_DIGITAL_CNT(address, substring(counts from 1 for comma - 1),
                                      substring(counts from comma + 1 for semicolon - comma - 1));
    counts = substring(counts from semicolon + 1);
  end
end^

/* All of it but the grid, which the station inserts in the same transaction: on a slow line every further question
   could make the bets late. Anything but 0 is to be rolled back: -5 they are late, RES_CLOSED_MS after the close;
   -6 the station was cut off and finds bets in its name; else what C_CRE_TRANS says of RES_ACCOUNT. */
create or alter procedure C_CLOSE_BETS(station varchar(24), game bigint, cashable bigint, playable bigint,
                                       seconds integer, was_cut_off integer, counts varchar(4000))
returns (RESULT integer, RES_CREDITS bigint, RES_ACCOUNT integer, RES_CLOSED_MS bigint, RES_TRANSACTION bigint)
as
begin
  RESULT = 0;
  RES_TRANSACTION = current_transaction;
  if (seconds <> 0) then execute procedure C_BETS_IN_TIME(game, seconds) returning_values RESULT;
  if (RESULT <> 0) then
  begin
    select datediff(millisecond from GAME_P30_START to current_timestamp) from GAME_PHASE_DATA
     where GAME_ID = GAME_NUMBER(:game) into RES_CLOSED_MS;
    exit;
  end
  if (was_cut_off = 1 and exists(select 1 from BETS_HISTORY
                                  where GAME_ID = :game and CLIENT_IP = :station and SETTLED is null)) then
  begin
    RESULT = -6;
    exit;
  end
  for select 11, :cashable from RDB$DATABASE union all select 10, :playable from RDB$DATABASE
        into RES_ACCOUNT, RES_CREDITS
  do if (RES_CREDITS > 0) then
  begin
    execute procedure C_CRE_TRANS('Roulette', game, station, WHEEL_ADDRESS(), RES_CREDITS, RES_ACCOUNT)
      returning_values RESULT;
    if (RESULT <> 0) then exit;
  end
  execute procedure COUNT_TOGETHER(station, counts);
  execute procedure WRITE_LOG(station, game, 1, 'Saved bets to database');
  select coalesce(sum(COUNTER_VALUE), 0) from DIGITAL_COUNTERS
   where CLIENT_IP = :station and COUNTER_INDEX in (10, 11) into RES_CREDITS;
end^

set term ; ^
