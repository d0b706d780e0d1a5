/* Credits, money and meters.

   A credit account is counter 10 (restricted) to 15 of an address. It changes only in BOOK_CREDITS, together
   with its row in CREDIT_TRANSFERS, so that at any time
     account = credits transferred to it - credits transferred from it, and
     all accounts together = money in - money out.
   CHECK_CREDITS lists what breaks this. */

/* The wheel's accounts have one row for every station (PART_IP): all stations pay their bets within the same
   half second, and would otherwise wait for one row. PART_IP is '' everywhere else, but for the totals of past
   years, which are numbered. */
create table DIGITAL_COUNTERS (
  CLIENT_IP varchar(24) not null,
  COUNTER_INDEX integer not null,
  PART_IP varchar(24) default '' not null,
  COUNTER_VALUE bigint not null,
  COUNTING_FROM timestamp,
  COUNTER_YEAR integer,
  constraint PK_DIGITAL_COUNTERS primary key (CLIENT_IP, COUNTER_INDEX, PART_IP));

create index IX_DIGITAL_COUNTERS_INDEX on DIGITAL_COUNTERS (COUNTER_INDEX);

/* What the meters of the daily reports counted on each day. */
create table DAY_COUNTERS (
  OP_DATE date not null,
  CLIENT_IP varchar(24) not null,
  COUNTER_INDEX integer not null,
  DAY_VALUE bigint not null,
  constraint PK_DAY_COUNTERS primary key (OP_DATE, CLIENT_IP, COUNTER_INDEX));

create table CREDIT_TRANSFERS (
  CT_ID bigint not null,
  TIME_STAMP timestamp not null,
  GAME_ID integer,
  CLIENT_IP varchar(40),
  FROM_IP varchar(24) not null,
  TO_IP varchar(24) not null,
  CREDIT_VALUE bigint not null,
  CREDIT_TYPE integer not null,
  constraint PK_CREDIT_TRANSFERS primary key (CT_ID) using descending index PK_CREDIT_TRANSFERS);

create index IX_CREDIT_TRANSFERS_GAME on CREDIT_TRANSFERS (GAME_ID, TO_IP);
create index IX_CREDIT_TRANSFERS_FROM on CREDIT_TRANSFERS (FROM_IP);
create index IX_CREDIT_TRANSFERS_TO on CREDIT_TRANSFERS (TO_IP);

create sequence CREDIT_TRANSFERS_ID;

/* The setup panels delete and rewrite these rows, so nothing may refer to them. */
create table MONETARY_CONVERSION (
  MON_C_ID integer not null,
  MON_C_COEFFICIENT double precision,
  MON_DESCRIPTION varchar(80),
  MON_VALUE double precision,
  MON_CURRENCY varchar(40),
  MON_CREDIT_TYPE integer,
  constraint PK_MONETARY_CONVERSION primary key (MON_C_ID));

create table MONETARY (
  MON_ID integer not null,
  MON_OPERATION_TIME timestamp not null,
  MON_OPERATION_TYPE varchar(3) not null,
  MON_C_ID integer not null,
  MON_MONEY_VALUE double precision,
  MON_CREDIT_VALUE bigint,
  CONFIRMED smallint,
  CLIENT_IP varchar(24) not null,
  MON_CREDIT_TYPE integer,
  GAME_ID integer,
  constraint PK_MONETARY primary key (MON_ID) using descending index PK_MONETARY);

create index IX_MONETARY_CLIENT on MONETARY (CLIENT_IP);

create sequence MONETARY_ID;

/* What an attendant at one station has ordered another to pay out: its last order. The station carries an order
   out once, in STATE 0, and books for it in STATE 1 only. From 2 on the order has ended and never changes, and
   PAID_CENTS tells what the attendant has to hand over. */
