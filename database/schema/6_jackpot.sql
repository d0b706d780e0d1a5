/* The jackpot that all stations of the wheel feed and may win.

   A jackpot is ACTIVE or OFF, and WIN from its hit until it is reset. A station is IN once its bet of GAME_ID plays
   for it, then OUT, or WIN until its prize is handed out and PAID after that; TIMEOUT when another wheel had won
   the jackpot by then.

   CASE and IIF fill their texts with blanks to one length; trim() takes them off again. */

/* A won and reset jackpot stays for the report under the name 'GOLD 12'. */
create table JACKPOT_PHASE_DATA (
  JACKPOT_ID varchar(40) not null,
  STATUS varchar(20) not null,
  POT_VALUE_MONEY numeric(18,6) default 0 not null,
  RELOAD_VALUE_MONEY numeric(18,6) default 0 not null,
  ENABLED smallint default 1 not null,
  WIN_TIME timestamp,
  WIN_COUNT integer,
  SHARE_CENTS bigint,
  LAST_UPDATE timestamp,
  DESCRIPTION varchar(250),
  constraint PK_JACKPOT_PHASE_DATA primary key (JACKPOT_ID));

/* NUMBERS: those on which the bet is large enough to win, as ' 5 17 '; null leaves it to CHANCE, which wins below
   1 / J_GOLD_FREQUENCY. POT_ADD and RELOAD_ADD are what the bet has brought. LUCKY_NUMBER: on which its game has won
   the jackpot, -1 for none, told by the master of another wheel; null until then. */
create table JACKPOT_CLIENTS (
  JACKPOT_ID varchar(40) not null,
  CLIENT_IP varchar(40) not null,
  STATUS varchar(20) not null,
  LAST_UPDATE timestamp,
  GAME_ID integer,
  NUMBERS varchar(120),
  CHANCE double precision,
  LUCKY_NUMBER smallint,
  CREDIT_CENTS integer,
  POT_ADD numeric(18,6),
  RELOAD_ADD numeric(18,6),
  PRIZE_CENTS bigint,
  constraint PK_JACKPOT_CLIENTS primary key (JACKPOT_ID, CLIENT_IP));

create index IX_JACKPOT_CLIENTS_CLIENT on JACKPOT_CLIENTS (CLIENT_IP, STATUS);

/* All stations bet within two seconds. They only add rows here, so that none waits for the pot's row. */
create table JACKPOT_QUEUE (
  JQ_ID bigint not null,
  JACKPOT_ID varchar(40) not null,
  POT_ADD numeric(18,6) not null,
  RELOAD_ADD numeric(18,6) not null,
  constraint PK_JACKPOT_QUEUE primary key (JQ_ID));

/* What a station of this wheel has won and not been paid yet: written with the draw, 0 again with the payment,
   -1 while an older station waits for other winners. Prizes that another server has drawn leave no other trace
   here, so they are counted. */
create table JACKPOT_OWED (
  CLIENT_IP varchar(24) not null,
  OWED_CENTS bigint not null,
  FORCED integer not null,
  PRIZES_ELSEWHERE integer default 0 not null,
  GAME_ID integer,
  constraint PK_JACKPOT_OWED primary key (CLIENT_IP));

create sequence JACKPOT_QUEUE_ID;
create sequence JACKPOT_HISTORY_ID;

set term ^ ;

create or alter trigger JACKPOT_PHASE_DATA_CHANGED for JACKPOT_PHASE_DATA before update
as
begin
  new.LAST_UPDATE = current_timestamp;
end^

/* J_GOLD_FREQUENCY and the like; 0 when it isn't set. */
create or alter function JACKPOT_SETTING(jackpot varchar(40), name varchar(40)) returns bigint
as
declare setting bigint;
begin
  select RES_NUM_VALUE from GET_PARAM(WHEEL_ADDRESS(), 'J_' || :jackpot || '_' || :name, 11) into setting;
  return coalesce(setting, 0);
end^

/* 'R1.' of 'R1.Station7': games are counted by each wheel. */
create or alter function JACKPOT_WHEEL(client varchar(40)) returns varchar(40)
as
begin
  return left(client, maxvalue(0, position('Station' in client) - 1));
