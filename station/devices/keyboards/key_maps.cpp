#include "station/devices/keyboards/key_maps.h"

#include <vector>

namespace {

// The keys lie in columns of eight. `firstKey` is the cell (1, `firstRow`).
TKeyMap Grid(int firstKey, short columns, short firstRow) {
    TKeyMap map{};
    for (short column = 1; column <= columns; ++column) {
        for (short row = firstRow; row <= 6; ++row)
            map[firstKey + 8 * (column - 1) + row - firstRow] = {column, row};
    }
    return map;
}

// A wide button has several keys below it.
void SetCells(TKeyMap& map, const std::vector<std::pair<TKeyMeaning, std::vector<int>>>& cells) {
    for (const auto& [cell, keys] : cells) {
        for (const int key : keys) map[key] = cell;
    }
}

void SetFunctions(TKeyMap& map, const std::vector<std::pair<int, short>>& keysAndCodes) {
    for (const auto& [key, code] : keysAndCodes) map[key] = {code, code};
}

// Keys `first` to `last` go from that cell on in equal steps.
void SetRun(TKeyMap& map, int first, int last, TKeyMeaning cell, TKeyMeaning step) {
    for (int key = first; key <= last; ++key, cell.Column += step.Column, cell.Row += step.Row)
        map[key] = cell;
}

}  // namespace

TKeyMap TKP1KeyCodes() {
    TKeyMap map = Grid(9, 25, 0);
    SetCells(map, {{{0, 3}, {3, 4, 5}},
                   {{3, 7}, {212, 214, 216}},
                   {{7, 7}, {220, 222, 224}},
                   {{11, 7}, {230}},
                   {{15, 7}, {228}},
                   {{19, 7}, {234, 236, 238}},
                   {{23, 7}, {242, 244, 246}},
                   {{5, 8}, {32, 40, 48}},
                   {{7, 8}, {56}},
                   {{8, 8}, {64}},
                   {{9, 8}, {72}},
                   {{10, 8}, {80}},
                   {{11, 8}, {88}},
                   {{13, 8}, {96, 104, 112}},
                   {{15, 8}, {120}},
                   {{16, 8}, {128}},
                   {{17, 8}, {136}},
                   {{18, 8}, {144}},
                   {{19, 8}, {152}},
                   {{21, 8}, {160, 168, 176}},
                   {{23, 8}, {184}},
                   {{24, 8}, {192}},
                   {{25, 8}, {200}}});
    SetFunctions(map, {{208, 210},
                       {209, 110},
                       {211, 118},
                       {213, 112},
                       {215, 224},
                       {217, 216},
                       {221, 218},
                       {225, 210},
                       {229, 212},
                       {231, 214},
                       {235, 226},
                       {239, 220},
                       {241, 217},
                       {243, 228},
                       {245, 230},
                       {247, 232},
                       {249, 222}});
    return map;
}

TKeyMap AGTPlusKeyCodes() {
    TKeyMap map = Grid(0, 25, 1);
    SetCells(map, {{{25, 1}, {190}},
                   {{0, 3}, {6, 14, 22}},
                   {{25, 3}, {182}},
                   {{25, 5}, {174}},
                   {{3, 7}, {63}},
                   {{7, 7}, {71}},
                   {{11, 7}, {127}},
                   {{15, 7}, {103}},
                   {{19, 7}, {143}},
                   {{23, 7}, {151}},
                   {{5, 8}, {38}},
                   {{13, 8}, {102}},
                   {{21, 8}, {158}}});
    SetFunctions(map, {{7, 226},
                       {15, 210},
                       {23, 216},
                       {30, 220},
                       {31, 218},
                       {39, 220},
                       {159, 228},
                       {166, 110},
                       {167, 232},
                       {175, 222},
                       {183, 212},
                       {191, 214}});
    return map;
}