create table PAYOUT_ORDERS (
  CLIENT_IP varchar(24) not null,
  ORDER_ID bigint not null,
  ORDERED_BY varchar(24) not null,
  ORDER_TIME timestamp not null,
  STATE smallint not null,
  PAID_CENTS bigint not null,
  constraint PK_PAYOUT_ORDERS primary key (CLIENT_IP));

create sequence PAYOUT_ORDERS_ID;

/* Orders for which money was booked, and where an attendant was told to hand it over. Before that no other order
   takes their place. */
create table UNTOLD_PAYOUTS (
  ORDER_ID bigint not null,
  TOLD_AT varchar(24),
  constraint PK_UNTOLD_PAYOUTS primary key (ORDER_ID));

create or alter exception PAYOUT_ORDER_ENDED 'This payout order has ended';
create or alter exception COUNTER_REFUSED 'This counter can not be changed so';

set term ^ ;

/* The only place where credits move. MONEY_IN and MONEY_OUT stand for the world outside: they have no account.
   -4: the source has less. Only the wheel may owe, when the wins exceed the collected bets. */
create or alter procedure BOOK_CREDITS(made_by varchar(250), game bigint, source varchar(24),
                                       target varchar(24), credits bigint, credit_type integer)
returns (RESULT integer)
as
declare wheel varchar(24);
declare part varchar(24);
begin
  RESULT = 0;
  wheel = WHEEL_ADDRESS();
  if (source not in ('MONEY_IN', 'MONEY_OUT')) then
  begin
    part = iif(source = wheel, target, '');
    update DIGITAL_COUNTERS set COUNTER_VALUE = COUNTER_VALUE - :credits
     where CLIENT_IP = :source and COUNTER_INDEX = :credit_type and PART_IP = :part
       and (COUNTER_VALUE >= :credits or :source = :wheel);
    if (row_count = 0) then
    begin
      if (source = wheel) then
        insert into DIGITAL_COUNTERS(CLIENT_IP, COUNTER_INDEX, PART_IP, COUNTER_VALUE, COUNTING_FROM)
        values (:source, :credit_type, :part, -:credits, current_timestamp);
      else
        RESULT = -4;
    end
  end
  if (RESULT = 0) then
  begin
    if (target <> 'MONEY_OUT') then
    begin
      part = iif(target = wheel, source, '');
      update DIGITAL_COUNTERS set COUNTER_VALUE = COUNTER_VALUE + :credits
       where CLIENT_IP = :target and COUNTER_INDEX = :credit_type and PART_IP = :part;
      if (row_count = 0) then
        insert into DIGITAL_COUNTERS(CLIENT_IP, COUNTER_INDEX, PART_IP, COUNTER_VALUE, COUNTING_FROM)
        values (:target, :credit_type, :part, :credits, current_timestamp);
    end
    insert into CREDIT_TRANSFERS(CT_ID, TIME_STAMP, GAME_ID, CLIENT_IP, FROM_IP, TO_IP, CREDIT_VALUE, CREDIT_TYPE)
    values (next value for CREDIT_TRANSFERS_ID, current_timestamp, GAME_NUMBER(:game), left(:made_by, 40),
            :source, :target, :credits, :credit_type);
  end
end^

/* 0 moved. Else nothing has: -1 no credits, -2 no credit type, -3 an address without an account or twice the
   same, -4 not enough credits. */
create or alter procedure C_CRE_TRANS(made_by varchar(250), game bigint, source varchar(24),
                                      target varchar(24), credits bigint, credit_type integer)
returns (RESULT integer)
as
begin
  if (coalesce(credits, 0) <= 0) then RESULT = -1;
  else if (credit_type is null or credit_type not between 10 and 15) then RESULT = -2;
  else if (source is null or target is null or source = target
           or (STATION_NUMBER(source) is null and source <> WHEEL_ADDRESS())
           or (STATION_NUMBER(target) is null and target <> WHEEL_ADDRESS())) then RESULT = -3;
  else
    execute procedure BOOK_CREDITS(made_by, game, source, target, credits, credit_type)
      returning_values RESULT;
  suspend;
