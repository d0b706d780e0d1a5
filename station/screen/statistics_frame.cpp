#include "station/screen/statistics_frame.h"

#include "framework/application.h"
#include "station/gui/fonts.h"
#include "station/screen/statistics_places.h"

namespace {

constexpr int HISTORY_COUNT = 76;  // a large one, then 75 in lines

const TStatisticsPlaces& Places() {
    return brix2::pApp->GetParam("ScreenW")->AsInteger() == 1024 ? SMALL_STATISTICS : LARGE_STATISTICS;
}

TStyleNumberBlock* AddBlock(gcn::Container* parent, const TNumbersPlace& place) {
    return new TStyleNumberBlock(parent, place.area.x, place.area.y, place.area.width, place.area.height,
                                 place.perLine, LoadFont(place.font.file, place.font.size));
}

TStyleNumberBlock* AddHotOrCold(gcn::Container* parent, const TNumbersPlace& place, bool inRows,
                                const char* tile) {
    TStyleNumberBlock* block = AddBlock(parent, place);
    const TPicture picture = LoadPicture(tile);
    block->SetBlkImage(picture);
    block->SetRedImage(picture);
    block->SetGrnImage(picture);
    block->spacing = 2;
    block->firstSpacing = 1;
    block->vertical = inRows;
    block->count = TStatisticsFrame::HOT_OR_COLD;
    return block;
}

}  // namespace

TStatisticsFrame::TStatisticsFrame(gcn::Container* parent, const std::string& prefix, int x, int y, int width,
                                   int height, int memory)
    : TPanelBase(parent, x, y, width, height) {
    const TStatisticsPlaces& places = Places();
    const bool doubleZero = brix2::pApp->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0;
    setFocusable(false);
    SetBackGroundImage(
        LoadPicture(prefix + (doubleZero ? "00_" : "") + "StatisticsWindow.png", width, height));

    circle = new TStyleCircleBar(this, places.circle.x, places.circle.y, places.circle.width,
                                 places.circle.height, doubleZero);
    circle->drawAtOrigin = true;
    circle->SetMemorySize(memory);

    history = AddBlock(this, places.history);
    history->SetBlkImage(LoadPicture("BlkNum.png"));
    history->SetRedImage(LoadPicture("RedNum.png"));
    history->SetGrnImage(LoadPicture("GrnNum.png"));
    history->SetBlkImageL(LoadPicture("BlkNumL.png"));
    history->SetRedImageL(LoadPicture("RedNumL.png"));
    history->SetGrnImageL(LoadPicture("GrnNumL.png"));
    history->spacing = -10;
    history->firstSpacing = 10;
    history->vertical = true;
    history->count = HISTORY_COUNT;

    hot = AddHotOrCold(this, places.hot, places.hotAndColdInRows, "HotNum.png");
    cold = AddHotOrCold(this, places.cold, places.hotAndColdInRows, "ColdNum.png");

    // The background shows the key; this is only its place.
    AddButton("btnCloseStatistics", "", STATISTICS_CLOSE_KEY.x, STATISTICS_CLOSE_KEY.y,
              STATISTICS_CLOSE_KEY.width, STATISTICS_CLOSE_KEY.height, nullptr, "", 0xFFFFFF);
}

void TStatisticsFrame::TogleVisible() {
    isVisible() ? hide() : show();
}

void TStatisticsFrame::show() {
    setVisible(true);
    requestMoveToTop();
}

void TStatisticsFrame::hide() {
    setVisible(false);
}

void TStatisticsFrame::action(const std::string&, gcn::Widget*) {
    TogleVisible();
}

void TStatisticsFrame::addNumber(int number) {
    circle->addNumber(number);
    history->AddNumber(number);
}