end^

create or alter function OWN_WHEEL returns varchar(40)
as
declare wheel varchar(40);
begin
  select RES_STR_VALUE from GET_PARAM(WHEEL_ADDRESS(), 'J_GOLD_GROUP_ID', 11) into wheel;
  return wheel;
end^

/* On which number the bet's game has won the jackpot, -1 for none; null while its number is to come. */
create or alter function JACKPOT_OUTCOME(client varchar(40), game integer, told smallint) returns smallint
as
begin
  if (JACKPOT_WHEEL(client) = OWN_WHEEL()) then
    select iif(WIN_NUMBER = LUCKY_NUMBER, LUCKY_NUMBER, -1) from GAME_PHASE_DATA
     where GAME_ID = :game and WIN_NUMBER is not null into told;
  return told;
end^

/* Is the number of the bet's game still to come? Another wheel's master may be unable to tell it, but no game lasts
   that long. */
create or alter function IS_JACKPOT_BET_OPEN(client varchar(40), game integer, placed timestamp,
                                             told smallint = null) returns boolean
as
declare is_open boolean;
begin
  if (JACKPOT_WHEEL(client) = OWN_WHEEL()) then
    select WIN_NUMBER is null and GAME_P41_START is null from GAME_PHASE_DATA where GAME_ID = :game into is_open;
  return coalesce(is_open, told is null and placed > dateadd(-2 minute to current_timestamp));
end^

/* At random a bet wins whose CHANCE is below that: none while the pot is too small or too few play. */
create or alter function JACKPOT_ODDS_NOW(jackpot varchar(40)) returns double precision
as
declare frequency bigint;
declare pot numeric(18,6);
declare players integer;
begin
  frequency = JACKPOT_SETTING(jackpot, 'FREQUENCY');
  select POT_VALUE_MONEY + coalesce((select sum(POT_ADD) from JACKPOT_QUEUE where JACKPOT_ID = :jackpot), 0)
    from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot into pot;
  select count(*) from JACKPOT_CLIENTS
   where JACKPOT_ID = :jackpot and LAST_UPDATE between dateadd(-2 minute to current_timestamp) and current_timestamp
    into players;
  return iif(frequency > 0 and pot >= JACKPOT_SETTING(jackpot, 'MIN_POT')
             and players >= JACKPOT_SETTING(jackpot, 'MIN_PLAYERS'), 1e0 / frequency, 0);
end^

/* With its number a game's bets have won or lost, by the pot of that moment, whenever their stations ask. */
create or alter trigger JACKPOT_ODDS_ARE_FIXED for GAME_PHASE_DATA before insert or update
as
begin
  if (old.WIN_NUMBER is null and new.WIN_NUMBER is not null) then new.JACKPOT_ODDS = JACKPOT_ODDS_NOW('GOLD');
end^

/* The master of another wheel tells how its last game has ended. A bet that has lost wins no later pot. */
create or alter procedure J_TELL_OUTCOME(wheel varchar(40), game integer, lucky smallint)
returns (RES_RESULT integer)
as
begin
  update JACKPOT_CLIENTS set LUCKY_NUMBER = :lucky, CHANCE = iif(CHANCE >= JACKPOT_ODDS_NOW(JACKPOT_ID), 1, CHANCE)
   where STATUS = 'IN' and GAME_ID = :game and JACKPOT_WHEEL(CLIENT_IP) = :wheel and LUCKY_NUMBER is null;
  RES_RESULT = 0;
  suspend;
end^

/* Bets open once more, and everybody may have seen the number that wins. */
create or alter trigger LUCKY_NUMBER_WAS_SEEN for GAME_PHASE_DATA before update
as
declare is_double_zero integer;
begin
  if (old.GAME_P30_START is not null and new.GAME_P30_START is null and old.LUCKY_NUMBER >= 0
      and JACKPOT_SETTING('GOLD', 'LUCKY_WHILE_BETS_OPEN') = 0) then
  begin
    select RES_NUM_VALUE from GET_PARAM(WHEEL_ADDRESS(), 'IS_DOUBLE_ZERO', 11) into is_double_zero;
    new.LUCKY_NUMBER = floor(rand() * iif(is_double_zero = 0, 37, 38));
  end