end^

/* What the wheel has already paid a station for a game. Returned bets and aborted pay-outs go the same way
   under other names, and must not look like a paid win. */
create or alter procedure C_GET_WIN_CRE(station varchar(24), wheel varchar(24), game bigint)
returns (RES_WIN_CRE bigint)
as
begin
  select minvalue(coalesce(sum(CREDIT_VALUE), 0), 2147483647) from CREDIT_TRANSFERS
   where GAME_ID = GAME_NUMBER(:game) and TO_IP = :station and FROM_IP = :wheel and CLIENT_IP = 'Roulette'
    into RES_WIN_CRE;
  suspend;
end^

/* 0 recorded, and booked when confirmed is 1. Else nothing is: -1 unknown kind of money, -2 a bad value or no
   station, -3 worth less than one credit. */
create or alter procedure C_MONEY_IN(station varchar(24), game bigint, kind integer, money double precision,
                                     confirmed integer)
returns (RESULT integer, RES_MONEY_ID integer, RES_CREDIT_VALUE bigint)
as
declare coefficient double precision;
declare credit_type integer;
declare credits double precision;
declare booked integer;
begin
  RES_MONEY_ID = 0;
  RES_CREDIT_VALUE = 0;
  select MON_C_COEFFICIENT, MON_CREDIT_TYPE from MONETARY_CONVERSION where MON_C_ID = :kind
    into coefficient, credit_type;
  /* 19.99 * 100 is 1998.9999999999998, and a cast would make a third credit out of 2.5. */
  credits = floor(money * coefficient + 0.001);

  if (coefficient is null) then RESULT = -1;
  else if (money is null or money < 0 or STATION_NUMBER(station) is null
           or credits not between 0 and 2147483647) then RESULT = -2;
  else
  begin
    RES_CREDIT_VALUE = credits;
    if (money > 0 and credits < 1) then RESULT = -3;
    else
    begin
      RESULT = 0;
      RES_MONEY_ID = next value for MONETARY_ID;
      if (credit_type is null or credit_type not in (10, 11)) then
        credit_type = iif(mod(kind, 2) = 1, 10, 11);
      insert into MONETARY(MON_ID, MON_OPERATION_TIME, MON_OPERATION_TYPE, MON_C_ID, MON_MONEY_VALUE,
                           MON_CREDIT_VALUE, CONFIRMED, CLIENT_IP, MON_CREDIT_TYPE, GAME_ID)
      values (:RES_MONEY_ID, current_timestamp, 'IN', :kind, :money, :RES_CREDIT_VALUE,
              iif(:confirmed = 1, 1, 0), :station, :credit_type, GAME_NUMBER(:game));
      if (confirmed = 1 and RES_CREDIT_VALUE > 0) then
        execute procedure BOOK_CREDITS('MONEY_IN', game, 'MONEY_IN', station, RES_CREDIT_VALUE, credit_type)
          returning_values booked;
    end
  end
  suspend;
end^

/* 0 booked, -1 unknown record, -2 it was confirmed before: money can't be booked twice. */
create or alter procedure C_MONEY_CONFIRM(money_id bigint)
returns (RESULT integer, RES_CREDIT_VALUE bigint)
as
declare station varchar(24);
declare game integer;
declare credit_type integer;
declare booked integer;
begin
  RES_CREDIT_VALUE = 0;
  update MONETARY set CONFIRMED = 1
   where MON_ID = :money_id and CONFIRMED = 0 and MON_OPERATION_TYPE = 'IN'
  returning CLIENT_IP, GAME_ID, MON_CREDIT_TYPE, MON_CREDIT_VALUE
       into station, game, credit_type, RES_CREDIT_VALUE;
  if (row_count = 1) then
  begin
    RESULT = 0;
    if (RES_CREDIT_VALUE > 0) then
      execute procedure BOOK_CREDITS('MONEY_IN', game, 'MONEY_IN', station, RES_CREDIT_VALUE, credit_type)
        returning_values booked;
  end
  else
  begin
    RES_CREDIT_VALUE = 0;
    RESULT = iif(exists(select 1 from MONETARY where MON_ID = :money_id), -2, -1);
  end
  suspend;
