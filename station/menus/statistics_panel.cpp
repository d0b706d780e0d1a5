#include "station/menus/statistics_panel.h"

#include "framework/application.h"
#include "framework/my_utils.h"
#include "platform/clock.h"
#include "station/data/game_db_srv.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/numbers/style_circle_bar.h"
#include "station/menus/menu_parts.h"

namespace {

constexpr int MOST_GAMES = 32767;
constexpr uint32_t RELOAD_MS = 15000;

constexpr int WHEEL_X = 132, WHEEL_Y = 73, WHEEL_SIZE = 557;

std::string Title() {
    return LanguageText(914, "WIN NUMBER PERCENTAGE");
}

}  // namespace

TStatisticsPanel::TStatisticsPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TSetupBase(parent, x, y, width, height, false) {
    NoRefreshOnShow = true;
    SetCaption(Title());
    SetNavVisible(false);
    pBtnSave->setCaption(LanguageText(611, "Refresh"));

    const bool isDoubleZero = brix2::pApp->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0;
    (new TStyleContainer(this, WHEEL_X, WHEEL_Y, WHEEL_SIZE, WHEEL_SIZE))
        ->SetBackGroundImage(LoadPicture(isDoubleZero ? "00_StatisticsWheel.png" : "StatisticsWheel.png",
                                         WHEEL_SIZE, WHEEL_SIZE));
    pCircle = new TStyleCircleBar(this, 233, 173, 356, 356, isDoubleZero);
    pCircle->SetMemorySize(MOST_GAMES);
    pCircle->drawAtOrigin = true;
    // Unseen, over both: the whole wheel is a Refresh button.
    AddButton("btnRepeat", "", WHEEL_X, WHEEL_Y, WHEEL_SIZE, WHEEL_SIZE, nullptr, "", WHITE);
}

void TStatisticsPanel::ReloadAfter(uint32_t milliseconds) {
    waitingSince = platform::Ticks();
    waitingFor = milliseconds;
}

void TStatisticsPanel::Reload() {
    ReloadAfter(RELOAD_MS);
    // After a failure the service still holds what somebody else had asked for.
    if (pDBSrv->LoadWinNums(MOST_GAMES) < 0) return ShowDatabaseError();
    const std::vector<int>& numbers = pDBSrv->WinNumbers;
    pCircle->clearNumbers();
    for (const int number : numbers) pCircle->addNumber(number);
    SetCaption(Title() + " (Based on last " + MyUtils::int2str(static_cast<long long>(numbers.size())) +
               " results.)");
}

void TStatisticsPanel::logic() {
    if (isVisible() && platform::Ticks() - waitingSince >= waitingFor) Reload();
    TSetupBase::logic();
}

void TStatisticsPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnClear") Hide();
    if (eventId != "btnRepeat") return;
    ShowPleaseWait();
    ReloadAfter(ONE_FRAME_MS);
}
