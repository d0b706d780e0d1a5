#pragma once

#include <flxmlrpc/XmlRpcValue.h>
#include <poll.h>
#include <pthread.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <ctime>
#include <stdexcept>
#include <string>
#include <thread>

// The yardstick for programs that mostly sleep: a thread that wakes as often as the master's main loop, and
// sends itself a game's state each time, with the bare library. Waking up and calling the system may cost ten
// times as much on one machine as on another of the same speed, and do so here as well.
class BareLoop {
public:
    BareLoop() : thread([this] { Run(); }) {
        if (pthread_getcpuclockid(thread.native_handle(), &clock) != 0) throw std::runtime_error("no clock");
    }
    ~BareLoop() {
        isOver = true;
        thread.join();
    }
    double CpuSeconds() const {
        timespec time{};
        clock_gettime(clock, &time);
        return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
    }

private:
    void Run() {
        XmlRpc::XmlRpcValue state;
        for (int i = 0; i < 32; ++i) state[i] = 1000;
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("no pipe");
        while (!isOver) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            std::string text = state.toXml();
            pollfd input{ends[0], POLLIN, 0};
            if (write(ends[1], text.data(), text.size()) < 0 || poll(&input, 1, -1) < 0 ||
                read(ends[0], text.data(), text.size()) < 0)
                throw std::runtime_error("no way through the pipe");
            int offset = 0;
            XmlRpc::XmlRpcValue(text, &offset);
        }
        for (const int end : ends) close(end);
    }

    std::atomic<bool> isOver{false};
    std::thread thread;
    clockid_t clock{};
};
