#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>

#include "link/client/master_client.h"
#include "link/client/rpc_command.h"
#include "link/client/whclientdrv.h"
#include "link/cylinder_status.h"
#include "link/game_status.h"
#include "link/guarded.h"
#include "platform/worker_thread.h"

namespace whclientdrv {

constexpr uint32_t TRIAL_MS = 5000;

// What callers and the poll thread share besides the two answers.
struct TExportedData {
    bool ServerCommunicationOK = false;
    uint32_t CylinderPollTime = 0;  // ms; 0 is no poll
    uint32_t GamePollTime = 250;    // ms
    uint32_t TrialTime = TRIAL_MS;  // from a failed trial to the next, while the master is gone
    int GameStatusResponseSize = 0;
    bool isCreditOnTable = false;
    bool isBetPlaced = false;
    bool doesStakeWait = false;
    uint32_t GameAskedAt = 0;  // ticks; of the last question that was answered
};

constexpr size_t MAX_COMMANDS = 100;

// A client with its threads. The poll thread calls the current state every PollTime ms.
struct TMyData {
    TMyData(const std::string& address, int port, bool withGuard);
    ~TMyData();

    // Null when the queue is full.
    std::shared_ptr<TRpcCommand> Append(const std::string& method, const XmlRpc::XmlRpcValue& input,
                                        double timeoutSeconds, TRpcCommand::TKind kind);

    const std::string RpcSrvIP;
    const int Port;
    TGuarded<TGameStatus> GameStatus;
    TGuarded<TCylinderStatus> CylinderStatus;
    TGuarded<TExportedData> ExportedData;
    TGuarded<std::deque<std::shared_ptr<TRpcCommand>>> RpcCommandQueue;
    std::atomic<bool> IsAnswerAwaited{false};  // the next poll is due at once
    std::atomic<uint32_t> Patience{1};  // for tests on a busy machine: callers wait that many times as long

private:
    using TState = void (TMyData::*)();

    void MainInThread();
    void MainGuardThread();

    void SetNextState(TState state);
    void stateInit();
    void stateWheelhostPoll();
    void stateExecuteRpcCommand();
    void stateCommunicationError();
    void DropOrders();

    bool Call(const std::string& method, const XmlRpc::XmlRpcValue& input, XmlRpc::XmlRpcValue& answer);
    void PollGame();
    void PollCylinder();
    void NoteWinNumber(const XmlRpc::XmlRpcValue& answer);
    void MasterAnswered();
    void ExpectCall(double timeoutSeconds);

    TMasterClient Client;

    // The poll thread's own.
    TState CurrentState = &TMyData::stateInit;
    bool OnEntry = true;
    uint32_t PollTime = 100;
    uint32_t StateEnteredTime = 0;
    uint32_t ValidResponseTimestamp = 0;  // the master's last answer
    bool JudgeSilence = true;             // off from a command to the next poll
    uint32_t LastGameStatusPollTime = 0;
    uint32_t LastCylinderPollTime = 0;
    int GoodAnswers = 0;

    std::atomic<uint32_t> ExpectedSignOfLife{0};  // ticks by which the poll thread must have come round
    platform::WorkerThread SAThread;
    platform::WorkerThread GuardThread;
};

}  // namespace whclientdrv
