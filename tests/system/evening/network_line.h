#pragma once

#include <atomic>
#include <vector>

#include "tests/system/evening/pace.h"

namespace evening {

// The network between the stations and one port of the master's computer.
class NetworkLine {
public:
    explicit NetworkLine(int serverPort);
    int Port() const { return ends.Port; }

    // What is sent meanwhile arrives afterwards. With only the answers held, the server acts unheard.
    enum class Stall { None, Answers, Everything };
    void Set(Stall now) { stall = now; }
    // Every connection ends, and what was held is lost.
    void Break() { mustBreak = true; }

private:
    struct Connection {
        int Station, Server;
    };
    struct Ends {
        ~Ends();
        int Listener = -1, Port = 0;
        std::vector<Connection> Connections;
    };

    static Ends Listen();
    void Carry();
    void Accept();

    const int serverPort;
    Ends ends;
    std::atomic<Stall> stall{Stall::None};
    std::atomic<bool> mustBreak{false};
    Routine carrier{0, [this] { Carry(); }};
};

}  // namespace evening
