#include "station/menus/other_stations_panel.h"

#include <filesystem>
#include <map>
#include <set>

#include "framework/application.h"
#include "platform/clock.h"
#include "platform/run_aside.h"
#include "station/data/game_db_srv.h"
#include "station/game/application/station_address.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/counter_reading.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

struct TStationCommand {
    const char* word;
    EKeyRight right;
    TMenuButton button;
    const char* beforeNumber;  // the prompt
    const char* afterNumber = " ?";
};

namespace {

constexpr int STATIONS = 20;
constexpr int STATIONS_IN_A_ROW = 10;
constexpr int GREEN = 0x30CF3B;

constexpr uint32_t REFRESH_MS = 5000;
constexpr uint32_t ANSWER_MS = 500;
constexpr int MESSAGE_MS = 3000;

constexpr char PAYOUT[] = "PAYOUT";

constexpr TStationCommand COMMANDS[] = {
    {PAYOUT,
     RIGHT_PAYOUT,
     {"btn1st12", 639, "PayOUT", "[ 1st12 ]", 280, 250},
     "Start payout of all available balance on STATION_"},
    {"TOUCH_CALIB",
     RIGHT_TOUCH_CALIBRATION,
     {"btn2nd12", 672, "Touch Calibration", "[ 2nd12 ]", 500, 410},
     "Start touch calibration on STATION_"},
    {"RESTART", RIGHT_POWER, {"btn3rd12", 1530, "Restart", "[ 3rd12 ]", 500, 490}, "Restart STATION_"},
    {"LOCK", RIGHT_OTHER_STATIONS, {"btnOdd", 676, "Lock", "[ ODD ]", 280, 410}, "Lock play on STATION_"},
    {"OUT_OF_ORDER_LOCK",
     RIGHT_OTHER_STATIONS,
     {"btnRed", 1713, "Out of Order Lock", "(permanent lock)", 280, 490},
     "Set STATION_",
     " in Out_Of_Order lock ?"},
    {"OUT_OF_ORDER_UNLOCK",
     RIGHT_OTHER_STATIONS,
     {"btnBlack", 759, "Unlock", "[ BLACK ]", 280, 570},
     "Unlock STATION_"},
};

std::string RealAddress(int station) {
    return pApp->GetParam("NETWORK_ADDR_WITHOUT_NUMBER")->AsString() + std::to_string(station);
}

// The stations' folders lie side by side, or this station's "CMD" is a link to where they do.
std::string CommandFolder(int station) {
    return pApp->GetParam("OldGamesDir")->AsString() + "/CMD/../../" + RealAddress(station) + "/CMD/";
}

// By their numbers.
std::set<int> ReachableStations() {
    std::map<int, std::string> folders;
    for (int station = 1; station <= STATIONS; ++station) folders[station] = CommandFolder(station);
    const auto find = [folders] {
        std::set<int> found;
        std::error_code error;
        for (const auto& [station, folder] : folders)
            if (std::filesystem::is_directory(folder, error)) found.insert(station);
        return found;
    };
    return platform::AnswerWithin(ANSWER_MS, find, {});
}

std::string BalanceText(TCounterValue credits) {
    return credits ? CreditsAsMoney(*credits) : NOT_AVAILABLE;
}

}  // namespace

TOtherStationsPanel::TOtherStationsPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TSetupBase(parent, x, y, width, height, false),
      OwnStation(static_cast<int>(pApp->GetParam("PLAYSTATION_NUMBER")->AsInteger())),
      payout(*this, [this] { ShowStation(); }),
      commands([this](const TRemoteCommands::TResult& result) { return TellOfCommand(result); }) {
    NoRefreshOnShow = true;
    SetCaption("Other stations menu");
    pBtnSave->setVisible(false);
    SetNavVisible(false);
    AddSelectors();

    const auto balance = [this](const char* caption, int lineY, int color) {
        AddText(*this, caption, {25, lineY, 90, 23}, gcn::Graphics::LEFT, color);
        return AddText(*this, "", {115, lineY, 120, 23}, gcn::Graphics::RIGHT, color);
    };
    lblTotalCredit = balance("Total Credit: ", 230, GREEN);
    lblPlayCredit = balance("Play Credit: ", 255, WHITE);
    lblCashCredit = balance("Cash Credit: ", 280, WHITE);
    lblPayoutOrder = AddText(*this, "", {25, 430, 250, 23});
    lblPayoutResult = AddText(*this, "", {25, 455, 250, 23});
    for (const TStationCommand& command : COMMANDS) {
        TStyleButton2* button = AddBigButton(*this, command.button);
        if (button->getEventId() == "btnRed") button->showCaption2 = true;  // no key's name, but a warning
        commandButtons.push_back(button);
    }
    lblBillVersion = AddText(*this, "", {402, 635, 390, 20}, gcn::Graphics::RIGHT);
    lblCoinsVersion = AddText(*this, "", {402, 655, 390, 20}, gcn::Graphics::RIGHT);
    lblCountersVersion = AddText(*this, "", {402, 675, 390, 20}, gcn::Graphics::RIGHT);
}