end^

/* The money paid for the credits; 0 for no credits or an unknown kind of money, -1 when the station hasn't got
   them. The kind decides the account: odd kinds are restricted credits, even ones cashable. */
create or alter procedure C_MONEY_OUT_2(station varchar(24), game bigint, kind integer, credits bigint,
                                        credit_type integer)
returns (RES_MONEY_VALUE double precision)
as
declare coefficient double precision;
declare unit double precision;
declare booked integer;
begin
  select MON_C_COEFFICIENT, MON_VALUE from MONETARY_CONVERSION where MON_C_ID = :kind into coefficient, unit;
  credit_type = iif(mod(kind, 2) = 1, 10, 11);
  if (credits is null or credits < 0 or STATION_NUMBER(station) is null) then RES_MONEY_VALUE = -1;
  else if (credits = 0 or coefficient is null or coefficient <= 0) then RES_MONEY_VALUE = 0;
  else
  begin
    execute procedure BOOK_CREDITS('MONEY_OUT', game, station, 'MONEY_OUT', credits, credit_type)
      returning_values booked;
    if (booked <> 0) then RES_MONEY_VALUE = -1;
    else
    begin
      RES_MONEY_VALUE = credits / coefficient * coalesce(unit, 1);
      insert into MONETARY(MON_ID, MON_OPERATION_TIME, MON_OPERATION_TYPE, MON_C_ID, MON_MONEY_VALUE,
                           MON_CREDIT_VALUE, CONFIRMED, CLIENT_IP, MON_CREDIT_TYPE, GAME_ID)
      values (next value for MONETARY_ID, current_timestamp, 'OUT', :kind, :credits / :coefficient, :credits, 1,
              :station, :credit_type, GAME_NUMBER(:game));
    end
  end
  suspend;
end^

/* A machine hasn't paid all that was booked: the credits come back, and the record of its payout falls by them.
   Without that record the wheel gives them. 0, or the refusals of C_CRE_TRANS. */
create or alter procedure C_MONEY_OUT_BACK(station varchar(24), game bigint, kind integer, credits bigint)
returns (RESULT integer)
as
declare source varchar(24) = 'MONEY_OUT';
declare last_payout integer;
begin
  if (coalesce(credits, 0) <= 0) then RESULT = -1;
  else if (STATION_NUMBER(station) is null) then RESULT = -3;
  else
  begin
    select max(MON_ID) from MONETARY
     where CLIENT_IP = :station and MON_OPERATION_TYPE = 'OUT' and MON_C_ID = :kind
      into last_payout;
    update MONETARY set MON_MONEY_VALUE = MON_MONEY_VALUE * (MON_CREDIT_VALUE - :credits) / MON_CREDIT_VALUE,
                        MON_CREDIT_VALUE = MON_CREDIT_VALUE - :credits
     where MON_ID = :last_payout and MON_CREDIT_VALUE >= :credits;
    if (row_count = 0) then source = WHEEL_ADDRESS();
    execute procedure BOOK_CREDITS('Payout Abort', game, source, station, credits, iif(mod(kind, 2) = 1, 10, 11))
      returning_values RESULT;
  end
  suspend;
end^

/* An order also ends by itself, in case both stations have lost their power. */
create or alter function IS_ORDER_OPEN(state smallint, order_time timestamp) returns boolean
as
begin
  return state < 2 and abs(datediff(second from order_time to current_timestamp)) < 60;
end^

/* The number of the new order. 0: the station still has one of another attendant, or works on one, or nobody
   was told what it has paid for the last. */
