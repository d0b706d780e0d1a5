#pragma once

#include <functional>
#include <string>

// The master's server for its stations, on a thread of its own. It works on the modules "GameMan1",
// "CBDriver" and "JackpotServer1", which must be registered before Init, and watches at start-up that enough
// stations connect.
namespace rpcsrv {

struct TMyData;

// What the server needs of the master besides its modules. Everything may be called on any thread.
struct TSettings {
    std::string ListenAddress;  // "" for all interfaces
    std::string AccessCode;     // for scripts and the clock; "" takes the setting of link/access_code.h
    // The master's mechanical counters: answers the count that the board took.
    std::function<int(int counterIndex, int counts)> IncrementCounter;
    // What an older master tells differently in "GetGameState": a shorter answer, and another element 10.
    int GameStateLength = 32;
    std::function<int()> GameStateElement10;  // empty: 1 when the wheel is at rest
};

constexpr bool IsServable(int port) {
    return port > 1023 && port <= 65535;
}
// 0 when a server could have that port now, else the reason as errno has it.
int PortFault(const std::string& listenAddress, int port);

// Null for a port up to 1023, without a board module, or when no thread can be started. A port that is taken
// is tried again until it is free.
TMyData* Init(int Port, int NoResetMinRPCConnections, int ResetInitialGracePeriodSeconds,
              const TSettings& settings = {});
int Destroy(TMyData* handle);  // -1 for null; waits for running scripts

}  // namespace rpcsrv
