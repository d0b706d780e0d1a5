#include <flxmlrpc/XmlRpcException.h>

#include <chrono>
#include <thread>

#include "framework/formatted.h"
#include "link/access_code.h"
#include "link/client/file_param_script.h"
#include "link/client/whclient_data.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"

namespace whclientdrv {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;
using XmlRpc::XmlRpcException;
using XmlRpc::XmlRpcValue;

constexpr double TRY_TIMEOUT = 2.0;
constexpr uint32_t ANSWER_MS = 3000;
constexpr double LONGEST_SCRIPT_SECONDS = 65;  // the master ends it after 60
constexpr uint32_t SET_FILE_PARAM_MS = 100;

template <class... Values>
XmlRpcValue Parameters(const Values&... values) {
    return XmlRpcValue::ValueArray{XmlRpcValue(values)...};
}

int Queue(TMyData* handle, const char* method, const XmlRpcValue& input, TRpcCommand::TKind kind) {
    return handle->Append(method, input, TRY_TIMEOUT, kind) ? RET_SUCCESS : RET_DEVICE_BUSY;
}

int Tell(TMyData* handle, const char* method, const XmlRpcValue& input) {
    return handle ? Queue(handle, method, input, TRpcCommand::NEWS) : RET_WRONG_INPUT_PARAMS;
}

// The link takes five seconds to give a master up, so it is asked once more.
int Order(TMyData* handle, const char* method, const XmlRpcValue& input = {}) {
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    return DoesMasterAnswer(handle) ? Queue(handle, method, input, TRpcCommand::ORDER) : RET_MASTER_AWAY;
}

int NumberAt(int index, const XmlRpcValue& answer) {
    try {
        return int(answer[index]);
    } catch (const XmlRpcException&) {
        return -1;
    }
}

// What a master says to an order for its game. One that has a wheel never answers -2 to what stations order.
int GameAnswer(const XmlRpcValue& answer) {
    constexpr int HAS_NO_WHEEL = -2;
    const int told = NumberAt(0, answer);
    return told == HAS_NO_WHEEL ? RET_WHEEL_IS_ELSEWHERE : told;
}

// An order whose answer is waited for. It has none when the master refuses.
int OrderAndWait(TMyData* handle, const char* method, const XmlRpcValue& input, XmlRpcValue& answer) {
    if (!DoesMasterAnswer(handle)) return RET_MASTER_AWAY;
    const auto command = handle->Append(method, input, TRY_TIMEOUT, TRpcCommand::ORDER);
    if (!command) return RET_DEVICE_BUSY;
    const auto end = steady_clock::now() + milliseconds(ANSWER_MS * handle->Patience);
    while (!command->WaitForAnswer(5) && !command->IsFault()) {
        if (steady_clock::now() >= end) return command->GiveUp(), RET_MASTER_AWAY;
        handle->IsAnswerAwaited = true;
    }
    command->GetResult(answer);
    return RET_SUCCESS;
}

// The commands that answer with text have the same words for what went wrong.
template <class Read>
std::string AskText(TMyData* handle, const char* method, const XmlRpcValue& input, double tryTimeout,
                    uint32_t waitMs, Read read) {
    const auto command = handle->Append(method, input, tryTimeout * handle->Patience, TRpcCommand::ORDER);
    if (!command) return "!Error2!";
    XmlRpcValue answer;
    if (!command->WaitForAnswer(waitMs * handle->Patience) || command->GetResult(answer) != 0) {
        command->GiveUp();  // whoever was told that it failed doesn't expect it to happen later
        return "!timeout!";
    }
    try {
        return read(const_cast<const XmlRpcValue&>(answer));
    } catch (const XmlRpcException&) {
        return "!Error3!";
    }
}

std::string ScriptOutput(const XmlRpcValue& answer) {
    if (int(answer[0]) != 0 || answer.size() < 2) return "!Error3!";
    if (answer.size() < 3) return "!NoData!";
    return static_cast<const std::string&>(answer[2]);
}

// The link takes five seconds to give a master up. And one without his board only keeps the counts, until
// somebody starts him anew.
bool IsCountSafeWithMaster(TMyData* handle) {
    constexpr uint32_t FRESH_MS = 1000;
    const uint32_t age = platform::Ticks() - handle->ExportedData.Get().GameAskedAt;
    const int phase = GamePhase(handle);  // also tells a lost link
    return phase != CB_COMMUNICATION_ERROR_STATE && phase != GAME_INIT_STATE &&
           age <= FRESH_MS * handle->Patience;
}

constexpr size_t MAX_SMS = 1023;

}  // namespace

// It is the players' key: their screen doesn't wait for the proof.
int GameStart(TMyData* handle) {
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    return IsServerCommunicationOK(handle) ? Queue(handle, "GameStart", {}, TRpcCommand::ORDER)
                                           : RET_MASTER_AWAY;
}

