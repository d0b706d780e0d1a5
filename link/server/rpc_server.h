#pragma once

#include <flxmlrpc/XmlRpcServer.h>

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "link/server/rpc_connection.h"
#include "link/server/rpc_methods.h"
#include "link/wake_source.h"

// The XML-RPC server: many connections on one thread. A method that may take long runs on a thread of its own
// while the others are answered.
class TMyRpcServer : public XmlRpc::XmlRpcServer {
public:
    explicit TMyRpcServer(TRpcMethods& methods);
    ~TMyRpcServer() override;  // waits for the slow calls

    bool Listen(const std::string& address, int port);
    // A socket that listens there; below 0 the reason, as errno has it, why there is none.
    static int OpenListener(const std::string& address, int port);
    // Serves for about that long, or until Wake.
    void ServeFor(uint32_t milliseconds);
    void Wake();              // any thread
    int TakeAcceptedCount();  // connections since the last call

    // For the connections: the response, or "" when it follows later.
    std::string Serve(TRpcConnection& connection, const std::string& request);
    void Forget(TRpcConnection& connection);

    static constexpr size_t MAX_CONNECTIONS = 200;
    static constexpr size_t MAX_SLOW_CALLS = 64;

private:
    struct TSlowCall {
        TRpcConnection* Connection;  // null once that is closed
        XmlRpc::XmlRpcValue Result;
        std::atomic<bool> Done{false};
        std::thread Thread;
    };

    unsigned handleEvent(unsigned eventType) override;
    std::string Response(const XmlRpc::XmlRpcValue& result);
    bool StartSlowCall(TRpcConnection& connection, const std::string& method,
                       const XmlRpc::XmlRpcValue& parameters);
    void AnswerSlowCalls();
    void CloseUnwanted();  // never while the dispatcher is at work: it keeps the connections in hand

    TRpcMethods& methods;
    TWakeSource timer;
    TWakeSource wake;
    std::vector<TRpcConnection*> connections;
    std::vector<std::unique_ptr<TSlowCall>> slowCalls;
    int accepted = 0;
    bool roomNeeded = false;
};
