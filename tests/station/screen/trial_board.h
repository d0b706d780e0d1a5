#pragma once

#include <SDL.h>
#include <SDL_ttf.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/clock.h"
#include "station/game/bets/playboard.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/skins.h"
#include "station/gui/drawing/style_graphics.h"
#include "station/screen/board_graphics_zerk2.h"
#include "station/screen/board_panel.h"
#include "tests/station/game/trial_game.h"

// A screen that nobody sees. First made, last ended.
class TTrialVideo {
public:
    inline static int Depth = 16;  // bits

    explicit TTrialVideo(int width = 1280, int height = 1024) {
        // Tests with a real window may run in the same process.
        const char* driver = std::getenv("SDL_VIDEODRIVER");
        const std::string before = driver ? driver : "";
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        const bool isReady = SDL_Init(SDL_INIT_VIDEO) == 0 && TTF_Init() == 0 &&
                             SDL_SetVideoMode(width, height, Depth, SDL_SWSURFACE) != nullptr;
        setenv("SDL_VIDEODRIVER", before.c_str(), 1);
        if (!isReady) throw std::runtime_error(SDL_GetError());
        platform::TakeOverClock();
    }
    ~TTrialVideo() {
        platform::ReleaseClock();
        TTF_Quit();
        SDL_Quit();
    }
};

// The layout with its buttons and cells open to the test.
class TOpenBoard : public TBoardGraphicsZERK2 {
public:
    using TBoardGraphicsObject::TView;
    TView& View(bool track) { return track ? Track : Table; }
};

// The real board on a screen that nobody sees, played by touches. Time moves only when told.
class TTrialBoard {
public:
    explicit TTrialBoard(const std::map<std::string, int64_t>& parameters = {}) : Game(parameters, true) {
        brix2::TApplication& application = *brix2::pApp;
        application.SetParam("ScreenW", 1280);
        application.SetParam("ScreenH", 1024);
        application.SetParam("ImageDir", std::string(BUILD_DIR "/artwork/OEM_SKIN2/"));
        LoadSkins();
        Board = new TOpenBoard;
        if (Board->Init(&application, "BoardGraphics1", brix2::LOAD_NOW) != 0)
            throw std::runtime_error("no board");
        playboard.Init(&application, "Playboard1", brix2::LOAD_NOW);
        top = std::make_unique<TStyleContainer>(nullptr, 0, 0, 1280, 1024);
        Panel = new TBoardPanel(top.get(), TBoardGraphics::pbX, TBoardGraphics::pbY, TBoardGraphics::pbW,
                                TBoardGraphics::pbH);
        Panel->setVisible(true);
        graphics.setTarget(Screen);
        Game.GiveCredits(0, 1000000);
        Game.OpenBets(1);
        Game.Client.SetBettingChipValue(5);
        Frame();
    }

    ~TTrialBoard() {
        top.reset();
        Board->Destroy();
        FreeSkins();
        FreeFonts();
    }

    // One pass of the main loop; answers what was painted.
    std::vector<SDL_Rect> Frame() {
        brix2::pApp->ProcessActions();
        brix2::pApp->ProcessTasks();
        graphics._beginDraw();
        graphics.pushClipArea(Panel->getDimension());
        Panel->draw(&graphics);
        graphics.popClipArea();
        graphics._endDraw();
        return graphics.TakeChanged();
    }
    void Pass(uint32_t milliseconds) {
        for (uint32_t passed = 0; passed < milliseconds; passed += 10) {
            platform::AdvanceClock(10);
            Frame();
        }
    }

    void Finger(Uint8 type, int x, int y) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION) {
            event.motion.state = SDL_BUTTON_LMASK;
            event.motion.x = static_cast<Uint16>(x);
            event.motion.y = static_cast<Uint16>(y);
        } else {
            event.button.x = static_cast<Uint16>(x);
            event.button.y = static_cast<Uint16>(y);
        }
        playboard.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event));
    }
    void Tap(int x, int y) {
        Finger(SDL_MOUSEBUTTONDOWN, x, y);
        Finger(SDL_MOUSEBUTTONUP, x, y);
    }

    void Raise(const std::string& action, intptr_t data = 0) {
        brix2::pApp->GenerateAction(action, data);
        brix2::pApp->ProcessActions();
    }
    // The ball has fallen.
    void Win(int number) {
        Raise("SACloseBetsEnter");
        Game.Bets.Calculate(number);
        Raise("SACalculateWinsExecute", number);
    }

    int Pixel(int x, int y) const {
        Uint8 r = 0, g = 0, b = 0;
        Uint32 pixel = 0;
        const int size = Screen->format->BytesPerPixel;
        std::memcpy(&pixel, static_cast<const Uint8*>(Screen->pixels) + y * Screen->pitch + x * size,
                    static_cast<size_t>(size));
        SDL_GetRGB(pixel, Screen->format, &r, &g, &b);
        return r << 16 | g << 8 | b;
    }
    void Save(const std::string& file) const { brix2::TAppGuiModule::SavePNG(Screen, file, {}); }

private:
    TTrialVideo video;

public:
    SDL_Surface* const Screen = SDL_GetVideoSurface();
    TrialGame Game;
    TOpenBoard* Board;   // the application's
    TBoardPanel* Panel;  // the container's

private:
    TPlayboard playboard;
    TStyleGraphics graphics;
    std::unique_ptr<TStyleContainer> top;
};
