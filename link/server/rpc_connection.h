#pragma once

#include <flxmlrpc/XmlRpcServerConnection.h>

#include <cstdint>
#include <string>

#include "link/server/http_request.h"

class TMyRpcServer;

// One client's connection. It reads and writes a piece at a time, so that none keeps the others waiting.
class TRpcConnection : public XmlRpc::XmlRpcServerConnection {
public:
    TRpcConnection(int socket, TMyRpcServer& server);
    ~TRpcConnection() override;

    unsigned handleEvent(unsigned eventType) override;

    // The answer to a call that was made elsewhere. False when the connection is done.
    bool Respond(const std::string& text);

    unsigned WantedEvents() const;

    // Has begun a request, or been sent an answer, and doesn't get on with it.
    bool IsOverdue(uint32_t now) const;
    uint32_t QuietSince() const { return lastRequest; }

    static constexpr uint32_t MAX_TRANSFER_MS = 10000;

private:
    enum TPhase { READING, CALLING, WRITING };

    // Each answers false when the connection is done.
    bool Read();
    bool Write();
    bool ServeAndWrite();  // as far as it goes without waiting
    void StartWriting(const std::string& text);

    TMyRpcServer& server;
    THttpRequests requests;
    std::string response;
    size_t written = 0;
    TPhase phase = READING;
    bool keepAlive = true;
    uint32_t transferSince;  // of the request or answer on its way
    uint32_t lastRequest;
};
