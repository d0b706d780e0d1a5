#include "station/run_station.h"

#include <cstdio>
#include <cstdlib>
#include <guichan/exception.hpp>
#include <memory>

#include "station/data/commands/file_cmd_srv.h"
#include "station/data/db_pilot.h"
#include "station/data/jackpot_client_object.h"
#include "station/data/lang_messages.h"
#include "station/data/memory_pack/external_memory_spain.h"
#include "station/data/overlays/console.h"
#include "station/data/overlays/screen_saver.h"
#include "station/devices/money_acceptor_object.h"
#include "station/devices/system_devices_object.h"
#include "station/game/application/master_clock.h"
#include "station/game/application/spread_stations.h"
#include "station/game/bets/bets_object.h"
#include "station/game/client/game_client_object.h"
#include "station/game/counters/counter_system_object.h"
#include "station/game/keys/admin_key_system_object.h"
#include "station/game/round/game_sa_object.h"
#include "station/game/trial_money.h"
#include "station/menus/keys/pin_dialog.h"
#include "station/menus/panel_menu.h"
#include "station/sas/module/kv7_sas.h"
#include "station/setup/all_setup_panels.h"

namespace {

enum EExitCode {
    EXIT_NO_SCREEN = 255,
    EXIT_NOT_STARTED = 254,
    EXIT_WIDGET_ERROR_IN_START = 253,
    EXIT_ERROR_IN_START = 252,
    EXIT_WIDGET_ERROR = 251,
    EXIT_ERROR = 250,
};

// The windows that are the same in every build join those of this one here.
TStationWindows WindowsOf(const TStationBuild& build) {
    TStationWindows windows = build.Windows;
    windows.AttendantMenu = [places = build.MenuPlaces](gcn::Container* parent, int x, int y, int width,
                                                        int height) {
        return new TPanelMenu(parent, x, y, width, height, places, AllSetupPanels());
    };
    windows.PinDialog = NewWindow<TPinDialog>;
    return windows;
}

// Everything that the station consists of, in the order in which it is made: modules find those above them by
// name, and in the second pass all of them. "GameDBSrv1" is there before them and ends after them.
std::vector<TStationModule> ModulesOf(const TStationBuild& build) {
    using M = TStationModule;
    const TStationWindows windows = WindowsOf(build);
    const M::TMaker makeSAS1 = Maker<Tkv7SAS>();
    const M::TMaker madeByGUI1 = nullptr;
    // clang-format off
    return {
        // Name                  Create                                 Load          Events End, EndPlace
        {"GUIConsole1",          Maker<TConsole>(),                     M::IF_IT_CAN, 10,    M::AFTER_LOG},
        {"SystemDevices1",       Maker<TSystemDevicesObject>(makeSAS1), 4,            9,     M::ALWAYS, 1},
        {"LangMessages1",        Maker<TLangMessages>(),                M::NOW,       0,     M::ALWAYS, 2},
        {"CounterSystem1",       Maker<TCounterSystemObject>(),         M::NOW,       0,     M::ALWAYS, 3},
        {"GameClient1",          Maker<TGameClientObject>(),            1,            0,     M::NEVER},
        {"Bets1",                Maker<TBetsObject>(),                  M::NOW,       0,     M::ELSEWHERE, 10},
        {"DBPilot1",             Maker<TDBPilot>(),                     M::NOW,       0,     M::ELSEWHERE, 8},
        {"GUI1",                 Maker<TSystemGUIObject>(windows),      5,            5,     M::ELSEWHERE, 4},
        {"BoardGraphics1",       madeByGUI1,                            M::NOW,       0,     M::ELSEWHERE, 9},
        {"Playboard1",           build.Playboard,                       6,            6,     M::ELSEWHERE, 5},
        {"LastGames1",           build.LastGames,                       7,            3,     M::ALWAYS, 8},
        {"Help1",                build.Help,                            M::NOW,       2,     M::ELSEWHERE, 2},
        {"ScreenSaver1",         Maker<TScreenSaver>(),                 M::NOW,       1,     M::ELSEWHERE, 1},
        {"MoneyAcceptor1",       Maker<TMoneyAcceptorObject>(),         2,            8,     M::ALWAYS, 7},
        {"HID1",                 build.HID,                             3,            4,     M::ALWAYS, 6},
        {"AdminKeySystem1",      Maker<TAdminKeySystemObject>(),        M::NOW,       7,     M::ELSEWHERE, 7},
        {"GameSA1",              Maker<TGameSAObject>(),                M::NOW,       0,     M::ELSEWHERE, 6},
        {"JackpotClient1",       Maker<TJackpotClientObject>(),         M::NOW,       0,     M::ALWAYS, 5},
        {"FileCommandService1",  Maker<TFileCmdSrv>(),                  M::NOW,       0,     M::ALWAYS, 4},
        {"ExternalMemorySpain1", Maker<TExternalMemorySpain>(),         M::NOW,       0,     M::NEVER},
        {"TrialMoney1",          Maker<TTrialMoney>()},
    };
    // clang-format on
}

// Threads of the link and the devices may be running, and a module that never loaded must not store what it
// holds: nothing is taken apart, the process just ends.
[[noreturn]] void GiveUp(int exitCode) {
    std::fflush(nullptr);
    std::_Exit(exitCode);
}

int ReportWidgetError(const gcn::Exception& error, int exitCode) {
    std::printf("F:%s, File:%s(ln:%u), Error: %s\n", error.getFunction().c_str(), error.getFilename().c_str(),
                error.getLine(), error.getMessage().c_str());
    return exitCode;
}

int Report(const char* text, int exitCode) {
    std::puts(text);
    return exitCode;
}

}  // namespace

int RunStation(const TStationBuild& build, const std::vector<TStationModule>& moreModules) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // whoever reads along gets each line when it is written
    std::puts("");
    SeedRandom();
    SpreadStations(1, 7);
    if (!SetClockFromMaster()) return EXIT_NO_SCREEN;

    auto modules = ModulesOf(build);
    modules.insert(modules.end(), moreModules.begin(), moreModules.end());
    auto station = std::make_unique<TRouletteClientObject>(build.Format, modules);
    try {
        if (station->Init() != 0) GiveUp(EXIT_NOT_STARTED);
    } catch (const gcn::Exception& error) {
        GiveUp(ReportWidgetError(error, EXIT_WIDGET_ERROR_IN_START));
    } catch (...) {
        GiveUp(Report("Unhadled exception occoured while loading application", EXIT_ERROR_IN_START));
    }
    // A library may end the program, as Xlib does without its display.
    on_exit([](int exitCode, void*) { GiveUp(exitCode); }, nullptr);
    try {
        station->Run();
    } catch (const gcn::Exception& error) {
        GiveUp(ReportWidgetError(error, EXIT_WIDGET_ERROR));
    } catch (...) {
        GiveUp(Report("Unhadled exception occoured", EXIT_ERROR));
    }
    station->Destroy();
    return EXIT_SUCCESS;
}
