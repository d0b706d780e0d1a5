#include "station/gui/utf8_text.h"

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
