#include "variants/master-legacy/legacy_wheelhost.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "master/dbcon.h"
#include "variants/master-legacy/legacy_cb3driver.h"
#include "variants/master-legacy/legacy_game.h"
#include "variants/master-legacy/legacy_jackpot_server.h"

namespace {

// Stations, SMS and the database tell this master by it.
constexpr char VERSION[] = "5.0.2 build on Jul 25 2017";
constexpr char TAG[] = "$Name Orvela $";
constexpr int LANGUAGE = 14;
constexpr int DEFAULT_PORT = 6666;
constexpr int GAME_STATE_ELEMENTS = 24;

// One of the master's own numbers. False only when the database says that there is none: a value that can't
// be read now must not be replaced.
bool ReadOwnNumber(const char* name, int* number) {
    const dbcon::TReading reading;
    int32_t stored = *number;
    const int result = dbcon::GetParamInt(name, &stored, nullptr, nullptr, nullptr, LANGUAGE);
    if (result >= 0) *number = stored;
    return result >= 0 || reading.HasFailed();
}

int PortFrom(const char* text) {
    return static_cast<int>(std::clamp(std::strtol(text, nullptr, 10), -1L, 65536L));
}

void StorePort() {
    dbcon::SetParamInt("wheelhost", "RPC_PORT", DEFAULT_PORT, std::to_string(DEFAULT_PORT), "XMLRPC Port",
                       "Na katerih vratih(port) naj posluša XMLRPC strežnik", LANGUAGE);
}

}  // namespace

TLegacyWheelhost::TLegacyWheelhost() {
    VersionString = VERSION;
    TagName = TAG;
}

int TLegacyWheelhost::LoadEnvironmentVariables() {
    const char* const required[][2] = {{"eSRV_DB_SERVER_IP", "DBServer"},
                                       {"eSRV_DB_PATH", "DBPath"},
                                       {"eSRV_MASTER_IP", "MasterIP"},
                                       {"eSRV_LOG_FILE_PATH", "LogFilePath"}};
    for (const auto& [variable, name] : required) {
        if (LoadParamFromEnvironment(variable, name) != 0) return -1;
    }
    LoadOrDefault("eSRV_DB_UNAME", "DBUser", "SYSDBA");
    LoadOrDefault("eSRV_DB_PASS", "DBPass", "quietbridge");
    LoadOrDefault("eSRV_ROULETTE_IP", "RouletteIP", "192.168.0.0");
    const char* const address = std::getenv("eSRV_LISTEN_IP_ADDRESS");
    SetParam("ListenIPAddress", address ? address : "");
    return 0;
}

void TLegacyWheelhost::PrintSettings() {
    std::printf("%s init:\nMY_DB_IP: %s\n", ApplicationName.c_str(),
                GetParam("MasterIP")->AsString().c_str());
    TWheelhostObject::PrintSettings();
}

int TLegacyWheelhost::InitDBConsole() {
    if (dbcon::Init(GetParam("MasterIP")->AsString(), GetParam("DBServer")->AsString(),
                    GetParam("DBPath")->AsString()) == 0) {
        std::puts("wheelhost: DB_Interface module initialized!");
        return 0;
    }
    const char* const help[] = {
        "wheelhost: Can not init DB_Interface module. Check environment variables.",
        "wheelhost: Required variables are:",
        "wheelhost: eSRV_MASTER_IP=\"192.168.0.254\"",
        "wheelhost: eSRV_DB_SERVER_IP=\"192.168.0.200\" ",
        "wheelhost: eSRV_DB_PATH=\"/ROULETTE_DATA.GDB\"\n",
        "wheelhost: eSRV_DB_UNAME=\"SYSDBA\"\n",
        "wheelhost: eSRV_DB_PASS=\"...\"\n",
        "wheelhost: eSRV_MASTER_IP=\"192.168.0.254\"\n",
        "wheelhost: eSRV_ROULETTE_IP=\"192.168.0.0\"\n",
        "wheelhost: ---------------------------------------------------------------------------",
    };
    for (const char* line : help) std::puts(line);
    return -2;
}

void TLegacyWheelhost::PrintRouletteName(const std::string& name) {
    std::printf("RouletteName: %s\n", name.c_str());
}

void TLegacyWheelhost::PrintInitialized() {
    std::puts("wheelhost: Initialized!");
}

