#include "station/menus/setup_panel.h"

#include "framework/application.h"
#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/data/memory_pack/external_memory_spain.h"
#include "station/devices/human_input_devices.h"
#include "station/game/application/roulette_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/keys/key_programm.h"
#include "station/menus/menu_parts.h"
#include "station/menus/reports/credit_log_panel.h"
#include "station/menus/reports/event_log_panel.h"
#include "station/menus/reports/games_log_panel.h"
#include "station/menus/reports/jackpot_history_log.h"
#include "station/menus/reports/money_log_panel.h"
#include "station/menus/reports/operator_log.h"
#include "station/menus/reports/param_log_panel.h"
#include "station/menus/reports/pb_total_log_panel.h"
#include "station/menus/reports/roulette_log_panel.h"
#include "station/menus/reports/sas_log.h"
#include "station/menus/reports/tickets_log.h"
#include "station/menus/statistics_panel.h"

using brix2::pApp;

namespace {

constexpr int KEYBOARD_WITH_DOOR_MOTORS = DEVICE_ELBET;
constexpr uint32_t ASSISTANCE_PAUSE_MS = 60000;

constexpr auto SMALL = AddSmallButton;
constexpr auto BIG = AddBigButton;

// clang-format off
constexpr TSetupRow ROWS[] = {
    {RIGHT_EVENT_LOG, SMALL, {"btn3", 682, "General", "[ 3 ]", 90, 90}, Make<TEventLogPanel>,
     "EventLogPanel, &TPanelBase::Show, 30"},
    {RIGHT_PARAMETER_LOG, SMALL, {"btn6", 683, "Param`s", "[ 6 ]", 198, 90}, Make<TParamLogPanel>,
     "ParamLogPanel, &TPanelBase::Show, 30"},
    {RIGHT_GAMES_LOG, SMALL, {"btn9", 684, "Games", "[ 9 ]", 306, 90}, Make<TGamesLogPanel>,
     "GamesLogPanel, &TPanelBase::Show, 30"},
    {RIGHT_EVENT_LOG, SMALL, {"btn12", 679, "Ticket&Bill", "[ 12 ]", 414, 90}, Make<TTicketsLog>,
     "TicketsLog, &TPanelBase::Show, 30"},
    {RIGHT_EVENT_LOG, SMALL, {"btn15", 680, "Attendant", "[ 15 ]", 522, 90}, Make<TOperatorLog>,
     "OperatorLog, &TPanelBase::Show, 30"},
    {RIGHT_SAS_SETUP, SMALL, {"btn18", 681, "SAS", "[ 18 ]", 630, 90}, Make<TSASLog>,
     "SASLog, &TPanelBase::Show, 30"},

    {RIGHT_CREDIT_LOG, SMALL, {"btn2", 616, "PB Credits", "[ 2 ]", 90, 190}, Make<TCreditLogPanel>,
     "CreditLogPanel, TPanelBase::Show, 30"},
    {RIGHT_MONEY_LOG, SMALL, {"btn5", 617, "PB Money", "[ 5 ]", 198, 190}, Make<TMoneyLogPanel>,
     "MoneyLogPanel, &TPanelBase::Show, 30"},
    {RIGHT_DAY_TOTALS, SMALL, {"btn8", 1736, "Day Totals", "[ 8 ]", 306, 190}, Make<TPBTotalLogPanel>,
     "PlayboardTotalsLogPanel, &TPanelBase::Show, 30"},
    {RIGHT_JACKPOT_LOG, SMALL, {"btn11", 1735, "Jackpots", "[ 11 ]", 414, 190}, Make<TJackpotHistoryLog>,
     "JackpotHistoryPanel, &TPanelBase::Show, 30"},
    {RIGHT_CREDIT_LOG, SMALL, {"btn29", 502, "Ext.storage", "[ 29 ]", 630, 190}},

    {RIGHT_TOUCH_CALIBRATION, BIG, {"btn16", 672, "Touch Calibration", "[ 16 ]", 250, 390}},
    {RIGHT_KEY_PROGRAM, BIG, {"btn14", 626, "Key program", "[ 14 ]", 90, 490}, Make<TKeyProgramm>},
    {RIGHT_WHEEL_STATISTICS, BIG, {"btn23", 624, "Statistics", "[ 23 ]", 570, 490}, Make<TStatisticsPanel>,
     "pStatistics, &TPanelBase::Show, 30"},
    {RIGHT_ASSISTANCE_1, SMALL, {"btnHelp", 671, "Assist. 1", "[ Help ]", 180, 648}},
    {RIGHT_ASSISTANCE_2, SMALL, {"btnPay", 673, "Assist. 2", "[ Pay ]", 260, 648}},
    {RIGHT_GAME_CONTROLS, SMALL, {"btnSeries58", 0, "Small Door", "[S.Series]", 12, 555}},
    {RIGHT_GAME_CONTROLS, SMALL, {"btnBigSeries", 0, "Big Door", "[B.Series]", 92, 555}},
};
// clang-format on

std::string Heading(int textId, size_t dashesBefore, const std::string& name, size_t dashesAfter) {
    return LanguageText(textId,
                        std::string(dashesBefore, '-') + "  " + name + "  " + std::string(dashesAfter, '-'));
}

}  // namespace

