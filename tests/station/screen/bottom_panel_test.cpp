#include "station/screen/bottom_panel_zerk2.h"

#include <gtest/gtest.h>
#include <algorithm>

#include <atomic>
#include <cctype>
#include <functional>
#include <utility>

#include "link/game_status.h"
#include "station/gui/numbers/style_number_bar2.h"
#include "tests/link/scripted_master.h"
#include "tests/station/game/linked_station.h"
#include "tests/station/screen/trial_screen.h"
#include "tests/waiting.h"

namespace {

// Of the last numbers' row.
constexpr TScreenArea NEWEST_NUMBER{10, 360, 53, 53}, NUMBER_BEFORE{73, 360, 53, 53};

struct TShownText {
    const gcn::Widget* widget;
    std::string text;
    int width;  // as drawn
};

struct TOpenContainer : gcn::Container {
    static const std::list<gcn::Widget*>& Children(const gcn::BasicContainer& container) {
        return container.*&TOpenContainer::mWidgets;
    }
};

template <class Button>
void AddKeyTexts(const Button& button, std::vector<TShownText>& texts) {
    texts.push_back({&button, button.getCaption(), button.captionFont->getWidth(button.getCaption())});
    texts.push_back({&button, button.caption2, button.caption2Font->getWidth(button.caption2)});
}

// All texts of a panel and of what lies in it. The selector writes its own when it opens.
void CollectTexts(const gcn::BasicContainer& container, std::vector<TShownText>& texts) {
    for (const gcn::Widget* widget : TOpenContainer::Children(container)) {
        if (const auto* push = dynamic_cast<const TStyleButton2*>(widget)) {
            AddKeyTexts(*push, texts);
        } else if (const auto* radio = dynamic_cast<const TStyleRadioButton*>(widget)) {
            AddKeyTexts(*radio, texts);
        } else if (const auto* label = dynamic_cast<const TStyleLabel*>(widget)) {
            texts.push_back({widget, label->getCaption(), label->getFont()->getWidth(label->getCaption())});
        } else if (!dynamic_cast<const TVirtualCreditSelect*>(widget)) {
            if (const auto* inner = dynamic_cast<const gcn::BasicContainer*>(widget))
                CollectTexts(*inner, texts);
        }
    }
}

// Of the label at that place.
std::string TextAt(const TBottomPanelZERK2& panel, const char* place) {
    std::vector<TShownText> texts;
    CollectTexts(panel, texts);
    const TScreenArea& area = LabelPlace(place).area;
    for (const TShownText& text : texts)
        if (text.widget->getX() == area.x && text.widget->getY() == area.y) return text.text;
    return "";
}

bool ShowsText(const gcn::Widget& panel, const std::string& wanted) {
    for (gcn::Widget* widget :
         TOpenContainer::Children(dynamic_cast<gcn::BasicContainer&>(*panel.getParent()))) {
        auto* box = dynamic_cast<TMessageBox*>(widget);
        if (box && box->isVisible() && box->GetCell(0, 2)->getCaption() == wanted) return true;
    }
    return false;
}

bool HasWord(const std::string& text) {
    int letters = 0;
    for (unsigned char character : text) letters = std::isalpha(character) ? letters + 1 : 0;
    return letters >= 4;
}

// Every word half as long again: about what the longest languages do to English.
std::string Longer(const std::string& text) {
    std::istringstream words(text);
    std::string longer;
    for (std::string word; words >> word;)
        longer += (longer.empty() ? "" : " ") + word + word.substr(0, (word.size() + 1) / 2);
    return longer;
}

TEST(BottomPanel, EveryTextFollowsTheLanguageAndFits) {
    TTrialScreen screen;
    constexpr int LONG_LANGUAGE = 12;
    screen.Texts->AddDescriptor(LONG_LANGUAGE, "Longish");
    for (int id = 0; id < 2000; ++id) {
        const std::string english = screen.Texts->GetDescriptor(DEFAULT_LANGUAGE)->GetMessage(id);
        if (english != "?")
            screen.Texts->GetDescriptor(LONG_LANGUAGE)->AddLangMessage(id, 0, Longer(english));
    }
    std::vector<TShownText> before, after;
    CollectTexts(*screen.Panel, before);
    screen.Touch("btnLang");
    CollectTexts(*screen.Panel, after);

    ASSERT_EQ(before.size(), after.size());
    int words = 0;
    for (size_t i = 0; i < before.size(); ++i) {
        const std::string& text = after[i].text;
        EXPECT_LE(after[i].width, after[i].widget->getWidth()) << text;
        if (!HasWord(before[i].text)) continue;
        EXPECT_NE(before[i].text, text);
        ++words;
    }
    EXPECT_GT(words, 40);
}

TEST(BottomPanel, LocksAtTheSecondPressWithinFourSeconds) {
    TTrialScreen screen;
    screen.Touch("btnLock");
    screen.Pass(4100);
    screen.Touch("btnLock");
    screen.Touch("btnLock");
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_NONE) << "a double tap is one press";
    screen.Pass(500);
    screen.Touch("btnLock");
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_HANDPAY_REQUESTED);
    EXPECT_FALSE(screen.Panel->getPopUps().front()->isVisible()) << "the status screen tells it";

    // A locked station takes no more touches, and does again when it's unlocked.
    screen.Touch("btnBigSeries");
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
    screen.Game.Client.UnlockClient();
    screen.Touch("btnBigSeries");
    EXPECT_GT(screen.Game.Bets.Count(), 0);
}