create or alter procedure ORDER_PAYOUT(station varchar(24), ordered_by varchar(24))
returns (RESULT bigint)
as
declare found integer;
begin
  RESULT = next value for PAYOUT_ORDERS_ID;
  select count(*) from PAYOUT_ORDERS where CLIENT_IP = :station into found;
  if (found = 0) then
    insert into PAYOUT_ORDERS(CLIENT_IP, ORDER_ID, ORDERED_BY, ORDER_TIME, STATE, PAID_CENTS)
    values (:station, :RESULT, :ordered_by, current_timestamp, 0, 0);
  else
  begin
    update PAYOUT_ORDERS
       set ORDER_ID = :RESULT, ORDERED_BY = :ordered_by, ORDER_TIME = current_timestamp, STATE = 0, PAID_CENTS = 0
     where CLIENT_IP = :station
       and (not IS_ORDER_OPEN(STATE, ORDER_TIME) or (STATE = 0 and ORDERED_BY = :ordered_by))
       and ORDER_ID not in (select u.ORDER_ID from UNTOLD_PAYOUTS u where u.TOLD_AT is null);
    if (row_count = 0) then RESULT = 0;
  end
  suspend;
end^

/* 0: the station carries it out. -1: it has ended, or somebody took it before. */
create or alter procedure TAKE_PAYOUT_ORDER(station varchar(24), order_id bigint)
returns (RESULT integer)
as
begin
  update PAYOUT_ORDERS set STATE = 1
   where CLIENT_IP = :station and ORDER_ID = :order_id and STATE = 0 and IS_ORDER_OPEN(STATE, ORDER_TIME);
  RESULT = iif(row_count = 1, 0, -1);
  suspend;
end^

/* In the transaction that books the money: it fails when the order has ended meanwhile. */
create or alter procedure BOOK_PAYOUT_ORDER(station varchar(24), order_id bigint, cents bigint)
as
begin
  update PAYOUT_ORDERS set PAID_CENTS = PAID_CENTS + :cents
   where CLIENT_IP = :station and ORDER_ID = :order_id and STATE = 1 and IS_ORDER_OPEN(STATE, ORDER_TIME);
  if (row_count = 0) then exception PAYOUT_ORDER_ENDED;
  if (cents > 0) then update or insert into UNTOLD_PAYOUTS(ORDER_ID) values (:order_id);
end^

/* 1: the attendant at this station is told what to hand over, and no other. That is whoever ordered it, unless he
   hasn't come for the answer within a minute. */
create or alter procedure TELL_PAYOUT_ORDER(order_id bigint, station varchar(24))
returns (RESULT integer)
as
begin
  update UNTOLD_PAYOUTS u set TOLD_AT = :station
   where ORDER_ID = :order_id
     and (TOLD_AT = :station
          or (TOLD_AT is null
              and exists (select * from PAYOUT_ORDERS o
                           where o.ORDER_ID = u.ORDER_ID
                             and (o.ORDERED_BY = :station or not IS_ORDER_OPEN(0, o.ORDER_TIME)))));
  RESULT = row_count;
  suspend;
end^

/* Counters from 1000 on are the yearly copies, five slots of 1000 that come round again every five years.
   The slot belongs to the latest year that ends in it. Now is ten minutes ahead, so that a station whose clock
   is early does not count into the year five years ago. */
create or alter function COUNTER_SLOT_YEAR(counter integer) returns integer
as
declare this_year integer;
begin
  if (counter < 1000) then return null;
  this_year = extract(year from dateadd(10 minute to current_timestamp));
  return this_year - mod(this_year - (counter / 1000 - 1) + 5, 5);
end^