TSetupPanel::TSetupPanel(gcn::Container* parent, int x, int y, int width, int height,
                         const TSetupPanels& setupPanels)
    : TMenuPanelBase(parent, x, y, width, height),
      rows(AllRows(setupPanels)),
      pExternalMemory(pApp->FindModule<TExternalMemorySpain>("ExternalMemorySpain1")),
      lastAssistanceCall(platform::Ticks()) {
    AddTexts();
    for (const TSetupRow& row : rows) {
        if (row.AddButton) buttons[row.Button.eventId] = row.AddButton(*this, row.Button);
    }
    AddSmallButton(*this, {"btnClear", 608, "Exit", "[ CLR ]", 12, 648, SOUND_BACK});
    AddKeyWithoutButton("btnEven");
    // After all the buttons, which they cover.
    for (const TSetupRow& row : rows) {
        if (row.MakePanel) panels[row.Button.eventId] = row.MakePanel(this, 0, 0, getWidth(), getHeight());
    }
    for (const TSetupRow& row : setupPanels) panels[row.Button.eventId]->NeedsKey = true;
    Make<TRouletteLogPanel>(this, 0, 0, getWidth(), getHeight());  // no button opens it
}

TSetupPanels TSetupPanel::AllRows(TSetupPanels setupPanels) {
    setupPanels.insert(setupPanels.end(), std::begin(ROWS), std::end(ROWS));
    return setupPanels;
}

void TSetupPanel::AddTexts() {
    const std::string version = pDBSrv->ReadParam(MasterAddress(), "SOFTWARE_VERSION").Text;
    AddText(*this, "Master ver.: " + (version.empty() ? "ERROR FETCHING" : version), {480, 620, 325, 20});
    AddText(*this, "MD5 checksum: " + pApp->GetParam("FirmwareFingerprint")->AsString(), {12, 620, 460, 20});
    AddText(*this, LanguageText(907, "Roulette setup menu"), {25, 22, getWidth() - 50, 23},
            gcn::Graphics::CENTER);

    const auto section = [this](int y, const std::string& heading) {
        return AddText(*this, heading, {0, y, getWidth(), 23}, gcn::Graphics::CENTER);
    };
    section(60, Heading(933, 50, "LOGS", 51));
    lblCreditLogs = section(160, Heading(910, 47, "CREDIT LOGS", 47));
    section(260, Heading(911, 50, "SETUP", 50));
    section(460, Heading(912, 45, "MISC", 48));
}

int TSetupPanel::OnShow() {
    const int counterId = pAdminKeySystem->GetCurrentKeyCounterID();
    lblCreditLogs->setVisible(counterId == 2 || counterId > 5);
    return 0;
}

