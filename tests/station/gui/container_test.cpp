#include "station/data/gui_message_data.h"
#include "station/gui/editors/param_slide_value.h"
#include "station/gui/input/board_keys.h"
#include "station/gui/messages/message_box.h"
#include "tests/station/gui/trial_window.h"

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

TEST(BoardKeys, StandForTheButtonsOfThePanel) {
    const struct {
        int column, row;
        std::vector<std::string> ids;
    } keys[] = {
        {0, 3, {"btn0"}},
        {2, 5, {"btn1"}},
        {2, 3, {"btn2"}},
        {2, 1, {"btn3"}},
        {24, 3, {"btn35"}},
        {24, 1, {"btn36"}},
        {25, 1, {"btn2to1_1"}},
        {7, 7, {"btnEven"}},
        {217, 217, {"btnNeighb", "btnNeighb1"}},
        {241, 1, {"btnAutoJugadaOn"}},
        {0, 7, {}},
        {3, 3, {}},
        {2, 4, {}},
        {26, 1, {}},
        {242, 1, {}},
    };
    for (const auto& key : keys)
        EXPECT_THAT(BoardKeyEventIds(key.column << 16 | key.row), ElementsAreArray(key.ids))
            << key.column << "," << key.row;
}

class Container : public testing::Test {
protected:
    TTrialWindow window;
};

TEST_F(Container, ABoardKeyReachesThePanelOnceWhereverTheFocusIs) {
    window.BoardKey(218, 218);
    EXPECT_THAT(window.panel->TakeEvents(), ElementsAre("btnClear"));

    auto* inner = new TTrialPanel(window.panel, 100, 100, 300, 300);
    auto* selector = new TParamSlideValue(inner, 10, 10, 250, 32, nullptr, false, false);
    selector->AddValue("A", "", 1);
    selector->AddValue("B", "", 2);
    selector->addKeyListener(inner);
    selector->requestFocus();
    window.BoardKey(11, 7);
    EXPECT_THAT(inner->TakeEvents(), ElementsAre("btnBlack"));
    EXPECT_THAT(window.panel->TakeEvents(), IsEmpty());
    EXPECT_EQ(selector->GetintValue(), 2);

    // A release of the key, and what isn't a key.
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    event.user.code = 0x20002;
    EXPECT_EQ(window.input.MYpushInput(event), 0);
    event.type = SDL_MOUSEMOTION;
    EXPECT_EQ(window.input.MYpushInput(event), 0);
    EXPECT_TRUE(window.input.isKeyQueueEmpty());
}

TEST_F(Container, FlagsOfItsChildrenReachTheirOwnSetters) {
    auto* button = new TStyleButton2("", 0xFFFFFF);
    button->setEventId("btnOk");
    window.panel->add(button);
    window.panel->SetChildrenEnabled(false);
    EXPECT_EQ(button->getEventId(), DISABLED_EVENT_ID);
    window.panel->SetChildrenEnabled(true);
    EXPECT_EQ(button->getEventId(), "btnOk");
}

TEST_F(Container, AMessageShowsInFrontForItsTime) {
    auto* box =
        new TMessageBox(window.panel, 278, 721, 724, 98, 1, 5, Colored(0x0A121C, 724, 98), nullptr, 0, 5);
    auto* beside = new TStyleContainer(window.panel, 278, 721, 724, 98);
    beside->SetBackGroundImage(Colored(0x98231F, 724, 98));
    for (int row = 0; row < 5; ++row) {
        EXPECT_EQ(box->GetCellY(0, row), 5 + 17 * row);
        EXPECT_EQ(box->GetCellHeight(0, row), 21);
    }
    EXPECT_EQ(box->GetCellWidth(0, 0), 714);
    EXPECT_EQ(box->GetCellWidth(1, 0), 0) << "no such cell";

    const auto isShown = [&] {
        window.Frame();
        return window.Shows(0x0A121C, *box);
    };
    EXPECT_FALSE(isShown());
    box->ShowMessage("SAVED", "given", "never", 1000, 0, 0, -1);
    EXPECT_TRUE(isShown());
    EXPECT_EQ(box->GetCell(0, 1)->getCaption() + box->GetCell(0, 2)->getCaption() +
                  box->GetCell(0, 3)->getCaption(),
              "SAVEDgiven");
    window.Pass(900);
    box->ShowMessage(1000);  // anew
    window.Pass(900);
    EXPECT_TRUE(isShown());
    window.Pass(200);
    EXPECT_FALSE(isShown());
    box->ShowMessage(0);
    window.Pass(100000);
    EXPECT_TRUE(isShown());
    box->HideMessage();
    EXPECT_FALSE(isShown());
}

