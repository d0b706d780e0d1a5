#include "station/screen/player_keys.h"

#include <gtest/gtest.h>

#include "station/gui/drawing/utf8_text.h"
#include "station/screen/amount_text.h"
#include "station/screen/fitting_text.h"
#include "station/screen/jackpot_source.h"

namespace {

// A key can be pressed exactly when its press would do something.
TEST(PlayerKeys, FollowCreditsBetsAndSettings) {
    // play, bet, balance, locked, payable, views; denomination, may lock, pay-out key
    const TPlayerStatus idle{100, 0, 100, false, true, 3};
    const TPlayerStatus playing{90, 10, 100, false, true, 1};
    const TPlayerStatus allIn{0, 100, 100, false, true, 2};
    const TPlayerStatus broke{0, 0, 0, false, true, 3};
    const TPlayerStatus locked{100, 0, 100, true, true, 3};
    const TPlayerStatus unpayable{100, 0, 100, false, false, 3};
    const TPlayerKeySettings usual{true, true, PAYOUT_CONFIRMED};
    const struct {
        const char* name;
        TPlayerStatus status;
        TPlayerKeySettings settings;
        const char* enabled;  // Denomination, Repeat, Lock, Payout, toTable, tracK
    } cases[] = {
        {"credit and no bets", idle, usual, "DRLPTK"},
        {"bets that only the table shows", playing, usual, "RLT"},
        {"everything is on the racetrack", allIn, usual, "LK"},
        {"no credit", broke, usual, "DTK"},
        {"locked", locked, usual, "DRLTK"},
        {"nothing can be paid out", unpayable, usual, "DRLTK"},
        {"all keys switched off", idle, {false, false, PAYOUT_OFF}, "RTK"},
        {"paid without asking", idle, {true, true, PAYOUT_AT_ONCE}, "DRLPTK"},
    };
    for (const auto& it : cases) {
        const TEnabledKeys keys = EnabledKeys(it.status, it.settings);
        std::string enabled;
        if (keys.denomination) enabled += 'D';
        if (keys.repeat) enabled += 'R';
        if (keys.lock) enabled += 'L';
        if (keys.payout) enabled += 'P';
        if (keys.toTable) enabled += 'T';
        if (keys.toTrack) enabled += 'K';
        EXPECT_EQ(enabled, it.enabled) << it.name;
    }
}

// The eraser first takes the last chip, then offers to clear the table.
TEST(PlayerKeys, EraserOffersWhatTheNextPressDoes) {
    EXPECT_EQ(EraserAfter(0, 5), EEraser::ClearAll);
    EXPECT_EQ(EraserAfter(1, 0), EEraser::Clear);
    EXPECT_EQ(EraserAfter(-1, 5), EEraser::Denied);
    EXPECT_EQ(EraserAfter(-1, 0), EEraser::Clear);
}

TEST(JackpotArea, NeedsTheFewestCreditsOfItsMinimumBet) {
    const struct {
        double money, credit;
        int credits;
    } cases[] = {{0.10, 0.01, 10},  {0.10, 0.25, 1}, {0.30, 0.10, 3}, {0.31, 0.10, 4},
                 {0, 0.01, 1},      {0.10, 0, 0},  // a credit that is worth nothing never gets there
                 {1000000, 0.01, 0}};
    for (const auto& it : cases)
        EXPECT_EQ(FewestCreditsWorth(it.money, it.credit), it.credits) << it.money << " by " << it.credit;
}

// The lucky number is only shown to those who play for it.
TEST(JackpotArea, ShowsWhatTheStationPlaysFor) {
    const struct {
        const char* name;
        TJackpotFacts facts;
        bool takesPart, showsPot;
        const char* ball;
    } cases[] = {
        // jackpot game, enabled, lucky numbers, number, question mark, active
        {"lucky number", {true, true, true, 37, false}, true, true, "00"},
        {"not known yet", {true, true, true, -1, false}, true, true, ""},
        {"not known yet, with its sign", {true, true, true, -3, true}, true, true, "?"},
        {"random jackpot", {true, true, false, 5, true}, true, true, ""},
        {"a game without the jackpot", {false, true, true, 5, false}, false, true, ""},
        {"switched off for the station", {true, false, true, 5, false}, false, false, ""},
        {"away or won", {false, true, true, 5, true, false}, false, false, ""},
        {"won by this game", {true, true, true, 5, true, false}, true, true, "5"},
    };
    for (const auto& it : cases) {
        const TJackpotLook look = JackpotLook(it.facts);
        EXPECT_EQ(look.takesPart, it.takesPart) << it.name;
        EXPECT_EQ(look.showsPot, it.showsPot) << it.name;
        EXPECT_EQ(look.ball, it.ball) << it.name;
    }
}

TEST(AmountText, BalanceSettingSaysWhatIsShownInCredits) {
    const char* const expected[] = {"",  "c", "t",  "ct",
                                    "m", "c", "tm", "ctm"};  // credits, toggle, money on chips
    for (int setting = -1; setting <= 8; ++setting) {
        const TBalanceDisplay display = BalanceDisplay(setting);
        std::string look;
        if (display.startsInCredits) look += 'c';
        if (display.canToggle) look += 't';
        if (display.chipsFollow) look += 'm';
        EXPECT_EQ(look, expected[setting < 0 || setting > 7 ? 4 : setting]) << setting;
    }
}

TEST(FittingText, WritesAccentedLettersInCapitals) {
    EXPECT_EQ(InCapitals("Höchsteinsatz izplačilo à ž ź ÿ ß ÷ 5€"), "HÖCHSTEINSATZ IZPLAČILO À Ž Ź ÿ ß ÷ 5€");
}

TEST(FittingText, SplitsAtTheFirstBlankFromThere) {
    const struct {
        const char* text;
        size_t from;
        const char* first;
        const char* second;
    } cases[] = {{"Hot Numbers", 0, "Hot", "Numbers"},
                 {"Double Zero Game", 0, "Double", "Zero Game"},
                 {"Double Zero Game", 8, "Double Zero", "Game"},
                 {"Finali", 0, "Finali", ""},
                 {"Finali", 20, "Finali", ""}};
    for (const auto& it : cases) {
        const TTwoLines lines = SplitAtBlank(it.text, it.from);
        EXPECT_EQ(lines.first, it.first) << it.text;
        EXPECT_EQ(lines.second, it.second) << it.text;
    }
}

}  // namespace
