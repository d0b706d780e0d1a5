/* Until now an order was taken out as soon as somebody was told, now when he has handed the money over. */
alter table UNTOLD_PAYOUTS add TOLD_AT varchar(24);
