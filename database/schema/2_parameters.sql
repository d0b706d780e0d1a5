/* Parameters by address and name, their captions by language, and who changed them. */

create table CONFIGURATION (
  ATTR_NAME varchar(40) not null,
  CLIENT_IP varchar(24) not null,
  NUM_VALUE bigint,
  STR_VALUE varchar(1000),
  LAST_CHANGE timestamp,
  constraint PK_CONFIGURATION primary key (ATTR_NAME, CLIENT_IP));

/* One caption and description for all addresses. */
create table CONFIGURATION_TEXT (
  ATTR_NAME varchar(40) not null,
  LANG_ID integer not null,
  CAPTION varchar(120),
  DESCRIPTION varchar(500),
  constraint PK_CONFIGURATION_TEXT primary key (ATTR_NAME, LANG_ID));

create table CONFIGURATION_LOG (
  CL_ID bigint not null,
  OP_TIME timestamp not null,
  CLIENT_IP varchar(24),
  MESSAGE varchar(250),
  constraint PK_CONFIGURATION_LOG primary key (CL_ID) using descending index PK_CONFIGURATION_LOG);

create sequence CONFIGURATION_LOG_ID;

set term ^ ;

/* How the change log shows a value. Keys, codes and passwords are shown as changed, never as they are.
   The station's console hides the same names. */
create or alter function PARAMETER_TEXT(name varchar(250), num bigint, str varchar(4000)) returns varchar(4000)
as
begin
  if ((name containing 'KEY' and name containing 'CODE') or name containing 'PASS'
      or name containing 'REGISTRATION_KEY' or name containing 'ACCESS_CODE'
      or '_' || name || '_' containing '_PIN_') then
    return '***';
  if (str is null or num is null or str = cast(num as varchar(21))) then
    return coalesce(str, cast(num as varchar(21)), 'nothing');
  return num || ', ' || str;
end^

create or alter procedure LOG_PARAMETER_CHANGE(address varchar(24), message varchar(8191))
as
begin
  insert into CONFIGURATION_LOG(CL_ID, OP_TIME, CLIENT_IP, MESSAGE)
  values (next value for CONFIGURATION_LOG_ID, current_timestamp, :address, left(:message, 250));
end^

create or alter trigger CONFIGURATION_DELETED for CONFIGURATION after delete
as
begin
  execute procedure LOG_PARAMETER_CHANGE(old.CLIENT_IP,
    'Deleted: ' || old.ATTR_NAME || ', was ' || PARAMETER_TEXT(old.ATTR_NAME, old.NUM_VALUE, old.STR_VALUE));
end^

/* The address's own value, else the wheel's. Always one row; RESULT -1 when there is neither. */
create or alter procedure GET_PARAM(address varchar(24), name varchar(250), lang integer)
returns (RES_NUM_VALUE bigint, RES_STR_VALUE varchar(1000), RES_PARAM_CAPTION varchar(120),
         RES_PARAM_DESCRIPTION varchar(500), RESULT integer)
