#include "station/menus/reports/credit_log_panel.h"

#include "station/data/addresses.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"
#include "station/menus/reports/this_station.h"

namespace {

const report_sql::TAddressNames PARTIES{"Playboard",
                                        {{"192.168.0.254", "Game Master"},
                                         {"DB", "DATABASE"},
                                         {"192.168.0.253", "Remote Admin"},
                                         {"MONEY_IN", "Money Transfer"},
                                         {"MONEY_OUT", "Money Transfer"}}};

std::string Party(const char* column) {
    return report_sql::AddressName(column, PARTIES);
}

// Its three values are the wheel's address.
std::string Transfers() {
    return "select GAME_ID as GAME_NUMBER, " + Party("CLIENT_IP") + " as TRANSACTION_MADE_BY," +
           " case when FROM_IP = ? then " + Party("TO_IP") +                      //
           " when FROM_IP starting with '192.168.0.' then " + Party("FROM_IP") +  //
           " when TO_IP starting with '192.168.0.' then " + Party("TO_IP") +
           " else FROM_IP || ' ' || TO_IP end as SUBJECT_STRING,"
           " case when CLIENT_IP = 'Payout Abort' then CLIENT_IP when FROM_IP = ? then '   WIN'"
           " when FROM_IP starting with '192.168.0.'"
           " then trim(iif(TO_IP = ?, 'BET', iif(CLIENT_IP = 'MONEY_OUT', 'Payout', null)))"
           " else iif(CLIENT_IP = 'MONEY_IN', 'Payin', FROM_IP) end as TRANSACTION_TYPE,"
           " cast(CREDIT_VALUE as varchar(21)) as CREDIT_VALUE,"
           " decode(CREDIT_TYPE, 11, 'Cashable credit', 10, 'Restricted credit', 13, 'Fichas', 14, 'Reserva',"
           " 15, 'Banco', 'Unknown credit type') as CREDIT_TYPE, CT_ID, " +
           report_sql::TimeText("TIME_STAMP") + " as OPERATION_TIME from CREDIT_TRANSFERS";
}

}  // namespace

TCreditLogPanel::TCreditLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TFilteredReport(parent, x, y, width, height) {
    using C = TReportColumn;
    AddColumns(*pGrid, {{LanguageText(807, "Terminal"), "SUBJECT_STRING", 100},
                        {LanguageText(801, "Time"), "OPERATION_TIME", 150},
                        {LanguageText(802, "Game ID"), "GAME_NUMBER", 100, C::RIGHT},
                        {LanguageText(803, "Tr. made by"), "TRANSACTION_MADE_BY", 120},
                        {LanguageText(804, "Tr. type"), "TRANSACTION_TYPE", 100, C::CENTER},
                        {LanguageText(805, "Credit type"), "CREDIT_TYPE", 120, C::RIGHT},
                        {InCredits(LanguageText(806, "Value")), "CREDIT_VALUE", C::REST, C::RIGHT}});

    const std::string wheel = WheelAddress();
    const std::string station = StationAddress();
    const std::string newestFirst = " order by CT_ID descending";
    SetChoices(LanguageText(903, "Playstation credit log"),
               {{this_station::FilterCaption(),
                 "only CREDITS for PLAYBOARD " + this_station::Number(),
                 Transfers() + " where FROM_IP = ? or TO_IP = ?" + newestFirst,
                 {wheel, wheel, wheel, station, station}},
                {"Show ALL",
                 "ALL CREDIT evetns - Filter is OFF",
                 Transfers() + newestFirst,
                 {wheel, wheel, wheel}}});
}