TKeyMap AIKKeyCodes() {
    TKeyMap map = Grid(8, 24, 1);
    SetCells(map, {{{25, 1}, {200}},
                   {{0, 3}, {0, 1, 2, 3, 4}},
                   {{25, 3}, {202}},
                   {{25, 5}, {204}},
                   {{3, 7}, {23, 31, 39}},
                   {{7, 7}, {55, 63, 71}},
                   {{11, 7}, {87, 95, 103}},
                   {{15, 7}, {119, 127, 135}},
                   {{19, 7}, {151, 159, 167}},
                   {{23, 7}, {183, 191, 199}},
                   {{5, 8}, {30, 38, 46, 54, 62}},
                   {{13, 8}, {94, 102, 110, 118, 126}},
                   {{20, 8}, {166}},
                   {{21, 8}, {158, 174, 182, 190}}});
    SetFunctions(map, {{6, 110},
                       {7, 112},
                       {205, 233},
                       {207, 118},
                       {208, 210},
                       {209, 212},
                       {210, 214},
                       {211, 216},
                       {212, 218},
                       {213, 220},
                       {214, 222}});
    return map;
}

TKeyMap AIKV2KeyCodes() {
    TKeyMap map = AIKKeyCodes();
    SetFunctions(map, {{206, 111}, {207, 222}, {214, 226}});
    return map;
}

TKeyMap ElbetKeyCodes() {
    constexpr TKeyMeaning ALONG{2, 0}, ACROSS{0, 1};
    TKeyMap map{};
    SetRun(map, 0, 11, {1, 2}, ALONG);
    SetRun(map, 12, 23, {1, 4}, ALONG);
    SetRun(map, 24, 34, {3, 6}, ALONG);
    SetRun(map, 35, 46, {2, 2}, ALONG);
    SetRun(map, 47, 58, {2, 4}, ALONG);
    SetRun(map, 59, 70, {2, 6}, ALONG);
    SetRun(map, 71, 82, {1, 1}, ALONG);
    SetRun(map, 83, 94, {1, 3}, ALONG);
    SetRun(map, 95, 106, {1, 5}, ALONG);
    SetRun(map, 107, 118, {2, 1}, ALONG);
    SetRun(map, 119, 130, {2, 3}, ALONG);
    SetRun(map, 131, 142, {2, 5}, ALONG);
    SetRun(map, 143, 145, {25, 1}, {0, 2});
    SetRun(map, 146, 148, {5, 8}, {8, 0});
    SetCells(map, {{{3, 7}, {149}},
                   {{7, 7}, {150}},
                   {{15, 7}, {151}},
                   {{11, 7}, {152}},
                   {{19, 7}, {153}},
                   {{23, 7}, {154}},
                   {{0, 3}, {155}}});
    SetFunctions(map, {{156, 218},
                       {157, 220},
                       {158, 214},
                       {159, 212},
                       {160, 210},
                       {161, 226},
                       {162, 240},
                       {163, 234},
                       {164, 235},
                       {165, 236},
                       {166, 237},
                       {167, 224}});

    // Beyond the buttons of today's keyboards.
    SetRun(map, 171, 176, {21, 1}, ACROSS);
    SetRun(map, 178, 184, {22, 0}, ACROSS);
    SetRun(map, 186, 192, {23, 0}, ACROSS);
    SetRun(map, 194, 199, {24, 0}, ACROSS);
    for (int key = 200; key < 250; key += 10) {
        SetRun(map, key + 2, key + 8, {25, 0}, ACROSS);
        SetCells(map, {{{1, 1}, {key}}, {{25, 8}, {key + 1}}, {{25, 6}, {key + 9}}});
    }
    SetRun(map, 252, 254, {25, 0}, ACROSS);
    SetCells(map, {{{20, 6}, {168}},
                   {{21, 8}, {169, 177}},
                   {{1, 1}, {170, 180, 190, 250}},
                   {{23, 8}, {185}},
                   {{24, 8}, {193}},
                   {{0, 3}, {197, 198}},
                   {{25, 8}, {251}},
                   {{1, 6}, {255}}});
    return map;
}
