/* The games of the wheel, who takes part in them, and the bets. */

/* GAME_Pnn_START: when the master entered that phase. Phase 41 is the end of the game. GAME_P30_START is the
   closing of the bets, from which they count as late: phase 24 stores it ahead, and it never moves later.
   LUCKY_NUMBER wins the jackpot; -1 when the game doesn't play for it, null when nobody has decided that.
   JACKPOT_ODDS: what JACKPOT_ODDS_NOW was when the winning number was stored. */
create table GAME_PHASE_DATA (
  GAME_ID integer not null,
  GAME_P20_START timestamp,
  GAME_P21_START timestamp,
  GAME_P22_START timestamp,
  GAME_P23_START timestamp,
  GAME_P24_START timestamp,
  GAME_P30_START timestamp,
  GAME_P31_START timestamp,
  GAME_P40_START timestamp,
  GAME_P41_START timestamp,
  WIN_NUMBER smallint,
  LUCKY_NUMBER smallint,
  JACKPOT_ODDS double precision,
  LAST_STATE integer,
  FINISH_STRING varchar(150),
  constraint PK_GAME_PHASE_DATA primary key (GAME_ID) using descending index PK_GAME_PHASE_DATA);

/* Finds the games that were never finished. */
create index IX_GAME_PHASE_DATA_P41 on GAME_PHASE_DATA (GAME_P41_START);

create sequence GAME_ID;

/* A station takes part in one game at most. */
create table GAME_CLIENTS (
  CLIENT_IP varchar(24) not null,
  GAME_ID integer not null,
  CREDITS bigint,
  LANG_ID integer,
  REG_TIME timestamp,
  constraint PK_GAME_CLIENTS primary key (CLIENT_IP));

create index IX_GAME_CLIENTS_GAME on GAME_CLIENTS (GAME_ID);