TEST_F(Container, ALongMessageTakesTheLinesThatItNeeds) {
    for (const int fontSize : {18, 32}) {
        auto* box = new TMessageBox(window.panel, 278, 721, 724, 98, 1, 5, Colored(0x0A121C, 724, 98),
                                    LoadFont("AppFont.ttf", fontSize), 0, 5);
        for (const int words : {1, 25, 60, 90}) {
            SCOPED_TRACE(testing::Message() << words << " words in " << fontSize);
            std::string text = "Table";
            for (int word = 1; word < words; ++word) text += " word" + std::to_string(word);
            box->ShowLongText("System message:", text, 1000);
            std::string shown;
            for (int row = 0; row < 5; ++row) {
                const TLBCell& cell = *box->GetCell(0, row);
                EXPECT_LE(cell.getFont()->getWidth(cell.getCaption()), cell.getWidth());
                if (words > 1) {
                    EXPECT_LE(cell.getFont()->getHeight(), 19) << "the lines are 17 apart";
                }
                if (!cell.getCaption().empty()) shown += (shown.empty() ? "" : " ") + cell.getCaption();
            }
            EXPECT_EQ(shown, "System message: " + text);
        }
        box->ShowMessage("", "SAVED", "", 1000);
        for (int row = 0; row < 5; ++row)
            EXPECT_EQ(box->GetCell(0, row)->getCaption(), row == 2 ? "SAVED" : "");
        EXPECT_EQ(box->GetCell(0, 2)->getFont(), LoadFont("AppFont.ttf", fontSize));

        box->ShowMessage("Player", "HAND OVER", "Paid by hand", 1000);
        window.Frame();
        constexpr int APART = 3;
        int lines = 0, free = APART;
        for (int y = 726; y < 815; ++y) {
            bool hasText = false;
            for (int x = 440; x < 840; ++x) hasText |= !window.Shows(0x0A121C, x, y);
            if (hasText && free >= APART) ++lines;
            free = hasText ? 0 : free + 1;
        }
        EXPECT_EQ(lines, 3) << "they touch in " << fontSize;
    }
}

TEST_F(Container, AListSlidesInAndOutAndClosesUpItsColumns) {
    TStyleListBox list(nullptr, -430, 100, 430, 185, 3, 2, 0, 5);
    list.Show();
    for (int i = 0; i < 50; ++i) list.logic();
    EXPECT_EQ(list.getX(), 25);
    list.Hide();
    for (int i = 0; i < 20; ++i) list.logic();
    EXPECT_EQ(list.getX(), -475);
    EXPECT_TRUE(list.isVisible());
    list.logic();
    EXPECT_FALSE(list.isVisible());

    list.SetColumnVisible(1, false, 10);
    EXPECT_EQ(list.VisibleColumnsCount(), 2);
    EXPECT_EQ(list.GetCellX(2, 0), 5 + 140 + 10);
    for (const int column : {0, 2}) list.SetColumnVisible(column, false, 0);
    list.AutoDistributeColumns(false, 0);
}

TEST(GUIMessageData, HoldsATextWithItsTime) {
    TGUIMessageData message;
    EXPECT_EQ(message.get(), std::make_pair(std::string(), 1000u));
    message.set("Bill accepted", 3500);
    EXPECT_EQ(message.getText(), "Bill accepted");
    EXPECT_EQ(message.getShowForMs(), 3500u);
}
