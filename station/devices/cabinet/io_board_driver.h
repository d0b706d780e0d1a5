#pragma once

#include <array>
#include <ctime>

#include "link/guarded.h"
#include "station/devices/cabinet/io_board_protocol.h"
#include "station/devices/serial/command_queue.h"
#include "station/devices/serial/driver_state.h"
#include "station/devices/serial/serial_driver.h"

namespace cntswbatdrv {

constexpr int COUNTERS = 8;
constexpr int MAX_PULSES = 65535;
constexpr uint8_t BOARD_COUNTER[COUNTERS] = {0, 1, 2, 5, 3, 7, 4, 6};

struct TSettings {
    bool CheckCommonWires = false;
    int HalfPulseTime = 14;  // ms
    std::string OldGamesDir{};
};

// The cabinet's I/O board: four doors, four keys, the mechanical counters, a clock and its battery.
class TDriver : public TSerialDriver {
public:
    explicit TDriver(TSettings settings);

    int GetSwitchStatus() const;  // input i in bit i
    std::string FirmwareVersion() const { return firmwareVersion.Get(); }

    // Counters 0 to 7. 0 queued; -1 bad arguments; -2 the board isn't there; -3 too much is waiting.
    int CounterIncrement(int counter, int pulses);
    int CounterClear(int counter);
    int ClearCounterErrors() { return Queue({cntswserial::CMD_CLR_CNT_ER}); }
    int EnableCounters() { return Queue({cntswserial::CMD_EN_CNT}); }
    int DisableCounters() { return Queue({cntswserial::CMD_DIS_CNT}); }

    // The pulses that were queued for that counter and have never been on the line.
    int64_t WaitingPulses(int counter) const { return waitingPulses.at(BOARD_COUNTER[counter]); }

private:
    using TMessage = cntswserial::TMessage;
    enum class State { CommunicationError, StatusRequest };

    struct TRequest {
        TMessage Message;
        uint8_t Sequence = 0;
        int Sendings = 0;
        int Refusals = 0;
    };

    bool CheckDevicePresent() override;
    void Pass() override;
    void StateCommunicationError();
    void StateStatusRequest();

    int Queue(TMessage command);
    void CountWaiting(const TMessage& command, int sign);
    void QueueOnce(uint8_t command);
    void Plan(uint8_t command);
    TRequest NextRequest();
    TRequest Number(TMessage message) { return {std::move(message), sequence++}; }
    std::optional<TMessage> Ask(TRequest& request, int tries, int waitMs);
    std::optional<TMessage> AskMeanwhile(uint8_t question);
    std::optional<TMessage> Identify();
    bool Settle();
    void LetSwitchesPass();

    void Connect(const TBytes& identity);
    void TakeAnswer(const TMessage& answer);
    void TakeSwitchEvent(const TBytes& data);
    void TakeLevels(int now);
    void TakeBattery(const TBytes& data);
    void TakeCounterStatus(const TBytes& data);
    void HandleSwitchEvent(int now, int before, time_t time);

    const TSettings settings;
    TCommandQueue<TMessage> commands;
    std::array<std::atomic<int64_t>, COUNTERS> waitingPulses{};  // by the board's counter
    std::atomic<bool> communicationOK{true};
    std::atomic<bool> wasLost{false};
    std::atomic<bool> levelsKnown{false};
    std::atomic<int> levels{0xF0};  // doors closed, keys up
    TGuarded<std::string> firmwareVersion;

    // The driver's thread only.
    TDriverState<State> state{State::CommunicationError};
    std::deque<uint8_t> planned;  // its own commands that go first, each at most once
    // The board knows a repetition only by the number before it: no other is sent until this is settled.
    std::optional<TRequest> unsettled;
    std::optional<TRequest> postponed;  // one that the board hasn't taken, and that none may overtake
    uint8_t sequence = 0;
    int cyclesSinceSwitches = 0;
    int duplicates = 0;
    TStopwatch sinceGood;
    TStopwatch sinceCounterStatus;
    bool eventsAreFresh = false;
    bool countersEnabled = false;
    bool commonWiresOK = true;
    uint8_t wireErrors = 0;
};

}  // namespace cntswbatdrv
