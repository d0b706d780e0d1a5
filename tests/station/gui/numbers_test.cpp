#include "station/gui/board/style_lights2.h"
#include "station/gui/numbers/style_circle_bar.h"
#include "station/gui/numbers/style_number_bar2.h"
#include "station/gui/numbers/style_number_block.h"
#include "station/gui/widgets/style_image_list.h"
#include "station/gui/widgets/style_odo_value_label.h"
#include "station/gui/widgets/style_time_bar.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/gui/trial_window.h"

using testing::ElementsAre;

namespace {

enum TTile {
    RED = 0x98231F,
    BLACK = 0x101010,
    GREEN = 0x0F5638,
    ALTERNATIVE = 0xFFB238,
    BACKGROUND = 0x14304A
};

class Numbers : public testing::Test {
protected:
    template <class Widget>
    void SetTiles(Widget& widget) {
        widget.SetRedImage(Colored(RED, 40, 40));
        widget.SetBlkImage(Colored(BLACK, 40, 40));
        widget.SetGrnImage(Colored(GREEN, 40, 40));
        widget.SetRedImageL(Colored(RED, 60, 60));
        widget.SetBlkImageL(Colored(BLACK, 60, 60));
        widget.SetGrnImageL(Colored(GREEN, 60, 60));
    }

    TTrialWindow window;
    TTrialPanel* panel = window.panel;
};

}  // namespace

TEST_F(Numbers, TheBarShowsTheNewestLargeAndTheOthersBehindIt) {
    auto* bar = new TStyleNumberBar(panel, 100, 100, 400, 80, nullptr);
    SetTiles(*bar);
    bar->spacing = 10;
    bar->firstSpacing = 20;
    bar->colorShift = 5;
    for (const int number : {7, 13, 37}) bar->AddNumber(number, 0);
    window.Frame();
    EXPECT_TRUE(window.Shows(GREEN, 102, 112)) << "00";
    EXPECT_TRUE(window.Shows(BACKGROUND, 170, 140));
    EXPECT_TRUE(window.Shows(BLACK, 182, 126) && window.Shows(BACKGROUND, 182, 123)) << "13, lower";
    EXPECT_TRUE(window.Shows(RED, 232, 116) && window.Shows(BACKGROUND, 232, 156)) << "7, higher";
    EXPECT_TRUE(window.Shows(BACKGROUND, 282, 140));

    bar->AddNumber(40, 0);
    window.Frame();
    EXPECT_TRUE(window.Shows(GREEN, 102, 122)) << "no such number: the others start at the edge";
    for (int i = 0; i < 60; ++i) bar->AddNumber(i % 38, i);
    EXPECT_EQ(bar->GetSlot(49).value, 10);
    bar->count = 22;
    bar->ReverseOrder();
    EXPECT_EQ(bar->GetSlot(0).value, 38);
    EXPECT_EQ(bar->GetSlot(22).value, 37);
}

TEST_F(Numbers, AHistoryButtonTellsWhichGameItStandsFor) {
    auto* bar = new TStyleNumberBar2(22, 4, 10, 53, 53, 0xCDCDCD, panel, 10, 356, 1260, 62, nullptr);
    SetTiles(*bar);
    bar->altTiles.red = bar->altTiles.redLarge = Colored(ALTERNATIVE, 53, 53);
    bar->AddNumber(7, 0);
    bar->AddNumber(7, 815);
    window.Frame();
    EXPECT_TRUE(window.Shows(RED, 14, 364));
    EXPECT_TRUE(window.Shows(ALTERNATIVE, 75, 364)) << "without a bet in that game";

    int tag = -1;
    struct TListener : TActionListener {
        explicit TListener(int& tag) : tag(tag) {}
        void action(const std::string& id, gcn::Widget* widget) override {
            if (id == "historyButton") tag = dynamic_cast<TStyleButton2*>(widget)->tag;
        }
        int& tag;
    } listener(tag);
    bar->getWidgetAt(5, 20)->addActionListener(&listener);
    window.Click(36, 386);
    EXPECT_EQ(tag, 815);
    EXPECT_THAT(panel->TakeEvents(), ElementsAre("historyButton"));
}

TEST_F(Numbers, TheBlockShowsRowsBelowTheNewest) {
    auto* block = new TStyleNumberBlock(panel, 100, 100, 500, 400, 10, nullptr);
    SetTiles(*block);
    block->vertical = true;
    block->spacing = 5;
    block->firstSpacing = 30;
    for (int i = 0; i < 12; ++i) block->AddNumber(i);  // 11, 10 black, 9 red ... 0 green
    window.Frame();
    EXPECT_TRUE(window.Shows(BLACK, 322, 102));
    EXPECT_TRUE(window.Shows(BLACK, 107, 177));
    EXPECT_TRUE(window.Shows(RED, 157, 177));
    EXPECT_TRUE(window.Shows(GREEN, 107, 222));
}

TEST_F(Numbers, TheCircleShowsHowOftenEachNumberCame) {
    auto* circle = new TStyleCircleBar(panel, 100, 100, 400, 400, 0);
    circle->drawAtOrigin = true;
    for (const int number : {7, 7, 32, 37, -1}) circle->addNumber(number);
    EXPECT_EQ(circle->getNumberPercentange(7), 1);
    EXPECT_EQ(circle->getNumberPercentange(32), 0.5);
    EXPECT_EQ(circle->getNumberPercentange(37), 0) << "not on this wheel";
    window.Frame();
    EXPECT_NE(window.Pixel(300, 270), BACKGROUND) << "0 points up";
    const int right = window.Pixel(310, 250);  // 32, red
    EXPECT_GT(right >> 16, (right & 0xFF) + 20);
    window.Frame();
    EXPECT_TRUE(window.painted.empty());

    for (int i = 0; i < 100; ++i) circle->addNumber(1);
    EXPECT_EQ(circle->getNumberPercentange(7), 0) << "forgotten";

    const TStyleCircleBar both[] = {{nullptr, 0, 0, 10, 10, 0}, {nullptr, 0, 0, 10, 10, 1}};
    EXPECT_EQ(both[0].GetWinNumber(0, 36), 32);
    EXPECT_EQ(both[0].GetWinNumber(5, 3), 15);
    EXPECT_EQ(both[1].GetWinNumber(19, 37), 28);
    EXPECT_EQ(both[0].GetWinNumberOffset(37), -1);
}

