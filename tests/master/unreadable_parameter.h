#pragma once

// With this in a wheel's database, the parameter that the text of UNREADABLE names fails whoever reads it.
constexpr char FAILING_GET_PARAM[] = R"(
    create or alter procedure GET_PARAM(address varchar(24), name varchar(250), lang integer)
    returns (RES_NUM_VALUE bigint, RES_STR_VALUE varchar(1000), RES_PARAM_CAPTION varchar(120),
             RES_PARAM_DESCRIPTION varchar(500), RESULT integer)
    as
    begin
      RESULT = -1;
      select first 1 NUM_VALUE, STR_VALUE, 0 from CONFIGURATION
       where ATTR_NAME = :name and CLIENT_IP in (:address, WHEEL_ADDRESS())
        into RES_NUM_VALUE, RES_STR_VALUE, RESULT;
      if (exists(select 1 from CONFIGURATION where ATTR_NAME = 'UNREADABLE' and STR_VALUE = :name)) then
        RESULT = cast(name as integer);
      suspend;
    end)";
