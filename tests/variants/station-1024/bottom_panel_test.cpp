#include <SDL_mixer.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "station/data/overlays/help_system.h"
#include "station/menus/money/payout_panel.h"
#include "station/screen/statistics_frame.h"
#include "station/station_build.h"
#include "tests/variants/station-1024/small_screen.h"

using namespace screen1024;
using testing::ElementsAre;

namespace {

constexpr TScreenPoint NUMBER_17{476, 415};
constexpr TScreenArea AMOUNTS{491, 0, 211, 215};

// Neighbours may share the two pixels that their pictures leave free.
void ExpectApart(const std::vector<gcn::Widget*>& keys, const TScreenArea& within) {
    for (size_t i = 0; i < keys.size(); ++i) {
        const TScreenArea area = TSmallScreen::AreaOf(*keys[i]);
        EXPECT_TRUE(within.Contains(area)) << keys[i]->getActionEventId();
        for (size_t before = 0; before < i; ++before) {
            const TScreenArea common = area.Common(TSmallScreen::AreaOf(*keys[before]));
            EXPECT_LE(std::min(common.width, common.height), within == SCREEN ? 2 : 0)
                << keys[i]->getActionEventId() << " lies on " << keys[before]->getActionEventId();
        }
    }
}

std::vector<gcn::Widget*> KeysIn(const TSmallScreen& screen, gcn::Widget* panel) {
    std::vector<gcn::Widget*> keys;
    for (gcn::Widget* key : screen.Shown<TStyleButton2>(panel))
        if (key->getParent() == panel) keys.push_back(key);
    for (gcn::Widget* key : screen.Shown<TStyleRadioButton>(panel)) keys.push_back(key);
    return keys;
}

TEST(SmallPanel, EveryKeyIsFreeAndTakesTheTouchInItsMiddle) {
    for (const bool doubleZero : {false, true}) {
        TSmallScreen screen(doubleZero, {{"JACKPOT_AVAILABLE", 1}});
        for (const char* view : {"table", "racetrack"}) {
            SCOPED_TRACE(testing::Message() << view << (doubleZero ? ", 00" : ""));
            const std::vector<gcn::Widget*> keys = KeysIn(screen, screen.Panel);
            EXPECT_EQ(keys.size(), doubleZero ? 23U : 24U);
            ExpectApart(keys, SCREEN);
            for (gcn::Widget* key : keys) {
                gcn::Widget* touched = screen.Panel->getWidgetAt(key->getX() + key->getWidth() / 2,
                                                                 key->getY() + key->getHeight() / 2);
                EXPECT_TRUE(touched == key || dynamic_cast<TStyleLights*>(touched))
                    << key->getActionEventId();
            }
            screen.Press("btnTrack");
        }
    }
}

TEST(SmallPanel, EveryStakeHasAKeyOfItsOwnOnTheSelector) {
    TSmallScreen::TParameters parameters{
        {"DENOMINATION_MODE", 2}, {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", 0}, {"STAKE_0_ENABLE", 1}};
    for (int stakes = 2; stakes <= 8; ++stakes) {
        SCOPED_TRACE(stakes);
        parameters["STAKE_" + std::to_string(stakes - 1) + "_ENABLE"] = 1;
        parameters["STAKE" + std::to_string(stakes - 1) + "_MIN_BET_35_1"] = stakes;
        TSmallScreen screen(false, parameters);
        screen.Raise("VirtualCreditSelectShow");
        const std::vector<gcn::Widget*> keys = KeysIn(screen, screen.Shown<TVirtualCreditSelect>().at(0));
        ASSERT_EQ(keys.size(), static_cast<size_t>(stakes));
        ExpectApart(keys, SELECTOR);
        screen.Save(BUILD_DIR "/small-selector-" + std::to_string(stakes) + ".png");
        screen.Touch(screen.AreaOf(*keys.back()));
        EXPECT_EQ(screen.Game.Bets.pCurrentStake->StakeValue, stakes);
    }
}

TEST(SmallPanel, TheSelectorDimsWhatItBlocksAndLeavesTheTimeInView) {
    TSmallScreen screen(false, {{"DENOMINATION_MODE", 1},
                                {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", 0},
                                {"VIRTUAL_CREDIT_COEFF_2", 5}});
    constexpr TScreenArea BLOCKED[] = {{20, 300, 40, 40}, CHIP_KEYS[5].area, START_KEY, {440, 690, 50, 50}};
    constexpr TScreenArea BESIDE_TIME{STATUS_LINE.x, STATUS_LINE.y + 4, 60, 20};
    ASSERT_TRUE(screen.Panel->isPopUpVisible()) << "it opens with the first credit";
    screen.Press("btnOrphans");
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
    EXPECT_TRUE(screen.Panel->isPopUpVisible());

    std::vector<std::string> dimmed;
    for (const TScreenArea& area : BLOCKED) dimmed.push_back(screen.Pixels(area));
    const std::string besideTime = screen.Pixels(BESIDE_TIME);
    screen.CabinetKey("btnClear");
    screen.Frame();
    ASSERT_FALSE(screen.Panel->isPopUpVisible());
    for (size_t i = 0; i < dimmed.size(); ++i) EXPECT_TRUE(screen.Pixels(BLOCKED[i]) != dimmed[i]) << i;
    EXPECT_TRUE(screen.Pixels(BESIDE_TIME) == besideTime);
}

// Else it would cover what the last one still reads.
TEST(SmallPanel, OnlyAPlayerIsToldWhatHePlaysWithAndTheNextOneBeginsAnew) {
    const struct {
        int mode;
        const char* told;
    } cases[] = {{1, "1 Credit = 0.05 EUR|"}, {2, "Min Bet: 0.05 EUR|Max Bet: 0.30 EUR"}};
    for (const auto& it : cases) {
        SCOPED_TRACE(it.mode);
        TSmallScreen screen(false, {{"DENOMINATION_MODE", it.mode},
                                    {"VIRTUAL_CREDIT_COEFF_2", 5},
                                    {"STAKE_0_ENABLE", 1},
                                    {"STAKE_1_ENABLE", 1},
                                    {"STAKE1_MIN_BET_35_1", 5},
                                    {"STAKE1_CHIP_2_VALUE", 5}});
        TPanelBase::Currency = "EUR";
        const auto told = [&]() -> std::string {
            for (TMessageBox* box : screen.Shown<TMessageBox>())
                return box->GetCell(0, 2)->getCaption() + "|" + box->GetCell(0, 3)->getCaption();
            return "";
        };
        const auto played = [&] {
            return screen.Game.Client.GetVirtualCreditCoefficient() *
                   screen.Game.Bets.pCurrentStake->StakeValue;
        };
        screen.Pass(4000);
        screen.Press("btnDenomi");
        EXPECT_EQ(told(), it.told);
        EXPECT_EQ(played(), 5);
        screen.Save(BUILD_DIR "/small-told-" + std::to_string(it.mode) + ".png");
        screen.Touch(CHIP_KEYS[4].area);
        screen.Pass(4000);
        screen.Game.GiveCredits(0, 0);
        for (int game = 0; game < 2; ++game) {
            screen.GoToNextGame();
            screen.Frame();
            EXPECT_EQ(told(), "");
            EXPECT_EQ(played(), 1);
            EXPECT_EQ(screen.Game.Client.GetBettingChipValue(), 1);
        }
        screen.Game.GiveCredits(0, 1000);
        screen.Press("btnDenomi");
        screen.Pass(4000);
        screen.Game.Client.PayOUT(MCID_KEY_CASHABLE, 950, 0);
        screen.Pass(100);
        EXPECT_EQ(told(), "") << "he reads what he was paid";
        EXPECT_EQ(played(), 1);
    }
}

// The master counts presses, and would end another player's betting time.
TEST(SmallPanel, StartIsForWhoeverHasMoneyAlsoWhenAllOfItLiesOnTheTable) {
    for (const int credits : {0, 10}) {
        TSmallScreen screen(false);
        screen.Game.GiveCredits(0, credits);
        if (credits != 0) screen.Game.Client.AddBet(12, 3, credits);
        screen.Press("btnStart");
        const auto keys = screen.Shown<TStyleButton2>();
        const bool isOffered = std::any_of(keys.begin(), keys.end(), [](const TStyleButton2* key) {
            return key->isEnabled() && key->getEventId() == "btnStart";
        });
        EXPECT_EQ(isOffered, credits == 0) << "it is pressed once";
    }
}

// Whoever has it alone can't play on, and may choose again.
TEST(SmallPanel, TheSelectorOpensForARestThatAnotherChoiceCanPlay) {
    const struct {
        const char* name;
        int mode, rest;
        bool isOpen;
        int mayBetLess = 0;
    } cases[] = {
        {"nothing to choose", 0, 1, false},          {"a smaller denomination", 1, 4, true},
        {"less than any denomination", 1, 1, false}, {"a lower stake", 2, 4, true},
        {"less than any stake", 2, 1, false},        {"the last credits may be bet", 2, 4, false, 1},
        {"they are no whole ones", 1, 4, true, 1},
    };
    for (const auto& it : cases) {
        TSmallScreen screen(false, {{"DENOMINATION_MODE", it.mode},
                                    {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", 0},
                                    {"IGNORE_MINIMAL_BET_IF_NO_BALANCE", it.mayBetLess},
                                    {"VIRTUAL_CREDIT_COEFF_1", it.mode == 2 ? 1 : 2},
                                    {"VIRTUAL_CREDIT_COEFF_2", it.mode == 2 ? 1 : 5},
                                    {"STAKE_0_ENABLE", 1},
                                    {"STAKE0_MIN_BET_35_1", 2},
                                    {"STAKE_1_ENABLE", 1},
                                    {"STAKE1_MIN_BET_35_1", 5}});
        screen.CabinetKey(it.mode == 2 ? "btn4" : "btn2nd12");
        screen.Pass(4000);
        ASSERT_FALSE(screen.Panel->isPopUpVisible()) << it.name;
        screen.Game.GiveCredits(0, it.rest);
        for (int game = 0; game < 2; ++game) {
            screen.GoToNextGame();
            screen.Frame();
            EXPECT_EQ(screen.Panel->isPopUpVisible(), it.isOpen) << it.name;
            EXPECT_TRUE(screen.Shown<TMessageBox>().empty()) << it.name;
        }
    }
}

TEST(SmallPanel, WhoFeedsCoinsForAHighStakeIsAskedOnceInAGame) {
    TSmallScreen screen(false, {{"DENOMINATION_MODE", 2},
                                {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", 0},
                                {"STAKE_0_ENABLE", 1},
                                {"STAKE_1_ENABLE", 1},
                                {"STAKE1_MIN_BET_35_1", 500}});
    screen.CabinetKey("btn1");
    TGameClient& client = screen.Game.Client;
    for (const std::string last : {"nobody", "paid out", "walked off from cents"}) {
        if (last == "walked off from cents")
            platform::AdvanceClock(91000);
        else
            client.PayOUT(MCID_KEY_CASHABLE, client.GetPlayerBalance(), 0);
        for (const bool isFirst : {true, false, false}) {
            screen.Frame();
            client.PayIN(MCID_KEY_CASHABLE, 0.1, 1, nullptr, false);
            screen.Frame();
            EXPECT_EQ(screen.Panel->isPopUpVisible(), isFirst) << last;
            screen.CabinetKey("btn4");
        }
    }
}

TEST(SelectorKeys, KeepTheirRowWhereItFitsAndArePackedElse) {
    const auto lefts = [](const std::vector<int>& row, const TSelectorPlaces& places, int width) {
        std::vector<int> found;
        for (const TScreenArea& area : PlaceSelectKeys(row, places.stakeY, places, width).areas)
            found.push_back(area.x);
        return found;
    };
    EXPECT_THAT(lefts(StakePlaces(1, SELECTOR_KEYS), SELECTOR_KEYS, 499), ElementsAre(178));
    EXPECT_THAT(lefts(StakePlaces(3, SELECTOR_KEYS), SELECTOR_KEYS, 499), ElementsAre(11, 177, 343));
    const auto three = DenominationPlaces({{1, 2, 5}, true}, 499);
    EXPECT_THAT(lefts({three.begin(), three.end()}, SELECTOR_KEYS, 499), ElementsAre(39, 179, 319));
    EXPECT_EQ(lefts(StakePlaces(5), SELECTOR_1280, 1280), StakePlaces(5));
    EXPECT_THAT(lefts(StakePlaces(7), SELECTOR_1280, 1280), ElementsAre(344, 492, 640, 788, 418, 566, 714));
}

// The help pages and the keys' own signs say so.
TEST(SmallPanel, BettingKeysPlaceWhatTheyAreNamedAfter) {
    const struct {
        bool doubleZero;
        const char* key;
        int chips;
        int coveredNumber;
    } cases[] = {
        {false, "btnZerroGame", 4, 26}, {false, "btnBigSeries", 9, 22}, {false, "btnOrphans", 5, 1},
        {false, "btnSeries58", 6, 5},   {true, "btnBigSeries", 9, 37},  {true, "btnSeries58", 10, 0},
        {true, "btnOrphans", 4, 6},
    };
    for (const auto& it : cases) {
        TSmallScreen screen(it.doubleZero);
        screen.Press(it.key);
        EXPECT_EQ(screen.Game.Bets.Count(), it.chips) << it.key;
        EXPECT_TRUE(screen.Game.Bets.IsNumberCovered(it.coveredNumber)) << it.key;
    }
    TSmallScreen screen(true);
    screen.CabinetKey("btnOrphans1");
    screen.CabinetKey("btnUndo");
    EXPECT_EQ(screen.Game.Bets.Count(), 4);
}

TEST(SmallPanel, WideBetHoldsOnTheRacetrackOnly) {
    TSmallScreen screen(true);
    screen.Press("btnTrack");
    screen.Touch(WIDE_BET_KEYS[4].area);
    screen.TapBoard({510, 315});
    EXPECT_EQ(screen.Game.Bets.Count(), 7);
    screen.Press("btnTrack");
    screen.TapBoard(NUMBER_17);
    EXPECT_EQ(screen.Game.Bets.Count(), 8);
}

// The cabinet's key reports its press whatever the screen shows, also in the pass of a bet.
TEST(SmallPanel, PayKeyDoesWhatItsSettingsSay) {
    const struct {
        const char* name;
        int payout, select, bet;
        bool opensKeypad;
        int handPays, coefficient;
        int mode = 1;
    } cases[] = {
        {"confirmed", 0, 1, 0, true, 0, 1},
        {"confirmed, with a bet", 0, 1, 5, false, 0, 1},
        {"off", 1, 1, 0, false, 0, 1},
        {"at once", 2, 1, 0, false, 1, 1},
        {"at once, with a bet", 2, 1, 5, false, 0, 1},
        {"as the denomination key", 2, 2, 0, false, 0, 5},
        {"the same on a wheel without denominations", 2, 2, 0, false, 1, 1, 0},
        {"the same on a wheel with stakes", 2, 2, 0, false, 1, 1, 2},
        {"a setting in no list", 9, -3, 0, true, 0, 1},
    };
    for (const auto& it : cases) {
        TSmallScreen screen(false,
                            {{"DENOMINATION_MODE", it.mode},
                             {"PAYOUT_BUTTON_DISABLED", it.payout},
                             {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", it.select},
                             {"VIRTUAL_CREDIT_COEFF_2", 5}},
                            NewWindow<TPayoutPanel>);
        screen.Game.Watch("DoHandpay");
        if (it.bet) screen.Game.Client.AddBet(2, 1, it.bet);
        screen.CabinetKey("btnPay");
        EXPECT_EQ(screen.Keypad->isVisible(), it.opensKeypad) << it.name;
        EXPECT_EQ(screen.Game.Raised("DoHandpay"), it.handPays) << it.name;
        EXPECT_EQ(screen.Game.Client.GetVirtualCreditCoefficient(), it.coefficient) << it.name;
    }
}

// What they cover can't be touched, so they leave no part of a key that looks as if it could.
TEST(SmallPanel, StatisticsCoverWholeKeysAndLeaveTheTimeLeft) {
    EXPECT_TRUE(STATISTICS.Common(TIME_BAR).IsEmpty());
    EXPECT_TRUE(STATISTICS.Common(STATUS_LINE).IsEmpty());
    for (const bool doubleZero : {false, true})
        for (const TKeyPlace& key : Keys(doubleZero))
            EXPECT_TRUE(STATISTICS.Contains(key.area) || STATISTICS.Common(key.area).IsEmpty()) << key.id;
}

TEST(SmallPanel, StatisticsCoverTheDisplaysAndAnyKeyOnlyClosesThem) {
    TSmallScreen screen(false, {{"JACKPOT_AVAILABLE", 1}});
    const TScreenArea notice{NOTICE_LINE.x, NOTICE_LINE.y + 1, NOTICE_LINE.width, NOTICE_LINE.height - 1};
    const std::string noticeBefore = screen.Pixels(notice);
    screen.Touch(STATISTICS_KEY);
    EXPECT_TRUE(screen.Panel->isPopUpVisible());
    EXPECT_TRUE(screen.Pixels(notice) == noticeBefore);
    const std::string shown = screen.Pixels(STATISTICS);
    screen.Game.GiveCredits(0, 7);
    screen.Jackpot.IsJackpotGame = true;
    screen.Raise("SACalculateWinsExecute");
    EXPECT_TRUE(screen.Pixels(STATISTICS) == shown);
    screen.Press("btnOrphans");
    EXPECT_FALSE(screen.Panel->isPopUpVisible());
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
}

TEST(SmallPanel, AmountsFollowTheGameAndAreHiddenUnderALock) {
    TSmallScreen screen(false, {{"SHOW_MAIN_BALANCE_IN_CREDIT", 3}});
    screen.Game.Client.AddBet(12, 3, 10);
    screen.Raise("SACloseBetsEnter");
    screen.Game.Client.DenyBets();
    screen.Game.Client.SaveBets();
    screen.Game.Client.CalculateWins(17);
    screen.Frame();
    EXPECT_EQ(screen.TextIn(AMOUNTS), "CREDIT|1350|BET|10|WIN|360");
    screen.Game.Client.UnregisterClient(1);
    screen.Game.OpenBets(2);
    screen.Raise("SAOpenBetsEnter");
    screen.Pass(3100);
    EXPECT_EQ(screen.TextIn(AMOUNTS), "CREDIT|1350|BET|0|WIN|0");
    screen.Touch(BALANCE);
    EXPECT_THAT(screen.TextIn(AMOUNTS), testing::ContainsRegex("13.50\\|BET"));

    // The eraser goes with the end of the bets, also when no key works.
    screen.Touch(CHIP_KEYS[0].area);
    const std::string underMessage = screen.Pixels(MESSAGE_BOX);
    screen.Press("btnLock");
    screen.Pass(500);
    screen.Press("btnLock");
    screen.Pass(4100);  // until the message has gone
    EXPECT_TRUE(screen.Pixels(MESSAGE_BOX) == underMessage) << "the lock would hide its own reason";
    EXPECT_EQ(screen.TextIn(AMOUNTS), "");
    screen.Save(BUILD_DIR "/small-locked.png");
    screen.Raise("SACloseBetsEnter");
    EXPECT_EQ(screen.Game.Client.GetBettingChipValue(), 1);
    screen.Game.Client.UnlockClient();
    screen.Frame();
    EXPECT_NE(screen.TextIn(AMOUNTS), "");
}

TEST(SmallPanel, AWinThatIsOnNoNumberIsHeardToo) {
    constexpr TCell MIDDLE_COLUMN{25, 3};
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    TSmallScreen screen(false);
    ASSERT_EQ(brix2::pApp->OpenAudio(), 0);
    brix2::pApp->Muted = false;
    brix2::pApp->SetAudioPath(BUILD_DIR "/artwork-1024/AUDIO/");
    for (const auto& [number, isWon] : {std::pair{17, true}, {20, true}, {18, false}}) {
        screen.Game.Client.AddBet(MIDDLE_COLUMN.X, MIDDLE_COLUMN.Y, 10);
        Mix_HaltChannel(-1);
        screen.PlayUntilWin(number);
        EXPECT_EQ(Mix_Playing(-1), isWon) << number;
        screen.GoToNextGame();
    }
    brix2::pApp->CloseAudio();
}

TEST(SmallPanel, JackpotShowsWhatThisGamePlaysFor) {
    TSmallScreen screen(true, {{"JACKPOT_AVAILABLE", 1},
                               {"JACKPOT_QUESTIONMARK_WHEN_HIDEN", 1},
                               {"JACKPOT_POT_VALUE_DECIMAL_PLACES", 0},
                               {"SHOW_MAIN_BALANCE_IN_CREDIT", 1}});
    TPanelBase::Currency = "EUR";
    screen.Jackpot.MinBetCents = 25;
    const struct {
        bool isJackpotGame;
        int mode, lucky;
        const char* number;
    } cases[] = {{false, 1, 5, ""}, {true, 0, 5, ""}, {true, 1, -3, "|?"}, {true, 1, 37, "|00"}};
    for (const auto& it : cases) {
        screen.Jackpot.IsJackpotGame = it.isJackpotGame;
        screen.Jackpot.Mode = it.mode;
        screen.Jackpot.LuckyNumber = it.lucky;
        screen.Frame();
        EXPECT_EQ(screen.TextIn({JACKPOT.x, JACKPOT.y, JACKPOT.width, 65}),
                  std::string(it.mode == 0 ? "EUR 1234" : "EUR 1234|Min Bet jp = 25 credit") + it.number);
    }
    screen.Save(BUILD_DIR "/small-jackpot.png");
    screen.Jackpot.IsJackpotGame = false;
    for (const char* status : {"WIN", "ERROR connecting to jackpot server"}) {
        screen.Jackpot.Status = status;
        screen.Frame();
        EXPECT_EQ(screen.TextIn({JACKPOT.x, JACKPOT.y, JACKPOT.width, 65}), "") << "nobody can win it now";
    }
    const int64_t cents = 150075;
    screen.Raise("JackpotWon", reinterpret_cast<intptr_t>(&cents));
    screen.Pass(3100);
    screen.Save(BUILD_DIR "/small-jackpot-won.png");
    EXPECT_FALSE(screen.Panel->isReadyForNewGame());
    screen.CabinetKey("btnOrphans");
    EXPECT_EQ(screen.Game.Bets.Count(), 0);
}

TEST(SmallPanel, HistoryHasEveryGameOfTheWheelOnce) {
    TSmallScreen screen(false);
    const TStyleNumberBar& history = *screen.Shown<TStyleNumberBar>().at(0);
    const auto newest = [&](int count) {
        std::vector<int> numbers;
        while (count-- > 0) numbers.push_back(history.GetSlot(count).number);
        return numbers;
    };
    screen.Game.Database.WinNumbers = {11, 12};
    screen.Game.Database.NewestWinNumberGame = 2;
    screen.Panel->RefreshWinNumberHistory();
    screen.Raise("SACalculateWinsCreate", 11);
    EXPECT_EQ(newest(2), std::vector({11, 12})) << "game 1 is paid after a restart";

    screen.Game.Database.NumberOfGame = {{1, 11}, {2, 12}, {3, 13}, {5, 15}};  // game 4 was given up
    screen.Game.Client.UnregisterClient(1);
    screen.Game.OpenBets(6);
    screen.Raise("SAOpenBetsEnter");
    EXPECT_EQ(newest(4), std::vector({11, 12, 13, 15}));
    EXPECT_EQ(screen.Shown<TStyleImageList>().at(0)->index, 15);
    screen.Raise("SACalculateWinsCreate", 16);
    EXPECT_EQ(newest(3), std::vector({13, 15, 16}));
}

TEST(SmallPanel, ANewWheelHasEachHotAndColdNumberOnce) {
    TSmallScreen screen(false, {}, nullptr, {11, 12});
    screen.CabinetKey("btnStatistics");
    screen.Frame();
    const std::string first = screen.Pixels(STATISTICS);
    screen.Panel->ReloadHotCold();
    screen.Frame();
    EXPECT_TRUE(screen.Pixels(STATISTICS) == first);
}

TEST(SmallPanel, ShowsOnlyNumbersThatWereDrawn) {
    TSmallScreen screen(false);
    const TStyleImageList& lastWin = *screen.Shown<TStyleImageList>().at(0);
    const TStyleNumberBar& history = *screen.Shown<TStyleNumberBar>().at(0);
    EXPECT_EQ(lastWin.index, TStyleImageList::NONE);
    for (const int number : {26, -1, 38}) screen.Raise("SACalculateWinsCreate", number);
    EXPECT_EQ(history.GetSlot(0).number, 26);
    EXPECT_EQ(history.GetSlot(1).color, TNumberColor::None);
    screen.Raise("SAOpenBetsEnter");
    screen.Pass(3100);
    EXPECT_EQ(lastWin.index, 26);
    screen.Raise("SACloseBetsEnter");
    EXPECT_EQ(lastWin.index, TStyleImageList::NONE);
}

TEST(SmallPanel, StartsOnTheNewestStoredNumber) {
    TSmallScreen screen(false, {}, nullptr, {5, 0, 32});
    EXPECT_EQ(screen.Shown<TStyleImageList>().at(0)->index, 32);
}

TEST(SmallHelp, ItsKeysTurnThePagesAndATouchBelowThemClosesIt) {
    TSmallScreen screen(false);
    auto* help = static_cast<THelpSystem*>(ThisBuild().Help());
    ASSERT_EQ(help->Init(brix2::pApp, "Help1", brix2::LOAD_NOW), 0);
    screen.Raise("ShowHelp");
    const struct {
        TScreenPoint touch;
        int page;
    } steps[] = {{{1000, 50}, 0}, {{909, 82}, 1},  {{1023, 125}, 2}, {{908, 100}, 2}, {{1000, 128}, 2},
                 {{1000, 32}, 1}, {{1000, 15}, 3}, {{1000, 100}, 3}, {{300, 131}, -1}};
    for (const auto& step : steps) {
        SDL_Event event{};
        event.type = SDL_MOUSEBUTTONUP;
        event.button.x = static_cast<Uint16>(step.touch.x);
        event.button.y = static_cast<Uint16>(step.touch.y);
        EXPECT_EQ(help->Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event)), 1);
        EXPECT_EQ(help->CurrentPage(), step.page) << step.touch.x << ", " << step.touch.y;
    }
    help->Destroy();
}

TEST(SmallPanel, LightRunsUntilTheNumberAndStaysUntilTheNextBets) {
    TSmallScreen screen(true);
    const TStyleLights& lights = *screen.Shown<TStyleLights>().at(0);
    const auto running = [&] {
        std::vector<int> numbers;
        for (int number = 0; number < NUMBERS; ++number)
            if (lights.KindOf(lights.LightOf(number)) == TStyleLights::RUNNING) numbers.push_back(number);
        return numbers;
    };
    const std::string idle = screen.Pixels(LIGHTS);
    screen.Raise("SACloseBetsEnter");
    EXPECT_THAT(running(), ElementsAre(27));
    screen.Frame();
    EXPECT_THAT(running(), ElementsAre(10));
    screen.Raise("SACalculateWinsCreate", 27);
    EXPECT_THAT(running(), ElementsAre(25));
    screen.Pass(2000);
    EXPECT_THAT(running(), ElementsAre(27));
    screen.Raise("SAOpenBetsEnter");
    EXPECT_TRUE(screen.Pixels(LIGHTS) == idle);

    screen.Press("btnStart");  // through the lights
    EXPECT_FALSE(screen.Pixels(LIGHTS) == idle);
}

TEST(SmallPanel, AMissingPictureShiftsNoOther) {
    const auto lookAt = [](int number) {
        TSmallScreen screen(true);
        screen.Raise("SACalculateWinsCreate", number);
        return screen.Pixels({0, 0, 726, 284}) + screen.Pixels({760, 0, 264, 284});
    };
    const std::string whole = lookAt(6);
    namespace fs = std::filesystem;
    const std::string pictures = TSmallLayout::PICTURES, fewer = BUILD_DIR "/small-fewer-pictures/";
    fs::remove_all(fewer);
    fs::copy(pictures, fewer, fs::copy_options::recursive | fs::copy_options::create_hard_links);
    fs::remove(fewer + LastWinFile(5, true));
    fs::remove(fewer + LampFile(3, LAMP_COVERED));
    TSmallLayout::PICTURES = fewer;
    EXPECT_TRUE(lookAt(6) == whole);
    EXPECT_FALSE(lookAt(5) == whole);
    TSmallLayout::PICTURES = pictures;
    fs::remove_all(fewer);
}

}  // namespace
