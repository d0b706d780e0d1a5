#include "link/client/whclient_data.h"

#include <flxmlrpc/XmlRpcException.h>

#include <cstdio>
#include <system_error>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "platform/clock.h"

namespace whclientdrv {
namespace {

using std::chrono::milliseconds;
using XmlRpc::XmlRpcException;
using XmlRpc::XmlRpcValue;

constexpr uint32_t PASS_MS = 50;
constexpr uint32_t SILENCE_MS = 5000;
constexpr uint32_t COMMAND_MS = 3000;  // after this a failing command isn't tried again
constexpr uint32_t ANSWERED_PROBE_MS = 200;
constexpr int GOOD_ANSWERS_NEEDED = 11;
constexpr double POLL_TIMEOUT = 1.0;

// In the master's door byte.
constexpr struct {
    int Bit;
    const char *Opened, *Closed;
} DOORS[] = {
    {1, Action::doorOpenCoupola, Action::doorCloseCoupola},
    {2, Action::doorOpenBig, Action::doorCloseBig},
    {4, Action::doorOpenSmall, Action::doorCloseSmall},
    {8, Action::doorOpenLogic, Action::doorCloseLogic},
};

void TellDoorChanges(int before, int now) {
    if (!brix2::pApp) return;
    for (const auto& door : DOORS) {
        if ((before ^ now) & door.Bit)
            brix2::pApp->GenerateAction(now & door.Bit ? door.Opened : door.Closed);
    }
}

void Say(const char* text) {
    std::printf("%s\n", text);
}

}  // namespace

TMyData::TMyData(const std::string& address, int port, bool withGuard)
    : RpcSrvIP(address), Port(port), Client(address, port) {
    ExpectCall(0);
    SAThread.Start([this] { MainInThread(); });
    Say("whclient_drv: Thread started.");
    if (!withGuard) {
        Say("whclient_drv: Guard Thread disabled in configuration.");
        return;
    }
    try {
        GuardThread.Start([this] { MainGuardThread(); });
        Say("whclient_drv: Guard Thread started.");
    } catch (const std::system_error&) {
        Say("whclient_drv: Error creating guard thread.");
    }
}

TMyData::~TMyData() {
    SAThread.TellToQuit();
    GuardThread.TellToQuit();
    Client.Stop();
    if (GuardThread.IsRunning()) {
        Say("whclient_drv: Waiting for guard thread to finish.");
        GuardThread.Stop();
        Say("whclient_drv: Guard thread terminated.");
    }
    Say("whclient_drv: Waiting for main thread to finish.");
    SAThread.Stop();
    Say("whclient_drv: Main thread terminated.");
}

std::shared_ptr<TRpcCommand> TMyData::Append(const std::string& method, const XmlRpcValue& input,
                                             double timeoutSeconds, TRpcCommand::TKind kind) {
    auto command = std::make_shared<TRpcCommand>(method, input, timeoutSeconds, kind);
    return RpcCommandQueue.With([&](auto& queue) {
        if (queue.size() >= MAX_COMMANDS) return std::shared_ptr<TRpcCommand>();
        queue.push_back(command);
        return command;
    });
}

void TMyData::MainInThread() {
    uint32_t lastCall = platform::Ticks();
    ValidResponseTimestamp = lastCall;
    // Polling is due in every second pass only, and the one between isn't worth waking up for.
    const auto isPolling = [this] { return CurrentState == &TMyData::stateWheelhostPoll && !OnEntry; };
    while (SAThread.Wait(milliseconds(isPolling() ? 2 * PASS_MS : PASS_MS))) {
        ExpectCall(0);
        const bool isHurried = IsAnswerAwaited && CurrentState != &TMyData::stateCommunicationError;
        if (MyUtils::IsTime(lastCall, PollTime, true) || isHurried) (this->*CurrentState)();
        if (JudgeSilence && CurrentState != &TMyData::stateCommunicationError &&
            MyUtils::IsTime(ValidResponseTimestamp, SILENCE_MS, false)) {
            brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE, "whclient main Timeout occoured");
            SetNextState(&TMyData::stateCommunicationError);
        }
    }
}

