#include "tests/system/evening/network_line.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

namespace evening {
namespace {

sockaddr_in LocalHost(int port) {
    return {AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
}

bool Pass(int from, int to) {
    char packet[65536];
    const ssize_t size = recv(from, packet, sizeof packet, 0);
    return size > 0 && send(to, packet, static_cast<size_t>(size), MSG_NOSIGNAL) == size;
}

}  // namespace

NetworkLine::NetworkLine(int serverPort) : serverPort(serverPort), ends(Listen()) {}

NetworkLine::Ends NetworkLine::Listen() {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in own = LocalHost(0);
    socklen_t size = sizeof own;
    if (bind(listener, reinterpret_cast<sockaddr*>(&own), size) != 0 || listen(listener, 64) != 0 ||
        getsockname(listener, reinterpret_cast<sockaddr*>(&own), &size) != 0)
        throw std::runtime_error("No port for the line");
    return {listener, ntohs(own.sin_port), {}};
}

NetworkLine::Ends::~Ends() {
    close(Listener);
    for (const auto& [station, server] : Connections) close(station), close(server);
}

void NetworkLine::Carry() {
    const bool breaks = mustBreak.exchange(false);
    const Stall now = stall;
    std::vector<pollfd> sockets = {{now == Stall::Everything ? -1 : ends.Listener, POLLIN, 0}};
    for (const auto& [station, server] : ends.Connections) {
        sockets.push_back({now == Stall::Everything ? -1 : station, POLLIN, 0});
        sockets.push_back({now == Stall::None ? server : -1, POLLIN, 0});
    }
    poll(sockets.data(), sockets.size(), 20);

    std::vector<Connection> open;
    const pollfd* news = &sockets[1];
    for (const auto& [station, server] : ends.Connections) {
        if (breaks || (news[0].revents && !Pass(station, server)) ||
            (news[1].revents && !Pass(server, station)))
            close(station), close(server);
        else
            open.push_back({station, server});
        news += 2;
    }
    ends.Connections = open;
    if (sockets[0].revents) Accept();
}

void NetworkLine::Accept() {
    const int station = accept4(ends.Listener, nullptr, nullptr, SOCK_CLOEXEC);
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    for (const int end : {station, server}) setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    const sockaddr_in address = LocalHost(serverPort);
    if (station >= 0 && connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
        ends.Connections.push_back({station, server});
    else
        close(station), close(server);
}

}  // namespace evening