TEST(BottomPanel, ATextThatWasReadElsewhereTakesNoOtherOffTheScreen) {
    constexpr char TITLE[] = "For the attendant:";
    constexpr char TEXT[] = "HAND PAY NOT CONFIRMED: 10.000,00 EUR - The player got these credits back.";
    TTrialScreen screen;
    for (const bool isCovered : {false, true}) {
        screen.Panel->TellWhileItLasts(TITLE, TEXT, 60000);
        if (isCovered) screen.Panel->TellWhileItLasts("Bill acceptor message:", "JAM", 5000);
        screen.Panel->EndText(TITLE, TEXT);
        EXPECT_EQ(screen.Panel->getPopUps().front()->isVisible(), isCovered);
    }
}

TEST(BottomPanel, AMessageThatIsOverDoesNotComeBackWhenTheClockGoesRound) {
    TTrialScreen screen;
    const auto isTold = [&] {
        screen.Frame();
        return TextAt(*screen.Panel, "lblStatus").find("JAM") != std::string::npos;
    };
    screen.Panel->TellWhileItLasts("Bill acceptor message:", "JAM", 1000);
    EXPECT_TRUE(isTold());
    screen.Pass(11000);
    platform::AdvanceClock(0u - 11000);
    EXPECT_FALSE(isTold());
}

TEST(BottomPanel, TheLastPlayerReadsInHisLanguageWhatHeIsPaid) {
    TTrialScreen screen;
    screen.Texts->AddDescriptor(12, "His");
    screen.Touch("btnLang");
    screen.Game.Client.LockClient(LOCK_HOPPER);
    screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, 1000, 0);
    screen.Pass(1000);
    EXPECT_EQ(screen.Texts->CurrentLangID, 12);
    screen.Game.Client.UnlockClient();
    screen.Pass(40);
    EXPECT_NE(screen.Texts->CurrentLangID, 12);
}

// A long press of the key repeats the bets at each opening, until it is touched again or the player leaves.
TEST(BottomPanel, HeldRepeatKeyRepeatsTheBetsOfEveryGame) {
    const struct {
        const char* name;
        void (*end)(TTrialScreen&);
        int stake = 0;
    } cases[] = {
        {"touched", [](TTrialScreen& screen) { screen.Touch("btnRepeat"); }},
        {"touched twice",
         [](TTrialScreen& screen) {
             screen.Touch("btnRepeat");
             screen.Touch("btnRepeat");
         }},
        {"ended by the cabinet's key, pressed twice",
         [](TTrialScreen& screen) {
             for (int press = 0; press < 2; ++press) screen.Panel->action("btnRepeat", screen.Panel);
         }},
        {"paid out but for a rest",
         [](TTrialScreen& screen) { screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, 900, 0); }},
        {"the win paid out",
         [](TTrialScreen& screen) { screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, 180, 0); }},
        {"told that an attendant pays the rest",
         [](TTrialScreen& screen) { screen.Raise("PayoutBelowACoin"); }},
        {"refused below the table's minimum",
         [](TTrialScreen& screen) { screen.Raise("ClientBetsTableMINLimited"); }},
        {"the win taken by the host",
         [](TTrialScreen& screen) { screen.Game.Client.PayOUT(MCID_AFT_CASHABLE, 180, 0); }, 10},
        {"paid out by the host",
         [](TTrialScreen& screen) { screen.Game.Client.PayOUT(MCID_AFT_CASHABLE, 900, 0); }},
        {"left with a rest below the minimum",
         [](TTrialScreen& screen) {
             int64_t& credits = screen.Game.Database.Now.Counters[{TRIAL_STATION, ACCOUNT_CASHABLE}];
             const int64_t before = std::exchange(credits, 4);
             screen.Game.Bets.pCurrentStake->MinBet[screen.Game.Bets.GetBetField(3, 1)->Type] = 5;
             screen.Game.Client._getClientCredit();
             screen.Raise("SAOpenBetsEnter");
             credits = before;  // the next player's
             screen.Game.Client._getClientCredit();
             screen.Game.Client.DenyBets();
             screen.Game.Client.UnregisterClient(3);
             screen.Game.OpenBets(4);
         }},
    };
    for (const auto& one : cases) {
        TTrialScreen screen;
        const auto playGame = [&](int game) {
            screen.Raise("SACloseBetsEnter");
            screen.Game.Client.DenyBets();
            screen.Game.Client.SaveBets();
            screen.Game.Client.CalculateWins(6);
            screen.Game.Client.UnregisterClient(game);
            screen.Game.OpenBets(game + 1);
        };
        screen.Game.Client.AddBet(3, 1, 10);
        playGame(1);
        screen.Touch("btnRepeat", 700);
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 0) << one.name;
        screen.Raise("SAOpenBetsEnter");
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 10) << one.name;
        playGame(2);
        one.end(screen);
        screen.Raise("SAOpenBetsEnter");
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), one.stake) << one.name;
    }
}

TEST(BottomPanel, RepeatDoublesAtASecondPressAndNotAtADoubleTap) {
    TTrialScreen screen;
    screen.Game.Client.AddBet(3, 1, 10);
    screen.PlayUntilWin(0);
    screen.GoToNextGame();
    screen.Touch("btnRepeat");
    screen.Touch("btnRepeat");
    EXPECT_EQ(screen.Game.Bets.Count(), 10);
    screen.Pass(500);
    screen.Touch("btnRepeat");
    EXPECT_EQ(screen.Game.Bets.Count(), 20);
}

