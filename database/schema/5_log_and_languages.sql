/* What happened, the texts on the screens, and the gambles of the mini game. */

create table LOG (
  LOG_ID bigint not null,
  LOG_TIME timestamp not null,
  CLIENT_IP varchar(24),
  GAME_ID integer,
  LOG_TYPE_ID integer,
  LOG_MESSAGE varchar(250),
  constraint PK_LOG primary key (LOG_ID) using descending index PK_LOG);

create index IX_LOG_TIME on LOG (LOG_TIME);
create index IX_LOG_CLIENT_TYPE on LOG (CLIENT_IP, LOG_TYPE_ID);
create descending index IX_LOG_CLIENT_NEWEST on LOG (CLIENT_IP, LOG_ID);

/* The entries of the accounting link (topic 1), of tickets (2) and of operators (3) are rare among millions.
   TOPIC_PLACE orders them by topic and age, and has an index as long as its expression is the one below. */
create descending index IX_LOG_TOPIC on LOG computed by (
  case when LOG_TYPE_ID between 1024 and 1279 then 1
       when LOG_TYPE_ID between 1280 and 1791 then 2
       when LOG_TYPE_ID between 2560 and 2815 then 3 end * 1000000000000000 + LOG_ID);

create or alter view TOPIC_LOG as
select LOG_ID, LOG_TIME, CLIENT_IP, LOG_MESSAGE,
  case when LOG_TYPE_ID between 1024 and 1279 then 1
       when LOG_TYPE_ID between 1280 and 1791 then 2
       when LOG_TYPE_ID between 2560 and 2815 then 3 end * 1000000000000000 + LOG_ID as TOPIC_PLACE
  from LOG;

create sequence LOG_ID;

create table LANGUAGES (
  LANG_ID integer not null,
  LANG_CAPTION varchar(60),
  VISIBLE smallint,
  constraint PK_LANGUAGES primary key (LANG_ID));

/* Not unique on purpose: twenty stations may add the same missing text at once, and doubles do no harm. */
create table LANG_MESSAGES (
  LANG_MSG_ID integer not null,
  LANG_MSG_SUB_ID integer not null,
  LANG_ID integer not null,
  LANG_MESSAGE varchar(500));

create index IX_LANG_MESSAGES on LANG_MESSAGES (LANG_ID, LANG_MSG_ID);

create table MINIGAME_HISTORY (
  CLIENT_IP varchar(24),
  GAMBLE_TIMESTAMP timestamp,
  GAME_ID_ON_ROULETTE bigint,
  BET_VALUE_CREDITS bigint,
  WIN_VALUE_CREDITS bigint,
  RESULT_DESCRIPTION varchar(250));

set term ^ ;

/* Takes whatever comes: a log line that is too long is cut, never lost. */
create or alter procedure WRITE_LOG(address varchar(250), game bigint, log_type bigint, message varchar(8000))
as
begin
  insert into LOG(LOG_ID, LOG_TIME, CLIENT_IP, GAME_ID, LOG_TYPE_ID, LOG_MESSAGE)
  values (next value for LOG_ID, current_timestamp, left(:address, 24), GAME_NUMBER(:game),
          iif(:log_type between 0 and 2147483647, :log_type, 0), left(:message, 250));
end^

/* Adds an English text that isn't there yet. */
create or alter procedure SEED_MESSAGE(message_id integer, message varchar(500))
as
begin
  if (not exists(select 1 from LANG_MESSAGES
                  where LANG_ID = 11 and LANG_MSG_ID = :message_id and LANG_MSG_SUB_ID = 0)) then
    insert into LANG_MESSAGES(LANG_MSG_ID, LANG_MSG_SUB_ID, LANG_ID, LANG_MESSAGE)
    values (:message_id, 0, 11, :message);
end^

set term ; ^