/* XxYy: the credits on column x, row y of the table and racetrack. SETTLED is 1 once they have won or lost. */
create table BETS_HISTORY (
  GAME_ID integer not null,
  CLIENT_IP varchar(24) not null,
  CREDITS_ON_TABLE integer,
  SETTLED smallint,
  X0Y0 integer, X0Y1 integer, X0Y2 integer, X0Y3 integer, X0Y4 integer, X0Y5 integer, X0Y6 integer, X0Y7 integer, X0Y8 integer, X0Y9 integer, X0Y10 integer,
  X1Y0 integer, X1Y1 integer, X1Y2 integer, X1Y3 integer, X1Y4 integer, X1Y5 integer, X1Y6 integer, X1Y7 integer, X1Y8 integer, X1Y9 integer, X1Y10 integer,
  X2Y0 integer, X2Y1 integer, X2Y2 integer, X2Y3 integer, X2Y4 integer, X2Y5 integer, X2Y6 integer, X2Y7 integer, X2Y8 integer, X2Y9 integer, X2Y10 integer,
  X3Y0 integer, X3Y1 integer, X3Y2 integer, X3Y3 integer, X3Y4 integer, X3Y5 integer, X3Y6 integer, X3Y7 integer, X3Y8 integer, X3Y9 integer, X3Y10 integer,
  X4Y0 integer, X4Y1 integer, X4Y2 integer, X4Y3 integer, X4Y4 integer, X4Y5 integer, X4Y6 integer, X4Y7 integer, X4Y8 integer, X4Y9 integer, X4Y10 integer,
  X5Y0 integer, X5Y1 integer, X5Y2 integer, X5Y3 integer, X5Y4 integer, X5Y5 integer, X5Y6 integer, X5Y7 integer, X5Y8 integer, X5Y9 integer, X5Y10 integer,
  X6Y0 integer, X6Y1 integer, X6Y2 integer, X6Y3 integer, X6Y4 integer, X6Y5 integer, X6Y6 integer, X6Y7 integer, X6Y8 integer, X6Y9 integer, X6Y10 integer,
  X7Y0 integer, X7Y1 integer, X7Y2 integer, X7Y3 integer, X7Y4 integer, X7Y5 integer, X7Y6 integer, X7Y7 integer, X7Y8 integer, X7Y9 integer, X7Y10 integer,
  X8Y0 integer, X8Y1 integer, X8Y2 integer, X8Y3 integer, X8Y4 integer, X8Y5 integer, X8Y6 integer, X8Y7 integer, X8Y8 integer, X8Y9 integer, X8Y10 integer,
  X9Y0 integer, X9Y1 integer, X9Y2 integer, X9Y3 integer, X9Y4 integer, X9Y5 integer, X9Y6 integer, X9Y7 integer, X9Y8 integer, X9Y9 integer, X9Y10 integer,
  X10Y0 integer, X10Y1 integer, X10Y2 integer, X10Y3 integer, X10Y4 integer, X10Y5 integer, X10Y6 integer, X10Y7 integer, X10Y8 integer, X10Y9 integer, X10Y10 integer,
  X11Y0 integer, X11Y1 integer, X11Y2 integer, X11Y3 integer, X11Y4 integer, X11Y5 integer, X11Y6 integer, X11Y7 integer, X11Y8 integer, X11Y9 integer, X11Y10 integer,
  X12Y0 integer, X12Y1 integer, X12Y2 integer, X12Y3 integer, X12Y4 integer, X12Y5 integer, X12Y6 integer, X12Y7 integer, X12Y8 integer, X12Y9 integer, X12Y10 integer,
  X13Y0 integer, X13Y1 integer, X13Y2 integer, X13Y3 integer, X13Y4 integer, X13Y5 integer, X13Y6 integer, X13Y7 integer, X13Y8 integer, X13Y9 integer, X13Y10 integer,
  X14Y0 integer, X14Y1 integer, X14Y2 integer, X14Y3 integer, X14Y4 integer, X14Y5 integer, X14Y6 integer, X14Y7 integer, X14Y8 integer, X14Y9 integer, X14Y10 integer,
  X15Y0 integer, X15Y1 integer, X15Y2 integer, X15Y3 integer, X15Y4 integer, X15Y5 integer, X15Y6 integer, X15Y7 integer, X15Y8 integer, X15Y9 integer, X15Y10 integer,
  X16Y0 integer, X16Y1 integer, X16Y2 integer, X16Y3 integer, X16Y4 integer, X16Y5 integer, X16Y6 integer, X16Y7 integer, X16Y8 integer, X16Y9 integer, X16Y10 integer,
  X17Y0 integer, X17Y1 integer, X17Y2 integer, X17Y3 integer, X17Y4 integer, X17Y5 integer, X17Y6 integer, X17Y7 integer, X17Y8 integer, X17Y9 integer, X17Y10 integer,
  X18Y0 integer, X18Y1 integer, X18Y2 integer, X18Y3 integer, X18Y4 integer, X18Y5 integer, X18Y6 integer, X18Y7 integer, X18Y8 integer, X18Y9 integer, X18Y10 integer,
  X19Y0 integer, X19Y1 integer, X19Y2 integer, X19Y3 integer, X19Y4 integer, X19Y5 integer, X19Y6 integer, X19Y7 integer, X19Y8 integer, X19Y9 integer, X19Y10 integer,
  X20Y0 integer, X20Y1 integer, X20Y2 integer, X20Y3 integer, X20Y4 integer, X20Y5 integer, X20Y6 integer, X20Y7 integer, X20Y8 integer, X20Y9 integer, X20Y10 integer,
  X21Y0 integer, X21Y1 integer, X21Y2 integer, X21Y3 integer, X21Y4 integer, X21Y5 integer, X21Y6 integer, X21Y7 integer, X21Y8 integer, X21Y9 integer, X21Y10 integer,
  X22Y0 integer, X22Y1 integer, X22Y2 integer, X22Y3 integer, X22Y4 integer, X22Y5 integer, X22Y6 integer, X22Y7 integer, X22Y8 integer, X22Y9 integer, X22Y10 integer,
  X23Y0 integer, X23Y1 integer, X23Y2 integer, X23Y3 integer, X23Y4 integer, X23Y5 integer, X23Y6 integer, X23Y7 integer, X23Y8 integer, X23Y9 integer, X23Y10 integer,
  X24Y0 integer, X24Y1 integer, X24Y2 integer, X24Y3 integer, X24Y4 integer, X24Y5 integer, X24Y6 integer, X24Y7 integer, X24Y8 integer, X24Y9 integer, X24Y10 integer,
  X25Y0 integer, X25Y1 integer, X25Y2 integer, X25Y3 integer, X25Y4 integer, X25Y5 integer, X25Y6 integer, X25Y7 integer, X25Y8 integer, X25Y9 integer, X25Y10 integer,
  constraint PK_BETS_HISTORY primary key (GAME_ID, CLIENT_IP));

create or alter exception BETS_TOO_LATE 'The bets came too late';

set term ^ ;

/* After a failed recovery the old bets are still stored. A station that saves again in the same game must
   neither fail, which would take its credits without bets, nor get the old ones back. */