// As the next two find it, but before anything is written. Without a port in the environment the database
// tells it.
int TLegacyWheelhost::ServedPort() {
    const char* const enabled = std::getenv("eSRV_ENABLE_RPC");
    const char* const portText = std::getenv("eSRV_RPC_PORT");
    int isEnabled = !enabled || std::strncmp(enabled, "true", 4) == 0;
    int port = portText ? PortFrom(portText) : 0;
    if (dbcon::pMyData) {
        if (!enabled) ReadOwnNumber("RPC_ENABLE", &isEnabled);
        if (!portText && !ReadOwnNumber("RPC_PORT", &port)) port = DEFAULT_PORT;
    }
    return isEnabled ? port : 0;
}

bool TLegacyWheelhost::IsRPCEnabled() {
    if (const char* const enabled = std::getenv("eSRV_ENABLE_RPC"))
        return std::strncmp(enabled, "true", 4) == 0;
    int isEnabled = 1;
    if (!ReadOwnNumber("RPC_ENABLE", &isEnabled)) {
        std::puts("wheelhost: WARNING: Can not find parameters for RPC configuration in database.");
        dbcon::SetParamInt("wheelhost", "RPC_ENABLE", 1, "1", "XMLRPC ENABLE",
                           "Ali naj master naloži XMLRPC modul", LANGUAGE);
        int port = 0;
        if (!ReadOwnNumber("RPC_PORT", &port)) StorePort();
    }
    return isEnabled != 0;
}

// Unchecked: with a port that can't be served on the master doesn't start.
int TLegacyWheelhost::RPCPort() {
    if (const char* const port = std::getenv("eSRV_RPC_PORT")) return PortFrom(port);
    int port = DEFAULT_PORT;
    if (!ReadOwnNumber("RPC_PORT", &port)) {
        std::printf(
            "wheelhost: WARNING: Can not find parameter for RPC_PORT in database. Adding parameter with "
            "default value %d.\n",
            DEFAULT_PORT);
        StorePort();
    }
    return port;
}

int TLegacyWheelhost::InitRPCServer() {
    if (!IsRPCEnabled()) {
        std::puts(
            "wheelhost: RPCServer module is disabled by the eSRV_ENABLE_RPC environment variable RPC_ENABLE "
            "or DB setting.");
        return 0;
    }
    rpcsrv::TSettings settings;
    settings.ListenAddress = GetParam("ListenIPAddress")->AsString();
    settings.GameStateLength = GAME_STATE_ELEMENTS;
    settings.GameStateElement10 = [board = FindModule<TVCBDriver>("CBDriver")] {
        return board->GetWheelSpeedAtBlow();
    };
    if (StartRPCServer(RPCPort(), settings)) return 0;
    std::puts(
        "wheelhost: Can not init RPCServer module.  You must specify eSRV_RPC_PORT environment variable,");
    std::puts(
        "wheelhost: or make sure RPC_PORT parameter is in the DB and the that eSRV_USE_DB is set. "
        "Exiting...");
    return -1;
}

TVCBDriver* TLegacyWheelhost::NewBoardDriver() {
    return new TLegacyCB3Driver;
}

TRGSAObject* TLegacyWheelhost::NewGameModule() {
    return new TLegacyGame;
}

TJackpotServer* TLegacyWheelhost::NewJackpotServer() {
    return new TLegacyJackpotServer;
}

void TLegacyWheelhost::PrintUsage() {
    std::printf("\n---------------------- %s HELP -----------------------\n", ApplicationName.c_str());
    const char* const lines[] = {
        "You should specify the following enviroment variables for the server to work:\n",
        "eSRV_USE_DB(true/false) - if we use the DBInterface module\n",
        "eSRV_DB_SERVER_IP(192.168.0.254) - IP address of the DB server\n",
        "eSRV_MASTER_IP(192.168.0.254) - IP address of this machine, the DBInterface module will use it to "
        "authenticate on the database\n",
        "eSRV_DB_PATH(/db.gdb) - full path of the database location on the DB server\n",
        "",
        "\n****The following parameters can be read from the database(if the eSRV_USE_DB is set, else they "
        "have to be provided), but if they exist in the form of enviroment variables its value will override "
        "the value from the DB.\n\n",
        "eSRV_LOG_FILE_PATH(/logf.log) - full path to the log_file\n",
        "eSRV_ENABLE_RPC(true/false) - if we use the RPCServer module\n",
        "eSRV_RPC_PORT(int>1024) - the port(socket) number on which the RPCServer module will listen\n",
        "eSRV_ENABLE_SMS - should we load the sms driver, this is used also for the /Wheelhost/command.sh \n",
        "eSRV_SMS_COM - the COM port file, where the sms modem is connected.\n",
        "eSRV_SMS_DRIVER - type of the low level SMS driver - currently supported value is 'sms3'\n",
        "",
        "\n------------------------------------------------------------------------------------",
    };
    for (const char* line : lines) std::puts(line);
}
