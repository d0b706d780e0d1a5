#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "platform/database_connection.h"

// The network cable between a station and its database server. It can be told to break after any packet: what
// the station sent may then have reached the server or not, and the answer never comes.
class CutLine {
public:
    explicit CutLine(const platform::DatabaseAddress& server) : address(server) {
        serverPort = std::stoi(server.Server.substr(server.Server.find('/') + 1));
        listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in own = LocalHost(0);
        socklen_t size = sizeof own;
        if (bind(listener, reinterpret_cast<sockaddr*>(&own), size) != 0 || listen(listener, 8) != 0 ||
            getsockname(listener, reinterpret_cast<sockaddr*>(&own), &size) != 0)
            throw std::runtime_error("No port for the line");
        address.Server = "127.0.0.1/" + std::to_string(ntohs(own.sin_port));
        thread = std::thread([this] { Carry(); });
    }
    ~CutLine() {
        ended = true;
        thread.join();
        close(listener);
    }
    CutLine(const CutLine&) = delete;
    CutLine& operator=(const CutLine&) = delete;

    const platform::DatabaseAddress& StationSide() const { return address; }

    // Breaks every connection once that many more packets have passed, in both directions together.
    void CutAfter(int packets) { left = packets; }
    void Heal() { left = NEVER; }
    bool WasCut() const { return left <= 0; }

    // The server's answers, each of which the station has waited for.
    int Answers() const { return answers; }
    void DelayAnswers(int ms) { delayMs = ms; }

private:
    static constexpr int NEVER = 1 << 30;

    struct Pair {
        int station, server;
    };

    static sockaddr_in LocalHost(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<uint16_t>(port));
        return address;
    }

    static void Close(Pair& pair) {
        close(pair.station);
        close(pair.server);
        pair = {-1, -1};
    }

    bool Pass(int from, int to, bool isAnswer) {
        char packet[65536];
        const ssize_t size = recv(from, packet, sizeof packet, 0);
        if (!isAnswer) {
            wasAsked = true;
        } else if (std::exchange(wasAsked, false)) {
            ++answers;
            std::this_thread::sleep_for(std::chrono::milliseconds(delayMs));
        }
        if (size <= 0 || left <= 0) return false;
        const bool isLast = --left <= 0;  // before it arrives, since the receiver may count anew then
        for (ssize_t sent = 0; sent < size;) {
            const ssize_t now = send(to, packet + sent, static_cast<size_t>(size - sent), MSG_NOSIGNAL);
            if (now <= 0) return false;
            sent += now;
        }
        return !isLast;
    }

    void Carry() {
        std::vector<Pair> pairs;
        while (!ended) {
            std::vector<pollfd> sockets = {{listener, POLLIN, 0}};
            for (const Pair& pair : pairs) {
                sockets.push_back({pair.station, POLLIN, 0});
                sockets.push_back({pair.server, POLLIN, 0});
            }
            poll(sockets.data(), sockets.size(), 20);
            for (size_t i = 0; i < pairs.size(); ++i) {
                const bool fromStation = sockets[1 + 2 * i].revents != 0;
                const bool fromServer = sockets[2 + 2 * i].revents != 0;
                if ((fromStation && !Pass(pairs[i].station, pairs[i].server, false)) ||
                    (fromServer && pairs[i].station >= 0 && !Pass(pairs[i].server, pairs[i].station, true)))
                    Close(pairs[i]);
            }
            if (left <= 0)
                for (Pair& pair : pairs)
                    if (pair.station >= 0) Close(pair);
            std::vector<Pair> open;
            for (const Pair& pair : pairs)
                if (pair.station >= 0) open.push_back(pair);
            pairs = open;
            if (sockets[0].revents == 0) continue;
            Pair pair{accept4(listener, nullptr, nullptr, SOCK_CLOEXEC),
                      socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)};
            const sockaddr_in server = LocalHost(serverPort);
            if (left <= 0 ||
                connect(pair.server, reinterpret_cast<const sockaddr*>(&server), sizeof server) != 0)
                Close(pair);
            else
                pairs.push_back(pair);
        }
        for (Pair& pair : pairs) Close(pair);
    }

    platform::DatabaseAddress address;
    int serverPort;
    int listener;
    std::atomic<int> left{NEVER};
    std::atomic<int> answers{0};
    std::atomic<int> delayMs{0};
    bool wasAsked = false;
    std::atomic<bool> ended{false};
    std::thread thread;
};
