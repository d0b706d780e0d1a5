#include "station/setup/game/cylinder_control.h"

#include <sstream>

#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/common/master_scripts.h"
#include "station/setup/game/tmp_panel.h"

using brix2::pApp;
using namespace whclientdrv;

namespace {

constexpr uint32_t CYLINDER_POLL_MS = 200;
constexpr uint32_t USUAL_CYLINDER_POLL = 0;
constexpr uint32_t SECOND_PRESS_MS = 3000;
constexpr uint32_t LOG_WAIT_MS = 2000;
constexpr int FREE_WIDTH = 499;
constexpr size_t TIME_STAMP_LENGTH = 26;
constexpr size_t LONGEST_LOG_LINE = 1000;

enum EGuard { AT_ONCE, COVER_RIGHT, SECOND_PRESS };

struct TCommand {
    int key;  // of the cabinet; the event id is "btn" and this number
    const char* logName;
    int (*send)(TMyData* link);
    EGuard guard;
    int textId;  // 0: it has no button
    const char* caption;
    const char* captionEnd;
    int x, y;
};

int StartGame(TMyData* link) {
    return whclientdrv::DoesMasterAnswer(link) ? GameStart(link) : RET_MASTER_AWAY;
}

int BlowBall(TMyData* link) {
    return Blow(link, 2000, NOW);
}

template <uint16_t SPEED>
int Speed(TMyData* link) {
    return SetMotorSpeed(link, SPEED, NOW);
}

// clang-format off
constexpr TCommand COMMANDS[] = {
    { 3, "OPEN_COUPOLA",  OpenCylinderCover,  COVER_RIGHT,  604, "C Open",   "",    50, 100},
    { 2, "STOP_COUPOLA",  StopCylinderCover,  COVER_RIGHT,  657, "C Stop",   "",    50, 170},
    { 1, "CLOSE_COUPOLA", CloseCylinderCover, COVER_RIGHT,  603, "C Close",  "",    50, 240},
    { 6, "RAISE_DRUM",    RaiseDrum,          AT_ONCE,      658, "Swallow",  "",   140, 100},
    { 5, "BLOW",          BlowBall,           AT_ONCE,      659, "Blow",     "",   140, 170},
    { 9, "GAME_PAUSE",    PauseGame,          AT_ONCE,      630, "G Pause",  "",   320, 100},
    { 8, "GAME_RESUME",   ContinueIfStopped,  AT_ONCE,      629, "G Resume", "",   320, 170},
    {15, "GAME_CONTINUE", ContinueIfStopped,  AT_ONCE,      607, "Continue", "",   410, 100},
    {14, "GAME_START",    StartGame,          AT_ONCE,        0, "",         "",     0,   0},
    {21, "GAME_RESTART",  RestartGame,        SECOND_PRESS,   0, "",         "",     0,   0},
    {20, "GAME_RESET_SA", ResetGame,          SECOND_PRESS, 661, "Reset SA", "",   410, 170},
    {13, "MOTOR_SPEED_0", Speed<0>,           AT_ONCE,      656, "MS",       " 0",  50, 310},
    {16, "MOTOR_SPEED_1", Speed<1>,           AT_ONCE,      656, "MS",       " 1", 140, 310},
    {19, "MOTOR_SPEED_2", Speed<2>,           AT_ONCE,      656, "MS",       " 2", 230, 310},
    {22, "MOTOR_SPEED_3", Speed<3>,           AT_ONCE,      656, "MS",       " 3", 320, 310},
    {25, "MOTOR_SPEED_4", Speed<4>,           AT_ONCE,      656, "MS",       " 4",  50, 364},
    {28, "MOTOR_SPEED_5", Speed<5>,           AT_ONCE,      656, "MS",       " 5", 140, 364},
    {31, "MOTOR_SPEED_6", Speed<6>,           AT_ONCE,      656, "MS",       " 6", 230, 364},
    {34, "MOTOR_SPEED_7", Speed<7>,           AT_ONCE,      656, "MS",       " 7", 320, 364},
};

constexpr int STATUS_COLUMNS = 6;
constexpr const char* FIRST_STATUS[][STATUS_COLUMNS] = {
    {"",       "",         "",         "",  "",         ""},
    {"BLOW:",  "OFF",      "SLOT :",   "0", "WIN NUM:", "0"},
    {"BALL:",  "IN EJECT", "SLOT/S:",  "0", "SPINS:",   "0"},
    {"COVER:", "CLOSED",   "M.REG:",   "0", "ERROR:",   "0"},
    {"DOOR:",  "CLOSED",   "M.SPEED:", "0", "SERIAL:",  "0"},
};
// clang-format on

std::string EventId(const TCommand& command) {
    return "btn" + std::to_string(command.key);
}

TTmpPanel* NewConsolePanel(gcn::Container* panel) {
    gcn::Container* screen = panel;
    while (auto* outer = dynamic_cast<gcn::Container*>(screen->getParent())) screen = outer;
    if (pApp->GetParam("ScreenW")->AsInteger() == 1280) return new TTmpPanel(screen, 730, 0, 550, 1024);
    return new TTmpPanel(screen, 604, 0, 420, 768);
}

}  // namespace

std::vector<std::string> ConsoleLines(const std::string& log) {
    std::vector<std::string> lines;
    std::istringstream text(log);
    for (std::string line; std::getline(text, line);)
        if (line.size() > TIME_STAMP_LENGTH)
            lines.push_back(line.substr(TIME_STAMP_LENGTH, LONGEST_LOG_LINE));
    return lines;
}

