#pragma once

#include <array>

// What a keyboard's key means: a cell of the betting board, or a function's code in both. (0, 0) is no key.
struct TKeyMeaning {
    short Column = 0, Row = 0;
};
using TKeyMap = std::array<TKeyMeaning, 256>;  // by the key's number

TKeyMap TKP1KeyCodes();
TKeyMap AGTPlusKeyCodes();
TKeyMap AIKKeyCodes();
TKeyMap AIKV2KeyCodes();
TKeyMap ElbetKeyCodes();
