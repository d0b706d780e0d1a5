/* The next step fills it: a table takes no rows in the transaction that creates it. */
create table JACKPOT_OWED (
  CLIENT_IP varchar(24) not null,
  OWED_CENTS bigint not null,
  FORCED integer not null,
  PRIZES_ELSEWHERE integer default 0 not null,
  constraint PK_JACKPOT_OWED primary key (CLIENT_IP));
