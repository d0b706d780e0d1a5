#include "link/client/rpc_command.h"

#include <algorithm>
#include <chrono>
#include <iterator>

#include "link/client/master_client.h"

using XmlRpc::XmlRpcValue;

namespace {

// A second one of these is another player's start press, or more on a meter. A master that has only stood
// finds every try waiting.
bool IsCounted(const std::string& method) {
    constexpr const char* COUNTED[] = {"GameStart", "GameContinue", "ResumeSA", "SetAfterGameFinishState",
                                       "IncCounters"};
    return std::find(std::begin(COUNTED), std::end(COUNTED), method) != std::end(COUNTED);
}

}  // namespace

TRpcCommand::TRpcCommand(const std::string& procedureName, const XmlRpcValue& input, double timeoutSeconds,
                         TKind kind)
    : ProcedureName(procedureName),
      XmlRpcOnExecuteTimeoutSeconds(timeoutSeconds),
      Kind(kind),
      InputValues(input) {}

int TRpcCommand::Execute(TMasterClient& client) {
    if (std::lock_guard<std::mutex> lock(mutex); Failed) return 0;  // its caller has given it up
    XmlRpcValue result;
    const bool success = client.Call(ProcedureName, InputValues, result, XmlRpcOnExecuteTimeoutSeconds);
    // A meter's count waits for a master who didn't get it.
    const bool isUnsent = !success && !client.MayBeCarriedOut() && !client.IsRefused();
    if (isUnsent && ProcedureName == "IncCounters") return MASTER_GONE;
    const bool mayRepeat = !client.MayBeCarriedOut() || !IsCounted(ProcedureName);
    if (!success && mayRepeat && ++Retries < MaxRetries) return -2;
    Finish(success, result);
    return 0;
}

void TRpcCommand::GiveUp() {
    Finish(false, {});
}

bool TRpcCommand::WaitForAnswer(uint32_t milliseconds) {
    std::unique_lock<std::mutex> lock(mutex);
    finished.wait_for(lock, std::chrono::milliseconds(milliseconds), [this] { return Executed || Failed; });
    return Executed;
}

int TRpcCommand::GetResult(XmlRpcValue& value) const {
    std::lock_guard<std::mutex> lock(mutex);
    if (!Executed) return -1;
    value = ResultValues;
    return 0;
}

void TRpcCommand::Finish(bool success, const XmlRpcValue& result) {
    {
        std::lock_guard<std::mutex> lock(mutex);
        ResultValues = result;
        (success ? Executed : Failed) = true;
    }
    finished.notify_all();
}
