#pragma once

#include <SDL.h>
#include <SDL_ttf.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <sstream>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "framework/app_gui_module.h"
#include "platform/clock.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/style_graphics.h"
#include "station/gui/input/my_sdl_input.h"
#include "station/gui/widgets/style_container.h"
#include "tests/framework/test_application.h"
#include "tests/station/gui/trial_display.h"

inline TPicture Colored(int color, int width, int height) {
    SDL_Surface* surface = SDL_CreateRGBSurface(SDL_SWSURFACE, width, height, 32, 0xFF0000, 0xFF00, 0xFF, 0);
    SDL_FillRect(surface, nullptr, static_cast<Uint32>(color));
    return MakePicture(surface);
}

// A panel that only remembers what was pressed on it.
class TTrialPanel : public TStyleContainer {
public:
    using TStyleContainer::TStyleContainer;
    void action(const std::string& eventId, gcn::Widget*) override { events.push_back(eventId); }

    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

private:
    std::vector<std::string> events;
};

// A real window with the real widget library in it, moved by a real pointer. Time moves only when told.
class TTrialWindow {
public:
    static constexpr int WIDTH = 1280;
    static constexpr int HEIGHT = 1024;

    // Around an application of the test's own, or a bare one.
    explicit TTrialWindow(brix2::TApplication* given = nullptr)
        : ownApplication(given ? nullptr : new TestApplication),
          application(given ? *given : *ownApplication) {
        UseTrialDisplay();
        if (SDL_Init(SDL_INIT_VIDEO) != 0 || TTF_Init() != 0) throw std::runtime_error(SDL_GetError());
        screen = SDL_SetVideoMode(WIDTH, HEIGHT, 16, SDL_SWSURFACE);
        if (!screen) throw std::runtime_error(SDL_GetError());
        SDL_EnableUNICODE(1);
        platform::TakeOverClock();
        platform::AdvanceClock(10000);  // a task that was due long ago needs a past
        application.SetParam("ImageDir", std::string(BUILD_DIR "/artwork/OEM_SKIN2/"));
        gcn::Image::setImageLoader(&imageLoader);
        gcn::Widget::setGlobalFont(LoadFont("/usr/share/fonts/truetype/lato/Lato-Bold.ttf", 16));
        panel = new TTrialPanel(nullptr, 0, 0, WIDTH, HEIGHT);
        panel->setFocusable(true);
        panel->setBackgroundColor(0x14304A);
        graphics.setTarget(screen);
        gui.setGraphics(&graphics);
        gui.setInput(&input);
        gui.setTop(panel);
        panel->requestFocus();
        Frame();
    }

    ~TTrialWindow() {
        gcn::Image::setImageLoader(nullptr);
        gui.setTop(nullptr);
        delete panel;
        gcn::Widget::setGlobalFont(nullptr);
        FreeFonts();
        platform::ReleaseClock();
        TTF_Quit();
        SDL_Quit();
    }

    // One pass of the main loop: tasks and actions, input, picture.
    void Frame() {
        application.Poll();
        TakeEvents();
        gui.logic();
        gui.draw();
        painted = graphics.TakeChanged();
        if (!painted.empty()) SDL_UpdateRects(screen, static_cast<int>(painted.size()), painted.data());
    }

    // That much time, in frames of 20 ms.
    void Pass(uint32_t milliseconds) {
        for (; milliseconds >= 20; milliseconds -= 20) {
            platform::AdvanceClock(20);
            Frame();
        }
        platform::AdvanceClock(milliseconds);
        Frame();
    }

