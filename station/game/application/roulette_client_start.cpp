#include <SDL.h>
#include <SDL_ttf.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <locale>

#include "framework/action_names.h"
#include "framework/my_utils.h"
#include "framework/state_automat.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "platform/database_server.h"
#include "platform/machine.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv_object.h"
#include "station/data/lang_messages.h"
#include "station/game/application/roulette_client_object.h"
#include "station/game/application/screen_copy.h"
#include "station/game/application/spread_stations.h"
#include "station/game/application/station_address.h"
#include "station/game/application/station_version.h"
#include "station/game/application/turned_pointer.h"
#include "station/game/round/game_sa.h"

using namespace brix2;

namespace {

constexpr int SCREEN_DEPTH = 16;
constexpr uint32_t GAME_POLL_MS = 300;
constexpr uint32_t CONSOLE_SHOWN_MS = 10000;
constexpr uint32_t SHOW_FAILURE_MS = 10000;

const char* const REQUIRED_VARIABLES[][2] = {
    {"CLIENT_IP", "realClientIP"},   {"MASTER_IP", "MasterIP"},        {"ROULETTE_IP", "RouletteIP"},
    {"WORKING_DIR", "WorkingDir"},   {"OLD_GAMES_DIR", "OldGamesDir"}, {"DB_SRV", "DBServer"},
    {"DB_PATH", "DBPath"},           {"DB_UNAME", "DBUser"},           {"DB_PASS", "DBPass"},
    {"LOG_FILENAME", "LogFilename"},
};
const char* const OPTIONAL_VARIABLES[][2] = {
    {"FIRMWARE_FINGERPRINT", "FirmwareFingerprint"},
    {"RAMPACK_1_FINGERPRINT", "Rampack1Fingerprint"},
    {"RAMPACK_2_FINGERPRINT", "Rampack2Fingerprint"},
};

const char* const SOUNDS[][2] = {
    {Action::PowerUP, "intro.wav"},
    {Action::JackpotWon, "jackpot_win.wav"},
    {Action::BonuSpinWon, "bonus_spin_win.wav"},
    {Action::BetsPlainWin, "plain_win.wav"},
    {Action::ClientNotEnoughCreditNoneGiven, "bet_place_error.wav"},
    {Action::ClientLockOnNoneGiven, "bet_place_error.wav"},
    {Action::ClientBetsDeniedNoneGiven, "bet_place_error.wav"},
    {Action::ClientBetsLimited, "bet_place_error.wav"},
    {Action::OnTableTrackToggle, "menu_validate.wav"},
    {Action::OnErrorPayIN, "wrong.wav"},
    {Action::OnErrorPayOUT, "wrong.wav"},
};

void ReportNoScreen() {
    std::printf("SetVideoMode FAILURE: %s\n", SDL_GetError());
    SDL_Rect** const modes = SDL_ListModes(nullptr, SDL_FULLSCREEN | SDL_HWSURFACE);
    if (!modes) {
        std::puts("No modes available!");
    } else if (modes == reinterpret_cast<SDL_Rect**>(-1)) {
        std::puts("All resolutions available.");
    } else {
        std::puts("Available Modes");
        for (int i = 0; modes[i]; ++i) std::printf("  %d x %d\n", modes[i]->w, modes[i]->h);
    }
}

bool ReportSDLFailure(const char* format) {
    std::printf(format, SDL_GetError());
    if (platform::IsCabinet()) platform::SleepMs(SHOW_FAILURE_MS);
    return false;
}

}  // namespace

