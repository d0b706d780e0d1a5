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

/* Runs while the master repairs its connection and stations wait, so it does a little at a time: after years an
   index takes seconds, and those that are left get their turn at another call. It never touches games, bets,
   credits or money. */
create or alter procedure DB_SERVICE(longest_ms integer = 1000)
as
declare started timestamp;
declare index_name varchar(31);
declare remaining integer = 20000;
declare oldest timestamp;
begin
  started = cast('now' as timestamp);
  oldest = dateadd(-400 day to current_timestamp);
  delete from LOG where LOG_TIME < :oldest rows :remaining;
  remaining = remaining - row_count;
  delete from CONFIGURATION_LOG where OP_TIME < :oldest rows :remaining;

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