// Each stake keeps its own bets.
TEST(BottomPanel, SaysThatThereIsNothingToRepeatAtANewStake) {
    TTrialScreen screen(
        {{"DENOMINATION_MODE", 2}, {"STAKE_0_ENABLE", 1}, {"STAKE_1_ENABLE", 1}, {"STAKE1_MIN_BET_35_1", 5}});
    screen.Game.Client.AddBet(3, 1, 10);
    screen.Touch("btnMem");
    screen.PlayUntilWin(0);
    screen.Game.Watch("ClientBetsDeniedNoneGiven");
    for (const char* key : {"btnMem", "btnRepeat", "btnDenomi"}) screen.Touch(key);
    EXPECT_EQ(screen.Game.Raised("ClientBetsDeniedNoneGiven"), 3) << "each tells why it does nothing";
    screen.GoToNextGame();
    for (const int stake : {1, 5}) {
        screen.Game.Bets.setStake(stake);
        for (const char* key : {"btnRepeat", "btnMem"}) {
            screen.Pass(3000);
            screen.Touch(key);
            EXPECT_EQ(screen.Game.Bets.Count(), stake == 1 ? 10 : 0) << key;
            EXPECT_EQ(ShowsText(*screen.Panel, "NOTHING TO REPEAT"), stake == 5) << key;
            screen.Game.Client.ClrBets();
        }
    }
}

// Bets open again after every pause and every lost link.
TEST(BottomPanel, RepeatsOnceInAGameAsSoonAsTheStationIsFree) {
    const auto nothing = [](TTrialScreen&) {};
    const struct {
        const char* name;
        void (*before)(TTrialScreen&);
        int stake;
        void (*then)(TTrialScreen&);
        int stakeThen;
    } cases[] = {
        {"free", nothing, 10, nothing, 10},
        {"Info open", [](TTrialScreen& screen) { screen.Touch("btnStatistics"); }, 10, nothing, 10},
        {"unlocked later",
         [](TTrialScreen& screen) { screen.Game.Client.LockClient(LOCK_HANDPAY_REQUESTED); }, 0,
         [](TTrialScreen& screen) { screen.Game.Client.UnlockClient(); }, 10},
        {"keypad closed later", [](TTrialScreen& screen) { screen.Keypad->Show(); }, 0,
         [](TTrialScreen& screen) { screen.Keypad->Hide(); }, 10},
        {"keypad closed too late", [](TTrialScreen& screen) { screen.Keypad->Show(); }, 0,
         [](TTrialScreen& screen) {
             screen.Game.Client.DenyBets();
             screen.Raise("SACloseBetsEnter");
             screen.Keypad->Hide();
         },
         0},
    };
    for (const auto& one : cases) {
        TTrialScreen screen({}, [](gcn::Container* parent, int x, int y, int width, int height) {
            return new TPayoutPanelBase(parent, x, y, width, height);
        });
        screen.Game.Client.AddBet(3, 1, 10);
        screen.Touch("btnRepeat", 700);
        screen.PlayUntilWin(0);
        one.before(screen);
        screen.GoToNextGame();
        screen.Raise("SAOpenBetsEnter");
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), one.stake) << one.name;
        screen.Game.Watch("ClientBetsDeniedNoneGiven");
        one.then(screen);
        screen.Pass(100);
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), one.stakeThen) << one.name;
        EXPECT_EQ(ShowsText(*screen.Panel, "Repeating Bets..."), one.stakeThen != 0) << one.name;
        EXPECT_EQ(screen.Game.Raised("ClientBetsDeniedNoneGiven"), one.stakeThen == 0) << one.name;
        screen.Game.Client.ClrBets();
        screen.Raise("SAOpenBetsEnter");
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 0) << one.name;
    }
}

TEST(BottomPanel, AutoRepeatEndsWhenTheCreditIsTooSmallForAllBets) {
    TTrialScreen screen;
    screen.Game.GiveCredits(0, 35);
    for (const int x : {2, 4, 6}) screen.Game.Client.AddBet(x, 3, 10);
    screen.Touch("btnRepeat", 700);
    screen.PlayUntilWin(0);
    for (const int credits : {25, 100}) {
        screen.Game.GiveCredits(0, credits);
        screen.GoToNextGame();
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 0) << credits;
        EXPECT_FALSE(ShowsText(*screen.Panel, "Repeating Bets...")) << credits;
    }
}

// The master counts presses, not players.
TEST(BottomPanel, StartIsPressedOnceInABettingTime) {
    std::atomic<int> presses{0};
    TScriptedMaster master([&](const TScriptedMaster::TCall& call) {
        if (call.Method == "GameStart") ++presses;
        TGameStatus status;
        status.GamePhase = BETS_OPEN_STATE;
        status.StartButtonPressedByOtherClient = presses;
        return EncodeGameStatus(status).toXml();
    });
    TLinkedStation station(master.Port);
    station.hWhClient->Patience = 30;
    TTrialScreen screen({{"DENOMINATION_MODE", 1}, {"VIRTUAL_CREDIT_COEFF_2", 200}});
    const auto hearsMaster = [&] {
        screen.Pass(1000);
        const bool answers = HoldsWithin(
            30, [&] { return whclientdrv::DoesMasterAnswer(station.hWhClient); }, [&] { screen.Pass(20); });
        screen.Frame();
        return answers;
    };
    ASSERT_TRUE(hearsMaster());
    const auto isOffered = [&] {
        screen.Raise("SAOpenBetsEnter");
        for (gcn::Widget* widget : TOpenContainer::Children(*screen.Panel)) {
            auto* key = dynamic_cast<TStyleButton2*>(widget);
            if (key && key->getEventId() == "btnStart") return key->isEnabled();
        }
        return false;
    };
    ASSERT_TRUE(isOffered());
    screen.Game.GiveCredits(0, 0);
    screen.Touch("btnStart");
    EXPECT_TRUE(isOffered()) << "without money";
    screen.Game.GiveCredits(0, 1000);
    screen.Game.Client.DenyBets();  // the link has broken
    EXPECT_FALSE(isOffered());
    screen.Game.Client.AllowBets();
    screen.Touch("btnStart");
    EXPECT_FALSE(isOffered()) << "after a pause";
    // The first answer may be older than the press.
    for (int answers = 0; answers < 2; ++answers) ASSERT_TRUE(hearsMaster());
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(isOffered());
    for (const int counted : {0, 1}) {
        presses = counted;
        ASSERT_TRUE(hearsMaster());
        EXPECT_TRUE(isOffered()) << "the master counts anew";
    }
    screen.Touch("btnStart");
    screen.Raise("SAEnterErrorGameError");
    EXPECT_TRUE(isOffered()) << "the game is played again";
    screen.Touch("btnStart");
    screen.PlayUntilWin(0);
    screen.GoToNextGame();
    EXPECT_TRUE(isOffered());

    while (presses < 3) ASSERT_TRUE(hearsMaster());  // the last two were on their way
    presses = 1;
    // A locked station follows another's. A player decides himself, also one who is just being paid a part.
    for (const auto& [lock, expected] :
         {std::pair{LOCK_NONE, 1}, {LOCK_HOPPER, 1}, {LOCK_HANDPAY_PENDING, 2}}) {
        screen.Game.Client.LockClient(lock);
        for (int answers = 0; answers < 2; ++answers) ASSERT_TRUE(hearsMaster());
        EXPECT_EQ(presses, expected) << lock;
    }
    screen.Game.Client.UnlockClient();
    screen.Game.Client.SetVirtualCreditCoefficient(200);
    screen.Game.GiveCredits(0, 150);
    screen.GoToNextGame();
    for (int answers = 0; answers < 2; ++answers) ASSERT_TRUE(hearsMaster());
    EXPECT_EQ(presses, 2) << "he can bet them in the other denomination";
    screen.Game.Client.DenyBets();  // or it follows in this game, too
    screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, screen.Game.Client.GetPlayerBalance() - 50, 0);
    screen.GoToNextGame();
    for (int answers = 0; answers < 2; ++answers) ASSERT_TRUE(hearsMaster());
    EXPECT_EQ(presses, 3) << "nobody waits for cents that are no coin";
}

