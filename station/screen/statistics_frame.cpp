#include "station/screen/statistics_frame.h"

#include "framework/application.h"
#include "station/gui/fonts.h"
#include "station/screen/player_screen_places.h"

namespace {

constexpr int HISTORY_COUNT = 76;  // a large one, then 75 in lines
const TScreenArea CLOSE_KEY{813, 248, 154, 75};

struct TBlockPlace {
    TScreenArea area;
    int perLine;
    TScreenFont font;
};
struct TStatisticsPlaces {
    TScreenArea circle;
    TBlockPlace history;
    TBlockPlace hot;
    TBlockPlace cold;
    bool hotAndColdInRows;
};
const TStatisticsPlaces SMALL_SCREEN{
    {335, 106, 355, 355},
    {{37, 36, 181, 490}, 5, {"AppFontNoBld.ttf", 22}},
    {{788, 5, 198, 128}, 5, {"AppFontNoBld.ttf", 22}},
    {{788, 409, 198, 128}, 5, {"AppFontNoBld.ttf", 22}},
    true,
};
const TStatisticsPlaces LARGE_SCREEN{
    {391, 130, 400, 400},
    {{57, 40, 127, 592}, 4, {"AppFontNoBld.ttf", 27}},
    {{910, 112, 240, 44}, 1, {"AppFont.ttf", 27}},
    {{910, 165, 240, 44}, 1, {"AppFont.ttf", 27}},
    false,
};

const TStatisticsPlaces& Places() {
    return brix2::pApp->GetParam("ScreenW")->AsInteger() == 1024 ? SMALL_SCREEN : LARGE_SCREEN;
}

TStyleNumberBlock* AddBlock(gcn::Container* parent, const TBlockPlace& place) {
    return new TStyleNumberBlock(parent, place.area.x, place.area.y, place.area.width, place.area.height,
                                 place.perLine, LoadFont(place.font.file, place.font.size));
}

TStyleNumberBlock* AddHotOrCold(gcn::Container* parent, const TBlockPlace& place, bool inRows,
                                const char* tile) {
    TStyleNumberBlock* block = AddBlock(parent, place);
    const TPicture picture = LoadPicture(tile);
    block->SetBlkImage(picture);
    block->SetRedImage(picture);
    block->SetGrnImage(picture);
    block->SetEmptyImage(LoadPicture("EmptyNum.bmp"));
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
    AddButton("btnCloseStatistics", "", CLOSE_KEY.x, CLOSE_KEY.y, CLOSE_KEY.width, CLOSE_KEY.height, nullptr,
              "", 0xFFFFFF);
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
