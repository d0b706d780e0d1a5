#include "station/game/bets/composite_bets.h"

#include <array>

namespace {

struct TPattern {
    EBetPattern Pattern;
    TCells SingleZero;
    TCells DoubleZero;
};

TCells Single(const std::vector<int>& numbers) {
    return NumberCells(numbers, false);
}
TCells Double(const std::vector<int>& numbers) {
    return NumberCells(numbers, true);
}

TPattern OnNumbers(EBetPattern pattern, const std::vector<int>& numbers) {
    return {pattern, Single(numbers), Double(numbers)};
}

TPattern OnCells(EBetPattern pattern, const TCells& cells) {
    return {pattern, cells, cells};
}

// "00" is 37.
std::vector<TPattern> MakePatterns() {
    return {
        {PATTERN_SERIE_58,
         {{5, 3}, {8, 4}, {11, 5}, {16, 2}, {19, 1}, {23, 1}},
         {{0, 5}, {2, 3}, {5, 5}, {6, 1}, {9, 3}, {12, 5}, {17, 3}, {20, 1}, {20, 5}, {24, 3}}},
        {PATTERN_ORPHANS, {{2, 5}, {5, 1}, {11, 3}, {13, 3}, {23, 5}}, {{4, 2}, {13, 2}, {15, 5}, {22, 2}}},
        {PATTERN_ZERO_GAME, {{18, 3}, {1, 1}, {9, 1}, {23, 3}}, {{0, 1}, {2, 5}, {9, 5}, {17, 1}, {24, 1}}},
        {PATTERN_BIG_SERIES,
         {{1, 2}, {1, 2}, {19, 4}, {19, 4}, {5, 5}, {9, 1}, {13, 1}, {15, 5}, {23, 3}},
         {{1, 1}, {2, 5}, {6, 3}, {9, 1}, {9, 5}, {17, 1}, {18, 5}, {20, 3}, {24, 1}}},

        {PATTERN_TRACK_SERIE_58,
         {{21, 9}, {19, 9}, {17, 9}, {15, 9}, {13, 9}, {11, 9}},
         {{13, 9}, {15, 9}, {17, 9}, {0, 1}, {20, 9}, {22, 9}, {24, 9}}},
        {PATTERN_TRACK_SERIE_58_NUMBERS, Single({33, 16, 24, 5, 10, 23, 8, 30, 11, 36, 13, 27}),
         Double({8, 12, 29, 25, 10, 27, 37, 1, 13, 36, 24, 3, 15})},
        {PATTERN_TRACK_ORPHANS,
         {{0, 10}, {10, 3}, {23, 9}, {8, 9}, {9, 9}},
         {{4, 10}, {2, 10}, {0, 10}, {7, 9}, {9, 9}, {11, 9}}},
        {PATTERN_TRACK_ORPHANS_NUMBERS, Single({9, 31, 14, 20, 1, 17, 34, 6}),
         Double({33, 21, 6, 18, 31, 19, 20, 32, 17, 5, 22, 34})},
        {PATTERN_TRACK_ZERO_GAME, {{7, 10}, {9, 10}, {0, 3}, {1, 9}}, {}},
        {PATTERN_TRACK_ZERO_GAME_NUMBERS, Single({12, 35, 3, 26, 0, 32, 15}), {}},
        {PATTERN_TRACK_BIG_SERIES,
         {{2, 10}, {4, 10}, {6, 10}, {8, 10}, {10, 10}, {0, 9}, {2, 9}, {4, 9}, {6, 9}},
         {{6, 10}, {8, 10}, {10, 10}, {0, 5}, {1, 9}, {3, 9}, {5, 9}}},
        {PATTERN_TRACK_BIG_SERIES_NUMBERS,
         Single({22, 18, 29, 7, 28, 12, 35, 3, 26, 0, 32, 15, 19, 4, 21, 2, 25}),
         Double({16, 4, 23, 35, 14, 2, 0, 28, 9, 26, 30, 11, 7})},

        {PATTERN_RED_LEFT_TRACK, {}, Double({23, 16, 21, 18, 19, 12})},
        {PATTERN_BLACK_LEFT_TRACK, {}, Double({4, 33, 6, 31, 8, 29})},
        {PATTERN_RED_RIGHT_TRACK, {}, Double({30, 7, 32, 5, 34, 3})},
        {PATTERN_BLACK_RIGHT_TRACK, {}, Double({11, 20, 17, 22, 15, 24})},

        OnCells(PATTERN_RED_SPLIT, {{7, 1}, {13, 1}, {13, 5}, {19, 1}}),
        OnCells(PATTERN_BLACK_SPLIT, {{7, 3}, {9, 5}, {13, 3}, {19, 3}, {21, 5}}),
        OnNumbers(PATTERN_RED_SNAKE, {1, 5, 9, 12, 14, 16, 19, 23, 27, 30, 32, 34}),
        OnNumbers(PATTERN_BLACK_SNAKE, {2, 6, 8, 10, 13, 17, 20, 24, 26, 28, 31, 35}),
        OnNumbers(PATTERN_PRISON_BETS, {1, 2, 3, 7, 8, 9, 13, 14, 15, 19, 20, 21, 25, 26, 27, 31, 32, 33}),
    };
}

}  // namespace

TCells NumberCells(const std::vector<int>& numbers, bool doubleZero) {
    TCells cells;
    for (int number : numbers) cells.push_back(BetCells(doubleZero).CellOfNumber(number));
    return cells;
}

const TCells& PatternCells(EBetPattern pattern, bool doubleZero) {
    static const std::vector<TPattern> patterns = MakePatterns();
    static const TCells none;
    for (const TPattern& known : patterns)
        if (known.Pattern == pattern) return doubleZero ? known.DoubleZero : known.SingleZero;
    return none;
}

std::vector<int> FinalsOf(int number) {
    std::vector<int> finals;
    for (int final = number % 10; final <= 36; final += 10) finals.push_back(final);
    return finals;
}

TCells CellsAround(TCell number, bool doubleZero) {
    const TBetCells& board = BetCells(doubleZero);
    TCells around;
    const auto add = [&](int x, int y) {
        if (board.Numbers(x, y)) around.push_back({x, y});
    };
    if (number == TCell{0, 3} && !doubleZero) {
        for (int y = 0; y <= 6; ++y) add(1, y);
        return around;
    }
    const int lastX = number.X == 24 ? 24 : number.X + 1;  // beyond stand the column bets
    for (int y = number.Y - 1; y <= number.Y + 1; ++y)
        for (int x = number.X - 1; x <= lastX; ++x)
            if (!(TCell{x, y} == number)) add(x, y);
    return around;
}

TCells OutsideBetsOf(int number) {
    return {
        NumberColor(number) == TNumberColor::Red ? TCell{15, 7} : TCell{11, 7},
        number % 2 == 1 ? TCell{19, 7} : TCell{7, 7},
        number <= 18 ? TCell{3, 7} : TCell{23, 7},
        TCell{5 + 8 * ((number - 1) / 12), 8},
    };
}
