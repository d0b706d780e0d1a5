#include <SDL.h>
#include <gtest/gtest.h>

#include "station/game/bets/playboard.h"
#include "station/screen/board_graphics.h"
#include "tests/framework/test_application.h"
#include "tests/station/game/trial_game.h"

namespace {

// A place on the board, and where its chip was moved last.
struct TTrialSpot : THotSpotIF {
    TTrialSpot(int x, int y) : X(x), Y(y) {}
    int GetCellX() override { return X; }
    int GetCellY() override { return Y; }
    void setButtonsNormal() override {}
    void setButtonsHighlighted() override {}
    void MoveChip(int x, int) override { ChipX = x; }
    int X, Y;
    int ChipX = -1;
};

// Cell (x, y) lies at the screen point (10 x, 10 y).
class TTrialBoard : public TBoardGraphics {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int setBet(int, int, int) override { return 0; }
    int clrBet(int, int) override { return 0; }
    int clearChips() override { return 0; }
    int setCurrent(int x, int y) override {
        Cursor = {x, y};
        return 0;
    }
    void setButtonState(EBoardButtons, int) override {}
    void clearButtonsMarkedAll() override {}
    void setChipsTransparent(unsigned int) override {}
    void setChipsOpaque() override {}
    THotSpotIF* getHotSpotGuiXY(int x, int y) override { return getHotSpotXY(x / 10, y / 10); }
    THotSpotIF* getHotSpotXY(int x, int y) override { return x > 26 ? nullptr : &Spot(x, y); }
    int drawWon(int, int, int) override { return 0; }
    int drawLost(int, int, int) override { return 0; }
    void setShowValuesInCurrency(bool) override {}

    TTrialSpot& Spot(int x, int y) { return spots.try_emplace({x, y}, x, y).first->second; }
    TCell Cursor;

private:
    std::map<std::pair<int, int>, TTrialSpot> spots;
};

class Playboard : public testing::Test {
protected:
    explicit Playboard(bool doubleZero = false) : station({}, doubleZero) {
        station.Database.Parameters["TOUCH_BET_DELAY"] = 20;
        station.Database.Parameters["TOUCH_INITIAL_BET_DELAY"] = 60;
        station.Database.Parameters["TOUCH_BET_LIFTOFF_DELAY"] = 20;
        board.Init(brix2::pApp, "BoardGraphics1", nullptr);
        playboard.Init(brix2::pApp, "Playboard1", brix2::LOAD_NOW);
        station.GiveCredits(0, 100);
        station.OpenBets(1);
        station.Client.SetBettingChipValue(1);
    }
    int Send(SDL_Event& event) {
        return playboard.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event));
    }
    int Touch(Uint8 type, int x, int y) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION) {
            event.motion.state = SDL_BUTTON_LMASK;
            event.motion.x = 10 * x;
            event.motion.y = 10 * y;
        } else {
            event.button.x = 10 * x;
            event.button.y = 10 * y;
        }
        return Send(event);
    }
    int Key(long x, long y, int code = 0x20001) {
        SDL_Event event{};
        event.type = SDL_USEREVENT;
        event.user.code = code;
        event.user.data1 = reinterpret_cast<void*>(x);
        event.user.data2 = reinterpret_cast<void*>(y);
        return Send(event);
    }
    int Bet(int x, int y) { return station.Client.GetBet(x, y); }

    StoppedClock clock;
    TrialGame station;
    TTrialBoard board;
    TPlayboard playboard;
};

TEST_F(Playboard, ATapBetsOnReleaseAndAPaintedTouchAtOnce) {
    EXPECT_EQ(Touch(SDL_MOUSEBUTTONDOWN, 12, 3), 1);
    EXPECT_EQ(Bet(12, 3), 0);
    Touch(SDL_MOUSEBUTTONUP, 12, 3);
    EXPECT_EQ(Bet(12, 3), 1);
    playboard.SetBetModePaint();
    Touch(SDL_MOUSEBUTTONDOWN, 12, 3);
    EXPECT_EQ(Bet(12, 3), 2);
    Touch(SDL_MOUSEBUTTONUP, 12, 3);
    EXPECT_EQ(Bet(12, 3), 2);
    EXPECT_EQ(Touch(SDL_MOUSEBUTTONDOWN, 30, 3), 0) << "outside the board";
}