// clang-format off
int PauseGame(TMyData* handle)          { return Order(handle, "PauseSA"); }
int RestartGame(TMyData* handle)        { return Order(handle, "RestartGame"); }
int ResetGame(TMyData* handle)          { return Order(handle, "ResetSA"); }
int OpenCylinderCover(TMyData* handle)  { return Order(handle, "OpenCylinder"); }
int CloseCylinderCover(TMyData* handle) { return Order(handle, "CloseCylinder"); }
int StopCylinderCover(TMyData* handle)  { return Order(handle, "StopCylinderDoor"); }
int RaiseDrum(TMyData* handle)          { return Order(handle, "RaiseDrum"); }
// clang-format on

// Without the access code the master may refuse it.
int ContinueGame(TMyData* handle) {
    constexpr int TAKEN_AS_START_PRESS = -3;
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    XmlRpcValue answer;
    const int result = OrderAndWait(handle, "GameContinue", Parameters(AccessCode()), answer);
    if (result != RET_SUCCESS) return result;
    if (!answer.valid()) return RET_MASTER_AWAY;
    const int told = GameAnswer(answer);
    return told == TAKEN_AS_START_PRESS ? RET_SUCCESS : told;
}

// "ResumeSA" carries no access code, and reports success also where nothing goes on without it.
int ResumeGame(TMyData* handle) {
    return ContinueGame(handle);
}

int SetMotorSpeed(TMyData* handle, uint16_t ToSpeed, int16_t StartAtWinNumber) {
    return Order(handle, "SetMotorSpeed", Parameters(int(ToSpeed), int(StartAtWinNumber)));
}

int SetMotorSpeedRegister(TMyData* handle, uint8_t SpeedRegisterValue, int16_t StartAtWinNumber) {
    return Order(handle, "SetMotorSpeedRaw", Parameters(int(SpeedRegisterValue), int(StartAtWinNumber)));
}

int Blow(TMyData* handle, unsigned BlowForMs, int16_t StartAtWinNumber) {
    return Order(handle, "StartBlow", Parameters(int(BlowForMs), int(StartAtWinNumber)));
}

int GenerateStationEvent(TMyData* handle, TStationEvent Code, unsigned EventData) {
    return Tell(handle, "GenerateStationEvent", Parameters(int(Code), int(EventData)));
}

int SetAfterGameFinishState(TMyData* handle, int PhaseIndex) {
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    XmlRpcValue answer;
    const int result = OrderAndWait(handle, "SetAfterGameFinishState", PhaseIndex, answer);
    return result == RET_SUCCESS ? GameAnswer(answer) : result;
}

int SetNextPhase(TMyData* handle, int PhaseNumber) {
    return Order(handle, "SetNextPhase", PhaseNumber);
}

int SetTime(TMyData* handle, int minute, int hour, int day, int month, int year) {
    return Order(handle, "SetDateTime", Parameters(day, month, year, hour, minute, AccessCode()));
}

int ExecuteBashScriptDetach(TMyData* handle, const std::string& Script) {
    if (handle == nullptr || Script.empty()) return RET_WRONG_INPUT_PARAMS;
    XmlRpcValue answer;
    const int result = OrderAndWait(handle, "RunScriptDetach", Parameters(Script, AccessCode()), answer);
    return result == RET_SUCCESS && NumberAt(0, answer) != 0 ? RET_MASTER_REFUSES : result;
}

std::future<int> RunScriptAside(TMyData* handle, const std::string& Script) {
    std::packaged_task<int()> run(
        [host = handle->RpcSrvIP, port = handle->Port, input = Parameters(Script, AccessCode())] {
            TMasterClient client(host, port);
            XmlRpcValue answer;
            if (!client.Call("RunScript", input, answer, LONGEST_SCRIPT_SECONDS))
                return client.IsRefused() ? RET_MASTER_REFUSES : RET_MASTER_AWAY;
            if (NumberAt(0, answer) != 0) return -1;
            const int exitCode = NumberAt(1, answer);
            return exitCode < 0 ? RET_MASTER_AWAY : exitCode;  // it took too long
        });
    std::future<int> exitCode = run.get_future();
    std::thread(std::move(run)).detach();
    return exitCode;
}

int TellByScript(TMyData* handle, const std::string& Script) {
    return Tell(handle, "RunScriptDetach", Parameters(Script, AccessCode()));
}

int SendSMS(TMyData* handle, const std::string& Message) {
    return Tell(handle, "SendSMS", Message);
}

int SendSMSInfo(TMyData* handle, const std::string& Message) {
    return Tell(handle, "SendSMSInfo", Message);
}

int SendSMSWarnig(TMyData* handle, const std::string& Message) {
    return Tell(handle, "SendSMSWarning", Message);
}

int SendSMSError(TMyData* handle, const std::string& Message) {
    return Tell(handle, "SendSMSError", Message);
}

