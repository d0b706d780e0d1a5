#pragma once

#include <mutex>

// A value that several threads use, each for the moment of one copy or change.
template <class Value>
class TGuarded {
public:
    TGuarded() = default;
    explicit TGuarded(Value initial) : value(std::move(initial)) {}

    Value Get() const {
        std::lock_guard<std::mutex> lock(mutex);
        return value;
    }

    template <class Use>
    auto With(Use use) {
        std::lock_guard<std::mutex> lock(mutex);
        return use(value);
    }

private:
    mutable std::mutex mutex;
    Value value{};
};