/* Under the wheel's address stand the sums of all stations. No date: nothing was ever counted here. */
create or alter procedure GET_DIGITAL_CNT(address varchar(24), counter integer)
returns (RES_COUNTER_VALUE bigint, RES_COUNTING_FROM timestamp)
as
declare slot_year integer;
begin
  slot_year = COUNTER_SLOT_YEAR(counter);
  if (address = WHEEL_ADDRESS()) then
    select sum(COUNTER_VALUE), min(COUNTING_FROM) from DIGITAL_COUNTERS
     where COUNTER_INDEX = :counter and COUNTER_YEAR is not distinct from :slot_year
       and (PART_IP = '' or COUNTER_YEAR is not null)
       and (CLIENT_IP = :address or STATION_NUMBER(CLIENT_IP) is not null)
      into RES_COUNTER_VALUE, RES_COUNTING_FROM;
  else
    select COUNTER_VALUE, COUNTING_FROM from DIGITAL_COUNTERS
     where CLIENT_IP = :address and COUNTER_INDEX = :counter and COUNTER_YEAR is not distinct from :slot_year
       and (PART_IP = '' or COUNTER_YEAR is not null)
      into RES_COUNTER_VALUE, RES_COUNTING_FROM;
  RES_COUNTER_VALUE = coalesce(RES_COUNTER_VALUE, 0);
  suspend;
end^

/* The row in which an address counts now. A clock may be years off for an evening, so no total is ever given up:
   before a later year the old one is put aside, and what comes from an earlier year belongs to the running one. */
create or alter procedure COUNTER_ROW(address varchar(24), counter integer, slot_year integer)
returns (RES_PART varchar(24))
as
declare stored_year integer;
begin
  RES_PART = '';
  if (slot_year is null) then exit;
  select first 1 PART_IP, COUNTER_YEAR from DIGITAL_COUNTERS
   where CLIENT_IP = :address and COUNTER_INDEX = :counter
   order by iif(COUNTER_YEAR = :slot_year, 0, 1), COUNTER_YEAR descending
    into RES_PART, stored_year;
  if (stored_year < slot_year) then
  begin
    RES_PART = '';
    update DIGITAL_COUNTERS
       set PART_IP = (select count(*) from DIGITAL_COUNTERS where CLIENT_IP = :address and COUNTER_INDEX = :counter)
     where CLIENT_IP = :address and COUNTER_INDEX = :counter and PART_IP = '';
  end
end^

create or alter procedure CHANGE_COUNTER(address varchar(24), counter integer, change bigint)
as
declare slot_year integer;
declare part varchar(24);
declare largest bigint = 9999999999999999;
begin
  slot_year = COUNTER_SLOT_YEAR(counter);
  execute procedure COUNTER_ROW(address, counter, slot_year) returning_values part;
  update DIGITAL_COUNTERS set COUNTER_VALUE = COUNTER_VALUE + :change
   where CLIENT_IP = :address and COUNTER_INDEX = :counter and PART_IP = :part;
  if (row_count = 0) then
    insert into DIGITAL_COUNTERS(CLIENT_IP, COUNTER_INDEX, COUNTER_VALUE, COUNTING_FROM, COUNTER_YEAR)
    values (:address, :counter, :change, current_timestamp, :slot_year);
  if (change > 0) then
    update DIGITAL_COUNTERS set COUNTER_VALUE = mod(COUNTER_VALUE, :largest)
     where CLIENT_IP = :address and COUNTER_INDEX = :counter and PART_IP = :part and COUNTER_VALUE > :largest;

  if (counter in (-1, -2, -3, -4, 322, 324, 400, 401, 517, 602, 603, 700, 701) and change <> 0) then
  begin
    update DAY_COUNTERS set DAY_VALUE = DAY_VALUE + :change
     where OP_DATE = current_date and CLIENT_IP = :address and COUNTER_INDEX = :counter;
    if (row_count = 0) then
      insert into DAY_COUNTERS(OP_DATE, CLIENT_IP, COUNTER_INDEX, DAY_VALUE)
      values (current_date, :address, :counter, :change);
  end