TEST(BottomPanel, NamesTheHighestBetOnlyWhereThereIsOne) {
    for (const int highest : {30, 0}) {
        TTrialScreen screen({{"MAX_BET_35_1", highest}});
        std::vector<TShownText> texts;
        CollectTexts(*screen.Panel, texts);
        EXPECT_EQ(std::any_of(texts.begin(), texts.end(),
                              [](const TShownText& shown) { return shown.text.rfind("Max Bet", 0) == 0; }),
                  highest != 0);
    }
}

TEST(BottomPanel, NoKeyBetsWhileTheStatisticsCoverTheTable) {
    TTrialScreen screen;
    screen.Pass(500);  // REPEAT doubles nothing as soon as bets open
    screen.Game.Client.SetCurrentBet(2, 1);
    screen.Game.Client.AddBet(2, 1, 10);
    screen.Touch("btnStatistics");
    for (const char* key : {"btnRepeat", "btnBigSeries", "btnMax", "btnNeighb", "btnChip2", "btnUndo"}) {
        screen.Panel->action(key, screen.Panel);
        EXPECT_EQ(screen.Game.Bets.Count(), 10) << key;
    }
    screen.Touch("btnStatistics");
    screen.Touch("btnRepeat");
    EXPECT_EQ(screen.Game.Bets.Count(), 20);
}

TEST(BottomPanel, TheStatisticsCloseWhenTheirReaderHasGone) {
    const struct {
        const char* what;
        void (*happens)(TTrialScreen&);
        bool isOpen = false;
    } cases[] = {
        {"paid out", [](TTrialScreen& screen) { screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, 1000, 0); }},
        {"the screen saver came", [](TTrialScreen& screen) { screen.Raise("OnScreenSaverShow"); }},
        {"lost all, and reads on",
         [](TTrialScreen& screen) {
             screen.Game.Client.AddBet(3, 1, 1000);
             for (int game = 0; game < 2; ++game) {
                 screen.PlayUntilWin(0);
                 screen.GoToNextGame();
             }
         },
         true},
    };
    for (const auto& one : cases) {
        TTrialScreen screen;
        screen.Touch("btnStatistics");
        EXPECT_TRUE(screen.Panel->isPopUpVisible());
        one.happens(screen);
        screen.Frame();
        EXPECT_EQ(screen.Panel->isPopUpVisible(), one.isOpen) << one.what;
    }
}

TEST(BottomPanel, NoChipLooksOutFromUnderTheStatistics) {
    TTrialScreen screen;
    constexpr int EDGE_OF_21 = 685;
    const int aboveWindow = PictureArea("statisticsWindow").y - 1;
    const auto pixel = [&] {
        screen.Frame();
        const SDL_Surface& shown = *SDL_GetVideoSurface();
        const auto* line = static_cast<const Uint8*>(shown.pixels) + aboveWindow * shown.pitch;
        return std::string(reinterpret_cast<const char*>(line) + EDGE_OF_21 * shown.format->BytesPerPixel,
                           shown.format->BytesPerPixel);
    };
    const std::string cloth = pixel();
    THotSpotIF* const edge =
        brix2::pApp->FindModule<TBoardGraphics>("BoardGraphics1")->getHotSpotGuiXY(EDGE_OF_21, 447);
    screen.Game.Client.AddBet(edge->GetCellX(), edge->GetCellY(), 10);
    EXPECT_NE(pixel(), cloth);
    screen.Touch("btnStatistics");
    EXPECT_EQ(pixel(), cloth);
}