void TSetupPanel::UpdateButtons() {
    TellFailedCall();
    const bool isAdvanced = KeyHolds(RIGHT_GAME_ADVANCED);
    for (const TSetupRow& row : rows) {
        if (!row.AddButton) continue;
        const bool isAllowed = KeyHolds(row.Right) || (row.Right == RIGHT_GAME_PRESETS && isAdvanced);
        buttons[row.Button.eventId]->setVisible(isAllowed && IsAvailable(row.Button.eventId));
    }
    const bool mayCall = !lastAssistanceCall || platform::Ticks() - *lastAssistanceCall > ASSISTANCE_PAUSE_MS;
    buttons["btnHelp"]->setEnabled(mayCall);
    buttons["btnPay"]->setEnabled(mayCall);
}

// Whether this station has what the button stands for.
bool TSetupPanel::IsAvailable(const std::string& eventId) {
    if (eventId == "btn29") return pExternalMemory && pExternalMemory->isMemmoryAttached();
    if (eventId == "btn19") return pJackpotClient && pJackpotClient->Available != 0;
    if (eventId == "btn16") return pHID && pHID->GetTouchType() != 0;
    if (eventId == "btnSeries58" || eventId == "btnBigSeries")
        return pHID && (pHID->GetKeyboardType() & KEYBOARD_WITH_DOOR_MOTORS) == KEYBOARD_WITH_DOOR_MOTORS;
    return true;
}

void TSetupPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnEven" && !KeyHolds(RIGHT_MINI_GAME) && !KeyHolds(RIGHT_MINI_GAME_SETTINGS)) return;
    for (const TSetupRow& row : rows) {
        if (!row.MakePanel || eventId != row.Button.eventId) continue;
        TMenuPanelBase* const panel = panels[eventId];
        return row.TaskName ? ShowSoon(panel, row.TaskName) : void(panel->Show());
    }
    if (eventId == "btn16") pHID->StartTouchCalibration();
    if (eventId == "btnSeries58") OpenDoor(pHID->OpenSmallDoor(), "Opening Small door.");
    if (eventId == "btnBigSeries") OpenDoor(pHID->OpenBigDoor(), "Opening Big door.");
    if (eventId == "btnHelp") CallForAssistance("/Wheelhost/CallHome.sh");
    if (eventId == "btnPay") CallForAssistance("/Wheelhost/CallHome2.sh");
    if (eventId == "btnClear") Hide();
}

void TSetupPanel::CallForAssistance(const char* script) {
    if (!whclientdrv::DoesMasterAnswer(MasterLink())) return ShowError(MASTER_AWAY);
    // It may run for hours. Only a shell that couldn't become the script still has an output, and says so.
    // Without "#!" the shell would run it itself, and keep that output.
    constexpr char BEGIN[] = R"(bash -c 'shopt -s execfail; { case $(head -c 2 "$0") in "#!") exec "$0";; )"
                             R"(?*) [ -x "$0" ] && exec bash "$0";; esac; } >/dev/null 2>&1; echo failed' )";
    lastAssistanceCall = platform::Ticks();
    assistanceScript = script;
    calling = whclientdrv::RunScriptAside(
        MasterLink(), GuardedScript("[ -z \"$(" + (BEGIN + FileWord(script)) + " &)\" ]"));
}

void TSetupPanel::TellFailedCall() {
    if (!calling.valid() || calling.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    const int result = calling.get();
    if (result == 0) return;
    lastAssistanceCall.reset();
    ShowError(result == whclientdrv::RET_MASTER_AWAY ? "The master has not told whether it calls."
              : result == whclientdrv::RET_MASTER_REFUSES
                  ? MASTER_REFUSES
                  : assistanceScript + " is missing or can not be run.");
}

// The attempt is logged too.
void TSetupPanel::OpenDoor(int result, const char* logText) {
    pApp->WriteLog(OPERATOR_WARNING, logText);
    if (result != 0) ShowError("The door was not opened.");
}
