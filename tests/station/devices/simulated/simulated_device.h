#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <mutex>
#include <random>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "station/devices/serial/device_clock.h"

// What a bad cable does to the device's frames: each to about one in so many, 0 to none.
struct TLineFaults {
    int LoseOneIn = 0;
    int DamageOneIn = 0;
    int DelayOneIn = 0;
    int DelayMs = 300;
};

// A device of the cabinet at the other end of a pseudo-terminal. Make one as TPlugged<Device>.
class TSimulatedDevice {
public:
    using TFrame = std::vector<uint8_t>;
    using TInput = std::deque<uint8_t>;

    virtual ~TSimulatedDevice() = default;

    const std::string& Port() const { return port; }  // a link that outlives unplugging

    void SetSilent(bool on);  // the cable is cut: the device works on, but nothing passes either way
    bool IsSilent() const { return Lock(), silent; }
    void Unplug();  // the adapter is pulled: the port is gone too
    void Plug();
    void SetPower(bool on);
    void SetFaults(const TLineFaults& faults);
    void LoseAnswers(int count);        // the next ones; the device acts all the same
    void SendRaw(const TFrame& bytes);  // noise, or a frame of the test's own

    // "silent", "talk", "unplug", "plug", "off", "on", "faults N", "late MS", "lose N" and the device's own.
    // False: unknown.
    bool Order(const std::string& order);

    // Held while the hooks below run. A device's own operations take it too.
    std::unique_lock<std::recursive_mutex> Lock() const { return std::unique_lock(mutex); }

protected:
    // Takes whole requests out of `input` and leaves an unfinished one.
    virtual void OnReceived(TInput& input) = 0;
    virtual void OnTick() {}  // about every 10 ms while it has power
    virtual void OnPowerOff() {}
    virtual void OnPowerOn() {}  // not at the first start
    virtual bool OnOrder(const std::string& /*verb*/, const std::vector<long long>& /*numbers*/) {
        return false;
    }

    void Send(TFrame frame);  // through the line's faults
    int Baud() const;         // that the program has set
    bool HasPower() const { return power; }
    bool HasLine() const { return !silent && terminal >= 0; }

    void Start(const std::string& link);
    void Stop();

private:
    struct TWaitingFrame {
        int64_t DueMs;
        TFrame Bytes;
    };

    void Run();
    bool Listen();
    void SendWhatIsDue();
    bool Happens(int oneIn);

    mutable std::recursive_mutex mutex;
    std::string port;
    int terminal = -1;
    bool silent = false;
    bool power = true;
    TLineFaults faults;
    int answersToLose = 0;
    std::mt19937 chance{20240607};
    TInput input;
    std::deque<TWaitingFrame> output;
    std::atomic<bool> stopping{false};
    std::thread worker;
};

// The device at work behind the port `link`: TPlugged<TSimulatedGen2> printer(folder + "/dev/ttyS1").
template <class Device>
class TPlugged final : public Device {
public:
    template <class... Arguments>
    explicit TPlugged(const std::string& link, Arguments&&... arguments)
        : Device(std::forward<Arguments>(arguments)...) {
        this->Start(link);
    }
    ~TPlugged() override { this->Stop(); }
};
