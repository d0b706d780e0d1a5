#include "station/screen/statistics_frame.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"
#include "station/screen/fitting_text.h"
#include "station/screen/statistics_places.h"

namespace {

constexpr int HISTORY_COUNT = 76;  // a large one, then 75 in lines
constexpr TScreenFont HEADING_FONT{"AppFont.ttf", 17};
constexpr int HEADING_COLOR = 0xE4DDCB;

const TStatisticsPlaces& Places() {
    return brix2::pApp->GetParam("ScreenW")->AsInteger() == 1024 ? SMALL_STATISTICS : LARGE_STATISTICS;
}

TStyleNumberBlock* AddBlock(gcn::Container* parent, const TNumbersPlace& place) {
    auto* block =
        new TStyleNumberBlock(parent, place.area.x, place.area.y, place.area.width, place.area.height,
                              place.perLine, LoadFont(place.font.file, place.font.size));
    block->SetBlkImage(LoadPicture("BlkNum.png"));
    block->SetRedImage(LoadPicture("RedNum.png"));
    block->SetGrnImage(LoadPicture("GrnNum.png"));
    return block;
}

TStyleNumberBlock* AddHotOrCold(gcn::Container* parent, const TNumbersPlace& place, bool inRows) {
    TStyleNumberBlock* block = AddBlock(parent, place);
    block->spacing = 4;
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
    history->SetBlkImageL(LoadPicture("BlkNumL.png"));
    history->SetRedImageL(LoadPicture("RedNumL.png"));
    history->SetGrnImageL(LoadPicture("GrnNumL.png"));
    history->spacing = -10;
    history->firstSpacing = 10;
    history->vertical = true;
    history->count = HISTORY_COUNT;

    hot = AddHotOrCold(this, places.hot, places.hotAndColdInRows);
    cold = AddHotOrCold(this, places.cold, places.hotAndColdInRows);
    historyHeading = AddHeading(places.history.heading);
    hotHeading = AddHeading(places.hot.heading);
    coldHeading = AddHeading(places.cold.heading);
    CaptionHeadings();
    brix2::pApp->AddActionListener(Action::LanguageChanged, this, &TStatisticsFrame::CaptionHeadings);
    // Its reader has gone then. Whoever has lost all may read on.
    for (const char* end : {Action::OnPayOUT, Action::OnScreenSaverShow})
        brix2::pApp->AddActionListener(end, this, &TStatisticsFrame::hide);

    // The background shows the key; this is only its place.
    const auto& [keyX, keyY, keyWidth, keyHeight] = places.closeKeyFrame;
    AddButton("btnCloseStatistics", "", keyX, keyY, keyWidth, keyHeight, nullptr, "", 0xFFFFFF);
}

TStyleLabel* TStatisticsFrame::AddHeading(const TScreenArea& area) {
    auto* heading = new TFittingLabel({"", area, HEADING_FONT, HEADING_COLOR, TTextAlign::Centre});
    add(heading, area.x, area.y);
    return heading;
}

void TStatisticsFrame::CaptionHeadings() {
    historyHeading->setCaption(LanguageText(1791, "Last Numbers"));
    hotHeading->setCaption(LanguageText(1729, "Hot Numbers"));
    coldHeading->setCaption(LanguageText(1730, "Cold Numbers"));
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
