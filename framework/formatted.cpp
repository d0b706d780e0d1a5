#include "framework/formatted.h"

#include <algorithm>
#include <cstdio>

std::string Formatted(const char* format, ...) {
    FORMAT_ARGUMENTS(text, format);
    return text;
}

std::string FormattedList(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    std::string text(static_cast<size_t>(std::max(length, 0)), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    return text;
}
