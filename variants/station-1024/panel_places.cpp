#include "variants/station-1024/panel_places.h"

#include "station/gui/numbers/roulette_numbers.h"

namespace screen1024 {
namespace {

constexpr bool SILENT = true;
constexpr TScreenView BOTH = TScreenView::Both, TABLE = TScreenView::Table, TRACK = TScreenView::Track;

constexpr TScreenArea InBottomRow(int x) {
    return {x, 686, 65, 66};
}

constexpr TKeyPlace KEYS[] = {
    {"btnHelp", BOTH, {378, 175, 108, 36}},
    {"btnLock", BOTH, {378, 142, 108, 31}},
    {"btnLang", BOTH, {378, 103, 108, 30}},
    {"btnDenomi", BOTH, {390, 14, 88, 88}},
    {"btnStart", BOTH, START_KEY},
    {"btnRepeat", BOTH, {946, 540, 71, 68}, SILENT},
    {"btnClear", BOTH, {946, 608, 71, 68}, SILENT},
    {"btnNeighb", BOTH, {7, 540, 71, 67}, SILENT},
    {"btnTrack", TABLE, {7, 607, 71, 68}},
    {"btnTrack", TRACK, {7, 607, 71, 68}},
};

constexpr TKeyPlace SINGLE_ZERO_ROW[] = {
    {"btnZerroGame", TABLE, InBottomRow(10), SILENT},
    {"btnBigSeries", TABLE, InBottomRow(82), SILENT},
    {"btnOrphans", TABLE, InBottomRow(151), SILENT},
    {"btnSeries58", TABLE, InBottomRow(221), SILENT},
    {"btnMax", TABLE, InBottomRow(292), SILENT},
    {"btnMem", BOTH, InBottomRow(363), SILENT},
    {"btnPay", BOTH, InBottomRow(435)},
};

// On the racetrack the widest bet has the place of the memory.
constexpr TKeyPlace DOUBLE_ZERO_ROW[] = {
    {"btnBigSeries", TABLE, InBottomRow(10), SILENT}, {"btnSeries58", TABLE, InBottomRow(82), SILENT},
    {"btnOrphans", TABLE, InBottomRow(151), SILENT},  {"btnMax", TABLE, InBottomRow(221)},
    {"btnMem", TABLE, InBottomRow(292), SILENT},      {"btnPay", BOTH, InBottomRow(363), SILENT},
};

}  // namespace

std::vector<TKeyPlace> Keys(bool doubleZero) {
    std::vector<TKeyPlace> keys(std::begin(KEYS), std::end(KEYS));
    for (const TKeyPlace& key : doubleZero ? TPlaces(DOUBLE_ZERO_ROW) : TPlaces(SINGLE_ZERO_ROW))
        keys.push_back(key);
    return keys;
}

std::string LampFile(int lamp, int look) {
    return std::string("00Elipsa/elipsa") + (lamp + 1 < 10 ? "0" : "") + std::to_string(lamp + 1) +
           "brw"[look] + ".png";
}

std::string LastWinFile(int number, bool doubleZero) {
    return (doubleZero ? "00_WinNumbers/LastWin" : "WinNumbers/LastWin") + NumberCaption(number) + ".png";
}

}  // namespace screen1024