// The poll thread holds no lock for longer than a copy, so all that can keep it is a call that doesn't end.
void TMyData::MainGuardThread() {
    for (milliseconds pause{3000}; GuardThread.Wait(pause); pause = milliseconds(5000)) {
        const int late = static_cast<int>(platform::Ticks() - ExpectedSignOfLife);
        if (late <= 0 || !ExportedData.Get().ServerCommunicationOK) continue;
        const std::string text = "whclient_drv: ERROR: SA Thread stalled - was restarted.";
        Client.Interrupt();
        brix2::logman::WriteLog(brix2::LS_DRIVER | brix2::LT_WARNING, text);
        Say(text.c_str());
    }
}

void TMyData::ExpectCall(double timeoutSeconds) {
    ExpectedSignOfLife = platform::Ticks() + static_cast<uint32_t>(timeoutSeconds * 1000) + SILENCE_MS;
}

void TMyData::SetNextState(TState state) {
    CurrentState = state;
    OnEntry = true;
    PollTime = PASS_MS + 1;
    StateEnteredTime = platform::Ticks();
}

void TMyData::MasterAnswered() {
    ValidResponseTimestamp = platform::Ticks();
}

bool TMyData::Call(const std::string& method, const XmlRpcValue& input, XmlRpcValue& answer) {
    ExpectCall(POLL_TIMEOUT);
    return Client.Call(method, input, answer, POLL_TIMEOUT);
}

void TMyData::stateInit() {
    std::printf("Connecting to Wheelhost on %s:%d ... OK!\n", RpcSrvIP.c_str(), Port);
    MasterAnswered();
    SetNextState(&TMyData::stateWheelhostPoll);
}

void TMyData::stateWheelhostPoll() {
    TExportedData wanted = ExportedData.Get();
    if (wanted.GamePollTime < 10) {
        Say("***XML-RPCClient: Warining pStateData->GamePollTime<10");
        wanted.GamePollTime = 250;
    }
    // After a command both polls are due at once.
    const bool isAwaited = IsAnswerAwaited.exchange(false);
    if (MyUtils::IsTime(LastGameStatusPollTime, wanted.GamePollTime, true) || OnEntry || isAwaited) {
        LastGameStatusPollTime = platform::Ticks();
        PollGame();
        JudgeSilence = true;
    }
    if (wanted.CylinderPollTime != 0 &&
        (MyUtils::IsTime(LastCylinderPollTime, wanted.CylinderPollTime, true) || OnEntry)) {
        LastCylinderPollTime = platform::Ticks();
        PollCylinder();
    }
    OnEntry = false;
    const bool commandWaits = RpcCommandQueue.With([](const auto& queue) { return !queue.empty(); });
    // Tries at a master who has just gone would only use it up.
    const bool wasAnswered = static_cast<int32_t>(ValidResponseTimestamp - LastGameStatusPollTime) >= 0;
    if (commandWaits && wasAnswered) SetNextState(&TMyData::stateExecuteRpcCommand);
}

void TMyData::PollGame() {
    const int flags = ExportedData.With([](TExportedData& data) {
        const int taken =
            (data.isBetPlaced ? 1 : 0) + (data.isCreditOnTable ? 2 : 0) + (data.doesStakeWait ? 4 : 0);
        data.isBetPlaced = data.isCreditOnTable = false;
        return taken;
    });
    const uint32_t askedAt = platform::Ticks();
    XmlRpcValue answer;
    if (!Call("GetGameState", flags, answer)) {
        brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE, "whclient: XMLRPC GetGameState() request failed.");
        return;
    }
    MasterAnswered();
    const int size = answer.getType() == XmlRpcValue::TypeArray ? answer.size() : 0;
    int doorsBefore = 0, doors = 0;
    bool wereBetsOpen = false, areBetsOpen = false;
    GameStatus.With([&](TGameStatus& status) {
        doorsBefore = status.DoorStatusByte;
        wereBetsOpen = AreBetsOpen(status.GamePhase);
        try {
            DecodeGameStatus(answer, status);
        } catch (const XmlRpcException& error) {
            std::printf("XmlRpcException %s,%d, XmlRpcOutput.size=%d\n", error.getMessage().c_str(),
                        error.getCode(), size);
        }
        doors = status.DoorStatusByte;
        areBetsOpen = AreBetsOpen(status.GamePhase);
    });
    TellDoorChanges(doorsBefore, doors);
    ExportedData.With([&](TExportedData& data) {
        data.ServerCommunicationOK = true;
        data.GameStatusResponseSize = size;
        data.GameAskedAt = askedAt;
        // A station that hangs or can't play has none in the next throw.
        if (areBetsOpen && !wereBetsOpen) data.doesStakeWait = false;
    });
}

