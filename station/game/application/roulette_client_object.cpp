#include "station/game/application/roulette_client_object.h"

#include <signal.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <utility>

#include "framework/log_time.h"
#include "framework/my_utils.h"
#include "framework/quit_signal_handler.h"
#include "framework/return_codes.h"
#include "link/client/whclientdrv.h"
#include "platform/machine.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/application/station_version.h"

using namespace brix2;

namespace {

constexpr unsigned LEVEL_MASK = 0xFF;
constexpr unsigned CRASH_SECONDS = 10;
constexpr size_t LEVEL_AT = LOG_TIME_LENGTH + 1;

}  // namespace

TRouletteClientObject::TRouletteClientObject(TStationFormat format, std::vector<TStationModule> modules)
    : format(format), moduleList(std::move(modules)) {
    ApplicationName = STATION_PROGRAM;
    VersionString = STATION_VERSION;
    NoticeString = "Please play responsibly.";
    ClientIP = "192.168.0.249";
    MasterIP = "192.168.0.254";
    RouletteIP = "192.168.0.0";
    OutputToConsole = false;  // until the start is over
    pRouletteClient = this;
}

// --- Parameters live in the database

int TRouletteClientObject::OnRequestValue(const std::string& userAddress, const std::string& name,
                                          std::string& value, std::string& caption,
                                          std::string& description) {
    if (!pGameDBSrv) return 0;
    const int result = pGameDBSrv->_GetParamForIP(userAddress.empty() ? ClientIP : userAddress, name, nullptr,
                                                  &value, &caption, &description, DEFAULT_LANGUAGE);
    if (result >= 0) return 1;
    return result == -1 ? 0 : result;
}

int TRouletteClientObject::OnStoreValue(const std::string& userAddress, const std::string& name,
                                        const std::string& value, const std::string& caption,
                                        const std::string& description, bool quiet) {
    if (!pGameDBSrv) return 0;
    // Most modules read the number, and a row that has one would keep it.
    int64_t number = 0;
    const char* const end = value.data() + value.size();
    const auto read = std::from_chars(value.data(), end, number);
    const bool isNumber = read.ec == std::errc() && read.ptr == end;
    const int result =
        pGameDBSrv->_SetParam(userAddress.empty() ? ClientIP : userAddress, PlaystationName, name,
                              isNumber ? std::optional(number) : std::nullopt, value.c_str(), caption.c_str(),
                              description.c_str(), DEFAULT_LANGUAGE, !quiet);
    return result < 0 && !pGameDBSrv->isConnected() ? RET_CONNECTION_ERROR : result;
}

// --- The log goes to the database too, a burst of lines in one transaction

void TRouletteClientObject::OnWriteLog(const TLogEntry& entry, int entriesLeft) {
    if (pConsole && pConsole->Visible)
        pConsole->Write(reinterpret_cast<const unsigned char*>(entry.Line.data()),
                        static_cast<int>(entry.Line.size()));
    if (!pGameDBSrv) return;
    if ((entry.LogType & LEVEL_MASK) != LT_CONSOLE_MESSAGE) {
        if (entriesLeft != 0 && !logTransaction && !pGameDBSrv->IsTransactionStarted()) {
            logTransaction = true;
            pGameDBSrv->StartTransaction();
        }
        // From the blank before the level on.
        const std::string text = entry.Line.size() > LEVEL_AT ? entry.Line.substr(LEVEL_AT) : entry.Line;
        pGameDBSrv->WriteLog(ClientIP, entry.GameId, entry.LogType, text);
    }
    if (entriesLeft == 0 && logTransaction) {
        logTransaction = false;
        pGameDBSrv->CommitTransaction();
    }
}

// --- Signals

bool TRouletteClientObject::SignalHandler(int signal) {
    switch (signal) {
        case SIGTERM:
            // A station that is told to end does so in order, like one that is interrupted.
            isToldToEnd = Terminate = true;
            return true;
        case SIGHUP:
        case SIGINT:
        case SIGQUIT:
            isToldToEnd = true;
            return false;
        default:
            alarm(CRASH_SECONDS);  // should even the little that follows a crash get stuck
            ReportSignal(signal);
            platform::RestartMachineAfterCrash();
            return false;
    }
}

// --- End

void TRouletteClientObject::EndModules(TStationModule::TEnd when) {
    for (const TStationModule& module : InOrderOf(&TStationModule::EndPlace, moduleList)) {
        if (module.End != when) continue;
        if (TAppModule* ended = GetModuleByName(module.Name)) ended->Destroy();
    }
}

int TRouletteClientObject::Destroy() {
    if (GetParam("POWER_STATE")->AsString() == "POWER_ON") {
        SetParam("POWER_STATE", "APP_QUIT", true);
        Poll();
    }
    endsInPowerOff = GetParam("POWER_STATE")->AsString() == "SHUTDOWN_ROULETTE";
    pConsole = nullptr;
    EndModules(TStationModule::ALWAYS);
    TParamMan::Poll();  // what the devices noted last
    // Money and devices are safe by now, and a cabinet is up again the sooner. Elsewhere everything ends in
    // order first.
    if (platform::IsCabinet()) EndMachine();

    EndModules(TStationModule::ELSEWHERE);
    TLogManager::Destroy();
    EndModules(TStationModule::AFTER_LOG);
    whclientdrv::Destroy(hWhClient);
    hWhClient = nullptr;
    if (TGameDBSrv* database = std::exchange(pGameDBSrv, nullptr)) database->Destroy();
    CloseAudio();
    pScreen = nullptr;  // SDL frees it
    SDL_Quit();
    EndMachine();
    platform::EndProgram(EXIT_SUCCESS);
    return -1;
}

// Whoever told the station to end has the say over its machine, which may be going down already.
void TRouletteClientObject::EndMachine() {
    if (isToldToEnd) return;
    if (endsInPowerOff)
        platform::PowerOffMachine();
    else
        platform::RestartMachine();
}

// --- Diagnostics

int TRouletteClientObject::MEM_INFO_2_FILE() {
    std::ofstream history(GetParam("OldGamesDir")->AsString() + "/mem_history", std::ios::app);
    history << std::string(50, '*') << '\n' << MyUtils::GetCurrentTimeStampString() << '\n';
    std::istringstream memory(platform::MemoryReport());
    for (std::string line; std::getline(memory, line);) {
        for (const char* part : {"Mem", "High", "Cached:", "Buffers:", "malloc"}) {
            if (line.find(part) == std::string::npos) continue;
            history << line << '\n';
            break;
        }
    }
    return history ? 0 : -1;
}

int TRouletteClientObject::DEBUG_LOAD() {
    std::puts("**********DEBUG_LOAD**************");
    for (const TStationModule& module : moduleList) {
        if (std::string(module.Name) != "SystemDevices1") continue;
        TAppModule* devices = module.Create();
        if (devices->Init(this, module.Name, nullptr) != 0) return -1;
        devices->Load(nullptr);
        return 1;
    }
    return -1;
}