// The balance is 990 when the number falls, and the win is 180.
TEST(BottomPanel, AWinIsTheModulesAtOnceAndThePlayersWhenItWasShown) {
    TTrialScreen screen({{"SHOW_MAIN_BALANCE_IN_CREDIT", 1},
                         {"PAYOUT_BUTTON_DISABLED", PAYOUT_AT_ONCE},
                         {"MAX_CREDITS", 1100}});
    screen.Game.Client.AddBet(3, 1, 10);
    screen.PlayUntilWin(6);
    EXPECT_EQ(screen.Game.Client.GetPlayerBalance(), 1170);
    EXPECT_EQ(screen.Keys.GetPayoutCreditC(), 70);
    EXPECT_EQ(screen.Keys.PayoutCommit(), 0);
    screen.Frame();
    screen.Panel->ShowCreditAfterWin();
    EXPECT_EQ(TextAt(*screen.Panel, "lblCredit"), "1100") << "in the game's picture";
    screen.Frame();
    EXPECT_EQ(TextAt(*screen.Panel, "lblCredit"), "990");
    screen.Touch("btnPay");
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_NONE);

    screen.Raise("SAWaitGUIDoneExit");
    EXPECT_EQ(TextAt(*screen.Panel, "lblCredit"), "1100");
    screen.Touch("btnPay");
    EXPECT_EQ(screen.Keys.GetPayoutCreditC(), 1100);
    screen.Game.Client.UnregisterClient(1);
    screen.Frame();
    EXPECT_EQ(TextAt(*screen.Panel, "lblGameId"), "Game: 1");
}

// A chip is also a key of the board: pressed again, it bets where the cursor stands.
TEST(BottomPanel, ChipThatIsChosenAlreadyBetsUnderTheCursor) {
    TTrialScreen screen;
    screen.Game.Client.SetCurrentBet(3, 1);
    const TScreenArea& five = CHIP_BUTTON_PLACES[3].area;
    screen.Touch(five);
    EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 0);
    screen.Touch(five);
    EXPECT_EQ(screen.Game.Bets.getBet(3, 1), 5);

    // The eraser takes the chip under the cursor, then offers the whole table.
    screen.Game.Client.AddBet(5, 1, 5);
    const TScreenArea& eraser = CHIP_BUTTON_PLACES[0].area;
    screen.Touch(eraser);
    screen.Touch(eraser);
    EXPECT_NE(screen.Game.Bets.Count(), 0);
    screen.Touch(eraser);
    screen.Touch(eraser);
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
}

TEST(BottomPanel, OnlyAnEraserIsCalledClear) {
    TTrialScreen screen;
    for (const int chip : {CHIP_ERASER, 1, CHIP_ERASER}) {
        screen.Game.Bets.pCurrentStake->ChipValue[0] = chip;
        screen.Panel->OnDenomiChange();
        std::vector<TShownText> texts;
        CollectTexts(*screen.Panel, texts);
        EXPECT_EQ(std::any_of(texts.begin(), texts.end(), [](const auto& it) { return it.text == "Clear"; }),
                  chip == CHIP_ERASER);
    }
}

// Bets open again after a pause too: then he may be taking some of them away.
TEST(BottomPanel, NobodyBeginsAGameWithTheEraser) {
    TTrialScreen screen;
    screen.PlayUntilWin(0);
    screen.Touch(CHIP_BUTTON_PLACES[0].area);
    ASSERT_EQ(screen.Game.Client.GetBettingChipValue(), CHIP_ERASER);
    screen.GoToNextGame();
    EXPECT_EQ(screen.Game.Client.GetBettingChipValue(), 1);

    screen.Game.Client.AddBet(12, 3, 5);
    screen.Touch(CHIP_BUTTON_PLACES[0].area);
    screen.Raise("SAOpenBetsEnter");
    EXPECT_EQ(screen.Game.Client.GetBettingChipValue(), CHIP_ERASER);
}

// He would bet the last one's chip, and it may be the largest.
TEST(BottomPanel, TheNextPlayerFindsTheScreenAsANewOne) {
    TTrialScreen screen({{"MIN_BET_35_1", 2}, {"BET_MIN_PB", 5}});
    TGameClient& client = screen.Game.Client;
    screen.Game.Watch("OnTableTrackToggle");
    const auto pay = [&](long credits) { client.PayOUT(MCID_KEY_CASHABLE, credits, 0); };
    const auto payIn = [&] { client.PayIN(MCID_KEY_CASHABLE, 0.1, 1, nullptr, false); };
    const auto playNothing = [&] {
        screen.PlayUntilWin(0);
        screen.GoToNextGame();
    };
    const auto loseAll = [&] {
        client.AddBet(3, 1, client.GetClientPlayCredit());
        playNothing();
    };
    const auto payWhileStakePlays = [&] {
        screen.GoToNextGame();
        client.AddBet(3, 1, 10);
        client.DenyBets();
        client.SaveBets();
        pay(490);
        screen.Frame();
    };
    const struct {
        const char* what;
        int credits;
        std::function<void()> happens;
        bool isNew;
        bool looksAround = false;  // whoever has no money yet may look at the racetrack
    } cases[] = {
        {"a game without a bet", 10, playNothing, false},
        {"lost all", 10, loseAll, false},
        {"a game later, with a rest that nobody can bet", 1, playNothing, true, true},
        {"later, with nothing, while the wheel waits for players", 0, [] { platform::AdvanceClock(91000); },
         true},
        {"and looked on by somebody", 0, playNothing, true, true},
        {"lost all, and paid in again", 10,
         [&] {
             loseAll();
             payIn();
             playNothing();
         },
         false},
        {"paid out a part", 500, [&] { pay(400); }, false},
        {"walked off from cents, and the next one pays in", 30,
         [&] {
             platform::AdvanceClock(91000);
             payIn();
         },
         true},
        {"who adds another coin", 40, payIn, false},
        {"and more after a bet below the table's minimum", 50,
         [&] {
             platform::AdvanceClock(91000);
             client.AddBet(3, 1, 2);
             playNothing();
             payIn();
         },
         false},
        {"and while a long error keeps his chips", 60,
         [&] {
             client.AddBet(3, 1, 10);
             client.PrepareForBets();
             platform::AdvanceClock(91000);
             payIn();
         },
         false},
        {"paid out but for cents", 500, [&] { pay(450); }, true},
        {"paid out while his stake plays", 500, payWhileStakePlays, false},
        {"and it has lost", 0, [&] { client.CalculateWins(0); }, true},
        {"paid out in a wheel's error, which gives his stake back", 500,
         [&] {
             payWhileStakePlays();
             client.RestoreBetsCredit(true);
             client.AllowBets();
         },
         true},
    };
    const auto showsCredits = [&] { return TextAt(*screen.Panel, "lblCreditCaption") == "CREDIT"; };
    const auto dragsChips = [&] {
        const auto& widgets = TOpenContainer::Children(*screen.Panel);
        return std::any_of(widgets.begin(), widgets.end(), [](gcn::Widget* widget) {
            const auto* key = dynamic_cast<TStyleRadioButton*>(widget);
            return key && key->getActionEventId() == "btnBetMode" && key->isMarked();
        });
    };
    for (const auto& one : cases) {
        screen.Game.GiveCredits(0, one.credits);
        client.SetBettingChipValue(10);
        screen.Raise("ToggleTrackMode", WANTED_TRACK);
        if (!showsCredits()) screen.Panel->action("btnCreditDisplayToggle", screen.Panel);
        if (!dragsChips()) screen.Touch("btnBetMode");
        one.happens();
        screen.Pass(60);
        EXPECT_EQ(showsCredits(), !one.isNew || one.looksAround) << one.what;
        EXPECT_EQ(dragsChips(), !one.isNew || one.looksAround) << one.what;
        EXPECT_EQ(client.GetBettingChipValue(), one.isNew ? 1 : 10) << one.what;
        EXPECT_EQ(screen.Game.DataOf("OnTableTrackToggle"),
                  one.isNew && !one.looksAround ? SHOWN_TABLE : SHOWN_TRACK)
            << one.what;
    }
}