end^

/* An account may only be created here (by 0): its credits come from transfers alone. */
create or alter procedure INC_DIGITAL_CNT(address varchar(24), counter integer, amount bigint)
as
begin
  if (coalesce(address, '') = '' or counter is null or counter not between -4 and 5999
      or amount is null or amount < 0 or (counter between 10 and 15 and amount <> 0)) then
    exception COUNTER_REFUSED;
  execute procedure CHANGE_COUNTER(address, counter, amount);
end^

create or alter procedure DEC_DIGITAL_CNT(address varchar(24), counter integer, amount bigint,
                                          may_fall_below_zero integer)
as
declare current_amount bigint;
begin
  if (coalesce(address, '') = '' or counter is null or counter not between -4 and 5999
      or amount is null or amount < 0 or counter between 10 and 15) then
    exception COUNTER_REFUSED;
  if (may_fall_below_zero is distinct from 1) then
  begin
    select RES_COUNTER_VALUE from GET_DIGITAL_CNT(:address, :counter) into current_amount;
    if (current_amount < amount) then exception COUNTER_REFUSED;
  end
  execute procedure CHANGE_COUNTER(address, counter, -amount);
end^

/* Without an address it is the station that asks. */
create or alter procedure RESET_DIGITAL_CNT(counter integer, address varchar(24) = null)
as
declare slot_year integer;
declare part varchar(24);
begin
  if (address is null) then
  begin
    address = left(rdb$get_context('SYSTEM', 'CLIENT_ADDRESS'), 24);
    if (position('/' in address) > 0) then address = left(address, position('/' in address) - 1);
  end
  if (STATION_NUMBER(address) is null or counter is null or counter not between -4 and 5999
      or counter between 10 and 15) then
    exception COUNTER_REFUSED;
  slot_year = COUNTER_SLOT_YEAR(counter);
  execute procedure COUNTER_ROW(address, counter, slot_year) returning_values part;
  update or insert into DIGITAL_COUNTERS(CLIENT_IP, COUNTER_INDEX, PART_IP, COUNTER_VALUE, COUNTING_FROM, COUNTER_YEAR)
  values (:address, :counter, :part, 0, current_timestamp, :slot_year);
end^

/* The accounts that don't agree with their transfers, and the sum of all money records against theirs.
   No rows: every credit is accounted for. */
create or alter procedure CHECK_CREDITS
returns (RES_CLIENT_IP varchar(24), RES_CREDIT_TYPE integer, RES_ACCOUNT bigint, RES_TRANSFERS bigint)
as
begin
  for select trim(ADDRESS), CREDIT_TYPE, sum(ACCOUNT), sum(TRANSFERS)
        from (select CLIENT_IP as ADDRESS, COUNTER_INDEX as CREDIT_TYPE, COUNTER_VALUE as ACCOUNT, 0 as TRANSFERS
                from DIGITAL_COUNTERS where COUNTER_INDEX between 10 and 15
              union all
              select iif(MON_OPERATION_TYPE = 'IN', 'MONEY_IN', 'MONEY_OUT'), MON_CREDIT_TYPE,
                     iif(MON_OPERATION_TYPE = 'IN', -MON_CREDIT_VALUE, MON_CREDIT_VALUE), 0
                from MONETARY where CONFIRMED = 1
              union all
              select TO_IP, CREDIT_TYPE, 0, CREDIT_VALUE from CREDIT_TRANSFERS
              union all
              select FROM_IP, CREDIT_TYPE, 0, -CREDIT_VALUE from CREDIT_TRANSFERS)
       group by ADDRESS, CREDIT_TYPE
      having sum(ACCOUNT) <> sum(TRANSFERS)
       order by ADDRESS, CREDIT_TYPE
        into RES_CLIENT_IP, RES_CREDIT_TYPE, RES_ACCOUNT, RES_TRANSFERS
  do suspend;
end^

set term ; ^
