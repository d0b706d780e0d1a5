#include <gmock/gmock.h>

#include "tests/database/wheel_test.h"

namespace {

struct TRequest {
    std::string Answer;  // what it begins with
    std::string Sql;
};
using Requests = std::vector<TRequest>;

const std::string DATE = "20";  // is how every date begins

std::string Station(int number) {
    return "192.168.0." + std::to_string(number);
}

std::string Cells(const std::string& before, const std::string& after, const std::string& separator) {
    std::string list;
    for (int x = 0; x < 26; ++x)
        for (int y = 0; y < 11; ++y)
            list += (list.empty() ? "" : separator) + before + "X" + std::to_string(x) + "Y" +
                    std::to_string(y) + after;
    return list;
}

std::string Repeated(const std::string& text, int times) {
    std::string all;
    while (times-- > 0) all += text;
    return all;
}

std::string TimeText(const std::string& column) {
    const auto part = [&](const std::string& unit) {
        return "substring(100+extract(" + unit + " from " + column + ") from 2 for 2)";
    };
    return "extract(year from " + column + ")||'-'||" + part("month") + "||'-'||" + part("day") + " ||' '||" +
           part("hour") + "||':'||" + part("minute") + "||':'||" + part("second");
}

// "when '192.168.0.1' then 'Playboard 1'" and so on.
std::string StationNames(const std::string& name) {
    std::string list;
    for (int n = 1; n <= 20; ++n)
        list += " when '" + Station(n) + "' then '" + name + std::to_string(n) + "'";
    return list;
}

const Requests ROUND = {
    {"0", "SELECT cast(RESULT as INTEGER) FROM C_IS_REG('192.168.0.7');"},
    {"0", "SELECT cast(RESULT as INTEGER) FROM C_REG ('192.168.0.7',1,500,11)"},
    {"-1", "SELECT cast(RES_WIN_NUM as INTEGER) FROM C_GET_WIN_NUM(1);"},
    {"0", "SELECT cast(RES_WIN_CRE as INTEGER) FROM C_GET_WIN_CRE('192.168.0.7','192.168.0.0',1);"},
    {"0",
     "select cast(case when cast(coalesce(GAME_PHASE_DATA.GAME_P30_START,'1.1.2999')as timestamp) < "
     "(current_timestamp-(cast(3 as float)/cast(86400 as float))) then 1 else 0 end as integer)            "
     "from GAME_PHASE_DATA            where GAME_PHASE_DATA.GAME_ID = 1;"},
    {"", "insert into bets_history(GAME_ID,CLIENT_IP,CREDITS_ON_TABLE," + Cells("", "", ",") +
             ") values (1,'192.168.0.7',500" + Repeated(",5", 286) + ");"},
    {Repeated("5|", 286) + "500", "select " + Cells("cast (", " as integer)", ",") +
                                      ", cast (CREDITS_ON_TABLE as integer) from bets_history where "
                                      "bets_history.GAME_ID=1 and CLIENT_IP = '192.168.0.7';"},
    {"", "delete from BETS_HISTORY where GAME_ID=1 and CLIENT_IP = '192.168.0.7';"},
    {"0", "SELECT cast(RESULT as INTEGER) FROM C_UNREG('192.168.0.7',1);"},
};

const Requests MONEY = {
    {"0|2|1999",
     "SELECT cast(RESULT as INTEGER), cast(RES_MONEY_ID as INTEGER), cast(RES_CREDIT_VALUE as INTEGER) FROM "
     "C_MONEY_IN('192.168.0.7',1,1002,19.99,0);"},
    {"0|1999", "SELECT cast(RESULT as INTEGER), cast(RES_CREDIT_VALUE as INTEGER) FROM C_MONEY_CONFIRM(2);"},
    {"0", "select cast(result as integer) from C_CRE_TRANS('Roulette',1,'192.168.0.7','192.168.0.0',5,11);"},
    {"1", "SELECT RES_MONEY_VALUE FROM C_MONEY_OUT_2('192.168.0.7',1,1002,100,0);"},
    {"101894|",
     "select cast(RES_COUNTER_VALUE as BIGINT), cast(RES_COUNTING_FROM  as VARCHAR(24)) from  "
     "GET_DIGITAL_CNT('192.168.0.7',11)"},
    {"101899", "select sum(COUNTER_VALUE) from DIGITAL_COUNTERS where COUNTER_INDEX=10 or COUNTER_INDEX=11"},
    {"0",
     "select count(COUNTER_VALUE) from DIGITAL_COUNTERS where COUNTER_INDEX=51 or COUNTER_INDEX=52 or "
     "COUNTER_INDEX=53 or COUNTER_INDEX=54"},
    {"", "execute procedure INC_DIGITAL_CNT('192.168.0.7',53,100)"},
    {"", "execute procedure DEC_DIGITAL_CNT('192.168.0.7',53,200,1)"},
    {"", "execute procedure  RESET_DIGITAL_CNT(105,'192.168.0.7')"},
    {"", "DELETE FROM MONETARY_CONVERSION where MON_C_ID>=2000 AND MON_C_ID < 3000"},
    {"",
     "DELETE FROM MONETARY_CONVERSION where MON_C_ID=1001 OR MON_C_ID=1002 OR MON_C_ID=1003 OR MON_C_ID=1004 "
     "OR MON_C_ID=1005 OR MON_C_ID=1006"},
    {"",
     "INSERT INTO MONETARY_CONVERSION (MON_C_ID, MON_C_COEFFICIENT, MON_DESCRIPTION, MON_VALUE, "
     "MON_CURRENCY) VALUES (2000, 20, 'EUR 20', 20, 'EUR')"},
    {"",
     "INSERT INTO MONETARY_CONVERSION (MON_C_ID, MON_C_COEFFICIENT, MON_DESCRIPTION, MON_VALUE, "
     "MON_CURRENCY) VALUES (1001, 5e-05,'Key Playable', 1, 'EUR')"},
    {"", "UPDATE MONETARY_CONVERSION set MON_CREDIT_TYPE=11;"},
    {"",
     "UPDATE MONETARY_CONVERSION set MON_CREDIT_TYPE=10where MON_C_ID=1001OR MON_C_ID=1003OR MON_C_ID=1005"},
    {"",
     "INSERT INTO MONETARY_CONVERSION (MON_C_ID, MON_C_COEFFICIENT, MON_DESCRIPTION, MON_VALUE, "
     "MON_CURRENCY, MON_CREDIT_TYPE) VALUES (3006, 50, 'EUR 50cent', 0.5, 'EUR', 11)"},
};

const Requests PARAMETERS = {
    {"40|40|",
     "SELECT RES_NUM_VALUE, RES_STR_VALUE, RES_PARAM_CAPTION, RES_PARAM_DESCRIPTION, RESULT from "
     "GET_PARAM('192.168.0.7', 'DB_VERSION', 0)"},
    {"0",
     "SELECT RESULT from SET_PARAM('192.168.0.0', 'DEFAULT', 'SCREEN_SAVER', NULL, NULL, 11, 60,  '60')"},
    {"0|",
     "select cast(RESULT as INTEGER), RES_PARAM_CAPTION, RES_PARAM_DESCRIPTION, cast(RES_NUM_VALUE as "
     "VARCHAR(21)), RES_STR_VALUE from GET_PARAM('192.168.0.0','DB_VERSION',11);"},
    {"0",
     "select cast(RESULT as INTEGER) from SET_PARAM('192.168.0.0','Playboard "
     "7','KEY_1_CODE','Key','Code',11,NULL,'1');"},
    {"", "delete from CONFIGURATION where attr_name like 'KEY\\_1%' ESCAPE '\\'"},
    {"", "delete from CONFIGURATION where CLIENT_IP = '192.168.0.0' AND ATTR_NAME = 'SCREEN_SAVER';"},
};

const Requests LOG_AND_LANGUAGES = {
    {"", "EXECUTE PROCEDURE WRITE_LOG('192.168.0.7',-1,1,'Saved bets to database')"},
    {"", "EXECUTE PROCEDURE WRITE_LOG('192.168.0.254', 1, 3, 'text') "},
    {"11|English",
     "select cast (LANG_ID as INTEGER), LANG_CAPTION from LANGUAGES where LANGUAGES.LANG_ID>10 and "
     "LANGUAGES.VISIBLE>0"},
    {"52|0|Database error",
     "select cast(LANG_MSG_ID as INTEGER),cast(LANG_MSG_SUB_ID as INTEGER), LANG_MESSAGE from LANG_MESSAGES "
     "where LANG_ID = 11"},
    {"",
     "insert into lang_messages(lang_msg_id,lang_msg_sub_id,lang_id,lang_message) values (9999,0,11,'New');"},
    {"",
     "insert into MINIGAME_HISTORY(CLIENT_IP, GAMBLE_TIMESTAMP, GAME_ID_ON_ROULETTE, BET_VALUE_CREDITS, "
     "WIN_VALUE_CREDITS, RESULT_DESCRIPTION)            values('192.168.0.7',current_timestamp, 1, 5, 0, "
     "'Lost')"},
};

const Requests JACKPOT = {
    {"0", "select RES_RESULT, RES_CAPTION from J_BET('GOLD', 'R1.Station7',500)"},
    {"2|ACTIVE|1|0|0|0|0",
     "select RES_POT_VALUE_CENTS, RES_JACKPOT_STATUS, RES_CLIENTS_IN, RES_CLIENTS_OUT, RES_CLIENTS_WIN, "
     "RES_CLIENTS_TIMEOUT, RES_RESULT, RES_CAPTION from J_STATUS('GOLD');"},
    {"0|0|ACTIVE|0|0|0|0|0",
     "select RES_POT_VALUE_CENTS, RES_RELOAD_POT_VALUE_CENTS, RES_JACKPOT_STATUS, RES_CLIENTS_IN, "
     "RES_CLIENTS_OUT, RES_CLIENTS_WIN, RES_CLIENTS_TIMEOUT, RES_RESULT, RES_CAPTION from "
     "J_STATUS('SILVER');"},
    {"0", "select RES_RESULT, RES_CAPTION, RES_WIN_CENTS from J_GAMBLE('GOLD', 'R1.Station7',0,1);"},
    {"0", "select RES_RESULT, RES_CAPTION from J_ADD_TO_POT('GOLD', 100, 200);"},
    {"0", "select RES_RESULT, RES_CAPTION from J_ON_OFF('GOLD',1);"},
    {"0", "select RES_RESULT, RES_CAPTION from J_RESET('GOLD');"},
    {"", "update JACKPOT_PHASE_DATA set POT_VALUE_MONEY=1234.56 where JACKPOT_ID='GOLD';"},
};

const Requests MASTER = {
    {"192.168.0.254|192.168.0.0|",
     "select RES_MASTER_IP, RES_ROULETTE_IP, RES_NAME, RESULT from "
     "SRV_INSTANCE('00:11:22:33:44:55','4.1','ONLINE')"},
    {"40|40|",
     "SELECT cast (RES_NUM_VALUE as integer), RES_STR_VALUE, RES_PARAM_CAPTION, RES_PARAM_DESCRIPTION, "
     "RESULT from GET_PARAM('192.168.0.254', 'DB_VERSION', 0)"},
    {"0", "select RESULT from SRV_SAVE_STATE('192.168.0.254', 1, 40, 17, 'Finished')"},
    {"1|40|40|17|",
     "select RES_GAME_ID, RES_STATE, RES_PHASE, RES_WIN_NUM, RES_SECONDS, RESULT from "
     "SRV_LAST_GAME('192.168.0.254')"},
    {"0|0", "select RES_CLIENTS, RES_CLIENTS_WITH_CREDIT from SRV_C_C_IN_GAME('192.168.0.254', 1)"},
    {"0", "select RESULT from SRV_CLOSE_GAME('192.168.0.254', 1)"},
    {"17", "SELECT RES_WIN_NUM from C_WIN_NUM_HIST2(20,'192.168.0.254')"},
    {"2|0", "select RES_GAME_ID, RESULT from  SRV_OPEN_GAME('192.168.0.254') "},
    {"100", "select RES_PROFIT_CRE from SRV_PROFIT('192.168.0.254', 30)"},
    {"", "execute procedure DB_SERVICE"},
};

const Requests NUMBERS = {
    {"17|1",
     "select cast(RES_WIN_NUM as INTEGER), RES_GAME_ID from C_WIN_NUM_HIST(200) ORDER BY RES_GAME_ID "
     "ASCENDING"},
    {"1|17",
     "select count(RES_WIN_NUM) as NUM_COUNT, RES_WIN_NUM from c_WIN_NUM_HIST(200) group by RES_WIN_NUM "
     "order by NUM_COUNT ASCENDING, RES_WIN_NUM ASCENDING"},
};

std::string Logs(const std::string& condition) {
    return "select " + TimeText("LOG.LOG_TIME") +
           " as LOG_TIME, case LOG.CLIENT_IP  when '192.168.0.254' then 'GAME Master' when 'DB' then "
           "'DATABASE'" +
           StationNames("PLAYBOARD ") +
           " when '192.168.0.253' then 'REMOTE ADMIN' else log.client_ip end  as CLIENT, LOG.LOG_MESSAGE, "
           "LOG.LOG_ID from  LOG where " +
           condition + " order by log.LOG_ID descending";
}

std::string MoneyLog() {
    const auto kinds = [](const std::string& name) {
        return " case  when (MONETARY.MON_C_ID=1001) then '" + name +
               " AdminKey Restricted' when (MONETARY.MON_C_ID>=2000 and MONETARY.MON_C_ID<=2016) then '" +
               name + " Bill' else MONETARY.MON_OPERATION_TYPE end";
    };
    return "select " + TimeText("MONETARY.MON_OPERATION_TIME") +
           " as OP_TIME, cast ((cast (MONETARY.MON_MONEY_VALUE*MONETARY_CONVERSION.MON_VALUE as "
           "NUMERIC(18,2))) as varchar(18)) as MONEY_VALUE, MONETARY_CONVERSION.MON_CURRENCY as CURRENCY, "
           "cast(CAST(MONETARY.MON_CREDIT_VALUE AS NUMERIC(18,0))as varchar(15)) as ASSIGNED_CREDIT, case "
           "MONETARY.MON_OPERATION_TYPE  when 'IN' then" +
           kinds("PayIN") + "  when 'OUT' then " + kinds("PayOUT") +
           "  else MONETARY.MON_OPERATION_TYPE end as TRANSACTION_TYPE, case MONETARY.CONFIRMED  when 0 then "
           "'Error'  else 'OK' end as STATUS, MONETARY.MON_ID, case MONETARY.CLIENT_IP" +
           StationNames("Playboard ") +
           " else MONETARY.CLIENT_IP end as STATION from MONETARY left outer join MONETARY_CONVERSION on "
           "MONETARY.MON_C_ID=MONETARY_CONVERSION.MON_C_ID where MONETARY.CLIENT_IP = '192.168.0.7' order by "
           "MONETARY.MON_ID descending";
}

std::string CreditLog() {
    const auto name = [](const std::string& column) {
        return " case " + column + " when 'DB' then 'DATABASE'" + StationNames("Playboard ") +
               " when 'MONEY_IN' then 'Money Transfer' else " + column + " end";
    };
    return "select game_id as GAME_NUMBER," + name("client_ip") +
           " as TRANSACTION_MADE_BY, case  when (from_ip='192.168.0.0') then " + name("to_ip") +
           " when (from_ip like '192.168.0.%') then" + name("from_ip") +
           " when (to_ip like '192.168.0.%') then" + name("to_ip") +
           " else from_ip||' '||to_ip end as SUBJECT_STRING, case  when (from_ip='192.168.0.0') then '   "
           "WIN' when (from_ip like '192.168.0.%') then case to_ip when '192.168.0.0' then 'BET' else case "
           "client_ip when 'MONEY_OUT' then 'Payout' end end else case client_ip when 'MONEY_IN' then "
           "'Payin' else from_ip end end as TRANSACTION_TYPE, cast (cast(CREDIT_VALUE as NUMERIC(18,0)) as "
           "varchar(15)) as CREDIT_VALUE, case credit_type when 11 then 'Cashable credit' else 'Unknown "
           "credit type' end as CREDIT_TYPE, CT_ID, " +
           TimeText("time_stamp") +
           " as OPERATION_TIME from credit_transfers where from_ip = '192.168.0.7' or to_ip = '192.168.0.7' "
           "order by CT_ID descending";
}

Requests Totals() {
    std::string names;
    for (const char* name : {"CLIENT_IP",
                             "CLIENT_CAPTION",
                             "TOTAL_IN",
                             "TOTAL_OUT",
                             "TOTAL_BETS",
                             "TOTAL_WINS",
                             "TOTAL_RES_BETS",
                             "TOTAL_NONRES_BETS",
                             "BILL_IN",
                             "BILL_OUT",
                             "STACKER_TOTAL",
                             "BILLS_IN_STACKER",
                             "COIN_IN",
                             "COIN_OUT",
                             "ELECTRONIC_IN",
                             "ELECTRONIC_OUT",
                             "ELECTRONIC_CASH_IN_CENTS",
                             "ELECTRONIC_CASH_OUT_CENTS",
                             "ELECTRONIC_RES_IN_CENTS",
                             "ELECTRONIC_RES_OUT_CENTS",
                             "ELECTRONIC_NONRES_IN_CENTS",
                             "ELECTRONIC_NONRES_OUT_CENTS",
                             "HANDPAY",
                             "ADMIN_KEY_IN",
                             "ADMIN_KEY_OUT",
                             "BONUS_CASH_IN_CENTS",
                             "BONUS_NONRES_IN_CENTS",
                             "BONUS_OUT",
                             "TICKET_IN",
                             "TICKET_OUT",
                             "TICKETS_IN_QTY",
                             "TICKETS_OUT_QTY",
                             "TICKET_CASH_IN",
                             "TICKET_CASH_OUT",
                             "TICKET_RES_IN",
                             "TICKET_RES_OUT",
                             "TICKET_NONRES_IN",
                             "JACKPOT_WIN",
                             "JACKPOTS_WON",
                             "GAMES_PLAYED",
                             "GAMES_WON",
                             "GAMES_LOST",
                             "GAMES_SINCE_POWER_UP",
                             "GAMES_SINCE_DOOR_CLOSE",
                             "POWER_UP_COUNT",
                             "DOOR_CLOSE_COUNT",
                             "CREDITOS_TOTAL",
                             "RESERVA_TOTAL",
                             "BANCO_TOTAL",
                             "FICHAS_TOTAL",
                             "RESERVA_TO_CREDITOS",
                             "BANCO_TO_CREDITOS",
                             "FICHAS_TO_BANCO",
                             "RETURN_CHANGE_TOTAL",
                             "CYCLES_COMPLETED",
                             "FG_TOTAL_BET",
                             "FG_FICHAS_WIN",
                             "FG_PREMIO_WIN",
                             "FG_NADA_WIN",
                             "FG_RES_FICHAS_COUNT",
                             "FG_RES_PREMIO_COUNT",
                             "FG_RES_NADA_COUNT",
                             "FG_RES_MYSTERY_COUNT",
                             "FG_TOTAL_GAMES",
                             "FG_20_GAMES",
                             "FG_40_GAMES",
                             "FG_50_GAMES",
                             "FG_60_GAMES",
                             "FG_80_GAMES",
                             "FG_100_GAMES",
                             "FG_200_GAMES",
                             "FG_300_GAMES",
                             "FG_600_GAMES"})
        names += std::string("RES_") + name + ", ";
    const std::string all =
        "select " + names +
        "(RES_TOTAL_BETS-RES_TOTAL_WINS+RES_PAYOUT_ROUNDED_TOTAL) as RES_TOTAL_PROFIT, cast "
        "(RES_BET_PROFIT_PERCENT as varchar(15)) as RES_BET_PROFIT_PERCENT, cast (RES_PAYIN_PROFIT_PERCENT "
        "as varchar(15)) as RES_PAYIN_PROFIT_PERCENT, cast (RES_PAYBACK_PERCENT as varchar(15)) as "
        "RES_PAYBACK_PERCENT from LOG_TOTALS_ALL(";
    const std::string daily =
        "select RES_OP_DATE, RES_BET, RES_WIN, RES_IN, RES_OUT, RES_PROFIT, RES_PAYBACK_PERCENT, "
        "RES_BET_PROFIT_PERCENT, RES_BILL_IN, RES_BILL_OUT, RES_COIN_IN, RES_COIN_OUT, RES_ATTENDANT_IN, "
        "RES_ATTENDANT_OUT, RES_TICKET_IN, RES_TICKET_OUT, RES_JACKPOTS_OUT from LOG_TOTALS_ALL_DAILY2('";
    return {{"192.168.0.7|PB 7|0.00|0.00|-1.00|", all + "0)"},
            {"192.168.0.7|PB 7|0.00|", all + "3000)"},
            {DATE, daily + "192.168.0.7', 5, 0)"},
            {DATE, daily + "192.168.0.%', 45, 0)"}};
}

Requests Reports() {
    Requests reports = {
        {DATE,
         Logs("log.LOG_TYPE_ID <> 100602 and (log.log_type_id < 1280 or log.log_type_id > 1535)and "
              "(log.log_type_id < 1024 or log.log_type_id > 1279) and log.CLIENT_IP like '192.168.0.7'")},
        {DATE, Logs("log.log_type_id >= 2560 and log.log_type_id <= 2815 and log.CLIENT_IP = '192.168.0.7'")},
        {"",
         Logs("(log.CLIENT_IP like '192.168.0.7' or log.CLIENT_IP like 'DB') and log.log_time >=(select "
              "coalesce(GAME_P20_START-cast(1 as float)/cast(8460 as float), current_timestamp) from "
              "GAME_PHASE_DATA where GAME_ID=1) and log.log_time <=(select coalesce(GAME_P41_START-cast(1 as "
              "float)/cast(8460 as float), current_timestamp) from GAME_PHASE_DATA where GAME_ID=1)")},
        {DATE, "select " + TimeText("LOG_PARAM_C.RES_OP_TIME") +
                   " as OP_TIME,case LOG_PARAM_C.RES_CLIENT_IP when '192.168.0.0' then 'DEFAULT'" +
                   StationNames("PLAYBOARD ") +
                   " else LOG_PARAM_C.RES_CLIENT_IP end  as CLIENT, LOG_PARAM_C.RES_MESSAGE as P_MESSAGE "
                   "from LOG_PARAM_C(1000) where LOG_PARAM_C.RES_CLIENT_IP = '192.168.0.7' or RES_MESSAGE "
                   "like 'Playboard 7%'"},
        {"2|" + DATE,
         "select LOG_GAMES.RES_GAME_ID as GAME_NUMBER," + TimeText("LOG_GAMES.RES_GAME_START") +
             " as GAME_STARTED," + TimeText("LOG_GAMES.RES_GAME_BETS_CLOSED") + " as BETS_CLOSED," +
             TimeText("LOG_GAMES.RES_GAME_FINISHED") +
             " as GAME_COMPLETED,case LOG_GAMES.RES_GAME_WIN_NUMBER  when 37 then '00' else "
             "LOG_GAMES.RES_GAME_WIN_NUMBER end as WINNUMBER, LOG_GAMES.RES_GAME_FINISH_STRING as "
             "LAST_MESSAGE from LOG_GAMES(1000)order by LOG_GAMES.RES_GAME_ID descending"},
        {DATE, MoneyLog()},
        {"1|MONEY_OUT|Playboard 7|Payout|100|", CreditLog()},
        {"ACTIVE|1234.56|", "select STATUS,cast (POT_VALUE_MONEY as numeric (18,2)) as POT_VALUE_MONEY," +
                                TimeText("LAST_UPDATE") +
                                " as LAST_UPDATE_STR,LAST_UPDATE,JACKPOT_ID,DESCRIPTION from "
                                "JACKPOT_PHASE_DATA where (JACKPOT_ID like '%GOLD%' or JACKPOT_ID like "
                                "'%GOLD%' ) order by LAST_UPDATE descending, JACKPOT_ID ascending"},
        {"R1.Station7|OUT|GOLD|", "select CLIENT_IP,STATUS,JACKPOT_ID," + TimeText("LAST_UPDATE") +
                                      " as LAST_UPDATE_STR,LAST_UPDATE from JACKPOT_CLIENTS where JACKPOT_ID "
                                      "='GOLD' order by LAST_UPDATE descending"},
        {DATE,
         "select extract(year from LOG_CRE_ROULETTE.RES_OP_DATE)||'-'||substring(100+extract(month from "
         "LOG_CRE_ROULETTE.RES_OP_DATE) from 2 for 2) as OP_DATE, cast(LOG_CRE_ROULETTE.RES_BET_CRE as "
         "varchar(15)) as BET_SUM, cast(LOG_CRE_ROULETTE.RES_BET_CRE-LOG_CRE_ROULETTE.RES_WIN_CRE as "
         "varchar(15)) as PROFIT from LOG_CRE_ROULETTE(21)"},
    };
    for (const TRequest& total : Totals()) reports.push_back(total);
    return reports;
}

class OlderPrograms : public WheelTest {};

}  // namespace

