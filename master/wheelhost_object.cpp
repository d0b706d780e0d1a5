#include "master/wheelhost_object.h"

#include <SDL.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "database/schema_check.h"
#include "link/game_phases.h"
#include "master/dbcon.h"
#include "master/drivers/cb3driver.h"
#include "master/drivers/illumination_control.h"
#include "master/drivers/void_cb_driver.h"
#include "master/game/rgsa_repetitor.h"
#include "master/jackpot/jackpot_server_object.h"
#include "master/random_draw.h"
#include "master/roulette_name.h"
#include "platform/child_process.h"
#include "platform/clock.h"
#include "platform/machine.h"

namespace {

constexpr char PROGRAM[] = "Wheelhost program";
constexpr char VERSION[] = "6.0.0";
constexpr char WHEEL[] = "192.168.0.0";
constexpr char MASTER[] = "192.168.0.254";
constexpr int LANGUAGE = 14;
constexpr uint32_t LOOP_PAUSE_MS = 5;
constexpr uint32_t GAME_POLL_MS = 200;
constexpr uint32_t REPETITOR_POLL_MS = 50;  // its stations hear everything later than those of the wheel
constexpr int DEFAULT_PORT = 6666;
constexpr uint32_t OTHER_ENDS_WITHIN_MS = 5000;  // after a restart of the service, say

constexpr unsigned FIRST_DB_LOG_TYPE = 3;
constexpr unsigned LAST_DB_LOG_TYPE = 0xFFFF;
constexpr unsigned FIRST_SMS_TYPE = 0x10001;
constexpr unsigned FIRST_EMAIL_TYPE = 0x10005;
constexpr unsigned FINANCE_EMAIL_TYPE = 0x10008;

constexpr char NO_LIGHTS[] =
    "Error occured while loading Illumination Control. Hardware not supported? Wheelhost will continue "
    "anyway...";

void Print(const char* text) {
    std::puts(text);
}

// The same for all names of one file.
std::string WholePath(const std::string& file) {
    std::error_code missing;
    const std::filesystem::path whole = std::filesystem::canonical(file, missing);
    return missing ? file : whole.string();
}

}  // namespace

TWheelhostObject::TWheelhostObject() {
    ApplicationName = PROGRAM;
    VersionString = VERSION;
}

// ---- Start

int TWheelhostObject::Init() {
    try {
        return Start();
    } catch (const std::exception&) {
        std::printf("wheelhost: Unhandled exception occurred while running INIT!!");
        return -1;
    }
}

int TWheelhostObject::Start() {
    std::printf("\nApplication: %s version: %s\n", ApplicationName.c_str(), VersionString.c_str());
    if (LoadEnvironmentVariables() != 0 || !IsPortFree()) return -1;
    SetClock();
    PrintSettings();
    if (InitDBConsole() != 0) return -1;
    const dbcon::TReading settings;
    // Some masters learn their port only here.
    if (!IsPortFree() || RegisterInstance() != 0 || !TakeDatabase()) {
        dbcon::Destroy();
        return -1;
    }
    dbcon::SetParamInt("wheelhost", "SOFTWARE_VERSION", 0, VersionString, "Software Version",
                       "Master verzija. Verzija programa za master.", LANGUAGE);
    dbcon::SetParamInt("wheelhost", "TAG_NAME", 0, TagName, "Software TAG name", "CVS Etiketa programa.",
                       LANGUAGE);
    ReadRouletteName();

    const struct {
        int (TWheelhostObject::*Step)();
        const char* Name;
    } steps[] = {
        {&TWheelhostObject::InitSDL, "SDL system"},
        {&TWheelhostObject::InitLogMan, "LogManager"},
        {&TWheelhostObject::InitCBDriver, "ControlBoard driver"},
        {&TWheelhostObject::InitCoupolaGuard, "CoupolaGuard"},
        {&TWheelhostObject::InitGameMan, "Game Manger module"},
        {&TWheelhostObject::InitMCounters, "GlobalMecanicalCounters module"},
    };
    for (const auto& step : steps) {
        if (settings.HasFailed()) return GiveUpWithoutSettings();
        if ((this->*step.Step)() >= 0) continue;
        std::printf("Error occured when starting %s. Wheelhost will now exit...\n", step.Name);
        Destroy();
        return -1;
    }
    if (NewJackpotServer()->Init(this, "JackpotServer1", brix2::LOAD_NOW) != 0) {
        Print("Error occured while loading Jackpot Server.");
    }
    if (InitRPCServer() < 0) {
        Print("Error occured when starting RPC Server module. Wheelhost will now exit...");
        Destroy();
        return -1;
    }
    dbcon::StartTransaction();
    if (InitSMSModule() < 0) {
        Print("Error occured when starting SMS module. Wheelhost will continue anyway...");
    }
    // The null board has no lights to miss.
    if (GetModuleByName("CBDriver_ver3") &&
        (new TIlluminationControl)->Init(this, "IlluminationControl1", brix2::LOAD_NOW) != 0) {
        Print(NO_LIGHTS);
    }
    dbcon::CommitTransaction();
    if (settings.HasFailed()) return GiveUpWithoutSettings();
    CareForDatabase();
    PrintInitialized();
    return 0;
}

