#pragma once

#include <cstdarg>
#include <string>

// printf into a text of any length.
std::string Formatted(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormattedList(const char* format, va_list arguments) __attribute__((format(printf, 1, 0)));

// Makes the text that a function ending in "..." was asked for: only the function itself can read those
// values.
#define FORMAT_ARGUMENTS(text, format)                         \
    va_list arguments;                                         \
    va_start(arguments, format);                               \
    const std::string text = FormattedList(format, arguments); \
    va_end(arguments)
