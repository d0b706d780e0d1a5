/* Bets that are in play now are drawn as before: they name no game. */
alter table JACKPOT_CLIENTS
  add GAME_ID integer, add NUMBERS varchar(120), add CREDIT_CENTS integer,
  add POT_ADD numeric(18,6), add RELOAD_ADD numeric(18,6), add PRIZE_CENTS bigint;

alter table JACKPOT_OWED add GAME_ID integer;

alter table GAME_PHASE_DATA add LUCKY_NUMBER smallint;