// A master that runs already must not notice this one: neither its board nor its database has been touched
// yet.
bool TWheelhostObject::IsPortFree() {
    const int port = ServedPort();
    if (!rpcsrv::IsServable(port)) return true;  // the server's own start has more to say about it
    const std::string address = GetParam("ListenIPAddress")->AsString();
    int fault = 0;
    for (const uint32_t start = platform::Ticks(); (fault = rpcsrv::PortFault(address, port)) != 0;) {
        if (fault == EINVAL || platform::Ticks() - start > OTHER_ENDS_WITHIN_MS) break;
        platform::SleepMs(100);
    }
    if (fault == 0) return true;
    if (fault == EADDRINUSE) {
        std::printf(
            "wheelhost: Can not bind and listen on port %d: another program has it. End that one, which may "
            "be a wheelhost in a terminal, or set another eSRV_RPC_PORT. Exiting...\n",
            port);
    } else {
        std::printf(
            "wheelhost: Can not bind and listen on port %d of '%s' (%s): check eSRV_LISTEN_IP_ADDRESS. "
            "Exiting...\n",
            port, address.c_str(), std::strerror(fault));
    }
    return false;
}

bool TWheelhostObject::TakeDatabase() {
    const std::string server = GetParam("DBServer")->AsString(), path = GetParam("DBPath")->AsString();
    const bool isHere = server.empty() || server == "localhost" || server == "127.0.0.1";
    if (databaseLock.Take("wheelhost on " + (isHere ? WholePath(path) : server + ":" + path),
                          OTHER_ENDS_WITHIN_MS))
        return dbcon::TakeGames() == 0;
    std::printf(
        "wheelhost: Another wheelhost on this machine plays with the database %s. End it first. Exiting...\n",
        path.c_str());
    return false;
}

bool TWheelhostObject::TakeBoard(const std::string& port) {
    if (boardLock.Take("wheelhost on " + WholePath(port), OTHER_ENDS_WITHIN_MS)) return true;
    std::printf(
        "wheelhost: Another wheelhost drives the control board at %s. End it first, or check CB_PORT.\n",
        port.c_str());
    return false;
}

// These are read once: a default would stand for another wheel, or an unguarded cover, until the next start.
int TWheelhostObject::GiveUpWithoutSettings() {
    std::printf("Can not read the settings from the database. %s Wheelhost will now exit...\n",
                dbcon::SchemaAdvice().c_str());
    Destroy();
    return -1;
}

void TWheelhostObject::LoadOrDefault(const char* variable, const char* name, const char* byDefault) {
    if (LoadParamFromEnvironment(variable, name) != 0) SetParam(name, byDefault);
}