end^

/* Moves the queue into the pot; what exceeds the largest pot, or comes after the shares were fixed, is for the
   next one. */
create or alter procedure J_COLLECT(jackpot varchar(40))
as
declare pot_add numeric(18,6);
declare reload_add numeric(18,6);
declare pot numeric(18,6) = 0;
declare reload numeric(18,6) = 0;
declare excess numeric(18,6) = 0;
declare largest bigint;
begin
  for select POT_ADD, RELOAD_ADD from JACKPOT_QUEUE where JACKPOT_ID = :jackpot into pot_add, reload_add
    as cursor BET
  do
  begin
    pot = pot + pot_add;
    reload = reload + reload_add;
    delete from JACKPOT_QUEUE where current of BET;
  end
  if (pot <> 0 or reload <> 0) then
  begin
    largest = JACKPOT_SETTING(jackpot, 'MAX_POT');
    select case when SHARE_CENTS is not null then :pot
                when :largest > 0 then minvalue(maxvalue(:pot, 0), maxvalue(0, POT_VALUE_MONEY + :pot - :largest))
                else 0 end
      from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot into excess;
    update JACKPOT_PHASE_DATA
       set POT_VALUE_MONEY = maxvalue(0, POT_VALUE_MONEY + :pot - :excess),
           RELOAD_VALUE_MONEY = maxvalue(0, RELOAD_VALUE_MONEY + :reload + :excess)
     where JACKPOT_ID = :jackpot;
  end
end^

/* What was bet for the jackpot goes back with the stake. */
create or alter procedure J_TAKE_BACK(jackpot varchar(40), client varchar(40), game integer)
as
declare pot_add numeric(18,6);
declare reload_add numeric(18,6);
begin
  update JACKPOT_CLIENTS set STATUS = 'OUT'
   where JACKPOT_ID = :jackpot and CLIENT_IP = :client and GAME_ID = :game and STATUS = 'IN'
  returning POT_ADD, RELOAD_ADD into pot_add, reload_add;
  if (pot_add <> 0 or reload_add <> 0) then
    insert into JACKPOT_QUEUE(JQ_ID, JACKPOT_ID, POT_ADD, RELOAD_ADD)
    values (next value for JACKPOT_QUEUE_ID, :jackpot, -:pot_add, -:reload_add);
end^

/* Does the bet win when its game has won the jackpot on the lucky number, or on none (-1)? It answers the same
   whoever asks, and as often as he asks. */
create or alter function JACKPOT_HITS(jackpot varchar(40), client varchar(40), game integer, numbers varchar(120),
                                      chance double precision, lucky integer) returns boolean
as
declare odds double precision;
begin
  if (numbers is not null) then return coalesce(position(' ' || lucky || ' ' in numbers) > 0, false);
  if (JACKPOT_WHEEL(client) = OWN_WHEEL()) then
    select iif(WIN_NUMBER is null, null, coalesce(JACKPOT_ODDS, 0)) from GAME_PHASE_DATA where GAME_ID = :game
      into odds;
  return coalesce(chance < coalesce(odds, JACKPOT_ODDS_NOW(jackpot)), false);
end^

/* Fixes the winners' prizes, in whole credits of each. The rest is for the next pot. */
create or alter procedure J_FIX_SHARES(jackpot varchar(40))
as
declare winners integer;
declare share bigint;
declare prizes bigint;
begin
  execute procedure J_COLLECT(jackpot);
  select count(*) from JACKPOT_CLIENTS where JACKPOT_ID = :jackpot and STATUS = 'WIN' into winners;
  select floor(POT_VALUE_MONEY * 100 / maxvalue(:winners, 1)) from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot
    into share;
  update JACKPOT_CLIENTS set PRIZE_CENTS = :share - mod(:share, maxvalue(coalesce(CREDIT_CENTS, 1), 1))
   where JACKPOT_ID = :jackpot and STATUS = 'WIN';
  select coalesce(sum(PRIZE_CENTS), 0), coalesce(max(PRIZE_CENTS), 0) from JACKPOT_CLIENTS
   where JACKPOT_ID = :jackpot and STATUS = 'WIN' into prizes, share;
  update JACKPOT_PHASE_DATA
     set STATUS = 'WIN', WIN_TIME = coalesce(WIN_TIME, current_timestamp), WIN_COUNT = :winners, SHARE_CENTS = :share,
         RELOAD_VALUE_MONEY = RELOAD_VALUE_MONEY + POT_VALUE_MONEY - :prizes / 100.00,
         POT_VALUE_MONEY = :prizes / 100.00
   where JACKPOT_ID = :jackpot;
