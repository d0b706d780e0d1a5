#pragma once

#include <flxmlrpc/XmlRpcClient.h>
#include <flxmlrpc/XmlRpcValue.h>

#include <atomic>
#include <string>

#include "link/wake_source.h"

// The connection to a master. One thread calls; any other may interrupt.
class TMasterClient : private XmlRpc::XmlRpcClient {
public:
    TMasterClient(const std::string& host, int port);
    ~TMasterClient() override;

    // True for an answer with a value. Ends within that time even when the machine's clock is set meanwhile.
    bool Call(const std::string& method, const XmlRpc::XmlRpcValue& parameters, XmlRpc::XmlRpcValue& result,
              double timeoutSeconds);
    // The last call was sent whole, and its time ran out: the master may carry it out yet.
    bool MayBeCarriedOut() const { return isUnanswered; }
    // The last call got an answer without a value, or a fault.
    bool IsRefused() const { return isRefused; }
    void Disconnect() { close(); }  // the next call connects anew
    void Interrupt();               // the running call fails at once
    void Stop();                    // and so does every later one

private:
    unsigned handleEvent(unsigned eventType) override;
    bool doConnect() override;

    TWakeSource timer;
    bool isUnanswered = false, isRefused = false;
    std::atomic<bool> stopped{false};
};