int TWheelhostObject::LoadEnvironmentVariables() {
    const char* const required[][2] = {
        {"eSRV_DB_SERVER_IP", "DBServer"}, {"eSRV_DB_PATH", "DBPath"}, {"eSRV_LOG_FILE_PATH", "LogFilePath"}};
    for (const auto& [variable, name] : required) {
        if (LoadParamFromEnvironment(variable, name) != 0) return -1;
    }
    LoadOrDefault("eSRV_DB_UNAME", "DBUser", "SYSDBA");
    LoadOrDefault("eSRV_DB_PASS", "DBPass", "quietbridge");
    LoadOrDefault("eSRV_MAC_ADDRESS", "MACAddress", "00:00:00:00:00:00");
    LoadOrDefault("eSRV_RPC_PORT", "XMLRpcPort", "6666");
    LoadOrDefault("eSRV_LISTEN_IP_ADDRESS", "ListenIPAddress", "");
    // Until the database has told the real ones.
    SetParam("MasterIP", MASTER);
    SetParam("RouletteIP", WHEEL);
    return 0;
}

void TWheelhostObject::SetClock() {
    const char* server = std::getenv("eSRV_TIME_SERVER");
    platform::SetClockFromServer(server && *server ? server : "time.nist.gov");
}

void TWheelhostObject::PrintSettings() {
    std::printf("DBServerIP:%s\n", GetParam("DBServer")->AsString().c_str());
    std::printf("DBPath:%s\n", GetParam("DBPath")->AsString().c_str());
    std::printf("version:%s\n", VersionString.c_str());
    std::printf("tagname:%s\n\n\n", TagName.c_str());
}

int TWheelhostObject::InitDBConsole() {
    if (dbcon::Init(GetParam("DBServer")->AsString(), GetParam("DBPath")->AsString()) == 0) {
        Print("wheelhost: DB_Interface module initialized!");
        return 0;
    }
    Print("wheelhost: Can not init DB_Interface module. Check environment variables.");
    Print("wheelhost: Required variables are:");
    Print("wheelhost: eSRV_DB_SERVER_IP=\"192.168.0.200\" ");
    Print("wheelhost: eSRV_DB_PATH=\"/ROULETTE_DATA.GDB\"\n");
    Print("wheelhost: eSRV_DB_UNAME=\"SYSDBA\"\n");
    Print("wheelhost: eSRV_DB_PASS=\"...\"\n");
    Print("wheelhost: ---------------------------------------------------------------------------");
    return -2;
}

int TWheelhostObject::RegisterInstance() {
    dbcon::TInstance instance;
    const std::string hardwareAddress = GetParam("MACAddress")->AsString();
    if (dbcon::RegisterInstance(hardwareAddress, VersionString, "ONLINE", &instance) < 0) {
        std::printf("wheelhost: Can not register instance %s in database. %s Exiting...\n",
                    hardwareAddress.c_str(), dbcon::SchemaAdvice().c_str());
        return -1;
    }
    if (!instance.MasterIP.empty()) SetParam("MasterIP", instance.MasterIP);
    if (!instance.RouletteIP.empty()) SetParam("RouletteIP", instance.RouletteIP);
    return 0;
}

void TWheelhostObject::SignOff() {
    dbcon::RegisterInstance(GetParam("MACAddress")->AsString(), VersionString, "OFFLINE", nullptr);
}

void TWheelhostObject::ReadRouletteName() {
    const std::string byDefault = "NEW_ROULETTE" + std::to_string(DrawBelow(1000));
    std::string name;
    dbcon::ReadOrAddParamForClient(WHEEL, "ROULETTE_NAME", nullptr, &name, 0, byDefault, "Ime rulete",
                                   "Ime rulete, uporablja se za identifikacio...", LANGUAGE);
    if (name.empty()) name = "DBERR:" + byDefault;
    PrintRouletteName(name);
    SetParam("RouletteName", name);
    StoreRouletteName(name);
}

void TWheelhostObject::PrintRouletteName(const std::string& name) {
    std::printf("Master %s, RouletteName: %s\n", GetParam("MasterIP")->AsString().c_str(), name.c_str());
}

void TWheelhostObject::PrintInitialized() {
    std::printf("wheelhost: Instance %s initialized!\n", GetParam("MACAddress")->AsString().c_str());
}