end^

/* The station's bet has hit. Whoever else has hit in that game has won with it, and needs neither power nor a line
   for that. */
create or alter procedure J_WIN(jackpot varchar(40), client varchar(40), game integer, lucky integer)
as
begin
  update JACKPOT_CLIENTS set STATUS = 'WIN', LAST_UPDATE = current_timestamp
   where JACKPOT_ID = :jackpot and STATUS = 'IN'
     and (CLIENT_IP = :client or (GAME_ID = :game and JACKPOT_WHEEL(CLIENT_IP) = JACKPOT_WHEEL(:client)
                                  and JACKPOT_HITS(:jackpot, CLIENT_IP, GAME_ID, NUMBERS, CHANCE, :lucky)));
  execute procedure J_FIX_SHARES(jackpot);
end^

/* Draws for whoever has won and doesn't ask: the next game's winner may not take his pot. */
create or alter procedure J_DRAW_DUE(jackpot varchar(40))
as
declare client varchar(40);
declare game integer;
declare lucky integer;
begin
  if (exists(select 1 from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot and STATUS = 'WIN')) then exit;
  select first 1 CLIENT_IP, GAME_ID, OUTCOME
    from (select CLIENT_IP, GAME_ID, NUMBERS, CHANCE, JACKPOT_OUTCOME(CLIENT_IP, GAME_ID, LUCKY_NUMBER) as OUTCOME
            from JACKPOT_CLIENTS where JACKPOT_ID = :jackpot and STATUS = 'IN')
   where OUTCOME is not null and JACKPOT_HITS(:jackpot, CLIENT_IP, GAME_ID, NUMBERS, CHANCE, OUTCOME)
   order by GAME_ID
    into client, game, lucky;
  if (client is not null) then execute procedure J_WIN(jackpot, client, game, lucky);
end^

/* 0 the bet is placed, -1 unknown jackpot, -2 it is off, -3 won and not reset, -4 no amount. */
create or alter procedure J_BET(jackpot varchar(40), client varchar(40), cents bigint, game integer = null,
                                numbers varchar(120) = null, credit_cents integer = null)
returns (RES_RESULT integer, RES_CAPTION varchar(250))
as
declare status varchar(20);
declare enabled smallint;
declare pot_add numeric(18,6);
declare reload_add numeric(18,6);
begin
  /* Its last bet may have won while nobody could ask. */
  if (exists(select 1 from JACKPOT_CLIENTS
              where JACKPOT_ID = :jackpot and CLIENT_IP = :client and STATUS = 'IN' and GAME_ID < :game)) then
    execute procedure J_DRAW_DUE(jackpot);
  select STATUS, ENABLED from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot into status, enabled;
  if (status is null) then begin RES_RESULT = -1; RES_CAPTION = 'Unknown jackpot.'; end
  else if (enabled = 0) then begin RES_RESULT = -2; RES_CAPTION = 'The jackpot is off.'; end
  else if (status = 'WIN') then begin RES_RESULT = -3; RES_CAPTION = 'The jackpot is won and must be reset first.'; end
  else if (coalesce(cents, 0) <= 0) then begin RES_RESULT = -4; RES_CAPTION = 'No amount for the jackpot.'; end
  else
  begin
    RES_RESULT = 0;
    RES_CAPTION = 'Jackpot bet is placed.';
    execute procedure J_TAKE_BACK(jackpot, client, game);  /* whoever bets anew in a game bets once */
    /* Both settings are hundredths of a percent, the pots are money. */
    pot_add = cents * JACKPOT_SETTING(jackpot, 'INCREMENT_PERCENT_CENTS') / 1000000.000000;
    reload_add = cents * JACKPOT_SETTING(jackpot, 'RELOAD_POT_PERCENT_CENTS') / 1000000.000000;
    update or insert into JACKPOT_CLIENTS(JACKPOT_ID, CLIENT_IP, STATUS, LAST_UPDATE, GAME_ID, NUMBERS, CHANCE,
                                          LUCKY_NUMBER, CREDIT_CENTS, POT_ADD, RELOAD_ADD, PRIZE_CENTS)
    values (:jackpot, :client, 'IN', current_timestamp, :game, :numbers, rand(), null, :credit_cents, :pot_add,
            :reload_add, null);
    if (pot_add <> 0 or reload_add <> 0) then
      insert into JACKPOT_QUEUE(JQ_ID, JACKPOT_ID, POT_ADD, RELOAD_ADD)
      values (next value for JACKPOT_QUEUE_ID, :jackpot, :pot_add, :reload_add);
  end
  suspend;
