#pragma once

#include <guichan.hpp>

#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/game/keys/admin_key_system_object.h"
#include "station/game/round/game_sa.h"
#include "station/gui/drawing/skins.h"
#include "station/gui/input/my_sdl_input.h"
#include "station/gui/system_gui.h"
#include "station/gui/window_places.h"
#include "station/screen/bottom_panel_zerk2.h"
#include "tests/station/screen/trial_board.h"

class TTrialGameSA : public TGameSA {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    bool AreBetsOpen(short) override { return true; }
    bool IsGameError(short) override { return false; }
    int RouteGameError(short) override { return -1; }
    int RoutePowerCommand(short) override { return -1; }
    std::string GetGamePhaseDescription(short) override { return PhaseText; }
    void SetGUIAfterGameDone() override {}
    void setOnlineCommunicationError() override {}
    void setOnlineCommunicationOk() override {}

    std::string PhaseText;
};

class TTrialJackpot : public TJackpotClient {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    std::string getStatus() override { return Status; }
    bool isJackpotEnabled() override { return true; }
    int JackpotReset() override { return 0; }
    int jSetToValue(int64_t) override { return 0; }
    int jOnOff(bool) override { return 0; }
    int64_t getPotValueCents() override { return 123456; }
    int64_t getReloadPotValueCents() override { return 0; }

    std::string Status = "ACTIVE";
};

struct TLargeLayout {
    using TPanel = TBottomPanelZERK2;
    using TBoard = TPlayboard;
    static constexpr int WIDTH = 1280, HEIGHT = 1024;
    static constexpr const char* PICTURES = BUILD_DIR "/artwork/OEM_SKIN2/";
    static const TWindowPlaces& Places() { return WINDOW_PLACES_1280; }
};

// The player's whole screen over the real game client, touched at the places of its keys. Time moves only
// when told.
template <class Layout>
class TTrialScreenOf {
public:
    explicit TTrialScreenOf(const std::map<std::string, int64_t>& parameters = {},
                            const TPayoutPanelMaker& makePayoutPanel = nullptr,
                            const std::vector<int>& storedNumbers = {})
        : Game(parameters, true) {
        brix2::TApplication& application = *brix2::pApp;
        application.SetParam("ScreenW", Layout::WIDTH);
        application.SetParam("ScreenH", Layout::HEIGHT);
        application.SetParam("ImageDir", std::string(Layout::PICTURES));
        Game.Database.WinNumbers = storedNumbers;
        LoadSkins();
        gameSA.Init(&application, "GameSA1", nullptr);
        inputDevices.Init(&application, "HID1", nullptr);
        Jackpot.Init(&application, "JackpotClient1", nullptr);
        Jackpot.Available = parameters.count("JACKPOT_AVAILABLE") != 0;
        Keys.Init(&application, "AdminKeySystem1", brix2::LOAD_NOW);
        Texts = application.FindModule<TLangMessages>("LangMessages1");
        Texts->AddDescriptor(DEFAULT_LANGUAGE, "English");
        Texts->CurrentLangID = DEFAULT_LANGUAGE;
        gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", 15));
        top = std::make_unique<TPanelBase>(nullptr, 0, 0, Layout::WIDTH, Layout::HEIGHT);
        top->setVisible(true);
        top->SetBackGroundImage(top->SubImage(TSystemGUI::psfcNormal, 0, 0, Layout::WIDTH, Layout::HEIGHT));
        graphics.setTarget(SDL_GetVideoSurface());
        gui.setGraphics(&graphics);
        gui.setInput(&input);
        gui.setTop(top.get());
        Panel = Layout::TPanel::Make(top.get(), 0, 0, Layout::WIDTH, Layout::HEIGHT,
                                     [&](gcn::Container* parent, int x, int y, int width, int height) {
                                         if (makePayoutPanel)
                                             Keypad = makePayoutPanel(parent, x, y, width, height);
                                         return Keypad;
                                     });
        Panel->Show();
        Game.GiveCredits(0, 1000);
        Game.OpenBets(1);
        Raise("SAOpenBetsEnter");
    }

    ~TTrialScreenOf() {
        gui.setTop(nullptr);
        top.reset();
        brix2::pApp->GetModuleByName("BoardGraphics1")->Destroy();
        gcn::Widget::setGlobalFont(nullptr);
        FreeSkins();
        FreeFonts();
    }

    void Frame() {
        brix2::pApp->ProcessActions();
        brix2::pApp->ProcessTasks();
        gui.logic();
        gui.draw();
    }
    void Pass(uint32_t milliseconds) {
        for (uint32_t passed = 0; passed < milliseconds; passed += 20) {
            platform::AdvanceClock(20);
            Frame();
        }
    }
    void Raise(const std::string& action, intptr_t data = 0) {
        brix2::pApp->GenerateAction(action, data);
        Frame();
    }

    // The round as its automaton plays it, up to the moment at which the win has been booked.
    void PlayUntilWin(int number) {
        Raise("SACloseBetsEnter");
        Game.Client.DenyBets();
        Game.Client.SaveBets();
        Raise("SACalculateWinsCreate", number);
        Game.Client.CalculateWins(number);
        Raise("SACalculateWinsExecute", number);
    }
    void GoToNextGame() {
        const int game = Game.Client.RegGameId;
        Raise("SAWaitGUIDoneExit");
        Game.Client.UnregisterClient(game);
        Game.OpenBets(game + 1);
        Raise("SAOpenBetsEnter");
    }

    void Touch(const TScreenArea& area, uint32_t heldMs = 50) {
        Finger(SDL_MOUSEBUTTONDOWN, area);
        Pass(heldMs);
        Finger(SDL_MOUSEBUTTONUP, area);
        Pass(20);
    }
    void Touch(const char* key, uint32_t heldMs = 50) { Touch(ButtonPlace(key).area, heldMs); }

    void RedrawAll() { graphics.RedrawAll(); }
    void Save(const std::string& file) const {
        brix2::TAppGuiModule::SavePNG(SDL_GetVideoSurface(), file, {});
    }

private:
    void Finger(Uint8 type, const TScreenArea& area) {
        SDL_Event event{};
        event.type = type;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = static_cast<Uint16>(area.x + area.width / 2);
        event.button.y = static_cast<Uint16>(area.y + area.height / 2);
        const auto data = reinterpret_cast<intptr_t>(&event);
        if (!Keypad || Keypad->Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, data) == 0) input.MYpushInput(event);
        Frame();
    }

    TTrialVideo video{Layout::WIDTH, Layout::HEIGHT};

public:
    TrialGame Game;
    TLangMessages* Texts;
    TAdminKeySystemObject Keys;
    TTrialJackpot Jackpot;
    TPayoutPanelBase* Keypad = nullptr;  // its parent's
    typename Layout::TPanel* Panel;      // the container's

private:
    TTrialGameSA gameSA;
    IdleInputDevices inputDevices;
    TStyleGraphics graphics;
    TMYSDLInput input;
    gcn::Gui gui;
    std::unique_ptr<TPanelBase> top;
};

using TTrialScreen = TTrialScreenOf<TLargeLayout>;
