#include <gtest/gtest.h>

#include "station/game/bets/bet_cells.h"
#include "station/screen/outside_bets.h"
#include "station/screen/player_screen_places.h"
#include "tests/framework/test_application.h"
#include "tests/station/screen/trial_board.h"

namespace {

using Views = std::vector<bool>;

const Views BOTH_VIEWS = {false, true};
// The installation's setting under which a view may not hide bets
const std::map<std::string, int64_t> STRICT = {{"ALLOW_ALLWAYS_BOARD_TRACK_TOGGLE", 0}};
constexpr int TO_TRACK = 1;
constexpr int TO_TABLE = 2;
constexpr int TO_OTHER = 3;

// Bets by the places that the player touches.
struct TPoint {
    int x;
    int y;
};
constexpr TPoint NUMBER_17{595, 580};
constexpr TPoint SPLIT_8_11{370, 580};
constexpr TPoint TRACK_9{780, 480};
constexpr TPoint TRACK_9_AND_26{755, 530};

bool ShowsTrack(TTrialBoard& board) {
    return board.Board->getHotSpotGuiXY(1226, 490) == nullptr;  // a column of the table
}

const std::string& Caption(TTrialBoard& board, bool track, int number) {
    return board.Board->View(track).Buttons[number]->Caption();
}

TEST(Board, FindsTheCellUnderTheFinger) {
    TTrialBoard board;
    const struct {
        bool track;
        int x, y;
        int cellX, cellY;  // -1: none
    } cases[] = {
        {false, 46, 579, 0, 3},       // 0 and 00
        {false, 82, 460, 0, 1},       // 00, beside a bet on all zeros and the first street
        {false, 82, 630, 0, 5},       // 0, beside 0-1-2
        {false, 1279, 1024, -1, -1},  // the last row belongs to the board, but to no cell
        {false, 640, 347, -1, -1},    // above the board
        {true, 640, 470, 0, 5},       // 0
        {true, 660, 525, 0, 9},       // 0 and 28
        {true, 640, 520, -1, -1},     // between them
    };
    for (const auto& c : cases) {
        board.Raise("ToggleTrackMode", c.track ? TO_TRACK : TO_TABLE);
        THotSpotIF* spot = board.Board->getHotSpotGuiXY(c.x, c.y);
        EXPECT_EQ(spot ? spot->GetCellX() : -1, c.cellX) << c.x << "," << c.y;
        EXPECT_EQ(spot ? spot->GetCellY() : -1, c.cellY) << c.x << "," << c.y;
    }
}

// Also when the finger was lifted elsewhere under a lock.
TEST(Board, TheCursorStandsWhereAChipsKeyBets) {
    TTrialBoard board;
    board.Tap(NUMBER_17.x, NUMBER_17.y);
    const auto look = [&] {
        board.Frame();
        std::vector<int> pixels;
        for (int x = -25; x < 25; ++x) pixels.push_back(board.Pixel(NUMBER_17.x + x, NUMBER_17.y + x));
        return pixels;
    };
    const std::vector<int> withCursor = look();  // which moves
    board.Finger(SDL_MOUSEBUTTONDOWN, SPLIT_8_11.x, SPLIT_8_11.y);
    const std::vector<int> withoutCursor = look();
    EXPECT_NE(withoutCursor, withCursor);
    board.Game.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR);
    board.Finger(SDL_MOUSEBUTTONUP, 0, 0);
    board.Game.Client.UnlockClient();
    EXPECT_NE(look(), withoutCursor);
}

// The fields that are lit after the game are those that paid.
TEST(Board, LightsTheWinningFields) {
    TTrialBoard board;
    for (const TOutsideBet& bet : OUTSIDE_BETS) board.Game.Client.AddBet(bet.x, bet.y);
    for (int number = 0; number < NUMBERS; ++number) {
        board.Raise("SAGameInitExit");
        board.Win(number);
        for (const bool track : BOTH_VIEWS)
            for (int other = 0; other < NUMBERS; ++other)
                EXPECT_EQ(board.Board->View(track).Buttons[other]->IsWon(), other == number) << number;
        for (const TOutsideBet& bet : OUTSIDE_BETS)
            EXPECT_EQ(board.Board->View(false).Buttons[bet.button]->IsWon(),
                      board.Game.Bets.getWin(bet.x, bet.y) > 0)
                << "number " << number << ", field " << bet.button;
    }
}