TEST_F(Playboard, AHeldFingerGoesOnBetting) {
    playboard.SetBetModePaint();
    Touch(SDL_MOUSEBUTTONDOWN, 12, 3);
    Touch(SDL_MOUSEMOTION, 12, 3);
    EXPECT_EQ(Bet(12, 3), 1) << "too early";
    platform::AdvanceClock(70);
    Touch(SDL_MOUSEMOTION, 12, 3);
    Touch(SDL_MOUSEMOTION, 12, 3);
    EXPECT_EQ(Bet(12, 3), 2) << "one bet, then a pause";
    platform::AdvanceClock(30);
    Touch(SDL_MOUSEMOTION, 12, 3);
    EXPECT_EQ(Bet(12, 3), 3);

    station.Client.DenyBets();
    Touch(SDL_MOUSEMOTION, 12, 3);
    station.Client.AllowBets();
    platform::AdvanceClock(1000);
    Touch(SDL_MOUSEMOTION, 12, 3);
    EXPECT_EQ(Bet(12, 3), 3) << "a hand that rests on the table when the next bets open";
}

TEST_F(Playboard, ABetThatCanGrowNoMoreIsStillTheLastOne) {
    playboard.SetBetModePaint();
    station.Client.AddBet(14, 3, 5);
    station.Client.SetBettingChipValue(CHIP_MAX_BET);
    for (int tap = 0; tap < 2; ++tap) {
        Touch(SDL_MOUSEBUTTONDOWN, 12, 3);
        Touch(SDL_MOUSEBUTTONUP, 12, 3);
    }
    EXPECT_GT(Bet(12, 3), 1);
    station.Client.ButtonClear(true);
    EXPECT_EQ(Bet(12, 3), 0);
    EXPECT_EQ(Bet(14, 3), 5) << "all bets went";
}

TEST_F(Playboard, AHeldChipMovesAndStaysWhenLetGoOutside) {
    station.Client.AddBet(12, 3, 5);
    for (int target : {30, 14}) {
        Touch(SDL_MOUSEBUTTONDOWN, 12, 3);
        platform::AdvanceClock(30);
        Touch(SDL_MOUSEMOTION, 12, 3);
        Touch(SDL_MOUSEMOTION, 13, 3);
        EXPECT_EQ(board.Spot(12, 3).ChipX, 130);
        Touch(SDL_MOUSEBUTTONUP, target, 3);
        EXPECT_EQ(board.Spot(12, 3).ChipX, -1);
        EXPECT_EQ(Bet(12, 3), target == 30 ? 5 : 0);
    }
    EXPECT_EQ(Bet(14, 3), 5);
}

// The keys go on meaning the last bet.
TEST_F(Playboard, TheCursorGoesWithTheFingerAndBackWhenNothingWasBet) {
    const struct {
        const char* what;
        std::function<void()> lift;
        TCell last;
    } cases[] = {
        {"bet", [&] { Touch(SDL_MOUSEBUTTONUP, 14, 3); }, {14, 3}},
        {"left the board", [&] { Touch(SDL_MOUSEBUTTONUP, 30, 3); }, {12, 3}},
        {"left it under a lock",
         [&] {
             station.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR);
             Touch(SDL_MOUSEBUTTONUP, 30, 3);
             station.Client.UnlockClient();
         },
         {12, 3}},
    };
    for (const auto& it : cases) {
        station.Client.ClrBets();
        for (const Uint8 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP, SDL_MOUSEBUTTONDOWN})
            Touch(type, 12, 3);
        for (const int x : {13, 14}) {
            Touch(SDL_MOUSEMOTION, x, 3);
            Touch(SDL_MOUSEMOTION, 30, 3);  // between two places
            EXPECT_EQ(board.Cursor, (TCell{x, 3})) << it.what;
            EXPECT_EQ(station.Client.GetCurrentBetX(), 12) << it.what;
        }
        it.lift();
        EXPECT_EQ(board.Cursor, it.last) << it.what;
        EXPECT_EQ(station.Client.GetCurrentBetX(), it.last.X) << it.what;
    }
}

