#pragma once

#include <random>
#include <thread>

#include "station/data/device_codes.h"
#include "station/devices/serial/serial_driver.h"
#include "tests/framework/test_application.h"
#include "tests/waiting.h"

// An application for real drivers and simulated devices, with the drivers' clock running fast.
class DriverTest : public testing::Test {
protected:
    struct TEvent {
        int Code;  // of a user event; SDL_MOUSEBUTTONDOWN and SDL_MOUSEBUTTONUP with x and y for a touch
        intptr_t Data1 = 0, Data2 = 0;
        bool operator==(const TEvent& other) const {
            return Code == other.Code && Data1 == other.Data1 && Data2 == other.Data2;
        }
        friend void PrintTo(const TEvent& event, std::ostream* out) {
            *out << std::hex << event.Code << std::dec << '(' << event.Data1 << ',' << event.Data2 << ')';
        }
    };

    explicit DriverTest(int speed = 5) {
        TDeviceClock::SetSpeed(speed);
        application.TLogManager::Init(folder.Path("log"), false);
        setenv("INSTALL_ROOT", folder.Path("").c_str(), 1);
    }
    ~DriverTest() override {
        unsetenv("INSTALL_ROOT");
        TDeviceClock::SetSpeed(1);
    }

    std::string Port(const std::string& name = "ttyS0") const { return folder.Path("dev/" + name); }

    // Runs the main loop meanwhile.
    template <class Condition>
    bool Eventually(Condition condition, int seconds = 30) {
        const auto holdsNow = [&] {
            Pump();
            return condition();
        };
        return HoldsWithin(seconds, holdsNow, Sleeping(std::chrono::milliseconds(3)));
    }
    // For what must not happen. By the drivers' clock.
    void Linger(int ms) {
        const TStopwatch watch;
        Eventually([&] { return watch.Ms() >= ms; });
    }
    int Count(int code) const {
        return static_cast<int>(std::count_if(events.begin(), events.end(),
                                              [&](const TEvent& event) { return event.Code == code; }));
    }
    bool Heard(int code, int times = 1) {
        return Eventually([&] { return Count(code) >= times; });
    }
    std::string Log() {
        Pump();
        return TemporaryFolder::Content(folder.Path("log"));
    }

    // Noise, pieces of `frame` and endless runs, in the amounts in which a driver reads. Gives the frames
    // found.
    template <class Decode>
    static int Torment(Decode decode, const TBytes& frame) {
        std::mt19937 chance(7);
        TReceived received;
        int found = 0;
        for (int round = 0; round < 3000; ++round) {
            const size_t cut = chance() % frame.size();
            received.insert(received.end(), frame.begin(), frame.begin() + static_cast<long>(cut));
            for (int noise = chance() % 12; noise > 0; --noise)
                received.push_back(static_cast<uint8_t>(chance()));
            if (round % 100 == 0) received.insert(received.end(), 600, frame[cut]);
            for (size_t before = received.size(); decode(received); before = received.size(), ++found) {
                if (received.size() >= before) return ADD_FAILURE() << "the decoder stands still", found;
            }
            if (received.size() > 2048) received.clear();
        }
        return found;
    }

    virtual void Pump() {
        while (application.ProcessNextEvent()) {
            const SDL_Event& event = application.LastEvent;
            if (event.type == SDL_USEREVENT)
                events.push_back({event.user.code, reinterpret_cast<intptr_t>(event.user.data1),
                                  reinterpret_cast<intptr_t>(event.user.data2)});
            else
                events.push_back({event.type, event.button.x, event.button.y});
        }
        application.Poll();
    }

    TemporaryFolder folder;
    TestApplication application;
    std::vector<TEvent> events;
};
