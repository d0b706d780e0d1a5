#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "master/drivers/simulated_wheel.h"

// A control board with its wheel at the other end of a pseudo-terminal. The program under test opens Port()
// as it would open the serial port.
class TSimulatedBoard {
public:
    // With a path the port is also found there, and stays there when the cable is pulled out and put back.
    explicit TSimulatedBoard(std::string path = "");
    ~TSimulatedBoard();

    std::string Port() const;

    // What happens to frames on their way, in percent of the answers.
    struct TLine {
        std::atomic<int> Lost{0}, Damaged{0}, Late{0};
        std::atomic<bool> Silent{false};
    };
    TLine Line;

    void PullCable();
    void PlugCable();

    // The wheel as it is now, with the board's thread held.
    template <class Use>
    auto WithWheel(Use use) {
        std::lock_guard<std::mutex> lock(mutex);
        BringUpToDate();
        return use(wheel);
    }

    // One order in words, as the program simulated-board takes them; false for one that it doesn't know.
    bool Order(const std::string& words);

private:
    void MainInThread();
    void BringUpToDate();
    void Send(std::vector<uint8_t> frame);

    const std::string path;
    std::atomic<int> terminal{-1};
    int stationSide = -1;  // kept open, or the terminal would end when the program under test closes its port
    // A master whose cable was pulled still owns the port by its name, so that no other board may get it.
    std::vector<int> pulledSides;
    std::atomic<bool> quit{false};
    std::thread thread;

    std::mutex mutex;
    TSimulatedWheel wheel;
    uint32_t lastTime = 0;
    std::vector<uint8_t> lateFrame;
};