end^

/* The prize that waits for the station, also in a jackpot that was reset meanwhile; else the bet that it has in play.
   No row when there is neither. */
create or alter procedure J_ENTRY(jackpot varchar(40), client varchar(40))
returns (RES_JACKPOT varchar(40), RES_STATUS varchar(20), RES_GAME_ID integer, RES_NUMBERS varchar(120),
         RES_CHANCE double precision)
as
begin
  for select first 1 JACKPOT_ID, STATUS, GAME_ID, NUMBERS, CHANCE from JACKPOT_CLIENTS
       where CLIENT_IP = :client and STATUS in ('IN', 'WIN')
         and (JACKPOT_ID = :jackpot or JACKPOT_ID starting with :jackpot || ' ')
       order by STATUS descending, LAST_UPDATE
        into RES_JACKPOT, RES_STATUS, RES_GAME_ID, RES_NUMBERS, RES_CHANCE
  do suspend;
end^

/* Draws for the station's bet, unless that is done, and hands out its prize, once: pay it in the same transaction.
   lucky is the number on which its game has won the jackpot, -1 for none. Older stations leave it null and say with
   forced that they have won (1) or lost (2); probability says nothing, it has always been 1. 0 lost, 2 won. -1 unknown jackpot, -2 no jackpot bet was placed. */
create or alter procedure J_GAMBLE(jackpot varchar(40), client varchar(40), forced integer, probability bigint,
                                   lucky integer = null)
returns (RES_RESULT integer, RES_CAPTION varchar(250), RES_WIN_CENTS bigint, RES_GAME_ID integer)
as
declare live varchar(40);
declare jackpot_status varchar(20);
declare status varchar(20);
declare numbers varchar(120);
declare prize bigint;
declare winners integer;
declare chance double precision;
declare is_hit boolean;
begin
  live = jackpot;
  RES_WIN_CENTS = 0;
  select STATUS from JACKPOT_PHASE_DATA where JACKPOT_ID = :live into jackpot_status;
  select RES_JACKPOT, RES_STATUS, RES_GAME_ID, RES_NUMBERS, RES_CHANCE from J_ENTRY(:live, :client)
    into jackpot, status, RES_GAME_ID, numbers, chance;

  if (jackpot_status is null) then begin RES_RESULT = -1; RES_CAPTION = 'Unknown jackpot.'; end
  else if (status is null) then begin RES_RESULT = -2; RES_CAPTION = 'No jackpot bet was placed.'; end
  else
  begin
    if (status = 'IN') then
    begin
      chance = coalesce(chance, rand());  /* it was placed before an update */
      is_hit = iif(lucky is null and forced in (1, 2), forced = 1,
                   JACKPOT_HITS(jackpot, client, RES_GAME_ID, numbers, chance, lucky));
      status = trim(case when not is_hit then 'OUT' when jackpot_status = 'WIN' then 'TIMEOUT' else 'WIN' end);
      if (status = 'WIN') then execute procedure J_WIN(jackpot, client, RES_GAME_ID, lucky);
    end
    RES_RESULT = iif(status = 'WIN', 2, 0);
    RES_CAPTION = trim(iif(status = 'OUT', 'Jackpot not won.', 'The jackpot was already won.'));
    if (status = 'WIN') then
    begin
      select SHARE_CENTS from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot into prize;
      if (prize is null) then execute procedure J_FIX_SHARES(jackpot);  /* an older station has waited */
      select coalesce(C.PRIZE_CENTS, J.SHARE_CENTS), J.WIN_COUNT
        from JACKPOT_CLIENTS C join JACKPOT_PHASE_DATA J on J.JACKPOT_ID = C.JACKPOT_ID
       where C.JACKPOT_ID = :jackpot and C.CLIENT_IP = :client into RES_WIN_CENTS, winners;
      RES_CAPTION = winners || ' player(s) won the jackpot.';  /* begins with the number */
      status = 'PAID';
    end
    update JACKPOT_CLIENTS set STATUS = :status, LAST_UPDATE = current_timestamp
     where JACKPOT_ID = :jackpot and CLIENT_IP = :client;
  end
  suspend;
