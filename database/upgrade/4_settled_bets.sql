/* Bets of earlier games need no mark: the station left those games long ago. */
alter table BETS_HISTORY add SETTLED smallint;