create or alter trigger BETS_HISTORY_REPLACE for BETS_HISTORY before insert
as
begin
  delete from BETS_HISTORY where GAME_ID = new.GAME_ID and CLIENT_IP = new.CLIENT_IP;
end^

/* Did the game's bets close more than that many seconds ago? Once its ball was seen in a slot the clock has no say:
   summer may have ended meanwhile. */
create or alter function ARE_BETS_LATE(game bigint, seconds integer) returns boolean
as
begin
  return exists(select 1 from GAME_PHASE_DATA where GAME_ID = GAME_NUMBER(:game)
                   and (GAME_P30_START < dateadd(-:seconds second to current_timestamp) or GAME_P31_START is not null));
end^

/* 0, or -5 when the bets are late. The commit is held to the same time. */
create or alter procedure C_BETS_IN_TIME(game bigint, seconds integer)
returns (RESULT integer)
as
begin
  rdb$set_context('USER_TRANSACTION', 'BETS_GAME', game);
  rdb$set_context('USER_TRANSACTION', 'BETS_SECONDS', seconds);
  RESULT = iif(ARE_BETS_LATE(game, seconds), -5, 0);
  suspend;
end^

/* A commit can be kept on the line until the ball has fallen, and then be let through or not. */
create or alter trigger BETS_ARE_COMMITTED_IN_TIME on transaction commit
as
declare game bigint;
declare seconds integer;
declare are_late boolean;
begin
  game = rdb$get_context('USER_TRANSACTION', 'BETS_GAME');
  if (game is null) then exit;
  seconds = rdb$get_context('USER_TRANSACTION', 'BETS_SECONDS');
  /* The closing may have moved since the station's transaction began. */
  in autonomous transaction do
    are_late = ARE_BETS_LATE(game, seconds);
  if (are_late) then exception BETS_TOO_LATE;
end^

/* The longest time that a station has for saving its bets. 3 is what one takes that finds none or 0. */
create or alter procedure SRV_BET_SAVING_TIME(master varchar(24))
returns (RES_SECONDS integer)
as
begin
  select maxvalue(0, minvalue(3600, max(iif(P.RES_NUM_VALUE > 0, P.RES_NUM_VALUE, 3))))
    from (select CLIENT_IP from CONFIGURATION where ATTR_NAME = 'BET_CLOSE_CHECK_TIME_SECONDS'
          union select WHEEL_ADDRESS() from RDB$DATABASE) A
         left join GET_PARAM(A.CLIENT_IP, 'BET_CLOSE_CHECK_TIME_SECONDS', 0) P on true
    into RES_SECONDS;
  suspend;
end^

/* 0 registered, also when it was before; -1 in another game, -2 the game is closed, -3 no such game or station.
   A game that the master hasn't stored is accepted. */
create or alter procedure C_REG(station varchar(24), game bigint, credits bigint, lang integer)
returns (RESULT integer)
as
declare registered_in integer;
begin
  select GAME_ID from GAME_CLIENTS where CLIENT_IP = :station into registered_in;
  if (GAME_NUMBER(game) < 1 or STATION_NUMBER(station) is null) then RESULT = -3;
  else if (registered_in = game) then RESULT = 0;
  else if (registered_in is not null) then RESULT = -1;
  else if (exists(select 1 from GAME_PHASE_DATA where GAME_ID = :game and GAME_P41_START is not null)) then
    RESULT = -2;
  else
  begin
    RESULT = 0;
    insert into GAME_CLIENTS(CLIENT_IP, GAME_ID, CREDITS, LANG_ID, REG_TIME)
    values (:station, :game, :credits, :lang, current_timestamp);
  end
  suspend;
end^

create or alter procedure C_UNREG(station varchar(24), game bigint)
returns (RESULT integer)
as
begin
  delete from GAME_CLIENTS where CLIENT_IP = :station and GAME_ID = GAME_NUMBER(:game);
  RESULT = iif(row_count = 0, -2, 0);
  suspend;
end^

/* The game that the station takes part in, or 0. */
create or alter procedure C_IS_REG(station varchar(24))
returns (RESULT integer)
as
begin
  RESULT = 0;
  select GAME_ID from GAME_CLIENTS where CLIENT_IP = :station into RESULT;
  suspend;
end^

/* 37 is "00", -1 is none yet. */
create or alter procedure C_GET_WIN_NUM(game bigint)
returns (RES_WIN_NUM integer)
as
begin
  select WIN_NUMBER from GAME_PHASE_DATA where GAME_ID = GAME_NUMBER(:game) into RES_WIN_NUM;
  RES_WIN_NUM = coalesce(RES_WIN_NUM, -1);
  suspend;
