#pragma once

#include <SDL.h>
#include <SDL_ttf.h>

#include <cstdlib>
#include <string>

#include "framework/application.h"
#include "platform/clock.h"
#include "station/gui/system_gui.h"

constexpr int SCREEN_WIDTH = 1280;
constexpr int SCREEN_HEIGHT = 1024;

// A screen that nobody sees. Time moves only when told.
class TrialScreen {
public:
    explicit TrialScreen(brix2::TApplication& application) : application(application) {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        SDL_Init(SDL_INIT_VIDEO);
        TTF_Init();
        SDL_SetVideoMode(SCREEN_WIDTH, SCREEN_HEIGHT, 16, SDL_SWSURFACE);
        platform::TakeOverClock();
        application.SetParam("ScreenW", SCREEN_WIDTH);
        application.SetParam("ScreenH", SCREEN_HEIGHT);
        application.SetParam("ImageDir", std::string(BUILD_DIR "/artwork/OEM_SKIN2/"));
    }
    ~TrialScreen() {
        platform::ReleaseClock();
        TTF_Quit();
        SDL_Quit();
    }

    void Pass(uint32_t milliseconds) {
        for (uint32_t passed = 0; passed < milliseconds; passed += 100) {
            platform::AdvanceClock(100);
            application.ProcessActions();
            application.ProcessTasks();
        }
    }

private:
    brix2::TApplication& application;
};

// The player's screen as a plain color.
class TrialGUI : public TSystemGUI {
public:
    int Load(void*) override {
        pMySurface = CreateLayer(SDL_GetVideoSurface(), SCREEN_WIDTH, SCREEN_HEIGHT, false, 0, 0, 0, 16);
        Visible = true;
        return pMySurface ? 0 : -1;
    }
    int Unload() override { return 0; }
    void DrawPlayerScreen() override {
        SDL_FillRect(pMySurface, nullptr, SDL_MapRGB(pMySurface->format, 0, 0, 255));
    }
    bool IsAttendantMenuOpen() override { return IsMenuOpen; }
    bool IsAttendantPayingOut() override { return IsPayingOut; }
    void ShowMessage(std::string, std::string, std::string, int, int, int, int) override {}
    void HideMessage() override {}
    void AuthenticateWithPin(std::string pin, std::string rights) override { AskedFor = pin + "/" + rights; }

    bool IsMenuOpen = false;
    bool IsPayingOut = false;
    std::string AskedFor;
};