    void Press(int x, int y) {
        Pointer("mousemove " + std::to_string(x) + " " + std::to_string(y) + " mousedown 1",
                SDL_MOUSEBUTTONDOWN);
    }
    void MoveTo(int x, int y) {
        Pointer("mousemove " + std::to_string(x) + " " + std::to_string(y), SDL_MOUSEMOTION);
    }
    void Release() { Pointer("mouseup 1", SDL_MOUSEBUTTONUP); }
    // What a touch screen's driver does while the finger rests; a pointer can't press twice.
    void PressAgain(const gcn::Widget& widget) {
        const auto [x, y] = CenterOf(widget);
        SDL_Event event{};
        event.type = SDL_MOUSEBUTTONDOWN;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.state = SDL_PRESSED;
        event.button.x = static_cast<Uint16>(x);
        event.button.y = static_cast<Uint16>(y);
        SDL_PushEvent(&event);
        Frame();
    }
    void Click(int x, int y) {
        Press(x, y);
        Release();
    }
    void Click(const gcn::Widget& widget) {
        const auto [x, y] = CenterOf(widget);
        Click(x, y);
    }
    void Press(const gcn::Widget& widget) {
        const auto [x, y] = CenterOf(widget);
        Press(x, y);
    }
    // Keys by their X names, with blanks between: "5 BackSpace Tab"
    void Type(const std::string& keys) {
        std::istringstream names(keys);
        for (std::string name; names >> name;) Pointer("key " + name, SDL_KEYUP);
    }
    // A key of the cabinet's button board.
    void BoardKey(int column, int row) {
        SDL_Event event{};
        event.type = SDL_USEREVENT;
        event.user.code = 0x20001;
        event.user.data1 = reinterpret_cast<void*>(static_cast<intptr_t>(column));
        event.user.data2 = reinterpret_cast<void*>(static_cast<intptr_t>(row));
        input.MYpushInput(event);
        Frame();
    }

    // 0xRRGGBB as the screen's 16 bits have it
    int Pixel(int x, int y) const {
        Uint8 r = 0, g = 0, b = 0;
        SDL_GetRGB(static_cast<const Uint16*>(screen->pixels)[y * screen->pitch / 2 + x], screen->format, &r,
                   &g, &b);
        return r << 16 | g << 8 | b;
    }
    bool Shows(int color, int x, int y) const {
        const int pixel = Pixel(x, y);
        for (int shift = 0; shift <= 16; shift += 8)
            if (std::abs((pixel >> shift & 0xFF) - (color >> shift & 0xFF)) > 8) return false;
        return true;
    }
    // In its upper left corner, where no text is.
    bool Shows(int color, const gcn::Widget& widget) const {
        int x = 0, y = 0;
        widget.getAbsolutePosition(x, y);
        return Shows(color, x + 2, y + 2);
    }
    // What is to be seen of a widget, for comparing two looks.
    std::vector<int> Look(const gcn::Widget& widget) const {
        int left = 0, top = 0;
        widget.getAbsolutePosition(left, top);
        std::vector<int> pixels;
        for (int y = top; y < top + widget.getHeight(); ++y)
            for (int x = left; x < left + widget.getWidth(); ++x) pixels.push_back(Pixel(x, y));
        return pixels;
    }
    void Save(const std::string& file) const { brix2::TAppGuiModule::SavePNG(screen, file, {}); }

private:
    std::unique_ptr<brix2::TApplication> ownApplication;

public:
    brix2::TApplication& application;
    TStyleGraphics graphics;
    TMYSDLInput input;
    gcn::Gui gui;
    TTrialPanel* panel;  // the whole window
    SDL_Surface* screen;
    std::vector<SDL_Rect> painted;  // by the last frame

private:
    static std::pair<int, int> CenterOf(const gcn::Widget& widget) {
        int x = 0, y = 0;
        widget.getAbsolutePosition(x, y);
        return {x + widget.getWidth() / 2, y + widget.getHeight() / 2};
    }

    void TakeEvents() {
        for (SDL_Event event; SDL_PollEvent(&event);) {
            if (event.type == awaited) awaited = SDL_NOEVENT;
            input.MYpushInput(event);
        }
    }

    void Pointer(const std::string& command, Uint8 event) {
        awaited = event;
        if (std::system(("xdotool " + command).c_str()) != 0) throw std::runtime_error("xdotool " + command);
        for (int i = 0; i < 10000 && awaited != SDL_NOEVENT; ++i) {
            TakeEvents();
            SDL_Delay(1);
        }
        if (awaited != SDL_NOEVENT) throw std::runtime_error("the window didn't get: " + command);
        Frame();
    }

    gcn::SDLImageLoader imageLoader;
    Uint8 awaited = SDL_NOEVENT;
};
