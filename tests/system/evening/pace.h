#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <random>
#include <thread>

namespace evening {

// Milliseconds of local time since 1970, which is how the database stamps its rows.
using Moment = int64_t;
constexpr Moment SECOND = 1000;

inline Moment Now() {
    using namespace std::chrono;
    const std::time_t seconds = std::time(nullptr);
    std::tm local{};
    localtime_r(&seconds, &local);
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count() +
           local.tm_gmtoff * SECOND;
}

inline void Pause(Moment milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

inline bool Within(Moment milliseconds, const std::function<bool()>& condition) {
    for (const Moment end = Now() + milliseconds; !condition(); Pause(50))
        if (Now() > end) return false;
    return true;
}

// Everybody has dice of his own, so that a seed gives him the same throws whatever the others do.
class Dice {
public:
    Dice(unsigned seed, unsigned owner) : chance(seed * 1000 + owner) {}
    int Between(int least, int most) { return least + static_cast<int>(chance() % (most - least + 1)); }
    bool OneIn(int throws) { return Between(1, throws) == 1; }
    template <class Things>
    auto& Among(Things& things) {
        return things[Between(0, static_cast<int>(std::size(things)) - 1)];
    }

private:
    std::mt19937 chance;
};

// Takes a step again and again on a thread of its own. Make it the last member of its owner.
class Routine {
public:
    Routine(Moment pause, std::function<void()> step)
        : thread([this, pause, step = std::move(step)] {
              for (; !isOver; Pause(pause)) step();
          }) {}
    ~Routine() {
        isOver = true;
        thread.join();
    }

private:
    std::atomic<bool> isOver{false};
    std::thread thread;
};

}  // namespace evening
