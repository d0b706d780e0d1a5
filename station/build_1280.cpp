// kv7: the station for screens of 1280x1024, which always plays with the double zero.
#include "station/data/last_games.h"
#include "station/data/overlays/help_system.h"
#include "station/devices/human_input_devices_object.h"
#include "station/game/bets/playboard.h"
#include "station/menus/money/payout_panel.h"
#include "station/screen/bottom_panel_zerk2.h"
#include "station/station_build.h"

TStationBuild ThisBuild() {
    TStationBuild build;
    build.Format = {1280, 1024, TStationFormat::ALWAYS_DOUBLE_ZERO};
    build.Windows.PlayerPanel = [](gcn::Container* parent, int x, int y, int width, int height) {
        return TBottomPanelZERK2::Make(parent, x, y, width, height, NewWindow<TPayoutPanel>);
    };
    build.Playboard = Maker<TPlayboard>();
    build.Help = Maker<THelpSystem>();
    build.LastGames = Maker<TLastGames>();
    build.HID = Maker<THumanInputDevicesObject>(CALIBRATION_1280);
    return build;
}
