#include "station/menus/reports/totals_all_log.h"

#include "framework/my_utils.h"
#include "link/counter_ids.h"

namespace {

using C = TReportColumn;
const std::vector<TReportColumns> PAGES = {
    {{"Total.Payin", "RES_TOTAL_IN", 110, C::MONEY},
     {"Total.Payout", "RES_TOTAL_OUT", 110, C::MONEY},
     {"Total.Bets", "RES_TOTAL_BETS", 110, C::MONEY},
     {"Total.Wins", "RES_TOTAL_WINS", 110, C::MONEY},
     {"Total.Profit", "RES_TOTAL_PROFIT", 110, C::MONEY},
     {"Payback", "RES_PAYBACK_PERCENT", 75, C::RIGHT},
     {"Profit/BET", "RES_BET_PROFIT_PERCENT", 76, C::RIGHT}},
    {{"Electronic.In", "RES_ELECTRONIC_IN", 110, C::MONEY},
     {"Electronic.Out", "RES_ELECTRONIC_OUT", 110, C::MONEY},
     {"E.Cash.In", "RES_ELECTRONIC_CASH_IN_CENTS", 95, C::MONEY},
     {"E.Cash.Out", "RES_ELECTRONIC_CASH_OUT_CENTS", 95, C::MONEY},
     {"E.Rstr.In", "RES_ELECTRONIC_RES_IN_CENTS", 78, C::MONEY},
     {"E.Rstr.Out", "RES_ELECTRONIC_RES_OUT_CENTS", 68, C::MONEY},
     {"E.NnRstr.In", "RES_ELECTRONIC_NONRES_IN_CENTS", 78, C::MONEY},
     {"NnRstr.Out", "RES_ELECTRONIC_NONRES_OUT_CENTS", 68, C::MONEY}},
    {{"Ticket.In", "RES_TICKET_IN", 110, C::MONEY},
     {"Ticket.Out", "RES_TICKET_OUT", 110, C::MONEY},
     {"Tkt.Cash.In", "RES_TICKET_CASH_IN", 95, C::MONEY},
     {"Tkt.Cash.Out", "RES_TICKET_CASH_OUT", 95, C::MONEY},
     {"Tkt.Rstr.In", "RES_TICKET_RES_IN", 93, C::MONEY},
     {"Tkt.Rstr.Out", "RES_TICKET_RES_OUT", 93, C::MONEY},
     {"Tkts.In", "RES_TICKETS_IN_QTY", 52, C::RIGHT},
     {"Tkts.Out", "RES_TICKETS_OUT_QTY", 54, C::RIGHT}},
    {{"Coin.In", "RES_COIN_IN", 90, C::MONEY},
     {"Coin.Out", "RES_COIN_OUT", 90, C::MONEY},
     {"Bill.In", "RES_BILL_IN", 90, C::MONEY},
     {"Bill.Out", "RES_BILL_OUT", 90, C::MONEY},
     {"Stckr.Total", "RES_STACKER_TOTAL", 90, C::MONEY},
     {"Stckr.Qty", "RES_BILLS_IN_STACKER", 76, C::RIGHT},
     {"Jackpot.Out", "RES_JACKPOT_WIN", 100, C::MONEY},
     {"Jckpts.Qty", "RES_JACKPOTS_WON", 75, C::RIGHT}},
    {{"Handpay", "RES_HANDPAY", 117, C::MONEY},
     {"Admin.Key.In", "RES_ADMIN_KEY_IN", 117, C::MONEY},
     {"Admin.Key.Out", "RES_ADMIN_KEY_OUT", 117, C::MONEY},
     {"Tot.Rstr.Bets", "RES_TOTAL_RES_BETS", 117, C::MONEY},
     {"Tot.NnRstr.Bets", "RES_TOTAL_NONRES_BETS", 117, C::MONEY},
     {"Bonus.Out", "RES_BONUS_OUT", 116, C::MONEY}},
    {{"Games", "RES_GAMES_PLAYED", 101, C::RIGHT},
     {"Games.Won", "RES_GAMES_WON", 100, C::RIGHT},
     {"Games.Lost", "RES_GAMES_LOST", 100, C::RIGHT},
     {"Uptime.Games", "RES_GAMES_SINCE_POWER_UP", 100, C::RIGHT},
     {"Door.Games", "RES_GAMES_SINCE_DOOR_CLOSE", 100, C::RIGHT},
     {"PowerUp.Cnt", "RES_POWER_UP_COUNT", 100, C::RIGHT},
     {"Door.Open", "RES_DOOR_CLOSE_COUNT", 100, C::RIGHT}},
};

// The percentages as the database writes them, and the profit, which it doesn't keep.
std::string SelectItem(const std::string& field) {
    if (field == "RES_TOTAL_PROFIT")
        return "RES_TOTAL_BETS - RES_TOTAL_WINS + RES_PAYOUT_ROUNDED_TOTAL as " + field;
    if (field.find("_PERCENT") != std::string::npos) return "cast(" + field + " as varchar(15)) as " + field;
    return field;
}

}  // namespace

TTotalsAllLog::TTotalsAllLog(gcn::Container* parent, int x, int y, int width, int height)
    : TTotalsReport(parent, x, y, width, height, {"Station", "RES_CLIENT_CAPTION", 77}, PAGES) {
    pDataSet->SQL = "select RES_CLIENT_CAPTION";
    for (const TReportColumns& page : PAGES)
        for (const TReportColumn& column : page) pDataSet->SQL += ", " + SelectItem(column.Field);
    pDataSet->SQL += " from LOG_TOTALS_ALL(?)";
}

int TTotalsAllLog::OnShow() {
    BuildYear = MyUtils::ThisYear();
    pFilter->ClearValues();
    pFilter->AddValue("TOTALS", "", 0);
    for (int choice = 1; choice <= YEARS_KEPT; ++choice)
        pFilter->AddValue("Year " + std::to_string(BuildYear - choice + 1), "", choice);
    pFilter->SetValue("", FilterValue);
    return TTotalsReport::OnShow();
}

void TTotalsAllLog::OnRefresh() {
    pDataSet->Values = {FilterValue == 0 ? 0 : CopiesOfYear(ChosenYear())};
    OnPageChange();
}

void TTotalsAllLog::OnPageChange() {
    pCaptionLabel->setCaption(TitleWithPage("Totals detail log") +
                              (FilterValue == 0 ? "" : "  Year " + std::to_string(ChosenYear())));
}

void TTotalsAllLog::OnAfterGridRefresh() {
    pGrid->SelectLast();  // the whole wheel
}