void TMyData::PollCylinder() {
    XmlRpcValue answer;
    if (!Call("GetCylinderState", {}, answer)) {
        brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE,
                                "whclient: XMLRPC GetCylinderState() request failed.");
        return;
    }
    MasterAnswered();
    try {
        CylinderStatus.With([&](TCylinderStatus& status) { DecodeCylinderStatus(answer, status); });
    } catch (const XmlRpcException& error) {
        std::printf("XmlRpcException %s,%d in GetCylinderState\n", error.getMessage().c_str(),
                    error.getCode());
    }
    ExportedData.With([](TExportedData& data) { data.ServerCommunicationOK = true; });
}

void TMyData::stateExecuteRpcCommand() {
    PollTime = 100;
    const auto command = RpcCommandQueue.With([](const auto& queue) { return queue.front(); });
    // A slow script is no silent master: the next poll tells.
    JudgeSilence = false;
    ExpectCall(command->XmlRpcOnExecuteTimeoutSeconds);
    const int result = command->Execute(Client);
    if (result == TRpcCommand::MASTER_GONE) return SetNextState(&TMyData::stateWheelhostPoll);
    if (result < 0) {
        if (!MyUtils::IsTime(StateEnteredTime, COMMAND_MS, false)) return;
        command->GiveUp();
        brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE, 0, "whclient: command '%s' failed.",
                                command->ProcedureName.c_str());
    } else if (command->WasExecuted()) {
        MasterAnswered();
    }
    RpcCommandQueue.With([](auto& queue) { queue.pop_front(); });
    SetNextState(&TMyData::stateWheelhostPoll);
}

void TMyData::stateCommunicationError() {
    const uint32_t trialTime = ExportedData.Get().TrialTime;
    if (OnEntry) {
        OnEntry = false;
        brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE, "whclient: Communication error!");
        PollTime = trialTime;
        GoodAnswers = 0;
        ExportedData.With([](TExportedData& data) { data.ServerCommunicationOK = false; });
        GameStatus.With([](TGameStatus& status) { status.GamePhase = CB_COMMUNICATION_ERROR_STATE; });
        return;
    }
    // Several a second would bury everything else in a night.
    const bool isTold = trialTime >= TRIAL_MS;
    if (isTold)
        std::printf("Connecting to Wheelhost on %s:%d ... OK!\nTrying to communicate... ", RpcSrvIP.c_str(),
                    Port);
    Client.Disconnect();
    XmlRpcValue answer;
    if (!Call("GetGameState", {}, answer)) {
        PollTime = trialTime;
        GoodAnswers = 0;
        if (isTold) Say("Error");
        return;
    }
    NoteWinNumber(answer);
    PollTime = ANSWERED_PROBE_MS;
    std::printf("%d. response ok.\n", ++GoodAnswers);
    if (GoodAnswers < GOOD_ANSWERS_NEEDED) return;
    DropOrders();
    MasterAnswered();
    brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE, "whclient: Communication OK!");
    ExportedData.With([](TExportedData& data) { data.ServerCommunicationOK = true; });
    SetNextState(&TMyData::stateWheelhostPoll);
}

// The game may be over before the master is trusted again.
void TMyData::NoteWinNumber(const XmlRpcValue& answer) {
    TGameStatus told;
    try {
        DecodeGameStatus(answer, told);
    } catch (const XmlRpcException&) {
        return;
    }
    GameStatus.With([&](TGameStatus& status) {
        if (told.GameID == status.GameID && told.WinNumber != NO_GAME_WIN_NUMBER)
            status.WinNumber = told.WinNumber;
    });
}

// They were given just before the master went away.
void TMyData::DropOrders() {
    RpcCommandQueue.With([](auto& queue) {
        for (const auto& command : queue)
            if (command->Kind == TRpcCommand::ORDER) command->GiveUp();
    });
}

}  // namespace whclientdrv
