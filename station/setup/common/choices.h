#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// One entry of a selector.
struct TChoice {
    TChoice(std::string caption, int64_t number)
        : TChoice(std::move(caption), std::to_string(number), number) {}
    TChoice(std::string caption, std::string value, int64_t number)
        : caption(std::move(caption)), value(std::move(value)), number(number) {}

    std::string caption;
    std::string value;
    int64_t number;
};

// Lists are written as they read: TChoices{{"OFF", 0}} + Numbered(Steps(5, 20, 5), "+", "s").
using TChoices = std::vector<TChoice>;
TChoices operator+(TChoices first, const TChoices& second);

struct TNumbers : std::vector<int64_t> {
    using vector::vector;
};
TNumbers operator+(TNumbers first, const TNumbers& second);

TNumbers Steps(int64_t first, int64_t last, int64_t step = 1);

TChoices Choices(const TNumbers& numbers, const std::function<TChoice(int64_t)>& make);
// The caption is the number between two texts, the value is the number times `factor`.
TChoices Numbered(const TNumbers& numbers, const std::string& before = "", const std::string& after = "",
                  int64_t factor = 1);
TChoices Grouped(const TNumbers& numbers, const std::string& after = "");  // "10.000", whatever the locale

TChoices NoYes();
TChoices OffOn();
