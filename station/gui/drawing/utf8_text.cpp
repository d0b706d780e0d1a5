#include "station/gui/drawing/utf8_text.h"

#include "framework/my_utils.h"

#include <algorithm>

namespace {

bool IsFollower(char c) {
    return (static_cast<unsigned char>(c) & 0xC0) == 0x80;
}

size_t LengthFrom(char first) {
    const auto byte = static_cast<unsigned char>(first);
    return byte < 0x80 ? 1 : byte < 0xC0 ? 0 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : byte < 0xF8 ? 4 : 0;
}

}  // namespace

int CharacterCount(const std::string& text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return !IsFollower(c); }));
}

std::string WholeCharacters(const std::string& text) {
    std::string whole;
    for (size_t i = 0; i < text.size();) {
        size_t end = i + 1;
        while (end < text.size() && IsFollower(text[end])) ++end;
        if (end - i == LengthFrom(text[i])) whole.append(text, i, end - i);
        i = end;
    }
    return whole;
}

namespace {

// Of a letter that takes two bytes; other characters stay as they are.
unsigned Capital(unsigned letter) {
    const bool isOdd = letter % 2 != 0;
    if (letter >= 0xE0 && letter <= 0xFE && letter != 0xF7) return letter - 0x20;
    if ((letter >= 0x100 && letter <= 0x137) || (letter >= 0x14A && letter <= 0x177)) return letter - isOdd;
    if ((letter >= 0x139 && letter <= 0x148) || (letter >= 0x179 && letter <= 0x17E)) return letter - !isOdd;
    return letter;
}

}  // namespace

std::string InCapitals(const std::string& text) {
    std::string capitals = MyUtils::ToUppercase(text);
    for (size_t i = 0; i + 1 < capitals.size(); ++i) {
        const auto first = static_cast<unsigned char>(capitals[i]);
        const auto second = static_cast<unsigned char>(capitals[i + 1]);
        if (first >> 5 != 6 || second >> 6 != 2) continue;
        const unsigned letter = Capital((first & 31U) << 6 | (second & 63U));
        capitals[i] = static_cast<char>(0xC0 | letter >> 6);
        capitals[i + 1] = static_cast<char>(0x80 | (letter & 63U));
    }
    return capitals;
}
