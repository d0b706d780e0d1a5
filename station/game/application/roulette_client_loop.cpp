#include <SDL.h>

#include <chrono>
#include <cstdio>
#include <guichan/exception.hpp>
#include <thread>
#include <vector>

#include "framework/action_names.h"
#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "platform/machine.h"
#include "station/devices/human_input_devices.h"
#include "station/game/application/frame_pace.h"
#include "station/game/application/roulette_client_object.h"
#include "station/game/application/screen_copy.h"
#include "station/game/application/station_version.h"
#include "station/game/client/game_client.h"
#include "station/gui/system_gui.h"

using namespace brix2;

namespace {

constexpr int START_MESSAGE_MS = 10000;
constexpr int KEY_MESSAGE_MS = 3000;

}  // namespace

int TRouletteClientObject::Run() {
    StartPlaying();
    TFramePace pace;
    for (;;) {
        const uint32_t start = platform::Ticks();
        bool hadEvent = false;
        try {
            hadEvent = ProcessNextEvent() != 0;
            if (hadEvent) {
                if (EndsMainLoop(LastEvent)) return 0;
                if (LastEvent.type == SDL_KEYDOWN) HandleKey(LastEvent.key.keysym.sym);
                if (LastEvent.type == SDL_VIDEOEXPOSE) isScreenStale = true;
            } else {
                RunFrame();
            }
        } catch (const gcn::Exception& error) {
            std::puts(error.getMessage().c_str());
        } catch (const std::exception& error) {
            std::printf("Std exception: %s\n", error.what());
        } catch (...) {
            std::puts("Unknown exception");
        }
        hadEvent ? pace.NoteEvent() : pace.WaitForNextFrame(start);
    }
}

void TRouletteClientObject::StartPlaying() {
    pGameClient = FindModule<TGameClient>("GameClient1");
    pHID = FindModule<THumanInputDevices>("HID1");
    pGUI = FindModule<TSystemGUI>("GUI1");
    pHelp = FindModule<TAppGuiModule>("Help1");
    pScreenSaver = FindModule<TAppGuiModule>("ScreenSaver1");
    pConsole = FindModule<TAppGuiModule>("GUIConsole1");
    pSystemDevices = GetModuleByName("SystemDevices1");

    if (pGUI) {
        pGUI->Enable();
        pGUI->Show();
    }
    if (TAppModule* playboard = GetModuleByName("Playboard1")) playboard->Enable();
    ShowText(ApplicationName, VersionString + " build on " + STATION_BUILD_DATE, NoticeString,
             START_MESSAGE_MS);
    if (pSystemDevices) pSystemDevices->Open();
    for (const TStationModule& module : InOrderOf(&TStationModule::Events, moduleList))
        if (module.Events > 0) AddEventListener(GetModuleByName(module.Name));
    Muted = false;

    const bool wasCutOff = GetParam("POWER_STATE")->AsString() == "POWER_ON";
    if (wasCutOff) GenerateAction(Action::PowerFailureImproperShutdown);
    SetParam("POWER_STATE", "POWER_ON", true, "", "", true);
    GenerateAction(Action::PowerUP);
}

void TRouletteClientObject::ShowText(const std::string& title, const std::string& text,
                                     const std::string& text2, int showMs) {
    if (pGUI) pGUI->ShowMessage(title, text, text2, showMs, 0, 0, 0);
}

void TRouletteClientObject::HandleKey(SDLKey key) {
    switch (key) {
        case SDLK_F3:
            isRotated = !isRotated;
            isScreenStale = true;
            break;
        case SDLK_F4:
            SDL_ShowCursor(SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE ? SDL_DISABLE : SDL_ENABLE);
            ShowText("", "CURSOR VISIBILITY TOGGLE", "OK", KEY_MESSAGE_MS);
            break;
        case SDLK_F5:
            if (GetParam("AUTOPLAY_ENABLED")->AsInteger() == 0) break;
            if (pGameClient) pGameClient->ToggleAutoPlay();
            ShowText("", "AUTOPLAY TOGGLE", "OK", KEY_MESSAGE_MS);
            break;
        case SDLK_F7:
            if (pHID) pHID->StartTouchCalibration();
            break;
        case SDLK_F9:
            if (pHID) pHID->CancelCalibration();
            ShowText("", "CALL HOME 1", CallHome() ? "OK" : "ERROR", KEY_MESSAGE_MS);
            break;
        case SDLK_F12:
            if (pConsole) pConsole->Visible ? pConsole->Hide() : pConsole->Show();
            break;
        default:
            break;
    }
}

bool TRouletteClientObject::CallHome() {
    const std::string script = GuardedScript(FileWord("/Wheelhost/CallHome1.sh") + ";");
    return whclientdrv::ExecuteBashScriptDetach(hWhClient, script) == whclientdrv::RET_SUCCESS;
}

void TRouletteClientObject::RunFrame() {
    Poll();
    if (pGUI) pGUI->Poll();
    if (pHelp) pHelp->Poll();
    if (pScreenSaver) pScreenSaver->Poll();
    if (pSystemDevices) pSystemDevices->Poll();
    ShowTopLayer();
    CountFrame();
    if (MainRoutineDelayUs > 0) std::this_thread::sleep_for(std::chrono::microseconds(MainRoutineDelayUs));
}

TAppGuiModule* TRouletteClientObject::TopLayer() const {
    for (TAppGuiModule* module : std::initializer_list<TAppGuiModule*>{pHID, pScreenSaver, pHelp, pGUI}) {
        if (module && module->GetSurface()) return module;
    }
    return nullptr;
}

// What is on the screen already isn't copied there again. A screen with two pages needs the whole picture on
// each of them.
void TRouletteClientObject::ShowTopLayer() {
    TAppGuiModule* const top = TopLayer();
    const bool showsConsole = pConsole && pConsole->Visible;
    const bool hasTwoPages = (pScreen->flags & SDL_DOUBLEBUF) != 0;
    std::vector<SDL_Rect> parts;
    if (top) parts = top->TakeRedrawn();
    const bool isAllNew =
        isScreenStale || showsConsole || top != shownLayer || (hasTwoPages && !parts.empty());
    if (!isAllNew && parts.empty()) return;

    if (isAllNew) parts = {{0, 0, static_cast<Uint16>(pScreen->w), static_cast<Uint16>(pScreen->h)}};
    if (top)
        for (SDL_Rect& part : parts) part = PutOnScreen(top->GetSurface(), pScreen, isRotated, part);
    shownLayer = top;
    if (showsConsole) pConsole->Poll();
    if (isAllNew) {
        SDL_Flip(pScreen);
    } else {
        SDL_UpdateRects(pScreen, static_cast<int>(parts.size()), parts.data());
    }
    isScreenStale = showsConsole;  // its lines have to go once it is hidden
}

void TRouletteClientObject::CountFrame() {
    ++frames;
    const uint32_t now = platform::Ticks();
    if (now - countStart <= 1000) return;
    framesPerSecond = frames;
    frames = 0;
    countStart = now;
}
