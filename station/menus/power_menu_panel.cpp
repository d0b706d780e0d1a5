#include "station/menus/power_menu_panel.h"

#include <utility>

#include "framework/application.h"
#include "link/client/whclientdrv.h"
#include "link/game_phases.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/devices/money_acceptor.h"
#include "station/game/application/roulette_client.h"
#include "station/game/wheel_setting.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/menus/usb_update.h"

using brix2::pApp;
using namespace whclientdrv;

namespace {

constexpr uint32_t FOLLOW_MS = 1000;
constexpr uint32_t SECOND_PRESS_MS = 4000;
constexpr int MESSAGE_MS = 5000;

constexpr TMenuButton BUTTONS[] = {
    {"btn3", 640, "This Playb.", "[ 3 ]", 45, 90},
    {"btn2", 641, "ALL Playb.", "[ 2 ]", 45, 165},
    {"btnRepeat", 655, "Undo", "[ RPT ]", 200, 361, SOUND_VALIDATE},
};

bool IsGameRunning() {
    return GamePhase(MasterLink()) < LAST_REGULAR_GAME_STATE_ID;
}

// Where no game will end, the master restarts or goes off at once.
bool DoesMasterWaitForGame() {
    const int phase = GamePhase(MasterLink());
    if (!IsErrorPhase(phase)) return phase != GAME_PAUSED_STATE;
    const TParamAnswer allowed = TPanelBase::pDBSrv->ReadParam(MasterAddress(), "ALLOW_SHUTDOWN_IF_ERROR");
    return allowed.Found && allowed.Number == 0;
}

std::string UptimeText(uint64_t seconds) {
    return std::to_string(seconds / 3600) + "h " + std::to_string(seconds / 60 % 60) + "m " +
           std::to_string(seconds % 60) + "s ";
}

}  // namespace

TPowerMenuPanel::TPowerMenuPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height),
      MoneyCollectAvailable(
          WheelSetting(
              "MONEY_COLLECT_AVAILABLE", "0", "Money Collect Feature Available",
              "Ali je funkcija money collect sploh na voljo v aplikaciji. 0-ni na voljo, 1-je na voljo.") !=
          0),
      countedUntil(platform::Ticks()) {
    ShareParentsMessageBox(*this);
    AddTitle(*this, LanguageText(927, "Roulette power menu"));
    AddText(*this, LanguageText(771, "UPTIME:"), {25, 320, 110, 23}, gcn::Graphics::RIGHT);
    lblUptime = AddText(*this, "", {140, 320, 120, 23});
    AddText(*this, LanguageText(1530, "Restart"), {45, 68, 80, 23}, gcn::Graphics::CENTER);
    AddText(*this, LanguageText(1529, "Power OFF"), {180, 218, 80, 23}, gcn::Graphics::CENTER);
    lblMoneyCollect =
        AddText(*this, LanguageText(1528, "Money Collect"), {165, 68, 110, 23}, gcn::Graphics::CENTER);
    for (const TMenuButton& button : BUTTONS) powerButtons.push_back(AddSmallButton(*this, button));
    btnRestart = AddSmallButton(*this, {"btn1", 1711, "Roulette", "[ 1 ]", 45, 240});
    btnOff = AddSmallButton(*this, {"btn8", 642, "Roulette", "[ 8 ]", 180, 240});
    powerButtons.insert(powerButtons.end(), {btnRestart, btnOff});
    btnMoneyCollect = AddSmallButton(*this, {"btn7", 669, "Start", "[ 7 ]", 180, 90});
    AddExitButton(*this);
    pApp->RunOnceAfter(0, this, &TPowerMenuPanel::Begin, "TPowerMenuPanel::Begin, 0");
}

// The main loop has started.
void TPowerMenuPanel::Begin() {
    countedUntil = platform::Ticks();
    pApp->RunEvery(FOLLOW_MS, this, &TPowerMenuPanel::FollowTimeAndMaster,
                   "TPowerMenuPanel::FollowTimeAndMaster, 1000");
}

void TPowerMenuPanel::FollowTimeAndMaster() {
    const uint32_t now = platform::Ticks();
    uptimeMs += now - std::exchange(countedUntil, now);

    const int phase = GamePhase(MasterLink());
    if (phase == POWER_MONEY_COLLECT) {
        moneyCollect = TMoneyCollect::Running;
    } else if (moneyCollect == TMoneyCollect::Running && phase != POWER_MONEY_COLLECT_DOORS_NOT_CLOSED) {
        moneyCollect = TMoneyCollect::Off;
    }
}