int TRouletteClientObject::Init() {
    std::puts("**********ROULETTE_CLIENT_INIT**************");
    if (LoadEnvironmentVariables() != 0) {
        std::puts("Can not read basic configuration parameters from shell environment!");
        std::puts("Application cannot continue");
        return -1;
    }
    std::puts("Environment variables read");
    const std::string logFile = GetParam("LogFilename")->AsString();
    // A log without a file takes no lines, and the database would hear nothing of money and keys either.
    const bool lacksLogFile =
        TLogManager::Init(logFile, false) != 0 && TLogManager::Init("/dev/null", false) == 0;
    std::puts("Logmanager ok");
    if (pScreen) return -17;
    FlushLog();

    if (!OpenDatabase() || !LoadDBConfiguration()) return -1;
    if (lacksLogFile)
        WriteLog(LS_SYSTEM | LT_ERROR, "The log goes only to the database: can not open " + logFile);
    if (!OpenVideo() || !OpenFonts()) return -1;
    OpenSounds();

    char now[32];
    const time_t time = std::time(nullptr);
    std::strftime(now, sizeof now, "%F %R", std::localtime(&time));
    WriteLog(LT_CRITICAL_INFO, 0, "*** %s POWER_ON %s built on %s (curr.time %s)***", PlaystationName.c_str(),
             VersionString.c_str(), STATION_BUILD_DATE, now);
    FlushLog();

    if (!OpenScreen()) return -1;
    ShowLoadingPicture();
    SpreadStations(2, 12);
    SetNumberFormat();
    if (!OpenMasterLink()) return -1;
    auto* const database = FindModule<TGameDBSrvObject>("GameDBSrv1");
    database->KeepParams();
    if (!CreateModules() || !LoadRemainingModules()) return -1;
    database->ForgetParams();

    if (auto* game = FindModule<TGameSA>("GameSA1"))
        RunEvery(GAME_POLL_MS, game, &TStateAutomat::Poll, "TStateAutomat::Poll, 300");
    if (auto* console = FindModule<TAppGuiModule>("GUIConsole1"))
        RunOnceAfter(CONSOLE_SHOWN_MS, console, &TAppGuiModule::Hide, "TConsole::Hide, 10000");
    OutputToConsole = true;
    const SDL_version* sdl = SDL_Linked_Version();
    WriteLog(LT_CONSOLE_MESSAGE, 0, "SDL_VERSION: %u.%u.%u", sdl->major, sdl->minor, sdl->patch);
    FlushLog();
    return 0;
}

int TRouletteClientObject::LoadEnvironmentVariables() {
    for (const auto& [variable, name] : REQUIRED_VARIABLES) {
        if (LoadParamFromEnvironment(variable, name) != 0) return -1;
    }
    for (const auto& [variable, name] : OPTIONAL_VARIABLES) LoadParamFromEnvironment(variable, name);
    if (LoadParamFromEnvironment("STATE_DIR", "StateDir") != 0)
        SetParam("StateDir", platform::InstalledPath("/var/lib/kv7"));

    SetParam("DBServer", platform::DatabaseServerWithPort(GetParam("DBServer")->AsString()));
    const TStationAddress address(GetParam("realClientIP")->AsString());
    SetParam("PLAYSTATION_NUMBER", PLAYSTATION_NUMBER = address.Number);
    SetParam("NETWORK_ADDR_WITHOUT_NUMBER", address.NetworkPrefix);
    SetParam("PlaystationName", PlaystationName = address.Name);
    SetParam("ClientIP", ClientIP = address.InDatabase);
    MasterIP = GetParam("MasterIP")->AsString();
    RouletteIP = GetParam("RouletteIP")->AsString();
    SetParam("ScreenW", format.ScreenWidth);
    SetParam("ScreenH", format.ScreenHeight);
    return 0;
}

bool TRouletteClientObject::OpenDatabase() {
    auto* database = new TGameDBSrvObject;
    if (database->Init(this, "GameDBSrv1", LOAD_NOW) != 0) return false;
    pGameDBSrv = database;
    return true;
}

int64_t TRouletteClientObject::ReadNumber(const std::string& address, const char* name, int defaultValue,
                                          const char* caption, const char* description) {
    return pGameDBSrv->ReadOrAddNumber(address, name, defaultValue, caption, description, PARAMETER_LANGUAGE);
}

bool TRouletteClientObject::LoadDBConfiguration() {
    std::string wheel = GetParam(MasterIP, true)->AsString();
    if (wheel.empty()) wheel = GetParam("ROULETTE_NAME")->AsString();
    // A wheel that has never been started has no name yet: the next start stores the whole number.
    GetOrSetParam("SERIAL_NUMBER", wheel + "-" + PLAYSTATION_NUMBER, !wheel.empty(), "Serial Number",
                  "Machine serial number to use for SAS,...");

    SetParam("ImageDir", GetParam("WorkingDir")->AsString() + "/OEM_SKIN2/");
    GetParam("POWER_STATE");  // known before the start is over, like every setting
    isRotated = GetParam("SCREEN_ROTATE")->AsInteger() != 0;

    if (!ChooseGame()) return false;
    MainRoutineDelayUs =
        ReadNumber(ClientIP, "MAIN_ROUTINE_DELAY_US", 0, "Main Routine Delay [us]",
                   "Delay in main routine in us. Increasing this value may lower CPU heating, but "
                   "degrade performance. Default = 0us");
    const std::string version = VersionString + " build " + STATION_BUILD_DATE;
    pGameDBSrv->_SetParam(ClientIP, PlaystationName, "CLIENT_SOFTWARE_VERSION", std::nullopt, version.c_str(),
                          nullptr, nullptr, DEFAULT_LANGUAGE, true);
    return true;
}