// Older stations and masters work on the same database. These are their statements, with the values written
// into them; today's programs bind theirs.
TEST_F(OlderPrograms, StillGetTheirAnswers) {
    for (const char* sql :
         {"select RESULT from SRV_OPEN_GAME('192.168.0.254')",
          "select RESULT from C_MONEY_IN('192.168.0.7', 1, 1002, 1000, 1)",
          "execute procedure INC_DIGITAL_CNT('192.168.0.7', -3, 100)",
          "execute procedure WRITE_LOG('192.168.0.7', 1, 2560, 'an attendant paid in')",
          "delete from CONFIGURATION where ATTR_NAME = 'J_GOLD_FREQUENCY'"})  // no lucky hit
        Ask(sql);
    for (const Requests& requests :
         {ROUND, MONEY, PARAMETERS, LOG_AND_LANGUAGES, JACKPOT, MASTER, NUMBERS, Reports()})
        for (const auto& [answer, sql] : requests)
            EXPECT_NO_THROW(EXPECT_THAT(Ask(sql), testing::StartsWith(answer)) << sql) << sql;
    EXPECT_EQ(Ask("select MON_C_ID, MON_CREDIT_TYPE from MONETARY_CONVERSION order by 1"),
              "1001|10 / 2000|11 / 3006|11");
}
