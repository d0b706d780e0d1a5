#include "link/server/rpc_connection.h"

#include <flxmlrpc/XmlRpcDispatch.h>
#include <sys/socket.h>

#include <cerrno>

#include "link/server/rpc_server.h"
#include "platform/clock.h"

using XmlRpc::XmlRpcDispatch;

namespace {

bool WouldBlock() {
    return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR;
}

}  // namespace

TRpcConnection::TRpcConnection(int socket, TMyRpcServer& owner)
    : XmlRpcServerConnection(socket, &owner, true),
      server(owner),
      transferSince(platform::Ticks()),
      lastRequest(transferSince) {}

TRpcConnection::~TRpcConnection() {
    server.Forget(*this);
}

unsigned TRpcConnection::handleEvent(unsigned eventType) {
    if (eventType == XmlRpcDispatch::Exception) return 0;
    return (phase == WRITING || Read()) && ServeAndWrite() ? WantedEvents() : 0;
}

unsigned TRpcConnection::WantedEvents() const {
    switch (phase) {
        case READING:
            return XmlRpcDispatch::ReadableEvent;
        case WRITING:
            return XmlRpcDispatch::WritableEvent;
        case CALLING:
            break;
    }
    return XmlRpcDispatch::Exception;  // nothing is wanted of the client until the call is done
}

bool TRpcConnection::Respond(const std::string& text) {
    StartWriting(text);
    return ServeAndWrite();
}

bool TRpcConnection::IsOverdue(uint32_t now) const {
    const bool idle = phase == CALLING || (phase == READING && requests.IsEmpty());
    return !idle && now - transferSince > MAX_TRANSFER_MS;
}

bool TRpcConnection::Read() {
    char bytes[16 * 1024];
    const ssize_t count = recv(getfd(), bytes, sizeof bytes, 0);
    if (count < 0) return WouldBlock();
    if (count == 0) return false;
    if (requests.IsEmpty()) transferSince = platform::Ticks();
    requests.Add(bytes, static_cast<size_t>(count));
    return true;
}

bool TRpcConnection::Write() {
    const ssize_t count = send(getfd(), response.data() + written, response.size() - written, MSG_NOSIGNAL);
    if (count < 0) return WouldBlock();
    written += static_cast<size_t>(count);
    if (written < response.size()) return true;
    phase = READING;
    transferSince = platform::Ticks();
    return keepAlive;
}

void TRpcConnection::StartWriting(const std::string& text) {
    response = text;
    written = 0;
    phase = WRITING;
    transferSince = platform::Ticks();
}

bool TRpcConnection::ServeAndWrite() {
    for (;;) {
        if (phase == WRITING) {
            if (!Write()) return false;
            if (phase == WRITING) return true;
        }
        std::string request;
        switch (requests.Take(request, keepAlive)) {
            case THttpRequests::INCOMPLETE:
                return true;
            case THttpRequests::REFUSED:
                return false;
            case THttpRequests::COMPLETE:
                break;
        }
        lastRequest = platform::Ticks();
        phase = CALLING;
        const std::string answer = server.Serve(*this, request);
        if (answer.empty()) return true;
        StartWriting(answer);
    }
}