void TPowerMenuPanel::UpdateButtons() {
    FollowTimeAndMaster();
    lblUptime->setCaption(UptimeText(uptimeMs / 1000));
    for (TStyleButton2* button : powerButtons) button->setEnabled(KeyHolds(RIGHT_POWER));
    btnRestart->setCaption(secondPress.Asks("btn1") ? "Restart?" : LanguageText(1711, "Roulette"));
    btnOff->setCaption(secondPress.Asks("btn8") ? "All OFF?" : LanguageText(642, "Roulette"));
    const bool mayCollect =
        MoneyCollectAvailable && KeyHolds(RIGHT_MONEY_COLLECT) && pMoneyAcceptor->IsBillAcceptorConnected();
    lblMoneyCollect->setVisible(mayCollect);
    btnMoneyCollect->setVisible(mayCollect);
    btnMoneyCollect->setCaption(moneyCollect == TMoneyCollect::Running     ? "Finished."
                                : moneyCollect == TMoneyCollect::Requested ? "Wait.X."
                                                                           : LanguageText(669, "Start"));
}

void TPowerMenuPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btn3") RestartThisStation();
    if (eventId == "btn2") OrderPower(POWER_RESTART_PLAYBOARDS_HARD, "POWER_RESTART_PLAYBOARDS_HARD");
    if (eventId == "btn1" && IsMeant(eventId)) OrderPower(POWER_RESTART, "POWER_RESTART");
    if (eventId == "btn8" && IsMeant(eventId)) OrderPower(POWER_SHUTDOWN, "POWER_SHUTDOWN");
    if (eventId == "btn7") ToggleMoneyCollect();
    if (eventId == "btnRepeat" && Withdraw()) Exit();
    if (eventId == "btnClear") {
        HideMessage();  // it would cover the menu's buttons
        Hide();
    }
}

// The master keeps one command: this one takes the place of the last.
bool TPowerMenuPanel::Send(int command, unsigned logType, const std::string& name) {
    if (!IsSentToMaster(*this, SetAfterGameFinishState(MasterLink(), command))) return false;
    pApp->WriteLog(logType, name + " signal sent to wheelhost.");
    if (moneyCollect != TMoneyCollect::Running)
        moneyCollect = command == POWER_MONEY_COLLECT ? TMoneyCollect::Requested : TMoneyCollect::Off;
    return true;
}

bool TPowerMenuPanel::Withdraw() {
    return Send(STARTING_GAME_STATE, OPERATOR_NOTE, "POWER_CANCEL");
}

// The button itself asks: a message would cover it.
bool TPowerMenuPanel::IsMeant(const std::string& eventId) {
    HideMessage();
    return secondPress.Confirms(eventId, SECOND_PRESS_MS);
}

void TPowerMenuPanel::OrderPower(int command, const std::string& name) {
    const bool isWaiting = command == POWER_RESTART_PLAYBOARDS_HARD || DoesMasterWaitForGame();
    if (!Send(command, OPERATOR_COMMAND, name) || !isWaiting) return;
    ShowMessage("OK", LanguageText(769, "The command will be executed after the current game is finished."),
                LanguageText(770, "You can undo your action by pressing ") + " '" +
                    LanguageText(655, "PWR Undo") + "'",
                MESSAGE_MS);
}

void TPowerMenuPanel::RestartThisStation() {
    if (!secondPress.Confirms("restart", SECOND_PRESS_MS))
        return ShowMessage(TUsbUpdate::IsRunning() ? "AN UPDATE IS RUNNING!" : "",
                           LanguageText(727, "Press RESTART AGAIN to restart..."), "", SECOND_PRESS_MS);
    pApp->WriteLog(OPERATOR_COMMAND, "Restarting playboard...");
    pApp->PostSDLKeyboardEvent(true, SDLK_ESCAPE, KMOD_NONE);
}

// The command that begins the mode also ends it.
void TPowerMenuPanel::ToggleMoneyCollect() {
    secondPress.NoteAnswer();  // a double tap would undo it at once
    const int phase = GamePhase(MasterLink());
    if (!IsServerCommunicationOK(MasterLink())) {
        ShowError(MASTER_AWAY);
    } else if (moneyCollect == TMoneyCollect::Requested) {
        Withdraw();
    } else if (phase > LAST_REGULAR_GAME_STATE_ID && phase < POWER_MONEY_COLLECT) {
        ShowMessage("ERROR", "Can not start money collect mode now.",
                    "The roulette must be working to use money collect function.", MESSAGE_MS);
    } else if (Send(POWER_MONEY_COLLECT, OPERATOR_COMMAND, "MONEY_COLLECT") && IsGameRunning()) {
        ShowMessage("OK", "Please wait for this game to finish",
                    "When you are done, press 'Finished.' button or 'Wait.X.' to cancel.", MESSAGE_MS);
    }
}