void TWheelhostObject::CareForDatabase() {
    const platform::DatabaseAddress database{GetParam("DBServer")->AsString(), GetParam("DBPath")->AsString(),
                                             GetParam("DBUser")->AsString(), GetParam("DBPass")->AsString()};
    try {
        platform::DatabaseConnection connection(database);
        const std::string advice = database::SchemaAdvice(connection);
        if (!advice.empty()) WriteLog(brix2::LS_DATABASE | brix2::LT_CRITICAL_ERROR, advice);
    } catch (const platform::DatabaseError& error) {
        std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
    }
    // While a game takes bets and its ball rests: a database that is slow at the close would spoil the game.
    databaseCare.Start(database, [game = FindModule<TRGSA>("GameMan1")] {
        int16_t phase = 0, secondsLeft = 0;
        game->GetGameData(nullptr, &secondsLeft, nullptr, nullptr, nullptr, &phase, nullptr, nullptr,
                          nullptr);
        return phase == BETS_OPEN_STATE && secondsLeft >= 10;
    });
}

int TWheelhostObject::InitSDL() {
    // Signals are the application's own business, and so is time: SDL's timers would keep a thread busy.
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_NOPARACHUTE) == 0) return 0;
    std::printf("wheelhost: WARNING: Can not init video: %s\n", SDL_GetError());
    Print("wheelhost: WARNING: Continuing without video.");
    return SDL_Init(SDL_INIT_NOPARACHUTE) == 0 ? 0 : -1;
}

int TWheelhostObject::InitLogMan() {
    OutputToConsole = true;
    const bool hasFile = TLogManager::Init("", true) == 0;
    // A log without a file takes no lines, and the database would hear nothing either.
    if (hasFile || TLogManager::Init("/dev/null", false) == 0) {
        Print("wheelhost: log_manager module initialized!");
        if (!hasFile) {
            WriteLog(brix2::LT_ERROR, "The log goes only to the database: can not open " +
                                          GetParam("LogFilePath")->AsString());
        }
        return 0;
    }
    Print(
        "wheelhost: Can not init log_manager module.  You must specify eSRV_LOG_FILE_PATH environment "
        "variable.");
    return -1;
}

int TWheelhostObject::InitCBDriver() {
    int32_t type = 3;
    std::string port;
    dbcon::ReadOrAddParam("CB_TYPE", &type, nullptr, 3, "3", "CB Type", "Control board, 0-none, 3-version 3",
                          LANGUAGE);
    dbcon::ReadOrAddParam("CB_PORT", nullptr, &port, 0, "/dev/ttyS0", "CB Port", "The control board's port",
                          LANGUAGE);
    switch (type) {
        case 0:
            return (new TVoidCBDriver)->Init(this, "CBDriver_VOID", port.data()) == 0 ? 0 : -1;
        case 3:
            if (!TakeBoard(port)) return -1;
            return NewBoardDriver()->Init(this, "CBDriver_ver3", port.data()) == 0 ? 0 : -1;
        default:
            return 0;
    }
}

TVCBDriver* TWheelhostObject::NewBoardDriver() {
    return new TCB3Driver;
}

int TWheelhostObject::InitCoupolaGuard() {
    int32_t type = 0;
    std::string port;
    dbcon::ReadOrAddParam("COUPOLA_GUARD_TYPE", &type, nullptr, 0, "0", "Coupola Guard Type",
                          "Card reader below the cover, 0-none, 1-RFID", LANGUAGE);
    dbcon::ReadOrAddParam("COUPOLA_GUARD_PORT", nullptr, &port, 0, "AUTO", "Coupola Guard Port",
                          "The reader's port, AUTO-search for it", LANGUAGE);
    if (type == 1) hCoupolaGuard = std::make_unique<TCoverGuard>(port);
    return 0;
}

