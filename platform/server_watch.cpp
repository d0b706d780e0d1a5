#include "platform/server_watch.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>

#include "platform/database_server.h"

namespace platform {
namespace {

int PortOf(const std::string& server) {
    const size_t slash = server.find('/');
    return slash == std::string::npos ? USUAL_DATABASE_PORT : std::atoi(server.c_str() + slash + 1);
}

bool TakesCall(const addrinfo& address, int milliseconds) {
    const int caller = socket(address.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (caller < 0) return true;
    bool isTaken = connect(caller, address.ai_addr, address.ai_addrlen) == 0;
    if (!isTaken && errno == EINPROGRESS) {
        pollfd answer{caller, POLLOUT, 0};
        int error = 0;
        socklen_t size = sizeof error;
        isTaken = poll(&answer, 1, milliseconds) == 1 &&
                  getsockopt(caller, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
    }
    close(caller);
    return isTaken;
}

int PeerPort(int socket) {
    sockaddr_storage peer{};
    socklen_t size = sizeof peer;
    if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) != 0) return -1;
    if (peer.ss_family == AF_INET) return ntohs(reinterpret_cast<sockaddr_in&>(peer).sin_port);
    if (peer.ss_family == AF_INET6) return ntohs(reinterpret_cast<sockaddr_in6&>(peer).sin6_port);
    return -1;
}

}  // namespace

void WatchServer(const std::string& server) {
    const int port = PortOf(server);
    const struct {
        int level, option, value;
    } settings[] = {
        {SOL_SOCKET, SO_KEEPALIVE, 1},          // asks a silent server whether it is there:
        {IPPROTO_TCP, TCP_KEEPIDLE, 3},         // after these seconds,
        {IPPROTO_TCP, TCP_KEEPINTVL, 1},        // then every second,
        {IPPROTO_TCP, TCP_KEEPCNT, 3},          // so often.
        {IPPROTO_TCP, TCP_USER_TIMEOUT, 6000},  // and so many ms it may leave what we send unanswered
    };
    // The client library doesn't tell which socket is its own.
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd", error)) {
        const int socket = std::atoi(file.path().filename().c_str());
        if (PeerPort(socket) != port) continue;
        for (const auto& set : settings)
            setsockopt(socket, set.level, set.option, &set.value, sizeof set.value);
    }
}

bool IsServerReachable(const std::string& server, int milliseconds) {
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const std::string host = server.substr(0, server.find('/'));
    if (getaddrinfo(host.c_str(), std::to_string(PortOf(server)).c_str(), &wanted, &found) != 0) return false;
    bool isReachable = false;
    for (const addrinfo* address = found; address && !isReachable; address = address->ai_next)
        isReachable = TakesCall(*address, milliseconds);
    freeaddrinfo(found);
    return isReachable;
}

}  // namespace platform
