#include "station/setup/common/choices.h"

TChoices operator+(TChoices first, const TChoices& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

TNumbers operator+(TNumbers first, const TNumbers& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

TNumbers Steps(int64_t first, int64_t last, int64_t step) {
    TNumbers numbers;
    for (int64_t number = first; number <= last; number += step) numbers.push_back(number);
    return numbers;
}

TChoices Choices(const TNumbers& numbers, const std::function<TChoice(int64_t)>& make) {
    TChoices choices;
    for (const int64_t number : numbers) choices.push_back(make(number));
    return choices;
}

TChoices Numbered(const TNumbers& numbers, const std::string& before, const std::string& after,
                  int64_t factor) {
    return Choices(numbers, [&](int64_t number) {
        return TChoice(before + std::to_string(number) + after, number * factor);
    });
}

TChoices Grouped(const TNumbers& numbers, const std::string& after) {
    return Choices(numbers, [&](int64_t number) {
        std::string digits = std::to_string(number);
        for (size_t end = digits.size(); end > 3; end -= 3) digits.insert(end - 3, ".");
        return TChoice(digits + after, number);
    });
}

TChoices NoYes() {
    return {{"NO", 0}, {"YES", 1}};
}

TChoices OffOn() {
    return {{"OFF", 0}, {"ON", 1}};
}