// Whatever the finger does before it is lifted, and though the chip is back by then.
TEST_F(Playboard, ATouchThatCameDownWithTheEraserOnlyTakesChips) {
    const auto wipe = [&](Uint8 type) {
        Touch(SDL_MOUSEBUTTONDOWN, 2, 3);
        for (int x = 2; x <= 24; ++x) {
            platform::AdvanceClock(100);
            Touch(type, x, 3);
            Touch(type, x, 3);
        }
    };
    for (const int mode : {TPlayboard::BET_MODE_DRAG, TPlayboard::BET_MODE_PAINT}) {
        mode == TPlayboard::BET_MODE_PAINT ? playboard.SetBetModePaint() : playboard.SetBetModeDrag();
        for (const bool hasBets : {false, true}) {
            // A touch screen repeats its press, a mouse tells its way.
            for (const Uint8 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEMOTION}) {
                SCOPED_TRACE(testing::Message() << mode << hasBets << int{type});
                station.Client.ClrBets();
                if (hasBets)
                    for (const auto& [x, y] : {std::pair{12, 3}, {22, 3}, {5, 5}})
                        station.Client.AddBet(x, y, 5);
                station.Client.SetBettingChipValue(CHIP_ERASER);
                wipe(type);
                EXPECT_EQ(station.Client.GetClientBetCredit(), hasBets ? 5 : 0);
                Touch(SDL_MOUSEBUTTONUP, 24, 3);
                EXPECT_EQ(station.Client.GetClientBetCredit(), hasBets ? 5 : 0);
                EXPECT_EQ(station.Client.GetBettingChipValue(), hasBets ? CHIP_ERASER : 1);
            }
        }
    }
}

TEST_F(Playboard, FourTapsOfTheEraserOnNothingBringTheChipBack) {
    for (const bool areLiftsLost : {false, true}) {
        station.Client.ClrBets();
        station.Client.AddBet(5, 5, 5);
        station.Client.SetBettingChipValue(CHIP_ERASER);
        for (int tap = 1; tap <= 5; ++tap) {
            EXPECT_EQ(station.Client.GetBettingChipValue(), tap == 5 ? 1 : CHIP_ERASER) << tap;
            platform::AdvanceClock(400);
            Touch(SDL_MOUSEBUTTONDOWN, 12, 3);
            if (!areLiftsLost || tap == 5) Touch(SDL_MOUSEBUTTONUP, 12, 3);
        }
        EXPECT_EQ(Bet(12, 3), 1);
    }
}

TEST_F(Playboard, KeysStandForCells) {
    EXPECT_EQ(Key(5, 3), 0) << "others may want the key too";
    EXPECT_EQ(Bet(5, 3), 1);
    for (auto [x, y] : {std::pair{26L, 3L}, {5L, 9L}, {-1L, 3L}, {5L, -1L}}) Key(x, y);
    EXPECT_EQ(station.Client.GetClientBetCredit(), 1);

    station.Client.ClrBets();
    station.Client.SetBettingChipValue(CHIP_ERASER);
    Key(5, 3);
    EXPECT_EQ(Bet(5, 3), 0) << "it only picks a chip";
}

TEST_F(Playboard, AHeldKeyGoesOnBettingUntilBetsClose) {
    constexpr int RELEASED = 0x20002, HELD = 0x20005;
    Key(12, 3);
    Key(12, 3, HELD);
    EXPECT_EQ(Bet(12, 3), 2);
    station.Client.DenyBets();
    Key(12, 3, HELD);
    station.Client.AllowBets();
    Key(12, 3, HELD);
    EXPECT_EQ(Bet(12, 3), 2) << "an elbow that rests on it when the next bets open";
    Key(14, 3);
    Key(14, 3, RELEASED);
    Key(14, 3, HELD);
    EXPECT_EQ(Bet(14, 3), 1) << "its second press was meant for a window";

    station.Client.ClrBet(12, 3);
    station.Client.SetBettingChipValue(CHIP_ERASER);
    Key(14, 3);
    for (int repeat = 0; repeat < 2; ++repeat) Key(14, 3, HELD);
    EXPECT_EQ(Bet(14, 3), 0) << "it has cleared the last bet, and the chip is back";
}

class PlayboardOfDoubleZero : public Playboard {
protected:
    PlayboardOfDoubleZero() : Playboard(true) {}
};

TEST_F(PlayboardOfDoubleZero, TheKeyOfTheZeroBetsOnTheZero) {
    Key(0, 3);
    EXPECT_EQ(Bet(0, 5), 1);
    EXPECT_EQ(station.Client.GetClientBetCredit(), 1);
}

TEST_F(Playboard, TheRacetracksAreasBetWholeGames) {
    const struct {
        int X;
        int Chips;
    } cases[] = {{12, 9}, {13, 5},  {14, 6}, {15, 4}, {19, 7}, {20, 17},
                 {21, 8}, {22, 12}, {24, 9}, {25, 5}, {26, 6}};
    for (const auto& test : cases) {
        station.Client.ClrBets();
        station.Client.SetBettingChipValue(CHIP_ERASER);
        Touch(SDL_MOUSEBUTTONDOWN, test.X, 10);
        Touch(SDL_MOUSEBUTTONUP, test.X, 10);
        EXPECT_EQ(station.Client.GetClientBetCredit(), test.Chips) << test.X;
    }
}

}  // namespace
