/* Before version 3 a prize that was owed stood in the parameter JACKPOT_OWED_CENTS, which the console can set.
   It is kept where a draw confirms it, or where the station plays for a jackpot that has never seen it here. */
set term ^ ;

execute block
as
declare address varchar(24);
declare cents bigint;
declare forced varchar(1000);
declare is_playing smallint;
declare seen integer;
declare won integer;
declare won_as_owed integer;
declare paid integer;
begin
  if (not exists(select * from SCHEMA_VERSION where VERSION < 3)) then exit;
  for select CLIENT_IP, NUM_VALUE, STR_VALUE from CONFIGURATION
       where ATTR_NAME = 'JACKPOT_OWED_CENTS' and NUM_VALUE is not null into address, cents, forced
  do
  begin
    select count(*), count(iif(c.STATUS = 'PAID', 1, null)),
           count(iif(c.STATUS = 'PAID' and j.SHARE_CENTS = :cents, 1, null))
      from JACKPOT_CLIENTS c join JACKPOT_PHASE_DATA j on j.JACKPOT_ID = c.JACKPOT_ID
     where c.CLIENT_IP like '%Station' || replace(:address, '192.168.0.', '')
      into seen, won, won_as_owed;
    select count(*) from CREDIT_TRANSFERS where CLIENT_IP = 'Jackpot Win' and TO_IP = :address into paid;
    select iif(RES_NUM_VALUE <> 0, 1, 0) from GET_PARAM(:address, 'JACKPOT_AVAILABLE', 11) into is_playing;
    if (forced is null or forced not in ('0', '1', '2')) then forced = '0';
    if (seen = 0 and is_playing = 1) then
      insert into JACKPOT_OWED(CLIENT_IP, OWED_CENTS, FORCED, PRIZES_ELSEWHERE)
      values (:address, :cents, :forced, :paid + iif(:cents > 0, 1, 0));
    else if (cents = -1 or (cents > 0 and won > paid and won_as_owed > 0)) then
      insert into JACKPOT_OWED(CLIENT_IP, OWED_CENTS, FORCED) values (:address, :cents, :forced);
  end
  delete from CONFIGURATION where ATTR_NAME = 'JACKPOT_OWED_CENTS';

  /* The seeds bring their new wording, unless the casino has its own. */
  delete from LANG_MESSAGES
   where LANG_ID = 11 and ((LANG_MSG_ID = 21 and LANG_MESSAGE = 'Searching for the ball')
                           or (LANG_MSG_ID = 780 and LANG_MESSAGE = 'Error'));
end^

set term ; ^
