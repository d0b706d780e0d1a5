#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "master/drivers/board_driver.h"
#include "master/drivers/board_link.h"
#include "platform/worker_thread.h"

// Module "CBDriver_ver3": the version 3 control board on a serial port. A thread of its own talks to the
// board; callers only queue commands and read the last report.
class TCB3Driver : public TBoardDriver {
public:
    ~TCB3Driver() override;

    int Load(void* data) override;  // the port's name, a const char*
    int Unload() override;

    int SetUniversalRelay() override;
    int ResetUniversalRelay() override;
    int CounterIncrement(int counter, int count) override;
    bool IsDrumCommandPending() override;
    bool IsBusy() override;
    std::string GetPort() override;

    struct TTimes {  // ms
        uint32_t PollEvery = 50;
        uint32_t RetryEvery = 500;  // while the board is out of reach
        uint32_t WarnAfter = 8000;
        uint32_t TimeOut = 16000;
    };
    TTimes Times;  // to be changed before Load only

protected:
    // The states of the link. Each is called once per cycle of the thread and names its successor.
    using TState = void (TCB3Driver::*)();
    virtual void stateUpdateFirmware();
    virtual void stateReadDeviceConfigurationFromEEPROM();
    virtual void stateResetDevice();
    virtual void stateStatusRequest();
    virtual void stateCommunicationError();

    virtual bool HasConfigurationTimeLimit() const { return true; }
    virtual const char* ErrorText(TBoardError error) const;
    virtual void LogCommandRefused(const easyserial::TMessage& command, const easyserial::TMessage& answer);
    // `answer` is the command byte of what came back, 0 for nothing.
    virtual void LogCommandFailed(const easyserial::TMessage& command, int answer);

    // One pass of the thread. How long it rests then, in ms.
    uint32_t Pass();
    virtual void StartThread();
    // Nothing when the board doesn't answer.
    virtual std::optional<easyserial::TMessage> Ask(const easyserial::TMessage& request, int tries);

    std::optional<easyserial::TMessage> AskWatching(const easyserial::TMessage& request, int tries);
    void MissAnswer();

    void SetNextState(TState state);
    bool IsFirstPass() { return std::exchange(firstPass, false); }
    uint32_t TimeInState() const;

    static constexpr size_t QUEUE_MAX = 100;

    bool SendQueuedCommand();  // true when the board has answered one
    void RequestStatus();
    void AskForLostEvents();
    bool IsKnown(const easyserial::TMessage& event) const;
    void WatchLink();

    int Send(easyserial::TMessage message) override;

private:
    struct TQueuedCommand {
        easyserial::TMessage Message;
        uint32_t QueuedAt;
        std::optional<uint32_t> FirstSent{};
        bool IsKnownToBoard = false;  // perhaps
    };

    std::optional<easyserial::TMessage> NextCommand();
    bool AddToWaitingCount(int counter, int count);
    bool IsGivenUp(const TQueuedCommand& command) const;
    bool UploadFirmware(const std::string& file);
    void IdentifyBoard();
    void TakeReport(const TBoardStatus& report);
    void LogErrors(uint16_t errors);
    void TakeEvent(const easyserial::TMessage& event);
    void LoseLink();
    int SwitchRelay(bool on);
    void RestoreRelay(const TBoardStatus& report);
    void RestoreSpeed();

    std::string port;
    std::unique_ptr<TBoardLink> link;

    // Used by the thread alone.
    TState nextState = nullptr;
    bool firstPass = true;
    uint32_t stateSince = 0;
    uint32_t pollPeriod = 0;
    uint32_t lastValidExchange = 0;
    bool isAnswerLost = false;
    struct TEvent {
        uint8_t Id;
        uint32_t HappenedAt;
    };
    TEvent lastEvent{};
    int configurationIndex = 0;
    bool configurationKnown = false;
    bool relayChecked = false;
    bool isCountsTurn = false;
    std::optional<easyserial::TMessage> runningRaise;  // taken by the board, and not ended
    std::optional<easyserial::TMessage> runningSpeed;  // the last that the board has taken
    TBoardStatus lastReport;
    std::array<std::optional<uint32_t>, BOARD_ERRORS> errorSeenAt;  // ticks

    std::mutex commandQueueMutex;
    std::deque<TQueuedCommand> commandQueue;
    bool linkDown = false;
    std::optional<bool> relayWanted;

    platform::WorkerThread thread;
};
