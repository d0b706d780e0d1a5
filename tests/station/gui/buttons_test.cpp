#include <map>

#include "station/gui/widgets/style_comfirm_button2.h"
#include "station/gui/widgets/style_radio_button.h"
#include "tests/station/gui/trial_window.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

enum TColor {
    BACKGROUND = 0x14304A,
    NORMAL = 0x2F4967,
    DOWN = 0x6E450F,
    DISABLED = 0x617B95,
    HIGH = 0xFFB238
};

template <class Button>
Button* Add(TTrialPanel* panel, Button* button, int x, int y, const char* id) {
    button->setSize(120, 60);
    button->setNormalImage(Colored(NORMAL, 120, 60));
    button->setDownImage(Colored(DOWN, 120, 60));
    button->setHighImage(Colored(HIGH, 120, 60));
    button->setDisabledImage(Colored(DISABLED, 120, 60));
    button->addActionListener(panel);
    button->setEventId(id);
    panel->add(button, x, y);
    return button;
}

class Buttons : public testing::Test {
protected:
    void Hold(const gcn::Widget& widget, int milliseconds) {
        for (; milliseconds > 0; milliseconds -= 100) {
            window.PressAgain(widget);
            window.Pass(100);
        }
    }

    TTrialWindow window;
    TTrialPanel& panel = *window.panel;
};

class PushButton : public Buttons {
protected:
    TStyleButton2* button = Add(&panel, new TStyleButton2("Repeat", 0xFFFFFF), 100, 100, "btnRepeat");
};

}  // namespace

TEST_F(PushButton, AnswersAPressAtOnceAndReportsItAtTheRelease) {
    window.Frame();
    EXPECT_TRUE(window.Shows(NORMAL, *button));
    window.Press(*button);
    EXPECT_TRUE(window.Shows(DOWN, *button));
    EXPECT_THAT(panel.TakeEvents(), IsEmpty());
    window.Release();
    EXPECT_THAT(panel.TakeEvents(), ElementsAre("btnRepeat"));
    window.Pass(320);
    EXPECT_TRUE(window.Shows(NORMAL, *button));

    window.Press(*button);
    window.MoveTo(600, 600);
    window.Release();
    EXPECT_THAT(panel.TakeEvents(), IsEmpty()) << "released elsewhere";
}

TEST_F(PushButton, DisabledOrHiddenItDoesNothingForThePanel) {
    button->setEnabled(false);
    button->setEnabled(false);
    window.Click(*button);
    EXPECT_TRUE(window.Shows(DISABLED, *button));
    EXPECT_THAT(panel.TakeEvents(), ElementsAre(DISABLED_EVENT_ID));

    button->setEnabled(true);
    button->dimmed = true;
    window.Click(*button);
    EXPECT_TRUE(window.Shows(DISABLED, *button)) << "dimmed only looks disabled";
    EXPECT_THAT(panel.TakeEvents(), ElementsAre("btnRepeat"));

    SetVisible(button, false);
    window.Click(*button);
    EXPECT_TRUE(window.Shows(BACKGROUND, *button));
    EXPECT_THAT(panel.TakeEvents(), IsEmpty());
}

TEST_F(PushButton, ALongPressLatchesItUntilTheNextOne) {
    button->longPressInterval = 500;
    const struct {
        int held;
        bool latched;
        const char* reported;
    } presses[] = {{400, false, "btnRepeat"},
                   {600, true, DISABLED_EVENT_ID},
                   {100, false, DISABLED_EVENT_ID},
                   {100, false, "btnRepeat"}};
    for (const auto& press : presses) {
        window.Press(*button);
        Hold(*button, press.held);
        window.Release();
        window.Pass(400);
        EXPECT_EQ(button->longPressLocked, press.latched) << press.held;
        EXPECT_TRUE(window.Shows(press.latched ? HIGH : NORMAL, *button)) << press.held;
        EXPECT_THAT(panel.TakeEvents(), ElementsAre(press.reported)) << press.held;
    }

    // A pointer that presses only once is a long press all the same.
    window.Press(*button);
    window.Pass(600);
    window.Release();
    EXPECT_TRUE(button->longPressLocked);
    button->setEnabled(false);
    button->setEnabled(true);
    EXPECT_EQ(button->getEventId(), "btnRepeat");
}

TEST_F(PushButton, RepeatsItsActionWhileItIsHeld) {
    button->repeatDelay = 1000;
    button->repeatInterval = 200;
    window.Press(*button);
    Hold(*button, 1000);
    EXPECT_THAT(panel.TakeEvents(), IsEmpty());
    Hold(*button, 1000);
    const size_t repeated = panel.TakeEvents().size();
    EXPECT_GE(repeated, 4u);
    EXPECT_LE(repeated, 5u);
    window.Pass(320);
    panel.TakeEvents();
    window.Pass(1000);
    EXPECT_THAT(panel.TakeEvents(), IsEmpty()) << "the finger has gone without a release";
    window.Release();

    panel.TakeEvents();
    for (int tap = 0; tap < 10; ++tap) {
        window.Click(*button);
        window.Pass(200);
    }
    EXPECT_EQ(panel.TakeEvents().size(), 10u) << "quick taps are no resting finger";
}

