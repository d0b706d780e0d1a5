#pragma once

#include <flxmlrpc/XmlRpcValue.h>

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <string>

class TMasterClient;

// One call to the master, tried up to five times. The thread that sends it and a caller that waits for the
// answer share it; no lock is held while a try is under way.
class TRpcCommand {
public:
    // What the station has to tell waits for a master that is away. What a person has ordered doesn't: hours
    // later nobody expects it any more.
    enum TKind { NEWS, ORDER };

    // An array is sent as one parameter for each element, an unset value as none.
    TRpcCommand(const std::string& procedureName, const XmlRpc::XmlRpcValue& input, double timeoutSeconds,
                TKind kind);

    // One try: 0 when the command is answered or has failed for good, negative when it may be tried again,
    // and MASTER_GONE when that has to wait until he answers a poll.
    static constexpr int MASTER_GONE = -3;
    int Execute(TMasterClient& client);
    void GiveUp();

    // True when the master has answered within that time.
    bool WaitForAnswer(uint32_t milliseconds);
    int GetResult(XmlRpc::XmlRpcValue& value) const;  // 0, or -1 without an answer
    bool WasExecuted() const { return Executed; }
    bool IsFault() const { return Failed; }

    static constexpr int MaxRetries = 5;
    const std::string ProcedureName;
    const double XmlRpcOnExecuteTimeoutSeconds;  // of one try
    const TKind Kind;

private:
    void Finish(bool success, const XmlRpc::XmlRpcValue& result);

    const XmlRpc::XmlRpcValue InputValues;
    int Retries = 0;
    std::atomic<bool> Executed{false};
    std::atomic<bool> Failed{false};

    mutable std::mutex mutex;
    std::condition_variable finished;
    XmlRpc::XmlRpcValue ResultValues;
};
