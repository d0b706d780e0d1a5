#pragma once

#include <arpa/inet.h>
#include <flxmlrpc/XmlRpcValue.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A master for client tests that answers whatever a test tells it to, or nothing.
class TScriptedMaster {
public:
    struct TCall {
        std::string Method;
        std::string Body;
    };
    // The XML within <param>, or a whole <fault>; SILENCE lets the client wait.
    using TAnswer = std::function<std::string(const TCall& call)>;
    static inline const std::string SILENCE = "silence";

    explicit TScriptedMaster(TAnswer answer, int port = 0) : answer(std::move(answer)) {
        listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const int yes = 1;
        setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(listener, 5) != 0)
            std::abort();
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
        Port = ntohs(address.sin_port);
        thread = std::thread([this] { Run(); });
    }
    ~TScriptedMaster() {
        quit = true;
        thread.join();
        close(listener);
    }

    std::vector<TCall> Calls(const std::string& method) {
        std::lock_guard<std::mutex> lock(mutex);
        std::vector<TCall> found;
        for (const TCall& call : calls) {
            if (call.Method == method) found.push_back(call);
        }
        return found;
    }

    int Port = 0;

private:
    static bool Readable(int descriptor) {
        pollfd wait{descriptor, POLLIN, 0};
        return ::poll(&wait, 1, 5) > 0;
    }

    void Run() {
        std::vector<std::thread> connections;
        while (!quit) {
            if (!Readable(listener)) continue;
            connections.emplace_back([this, client = accept(listener, nullptr, nullptr)] {
                while (!quit && Serve(client)) {
                }
                close(client);
            });
        }
        for (std::thread& connection : connections) connection.join();
    }

    bool Serve(int client) {
        std::string request;
        while (request.find("</methodCall>") == std::string::npos) {
            if (quit) return false;
            if (!Readable(client)) continue;
            char bytes[4096];
            const ssize_t count = recv(client, bytes, sizeof bytes, 0);
            if (count <= 0) return false;
            request.append(bytes, static_cast<size_t>(count));
        }
        const size_t name = request.find("<methodName>") + 12;
        const TCall call{request.substr(name, request.find('<', name) - name), request.substr(name)};
        {
            std::lock_guard<std::mutex> lock(mutex);
            calls.push_back(call);
        }
        const std::string value = answer(call);
        if (value == SILENCE) {
            char byte;
            while (!quit && (!Readable(client) || recv(client, &byte, 1, 0) > 0)) {
            }
            return false;
        }
        const bool isFault = value.find("<fault>") == 0;
        const std::string result = isFault ? value : "<params><param>" + value + "</param></params>";
        const std::string body = "<?xml version=\"1.0\"?><methodResponse>" + result + "</methodResponse>";
        const std::string response =
            "HTTP/1.1 200 OK\r\nContent-length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
        return send(client, response.data(), response.size(), MSG_NOSIGNAL) > 0;
    }

    TAnswer answer;
    int listener = -1;
    std::atomic<bool> quit{false};
    std::mutex mutex;
    std::vector<TCall> calls;
    std::thread thread;
};
