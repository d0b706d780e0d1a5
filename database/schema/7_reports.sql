/* The totals that the attendant's reports show. The counters' numbers have their names in link/counter_ids.h. */

set term ^ ;

/* What one credit is worth. */
create or alter function CREDIT_VALUE_IN_MONEY returns double precision
as
declare money double precision;
declare credits double precision;
begin
  select RES_NUM_VALUE from GET_PARAM(WHEEL_ADDRESS(), 'BILL_CURRENCY_TO_CREDIT', 11) into money;
  select RES_NUM_VALUE from GET_PARAM(WHEEL_ADDRESS(), 'BILL_CREDIT_TO_CURRENCY', 11) into credits;
  return iif(money > 0, money, 1) / iif(credits > 0, credits, 1);
end^

create or alter function PERCENT(part double precision, total double precision) returns numeric(9,2)
as
begin
  return iif(total > 0, maxvalue(-9999999, minvalue(9999999, part * 100 / total)), 0);
end^

/* One row for every station by its number, and as the last one the whole wheel. Slot 0 is the lifetime, else the
   first id of a yearly slot. */
create or alter procedure LOG_TOTALS_ALL(slot integer)
returns (
  RES_CLIENT_IP varchar(24), RES_CLIENT_CAPTION varchar(24), RES_TOTAL_IN numeric(18,2),
  RES_TOTAL_OUT numeric(18,2), RES_TOTAL_BETS numeric(18,2), RES_TOTAL_WINS numeric(18,2),
  RES_TOTAL_RES_BETS numeric(18,2), RES_TOTAL_NONRES_BETS numeric(18,2),
  RES_PAYOUT_ROUNDED_TOTAL numeric(18,2), RES_STACKER_TOTAL numeric(18,2), RES_BILL_IN numeric(18,2),
  RES_BILL_OUT numeric(18,2), RES_COIN_IN numeric(18,2), RES_COIN_OUT numeric(18,2),
  RES_ELECTRONIC_IN numeric(18,2), RES_ELECTRONIC_OUT numeric(18,2), RES_HANDPAY numeric(18,2),
  RES_JACKPOT_WIN numeric(18,2), RES_BONUS_OUT numeric(18,2), RES_TICKET_IN numeric(18,2),
  RES_TICKET_OUT numeric(18,2), RES_ADMIN_KEY_IN numeric(18,2), RES_ADMIN_KEY_OUT numeric(18,2),
  RES_ELECTRONIC_CASH_IN_CENTS numeric(18,2), RES_ELECTRONIC_CASH_OUT_CENTS numeric(18,2),
  RES_ELECTRONIC_RES_IN_CENTS numeric(18,2), RES_ELECTRONIC_RES_OUT_CENTS numeric(18,2),
  RES_ELECTRONIC_NONRES_IN_CENTS numeric(18,2), RES_ELECTRONIC_NONRES_OUT_CENTS numeric(18,2),
  RES_BONUS_CASH_IN_CENTS numeric(18,2), RES_BONUS_NONRES_IN_CENTS numeric(18,2),
  RES_TICKET_CASH_IN numeric(18,2), RES_TICKET_CASH_OUT numeric(18,2), RES_TICKET_RES_IN numeric(18,2),
  RES_TICKET_RES_OUT numeric(18,2), RES_TICKET_NONRES_IN numeric(18,2), RES_GAMES_PLAYED integer,
  RES_GAMES_WON integer, RES_GAMES_LOST integer, RES_GAMES_SINCE_POWER_UP integer,
  RES_GAMES_SINCE_DOOR_CLOSE integer, RES_POWER_UP_COUNT integer, RES_DOOR_CLOSE_COUNT integer,
  RES_BILLS_IN_STACKER integer, RES_JACKPOTS_WON integer, RES_TICKETS_IN_QTY integer,
  RES_TICKETS_OUT_QTY integer, RES_PAYBACK_PERCENT numeric(9,2), RES_BET_PROFIT_PERCENT numeric(9,2),
  RES_PAYIN_PROFIT_PERCENT numeric(9,2), RES_CREDITOS_TOTAL integer, RES_RESERVA_TOTAL integer,
  RES_BANCO_TOTAL integer, RES_FICHAS_TOTAL integer, RES_RESERVA_TO_CREDITOS integer,
  RES_BANCO_TO_CREDITOS integer, RES_FICHAS_TO_BANCO integer, RES_RETURN_CHANGE_TOTAL integer,
  RES_CYCLES_COMPLETED integer, RES_FG_TOTAL_BET integer, RES_FG_FICHAS_WIN integer,
  RES_FG_PREMIO_WIN integer, RES_FG_NADA_WIN integer, RES_FG_RES_FICHAS_COUNT integer,
  RES_FG_RES_PREMIO_COUNT integer, RES_FG_RES_NADA_COUNT integer, RES_FG_RES_MYSTERY_COUNT integer,
  RES_FG_TOTAL_GAMES integer, RES_FG_20_GAMES integer, RES_FG_40_GAMES integer, RES_FG_50_GAMES integer,
  RES_FG_60_GAMES integer, RES_FG_80_GAMES integer, RES_FG_100_GAMES integer, RES_FG_200_GAMES integer,
  RES_FG_300_GAMES integer, RES_FG_600_GAMES integer)
