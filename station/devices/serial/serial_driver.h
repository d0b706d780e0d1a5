#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/serial_port.h"
#include "platform/worker_thread.h"
#include "station/devices/serial/device_clock.h"

using TBytes = std::vector<uint8_t>;
using TReceived = std::deque<uint8_t>;

// Where a driver's console lines differ from the usual ones.
struct TConsoleTexts {
    std::string Opened{}, Closed{};  // whole lines
    bool StartNamesPort = false;
    std::string StopPrefix{};
};

struct TDeviceLine {
    std::string Prefix;  // of the driver's console lines
    platform::SerialSettings Settings;
    int PeriodMs = 0;  // rest after each pass
    int FirstWaitMs = 0;
    // The ports that "AUTO" tries. Empty: the driver takes its port by name only.
    std::vector<std::string> SearchOrder = platform::USB_PORTS_FIRST;
    bool NeedsPortAtStart = false;  // else a named port that doesn't open is tried again later
    TConsoleTexts Texts{};
    bool KeepsSearching = false;  // "AUTO" finds the device also when it comes later, or on another port
};

// What all drivers of the cabinet share: the port, the search for it, and a thread that makes pass after
// pass. Make one with StartDriver.
class TSerialDriver {
public:
    virtual ~TSerialDriver() = default;

    // False when "AUTO" found no device and doesn't go on, or a needed port doesn't open.
    bool Start(const std::string& port);
    void Stop();                             // every wait ends at once
    void SearchOn() { maySearchOn = true; }  // the station's other devices have their ports by now

    const std::string& PortName() const { return portName; }  // after a search: the one that was found

protected:
    explicit TSerialDriver(TDeviceLine line) : line(std::move(line)) {}

    // One exchange that only this device answers. The search at the start calls it on the owner's thread.
    virtual bool CheckDevicePresent() { return false; }
    virtual void Pass() = 0;

    // A decoder takes the next whole frame out of the received bytes and gives it as an optional. These end
    // as soon as it does.
    template <class Decode>
    auto Receive(Decode decode, int waitMs) {
        const auto end = AnswerDeadline(waitMs);
        auto frame = decode(Received);
        while (!frame && ReadUntil(end)) frame = decode(Received);
        return frame;
    }

    // Drops what is left of earlier answers. `pauseMs` lies between two tries.
    template <class Decode>
    auto Exchange(const TBytes& request, Decode decode, int tries, int waitMs, int pauseMs = 0) {
        decltype(decode(Received)) answer;
        for (int attempt = 0; attempt < tries && !answer && Wait(attempt == 0 ? 0 : pauseMs); ++attempt) {
            DropInput();
            Send(request);
            answer = Receive(decode, waitMs);
        }
        return answer;
    }

    // The decoder of links that speak in single bytes.
    static std::optional<uint8_t> TakeByte(TReceived& received);

    bool Send(const TBytes& bytes);
    bool Send(const std::string& text) { return Send(TBytes(text.begin(), text.end())); }
    void DropInput();

    bool Wait(int ms);                                // false at once on Stop
    void RestLonger(int ms) { furtherRestMs += ms; }  // after this pass; unlike Wait, it costs no wake-up
    bool Stopping() const { return thread.IsQuitting(); }

    // A port whose adapter was pulled out closes by itself.
    bool Reopen(int pauseMs = 0);
    bool KeepOpen();  // opens a closed port, at most once a second; whether it is open

    static void Post(int code, intptr_t data1 = 0, intptr_t data2 = 0);
    void Print(const char* format, ...) const
        __attribute__((format(printf, 2, 3)));  // a line behind the prefix

    platform::SerialPort Port;
    TReceived Received;  // never more than a few frames' worth

private:
    using TDeadline = platform::WorkerThread::Moment;

    static TDeadline AnswerDeadline(int waitMs);
    bool ReadUntil(TDeadline end);  // false when nothing came by then
    bool Open();
    void Close();
    bool Search();
    void MainInThread();

    const TDeviceLine line;
    std::string portName;
    bool isSearchedFor = false;
    std::atomic<bool> maySearchOn{false};
    TStopwatch sinceOpen;
    TDeadline lastEnd;  // of the last wait that ran out
    int furtherRestMs = 0;
    platform::WorkerThread thread;
};

// The running driver, or null when it can't start. It stops before its members go.
template <class Driver, class... Arguments>
std::unique_ptr<Driver> StartDriver(const std::string& port, Arguments&&... arguments) {
    struct TRunning final : Driver {
        using Driver::Driver;
        ~TRunning() override { this->Stop(); }
    };
    auto driver = std::make_unique<TRunning>(std::forward<Arguments>(arguments)...);
    if (!driver->Start(port)) return nullptr;
    return driver;
}
