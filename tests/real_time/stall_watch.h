#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <future>

// Measures for how long the machine or the databases' disk stood still: by how much a round of sleeping and
// storing one byte took longer than its sleep.
class StallWatch {
public:
    using Seconds = std::chrono::duration<double>;

    // The longest stall since the watch was made.
    Seconds Stop() {
        stop.set_value();
        return longest.get();
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds SLEEP{200};

    static Seconds Watch(const std::filesystem::path& folder, Clock::time_point last,
                         std::future<void> stopped) {
        const int file = open(folder.c_str(), O_TMPFILE | O_WRONLY | O_DSYNC | O_CLOEXEC, 0600);
        Seconds longest{};
        for (bool isOver = false; !isOver;) {
            isOver = stopped.wait_for(SLEEP) == std::future_status::ready;
            [[maybe_unused]] const ssize_t stored = pwrite(file, "", 1, 0);
            const Clock::time_point now = Clock::now();
            longest = std::max<Seconds>(longest, now - last - SLEEP);
            last = now;
        }
        close(file);
        return longest;
    }

    std::promise<void> stop;
    // The folder is looked up here: the watch's thread must not read the environment while a test sets it.
    std::future<Seconds> longest = std::async(
        std::launch::async, Watch, std::filesystem::temp_directory_path(), Clock::now(), stop.get_future());
};