// The smallest chip of the last one's stake may be a large one there.
TEST(BottomPanel, TheNextPlayerBetsTheSmallestChipOfTheLowestStake) {
    TTrialScreen screen({{"DENOMINATION_MODE", 2},
                         {"STAKE_0_ENABLE", 1},
                         {"STAKE_1_ENABLE", 1},
                         {"STAKE1_MIN_BET_35_1", 5},
                         {"STAKE1_CHIP_2_VALUE", 5},
                         {"STAKE1_CHIP_3_VALUE", 20}});
    for (const bool doLastBetsLie : {false, true}) {  // which keep their stake until the next game
        screen.Game.GiveCredits(0, 500);
        screen.Game.Bets.setStake(5);
        screen.Frame();
        screen.Game.Client.SetBettingChipValue(20);
        screen.Frame();
        if (doLastBetsLie) {
            screen.Game.Client.AddBet(3, 1, 20);
            screen.PlayUntilWin(0);
        }
        screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, 470, 0);
        screen.Pass(60);
        if (doLastBetsLie) {
            screen.Game.Client.PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false);
            screen.Touch(CHIP_BUTTON_PLACES[0].area);  // to take them away
            screen.GoToNextGame();
            screen.Pass(60);
        }
        EXPECT_EQ(screen.Game.Bets.pCurrentStake->StakeValue, 1) << doLastBetsLie;
        EXPECT_EQ(screen.Game.Client.GetBettingChipValue(), 1) << doLastBetsLie;
    }
}

// He may be tapping REPEAT since the table was emptied.
TEST(BottomPanel, RepeatDoublesNoBetsThatHaveJustComeBack) {
    TTrialScreen screen;
    screen.Game.Client.AddBet(12, 3, 5);
    screen.PlayUntilWin(0);
    screen.GoToNextGame();
    screen.Raise("SAOpenBetsEnter");
    screen.Touch("btnRepeat");
    EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 5) << "none came back after the pause";
    for (const int game : {2, 3}) {  // a restarted station sees its game open for the first time
        screen.Pass(500);
        screen.Game.Client.RegGameId = game;
        screen.Raise("SAOpenBetsEnter");
        screen.Touch("btnRepeat");
        EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 5) << game;
    }
    screen.Pass(500);
    screen.Touch("btnRepeat");
    EXPECT_EQ(screen.Game.Client.GetClientBetCredit(), 10);
}

// Chip by chip it still may.
TEST(BottomPanel, ClearSaysThatItTakesNoWholeTableAfterTheBlow) {
    TTrialScreen screen;
    for (const int phase : {22, 24}) {
        screen.Game.Client.AddBet(3, 1, 10);
        screen.Game.Client.SetCurrentBet(-1, -1);
        screen.Game.Master.Phase = phase;
        screen.Panel->action("btnClear", screen.Panel);
        EXPECT_EQ(screen.Game.Bets.Count() != 0, phase == 24);
        EXPECT_EQ(ShowsText(*screen.Panel, "Denied"), phase == 24);
    }
}

// A touch that bet nothing at its time bets nothing later.
TEST(BottomPanel, KeysBetOnNoCellThatWasTouchedInVain) {
    const struct {
        const char* touched;
        void (*before)(TTrialScreen&);
        void (*after)(TTrialScreen&);
    } cases[] = {
        {"after the bets of the last game", [](TTrialScreen& screen) { screen.PlayUntilWin(0); },
         [](TTrialScreen& screen) { screen.GoToNextGame(); }},
        {"in a pause", [](TTrialScreen& screen) { screen.Game.Client.DenyBets(); },
         [](TTrialScreen& screen) { screen.Game.Client.AllowBets(); }},
        {"under a lock",
         [](TTrialScreen& screen) { screen.Game.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR); },
         [](TTrialScreen& screen) { screen.Game.Client.UnlockClient(); }},
    };
    for (const auto& one : cases) {
        TTrialScreen screen;
        one.before(screen);
        screen.Game.Client.SetCurrentBet(12, 3);
        one.after(screen);
        screen.Frame();
        screen.Touch(CHIP_BUTTON_PLACES[1].area);
        screen.Touch("btnMax");
        screen.Touch("btnNeighb");
        EXPECT_EQ(screen.Game.Bets.Count(), 0) << one.touched;
    }
}