// A view is only left for one that can show all chips.
TEST(Board, ChangesTheViewWhenTheBetsAllowIt) {
    const struct {
        const char* what;
        bool startsOnTrack;
        std::vector<TPoint> bets;
        int mode;
        bool endsOnTrack;
    } cases[] = {
        {"the player asks for it", false, {NUMBER_17}, TO_OTHER, true},
        {"the racetrack has no place for a split", false, {SPLIT_8_11}, TO_TRACK, false},
        {"the table has no place for neighbours", true, {TRACK_9_AND_26}, TO_OTHER, true},
        {"numbers fit where they are", true, {TRACK_9}, 0, true},
        {"the screen saver wants the table", true, {TRACK_9}, TO_TABLE, false},
    };
    for (const auto& c : cases) {
        TTrialBoard board(STRICT);
        board.Raise("ToggleTrackMode", c.startsOnTrack ? TO_TRACK : TO_TABLE);
        for (const TPoint& bet : c.bets) board.Tap(bet.x, bet.y);
        board.Game.RunActions();
        board.Game.Watch("OnTableTrackToggle");
        board.Raise("ToggleTrackMode", c.mode);
        EXPECT_EQ(ShowsTrack(board), c.endsOnTrack) << c.what;
        EXPECT_EQ(board.Game.Raised("OnTableTrackToggle"), c.startsOnTrack != c.endsOnTrack) << c.what;
    }

    TTrialBoard board(STRICT);
    board.Game.Watch("OnTableTrackToggle");
    board.Game.Client.AddBet(1, 9);  // by a racetrack game
    board.Raise("ToggleTrackMode");
    EXPECT_TRUE(ShowsTrack(board)) << "the bets only fit there";
    EXPECT_EQ(board.Game.DataOf("OnTableTrackToggle"), 2);
}

// A view tells the wins of bets that it has no place for.
TEST(Board, WritesWhatCanBeWon) {
    TTrialBoard board;
    board.Tap(NUMBER_17.x, NUMBER_17.y);
    board.Tap(SPLIT_8_11.x, SPLIT_8_11.y);
    EXPECT_EQ(Caption(board, false, 8), "");
    EXPECT_EQ(Caption(board, true, 8), "90");
    EXPECT_EQ(Caption(board, true, 17), "") << "its chip is there";

    board.Raise("TogglePossibleWinsOnNumbers", 5000);
    EXPECT_EQ(Caption(board, false, 17), "180");
    EXPECT_EQ(Caption(board, false, 8), "90");
    EXPECT_EQ(Caption(board, false, 9), "");
    board.Tap(NUMBER_17.x, NUMBER_17.y);
    EXPECT_EQ(Caption(board, false, 8), "") << "a new bet makes them out of date";
    board.Raise("TogglePossibleWinsOnNumbers", 5000);
    board.Pass(5100);
    EXPECT_EQ(Caption(board, false, 8), "");

    board.Raise("TogglePossibleWinsOnNumbers", 5000);
    board.Win(17);
    EXPECT_EQ(Caption(board, false, 17), "360");
    EXPECT_EQ(Caption(board, false, 8), "");
    board.Pass(6000);
    board.Raise("TogglePossibleWinsOnNumbers", 5000);
    board.Raise("ToggleTrackMode", TO_TRACK);
    board.Board->setShowValuesInCurrency(false);
    for (const bool track : BOTH_VIEWS) {
        EXPECT_EQ(Caption(board, track, 17), "360") << "the win stays until the next game";
        EXPECT_EQ(Caption(board, track, 8), "") << "it has lost";
    }
    board.Raise("SAPrepareClientEnter");
    EXPECT_EQ(Caption(board, false, 17), "");
}

TEST(Board, WritesMoneyWithItsCurrencyWhileThereIsRoom) {
    const struct {
        int chip;  // a credit is 0.01
        const char* onChip;
        const char* win;
    } cases[] = {{5, "0.05", "1.80 EUR"}, {3000, "30.00", "1080.00EUR"}, {30000, "300.00", "10800.00"}};
    for (const auto& c : cases) {
        TTrialBoard board;
        board.Game.Bets.LimitsEnabled = false;
        board.Game.Client.AddBet(12, 3, c.chip);
        board.Board->setShowValuesInCurrency(true);
        board.Raise("TogglePossibleWinsOnNumbers", 5000);
        EXPECT_EQ(board.Board->View(false).Spots[12][3]->GetText(), c.onChip);
        EXPECT_EQ(board.Board->View(true).Spots[12][3]->GetText(), c.onChip);
        EXPECT_EQ(Caption(board, false, 17), c.win);
    }
}

