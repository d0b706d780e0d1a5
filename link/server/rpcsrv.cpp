#include "link/server/rpcsrv.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <system_error>

#include "framework/log_manager.h"
#include "link/server/rpc_methods.h"
#include "link/server/rpc_server.h"
#include "link/server/station_watchdog.h"
#include "master/drivers/vcb_driver.h"
#include "platform/clock.h"
#include "platform/worker_thread.h"

namespace rpcsrv {
namespace {

constexpr uint32_t PASS_MS = 1000;
constexpr uint32_t BIND_AGAIN_MS = 3000;

}  // namespace

struct TMyData {
    TMyData(int port, int minimumClients, int graceSeconds, const TSettings& settings)
        : Port(port),
          NoRestartMinClients(minimumClients),
          InitialGracePeriod(static_cast<uint32_t>(std::clamp(graceSeconds, 0, 1000000)) * 1000),
          ListenAddress(settings.ListenAddress),
          Methods(settings),
          RPCServer(Methods) {}

    void MainInThreadRPCServer();
    bool WaitForPort();
    void Watch(TStationWatchdog& watchdog);

    const int Port;
    const int NoRestartMinClients;
    const uint32_t InitialGracePeriod;  // ms
    const std::string ListenAddress;
    TRpcMethods Methods;
    TMyRpcServer RPCServer;
    platform::WorkerThread Thread;
};

bool TMyData::WaitForPort() {
    while (!Thread.IsQuitting()) {
        if (RPCServer.Listen(ListenAddress, Port)) {
            std::printf("rpcsrv thread: Listening for RPC connections on port:%d!\n\n", Port);
            return true;
        }
        std::printf("rpcsrv thread: Can not bind and listen on port:%d!\n\n", Port);
        brix2::logman::WriteLog(brix2::LT_ERROR, 0, "rpcsrv thread: Can not bind and listen on port:%d!",
                                Port);
        RPCServer.ServeFor(BIND_AGAIN_MS);
    }
    return false;
}

void TMyData::Watch(TStationWatchdog& watchdog) {
    for (int count = RPCServer.TakeAcceptedCount(); count > 0; --count) watchdog.OnConnection();
    switch (watchdog.Step(platform::Ticks())) {
        case TStationWatchdog::NOTHING:
            break;
        case TStationWatchdog::POWER_OFF:
            Methods.Board().ResetUniversalRelay();
            brix2::logman::WriteLog(
                brix2::LT_WARNING,
                "Playstations did not connect in last 60 seconds, trying to restart them.");
            break;
        case TStationWatchdog::POWER_ON:
            Methods.Board().SetUniversalRelay();
            break;
    }
}

void TMyData::MainInThreadRPCServer() {
    if (!WaitForPort()) return;
    TStationWatchdog watchdog(NoRestartMinClients, InitialGracePeriod, platform::Ticks());
    while (!Thread.IsQuitting()) {
        try {
            RPCServer.ServeFor(PASS_MS);
            Watch(watchdog);
        } catch (const std::exception&) {
            std::printf("RPCThread exception1\n");
        }
    }
    if (watchdog.IsPowerOff()) Methods.Board().SetUniversalRelay();
    std::printf("rpcsrv thread: Port:%d closed!\n\n", Port);
}

int PortFault(const std::string& listenAddress, int port) {
    const int listener = TMyRpcServer::OpenListener(listenAddress, port);
    if (listener < 0) return -listener;
    close(listener);
    return 0;
}

TMyData* Init(int Port, int NoResetMinRPCConnections, int ResetInitialGracePeriodSeconds,
              const TSettings& settings) {
    if (!IsServable(Port)) return nullptr;
    try {
        auto data = std::make_unique<TMyData>(Port, NoResetMinRPCConnections, ResetInitialGracePeriodSeconds,
                                              settings);
        if (!data->Methods.HasBoard()) {
            std::printf("wheelhost: ERROR: RPCServer can not get modules pointers. Exiting...\n");
            return nullptr;
        }
        data->Thread.Start([&started = *data] { started.MainInThreadRPCServer(); });
        std::printf("rpcsrv: Thread started.\n");
        return data.release();
    } catch (const std::system_error&) {
        std::printf("rpcsrv: Can not start thread.\n");
        return nullptr;
    }
}

int Destroy(TMyData* handle) {
    if (handle == nullptr) return -1;
    std::printf("rpcsrv: Waiting for thread to finish.\n");
    handle->Thread.TellToQuit();
    handle->RPCServer.Wake();
    handle->Thread.Stop();
    std::printf("rpcsrv: Thread terminated.\n");
    delete handle;
    return 0;
}

}  // namespace rpcsrv