TCylinderControl::TCylinderControl(gcn::Container* parent, int x, int y, int width, int height)
    : TSetupBase(parent, x, y, width, height, false),
      pConsolePanel(NewConsolePanel(this)),
      logFetchTask(pApp->RunEvery(1000, this, &TCylinderControl::FetchLogHistory,
                                  "TCylinderControl::FetchLogHistory, 1000")) {
    logFetchTask->Disable();
    SetCaption(LanguageText(916, "Game Control"));
    AddText(*this, LanguageText(915, "....Game control...."), {0, 60, 400, 30}, gcn::Graphics::CENTER);
    for (const TCommand& command : COMMANDS) {
        if (command.textId == 0) {
            AddKeyWithoutButton(EventId(command));
            continue;
        }
        TStyleButton2* button = AddButton(
            EventId(command), LanguageText(command.textId, command.caption) + command.captionEnd, command.x,
            command.y, 80, 54, pPanelButtons, "[ " + std::to_string(command.key) + " ]", WHITE);
        if (command.guard == COVER_RIGHT) coverButtons.push_back(button);
    }
    AddText(*this, LanguageText(913, "....Cylinder status...."), {0, 430, 400, 30}, gcn::Graphics::CENTER);
    AddStatusGrid();
    // The console covers the rest of the panel.
    for (int row = 0; pMessageBox->GetCell(0, row); ++row) pMessageBox->SetCellWidth(0, row, FREE_WIDTH - 20);
    pMessageBox->setX(5);
    pBtnSave->setVisible(false);
    SetNavVisible(false);
}

TCylinderControl::~TCylinderControl() {
    if (gcn::Widget::widgetExists(pConsolePanel)) delete pConsolePanel;
}

void TCylinderControl::AddStatusGrid() {
    const int rows = static_cast<int>(std::size(FIRST_STATUS));
    pStatusGrid = new TStyleListBox(this, 20, 450, 500, 100, STATUS_COLUMNS, rows, 1, 5);
    pStatusGrid->setOpaque(false);
    pStatusGrid->NShow();
    for (int row = 0; row < rows; ++row) {
        pStatusGrid->SetCellX(1, row, 75);  // "ROTATING" would touch the next column
        for (int column = 0; column < STATUS_COLUMNS; ++column) {
            pStatusGrid->SetCellCaption(column, row, FIRST_STATUS[row][column]);
            pStatusGrid->SetCellAligment(column, row,
                                         column % 2 == 0 ? gcn::Graphics::LEFT : gcn::Graphics::CENTER);
        }
    }
}

void TCylinderControl::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnClear") Hide();
    for (const TCommand& command : COMMANDS) {
        if (eventId != EventId(command)) continue;
        if (command.guard == SECOND_PRESS) {
            if (!secondPress.Confirms(eventId, SECOND_PRESS_MS))
                return ShowMessage("", LanguageText(727, "Press again while this message is visible..."), "",
                                   SECOND_PRESS_MS);
            HideMessage();
        }
        if (!IsSentToMaster(*this, command.send(MasterLink()))) return;
        pApp->WriteLog(brix2::LS_OPERATOR_ACTIVITY | brix2::LT_INFO,
                       command.logName + std::string(" signal sent to wheelhost."));
    }
}

void TCylinderControl::UpdateButtons() {
    for (TStyleButton2* button : coverButtons) button->setVisible(KeyHolds(RIGHT_COVER));
}

void TCylinderControl::logic() {
    if (!isVisible()) return;
    ShowCylinderState();
    ShowFetchedLog();
    TSetupBase::logic();
}

void TCylinderControl::ShowCylinderState() {
    TMyData* const link = MasterLink();
    const auto show = [this](int column, int row, const std::string& text) {
        pStatusGrid->SetCellCaption(column, row, text);
    };
    show(1, 1, IsBlowEnabled(link) ? "ON" : "OFF");
    if (IsBallReady(link)) show(1, 2, "IN EJECT");
    if (IsBallRotating(link)) show(1, 2, "ROTATING");
    if (IsBallOnWheel(link)) show(1, 2, "ON WHEEL");
    show(1, 3, IsCoverOpen(link) ? "OPENED" : "CLOSED");
    show(1, 4, IsDoorOpen(link) ? "OPENED" : "CLOSED");
    show(3, 1, std::to_string(static_cast<int16_t>(CurrentSlot(link))));
    show(3, 2, std::to_string(static_cast<int16_t>(WheelSpeed(link))));
    show(3, 3, std::to_string(static_cast<uint8_t>(MotorSpeedRegister(link))));
    show(3, 4, std::to_string(static_cast<uint8_t>(MotorSpeedIndex(link))));
    show(5, 1, std::to_string(static_cast<int16_t>(CurrentWinNumber(link))));
    show(5, 2, std::to_string(CyclesInGame(link)));
    show(5, 3, std::to_string(static_cast<uint8_t>(ErrorCode(link))));
    show(5, 4, std::to_string(static_cast<uint16_t>(SerialNumber(link))));
}

int TCylinderControl::OnShow() {
    isOpen = true;
    SetCylinderPollTime(MasterLink(), CYLINDER_POLL_MS);
    pConsolePanel->Open();
    logFetchTask->Enable();
    return 0;
}

int TCylinderControl::OnHide() {
    if (!isOpen) return 0;
    isOpen = false;
    pConsolePanel->Close();
    logFetchTask->Disable();
    SetCylinderPollTime(MasterLink(), USUAL_CYLINDER_POLL);
    return 0;
}

void TCylinderControl::FetchLogHistory() {
    if (!fetchedLog.valid() && IsMasterThere())
        fetchedLog = std::async(std::launch::async, PopLogHistory, MasterLink(), LOG_WAIT_MS);
}

void TCylinderControl::ShowFetchedLog() {
    if (!fetchedLog.valid() || fetchedLog.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;
    for (const std::string& line : ConsoleLines(fetchedLog.get())) pConsolePanel->WriteLine(line);
}
