// kv7: one player station.
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <guichan/exception.hpp>
#include <memory>

#include "platform/clock.h"
#include "platform/machine.h"
#include "station/data/console.h"
#include "station/data/db_pilot.h"
#include "station/data/external_memory_spain.h"
#include "station/data/file_cmd_srv.h"
#include "station/data/help_system.h"
#include "station/data/jackpot_client_object.h"
#include "station/data/lang_messages.h"
#include "station/data/last_games.h"
#include "station/data/screen_saver.h"
#include "station/devices/human_input_devices_object.h"
#include "station/devices/money_acceptor_object.h"
#include "station/devices/system_devices_object.h"
#include "station/game/admin_key_system_object.h"
#include "station/game/bets_object.h"
#include "station/game/counter_system_object.h"
#include "station/game/game_client_object.h"
#include "station/game/game_sa_object.h"
#include "station/game/master_clock.h"
#include "station/game/playboard.h"
#include "station/game/roulette_client_object.h"
#include "station/game/trial_money.h"
#include "station/gui/system_gui_object.h"
#include "station/menus/payout_panel.h"
#include "station/screen/bottom_panel_zerk2.h"

namespace {

enum EExitCode {
    EXIT_NO_SCREEN = 255,
    EXIT_NOT_STARTED = 254,
    EXIT_WIDGET_ERROR_IN_START = 253,
    EXIT_ERROR_IN_START = 252,
    EXIT_WIDGET_ERROR = 251,
    EXIT_ERROR = 250,
};

template <class Module>
brix2::TAppModule* New() {
    return new Module;
}

template <class Window>
Window* NewWindow(gcn::Container* parent, int x, int y, int width, int height) {
    return new Window(parent, x, y, width, height);
}

brix2::TAppModule* NewScreen() {
    TStationWindows windows;
    windows.PlayerPanel = [](gcn::Container* parent, int x, int y, int width, int height) {
        return TBottomPanelZERK2::Make(parent, x, y, width, height, NewWindow<TPayoutPanel>);
    };
    return new TSystemGUIObject(windows);
}

// Everything that the station consists of, in the order in which it is made: modules find those above them by
// name, and in the second pass all of them. "GUIConsole1" gets the lines of the log by its Write.
using M = TStationModule;
const std::vector<TStationModule> kModules = {
    {"GUIConsole1", New<TConsole>, M::IF_IT_CAN},
    {"SystemDevices1", New<TSystemDevicesObject>, M::LATER},
    {"LangMessages1", New<TLangMessages>, M::NOW},
    {"CounterSystem1", New<TCounterSystemObject>, M::NOW},
    {"GameClient1", New<TGameClientObject>, M::LATER},
    {"Bets1", New<TBetsObject>, M::NOW},
    {"DBPilot1", New<TDBPilot>, M::NOW},
    {"GUI1", NewScreen, M::LATER},
    {"Playboard1", New<TPlayboard>, M::LATER},
    {"LastGames1", New<TLastGames>, M::LATER},
    {"Help1", New<THelpSystem>, M::NOW},
    {"ScreenSaver1", New<TScreenSaver>, M::NOW},
    {"MoneyAcceptor1", New<TMoneyAcceptorObject>, M::LATER},
    {"HID1", New<THumanInputDevicesObject>, M::LATER},
    {"AdminKeySystem1", New<TAdminKeySystemObject>, M::NOW},
    {"GameSA1", New<TGameSAObject>, M::NOW},
    {"JackpotClient1", New<TJackpotClientObject>, M::NOW},
    {"FileCommandService1", New<TFileCmdSrv>, M::NOW},
    {"ExternalMemorySpain1", New<TExternalMemorySpain>, M::NOW},
    {"TrialMoney1", New<TTrialMoney>, M::NOW},
};

int ReportWidgetError(const gcn::Exception& error, int exitCode) {
    std::printf("F:%s, File:%s(ln:%u), Error: %s\n", error.getFunction().c_str(), error.getFilename().c_str(),
                error.getLine(), error.getMessage().c_str());
    return exitCode;
}

int Report(const char* text, int exitCode) {
    std::puts(text);
    return exitCode;
}

int RunStation(const std::vector<TStationModule>& modules) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // whoever reads along gets each line when it is written
    std::puts("");
    srandom(static_cast<unsigned>(std::time(nullptr)));
    // Stations of one wheel get their power at the same moment and shouldn't all ask the master at once.
    if (platform::IsCabinet()) platform::SleepMs(1000 * static_cast<uint32_t>(1 + random() % 7));
    if (!SetClockFromMaster()) return EXIT_NO_SCREEN;

    auto station = std::make_unique<TRouletteClientObject>(modules);
    try {
        if (station->Init() != 0) return EXIT_NOT_STARTED;
    } catch (const gcn::Exception& error) {
        return ReportWidgetError(error, EXIT_WIDGET_ERROR_IN_START);
    } catch (...) {
        return Report("Unhadled exception occoured while loading application", EXIT_ERROR_IN_START);
    }
    try {
        station->Run();
    } catch (const gcn::Exception& error) {
        return ReportWidgetError(error, EXIT_WIDGET_ERROR);
    } catch (...) {
        return Report("Unhadled exception occoured", EXIT_ERROR);
    }
    station->Destroy();
    return EXIT_SUCCESS;
}

}  // namespace

int main() {
    return RunStation(kModules);
}
