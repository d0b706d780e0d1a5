#include "station/menus/reports/pb_total_log_panel.h"

#include "framework/application.h"
#include "station/data/addresses.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/this_station.h"

using brix2::pApp;

namespace {

constexpr int DAY_CHOICES[] = {3, 5, 10, 15, 25, 30, 31, 45};
constexpr int ONLY_THIS_STATION = 0, ALL_STATIONS = 1;

std::vector<TReportColumns> PagesOfColumns() {
    using C = TReportColumn;
    return {
        {{LanguageText(817, "Bet"), "RES_BET", 109},
         {LanguageText(818, "Win"), "RES_WIN", 109},
         {LanguageText(819, "Payin"), "RES_IN", 109},
         {LanguageText(820, "Payout"), "RES_OUT", 109},
         {LanguageText(821, "Profit"), "RES_PROFIT", 109},
         {"Payback", "RES_PAYBACK_PERCENT", 75, C::RIGHT},
         {"Profit/BET", "RES_BET_PROFIT_PERCENT", 75, C::RIGHT}},
        {{"Bill.In", "RES_BILL_IN", 99},
         {"Bill.Out", "RES_BILL_OUT", 99},
         {"Coin.In", "RES_COIN_IN", 99},
         {"Coin.Out", "RES_COIN_OUT", 99},
         {"Attendant.In", "RES_ATTENDANT_IN", 99, C::RIGHT},
         {"Attendant.Out", "RES_ATTENDANT_OUT", 99, C::RIGHT},
         {"Jackpots.Out", "RES_JACKPOTS_OUT", 100, C::RIGHT}},
        {{"Ticket.In", "RES_TICKET_IN", 110}, {"Ticket.Out", "RES_TICKET_OUT", 110}},
    };
}

}  // namespace

TPBTotalLogPanel::TPBTotalLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TTotalsReport(parent, x, y, width, height, {LanguageText(822, "Date"), "RES_OP_DATE", 85},
                    PagesOfColumns()),
      pDaysSelector(new TParamSlideValue(this, 350, 648, 140, 53, nullptr, false, false)) {
    pDataSet->SQL = "select * from LOG_TOTALS_ALL_DAILY2(?, ?, 0)";
    pFilter->AddValue(this_station::FilterCaption(), "", ONLY_THIS_STATION);
    pFilter->AddValue("All Plybrd", "", ALL_STATIONS);

    pDaysSelector->addActionListener(this);
    pDaysSelector->addKeyListener(this);
    for (const int days : DAY_CHOICES) pDaysSelector->AddValue(std::to_string(days), "", days);
    pDaysSelector->SetValue("", Days);
}

void TPBTotalLogPanel::OnRefresh() {
    pDataSet->Values = {FilterValue == ONLY_THIS_STATION ? StationAddress() : "192.168.0.%", Days};
    OnPageChange();
}

void TPBTotalLogPanel::OnPageChange() {
    const std::string whose =
        FilterValue == ONLY_THIS_STATION ? pApp->GetParam("PlaystationName")->AsString() : "Roulette";
    pCaptionLabel->setCaption(
        TitleWithPage(whose + " daily totals log") +
        (this_station::HasKeyboard() ? "(press [ HELP ] or [PAY] to change filter)" : ""));
}

void TPBTotalLogPanel::logic() {
    if (isVisible() && pDaysSelector->GetintValue() != Days) {
        Days = pDaysSelector->GetintValue();
        RefreshAfterLastStep();
    }
    TTotalsReport::logic();
}

void TPBTotalLogPanel::RefreshAfterLastStep() {
    if (pRefreshTask != nullptr) return pRefreshTask->Enable();
    pRefreshTask =
        pApp->RunOnceAfter(800, this, &TPBTotalLogPanel::RefreshNow, "TPBTotalLogPanel::OnRefresh, 800");
}

void TPBTotalLogPanel::RefreshNow() {
    pRefreshTask = nullptr;
    if (isVisible()) RefreshData();
}

void TPBTotalLogPanel::action(const std::string& eventId, gcn::Widget* widget) {
    if (!isVisible()) return;
    if (eventId != "btnPay") return TTotalsReport::action(eventId, widget);
    pDaysSelector->NextValue();
    Days = pDaysSelector->GetintValue();
    RefreshData();
}