TEST(BottomPanel, AsksForTheNumberThatABetNeeds) {
    TTrialScreen screen;
    const auto asks = [&] { return screen.Frame(), TextAt(*screen.Panel, "lblStatus"); };
    EXPECT_EQ(asks(), "");
    screen.Touch("btnNeighb");
    EXPECT_EQ(asks(), "Touch a number");
    screen.Touch("btnPresets");
    screen.Touch(PRESET_PLACES[1].area);
    EXPECT_EQ(asks(), "Touch a number from 0 to 9");
    screen.Pass(5100);
    EXPECT_EQ(asks(), "");
    screen.Panel->keyPress(gcn::Key(217 << 16 | 217));  // the second neighbour key of a TKP1
    EXPECT_EQ(asks(), "Touch a number");
}

TEST(BottomPanel, ALongStatusKeepsClearOfTheOrnamentsOfItsBar) {
    constexpr int BETWEEN_ORNAMENTS = 800;
    TTrialScreen screen;
    const std::string text =
        "GAME SUSPENDED: Door was open. All doors are now closed. Press 'Continue' button.";
    static_cast<TTrialGameSA&>(*brix2::pApp->FindModule<TGameSA>("GameSA1")).PhaseText = text;
    screen.Frame();
    std::vector<TShownText> texts;
    CollectTexts(*screen.Panel, texts);
    const auto status =
        std::find_if(texts.begin(), texts.end(), [&](const TShownText& shown) { return shown.text == text; });
    ASSERT_NE(status, texts.end());
    EXPECT_LE(status->width, BETWEEN_ORNAMENTS);
}

// The table below them takes no touch.
TEST(BottomPanel, PresetsCloseAtAnyTouchAndWithTheBets) {
    const TScreenArea cell{600, 560, 10, 10}, wheel{200, 100, 10, 10};
    const struct {
        const char* what;
        std::function<void(TTrialScreen&)> happens;
    } cases[] = {
        {"a touch of the table", [&](TTrialScreen& screen) { screen.Touch(cell); }},
        {"a touch of nothing", [&](TTrialScreen& screen) { screen.Touch(wheel); }},
        {"a key that bets", [](TTrialScreen& screen) { screen.Touch(NEWEST_NUMBER); }},
        {"a cabinet's key that bets",
         [](TTrialScreen& screen) { screen.Panel->action("btnBigSeries", screen.Panel); }},
        {"the end of the bets", [](TTrialScreen& screen) { screen.Game.Client.DenyBets(); }},
    };
    for (const auto& one : cases) {
        TTrialScreen screen;
        screen.Game.Client.AddBet(3, 1, 10);
        screen.PlayUntilWin(5);
        screen.GoToNextGame();
        screen.Touch("btnPresets");
        ASSERT_TRUE(screen.Panel->isPopUpVisible()) << one.what;
        one.happens(screen);
        screen.Frame();
        EXPECT_FALSE(screen.Panel->isPopUpVisible()) << one.what;
        EXPECT_EQ(screen.Game.Bets.Count(), 0) << one.what;
    }
    TTrialScreen screen;
    screen.Game.Client.DenyBets();
    screen.Touch("btnPresets");
    EXPECT_FALSE(screen.Panel->isPopUpVisible()) << "there are no bets to place";
}

// What a press didn't change isn't shown as changed.
TEST(BottomPanel, AKeysMarkTellsItsEffect) {
    const struct {
        const char* name;
        void (*before)(TTrialScreen&);
        void (*after)(TTrialScreen&);
    } cases[] = {
        {"locked", [](TTrialScreen& screen) { screen.Game.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR); },
         [](TTrialScreen& screen) { screen.Game.Client.UnlockClient(); }},
        {"keypad open", [](TTrialScreen& screen) { screen.Keypad->Show(); },
         [](TTrialScreen& screen) { screen.Keypad->Hide(); }},
    };
    for (const auto& one : cases) {
        TTrialScreen screen({}, [](gcn::Container* parent, int x, int y, int width, int height) {
            return new TPayoutPanelBase(parent, x, y, width, height);
        });
        const auto marked = [&] {
            screen.Frame();
            std::string ids;
            for (gcn::Widget* widget : TOpenContainer::Children(*screen.Panel)) {
                const auto* key = dynamic_cast<TStyleRadioButton*>(widget);
                if (key && key->isMarked()) ids += key->getActionEventId() + " ";
            }
            return ids;
        };
        screen.Touch("btnTrack");
        screen.Touch("btnWideBet2");
        const std::string before = marked();
        one.before(screen);
        screen.Frame();
        for (const char* key : {"btnWideBet0", "btnBetMode", "btnRepeat"}) screen.Touch(key, 700);
        one.after(screen);
        EXPECT_EQ(marked(), before) << one.name;
        screen.Game.Client.SetCurrentBet(12, 3);
        screen.Game.Client.AddBet(12, 3);
        EXPECT_EQ(screen.Game.Bets.Count(), 3) << one.name;  // two cavals and the number
    }
}

// The key of the cabinet's board reports the press whether or not the button on the screen is enabled.
TEST(BottomPanel, PaysOnlyWhatIsThere) {
    TTrialScreen screen({{"PAYOUT_BUTTON_DISABLED", PAYOUT_AT_ONCE}});
    screen.Game.Client.AddBet(3, 1, 10);
    screen.Frame();
    screen.Panel->action("btnPay", screen.Panel);
    EXPECT_EQ(screen.Game.Bets.Count(), 10);
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_NONE);
    screen.Game.Client.ClrBets();
    screen.Frame();
    screen.Game.Watch("DoHandpay");
    screen.Panel->action("btnPay", screen.Panel);
    EXPECT_EQ(screen.Game.Raised("DoHandpay"), 1);
}

