#include "station/menus/counters_panel.h"

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/addresses.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/counter_reading.h"
#include "station/menus/menu_parts.h"
#include "station/menus/reports/totals_all_log.h"

using brix2::pApp;

namespace {

// The four counters of a set follow each other in this order.
enum TLine { PAYIN, PAYOUT, BETS, WINS, PROFIT };

constexpr uint32_t SECOND_PRESS_MS = 4000;
constexpr size_t UP_TO_THE_MINUTE = 16;

int FirstPersonalCounter(int counterId) {
    switch (counterId) {
        case 1:
            return PERSONAL_COUNTER1_IN;
        case 5:
            return OWNER_COUNTER1_IN;
        case 6:
            return OWNER_COUNTER2_IN;
        default:
            return PERSONAL_COUNTER2_IN;
    }
}

struct TReading {
    std::array<TCounterValue, 5> lines;
    std::string countingFrom;
};

TReading ReadSet(const std::string& address, int first) {
    TReading reading;
    for (int line = PAYIN; line <= WINS; ++line)
        reading.lines[line] = ReadCounter(*TPanelBase::pDBSrv, address, first + line, &reading.countingFrom);
    return reading;
}

TReading ReadTotals(const std::string& address) {
    TReading reading = ReadSet(address, LIFETIME_COUNTER_IN);
    reading.lines[PROFIT] = Plus(Minus(reading.lines[BETS], reading.lines[WINS]),
                                 ReadCounter(*TPanelBase::pDBSrv, address, COUNTER_PAYOUT_ROUNDING));
    return reading;
}

// What is still on the players' accounts is no profit yet.
TReading ReadPersonal(const std::string& address, int counterId) {
    TReading reading = ReadSet(address, FirstPersonalCounter(counterId));
    TCounterValue& profit = reading.lines[PROFIT] = Minus(reading.lines[PAYIN], reading.lines[PAYOUT]);
    for (int account = ACCOUNT_PLAYABLE; account <= LAST_ACCOUNT; ++account)
        profit = Minus(profit, ReadCounter(*TPanelBase::pDBSrv, address, account));
    return reading;
}

std::string LineText(const TReading& reading, int line) {
    const TCounterValue credits = reading.lines[line];
    if (!credits) return NOT_AVAILABLE;
    return (line == PROFIT && *credits > 0 ? "+" : "") +
           MyUtils::currency2string(TPanelBase::pClient->CreditToMoney(*credits));
}

std::string LastResetText(const TReading& reading) {
    const std::string time = reading.countingFrom.substr(0, UP_TO_THE_MINUTE);
    return LanguageText(719, "Last reset at:") + " " +
           (!reading.lines[WINS] ? NOT_AVAILABLE
            : time.empty()       ? " NOW "
                                 : time);
}

}  // namespace

TCountersPanel::TCountersPanel(gcn::Container* parent, int x, int y, int width, int height,
                               const TScreenArea& detailsPlace)
    : TMenuPanelBase(parent, x, y, width, height), detailsPlace(detailsPlace) {
    ShareParentsMessageBox(*this);
    lblTitle = AddTitle(*this, "");
    btnReset = AddSmallButton(*this, {"btnRepeat", 714, "Reset", "[ RPT ]", 113, 361, SOUND_VALIDATE});
    AddExitButton(*this);
    btnDetails = AddSmallButton(*this, {"btnHelp", 1710, "Details..", "[ HELP ]", 201, 361});
    stationBlock = AddBlock(65, "Station Profit:");
    wheelBlock = AddBlock(198, "Roulette Profit:");
    lblLastReset = AddText(*this, "", {10, 315, width - 20, 23}, gcn::Graphics::CENTER);
    lblCurrentTime = AddText(*this, "", {10, 337, width - 20, 23}, gcn::Graphics::CENTER);
}

