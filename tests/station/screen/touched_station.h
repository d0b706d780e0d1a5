#pragma once

#include "station/data/db_pilot.h"
#include "station/gui/system_gui_object.h"
#include "tests/database/trial_wheel.h"
#include "tests/station/screen/trial_screen.h"

// The player's screen and his board behind the module that leads the touches to them. Time moves only when
// told.
template <class Layout>
class TTouchedStationOf {
public:
    explicit TTouchedStationOf(std::map<std::string, int64_t> parameters = {}, bool doubleZero = true)
        : Game(parameters, doubleZero) {
        brix2::TApplication& application = *brix2::pApp;
        const platform::DatabaseAddress& database = wheel.Address();
        application.SetParam("DBServer", database.Server);
        application.SetParam("DBPath", database.Path);
        application.SetParam("DBUser", database.User);
        application.SetParam("DBPass", database.Password);
        application.SetParam("ScreenW", Layout::WIDTH);
        application.SetParam("ScreenH", Layout::HEIGHT);
        application.SetParam("ImageDir", std::string(Layout::PICTURES));
        (new TDBPilot)->Init(&application, "DBPilot1", brix2::LOAD_NOW);
        gameSA.Init(&application, "GameSA1", nullptr);
        inputDevices.Init(&application, "HID1", nullptr);
        jackpot.Init(&application, "JackpotClient1", nullptr);
        keys.Init(&application, "AdminKeySystem1", brix2::LOAD_NOW);

        TStationWindows windows;
        windows.Places = Layout::Places();
        windows.PlayerPanel = [this](gcn::Container* parent, int x, int y, int width, int height) {
            return Panel = Layout::TPanel::Make(parent, x, y, width, height, nullptr);
        };
        GUI = std::make_unique<TSystemGUIObject>(windows);
        GUI->Init(&application, "GUI1", brix2::LOAD_NOW);
        GUI->Enable();
        GUI->Show();
        playboard.Init(&application, "Playboard1", brix2::LOAD_NOW);
        playboard.Enable();
        Game.GiveCredits(0, 1000000);
        Game.OpenBets(1);
        brix2::pApp->GenerateAction("SAOpenBetsEnter");
        Pass(5000);
    }
    ~TTouchedStationOf() {
        GUI->Unload();
        for (const char* name : {"BoardGraphics1", "DBPilot1"}) brix2::pApp->GetModuleByName(name)->Destroy();
    }

    void Pass(uint32_t milliseconds) {
        for (uint32_t passed = 0; passed < milliseconds; passed += FRAME_MS) {
            platform::AdvanceClock(FRAME_MS);
            brix2::pApp->ProcessActions();
            brix2::pApp->ProcessTasks();
            GUI->Poll();
        }
    }
    void Finger(Uint8 type, TScreenPoint point) {
        SDL_Event event{};
        event.type = type;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = static_cast<Uint16>(point.x);
        event.button.y = static_cast<Uint16>(point.y);
        const auto data = reinterpret_cast<intptr_t>(&event);
        if (GUI->Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, data) == 0)
            playboard.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, data);
    }
    void Tap(TScreenPoint point) {
        Finger(SDL_MOUSEBUTTONDOWN, point);
        Finger(SDL_MOUSEBUTTONUP, point);
    }
    void Save(const std::string& file) const { brix2::TAppGuiModule::SavePNG(GUI->GetSurface(), file, {}); }

    static constexpr uint32_t FRAME_MS = 25;

private:
    TTrialVideo video{Layout::WIDTH, Layout::HEIGHT};
    TrialWheel wheel;

public:
    TrialGame Game;
    std::unique_ptr<TSystemGUIObject> GUI;
    typename Layout::TPanel* Panel = nullptr;  // the screen's

private:
    TTrialGameSA gameSA;
    IdleInputDevices inputDevices;
    TTrialJackpot jackpot;
    TAdminKeySystemObject keys;
    typename Layout::TBoard playboard;
};
