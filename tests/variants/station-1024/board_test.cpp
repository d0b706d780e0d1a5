#include <gtest/gtest.h>

#include "station/gui/board/hot_spot.h"
#include "tests/variants/station-1024/small_screen.h"

using namespace screen1024;

namespace {

constexpr int TO_TRACK = 1;

TScreenPoint MiddleOf(const TScreenPolygon& shape) {
    TScreenPoint sum;
    for (const TScreenPoint& corner : shape) sum = {sum.x + corner.x, sum.y + corner.y};
    const int count = static_cast<int>(shape.size());
    return {sum.x / count, sum.y / count};
}

// A place as a player aims at it: found from the painted fields, not from the places of the touches.
struct TAim {
    TScreenPoint point;
    TNumberSet numbers;
};

constexpr TNumberSet Number(int number) {
    return TNumberSet{1} << number;
}

TNumberSet NumbersWhere(bool (*isOne)(int number)) {
    TNumberSet numbers = 0;
    for (int number = 1; number <= 36; ++number) numbers |= isOne(number) ? Number(number) : 0;
    return numbers;
}

std::vector<TAim> AimsAtTable(bool doubleZero) {
    const TNumberSet zeros = Number(0) | (doubleZero ? Number(37) : 0);
    std::vector<TAim> aims{{{45, 415}, zeros}};
    if (doubleZero) aims.insert(aims.end(), {{{45, 340}, Number(37)}, {{45, 490}, Number(0)}});
    // The middles of the numbers and of the lines, by halves of a field.
    for (int across = 0; across < 24; ++across) {
        for (int down = 0; down <= 6; ++down) {
            TNumberSet numbers = 0;
            for (int number = 1; number <= 36; ++number) {
                const int column = 2 * ((number - 1) / 3) + 1, row = 5 - 2 * ((number - 1) % 3);
                if (std::abs(column - across) <= 1 && (std::abs(row - down) <= 1 || down % 6 == 0))
                    numbers |= Number(number);
            }
            if (across == 0) numbers |= !doubleZero || down % 3 == 0 ? zeros : Number(down < 3 ? 37 : 0);
            aims.push_back({{85 + across * 71 / 2, 298 + down * 39}, numbers});
            if (down == 6) aims.push_back({{85 + across * 71 / 2, 298 + down * 39 + 8}, numbers});
        }
    }
    aims.insert(aims.end(),
                {
                    {{226, 567}, NumbersWhere([](int n) { return n <= 12; })},
                    {{510, 567}, NumbersWhere([](int n) { return n > 12 && n <= 24; })},
                    {{795, 567}, NumbersWhere([](int n) { return n > 24; })},
                    {{155, 635}, NumbersWhere([](int n) { return n <= 18; })},
                    {{298, 635}, NumbersWhere([](int n) { return n % 2 == 0; })},
                    {{440, 635}, NumbersWhere([](int n) { return NumberColor(n) == TNumberColor::Red; })},
                    {{582, 635}, NumbersWhere([](int n) { return NumberColor(n) == TNumberColor::Black; })},
                    {{724, 635}, NumbersWhere([](int n) { return n % 2 == 1; })},
                    {{866, 635}, NumbersWhere([](int n) { return n > 18; })},
                    {{970, 336}, NumbersWhere([](int n) { return n % 3 == 0; })},
                    {{970, 415}, NumbersWhere([](int n) { return n % 3 == 2; })},
                    {{970, 493}, NumbersWhere([](int n) { return n % 3 == 1; })},
                });
    return aims;
}

std::vector<TAim> AimsAtTrack(bool doubleZero) {
    const TPlaces<TPocketPlace>& pockets = Racetrack(doubleZero).pockets;
    std::vector<TAim> aims;
    for (size_t i = 0; i < pockets.size(); ++i) {
        aims.push_back({MiddleOf(pockets[i].shape), Number(pockets[i].number)});
        aims.push_back({MiddleOf(pockets[i].split.touch),
                        Number(pockets[i].number) | Number(pockets[(i + 1) % pockets.size()].number)});
    }
    return aims;
}

// Where a number shows that it is touched.
std::map<int, TScreenArea> Fields(bool doubleZero, bool isTrack) {
    std::map<int, TScreenArea> fields;
    for (const TBoardButtonPlace& place : TableButtons(doubleZero))
        if (place.button < NUMBERS) fields[place.button] = {place.area.x + 20, place.area.y + 8, 12, 3};
    for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets)
        if (isTrack)
            fields[pocket.number] = {MiddleOf(pocket.shape).x - 8, MiddleOf(pocket.shape).y - 8, 16, 16};
    return fields;
}

class EveryPlace : public testing::TestWithParam<std::tuple<bool, bool>> {};

