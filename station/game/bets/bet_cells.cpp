#include "station/game/bets/bet_cells.h"

#include <algorithm>
#include <initializer_list>

namespace {

TNumberSet Set(std::initializer_list<int> numbers) {
    TNumberSet set = 0;
    for (int number : numbers) set |= TNumberSet(1) << number;
    return set;
}

template <class Condition>
TNumberSet Where(Condition condition) {
    TNumberSet set = 0;
    for (int number = 1; number <= 36; ++number)
        if (condition(number)) set |= TNumberSet(1) << number;
    return set;
}

struct TPlacedCover {
    int X;
    int Y;
    EBetType Type;
    TNumberSet Numbers;
};

const TPlacedCover AROUND_SINGLE_ZERO[] = {
    {0, 3, BET_PLAIN, Set({0})},    {1, 0, BET_CARRE, Set({0, 1, 2, 3})},
    {1, 1, BET_CAVAL, Set({0, 3})}, {1, 2, BET_TRANSVERSAL, Set({0, 2, 3})},
    {1, 3, BET_CAVAL, Set({0, 2})}, {1, 4, BET_TRANSVERSAL, Set({0, 1, 2})},
    {1, 5, BET_CAVAL, Set({0, 1})}, {1, 6, BET_CARRE, Set({0, 1, 2, 3})},
};

const TPlacedCover AROUND_DOUBLE_ZERO[] = {
    {0, 1, BET_PLAIN, Set({37})},
    {0, 3, BET_CAVAL, Set({0, 37})},
    {0, 5, BET_PLAIN, Set({0})},
    {1, 0, BET_FIFTH, Set({0, 37, 1, 2, 3})},
    {1, 1, BET_CAVAL, Set({37, 3})},
    {1, 2, BET_TRANSVERSAL, Set({37, 2, 3})},
    {1, 3, BET_TRANSVERSAL, Set({0, 37, 2})},
    {1, 4, BET_TRANSVERSAL, Set({0, 1, 2})},
    {1, 5, BET_CAVAL, Set({0, 1})},
    {1, 6, BET_FIFTH, Set({0, 37, 1, 2, 3})},
};

const TPlacedCover OUTSIDE[] = {
    {25, 1, BET_LINE, Where([](int n) { return n % 3 == 0; })},
    {25, 3, BET_LINE, Where([](int n) { return n % 3 == 2; })},
    {25, 5, BET_LINE, Where([](int n) { return n % 3 == 1; })},
    {3, 7, BET_HALF, Where([](int n) { return n <= 18; })},
    {7, 7, BET_ODD_EVEN, Where([](int n) { return n % 2 == 0; })},
    {11, 7, BET_COLOUR, Where([](int n) { return NumberColor(n) == TNumberColor::Black; })},
    {15, 7, BET_COLOUR, Where([](int n) { return NumberColor(n) == TNumberColor::Red; })},
    {19, 7, BET_ODD_EVEN, Where([](int n) { return n % 2 == 1; })},
    {23, 7, BET_HALF, Where([](int n) { return n >= 19; })},
    {5, 8, BET_THIRD, Where([](int n) { return n <= 12; })},
    {13, 8, BET_THIRD, Where([](int n) { return n >= 13 && n <= 24; })},
    {21, 8, BET_THIRD, Where([](int n) { return n >= 25; })},
};

// Numbers stand on even columns and odd rows; a cell between them covers its neighbours, and the edges of the
// field cover whole streets.
TNumberSet NumbersAround(int x, int y) {
    const bool street = y == 0 || y == 6;
    return Where([=](int n) {
        const int numberX = 2 + 2 * ((n - 1) / 3);
        const int numberY = 5 - 2 * ((n - 1) % 3);
        return std::abs(numberX - x) <= x % 2 && (street || std::abs(numberY - y) <= 1 - y % 2);
    });
}

EBetType TypeOfInsideBet(TNumberSet numbers) {
    switch (__builtin_popcountll(numbers)) {
        case 1:
            return BET_PLAIN;
        case 2:
            return BET_CAVAL;
        case 3:
            return BET_TRANSVERSAL;
        case 4:
            return BET_CARRE;
        default:
            return BET_SIXAIN;
    }
}

// Counted clockwise from the zero.
TCell TrackCell(int k) {
    return k < BET_COLUMNS ? TCell{k, 9} : TCell{k - BET_COLUMNS, 10};
}

}  // namespace

