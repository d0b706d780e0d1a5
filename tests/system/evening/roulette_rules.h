#pragma once

// What a chip wins, as a croupier knows it. Nothing here comes from the programs.
#include <algorithm>
#include <cstdint>
#include <map>
#include <set>
#include <vector>

namespace evening {

constexpr int DOUBLE_ZERO = 37;

enum class Zeros { One, Two };

// By slot.
inline const std::vector<int>& NumbersOf(Zeros zeros) {
    static const std::vector<int> one = {0,  32, 15, 19, 4,  21, 2,  25, 17, 34, 6, 27, 13,
                                         36, 11, 30, 8,  23, 10, 5,  24, 16, 33, 1, 20, 14,
                                         31, 9,  22, 18, 29, 7,  28, 12, 35, 3,  26};
    static const std::vector<int> two = {37, 27, 10, 25, 29, 12, 8,  19, 31, 18, 6,  21, 33,
                                         16, 4,  23, 35, 14, 2,  0,  28, 9,  26, 30, 11, 7,
                                         20, 32, 17, 5,  22, 34, 15, 3,  24, 36, 13, 1};
    return zeros == Zeros::One ? one : two;
}

// Column and row, as bets are stored: the numbers lie on even columns and odd rows, lines between them.
using Cell = std::pair<int, int>;
constexpr int COLUMNS = 26, ROWS = 11;
using Chips = std::map<Cell, int64_t>;

inline Cell CellOf(int number, Zeros zeros) {
    if (number == 0 && zeros == Zeros::One) return {0, 3};
    if (number == 0 || number == DOUBLE_ZERO) return {0, number == 0 ? 5 : 1};
    return {(number + 2) / 3 * 2, 5 - (number + 2) % 3 * 2};
}

inline std::set<int> NumbersUnder(Cell cell, Zeros zeros) {
    const auto row = [](int first, int step, int count) {
        std::set<int> numbers;
        while (count-- > 0) numbers.insert(first + step * count);
        return numbers;
    };
    static const std::map<Cell, std::set<int>> atOneZero = {
        {{0, 3}, {0}},    {{1, 0}, {0, 1, 2, 3}}, {{1, 1}, {0, 3}}, {{1, 2}, {0, 2, 3}},
        {{1, 3}, {0, 2}}, {{1, 4}, {0, 1, 2}},    {{1, 5}, {0, 1}}, {{1, 6}, {0, 1, 2, 3}},
    };
    static const std::map<Cell, std::set<int>> atTwoZeros = {
        {{0, 1}, {37}},    {{0, 3}, {0, 37}},          {{0, 5}, {0}},        {{1, 0}, {0, 37, 1, 2, 3}},
        {{1, 1}, {37, 3}}, {{1, 2}, {37, 2, 3}},       {{1, 3}, {0, 37, 2}}, {{1, 4}, {0, 1, 2}},
        {{1, 5}, {0, 1}},  {{1, 6}, {0, 37, 1, 2, 3}},
    };
    static const std::map<Cell, std::set<int>> outside = {
        {{25, 1}, row(3, 3, 12)},
        {{25, 3}, row(2, 3, 12)},
        {{25, 5}, row(1, 3, 12)},
        {{3, 7}, row(1, 1, 18)},
        {{7, 7}, row(2, 2, 18)},
        {{11, 7}, {2, 4, 6, 8, 10, 11, 13, 15, 17, 20, 22, 24, 26, 28, 29, 31, 33, 35}},
        {{15, 7}, {1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36}},
        {{19, 7}, row(1, 2, 18)},
        {{23, 7}, row(19, 1, 18)},
        {{5, 8}, row(1, 1, 12)},
        {{13, 8}, row(13, 1, 12)},
        {{21, 8}, row(25, 1, 12)},
    };
    for (const auto* named : {zeros == Zeros::One ? &atOneZero : &atTwoZeros, &outside})
        if (named->count(cell)) return named->at(cell);

    const auto [x, y] = cell;
    if (y >= 9) {  // the racetrack: between two neighbours on the wheel, from the 0 on
        const std::vector<int>& wheel = NumbersOf(zeros);
        const size_t slot = std::find(wheel.begin(), wheel.end(), 0) - wheel.begin() + x + (y - 9) * COLUMNS;
        return {wheel[slot % wheel.size()], wheel[(slot + 1) % wheel.size()]};
    }
    std::set<int> touched;
    for (int number = 1; number <= 36 && y <= 6; ++number) {
        const auto [column, line] = CellOf(number, zeros);
        if (std::abs(column - x) <= 1 && (y == 0 || y == 6 || std::abs(line - y) <= 1))
            touched.insert(number);
    }
    return touched;
}

// With the stake.
inline int64_t WinOf(const Chips& chips, int number, Zeros zeros) {
    int64_t win = 0;
    for (const auto& [cell, credits] : chips) {
        const std::set<int> numbers = NumbersUnder(cell, zeros);
        if (numbers.count(number)) win += credits * static_cast<int64_t>(36 / numbers.size());
    }
    return win;
}

}  // namespace evening
