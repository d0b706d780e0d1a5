#pragma once

// The six keys that add an amount, on the keypads for pay-in and for pay-out.
constexpr struct TPresetKey {
    const char* eventId;
    const char* key;  // of the cabinet
    int x, y;
    const char* usualMoney;
} PRESET_KEYS[] = {
    {"btn3", "[ 3 ]", 25, 220, "1"},     {"btn6", "[ 6 ]", 113, 220, "10"},
    {"btn9", "[ 9 ]", 200, 220, "50"},   {"btn2", "[ 2 ]", 25, 281, "100"},
    {"btn5", "[ 5 ]", 113, 281, "1000"}, {"btn8", "[ 8 ]", 200, 281, "10000"},
};
constexpr int PRESETS = sizeof PRESET_KEYS / sizeof *PRESET_KEYS;