// Settled once for all modules: the bets and the board must be those of the same wheel.
bool TRouletteClientObject::ChooseGame() {
    ReadNumber(ClientIP, "IS_DOUBLE_ZERO", 0, "Is Double Zero Game",
               "Izbira igre: 0 - single zero roulette, 1-double zero roulette");
    // That gives the default also when the database fails.
    int64_t stored = 0;
    const int result = pGameDBSrv->_GetParamForIP(ClientIP, "IS_DOUBLE_ZERO", &stored, nullptr, nullptr,
                                                  nullptr, DEFAULT_LANGUAGE);
    const bool isFixed = format.Game == TStationFormat::ALWAYS_DOUBLE_ZERO;
    if (result < 0 && !isFixed) {
        WriteLog(LS_SYSTEM | LT_CRITICAL_ERROR, 0, "IS_DOUBLE_ZERO could not be read (%d).", result);
        FlushLog();
        return false;
    }
    SetParam("IS_DOUBLE_ZERO", isFixed || stored != 0 ? 1 : 0);
    return true;
}

bool TRouletteClientObject::OpenVideo() {
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_NOPARACHUTE) != 0)
        return ReportSDLFailure("Can not init SDL: %s\nExiting...\n");
    WriteLog(LT_CRITICAL_INFO, "Video initialized.");
    FlushLog();
    return true;
}

bool TRouletteClientObject::OpenFonts() {
    if (!TTF_WasInit() && TTF_Init() != 0) return ReportSDLFailure("TTF_Init: %s\n");
    WriteLog(LT_CRITICAL_INFO, "TTF initialized.");
    FlushLog();
    return true;
}

void TRouletteClientObject::OpenSounds() {
    Muted = true;
    OpenAudio();
    SetAudioPath(GetParam("WorkingDir")->AsString() + "/AUDIO/");
    // These come faster than they end.
    for (const char* file : {"bet_place_error.wav", "credit_transfer.wav"}) LoadSoundEffect(file, 0, false);
    for (const auto& [action, file] : SOUNDS) BindSound(action, file);
    AddActionListener(Action::PlaySound, this, &TSoundMachine::ActionPlay);
    platform::SetMixerVolume(
        "Master", static_cast<int>(ReadNumber(
                      MasterIP, "PLAYBACK_VOLUME", 75, "Playback Volume",
                      "Glasnost zvoka za igro in zvocnih efektov na postaji. Vrednost od 0-100.")));
}

bool TRouletteClientObject::OpenScreen() {
    const int width = static_cast<int>(GetParam("ScreenW")->AsInteger());
    const int height = static_cast<int>(GetParam("ScreenH")->AsInteger());
    SDL_WM_SetCaption("Roulette", nullptr);
    // On a desktop a title bar would push the lower keys off a screen of this size.
    pScreen = SDL_SetVideoMode(
        width, height, SCREEN_DEPTH,
        SDL_HWSURFACE | SDL_ASYNCBLIT | SDL_HWACCEL | SDL_ANYFORMAT | SDL_DOUBLEBUF | SDL_NOFRAME);
    if (!pScreen) {
        ReportNoScreen();
        SDL_Quit();
        return false;
    }
    std::printf("SetVideoMode ok %dx%d\n", width, height);
    TurnPointerWith(isRotated);
    // Outside a cabinet a mouse takes the place of the touch screen.
    SDL_ShowCursor(platform::IsCabinet() ? SDL_DISABLE : SDL_ENABLE);
    return true;
}

void TRouletteClientObject::ShowLoadingPicture() {
    constexpr char PICTURE[] = "./Loading.png";
    if (access(PICTURE, R_OK) != 0) return;
    SDL_Surface* picture = TAppGuiModule::LoadImage(PICTURE, 0, true, 255, 0, 255);
    if (!picture) return;
    PutOnScreen(picture, pScreen, isRotated,
                {0, 0, static_cast<Uint16>(picture->w), static_cast<Uint16>(picture->h)});
    SDL_Flip(pScreen);
    SDL_FreeSurface(picture);
}

std::string TRouletteClientObject::WheelText(const char* name, const std::string& defaultValue,
                                             const char* caption, const char* description) {
    return GetOrSetParam(RouletteIP, name, defaultValue, true, caption, description, false)->AsString();
}