// The win is counted up, and goes with the bet when the next bets have been open for a while.
TEST(BottomPanel, ShowsBetAndWinUntilTheNextGame) {
    TTrialScreen screen({{"SHOW_MAIN_BALANCE_IN_CREDIT", 1}});
    screen.Game.Client.AddBet(3, 1, 10);
    screen.Raise("SACloseBetsEnter");
    screen.Game.Client.DenyBets();
    screen.Game.Client.SaveBets();
    screen.Game.Client.CalculateWins(6);
    screen.Raise("SACalculateWinsExecute", 6);
    screen.Pass(200);
    const int counted = std::stoi(TextAt(*screen.Panel, "lblWin"));
    EXPECT_GT(counted, 0);
    EXPECT_LT(counted, 180);
    screen.Pass(600);
    EXPECT_EQ(TextAt(*screen.Panel, "lblWin"), "180");

    screen.Game.Client.UnregisterClient(1);
    screen.Game.OpenBets(2);
    screen.Raise("SAOpenBetsEnter");
    EXPECT_EQ(TextAt(*screen.Panel, "lblBet"), "10");
    screen.Pass(3100);
    EXPECT_EQ(TextAt(*screen.Panel, "lblBet"), "0");
    EXPECT_EQ(TextAt(*screen.Panel, "lblWin"), "0");
    EXPECT_EQ(TextAt(*screen.Panel, "lblCredit"), "1170");
}

int Prepare() {
    brix2::pApp->GenerateAction("SAPrepareClientEnter");
    return 0;
}

TEST(BottomPanel, ShowsNoBetThatIsNotPlayed) {
    const struct {
        const char* what;
        bool isStored;
        int (*recover)(TGameClient&);
        const char* bet;
    } cases[] = {
        {"the stored one", true, [](TGameClient& client) { return client.RecoverBets(); }, "10"},
        {"there is none", false, [](TGameClient& client) { return client.RecoverBets(); }, "0"},
        {"given back", true, [](TGameClient& client) { return client.RestoreBetsCredit(false); }, "0"},
        {"not yet asked for", false, [](TGameClient&) { return Prepare(); }, "0"},
        {"stored, not yet asked for", true, [](TGameClient&) { return Prepare(); }, "10"},
    };
    for (const auto& one : cases) {
        TTrialScreen screen({{"SHOW_MAIN_BALANCE_IN_CREDIT", 1}});
        screen.Game.Client.AddBet(3, 1, 10);
        screen.Frame();
        if (one.isStored) screen.Game.Client.SaveBets();
        screen.Game.Client.PrepareForBets();  // after an error
        one.recover(screen.Game.Client);
        screen.Frame();
        EXPECT_EQ(TextAt(*screen.Panel, "lblBet"), one.bet) << one.what;
    }
}

// The next game waits for the winner, but not for ever.
TEST(BottomPanel, JackpotWinCoversTheScreenForAWhile) {
    TTrialScreen screen({{"JACKPOT_AVAILABLE", 1}});
    const int64_t cents = 150075;
    screen.Raise("JackpotWon", reinterpret_cast<intptr_t>(&cents));
    EXPECT_TRUE(screen.Panel->isReadyForNewGame());
    screen.Pass(3100);
    EXPECT_FALSE(screen.Panel->isReadyForNewGame());
    screen.Touch("btnBigSeries");
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
    screen.Pass(17000);
    EXPECT_TRUE(screen.Panel->isReadyForNewGame());
}

TEST(BottomPanel, TouchedNumberOfTheHistoryRepeatsItsGame) {
    TTrialScreen screen;
    screen.Game.Client.AddBet(3, 1, 10);
    screen.Raise("SACloseBetsEnter");
    screen.Game.Client.DenyBets();
    screen.Game.Client.SaveBets();
    for (int tries = 0; tries < 2; ++tries) screen.Raise("SACalculateWinsCreate", 5);
    screen.Game.Client.CalculateWins(5);
    screen.Game.Client.UnregisterClient(1);
    screen.Game.OpenBets(2);
    screen.Touch(NUMBER_BEFORE);
    EXPECT_EQ(screen.Game.Bets.Count(), 0) << "the game stands there once";
    screen.Touch(NEWEST_NUMBER);
    EXPECT_EQ(screen.Game.Bets.getBet(3, 1), 10);
}

TEST(BottomPanel, ATouchedLastNumberRepeatsNoGameOfAPlayerWhoHasLeft) {
    TTrialScreen screen;
    TGameClient& client = screen.Game.Client;
    const auto markedNumbers = [&] {
        int marked = 0;
        for (gcn::Widget* widget : TOpenContainer::Children(*screen.Panel))
            if (const auto* bar = dynamic_cast<TStyleNumberBar2*>(widget))
                for (gcn::Widget* number : TOpenContainer::Children(*bar))
                    marked += dynamic_cast<TStyleButton2&>(*number).tag != 0;
        return marked;
    };
    client.AddBet(3, 1, 10);
    screen.PlayUntilWin(0);
    screen.GoToNextGame();
    EXPECT_EQ(markedNumbers(), 1);

    client.AddBet(3, 1, 10);
    client.DenyBets();
    client.SaveBets();
    client.PayOUT(MCID_KEY_CASHABLE, client.GetClientPlayCredit(), 0);
    screen.Frame();
    client.PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false);
    screen.Raise("SACalculateWinsCreate", 0);
    client.CalculateWins(0);
    screen.GoToNextGame();
    EXPECT_EQ(markedNumbers(), 0);
    screen.Touch(NEWEST_NUMBER);
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
}

}  // namespace