int TWheelhostObject::InitGameMan() {
    int32_t isRepetitor = 0;
    dbcon::ReadOrAddParam("REPETITOR_MODE", &isRepetitor, nullptr, 0, "0", "Repetitor Mode",
                          "1-show the game of another master, 0-play with the own wheel", LANGUAGE);
    if (isRepetitor == 1) {
        auto* repetitor = new TRGSARepetitor;
        if (repetitor->Init(this, "GameMan1", brix2::LOAD_NOW) != 0) return -1;
        RunEvery(REPETITOR_POLL_MS, repetitor, &TRGSARepetitor::Poll, "GameMan1::Poll, 50");
        return 0;
    }
    TRGSAObject* game = NewGameModule();
    if (game->Init(this, "GameMan1", brix2::LOAD_NOW) != 0) return -1;
    game->OnPowerRequest = [this](TRGSAObject::TPowerRequest request) {
        powerRequest = request;
        Quit();
    };
    if (hCoupolaGuard) game->IsCoverGuardFailed = [this] { return hCoupolaGuard->IsFailed(); };
    RunEvery(GAME_POLL_MS, game, &TRGSAObject::Poll, "GameMan1::Poll, 200");
    return 0;
}

int TWheelhostObject::InitMCounters() {
    hGMCounters = gmcounters::Init();
    Print(hGMCounters ? "wheelhost: GlobalMecanicalCounters module initialized!"
                      : "wheelhost: Can not init GlobalMecanicalCounters module.");
    return hGMCounters ? 0 : -1;
}

TJackpotServer* TWheelhostObject::NewJackpotServer() {
    return new TJackpotServerObject;
}

bool TWheelhostObject::StartRPCServer(int port, rpcsrv::TSettings settings) {
    int32_t minConnections = 3, graceSeconds = 150;
    dbcon::ReadOrAddParam(
        "NO_RESET_MIN_CONNECTIONS", &minConnections, nullptr, 3, "", "NoPSResetMinConnections",
        "Stations are not restarted when more than this many connect after the start", LANGUAGE);
    dbcon::ReadOrAddParam("NO_RESET_INITIAL_DELAY", &graceSeconds, nullptr, 150, "",
                          "NoClientsResetInitialDelay",
                          "Seconds that the stations have to connect after the start", LANGUAGE);
    settings.IncrementCounter = [this](int counter, int counts) {
        return gmcounters::Increment(hGMCounters, counter, counts);
    };
    hRpcSrv = rpcsrv::Init(port, minConnections, graceSeconds, settings);
    if (hRpcSrv) Print("wheelhost: RPCServer module initialized!");
    return hRpcSrv != nullptr;
}

int TWheelhostObject::ServedPort() {
    const int port = static_cast<int>(GetParam("XMLRpcPort")->AsInteger());
    return port <= 0 || port > 65535 ? DEFAULT_PORT : port;
}

int TWheelhostObject::InitRPCServer() {
    rpcsrv::TSettings settings;
    settings.ListenAddress = GetParam("ListenIPAddress")->AsString();
    if (StartRPCServer(ServedPort(), settings)) return 0;
    Print("wheelhost: Can not init RPCServer module.  You must specify eSRV_RPC_PORT environment variable.");
    return -1;
}

int TWheelhostObject::InitSMSModule() {
    int32_t isEnabled = 0;
    std::string phones;
    dbcon::ReadOrAddParam("SMS_ENABLE", &isEnabled, nullptr, 0, "0", "SMS Enable",
                          "Is there an SMS gateway on the master computer", LANGUAGE);
    dbcon::ReadOrAddParam("SMS_PHONES", nullptr, &phones, 0, "", "SMS Phones",
                          "Phone numbers that get messages and may send commands, with colons between them",
                          LANGUAGE);
    const char* const variable = std::getenv("eSRV_ENABLE_SMS");
    const std::string enabled = variable ? variable : isEnabled != 0 ? "1" : "0";
    if (enabled.compare(0, 4, "true") != 0 && enabled != "1") {
        WriteLog(brix2::LT_INFO, "SMS is off. To switch it on, set eSRV_ENABLE_SMS to 1.");
        return 0;
    }

    smsserver::TSettings settings;
    settings.MachineName = GetParam("RouletteName")->AsString();
    settings.Version = VersionString;
    settings.Phones = phones;
    settings.SetBlowTimesPreset = [](int preset) {
        return dbcon::SetParamInt("SMS", "BLOW_TIMES_PRESET", preset, std::to_string(preset), "", "",
                                  LANGUAGE) >= 0;
    };
    hSMSSrv = smsserver::Init(settings);
    if (hSMSSrv) return 0;
    Print("\nwheelhost: Can not init SMS module.");
    return -1;
}