TEST_P(EveryPlace, LightsItsNumbersAndTakesItsBet) {
    const auto [doubleZero, isTrack] = GetParam();
    TSmallScreen screen(doubleZero, {{"TOUCH_BET_MODE", 0}});
    screen.Game.Client.SetBettingChipValue(5);
    if (isTrack) screen.Raise("ToggleTrackMode", TO_TRACK);
    screen.Frame();
    const std::map<int, TScreenArea> fields = Fields(doubleZero, isTrack);
    std::map<int, std::string> idle;
    for (const auto& [number, area] : fields) idle[number] = screen.Pixels(area);
    const std::vector<TStyleLights*> lights = screen.Shown<TStyleLights>();
    ASSERT_EQ(lights.size(), doubleZero ? 1U : 0U);

    const std::vector<TAim> aims = isTrack ? AimsAtTrack(doubleZero) : AimsAtTable(doubleZero);
    std::set<THotSpot*> spots;
    for (const auto& [point, numbers] : aims) {
        SCOPED_TRACE(testing::Message() << point.x << ", " << point.y);
        auto* spot = dynamic_cast<THotSpot*>(screen.Board.getHotSpotGuiXY(point.x, point.y));
        ASSERT_TRUE(spot);
        spots.insert(spot);
        EXPECT_TRUE(spot->checkHotSpotByXY(spot->GetSnapX(), spot->GetSnapY())) << "the chip lies outside";

        spot->setButtonsHighlighted();
        screen.Frame();
        TNumberSet lit = 0;
        for (const auto& [number, area] : fields)
            lit |= screen.Pixels(area) != idle[number] ? Number(number) : 0;
        EXPECT_EQ(lit, numbers);

        screen.TapBoard(point);
        EXPECT_EQ(screen.Game.Bets.Count(), 5);
        const int count = __builtin_popcountll(numbers);
        for (const auto& [number, area] : fields) {
            const bool isCovered = numbers & Number(number);
            EXPECT_EQ(screen.Game.Bets.CalculatePossibleWinCredits(number), isCovered ? 5 * (36 / count) : 0)
                << number;
            if (!doubleZero) continue;
            EXPECT_EQ(lights[0]->KindOf(lights[0]->LightOf(number)) == TStyleLights::COVERED,
                      isCovered && count <= 6)
                << "lamp " << number;
        }
        screen.Game.Client.ClrBets();
    }
    EXPECT_EQ(spots.size(), isTrack ? (doubleZero ? 76U : 74U) : (doubleZero ? 183U : 181U));
}

INSTANTIATE_TEST_SUITE_P(Of, EveryPlace, testing::Combine(testing::Bool(), testing::Bool()),
                         [](const auto& info) {
                             return std::string(std::get<0>(info.param) ? "DoubleZero" : "SingleZero") +
                                    (std::get<1>(info.param) ? "Track" : "Table");
                         });

TEST(SmallBoard, ASectorBetsOnThePartOfTheWheelThatItIsNamedAfter) {
    const struct {
        bool doubleZero;
        TScreenPoint name;
        int chips;
        std::vector<int> numbers;
    } cases[] = {
        {false, {450, 385}, 4, {12, 35, 3, 26, 0, 32, 15}},
        {false, {450, 452}, 9, {22, 18, 29, 7, 28, 12, 35, 3, 26, 0, 32, 15, 19, 4, 21, 2, 25}},
        {false, {540, 524}, 5, {17, 34, 6, 1, 20, 14, 31, 9}},
        {false, {540, 580}, 6, {27, 13, 36, 11, 30, 8, 23, 10, 5, 24, 16, 33}},
        {true, {512, 392}, 7, {16, 4, 23, 35, 14, 2, 0, 28, 9, 26, 30, 11, 7}},
        {true, {512, 478}, 6, {20, 32, 17, 5, 22, 34, 19, 31, 18, 6, 21, 33}},
        {true, {512, 568}, 7, {15, 3, 24, 36, 13, 1, 37, 27, 10, 25, 29, 12, 8}},
    };
    for (const auto& it : cases) {
        SCOPED_TRACE(it.name.y);
        TSmallScreen screen(it.doubleZero);
        screen.Raise("ToggleTrackMode", TO_TRACK);
        const TScreenArea around{it.name.x - 20, it.name.y - 20, 40, 40};
        const std::string idle = screen.Pixels(around);
        screen.OnBoard(SDL_MOUSEBUTTONDOWN, it.name);
        EXPECT_NE(screen.Pixels(around), idle);
        EXPECT_EQ(screen.Game.Bets.Count(), it.chips);
        std::vector<int> covered;
        for (int number = 0; number < NUMBERS; ++number)
            if (screen.Game.Bets.IsNumberCovered(number)) covered.push_back(number);
        EXPECT_TRUE(
            std::is_permutation(covered.begin(), covered.end(), it.numbers.begin(), it.numbers.end()));
        screen.OnBoard(SDL_MOUSEBUTTONUP, it.name);
        EXPECT_TRUE(screen.Pixels(around) == idle) << "its name isn't free again";
    }
}

TBoardShape ShapeOf(const TPocketPlace& pocket) {
    std::vector<MyUtils::TPoint> corners;
    for (const TScreenPoint& corner : pocket.shape) corners.push_back({corner.x, corner.y});
    return TBoardShape(corners);
}