TNumberColor NumberColor(int number) {
    if (number == NUMBER_ZERO || number == NUMBER_DOUBLE_ZERO) return TNumberColor::Green;
    if (number < 0 || number > 36) return TNumberColor::None;
    const bool oddIsRed = number <= 10 || (number >= 19 && number <= 28);
    return (number % 2 == 1) == oddIsRed ? TNumberColor::Red : TNumberColor::Black;
}

TBetCells::TBetCells(bool doubleZero) : doubleZero(doubleZero) {
    for (int x = 2; x <= 24; ++x) {
        for (int y = 0; y <= 6; ++y) {
            const TNumberSet numbers = NumbersAround(x, y);
            cells[x][y] = {TypeOfInsideBet(numbers), numbers};
        }
    }
    const auto place = [this](const auto& covers) {
        for (const TPlacedCover& cover : covers) cells[cover.X][cover.Y] = {cover.Type, cover.Numbers};
    };
    if (doubleZero)
        place(AROUND_DOUBLE_ZERO);
    else
        place(AROUND_SINGLE_ZERO);
    place(OUTSIDE);

    const int count = NumbersOnWheel(doubleZero), zero = WheelIndex(NUMBER_ZERO);
    const auto number = [&](int k) { return NumberAtWheelIndex((zero + k) % count); };
    for (int k = 0; k < NUMBERS; ++k) {
        const TCell cell = TrackCell(k);
        // The single-zero track is one cell shorter: its last cell covers nothing.
        cells[cell.X][cell.Y] = {BET_CAVAL, k < count ? Set({number(k), number(k + 1)}) : 0};
    }

    for (int x = 0; x < BET_COLUMNS; ++x)
        for (int y = 0; y < BET_ROWS; ++y)
            for (int number = 0; number < NUMBERS; ++number)
                if (cells[x][y].Numbers >> number & 1) cellsWith[number].push_back({x, y});
}

const std::vector<TCell>& TBetCells::CellsWith(int number) const {
    static const std::vector<TCell> none;
    return HasNumber(number) ? cellsWith[number] : none;
}

TCell TBetCells::CellOfNumber(int number) const {
    if (!HasNumber(number)) return {};
    if (number == NUMBER_ZERO) return {0, doubleZero ? 5 : 3};
    if (number == NUMBER_DOUBLE_ZERO) return {0, 1};
    return {2 + 2 * ((number - 1) / 3), 5 - 2 * ((number - 1) % 3)};
}

int TBetCells::WheelIndex(int number) const {
    const std::vector<int>& wheel = WheelOrder(doubleZero);
    const auto found = std::find(wheel.begin(), wheel.end(), number);
    return found == wheel.end() ? -1 : static_cast<int>(found - wheel.begin());
}

int TBetCells::NumberAtWheelIndex(int index) const {
    const int count = NumbersOnWheel(doubleZero);
    if (index < 0) index += count;
    if (index >= count) index -= count;
    return index < 0 || index >= count ? -1 : WheelOrder(doubleZero)[index];
}

TCell TBetCells::TrackCavalFrom(int number) const {
    const int index = WheelIndex(number), count = NumbersOnWheel(doubleZero);
    return index < 0 ? TCell{} : TrackCell((index - WheelIndex(NUMBER_ZERO) + count) % count);
}

const TBetCells& BetCells(bool doubleZero) {
    static const TBetCells singleZeroCells(false);
    static const TBetCells doubleZeroCells(true);
    return doubleZero ? doubleZeroCells : singleZeroCells;
}