end^

/* 0 the jackpot runs. One that wasn't won keeps its pot: it is the players' money. -1 unknown jackpot. A prize that
   isn't paid yet waits in the won jackpot; a bet that is in play goes on for the new one. */
create or alter procedure J_RESET(jackpot varchar(40))
returns (RES_RESULT integer, RES_CAPTION varchar(250), RES_WAS_WON smallint)
as
declare status varchar(20);
declare share bigint;
declare history varchar(40);
declare largest bigint;
declare excess numeric(18,6) = 0;
begin
  select STATUS, SHARE_CENTS from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot into status, share;
  RES_WAS_WON = iif(status = 'WIN', 1, 0);
  if (status is null) then begin RES_RESULT = -1; RES_CAPTION = 'Unknown jackpot.'; end
  else if (status <> 'WIN') then begin RES_RESULT = 0; RES_CAPTION = 'The jackpot was not won, the pot stays.'; end
  else
  begin
    RES_RESULT = 0;
    RES_CAPTION = 'The jackpot is reset.';
    if (share is null) then execute procedure J_FIX_SHARES(jackpot);  /* the report tells what is still owed */
    execute procedure J_COLLECT(jackpot);
    history = left(jackpot, 28) || ' ' || next value for JACKPOT_HISTORY_ID;
    insert into JACKPOT_PHASE_DATA(JACKPOT_ID, STATUS, POT_VALUE_MONEY, RELOAD_VALUE_MONEY, ENABLED, WIN_TIME,
                                   WIN_COUNT, SHARE_CENTS, LAST_UPDATE, DESCRIPTION)
    select :history, STATUS, POT_VALUE_MONEY, 0, 0, WIN_TIME, WIN_COUNT, SHARE_CENTS, current_timestamp,
           WIN_COUNT || ' player(s) won ' || cast(SHARE_CENTS / 100.00 as numeric(18,2)) || ' each'
      from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot;
    update JACKPOT_CLIENTS set STATUS = 'OUT'
     where JACKPOT_ID = :jackpot and STATUS = 'IN'
       and not IS_JACKPOT_BET_OPEN(CLIENT_IP, GAME_ID, LAST_UPDATE, LUCKY_NUMBER);
    update JACKPOT_CLIENTS set JACKPOT_ID = :history where JACKPOT_ID = :jackpot and STATUS <> 'IN';
    /* What a full pot could not take may be too much for the next one as well. */
    largest = JACKPOT_SETTING(jackpot, 'MAX_POT');
    if (largest > 0) then
      select maxvalue(0, RELOAD_VALUE_MONEY - :largest) from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot
        into excess;
    update JACKPOT_PHASE_DATA
       set STATUS = trim(iif(ENABLED = 0, 'OFF', 'ACTIVE')), POT_VALUE_MONEY = RELOAD_VALUE_MONEY - :excess,
           RELOAD_VALUE_MONEY = JACKPOT_SETTING(:jackpot, 'POT_RELOAD_INIT_CENTS') / 100.00 + :excess,
           WIN_TIME = null, WIN_COUNT = null, SHARE_CENTS = null
     where JACKPOT_ID = :jackpot;
  end
  suspend;