// The two rows are the cabinet's upper two rows of numbers.
void TOtherStationsPanel::AddSelectors() {
    for (int station = 1; station <= STATIONS; ++station) {
        const int row = (station - 1) / STATIONS_IN_A_ROW, column = (station - 1) % STATIONS_IN_A_ROW;
        const std::string key = std::to_string(3 * (column + 1) - row);
        const std::string caption =
            LanguageText(790, "Terminal") + (station < 10 ? " " : "") + std::to_string(station);
        TStyleRadioButton* selector =
            AddRadioButton("btn" + key, caption, "grpStationSelect", 12 + 80 * column, 70 + 54 * row, 80, 54,
                           pPanelButtons, WHITE);
        selector->setMarked(false);
        selector->caption2 = station == OwnStation ? "(this)" : "[ " + key + " ]";
        if (station == OwnStation) selector->showCaption2 = true;
        rbStation.push_back(selector);
    }
}

int TOtherStationsPanel::OnShow() {
    const std::set<int> reachable = ReachableStations();
    for (int station = 1; station <= STATIONS; ++station)
        rbStation[station - 1]->setVisible(reachable.count(station) != 0);
    HideMessage();
    const int first = reachable.empty() ? 0 : *reachable.begin();
    Select(OwnStation >= 1 && OwnStation <= STATIONS ? OwnStation : first);
    return 0;
}

void TOtherStationsPanel::Select(int station) {
    if (station != selected) {
        secondPress.Disarm();
        HideMessage();
    }
    selected = station;
    if (station != 0) rbStation[station - 1]->setMarked(true);
    ShowStation();
}

void TOtherStationsPanel::ShowStation() {
    LastRefresh = platform::Ticks();
    TCounterValue cashable, playable;
    std::string bill, coins, counters;
    std::optional<TPayoutOrder> order;
    if (selected != 0) {
        const std::string address = TStationAddress(RealAddress(selected)).InDatabase;
        pDBSrv->InTransaction([&] {
            cashable = ReadCounter(*pDBSrv, address, ACCOUNT_CASHABLE);
            playable = ReadCounter(*pDBSrv, address, ACCOUNT_PLAYABLE);
            coins = pDBSrv->ReadParam(address, "FIRMWARE_VERSION_PLOV_COINS").Text;
            counters = pDBSrv->ReadParam(address, "FIRMWARE_VERSION_WNJ_COUNTERS").Text;
            bill = pDBSrv->ReadParam(address, "FIRMWARE_VERSION_BILL").Text;
            order = pDBSrv->GetPayoutOrder(address);
            return 0;
        });
    }
    lblTotalCredit->setCaption(BalanceText(Plus(cashable, playable)));
    lblPlayCredit->setCaption(BalanceText(playable));
    lblCashCredit->setCaption(BalanceText(cashable));
    const bool wasOrdered = order && order->Id != 0;
    lblPayoutOrder->setCaption(wasOrdered ? "Last payout " + order->OrderTime + " by " + OrderedByText(*order)
                                          : "");
    lblPayoutResult->setCaption(wasOrdered ? PayoutOrderText(*order) : "");
    lblBillVersion->setCaption("Bill: " + (bill.empty() ? " N/A" : bill));
    lblCoinsVersion->setCaption("Coins Firmware " + (coins.empty() ? "version: N/A" : coins));
    lblCountersVersion->setCaption("Counters Firmware " + (counters.empty() ? "version: N/A" : counters));
}

void TOtherStationsPanel::UpdateButtons() {
    for (size_t i = 0; i < commandButtons.size(); ++i)
        commandButtons[i]->setVisible(KeyHolds(COMMANDS[i].right));
}

void TOtherStationsPanel::logic() {
    if (isVisible() && platform::Ticks() - LastRefresh > REFRESH_MS && !pClient->AreBetsClosing())
        ShowStation();
    TSetupBase::logic();
}

void TOtherStationsPanel::action(const std::string& eventId, gcn::Widget* widget) {
    for (const TStationCommand& command : COMMANDS)
        if (eventId == command.button.eventId) return Command(command);
    for (int station = 1; station <= STATIONS; ++station)
        if (eventId == rbStation[station - 1]->getEventId()) return Select(station);
    TSetupBase::action(eventId, widget);
}

void TOtherStationsPanel::Command(const TStationCommand& command) {
    if (selected == 0)
        return ShowMessage("Error:", "Please select Station with upper buttons.", "Command NOT executed.",
                           MESSAGE_MS);
    const std::string word = command.word, number = std::to_string(selected);
    if (!secondPress.Confirms(word, MESSAGE_MS, number))
        return ShowMessage(command.beforeNumber + number + command.afterNumber, "", "Press again to confirm.",
                           MESSAGE_MS);
    if (word == PAYOUT)
        return payout.Order(selected, TStationAddress(RealAddress(selected)).InDatabase,
                            CommandFolder(selected));
    if (!commands.Send(selected, CommandFolder(selected), word))
        return ShowMessage("Warning:", "", "Failed while sending command to STATION_" + number, MESSAGE_MS);
    awaited = "Command " + word + " sent to STATION_" + number;
    ShowMessage("Information:", "Please wait...", awaited, UNTIL_HIDDEN);
}

// What failed waits until he opens the panel again. Another message may tell of money that he has to hand
// over.
bool TOtherStationsPanel::TellOfCommand(const TRemoteCommands::TResult& result) {
    if (!isVisible()) return result.isTaken;
    if (pMessageBox->isVisible() && pMessageBox->GetCell(0, 3)->getCaption() != awaited) return false;
    ShowMessage(result.title, result.text, result.text2, result.isTaken ? MESSAGE_MS : UNTIL_HIDDEN);
    return true;
}