TEST(Board, ALargeAmountOnAChipLosesItsDecimalsRatherThanItsFirstDigit) {
    TTrialBoard board;
    const auto look = [&](const char* amount) {
        board.Board->View(false).Spots[12][3]->drawNormal(5, amount);
        board.Frame();
        std::vector<int> pixels;
        for (int x = -20; x <= 20; ++x)
            for (int y = -20; y <= 20; ++y) pixels.push_back(board.Pixel(NUMBER_17.x + x, NUMBER_17.y + y));
        return pixels;
    };
    EXPECT_EQ(look("200.000,00"), look("200.000"));
    EXPECT_NE(look("200.000,50"), look("200.000"));
    EXPECT_NE(look("100,00"), look("100"));
}

// On its plate, and with a gap to the plate beside it.
TEST(Board, AmountsStayApart) {
    constexpr int PLATE_WIDTH = 66;
    TTrialBoard board;
    board.Game.Client.DenyBets();
    for (const bool track : {false, true}) {
        board.Raise("ToggleTrackMode", track ? TO_TRACK : TO_TABLE);
        board.Frame();
        for (const char* amount : {"1.80 EUR", "999.99 EUR", "9999.99EUR", "21474836.47"}) {
            std::vector<TScreenArea> plates;
            for (int number = 0; number < NUMBERS; ++number) {
                SCOPED_TRACE(testing::Message()
                             << amount << " on " << number << (track ? ", racetrack" : ""));
                TBoardButton& button = *board.Board->View(track).Buttons[number];
                button.SetButtonCaption(amount);
                TScreenArea plate;
                for (const SDL_Rect& painted : board.Frame()) {
                    const TScreenArea area{painted.x, painted.y, painted.w, painted.h};
                    plate = plate.IsEmpty() ? area : plate.Around(area);
                }
                button.SetButtonCaption("");
                board.Frame();
                EXPECT_GT(plate.width, 30);
                EXPECT_LE(plate.width, PLATE_WIDTH);
                const TScreenArea withGap{plate.x - 4, plate.y, plate.width + 8, plate.height};
                for (const TScreenArea& other : plates) EXPECT_TRUE(withGap.Common(other).IsEmpty());
                plates.push_back(plate);
            }
        }
    }
}

TEST(Board, ShowsTheWinWhereTheCasinoWantsIt) {
    for (int setting = 0; setting <= 3; ++setting) {
        TTrialBoard board({{"SHOW_WIN_VALUES_AT_WIN", setting}});
        board.Tap(NUMBER_17.x, NUMBER_17.y);
        board.Win(17);
        EXPECT_EQ(board.Board->View(false).Spots[12][3]->GetText(), setting & 1 ? "180" : "5") << setting;
        EXPECT_EQ(Caption(board, false, 17), setting & 2 ? "180" : "") << setting;
    }
}

// The next game waits for the fade: it must end, whatever the player does.
TEST(Board, LostChipsFadeAndWonOnesStay) {
    TTrialBoard board;
    const int felt = board.Pixel(SPLIT_8_11.x, SPLIT_8_11.y + 14);
    board.Tap(SPLIT_8_11.x, SPLIT_8_11.y);
    board.Tap(NUMBER_17.x, NUMBER_17.y);
    board.Win(17);
    board.Pass(1000);
    board.Raise("ToggleChipsTransparent", 5000);
    board.Pass(6000);
    EXPECT_EQ(board.Board->ChipsAlpha, 0);
    EXPECT_EQ(board.Pixel(SPLIT_8_11.x, SPLIT_8_11.y + 14), felt);
    const int won = board.Pixel(NUMBER_17.x, NUMBER_17.y + 14);

    board.Board->DrawOpaqueOnce = true;  // for the picture of the game
    board.Frame();
    EXPECT_NE(board.Pixel(SPLIT_8_11.x, SPLIT_8_11.y + 14), felt);
    EXPECT_EQ(board.Pixel(NUMBER_17.x, NUMBER_17.y + 14), won);
    board.Frame();
    EXPECT_EQ(board.Pixel(SPLIT_8_11.x, SPLIT_8_11.y + 14), felt);

    board.Win(17);
    board.Frame();
    board.Raise("SAPrepareClientEnter");
    board.Pass(1000);
    EXPECT_EQ(board.Board->ChipsAlpha, 255) << "a new game ends the fade";
}

