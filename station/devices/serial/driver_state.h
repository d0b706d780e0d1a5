#pragma once

#include <optional>
#include <utility>

#include "station/devices/serial/device_clock.h"

// Which of its states a driver is in, and since when. Only the driver's thread uses it.
template <class State>
class TDriverState {
public:
    explicit TDriverState(State first) : current(first) {}

    State Current() const { return current; }
    std::optional<State> Previous() const { return previous; }  // none in the first state

    void Go(State next) {
        previous = std::exchange(current, next);
        fresh = true;
        age.Restart();
    }

    // True once after each change of state, for what a state does on entry.
    bool Entering() {
        if (fresh) age.Restart();
        return std::exchange(fresh, false);
    }

    int64_t AgeMs() const { return age.Ms(); }

private:
    State current;
    std::optional<State> previous;
    bool fresh = true;
    TStopwatch age;
};
