#pragma once

#include "station/game/application/roulette_client_object.h"
#include "station/gui/system_gui_object.h"
#include "station/menus/menu_places.h"

// What a build of the station has of its own. What all builds share stands in run_station.cpp.
struct TStationBuild {
    TStationFormat Format;
    TStationWindows Windows;
    TMenuPlaces MenuPlaces = MENU_PLACES_1280;
    TStationModule::TMaker Playboard;
    TStationModule::TMaker Help;
    TStationModule::TMaker LastGames;
    TStationModule::TMaker HID;
};

// Each build defines it, and a program is linked with one of them.
TStationBuild ThisBuild();

// Makers for the tables of modules and windows. Each new module gets a copy of `arguments`.
template <class Module, class... Arguments>
TStationModule::TMaker Maker(Arguments... arguments) {
    return [=] { return new Module(arguments...); };
}

template <class Window>
Window* NewWindow(gcn::Container* parent, int x, int y, int width, int height) {
    return new Window(parent, x, y, width, height);
}
