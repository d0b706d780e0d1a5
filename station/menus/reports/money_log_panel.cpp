#include "station/menus/reports/money_log_panel.h"

#include "station/data/addresses.h"
#include "station/data/money_channels.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"
#include "station/menus/reports/this_station.h"

namespace {

const report_sql::TAddressNames STATIONS{"Playboard", {{"192.168.0.253", "Remote Admin"}}};

constexpr struct {
    int First, Last;
    const char *In, *Out;
} MONEY_KINDS[] = {
    {1001, 1001, "PayIN AdminKey Restricted", "Handpay Restricted"},
    {1002, 1002, "PayIN AdminKey Cashable", "Handpay Cashable"},
    {1003, 1003, "PayIN AFT Restricted", "PayOUT AFT Restricted"},
    {1004, 1004, "PayIN AFT Cashable", "PayOUT AFT Cashable"},
    {1005, 1005, "PayIN Ticket Restricted", "PayOUT Ticket Restricted"},
    {1006, 1006, "PayIN Ticket Cashable", "PayOUT Ticket Cashable"},
    {BillMCID(1), BillMCID(BILL_CHANNELS), "PayIN Bill", "PayOUT Bill"},
    {CoinMCID(1), CoinMCID(COIN_CHANNELS), "PayIN Coin", "PayOUT Coin"},
};

std::string KindName() {
    std::string sql = "case";
    for (const auto& kind : MONEY_KINDS)
        sql += " when M.MON_C_ID between " + std::to_string(kind.First) + " and " +
               std::to_string(kind.Last) + " then decode(M.MON_OPERATION_TYPE, 'IN', '" + kind.In +
               "', 'OUT', '" + kind.Out + "', M.MON_OPERATION_TYPE)";
    return sql + " else M.MON_OPERATION_TYPE end";
}

std::string Records() {
    return "select " + report_sql::TimeText("M.MON_OPERATION_TIME") +
           " as OP_TIME,"
           " cast(cast(M.MON_MONEY_VALUE * C.MON_VALUE as numeric(18,2)) as varchar(21)) as MONEY_VALUE,"
           " C.MON_CURRENCY as CURRENCY, cast(M.MON_CREDIT_VALUE as varchar(21)) as ASSIGNED_CREDIT, " +
           KindName() + " as TRANSACTION_TYPE, iif(M.CONFIRMED = 0, 'Error', 'OK') as STATUS, M.MON_ID, " +
           report_sql::AddressName("M.CLIENT_IP", STATIONS) +
           " as STATION from MONETARY M left join MONETARY_CONVERSION C on M.MON_C_ID = C.MON_C_ID";
}

}  // namespace

TMoneyLogPanel::TMoneyLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TFilteredReport(parent, x, y, width, height) {
    using C = TReportColumn;
    AddColumns(*pGrid, {{LanguageText(801, "Time"), "OP_TIME", 120},
                        {LanguageText(807, "Client"), "STATION", 85, C::RIGHT},
                        {LanguageText(814, "Money val."), "MONEY_VALUE", 120, C::RIGHT},
                        {LanguageText(815, "Currency"), "CURRENCY", 80},
                        {LanguageText(816, "Asigned credit"), "ASSIGNED_CREDIT", 120, C::RIGHT},
                        {LanguageText(804, "Transaction type"), "TRANSACTION_TYPE", 150},
                        {LanguageText(813, "Status"), "STATUS", C::REST, C::CENTER}});

    const std::string newestFirst = " order by M.MON_ID descending";
    SetChoices(LanguageText(904, "Money log"),
               {{this_station::FilterCaption(),
                 "only logs for PLAYBOARD " + this_station::Number(),
                 Records() + " where M.CLIENT_IP = ?" + newestFirst,
                 {StationAddress()}},
                {"Show ALL", "ALL logs - Filter is OFF", Records() + newestFirst}});
}