as
begin
  RESULT = -1;
  select first 1 NUM_VALUE, STR_VALUE, 0 from CONFIGURATION
   where ATTR_NAME = :name and CLIENT_IP in (:address, WHEEL_ADDRESS())
   order by iif(CLIENT_IP = :address, 0, 1)
    into RES_NUM_VALUE, RES_STR_VALUE, RESULT;
  if (RESULT = 0) then
  begin
    /* Some writers store only texts, and others read the number. */
    if (RES_NUM_VALUE is null and RES_STR_VALUE similar to '[\+\-]?[0-9]{1,18}' escape '\') then
      RES_NUM_VALUE = cast(RES_STR_VALUE as bigint);
    select first 1 CAPTION from CONFIGURATION_TEXT where ATTR_NAME = :name and CAPTION is not null
     order by case LANG_ID when :lang then 0 when 11 then 1 when 14 then 2 else 3 end, LANG_ID
      into RES_PARAM_CAPTION;
    select first 1 DESCRIPTION from CONFIGURATION_TEXT where ATTR_NAME = :name and DESCRIPTION is not null
     order by case LANG_ID when :lang then 0 when 11 then 1 when 14 then 2 else 3 end, LANG_ID
      into RES_PARAM_DESCRIPTION;
  end
  suspend;
end^

create or alter procedure SET_PARAMETER_TEXT(name varchar(40), lang integer, caption varchar(120),
                                             description varchar(500))
as
begin
  if (caption is null and description is null) then exit;
  if (exists(select 1 from CONFIGURATION_TEXT where ATTR_NAME = :name and LANG_ID = :lang)) then
    /* Twenty stations bring the same texts at every start: only a change may touch the row they share. */
    update CONFIGURATION_TEXT
       set CAPTION = coalesce(:caption, CAPTION), DESCRIPTION = coalesce(:description, DESCRIPTION)
     where ATTR_NAME = :name and LANG_ID = :lang
       and (CAPTION is distinct from coalesce(:caption, CAPTION)
            or DESCRIPTION is distinct from coalesce(:description, DESCRIPTION));
  else
    insert into CONFIGURATION_TEXT(ATTR_NAME, LANG_ID, CAPTION, DESCRIPTION)
    values (:name, :lang, :caption, :description);
  /* Another station has just brought it. */
  when sqlcode -803 do begin end
end^

/* Null keeps what is stored. The writer "DEFAULT" never replaces a value, "NOCHANGELOG" leaves no trace.
   -1: the name, the address or the text can't be stored. */
create or alter procedure SET_PARAM(address varchar(250), writer varchar(250), name varchar(250),
                                    caption varchar(1000), description varchar(4000), lang integer,
                                    num bigint, str varchar(4000))
returns (RESULT integer)
as
declare is_stored smallint = 0;
declare old_num bigint;
declare old_str varchar(1000);
declare new_num bigint;
declare new_str varchar(1000);
declare message varchar(8191);
begin
  if (coalesce(name, '') = '' or octet_length(name) > 40 or coalesce(address, '') = ''
      or octet_length(address) > 24 or octet_length(str) > 1000) then
    RESULT = -1;
  else
  begin
    RESULT = 0;
    select NUM_VALUE, STR_VALUE, 1 from CONFIGURATION where ATTR_NAME = :name and CLIENT_IP = :address
      into old_num, old_str, is_stored;
    new_num = coalesce(num, old_num);
    new_str = coalesce(str, old_str);
    if (is_stored = 0) then
      insert into CONFIGURATION(ATTR_NAME, CLIENT_IP, NUM_VALUE, STR_VALUE, LAST_CHANGE)
      values (:name, :address, :new_num, :new_str, current_timestamp);
    else if (writer is distinct from 'DEFAULT'
             and (new_num is distinct from old_num or new_str is distinct from old_str)) then
      update CONFIGURATION set NUM_VALUE = :new_num, STR_VALUE = :new_str, LAST_CHANGE = current_timestamp
       where ATTR_NAME = :name and CLIENT_IP = :address;
    else
      is_stored = null;  /* nothing changed */

    if (is_stored is not null and writer is distinct from 'NOCHANGELOG') then
    begin
      message = coalesce(writer, '') || ' ' || name || ': ';
      if (is_stored = 1) then message = message || PARAMETER_TEXT(name, old_num, old_str) || ' -> ';
      execute procedure LOG_PARAMETER_CHANGE(address, message || PARAMETER_TEXT(name, new_num, new_str));
    end
    execute procedure SET_PARAMETER_TEXT(name, lang, left(caption, 120), left(description, 500));

    when sqlcode -803 do
    begin
      /* Another station has just added the row that this transaction can't see yet. Its default is as good
         as ours; a value that somebody chose must not get lost unnoticed. */
      if (writer is distinct from 'DEFAULT') then exception;
    end
  end
  suspend;
end^

create or alter procedure LOG_PARAM_C(row_limit integer)
returns (RES_OP_TIME timestamp, RES_CLIENT_IP varchar(24), RES_MESSAGE varchar(250))
as
begin
  for select first (maxvalue(:row_limit, 0)) OP_TIME, CLIENT_IP, MESSAGE from CONFIGURATION_LOG
       order by CL_ID descending
        into RES_OP_TIME, RES_CLIENT_IP, RES_MESSAGE
  do suspend;
end^

set term ; ^