end^

/* 0 set. -1 unknown jackpot. -2 it is won, or bets are in play: they are for the pot that their players have seen.
   Stations need a second to store theirs, so the close of bets is what counts. */
create or alter procedure J_SET_TO_VALUE(jackpot varchar(40), cents bigint)
returns (RES_RESULT integer, RES_CAPTION varchar(250))
as
declare status varchar(20);
declare old_pot numeric(18,2);
begin
  execute procedure J_DRAW_DUE(jackpot);
  select STATUS from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot into status;
  if (status is null) then begin RES_RESULT = -1; RES_CAPTION = 'Unknown jackpot.'; end
  else if (status = 'WIN') then begin RES_RESULT = -2; RES_CAPTION = 'The jackpot is won and must be reset first.'; end
  else if (exists(select 1 from JACKPOT_CLIENTS
                   where JACKPOT_ID = :jackpot and STATUS = 'IN'
                     and IS_JACKPOT_BET_OPEN(CLIENT_IP, GAME_ID, LAST_UPDATE, LUCKY_NUMBER))
           or exists(select 1 from GAME_PHASE_DATA
                      where GAME_P41_START is null and GAME_P30_START is not null and WIN_NUMBER is null)) then
  begin
    RES_RESULT = -2;
    RES_CAPTION = 'Bets are in play for the jackpot.';
  end
  else
  begin
    update JACKPOT_PHASE_DATA set POT_VALUE_MONEY = :cents / 100.00 where JACKPOT_ID = :jackpot
    returning old.POT_VALUE_MONEY into old_pot;
    RES_RESULT = 0;
    RES_CAPTION = 'The jackpot was set from ' || old_pot || ' to ' || cast(:cents / 100.00 as numeric(18,2)) || '.';
  end
  suspend;
end^

/* Both amounts may be negative; -1 when a pot would fall below 0 or there is none. */
create or alter procedure J_ADD_TO_POT(jackpot varchar(40), pot_cents bigint, reload_cents bigint)
returns (RES_RESULT integer, RES_CAPTION varchar(250))
as
begin
  update JACKPOT_PHASE_DATA
     set POT_VALUE_MONEY = POT_VALUE_MONEY + :pot_cents / 100.00,
         RELOAD_VALUE_MONEY = RELOAD_VALUE_MONEY + :reload_cents / 100.00
   where JACKPOT_ID = :jackpot and POT_VALUE_MONEY + :pot_cents / 100.00 >= 0
     and RELOAD_VALUE_MONEY + :reload_cents / 100.00 >= 0;
  RES_RESULT = iif(row_count = 0, -1, 0);
  RES_CAPTION = trim(iif(RES_RESULT = 0, 'The pots are changed.', 'The pots can not be changed so.'));
  suspend;
end^

/* Leaves the parameters alone: the panel that calls this holds their rows on its other connection. */
create or alter procedure J_ON_OFF(jackpot varchar(40), is_on integer)
returns (RES_RESULT integer, RES_CAPTION varchar(250))
as
begin
  update JACKPOT_PHASE_DATA
     set ENABLED = iif(:is_on = 0, 0, 1),
         STATUS = trim(case when STATUS = 'WIN' then 'WIN' when :is_on = 0 then 'OFF' else 'ACTIVE' end)
   where JACKPOT_ID = :jackpot;
  RES_RESULT = iif(row_count = 0, -1, 0);
  RES_CAPTION = trim(case when RES_RESULT < 0 then 'Unknown jackpot.' when is_on = 0 then 'The jackpot is off.'
                          else 'The jackpot is on.' end);
  suspend;
end^

