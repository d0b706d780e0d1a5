/* Who is who in the database. Everything that must know an address asks here. */

set term ^ ;

create or alter function WHEEL_ADDRESS returns varchar(24) deterministic
as
begin
  return '192.168.0.0';
end^

create or alter function MASTER_ADDRESS returns varchar(24) deterministic
as
begin
  return '192.168.0.254';
end^

/* 7 for 192.168.0.7; null for the wheel, the master, the remote administration and everything else. */
create or alter function STATION_NUMBER(address varchar(250)) returns integer deterministic
as
declare digits varchar(250);
begin
  if (address is null or address not starting with '192.168.0.') then return null;
  digits = substring(address from 11);
  if (digits not similar to '[1-9][0-9]{0,2}') then return null;
  return nullif(minvalue(cast(digits as integer), 253), 253);
end^

/* Game ids arrive as 64 bits and "no game" as -1 or as its unsigned form. */
create or alter function GAME_NUMBER(game bigint) returns integer deterministic
as
begin
  return case when game between 0 and 2147483647 then game else -1 end;
end^

set term ; ^
