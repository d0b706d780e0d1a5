#include "station/gui/input/keypad_typing.h"

#include <algorithm>

namespace {

constexpr uint32_t TAP_MS = 1000;

constexpr char PRINTABLE[] =
    " !\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz{|}~";

struct TTapKey {
    const char* eventId;
    size_t timer;
    char digit;  // 0: taps in the digit mode too
    const char* characters;
    bool hasCase;
};
constexpr TTapKey TAP_KEYS[] = {
    {"btn1", 1, '1', PRINTABLE, false}, {"btn2", 2, '2', "ABC", true},  {"btn3", 3, '3', "DEF", true},
    {"btn4", 4, '4', "GHI", true},      {"btn5", 5, '5', "JKL", true},  {"btn6", 6, '6', "MNO", true},
    {"btn7", 7, '7', "PQRS", true},     {"btn8", 8, '8', "TUV", true},  {"btn9", 9, '9', "WXYZ", true},
    {"btn0", 0, '0', " 0", false},      {"btn11", 0, '0', " 0", false}, {"btn2to1_3", 0, 0, PRINTABLE, false},
};

struct TFixedKey {
    const char* eventId;
    int key;
    int modifier;
};
constexpr TFixedKey FIXED_KEYS[] = {
    {"btn10", '*', KMOD_NONE},
    {"btn12", '#', KMOD_NONE},
    {"btn13", '.', KMOD_NONE},
    {"btn14", ',', KMOD_NONE},
    {"btn15", '-', KMOD_NONE},
    {"btn16", '+', KMOD_NONE},
    {"btn17", '/', KMOD_NONE},
    {"btn18", '\\', KMOD_NONE},
    {"btn2to1_1", '@', KMOD_NONE},
    {"btn2to1_2", '#', KMOD_NONE},
    {"btnRed", SDLK_BACKSPACE, KMOD_NONE},
    {"btnBlack", SDLK_RIGHT, KMOD_NONE},
    {"btnOdd", SDLK_TAB, KMOD_NONE},     // the next field
    {"btnEven", SDLK_TAB, KMOD_RSHIFT},  // the one before
};

}  // namespace

std::vector<TTypedKey> TKeypadTyping::Press(const std::string& eventId, uint32_t now) {
    for (const TTapKey& key : TAP_KEYS) {
        if (eventId != key.eventId) continue;
        if (mode == DIGITS && key.digit != 0) return {{key.digit}};
        return Tap(key.timer, key.characters, key.hasCase, now);
    }
    for (const TFixedKey& key : FIXED_KEYS)
        if (eventId == key.eventId) return {{key.key, key.modifier}};
    return {};
}

std::vector<TTypedKey> TKeypadTyping::Tap(size_t timer, const std::string& characters, bool hasCase,
                                          uint32_t now) {
    const bool isAgain = tapTime[timer] != 0 && now - tapTime[timer] < TAP_MS;
    tapTime[timer] = std::max<uint32_t>(1, now);
    const size_t current = isAgain ? characters.find(tapChar) : std::string::npos;
    tapChar = characters[current == std::string::npos ? 0 : (current + 1) % characters.size()];

    const int typed = hasCase && mode == LOWER_CASE ? tapChar - 'A' + 'a' : tapChar;
    if (isAgain) return {{SDLK_BACKSPACE}, {typed}};
    return {{typed}};
}

const char* TKeypadTyping::NextMode() {
    constexpr const char* NAMES[] = {"123", "abc", "ABC"};
    mode = static_cast<TMode>((mode + 1) % MODES);
    return NAMES[mode];
}
