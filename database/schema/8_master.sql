/* The master programs that run wheels on this database, and the care of the database itself. */

create table INSTANCES (
  HARDWARE_ADDRESS varchar(40) not null,
  MASTER_IP varchar(24) not null,
  ROULETTE_IP varchar(24) not null,
  VERSION varchar(250),
  STATUS varchar(40),
  LAST_CHANGE timestamp,
  constraint PK_INSTANCES primary key (HARDWARE_ADDRESS));

set term ^ ;

/* Signs a master in (or out, as "OFFLINE") and tells it its addresses and the wheel's name. */
create or alter procedure SRV_INSTANCE(hardware_address varchar(250), version varchar(1000), status varchar(250))
returns (RES_MASTER_IP varchar(24), RES_ROULETTE_IP varchar(24), RES_NAME varchar(1000), RESULT integer)
as
begin
  update INSTANCES
     set VERSION = left(:version, 250), STATUS = left(:status, 40), LAST_CHANGE = current_timestamp
   where HARDWARE_ADDRESS = left(:hardware_address, 40)
  returning MASTER_IP, ROULETTE_IP into RES_MASTER_IP, RES_ROULETTE_IP;
  if (row_count = 0) then
    insert into INSTANCES(HARDWARE_ADDRESS, MASTER_IP, ROULETTE_IP, VERSION, STATUS, LAST_CHANGE)
    values (left(:hardware_address, 40), MASTER_ADDRESS(), WHEEL_ADDRESS(), left(:version, 250), left(:status, 40),
            current_timestamp)
    returning MASTER_IP, ROULETTE_IP into RES_MASTER_IP, RES_ROULETTE_IP;
  select coalesce(RES_STR_VALUE, '') from GET_PARAM(:RES_ROULETTE_IP, 'ROULETTE_NAME', 11) into RES_NAME;
  RESULT = 0;
  suspend;
end^

/* The first day after that one on which anything was logged. */
create or alter function LOG_DAY_AFTER(moment timestamp) returns timestamp
as
declare found timestamp;
begin
  select first 1 LOG_TIME from LOG where LOG_TIME >= dateadd(1 day to cast(:moment as date)) order by LOG_TIME into found;
  return cast(found as date);
end^

/* What is older than the last 400 days with entries. Those days are counted in the log itself: a clock that is two
   years ahead for an evening must not have all of it deleted, nor one that is behind what was just written. */
create or alter procedure DELETE_OLD_LOG(at_most integer)
as
declare last_day timestamp;
declare first_kept timestamp;
declare first_id bigint;
declare days integer = 0;
begin
  last_day = LOG_DAY_AFTER('1.1.0001');
  first_kept = last_day;
  while (last_day is not null) do
  begin
    days = days + 1;
    if (days > 400) then first_kept = LOG_DAY_AFTER(first_kept);
    last_day = LOG_DAY_AFTER(last_day);
  end
  if (days <= 400) then exit;

  select first 1 LOG_ID from LOG where LOG_TIME >= :first_kept order by LOG_TIME into first_id;
  delete from LOG where LOG_TIME < :first_kept and LOG_ID < :first_id rows :at_most;
  at_most = at_most - row_count;
  select min(CL_ID) from CONFIGURATION_LOG where OP_TIME >= :first_kept into first_id;
  delete from CONFIGURATION_LOG where OP_TIME < :first_kept and CL_ID < :first_id rows :at_most;
end^

/* Runs while the master repairs its connection and stations wait, so it does a little at a time: after years an
   index takes seconds, and those that are left get their turn at another call. It never touches games, bets,
   credits or money. */
create or alter procedure DB_SERVICE(longest_ms integer = 1000)
as
declare started timestamp;
declare index_name varchar(31);
begin
  started = cast('now' as timestamp);
  execute procedure DELETE_OLD_LOG(20000);

  for select trim(RDB$INDEX_NAME) from RDB$INDICES where RDB$SYSTEM_FLAG = 0 and coalesce(RDB$INDEX_INACTIVE, 0) = 0
       order by rand()
        into index_name
  do
  begin
    if (datediff(millisecond from started to cast('now' as timestamp)) >= longest_ms) then leave;
    in autonomous transaction do  /* it is done at the commit */
      execute statement 'set statistics index ' || index_name;
  end
end^

set term ; ^