TCountersPanel::TBlock TCountersPanel::AddBlock(int y, const char* profitCaption) {
    const std::pair<const char*, int> lines[] = {{"Total Payin:", 0},
                                                 {"Total Payout:", 20},
                                                 {"Total Bets:", 40},
                                                 {"Total Wins:", 60},
                                                 {profitCaption, 90}};
    TBlock block;
    for (int line = PAYIN; line <= PROFIT; ++line) {
        const int top = y + lines[line].second - 2;
        AddText(*this, lines[line].first, {25, top, 110, 19}, gcn::Graphics::RIGHT);
        block[line] = AddText(*this, "", {136, top, 140, 19}, gcn::Graphics::RIGHT);
    }
    return block;
}

int TCountersPanel::OnShow() {
    if (!std::exchange(isOpen, true)) pApp->GenerateAction(Action::DigitalCountersShow);
    ShowData();
    return 0;
}

int TCountersPanel::OnHide() {
    if (std::exchange(isOpen, false)) pApp->GenerateAction(Action::DigitalCountersHide);
    return 0;
}

void TCountersPanel::ShowData() {
    const bool isPersonal = View == COUNTERS_VIEW;
    const auto read = [&](const std::string& address) {
        return isPersonal ? ReadPersonal(address, CounterID) : ReadTotals(address);
    };
    TReading station, wheel;
    pDBSrv->InTransaction([&] {  // all of one moment
        station = read(StationAddress());
        wheel = read(WheelAddress());
        return 0;
    });
    for (int line = PAYIN; line <= PROFIT; ++line) {
        stationBlock[line]->setCaption(LineText(station, line));
        wheelBlock[line]->setCaption(LineText(wheel, line));
    }
    lblTitle->setCaption(
        (isPersonal ? LanguageText(902, "Custom Counters") : LanguageText(901, "Lifetime Counters")) + " [" +
        Currency + "]");
    lblLastReset->setCaption(isPersonal ? LastResetText(station) : "");
    lblCurrentTime->setCaption("Current Time: " + LocalTime("%F %R"));
}

void TCountersPanel::UpdateButtons() {
    btnReset->setVisible(View == COUNTERS_VIEW && KeyHolds(RIGHT_RESET_PERSONAL_COUNTERS));
    btnDetails->setVisible(View != COUNTERS_VIEW);
}

void TCountersPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnClear") Hide();
    if (eventId == "btnRepeat") Reset();
    if (eventId == "btnHelp") {
        pApp->RunOnceAfter(ONE_FRAME_MS, this, &TCountersPanel::ShowDetails, "TTotalsAllLog::Show, 30");
        ShowPleaseWait();
    }
}

void TCountersPanel::ShowDetails() {
    if (!isOpen || View != TOTALS_VIEW) return;
    Hide();
    if (!pTotalsLog)
        pTotalsLog = new TTotalsAllLog(static_cast<gcn::Container*>(getParent()), detailsPlace.x,
                                       detailsPlace.y, detailsPlace.width, detailsPlace.height);
    pTotalsLog->Show();
}

void TCountersPanel::Reset() {
    if (!secondPress.Confirms("reset", SECOND_PRESS_MS))
        return ShowMessage("", LanguageText(720, "Press RESET again to reset counters"), "", SECOND_PRESS_MS);
    HideMessage();
    TReading erased;
    const int result = pDBSrv->InTransaction([&] {
        erased = ReadSet(StationAddress(), FirstPersonalCounter(CounterID));
        for (int line = PAYIN; line <= WINS; ++line)
            if (pCounterSys->ResetCounter(FirstPersonalCounter(CounterID) + line) != 0) return -1;
        return 0;
    });
    if (result < 0) {
        ShowError("The counters were not reset.");
    } else {
        const std::string key = KeyDescription(*pAdminKeySystem);
        pApp->WriteLog(OPERATOR_COMMAND, "Counters reset by \"" + key + "\": payin " +
                                             LineText(erased, PAYIN) + ", payout " +
                                             LineText(erased, PAYOUT) + ", bets " + LineText(erased, BETS) +
                                             ", wins " + LineText(erased, WINS) + ".");
        pApp->GenerateAction(Action::CountersSoftReset);
    }
    ShowData();
}