end^

/* The newest numbers first. */
create or alter procedure C_WIN_NUM_HIST(row_limit integer)
returns (RES_WIN_NUM integer, RES_GAME_ID integer)
as
begin
  for select first (maxvalue(:row_limit, 0)) WIN_NUMBER, GAME_ID from GAME_PHASE_DATA
       where WIN_NUMBER is not null order by GAME_ID descending
        into RES_WIN_NUM, RES_GAME_ID
  do suspend;
end^

create or alter procedure C_WIN_NUM_HIST2(row_limit integer, master varchar(24))
returns (RES_WIN_NUM integer)
as
begin
  for select RES_WIN_NUM from C_WIN_NUM_HIST(:row_limit) into RES_WIN_NUM do suspend;
end^

create or alter procedure LOG_GAMES(row_limit integer)
returns (RES_GAME_ID integer, RES_GAME_START timestamp, RES_GAME_BETS_CLOSED timestamp,
         RES_GAME_FINISHED timestamp, RES_GAME_WIN_NUMBER integer, RES_GAME_FINISH_STRING varchar(150))
as
begin
  for select first (maxvalue(:row_limit, 0)) GAME_ID, GAME_P20_START, GAME_P30_START, GAME_P41_START, WIN_NUMBER,
             FINISH_STRING
        from GAME_PHASE_DATA order by GAME_ID descending
        into RES_GAME_ID, RES_GAME_START, RES_GAME_BETS_CLOSED, RES_GAME_FINISHED, RES_GAME_WIN_NUMBER,
             RES_GAME_FINISH_STRING
  do suspend;
end^

/* Games that the master never finished end here without a number: their stations give the bets back. */
create or alter procedure SRV_OPEN_GAME(master varchar(24))
returns (RES_GAME_ID integer, RESULT integer)
as
begin
  update GAME_PHASE_DATA
     set GAME_P41_START = current_timestamp,
         FINISH_STRING = iif(WIN_NUMBER is null, 'Game was not finished.', FINISH_STRING)
   where GAME_P41_START is null;
  RES_GAME_ID = next value for GAME_ID;
  insert into GAME_PHASE_DATA(GAME_ID, GAME_P20_START, LAST_STATE)
  values (:RES_GAME_ID, current_timestamp, 20);
  RESULT = 0;
  suspend;
end^

/* The winning number counts from phase 40 on, and then for good: stations pay what they read.
   close_in_ms tells with phases 24 and 30 when bets close, or closed when it is below 0.
   0 stored, -1 unknown game, -2 closed, -3 another number, or new bets on a known one. */
create or alter procedure SRV_SAVE_STATE(master varchar(24), game bigint, state integer, win_number integer,
                                         finish_string varchar(1000), close_in_ms integer = null)
returns (RESULT integer)
as
declare is_stored smallint = 0;
declare is_decided smallint;
declare stored_number smallint;
declare closed timestamp;
declare bets_close timestamp;
begin
  bets_close = dateadd(coalesce(close_in_ms, iif(state = 30, 0, null)) millisecond to current_timestamp);
  select 1, iif(GAME_P40_START is null, 0, 1), WIN_NUMBER, GAME_P41_START from GAME_PHASE_DATA
   where GAME_ID = GAME_NUMBER(:game) into is_stored, is_decided, stored_number, closed;
  if (state = 40) then is_decided = 1;
  if (win_number < 0 or is_decided = 0) then win_number = null;

  if (is_stored = 0) then RESULT = -1;
  else if (closed is not null) then RESULT = -2;
  else if (win_number > 37 or win_number <> stored_number
           or (stored_number is not null and state between 20 and 24)) then RESULT = -3;
  else
  begin
    RESULT = 0;
    /* In phases 20 to 24 bets are open, also when the game is played again after an error. */
    update GAME_PHASE_DATA
       set LAST_STATE = :state,
           GAME_P21_START = iif(:state = 21, current_timestamp, GAME_P21_START),
           GAME_P22_START = iif(:state = 22, current_timestamp, GAME_P22_START),
           GAME_P23_START = iif(:state = 23, current_timestamp, GAME_P23_START),
           GAME_P24_START = iif(:state = 24, current_timestamp, GAME_P24_START),
           GAME_P30_START = case when :state between 20 and 23 then null
                                 when :state = 24 then :bets_close
                                 when :state = 30 then minvalue(coalesce(GAME_P30_START, :bets_close), :bets_close)
                                 else GAME_P30_START end,
           GAME_P31_START = case when :state between 20 and 24 then null
                                 when :state = 31 then current_timestamp else GAME_P31_START end,
           GAME_P40_START = case when :state between 20 and 24 then null
                                 when :state = 40 then current_timestamp else GAME_P40_START end,
           WIN_NUMBER = coalesce(:win_number, WIN_NUMBER),
           FINISH_STRING = coalesce(left(:finish_string, 150), FINISH_STRING)
     where GAME_ID = :game;
  end
  suspend;