TEST_F(PushButton, SwitchesTheLightOfItsKey) {
    std::vector<intptr_t> codes;
    struct TListener {
        std::vector<intptr_t>& codes;
        void Take(const std::string&, intptr_t code, intptr_t) { codes.push_back(code); }
    } listener{codes};
    window.application.AddActionListener("KeyLightSet", &listener, &TListener::Take);
    button->setEnabled(false);
    button->setEnabled(true);
    window.Frame();
    EXPECT_THAT(codes, IsEmpty()) << "without a key";

    button->keyLight = 0x28;
    button->setEnabled(false);
    button->setEnabled(true);
    button->setLightBlinkDelay(5);
    button->setEnabled(false);
    button->setLightBlinkDelay(0);
    window.Frame();
    EXPECT_THAT(codes, ElementsAre(0x29, 0x2A, 0x5002A, 0x5002A, 0x29));
    window.application.RemoveActionListeners(&listener);
}

TEST_F(Buttons, ADangerousCommandNeedsASecondPress) {
    auto* button = Add(&panel, new TStyleComfirmButton2("Reset", 0xFFFFFF), 100, 100, "btnReset");
    button->armedCaption = "Comfirm?";
    button->doneCaption = "OK!";
    const auto confirmed = [&] {
        int count = 0;
        for (const std::string& id : panel.TakeEvents()) count += id == "btnReset";
        return count;
    };

    window.Click(*button);
    window.Frame();
    EXPECT_EQ(button->getCaption() + button->caption2, "Comfirm?...5 sec");
    window.Pass(3900);
    EXPECT_EQ(button->caption2, "...2 sec");
    window.Pass(1500);
    EXPECT_EQ(button->getCaption(), "Reset") << "too late";
    EXPECT_EQ(confirmed(), 0);

    window.Click(*button);
    window.Click(*button);
    EXPECT_EQ(confirmed(), 0) << "a double tap, before anybody could read the question";
    window.Pass(500);
    window.Click(*button);
    EXPECT_EQ(confirmed(), 1);
    EXPECT_EQ(button->getCaption(), "OK!");
    window.Pass(1100);
    EXPECT_EQ(button->getCaption(), "Reset");

    window.Click(*button);
    window.Pass(500);
    window.Click(*button);
    window.Click(*button);
    window.Pass(20);
    EXPECT_EQ(confirmed(), 1);
    EXPECT_EQ(button->getCaption(), "Reset") << "a third press only brings it back";

    button->setEnabled(false);
    window.Click(*button);
    window.Click(*button);
    EXPECT_EQ(confirmed(), 0);
    button->setEnabled(true);
    window.Pass(1100);
    window.Click(*button);
    delete button;  // with its countdown running
    window.Pass(2000);
}

TEST_F(Buttons, OneOfAGroupIsChosen) {
    auto* one = Add(&panel, new TStyleRadioButton("1", 0xFFFFFF), 100, 100, "btnOne");
    auto* two = Add(&panel, new TStyleRadioButton("2", 0xFFFFFF), 300, 100, "btnTwo");
    for (auto* button : {one, two}) button->setGroup("group");
    one->setMarked(true);
    window.Frame();
    EXPECT_TRUE(window.Shows(DOWN, *one) && window.Shows(NORMAL, *two));

    window.Press(*two);
    EXPECT_TRUE(window.Shows(NORMAL, *one) && window.Shows(DOWN, *two));
    window.Release();
    EXPECT_THAT(panel.TakeEvents(), ElementsAre("btnTwo"));

    const struct {
        bool markOnPress, unmarkOnClick, readOnly;
        std::vector<bool> markedAfter;  // each click
    } kinds[] = {
        {true, false, false, {true, true}},
        {true, true, false, {true, false, true}},
        {false, true, false, {true, false, true}},
        {true, true, true, {false, false}},
    };
    for (const auto& kind : kinds) {
        two->setMarked(false);
        two->markOnPress = kind.markOnPress;
        two->unmarkOnClick = kind.unmarkOnClick;
        two->readOnly = kind.readOnly;
        for (const bool marked : kind.markedAfter) {
            window.Click(*two);
            EXPECT_EQ(two->isMarked(), marked);
            EXPECT_EQ(panel.TakeEvents().size(), kind.readOnly ? 0u : 1u);
        }
    }
    two->readOnly = false;

    window.Press(*two);
    window.MoveTo(600, 600);
    window.Release();
    window.Click(*two);
    EXPECT_FALSE(two->isMarked()) << "the finger that left has taken the next click along";

    auto* box = new TTrialPanel(&panel, 500, 100, 200, 100);
    auto* inBox = Add(box, new TStyleRadioButton("3", 0xFFFFFF), 0, 0, "btnThree");
    inBox->setMarked(false);
    for (gcn::Widget* disabled : std::initializer_list<gcn::Widget*>{inBox, box, &panel}) {
        SetEnabled(disabled, false);
        for (const bool markOnPress : {true, false}) {
            inBox->markOnPress = markOnPress;
            window.Click(*inBox);
            EXPECT_FALSE(inBox->isMarked());
        }
        SetEnabled(disabled, true);
    }
}