TEST_F(Numbers, ALightFollowsTheBetsThatCoverItsNumber) {
    struct TTrialBets : IdleBets {
        int IsNumberCovered(int number) override { return number == 17 ? covered : 0; }
        int covered = 0;
    } bets;
    bets.Init(&window.application, "Bets1", nullptr);
    constexpr int OUTSIDE_BETS = 0x0F80;
    auto* lights = new TStyleLights2(Colored(BLACK, 300, 200), panel, 100, 100, 300, 200);
    const TPicture on = Colored(ALTERNATIVE, 20, 20);
    EXPECT_TRUE(lights->addLight(50, 60, 17, {nullptr, on, nullptr, nullptr}, OUTSIDE_BETS));
    EXPECT_FALSE(lights->addLight(0, 0, 38, {}, 0));
    const struct {
        int covered;
        bool lit;
    } cases[] = {{0, false}, {0x0200, false}, {0x0002, true}, {0x0202, true}, {0, false}};
    for (const auto& one : cases) {
        bets.covered = one.covered;
        window.Frame();
        EXPECT_TRUE(window.Shows(one.lit ? ALTERNATIVE : BLACK, 152, 162)) << one.covered;
    }
    window.application.RemoveModule(&bets);
}

TEST_F(Numbers, TheTimeBarShrinksTowardsItsEnd) {
    auto* bar = new TStyleTimeBar;
    bar->setSize(1280, 15);
    bar->SetEmptyImage(Colored(BLACK, 1280, 14));
    bar->SetFullImage(Colored(ALTERNATIVE, 1280, 14));
    bar->SetRunToLeft();
    panel->add(bar, 0, 419);
    const auto shows = [&](int first, int last) {
        window.Frame();
        for (const int x : {first, last})
            if (!window.Shows(ALTERNATIVE, x, 425)) return false;
        return (first == 0 || window.Shows(BLACK, first - 1, 425)) &&
               (last == 1279 || window.Shows(BLACK, last + 1, 425));
    };
    bar->SetPosition(25, false);
    EXPECT_TRUE(shows(0, 959));
    bar->SetRunToRight();
    EXPECT_TRUE(shows(320, 1279));

    bar->SetPosition(150, true);
    window.Pass(60);
    EXPECT_GT(bar->GetPosition(), 25);
    EXPECT_LT(bar->GetPosition(), 50);
    window.Pass(10000);
    EXPECT_NEAR(bar->GetPosition(), 100, 0.1);
    window.Frame();
    EXPECT_TRUE(window.Shows(BLACK, 1279, 425));
    bar->SetPosition(-3, false);
    window.Pass(1000);
    EXPECT_EQ(bar->GetPosition(), 0);
}

TEST_F(Numbers, TheListShowsOnePictureByItsNumber) {
    auto* list = new TStyleImageList(panel, 100, 100, 50, 50);
    EXPECT_EQ(list->AddImage(nullptr), -1);
    EXPECT_EQ(list->AddImage(Colored(RED, 50, 50)), 1);
    list->noneImage = Colored(GREEN, 50, 50);
    const struct { int index, color; } cases[] = {{-1, GREEN}, {0, RED}, {-2, BACKGROUND}, {40, BACKGROUND}};
    for (const auto& one : cases) {
        list->index = one.index;
        window.Frame();
        EXPECT_TRUE(window.Shows(one.color, *list)) << one.index;
    }
}

TEST_F(Numbers, TheOdometerRollsToItsValue) {
    auto* label = new TStyleOdoValueLabel("", 100, 100, 200, 30, 0xFFFFFF);
    panel->add(label);
    label->setValue(3, 1, true);
    EXPECT_EQ(label->getShownValue(), 1);
    EXPECT_EQ(label->getForegroundColor(), label->risingColor);
    window.Pass(40);
    EXPECT_EQ(label->getShownValue(), 3);
    window.Pass(40);
    EXPECT_EQ(label->getForegroundColor(), label->normalColor);
    EXPECT_EQ(label->getCaption(), "3");

    label->fixedStep = 0;
    const struct {
        int64_t from, to;
        int8_t divisor;
        int64_t afterOneStep;
    } steps[] = {{0, 12345, 100, 1200}, {0, 50, 100, 50}, {1000, 0, 1, 900}};
    for (const auto& step : steps) {
        label->setValue(step.from, step.divisor, true);
        window.Pass(2000);
        label->setValue(step.to, step.divisor, true);
        EXPECT_EQ(label->getShownValue(), step.afterOneStep);
    }

    label->decimals = 2;
    label->setValue(12345, 100, true);
    TStyleOdoValueLabel::drawOdoLabelsWithFinalValuesOnNextDraw();
    window.gui.draw();
    EXPECT_EQ(label->getCaption(), "123.45");
    EXPECT_NE(label->getShownValue(), 12345);

    label->setOdoConfig(1, 1, false, true);
    label->setValue(100000, 1, false);
    EXPECT_EQ(label->getShownValue(), 100000) << "rolling up is off";
}