as
declare money double precision;
declare slot_year integer;
begin
  money = CREDIT_VALUE_IN_MONEY();
  slot_year = COUNTER_SLOT_YEAR(slot);
  /* Meters that these machines don't have. */
  RES_CREDITOS_TOTAL = 0; RES_RESERVA_TOTAL = 0; RES_BANCO_TOTAL = 0;
  RES_FICHAS_TOTAL = 0; RES_RESERVA_TO_CREDITOS = 0; RES_BANCO_TO_CREDITOS = 0;
  RES_FICHAS_TO_BANCO = 0; RES_RETURN_CHANGE_TOTAL = 0; RES_CYCLES_COMPLETED = 0;
  RES_FG_TOTAL_BET = 0; RES_FG_FICHAS_WIN = 0; RES_FG_PREMIO_WIN = 0;
  RES_FG_NADA_WIN = 0; RES_FG_RES_FICHAS_COUNT = 0; RES_FG_RES_PREMIO_COUNT = 0;
  RES_FG_RES_NADA_COUNT = 0; RES_FG_RES_MYSTERY_COUNT = 0; RES_FG_TOTAL_GAMES = 0;
  RES_FG_20_GAMES = 0; RES_FG_40_GAMES = 0; RES_FG_50_GAMES = 0;
  RES_FG_60_GAMES = 0; RES_FG_80_GAMES = 0; RES_FG_100_GAMES = 0;
  RES_FG_200_GAMES = 0; RES_FG_300_GAMES = 0; RES_FG_600_GAMES = 0;

  for select iif(IS_TOTAL = 1, WHEEL_ADDRESS(), STATION) as ADDRESS,
             iif(IS_TOTAL = 1, 'TOTAL', 'PB ' || STATION_NUMBER(STATION)) as CAPTION,
             sum(iif(ID = 51, COUNTED, 0)) * :money as TOTAL_IN,
             sum(iif(ID = 52, COUNTED, 0)) * :money as TOTAL_OUT,
             sum(iif(ID = 53, COUNTED, 0)) * :money as TOTAL_BETS,
             sum(iif(ID = 54, COUNTED, 0)) * :money as TOTAL_WINS,
             sum(iif(ID = 55, COUNTED, 0)) * :money as TOTAL_RES_BETS,
             sum(iif(ID = 56, COUNTED, 0)) * :money as TOTAL_NONRES_BETS,
             sum(iif(ID = 826, COUNTED, 0)) * :money as PAYOUT_ROUNDED_TOTAL,
             sum(iif(ID = 321, COUNTED, 0)) * :money as STACKER_TOTAL,
             sum(iif(ID = 322, COUNTED, 0)) * :money as BILL_IN,
             sum(iif(ID = 324, COUNTED, 0)) * :money as BILL_OUT,
             sum(iif(ID = 400, COUNTED, 0)) * :money as COIN_IN,
             sum(iif(ID = 401, COUNTED, 0)) * :money as COIN_OUT,
             sum(iif(ID = 500, COUNTED, 0)) * :money as ELECTRONIC_IN,
             sum(iif(ID = 501, COUNTED, 0)) * :money as ELECTRONIC_OUT,
             sum(iif(ID = 504, COUNTED, 0)) * :money as HANDPAY,
             sum(iif(ID = 517, COUNTED, 0)) * :money as JACKPOT_WIN,
             sum(iif(ID = 527, COUNTED, 0)) * :money as BONUS_OUT,
             sum(iif(ID = 602, COUNTED, 0)) * :money as TICKET_IN,
             sum(iif(ID = 603, COUNTED, 0)) * :money as TICKET_OUT,
             sum(iif(ID = 700, COUNTED, 0)) * :money as ADMIN_KEY_IN,
             sum(iif(ID = 701, COUNTED, 0)) * :money as ADMIN_KEY_OUT,
             sum(iif(ID = 505, COUNTED, 0)) / 100.00 as ELECTRONIC_CASH_IN_CENTS,
             sum(iif(ID = 506, COUNTED, 0)) / 100.00 as ELECTRONIC_CASH_OUT_CENTS,
             sum(iif(ID = 509, COUNTED, 0)) / 100.00 as ELECTRONIC_RES_IN_CENTS,
             sum(iif(ID = 510, COUNTED, 0)) / 100.00 as ELECTRONIC_RES_OUT_CENTS,
             sum(iif(ID = 513, COUNTED, 0)) / 100.00 as ELECTRONIC_NONRES_IN_CENTS,
             sum(iif(ID = 514, COUNTED, 0)) / 100.00 as ELECTRONIC_NONRES_OUT_CENTS,
             sum(iif(ID = 557, COUNTED, 0)) / 100.00 as BONUS_CASH_IN_CENTS,
             sum(iif(ID = 559, COUNTED, 0)) / 100.00 as BONUS_NONRES_IN_CENTS,
             sum(iif(ID = 604, COUNTED, 0)) / 100.00 as TICKET_CASH_IN,
             sum(iif(ID = 605, COUNTED, 0)) / 100.00 as TICKET_CASH_OUT,
             sum(iif(ID = 611, COUNTED, 0)) / 100.00 as TICKET_RES_IN,
             sum(iif(ID = 612, COUNTED, 0)) / 100.00 as TICKET_RES_OUT,
             sum(iif(ID = 617, COUNTED, 0)) / 100.00 as TICKET_NONRES_IN,
             sum(iif(ID = 300, COUNTED, 0)) as GAMES_PLAYED,
             sum(iif(ID = 301, COUNTED, 0)) as GAMES_WON,
             sum(iif(ID = 302, COUNTED, 0)) as GAMES_LOST,
             sum(iif(ID = 303, COUNTED, 0)) as GAMES_SINCE_POWER_UP,
             sum(iif(ID = 304, COUNTED, 0)) as GAMES_SINCE_DOOR_CLOSE,
             sum(iif(ID = 305, COUNTED, 0)) as POWER_UP_COUNT,
             sum(iif(ID = 306, COUNTED, 0)) as DOOR_CLOSE_COUNT,
             sum(iif(ID = 320, COUNTED, 0)) as BILLS_IN_STACKER,
             sum(iif(ID = 518, COUNTED, 0)) as JACKPOTS_WON,
             sum(iif(ID = 600, COUNTED, 0)) as TICKETS_IN_QTY,
             sum(iif(ID = 601, COUNTED, 0)) as TICKETS_OUT_QTY
        from (select IS_TOTAL, STATION, D.COUNTER_INDEX - :slot as ID, D.COUNTER_VALUE as COUNTED
                from (select CLIENT_IP as STATION from DIGITAL_COUNTERS
                       group by CLIENT_IP having STATION_NUMBER(CLIENT_IP) is not null
                      union all select WHEEL_ADDRESS() from RDB$DATABASE) S
               cross join (select 0 as IS_TOTAL from RDB$DATABASE union all select 1 from RDB$DATABASE) T
                left join DIGITAL_COUNTERS D
                  on D.CLIENT_IP = S.STATION and D.COUNTER_INDEX between :slot + 51 and :slot + 999
                 and (D.PART_IP = '' or D.COUNTER_YEAR is not null)
                 and D.COUNTER_YEAR is not distinct from :slot_year
               where IS_TOTAL = 1 or STATION <> WHEEL_ADDRESS())
       group by IS_TOTAL, 1, 2
       order by IS_TOTAL, STATION_NUMBER(iif(IS_TOTAL = 1, WHEEL_ADDRESS(), STATION))
        into RES_CLIENT_IP, RES_CLIENT_CAPTION,
             RES_TOTAL_IN, RES_TOTAL_OUT, RES_TOTAL_BETS, RES_TOTAL_WINS, RES_TOTAL_RES_BETS,
             RES_TOTAL_NONRES_BETS, RES_PAYOUT_ROUNDED_TOTAL, RES_STACKER_TOTAL, RES_BILL_IN, RES_BILL_OUT,
             RES_COIN_IN, RES_COIN_OUT, RES_ELECTRONIC_IN, RES_ELECTRONIC_OUT, RES_HANDPAY, RES_JACKPOT_WIN,
             RES_BONUS_OUT, RES_TICKET_IN, RES_TICKET_OUT, RES_ADMIN_KEY_IN, RES_ADMIN_KEY_OUT,
             RES_ELECTRONIC_CASH_IN_CENTS, RES_ELECTRONIC_CASH_OUT_CENTS, RES_ELECTRONIC_RES_IN_CENTS,
             RES_ELECTRONIC_RES_OUT_CENTS, RES_ELECTRONIC_NONRES_IN_CENTS, RES_ELECTRONIC_NONRES_OUT_CENTS,
             RES_BONUS_CASH_IN_CENTS, RES_BONUS_NONRES_IN_CENTS, RES_TICKET_CASH_IN, RES_TICKET_CASH_OUT,
             RES_TICKET_RES_IN, RES_TICKET_RES_OUT, RES_TICKET_NONRES_IN, RES_GAMES_PLAYED, RES_GAMES_WON,
             RES_GAMES_LOST, RES_GAMES_SINCE_POWER_UP, RES_GAMES_SINCE_DOOR_CLOSE, RES_POWER_UP_COUNT,
             RES_DOOR_CLOSE_COUNT, RES_BILLS_IN_STACKER, RES_JACKPOTS_WON, RES_TICKETS_IN_QTY,
             RES_TICKETS_OUT_QTY
  do
  begin
    RES_PAYBACK_PERCENT = PERCENT(RES_TOTAL_WINS, RES_TOTAL_BETS);
    RES_BET_PROFIT_PERCENT = PERCENT(RES_TOTAL_BETS - RES_TOTAL_WINS, RES_TOTAL_BETS);
    RES_PAYIN_PROFIT_PERCENT = PERCENT(RES_TOTAL_BETS - RES_TOTAL_WINS, RES_TOTAL_IN);
    suspend;
  end