/* Also moves the placed bets into the pot, and draws what is due, so the caller must commit. */
create or alter procedure J_STATUS(jackpot varchar(40))
returns (RES_POT_VALUE_CENTS bigint, RES_RELOAD_POT_VALUE_CENTS bigint, RES_JACKPOT_STATUS varchar(20),
         RES_CLIENTS_IN integer, RES_CLIENTS_OUT integer, RES_CLIENTS_WIN integer, RES_CLIENTS_TIMEOUT integer,
         RES_RESULT integer, RES_CAPTION varchar(250))
as
begin
  execute procedure J_COLLECT(jackpot);
  execute procedure J_DRAW_DUE(jackpot);
  RES_POT_VALUE_CENTS = 0;
  RES_RELOAD_POT_VALUE_CENTS = 0;
  RES_JACKPOT_STATUS = '';
  RES_RESULT = -1;
  RES_CAPTION = 'Unknown jackpot.';
  select floor(POT_VALUE_MONEY * 100), floor(RELOAD_VALUE_MONEY * 100), STATUS, 0, 'Jackpot status.'
    from JACKPOT_PHASE_DATA where JACKPOT_ID = :jackpot
    into RES_POT_VALUE_CENTS, RES_RELOAD_POT_VALUE_CENTS, RES_JACKPOT_STATUS, RES_RESULT, RES_CAPTION;
  select count(iif(STATUS = 'IN', 1, null)), count(iif(STATUS = 'OUT', 1, null)),
         count(iif(STATUS in ('WIN', 'PAID'), 1, null)), count(iif(STATUS = 'TIMEOUT', 1, null))
    from JACKPOT_CLIENTS where JACKPOT_ID = :jackpot
    into RES_CLIENTS_IN, RES_CLIENTS_OUT, RES_CLIENTS_WIN, RES_CLIENTS_TIMEOUT;
  suspend;
end^

create or alter procedure J_SET_OWED(address varchar(24), cents bigint, forced integer, is_elsewhere smallint,
                                     game integer = null)
as
begin
  if (not exists(select 1 from JACKPOT_OWED where CLIENT_IP = :address)) then
    insert into JACKPOT_OWED(CLIENT_IP, OWED_CENTS, FORCED) values (:address, 0, 0);
  update JACKPOT_OWED
     set PRIZES_ELSEWHERE = PRIZES_ELSEWHERE + iif(:is_elsewhere <> 0 and :cents > 0 and OWED_CENTS <= 0, 1, 0),
         OWED_CENTS = :cents, FORCED = :forced, GAME_ID = :game
   where CLIENT_IP = :address;
end^

/* The stations that were paid, or are owed, a prize that no draw gave them. */
create or alter procedure CHECK_PRIZES
returns (RES_CLIENT_IP varchar(24), RES_PAID integer, RES_OWED_CENTS bigint, RES_WON integer)
as
declare elsewhere integer;
declare won_as_owed integer;
begin
  for select ADDRESS, sum(PAID), sum(OWED), sum(ELSEWHERE)
        from (select TO_IP as ADDRESS, 1 as PAID, 0 as OWED, 0 as ELSEWHERE
                from CREDIT_TRANSFERS where CLIENT_IP = 'Jackpot Win'
              union all
              select CLIENT_IP, 0, maxvalue(OWED_CENTS, 0), PRIZES_ELSEWHERE from JACKPOT_OWED)
       group by ADDRESS order by ADDRESS
        into RES_CLIENT_IP, RES_PAID, RES_OWED_CENTS, elsewhere
  do
  begin
    select count(*) + :elsewhere,
           count(iif(coalesce(c.PRIZE_CENTS, j.SHARE_CENTS) = :RES_OWED_CENTS, 1, null)) + :elsewhere
      from JACKPOT_CLIENTS c join JACKPOT_PHASE_DATA j on j.JACKPOT_ID = c.JACKPOT_ID
     where c.STATUS = 'PAID' and c.CLIENT_IP like '%Station' || replace(:RES_CLIENT_IP, '192.168.0.', '')
      into RES_WON, won_as_owed;
    if (RES_PAID + sign(RES_OWED_CENTS) > RES_WON or (RES_OWED_CENTS > 0 and won_as_owed = 0)) then suspend;
  end
end^

set term ; ^