// Of what has changed on the board.
TScreenPoint MiddleOfChange(const std::string& before, const std::string& after) {
    const size_t pixel = before.size() / (BOARD.width * BOARD.height);
    TScreenPoint sum;
    int count = 0;
    for (int i = 0; i < BOARD.width * BOARD.height; ++i) {
        if (before.compare(i * pixel, pixel, after, i * pixel, pixel) == 0) continue;
        sum = {sum.x + i % BOARD.width, sum.y + i / BOARD.width};
        ++count;
    }
    return count ? TScreenPoint{BOARD.x + sum.x / count, BOARD.y + sum.y / count} : TScreenPoint{};
}

TEST(SmallBoard, AWinOnTheRacetrackLiesOnItsNumberAndHidesNoOther) {
    for (const bool doubleZero : {false, true}) {
        TSmallScreen screen(doubleZero);
        screen.Raise("ToggleTrackMode", TO_TRACK);
        const TPlaces<TPocketPlace>& pockets = Racetrack(doubleZero).pockets;
        for (const TPocketPlace& pocket : pockets) {
            const TCell cell = BetCells(doubleZero).CellOfNumber(pocket.number);
            screen.Game.Client.AddBet(cell.X, cell.Y, 10);
            const auto look = [&] {
                std::vector<std::string> numerals;
                for (const TPocketPlace& other : pockets) {
                    const TScreenPoint middle = MiddleOf(other.shape);
                    if (&other != &pocket) numerals.push_back(screen.Pixels({middle.x, middle.y, 2, 2}));
                }
                return numerals;
            };
            screen.Frame();
            const auto numerals = look();
            const std::string board = screen.Pixels(BOARD);
            screen.Raise("TogglePossibleWinsOnNumbers", 3000);
            const TScreenPoint win = MiddleOfChange(board, screen.Pixels(BOARD));
            EXPECT_TRUE(ShapeOf(pocket).Contains(win.x, win.y)) << "the win on " << pocket.number;
            EXPECT_TRUE(look() == numerals) << "the win on " << pocket.number << " lies on another";
            screen.Raise("TogglePossibleWinsOnNumbers", 3000);
            screen.Game.Client.ClrBets();
        }
    }
}

TEST(SmallBoard, AnAmountOnTheRacetrackHidesNoDigitOfItsNeighbour) {
    for (const bool doubleZero : {false, true}) {
        TSmallScreen screen(doubleZero,
                            {{"SHOW_MAIN_BALANCE_IN_CREDIT", 4}, {"BILL_CURRENCY_TO_CREDIT", 2400}});
        screen.Raise("ToggleTrackMode", TO_TRACK);
        const TPlaces<TPocketPlace>& pockets = Racetrack(doubleZero).pockets;
        const auto bet = [&](const TPocketPlace& pocket) {
            const TCell cell = BetCells(doubleZero).CellOfNumber(pocket.number);
            screen.Game.Client.AddBet(cell.X, cell.Y, 1);
        };
        const auto amountOn = [&](const TPocketPlace& pocket) {
            screen.Raise("TogglePossibleWinsOnNumbers", 3000);
            screen.Frame();
            const TScreenPoint& corner = *pocket.plain.touch.begin();
            const TScreenPoint& chip = pocket.plain.chip;
            if (pocket.isWinOnChip)
                return screen.Pixels({corner.x + chip.x - 22, corner.y + chip.y + CHIP_SIZE / 4 - 3, 44, 6});
            const auto [x, y, width, height] = ShapeOf(pocket).Box();
            return screen.Pixels({x + width / 2 - 22, y + height / 2 + 24, 44, 6});
        };
        for (const TPocketPlace& pocket : pockets) {
            bet(pocket);
            const std::string alone = amountOn(pocket);
            for (const TPocketPlace& other : pockets)
                if (&other != &pocket) bet(other);
            EXPECT_TRUE(amountOn(pocket) == alone) << pocket.number;
            screen.Game.Client.ClrBets();
        }
    }
}

TEST(SmallBoard, ATouchBetsAtItsPressUnlessTheModeIs0) {
    for (const auto& [mode, atPress] : {std::pair{0, 0}, {1, 1}, {7, 1}, {-1, 1}}) {
        TSmallScreen screen(false, {{"TOUCH_BET_MODE", mode}});
        for (const TScreenPoint beside :
             {TScreenPoint{925, 400}, {5, 400}, {90, 283}, {5000, 400}, {400, 65535}})
            screen.TapBoard(beside);
        screen.OnBoard(SDL_MOUSEBUTTONDOWN, {121, 336});
        EXPECT_EQ(screen.Game.Bets.Count(), atPress) << mode;
        screen.OnBoard(SDL_MOUSEBUTTONUP, {121, 336});
        EXPECT_EQ(screen.Game.Bets.getBet(2, 1), 1) << mode;
    }
}

}  // namespace