end^

create or alter function MONEY_TEXT(credits bigint, money double precision) returns varchar(24)
as
begin
  return cast(cast(coalesce(credits, 0) * money as numeric(18,2)) as varchar(24));
end^

/* One row a day, today first, as texts that are shown as they are. The address may be a LIKE pattern. */
create or alter procedure LOG_TOTALS_ALL_DAILY2(address varchar(250), number_of_days integer, unused integer)
returns (
  RES_OP_DATE varchar(24), RES_BET varchar(24), RES_WIN varchar(24), RES_IN varchar(24),
  RES_OUT varchar(24), RES_BILL_IN varchar(24), RES_BILL_OUT varchar(24), RES_COIN_IN varchar(24),
  RES_COIN_OUT varchar(24), RES_ATTENDANT_IN varchar(24), RES_ATTENDANT_OUT varchar(24),
  RES_TICKET_IN varchar(24), RES_TICKET_OUT varchar(24), RES_JACKPOTS_OUT varchar(24),
  RES_PROFIT varchar(24), RES_PAYBACK_PERCENT varchar(24), RES_BET_PROFIT_PERCENT varchar(24))
as
declare money double precision;
declare op_date date;
declare bets bigint;
declare wins bigint;
begin
  money = CREDIT_VALUE_IN_MONEY();
  op_date = current_date;
  while (op_date > current_date - number_of_days) do
  begin
    RES_OP_DATE = cast(op_date as varchar(24));
    select sum(iif(COUNTER_INDEX = -3, DAY_VALUE, 0)), sum(iif(COUNTER_INDEX = -4, DAY_VALUE, 0)),
           MONEY_TEXT(sum(iif(COUNTER_INDEX = -3, DAY_VALUE, 0)), :money) as DAY_BET,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = -4, DAY_VALUE, 0)), :money) as DAY_WIN,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = -1, DAY_VALUE, 0)), :money) as DAY_IN,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = -2, DAY_VALUE, 0)), :money) as DAY_OUT,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 322, DAY_VALUE, 0)), :money) as BILL_IN,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 324, DAY_VALUE, 0)), :money) as BILL_OUT,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 400, DAY_VALUE, 0)), :money) as COIN_IN,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 401, DAY_VALUE, 0)), :money) as COIN_OUT,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 700, DAY_VALUE, 0)), :money) as ATTENDANT_IN,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 701, DAY_VALUE, 0)), :money) as ATTENDANT_OUT,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 602, DAY_VALUE, 0)), :money) as TICKET_IN,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 603, DAY_VALUE, 0)), :money) as TICKET_OUT,
           MONEY_TEXT(sum(iif(COUNTER_INDEX = 517, DAY_VALUE, 0)), :money) as JACKPOTS_OUT
      from DAY_COUNTERS where OP_DATE = :op_date and CLIENT_IP like :address
      into bets, wins,
           RES_BET, RES_WIN, RES_IN, RES_OUT, RES_BILL_IN, RES_BILL_OUT, RES_COIN_IN, RES_COIN_OUT,
           RES_ATTENDANT_IN, RES_ATTENDANT_OUT, RES_TICKET_IN, RES_TICKET_OUT, RES_JACKPOTS_OUT;
    RES_PROFIT = MONEY_TEXT(bets - wins, money);
    RES_PAYBACK_PERCENT = cast(PERCENT(wins, bets) as varchar(24));
    RES_BET_PROFIT_PERCENT = cast(PERCENT(bets - wins, bets) as varchar(24));
    op_date = op_date - 1;
    suspend;
  end
end^

/* The credits bet and won on the wheel, today first. */
create or alter procedure LOG_CRE_ROULETTE(number_of_days integer)
returns (RES_OP_DATE date, RES_BET_CRE bigint, RES_WIN_CRE bigint)
as
begin
  RES_OP_DATE = current_date;
  while (RES_OP_DATE > current_date - number_of_days) do
  begin
    select coalesce(sum(iif(COUNTER_INDEX = -3, DAY_VALUE, 0)), 0),
           coalesce(sum(iif(COUNTER_INDEX = -4, DAY_VALUE, 0)), 0)
      from DAY_COUNTERS where OP_DATE = :RES_OP_DATE
      into RES_BET_CRE, RES_WIN_CRE;
    suspend;
    RES_OP_DATE = RES_OP_DATE - 1;
  end
end^

set term ; ^