void TRouletteClientObject::SetNumberFormat() {
    const std::string decimal = WheelText("SYSTEM_DECIMAL_SEPARATOR", ",", "Decimal Separator",
                                          "Separator for decimal places - max one character!!!");
    const std::string thousand = WheelText("SYSTEM_THOUSAND_SEPARATOR", ".", "Thousand Separator",
                                           "Separator for thousand groups - max one character!!!");
    const std::string group = WheelText("SYSTEM_THOUSAND_GROUP_BY", "3", "Thousand Group",
                                        "How may chphres make a thousand group, for new separator.");
    const std::string name = WheelText(
        "SYSTEM_LOCALE", "C", "System Locale",
        "One of system locales, on linux see with bash:locale -a.(ex.: en_US.utf8), C default. "
        "DECIMAL_SEPARATOR, THOUSAND_SEPARATOR and THOUSAND_GROPS takes priority over this parameter.");

    if (!decimal.empty()) MyUtils::decimal_separator = decimal[0];
    if (!thousand.empty()) MyUtils::thousand_separator = thousand[0];
    const int digits = std::atoi(group.c_str());
    MyUtils::thousand_grouping = digits > 0 && digits < 100 ? std::string(1, static_cast<char>(digits)) : "";

    std::locale base = std::locale::classic();
    try {
        base = std::locale(name.c_str());
    } catch (const std::exception&) {
        WriteLog(LS_SYSTEM | LT_ERROR, 0, "This machine has no locale %s. Using C.", name.c_str());
    }
    MyUtils::number_format = std::locale(base, new MyUtils::myseparators);
    std::printf("Decimal separator is: %c\n", MyUtils::decimal_separator);
    std::printf("Thousands separator is: %c\n", MyUtils::thousand_separator);
}

bool TRouletteClientObject::OpenMasterLink() {
    const std::string host =
        WheelText("RPC_SRV_RNG1", HostOfDatabase(GetParam("DBServer")->AsString()), "RPC Port RNG1",
                  "RPC Server HostIP for random number generator 1(NOTE: Param RPC_SRV is obsolete)");
    const std::string port =
        WheelText("RPC_PORT_RNG1", "6666", "RPC Port RNG1",
                  "RPC Server Port for random number generator 1(NOTE: Param RPC_PORT is obsolete)");
    const std::string guard =
        WheelText("RPC_GUARD_THREAD", "0", "RPC Guard Thread Enable",
                  "RPC server guard enable, this is for testing pourposes, do not change this "
                  "value is not sure.");
    hWhClient = whclientdrv::Init(host.c_str(), std::atoi(port.c_str()), std::atoi(guard.c_str()) != 0);
    if (!hWhClient)
        WriteLog(LS_SYSTEM | LT_CRITICAL_ERROR, 0, "No link to the master %s:%s.", host.c_str(),
                 port.c_str());
    return hWhClient != nullptr;
}

bool TRouletteClientObject::StartModule(const TStationModule& module) {
    const int result = module.Create()->Init(this, module.Name, module.Load > 0 ? nullptr : LOAD_NOW);
    if (result != 0)
        WriteLog(LS_SYSTEM | LT_CRITICAL_ERROR, 0, "Module %s did not load (%d).", module.Name, result);
    FlushLog();
    return (result == 0 || module.Load == TStationModule::IF_IT_CAN) && HasAllAnswers();
}

// Modules keep what they read while they load: a default in place of a rate, or no texts in place of a
// language's, would stay for good.
bool TRouletteClientObject::HasAllAnswers() {
    const auto* pilot = FindModule<TDBPilot>("DBPilot1");
    if (pGameDBSrv->Unanswered == 0 && (!pilot || pilot->Unanswered == 0)) return true;
    WriteLog(LS_DATABASE | LT_CRITICAL_ERROR, 0,
             "The database did not answer everything. The station does not start.");
    FlushLog();
    return false;
}

bool TRouletteClientObject::CreateModules() {
    for (const TStationModule& module : moduleList) {
        if (module.Create && !StartModule(module)) return false;
    }
    if (auto* console = FindModule<TAppGuiModule>("GUIConsole1")) console->Hide();
    return true;
}

// Without its screen a station would take money and show nothing for it.
bool TRouletteClientObject::LoadRemainingModules() {
    bool hasScreen = true;
    for (const TStationModule& module : InOrderOf(&TStationModule::Load, moduleList)) {
        if (module.Load <= 0) continue;
        if (const int result = GetModuleByName(module.Name)->Load(nullptr)) {
            WriteLog(LS_SYSTEM | LT_ERROR, 0, "Module %s did not load (%d).", module.Name, result);
            hasScreen = hasScreen && std::string("GUI1") != module.Name;
        }
        FlushLog();
        if (!HasAllAnswers()) return false;
    }
    return hasScreen;
}