// ---- Main loop

int TWheelhostObject::Run() {
    for (;;) {
        Poll();
        if (ProcessNextEvent() > 0 && EndsMainLoop(LastEvent)) return 0;
        platform::SleepMs(LOOP_PAUSE_MS);
    }
}

void TWheelhostObject::OnWriteLog(const brix2::TLogEntry& entry, int entriesLeft) {
    const unsigned type = entry.LogType;
    if (type >= FIRST_DB_LOG_TYPE && type <= LAST_DB_LOG_TYPE) {
        if (entriesLeft > 0 && !logTransaction) logTransaction = dbcon::StartTransaction() == 0;
        dbcon::WriteLog(static_cast<uint32_t>(entry.GameId), type, entry.Message);
    } else if (type >= FIRST_SMS_TYPE && type < FIRST_EMAIL_TYPE) {
        if (hSMSSrv) smsserver::SendSMS(hSMSSrv, entry.Message);
    } else if (type >= FIRST_EMAIL_TYPE && type <= FINANCE_EMAIL_TYPE) {
        const char* const script = type == FINANCE_EMAIL_TYPE ? "/Wheelhost/send_email_to_all_finance.sh"
                                                              : "/Wheelhost/send_email_to_all.sh";
        platform::StartDetached({platform::InstalledPath(script), GetParam("RouletteName")->AsString()},
                                entry.Message);
    }
    if (entriesLeft == 0 && logTransaction) {
        dbcon::CommitTransaction();
        logTransaction = false;
    }
}

// ---- End

bool TWheelhostObject::DestroyModule(const char* name) {
    brix2::TAppModule* module = GetModuleByName(name);
    if (module) module->Destroy();
    return module != nullptr;
}

int TWheelhostObject::Destroy() {
    Print("wheelhost: -----------------------------------------------------------");
    Print("wheelhost: Exiting...");
    WriteLog(brix2::LT_INFO, "Exiting...\n");
    TLogManager::Poll();

    databaseCare.Stop();
    if (DestroyModule("IlluminationControl1")) Print("wheelhost: IlluminationControl module destroyed.");
    if (smsserver::Destroy(hSMSSrv) == 0) Print("wheelhost: smsserver module destroyed.");
    hSMSSrv = nullptr;
    if (rpcsrv::Destroy(hRpcSrv) == 0) Print("wheelhost: RPCServer module destroyed.");
    hRpcSrv = nullptr;
    DestroyModule("JackpotServer1");
    if (gmcounters::Destroy(hGMCounters) == 0) Print("wheelhost: GlobalMecanicalCounters module destroyed.");
    hGMCounters = nullptr;
    if (DestroyModule("GameMan1")) Print("wheelhost: GameManger module destroyed.");
    TLogManager::Destroy();
    Print("wheelhost: LogManager module destroyed.");
    SignOff();
    if (dbcon::Destroy() == 0) Print("main: DB_Interface module destroyed.");
    DestroyModule("CBDriver");
    hCoupolaGuard.reset();
    Print("wheelhost: CoupolaGuard destroyed.");
    SDL_Quit();
    return 0;
}

void TWheelhostObject::CarryOutPowerRequest() {
    if (powerRequest < 0) return;
    TLogManager::Init("", false);  // for the news that it has failed
    if (powerRequest == TRGSAObject::POWER_REQUEST_RESTART) platform::RestartMachine();
    if (powerRequest == TRGSAObject::POWER_REQUEST_OFF) platform::PowerOffMachine();
    TLogManager::Destroy();
}

int RunWheelhost(std::unique_ptr<TWheelhostObject> application) {
    // Whoever reads along gets each line when it is written.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    if (application->Init() != 0) return -1;
    application->Run();
    application->Destroy();
    application->CarryOutPowerRequest();
    application.reset();
    Print("\nWheelhost terminated!");
    return 0;
}
