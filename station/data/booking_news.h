#pragma once

#include <functional>
#include <utility>
#include <vector>

// What bookings have to tell: log lines, actions, alarms, a hand pay. Whoever books inside a transaction of
// his own, which may fail or run again, holds it back until that is committed. Main thread.
class TBookingNews {
public:
    // In place of what an earlier run has left.
    template <class Bookings>
    auto Collect(Bookings bookings) {
        items.clear();
        struct TScope {
            TBookingNews* outer;
            ~TScope() { collector = outer; }
        } scope{std::exchange(collector, this)};
        return bookings();
    }
    void Tell() {
        for (const auto& tell : std::exchange(items, {})) Announce(tell);
    }

    // At once, unless somebody collects.
    static void Announce(const std::function<void()>& tell) {
        collector ? collector->items.push_back(tell) : tell();
    }

private:
    static inline TBookingNews* collector = nullptr;
    std::vector<std::function<void()>> items;
};
