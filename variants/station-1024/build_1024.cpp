// kv7-1024: the station for screens of 1024x768, at a wheel with one zero or with two.
#include "station/data/last_games.h"
#include "station/data/overlays/help_system.h"
#include "station/devices/human_input_devices_object.h"
#include "station/menus/money/payout_panel.h"
#include "station/station_build.h"
#include "variants/station-1024/bottom_panel_zerk.h"
#include "variants/station-1024/calibration_places.h"
#include "variants/station-1024/playboard_1024.h"

using namespace screen1024;

namespace {

constexpr TWindowPlaces WINDOW_PLACES{
    MESSAGE_BOX,         MESSAGE_BOX,          "MsgPanel.png",   0,   {102, 29, 820, 710},
    {260, 60, 300, 500}, {363, 135, 299, 498}, "AdminPanel.png", 635,
};

constexpr TMenuPlaces MENU_PLACES{
    {260, 60, 300, 500},
    {0, 0, 820, 710},
    "AdminPanel.png",
    0,
    {{0, 668, 500, 100}, {9, 20}, {89, 20}, {249, 20}, {169, 20}, {329, 20}, {409, 20}},
};

constexpr THistoryPictureLayout GAME_PICTURE{{91, 228, 601, 26}, {710, 0, 314, 293}};

THelpZone Zone(const TScreenArea& area, THelpCommand command) {
    return {area.x, area.y, area.x + area.width - 1, area.y + area.height - 1, command};
}

}  // namespace

TStationBuild ThisBuild() {
    TStationBuild build;
    build.Format = {SCREEN.width, SCREEN.height, TStationFormat::AS_THE_DATABASE_SAYS};
    build.Windows.Places = WINDOW_PLACES;
    build.Windows.PlayerPanel = [](gcn::Container* parent, int x, int y, int width, int height) {
        return TBottomPanelZERK::Make(parent, x, y, width, height, NewWindow<TPayoutPanel>);
    };
    build.MenuPlaces = MENU_PLACES;
    build.Playboard = Maker<TPlayboard1024>();
    build.Help = Maker<THelpSystem>(
        std::vector{Zone(HELP_NEXT_KEY, THelpCommand::Next), Zone(HELP_LAST_KEY, THelpCommand::Last),
                    Zone(HELP_PREVIOUS_KEY, THelpCommand::Previous), Zone(HELP_PAGE, THelpCommand::Close)});
    build.LastGames = Maker<TLastGames>(GAME_PICTURE);
    build.HID = Maker<THumanInputDevicesObject>(CALIBRATION);
    return build;
}