end^

/* Answers the lucky number that counts: a game that goes on after a restart keeps what it was, and one that has its
   number gets none any more. No row for an unknown game. */
create or alter procedure SRV_LUCKY_NUMBER(game bigint, lucky_number integer)
returns (RES_LUCKY_NUMBER integer)
as
begin
  update GAME_PHASE_DATA
     set LUCKY_NUMBER = coalesce(LUCKY_NUMBER, iif(WIN_NUMBER is null, :lucky_number, -1))
   where GAME_ID = GAME_NUMBER(:game)
  returning LUCKY_NUMBER into RES_LUCKY_NUMBER;
  if (row_count > 0) then suspend;
end^

/* 0 closed, also when it was before; -1 unknown game. */
create or alter procedure SRV_CLOSE_GAME(master varchar(24), game bigint)
returns (RESULT integer)
as
begin
  update GAME_PHASE_DATA set GAME_P41_START = coalesce(GAME_P41_START, current_timestamp)
   where GAME_ID = GAME_NUMBER(:game);
  RESULT = iif(row_count = 0, -1, 0);
  suspend;
end^

/* The newest game, for a master that comes back after a power failure: the last state that was stored (also an
   error), the last regular phase (41 finished), the number or -1, and the seconds since its bets closed, else since
   it began. */
create or alter procedure SRV_LAST_GAME(master varchar(24))
returns (RES_GAME_ID integer, RES_STATE integer, RES_PHASE integer, RES_WIN_NUM integer, RES_SECONDS bigint,
         RESULT integer)
as
begin
  RESULT = -1;
  select first 1 GAME_ID, LAST_STATE,
         case when GAME_P41_START is not null then 41
              when GAME_P40_START is not null then 40
              when GAME_P31_START is not null then 31
              when GAME_P30_START is not null and LAST_STATE is distinct from 24 then 30
              /* A game may go back from 24 to 21. */
              else (select first 1 PHASE
                      from (select 24 as PHASE, G.GAME_P24_START as SINCE from RDB$DATABASE union all
                            select 23, G.GAME_P23_START from RDB$DATABASE union all
                            select 22, G.GAME_P22_START from RDB$DATABASE union all
                            select 21, G.GAME_P21_START from RDB$DATABASE union all
                            select 20, G.GAME_P20_START from RDB$DATABASE)
                     where SINCE is not null order by SINCE descending, PHASE descending) end,
         coalesce(WIN_NUMBER, -1),
         datediff(second from coalesce(GAME_P30_START, GAME_P20_START) to current_timestamp), 0
    from GAME_PHASE_DATA G order by GAME_ID descending
    into RES_GAME_ID, RES_STATE, RES_PHASE, RES_WIN_NUM, RES_SECONDS, RESULT;
  suspend;
end^

/* The stations in the game, and how many of them have credits at this moment. */
create or alter procedure SRV_C_C_IN_GAME(master varchar(24), game bigint)
returns (RES_CLIENTS integer, RES_CLIENTS_WITH_CREDIT integer)
as
begin
  select count(*), coalesce(sum(iif(exists(select 1 from DIGITAL_COUNTERS D
                                            where D.CLIENT_IP = G.CLIENT_IP and D.COUNTER_INDEX in (10, 11)
                                              and D.PART_IP = '' and D.COUNTER_VALUE > 0), 1, 0)), 0)
    from GAME_CLIENTS G where G.GAME_ID = GAME_NUMBER(:game)
    into RES_CLIENTS, RES_CLIENTS_WITH_CREDIT;
  suspend;
end^

/* Bets minus wins of all stations, today and the days before. */
create or alter procedure SRV_PROFIT(master varchar(24), number_of_days integer)
returns (RES_PROFIT_CRE bigint)
as
begin
  select coalesce(sum(iif(COUNTER_INDEX = -3, DAY_VALUE, -DAY_VALUE)), 0) from DAY_COUNTERS
   where OP_DATE > current_date - :number_of_days and COUNTER_INDEX in (-3, -4)
    into RES_PROFIT_CRE;
  suspend;
end^

set term ; ^