int SendSMS(TMyData* handle, const char* format, ...) {
    if (format == nullptr) return RET_WRONG_INPUT_PARAMS;
    FORMAT_ARGUMENTS(text, format);
    return SendSMS(handle, text.substr(0, MAX_SMS));
}

int SendSMSInfo(TMyData* handle, const char* format, ...) {
    if (format == nullptr) return RET_WRONG_INPUT_PARAMS;
    FORMAT_ARGUMENTS(text, format);
    return SendSMSInfo(handle, text.substr(0, MAX_SMS));
}

int SendSMSWarnig(TMyData* handle, const char* format, ...) {
    if (format == nullptr) return RET_WRONG_INPUT_PARAMS;
    FORMAT_ARGUMENTS(text, format);
    return SendSMSWarnig(handle, text.substr(0, MAX_SMS));
}

int SendSMSError(TMyData* handle, const char* format, ...) {
    if (format == nullptr) return RET_WRONG_INPUT_PARAMS;
    FORMAT_ARGUMENTS(text, format);
    return SendSMSError(handle, text.substr(0, MAX_SMS));
}

int CurrentTimestamp(TMyData* handle) {
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    if (!IsServerCommunicationOK(handle)) return 0;
    const auto command = handle->Append("GetTimestamp", {}, TRY_TIMEOUT, TRpcCommand::ORDER);
    if (!command) return RET_DEVICE_BUSY;
    XmlRpcValue answer;
    if (!command->WaitForAnswer(ANSWER_MS) || command->GetResult(answer) != 0) return 0;
    try {
        return int(answer[0]);
    } catch (const XmlRpcException&) {
        return 0;
    }
}

int IncrementGlobalMecanicalCounter(TMyData* handle, int CounterIndex, int Counts, bool WaitForResponse) {
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    if (Counts == 0) return 0;
    if (!IsCountSafeWithMaster(handle)) return RET_MASTER_AWAY;
    const auto command =
        handle->Append("IncCounters", Parameters(CounterIndex, Counts), TRY_TIMEOUT, TRpcCommand::NEWS);
    if (!command) return RET_DEVICE_BUSY;
    if (!WaitForResponse) return 0;
    XmlRpcValue answer;
    if (!command->WaitForAnswer(ANSWER_MS) || command->GetResult(answer) != 0) return -4;
    try {
        return int(answer[0]);
    } catch (const XmlRpcException&) {
        return -5;
    }
}

std::string PopLogHistory(TMyData* handle, uint32_t TimeoutMS) {
    if (handle == nullptr) return "";
    return AskText(handle, "PopLogHistory", {}, TimeoutMS / 1000 + 1, TimeoutMS,
                   [](const XmlRpcValue& answer) {
                       std::string lines;
                       for (int i = 0; i < answer.size(); ++i)
                           lines += static_cast<const std::string&>(answer[i]);
                       return lines;
                   });
}

std::string ExecuteBashScript(TMyData* handle, const std::string& Script, uint32_t TimeoutMS) {
    if (handle == nullptr || Script.empty()) return "";
    return AskText(handle, "RunScript", Parameters(Script, AccessCode()), TimeoutMS / 1000.0 + 1, TimeoutMS,
                   ScriptOutput);
}

std::string ReadByScript(TMyData* handle, const std::string& Script, uint32_t TimeoutMS) {
    if (handle == nullptr) return "";
    TMasterClient client(handle->RpcSrvIP, handle->Port);
    XmlRpcValue answer;
    if (!client.Call("RunScript", Parameters(Script, AccessCode()), answer,
                     TimeoutMS / 1000.0 * handle->Patience))
        return "!timeout!";
    try {
        return ScriptOutput(answer);
    } catch (const XmlRpcException&) {
        return "!Error3!";
    }
}

std::string GetFileParam(TMyData* handle, const std::string& FileName, const std::string& ParamName,
                         bool IsString, const std::string& ParseFields) {
    if (FileName.empty() || ParamName.empty()) return "";
    return ExecuteBashScript(handle, GetFileParamScript(FileName, ParamName, IsString, ParseFields),
                             ANSWER_MS);
}

int SetFileParam(TMyData* handle, const std::string& FileName, const std::string& ParamName,
                 const std::string& NewValue, bool IsString, const std::string& PrependString,
                 const std::string& AppendString) {
    if (handle == nullptr || FileName.empty() || ParamName.empty() || NewValue.empty())
        return RET_WRONG_INPUT_PARAMS;
    const std::string script =
        SetFileParamScript(FileName, ParamName, NewValue, IsString, PrependString, AppendString);
    const auto command = handle->Append("RunScript", Parameters(script, AccessCode()),
                                        SET_FILE_PARAM_MS / 1000.0 + 1, TRpcCommand::ORDER);
    if (!command) return RET_DEVICE_BUSY;
    command->WaitForAnswer(SET_FILE_PARAM_MS);
    return RET_SUCCESS;
}

}  // namespace whclientdrv
