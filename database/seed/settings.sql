/* The rows that must be there before the first start. The programs add all their other parameters with their
   defaults. What is there already stays as it is. */

execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'DB_VERSION', 'Database version',
  'The programs need version 40 to 49.', 11, 40, '40');
/* The 1280x1024 stations always play double zero, so the wheel must too. */
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'IS_DOUBLE_ZERO', 'Double zero',
  '1: the wheel has 0 and 00. 0: it has only 0.', 11, 1, '1');
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'DEF_LANGUAGE', 'Default language',
  'The language of the screens until a player chooses another.', 11, 11, '11');
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'BILL_CURRENCY', 'Currency',
  'The text beside every amount of money.', 11, null, 'EUR');
/* One credit is 0.01. */
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'BILL_CURRENCY_TO_CREDIT', 'Base denomination',
  'So much money buys the credits of the base denomination.', 11, 1, '1');
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'BILL_CREDIT_TO_CURRENCY', 'Credits of the base denomination',
  'So many credits are bought with the base denomination.', 11, 100, '100');
/* Large enough for old eyes; the stations' own defaults are smaller. */
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'FONT_SZ_BALANCE', 'GameMessage FontSize',
  'Velikost pisave [5..100]', 11, 30, '30');
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'FONT_SZ_CHIP', 'ChipSelect FontSize',
  'Velikost pisave [5..100]', 11, 20, '20');

/* Nobody else creates these, and without them the jackpot never grows. */
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'J_GOLD_INCREMENT_PERCENT_CENTS', 'Jackpot increment',
  'The part of every bet that goes into the pot, in hundredths of a percent.', 11, 50, '50');
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'J_GOLD_RELOAD_POT_PERCENT_CENTS', 'Jackpot reload increment',
  'The part of every bet that goes into the next pot, in hundredths of a percent.', 11, 20, '20');
execute procedure SET_PARAM('192.168.0.0', 'DEFAULT', 'J_GOLD_FREQUENCY', 'Jackpot frequency',
  'A random jackpot is won about once in so many bets.', 11, 1000, '1000');

insert into JACKPOT_PHASE_DATA(JACKPOT_ID, STATUS, LAST_UPDATE)
select trim(NAME), 'ACTIVE', current_timestamp
  from (select 'GOLD' as NAME from RDB$DATABASE union all select 'SILVER' from RDB$DATABASE)
 where not exists(select 1 from JACKPOT_PHASE_DATA where JACKPOT_ID = trim(NAME));

insert into LANGUAGES(LANG_ID, LANG_CAPTION, VISIBLE)
select 11, 'English', 1 from RDB$DATABASE where not exists(select 1 from LANGUAGES where LANG_ID = 11);

/* What keys, funds transfers and tickets are worth. The panels add bills and coins. */
insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_DESCRIPTION, MON_VALUE, MON_CURRENCY,
                                MON_CREDIT_TYPE)
select ID, 100, trim(NAME), 1, 'EUR', iif(mod(ID, 2) = 1, 10, 11)
  from (select 1001 as ID, 'Key Playable' as NAME from RDB$DATABASE union all
        select 1002, 'Key Cashable' from RDB$DATABASE union all
        select 1003, 'AFT Playable' from RDB$DATABASE union all
        select 1004, 'AFT Cashable' from RDB$DATABASE union all
        select 1005, 'Ticket Playable' from RDB$DATABASE union all
        select 1006, 'Ticket Cashable' from RDB$DATABASE)
 where not exists(select 1 from MONETARY_CONVERSION where MON_C_ID = ID);
