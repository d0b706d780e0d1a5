#include "station/gui/drawing/row_caption.h"

#include <algorithm>

#include "framework/my_utils.h"

std::pair<std::string, std::string> WrapCaption(const std::string& caption, bool longFirstLine) {
    if (caption.empty()) return {};
    const auto words = 1 + std::count(caption.begin() + 1, caption.end(), ' ');
    size_t end = 0;
    for (auto word = (words + (longFirstLine ? 1 : 0)) / 2; word > 0 && end != std::string::npos; --word)
        end = caption.find(' ', end + 1);
    if (end == 0 || end == std::string::npos) return {caption + " ", ""};
    return {caption.substr(0, end) + " ", MyUtils::trim(caption.substr(end)) + " "};
}