// A player and an attendant may argue about it.
TEST(Board, ThePictureOfAGameMarksTheLostBetsThatHaveNoChipInTheView) {
    TTrialBoard board;
    const TCell neighbours{1, 9};  // on the wheel
    board.Game.Client.AddBet(neighbours.X, neighbours.Y);
    board.Win(17);
    board.Pass(1000);
    ASSERT_FALSE(ShowsTrack(board));
    const auto paintedNumbers = [&] {
        TNumberSet numbers = 0;
        for (const SDL_Rect& painted : board.Frame())
            for (const TBoardButtonPlace& place : TABLE_BUTTON_PLACES)
                if (!place.area.Common({painted.x, painted.y, painted.w, painted.h}).IsEmpty())
                    numbers |= TNumberSet{1} << place.button;
        return numbers;
    };
    EXPECT_EQ(paintedNumbers(), 0U);
    board.Board->DrawOpaqueOnce = true;
    EXPECT_EQ(paintedNumbers(), BetCells(true).Numbers(neighbours.X, neighbours.Y));
    EXPECT_NE(paintedNumbers(), 0U) << "the player sees the result alone";
    EXPECT_EQ(paintedNumbers(), 0U);
}

TEST(Board, ShowsTheClothAroundAChipOnEveryScreen) {
    for (const int depth : {32, 16}) {
        TTrialVideo::Depth = depth;
        TTrialBoard board;
        const auto corner = [&] { return board.Frame(), board.Pixel(NUMBER_17.x - 19, NUMBER_17.y - 19); };
        const int felt = corner();
        board.Game.Client.AddBet(12, 3);
        EXPECT_EQ(corner(), felt) << depth << " bits";
        EXPECT_NE(board.Pixel(NUMBER_17.x, NUMBER_17.y + 14), felt) << depth << " bits";
    }
}

TEST(Board, LetsThePlayerLookThroughTheChips) {
    TTrialBoard board;
    const auto pixel = [&] { return board.Frame(), board.Pixel(NUMBER_17.x, NUMBER_17.y + 14); };
    const int felt = pixel();
    board.Tap(NUMBER_17.x, NUMBER_17.y);
    const int chip = pixel();
    board.Raise("ToggleChipsTransparent", 5000);
    const int between = pixel();
    EXPECT_NE(between, felt);
    EXPECT_NE(between, chip);
    board.Pass(5100);
    EXPECT_EQ(pixel(), chip);
}

// A station with nothing new to show draws nothing, and a new chip costs no more than its place.
TEST(Board, MarksNoNumbersForABetThatIsNoLongerPlaced) {
    TTrialBoard board;
    const TBoardButton& number = *board.Board->View(false).Buttons[17];
    board.Game.Client.MaxBet();  // asks for a number
    ASSERT_TRUE(number.IsHigh() && !number.IsWon());
    board.Game.OpenBets(1);  // again, after an error
    EXPECT_FALSE(number.IsHigh());
}

TEST(Board, PaintsOnlyWhatChanged) {
    TTrialBoard board;
    board.Frame();
    EXPECT_TRUE(board.Frame().empty());
    board.Game.Client.AddBet(12, 3);
    const std::vector<SDL_Rect> painted = board.Frame();
    ASSERT_EQ(painted.size(), 1u);
    EXPECT_TRUE(painted[0].x < NUMBER_17.x && NUMBER_17.x < painted[0].x + painted[0].w);
    EXPECT_LE(painted[0].w * painted[0].h, 50 * 50);
    EXPECT_TRUE(board.Frame().empty());
}

TEST(Board, IsNotThereWithoutItsGame) {
    TestApplication application;
    auto* board = new TBoardGraphicsZERK2;
    EXPECT_NE(board->Init(&application, "BoardGraphics1", brix2::LOAD_NOW), 0);
    EXPECT_EQ(application.GetModuleByName("BoardGraphics1"), nullptr);
    board->Destroy();
}

}  // namespace
