#include "link/server/rpc_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/eventfd.h>
#include <sys/select.h>
#include <sys/socket.h>
#include <sys/timerfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>
#include <utility>

#include "platform/clock.h"

using XmlRpc::XmlRpcDispatch;
using XmlRpc::XmlRpcValue;

namespace {

constexpr int BACKLOG = 64;  // all stations come at once when a master has been restarted

// A call has a few plain parameters. The library's parser goes one level deeper in its stack with every value
// inside a value, so a text with many tags isn't given to it.
constexpr int MAX_TAGS = 200;

}  // namespace

TMyRpcServer::TMyRpcServer(TRpcMethods& methods)
    : methods(methods),
      timer(timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC), _disp),
      wake(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC), _disp) {
    _disp.addSource(&timer, XmlRpcDispatch::ReadableEvent);
    _disp.addSource(&wake, XmlRpcDispatch::ReadableEvent);
}

TMyRpcServer::~TMyRpcServer() {
    for (const auto& call : slowCalls) call->Thread.join();
    while (!connections.empty()) connections.back()->close();
    _disp.removeSource(&timer);
    _disp.removeSource(&wake);
    close();
    shutdown();
}

int TMyRpcServer::OpenListener(const std::string& address, int port) {
    sockaddr_in wanted{};
    wanted.sin_family = AF_INET;
    wanted.sin_port = htons(static_cast<uint16_t>(port));
    wanted.sin_addr.s_addr = htonl(INADDR_ANY);
    if (!address.empty() && inet_pton(AF_INET, address.c_str(), &wanted.sin_addr) != 1) return -EINVAL;

    // Not the library's own: scripts that live on would inherit its sockets and keep the port.
    const int listener = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    if (bind(listener, reinterpret_cast<const sockaddr*>(&wanted), sizeof wanted) != 0 ||
        listen(listener, BACKLOG) != 0) {
        const int reason = errno;
        ::close(listener);
        return -reason;
    }
    return listener;
}

bool TMyRpcServer::Listen(const std::string& address, int port) {
    const int listener = OpenListener(address, port);
    if (listener < 0) return false;
    setfd(listener);
    _disp.addSource(this, XmlRpcDispatch::ReadableEvent);
    return true;
}

void TMyRpcServer::ServeFor(uint32_t milliseconds) {
    // Not the library's own time limit: that goes by the wall clock, which the stations may set.
    itimerspec end{};
    end.it_value.tv_sec = milliseconds / 1000;
    end.it_value.tv_nsec = milliseconds % 1000 * 1000000L + 1;
    timerfd_settime(timer.getfd(), 0, &end, nullptr);
    work(-1);
    AnswerSlowCalls();
    CloseUnwanted();
}

void TMyRpcServer::Wake() {
    const uint64_t one = 1;
    if (write(wake.getfd(), &one, sizeof one) < 0) return;  // full: it is awake already
}

int TMyRpcServer::TakeAcceptedCount() {
    return std::exchange(accepted, 0);
}

unsigned TMyRpcServer::handleEvent(unsigned) {
    const int socket = accept4(getfd(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (socket >= FD_SETSIZE) {  // the dispatcher can't watch it
        ::close(socket);
    } else if (socket >= 0) {
        ++accepted;
        connections.push_back(new TRpcConnection(socket, *this));
        dispatchConnection(connections.back());
    }
    roomNeeded = connections.size() > MAX_CONNECTIONS || (socket < 0 && (errno == EMFILE || errno == ENFILE));
    if (roomNeeded) exit();  // it is made between two rounds
    return XmlRpcDispatch::ReadableEvent;
}

std::string TMyRpcServer::Serve(TRpcConnection& connection, const std::string& request) {
    if (std::count(request.begin(), request.end(), '<') > MAX_TAGS)
        return generateFaultResponse("too many values");
    XmlRpcValue parameters;
    const std::string method = parseRequest(request, parameters);
    if (!TRpcMethods::IsMethod(method)) return generateFaultResponse(method + ": unknown method name");
    if (!TRpcMethods::IsSlow(method)) return Response(methods.Execute(method, parameters));
    return StartSlowCall(connection, method, parameters) ? "" : Response(TRpcMethods::Failure(method));
}

// An unset result goes out as a parameter without a value, which clients take for a failed call.
std::string TMyRpcServer::Response(const XmlRpcValue& result) {
    return generateResponse(result.toXml());
}

bool TMyRpcServer::StartSlowCall(TRpcConnection& connection, const std::string& method,
                                 const XmlRpcValue& parameters) {
    if (slowCalls.size() >= MAX_SLOW_CALLS) return false;
    auto call = std::make_unique<TSlowCall>();
    call->Connection = &connection;
    try {
        call->Thread = std::thread([this, method, parameters, state = call.get()] {
            state->Result = methods.Execute(method, parameters);
            state->Done = true;
            Wake();
        });
    } catch (const std::system_error&) {
        return false;
    }
    slowCalls.push_back(std::move(call));
    return true;
}

void TMyRpcServer::AnswerSlowCalls() {
    for (size_t i = 0; i < slowCalls.size();) {
        if (!slowCalls[i]->Done) {
            ++i;
            continue;
        }
        const std::unique_ptr<TSlowCall> call = std::move(slowCalls[i]);
        slowCalls.erase(slowCalls.begin() + static_cast<ptrdiff_t>(i));
        call->Thread.join();
        if (call->Connection == nullptr) continue;
        if (call->Connection->Respond(Response(call->Result))) {
            _disp.setSourceEvents(call->Connection, call->Connection->WantedEvents());
        } else {
            call->Connection->close();
        }
    }
}

void TMyRpcServer::CloseUnwanted() {
    const uint32_t now = platform::Ticks();
    const std::vector<TRpcConnection*> all = connections;
    for (TRpcConnection* connection : all) {
        if (connection->IsOverdue(now)) connection->close();
    }
    if (std::exchange(roomNeeded, false) && !connections.empty()) {
        // A station asks four times a second: whoever has been quiet longest is none.
        const auto quietest = std::max_element(connections.begin(), connections.end(),
                                               [now](const TRpcConnection* a, const TRpcConnection* b) {
                                                   return now - a->QuietSince() < now - b->QuietSince();
                                               });
        (*quietest)->close();
    }
}

void TMyRpcServer::Forget(TRpcConnection& connection) {
    connections.erase(std::remove(connections.begin(), connections.end(), &connection), connections.end());
    for (const auto& call : slowCalls) {
        if (call->Connection == &connection) call->Connection = nullptr;
    }
}
