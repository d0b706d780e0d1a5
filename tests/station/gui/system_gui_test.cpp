#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "platform/clock.h"
#include "station/data/db_pilot.h"
#include "station/data/lang_messages.h"
#include "station/gui/system_gui_object.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/gui/idle_cabinet.h"
#include "tests/station/gui/trial_display.h"

namespace {

// What the modules around the screen answer.
struct TCabinet {
    int clientLock = 0;
    int key = -1;
    bool isKeyAuthenticated = false;
    int coinsToGive = 0;
    int coinsGiven = 0;
    bool isBoardSilent = false;
    bool isPopUpVisible = false;
    bool isMenuOpen = false;
    bool showsJackpot = false;
    bool isWinInCredit = false;
    int keysPressed = 0;
    std::string lastingText;
};
TCabinet cabinet;
TPinDialogBase* pin = nullptr;

const SDL_Rect MESSAGE_BOX{278, 721, 724, 98};
const SDL_Rect PAYOUT_BOX{425, 451, 430, 185};

struct TLockedClient : IdleGameClient {
    int GetClientLock() override { return cabinet.clientLock; }
    double CreditToMoney(long long credits) override { return static_cast<double>(credits) / 100; }
};
struct TKeys : IdleAdminKeySystem {
    int GetCurrentKeyNumber() override { return cabinet.key; }
    bool IsKeyAuthenticatedAtTheMoment() override { return cabinet.isKeyAuthenticated; }
};
struct THoppers : IdleMoneyAcceptor {
    bool IsCoinCommunicationOK() override { return !cabinet.isBoardSilent; }
    int GetHoperCTG(int device) override { return device == 1 ? cabinet.coinsToGive : 0; }
    int GetHoperCP(int device) override { return device == 1 ? cabinet.coinsGiven : 0; }
    int GetHoperCoinsValueInCents(int) override { return 100; }
};

struct TPlayer : TPlayerPanel {
    TPlayer(gcn::Container* parent, int x, int y, int width, int height)
        : TPlayerPanel(parent, x, y, width, height) {
        (new IdleBoardGraphics)->Init(brix2::pApp, "BoardGraphics1", nullptr);
        AddButton("btnRepeat", "", 0, 0, 80, 54, pPanelButtons, "", 0xFFFFFF);
        AddButton("btnUndo", "", 100, 0, 80, 54, pPanelButtons, "", 0xFFFFFF);
        AddButton("btnMax", "", 515, 335, 80, 54, pPanelButtons, "", 0xFFFFFF);  // under the menu's
    }
    void action(const std::string&, gcn::Widget*) override { ++cabinet.keysPressed; }
    bool isReadyForNewGame() override { return !cabinet.showsJackpot; }
    bool isPopUpVisible() override { return cabinet.isPopUpVisible || cabinet.showsJackpot; }
    void HideJackpotWin() override { cabinet.showsJackpot = false; }
    void TellWhileItLasts(const std::string&, const std::string& text, uint32_t) override {
        cabinet.lastingText = text;
    }
    gcn::Widget* getClientLockPicture() override { return nullptr; }
    void ShowCreditAfterWin() override { cabinet.isWinInCredit = true; }
};
struct TMenu : TAttendantMenu {
    TMenu(gcn::Container* parent, int x, int y, int width, int height)
        : TAttendantMenu(parent, x, y, width, height) {
        button = AddButton("btn1", "Pay in", 515, 335, 80, 54, pPanelButtons, "", 0xFFFFFF);
        button->setFocusable(true);
    }
    void action(const std::string&, gcn::Widget*) override { Exit(); }
    bool IsAttendantMenuOpened() override { return isVisible(); }
    bool IsPayingOut() override { return false; }
    gcn::Widget* getLastGamesWindow() override { return nullptr; }
    TStyleButton2* button;
};

struct TPin : TPinDialogBase {
    TPin(gcn::Container* parent, int x, int y, int width, int height)
        : TPinDialogBase(parent, x, y, width, height) {
        pin = this;
    }
    void ShowAndAuthenitcate(const std::string&, const std::string&) override { Show(); }
};

template <class Window, class As>
As* Make(gcn::Container* parent, int x, int y, int width, int height) {
    return new Window(parent, x, y, width, height);
}

class Screen : public testing::Test {
protected:
    Screen() : station(wheel.Address(), 7) {
        cabinet = {};
        UseTrialDisplay();
        SDL_Init(SDL_INIT_VIDEO);
        SDL_SetVideoMode(1280, 1024, 16, SDL_SWSURFACE);
        platform::TakeOverClock();
        platform::AdvanceClock(1000);
        station.SetParam("ScreenW", 1280);
        station.SetParam("ScreenH", 1024);
        station.SetParam("IS_DOUBLE_ZERO", 1);
        station.SetParam("ImageDir", std::string(BUILD_DIR "/artwork/OEM_SKIN2/"));
        station.Muted = true;
        (new TLangMessages)->Init(&station, "LangMessages1", brix2::LOAD_NOW);
        (new TDBPilot)->Init(&station, "DBPilot1", brix2::LOAD_NOW);
        (new TLockedClient)->Init(&station, "GameClient1", nullptr);
        (new TKeys)->Init(&station, "AdminKeySystem1", nullptr);
        (new THoppers)->Init(&station, "MoneyAcceptor1", nullptr);
        (new IdleSystemDevices)->Init(&station, "SystemDevices1", nullptr);
    }
    ~Screen() override {
        if (gui) gui->Destroy();
        platform::ReleaseClock();
        SDL_Quit();
    }

    void Load() {
        (new IdleGameSA)->Init(&station, "GameSA1", nullptr);
        gui = new TSystemGUIObject(
            {Make<TPlayer, TPlayerPanel>, Make<TMenu, TAttendantMenu>, Make<TPin, TPinDialogBase>});
        gui->Init(&station, "GUI1", nullptr);
        ASSERT_EQ(gui->Load(nullptr), 0);
        gui->Enable();
        gui->Show();
        station.Watch();
        Pass(20);
        noMessage = Look(MESSAGE_BOX);
        noPayout = Look(PAYOUT_BOX);
    }
    void Pass(uint32_t milliseconds) {
        for (; milliseconds > 0; milliseconds -= std::min<uint32_t>(20, milliseconds)) {
            platform::AdvanceClock(std::min<uint32_t>(20, milliseconds));
            station.Poll();
            gui->Poll();
        }
    }
    std::vector<Uint16> Look(const SDL_Rect& place) {
        const SDL_Surface* layer = gui->GetSurface();
        std::vector<Uint16> pixels;
        for (int y = place.y; y < place.y + place.h; ++y) {
            const auto* row = static_cast<const Uint16*>(layer->pixels) + y * layer->pitch / 2 + place.x;
            pixels.insert(pixels.end(), row, row + place.w);
        }
        return pixels;
    }
    bool ShowsMessage() { return Look(MESSAGE_BOX) != noMessage; }
    bool ShowsPayout() { return Look(PAYOUT_BOX) != noPayout; }
    struct TPlace {
        Uint16 x, y;
    };
    static constexpr TPlace TABLE{600, 600}, KEY{20, 20}, SECOND_KEY{120, 20}, MENU_KEY{540, 360};
    bool IsClaimed(Uint8 type, int code = 0, TPlace at = TABLE) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_USEREVENT) event.user.code = code;
        if (type == SDL_MOUSEBUTTONDOWN || type == SDL_MOUSEBUTTONUP)
            event.button = {type, 0, SDL_BUTTON_LEFT, 0, at.x, at.y};
        return gui->Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event)) != 0;
    }
    bool IsTapClaimed(TPlace at) {
        const bool isClaimed = IsClaimed(SDL_MOUSEBUTTONDOWN, 0, at);
        return IsClaimed(SDL_MOUSEBUTTONUP, 0, at) && isClaimed;
    }
    void Save(const char* name) {
        brix2::TAppGuiModule::SavePNG(gui->GetSurface(), std::string(BUILD_DIR "/") + name, {});
    }

    class TWatchedStation : public TrialStation {
    public:
        using TrialStation::TrialStation;
        void Watch() {
            for (const char* action : {"OnGUIAfterGameDone", "HideAdminMenu"})
                AddActionListener(action, this, &TWatchedStation::Count);
        }
        void Count(const std::string& name, intptr_t, intptr_t) { ++raised[name]; }
        std::map<std::string, int> raised;
    };

    TrialWheel wheel;
    TWatchedStation station;
    TSystemGUIObject* gui = nullptr;
    std::vector<Uint16> noMessage;
    std::vector<Uint16> noPayout;
};

}  // namespace

TEST_F(Screen, AScreenThatCanNotBeMadeDoesNothing) {
    TSystemGUIObject incomplete({Make<TPlayer, TPlayerPanel>});
    incomplete.Init(&station, "GUI1", nullptr);
    EXPECT_EQ(incomplete.Load(nullptr), -1) << "there is no GameSA1";
    incomplete.Enable();
    incomplete.Poll();
    incomplete.ShowMessage("", "", "", 1, 0, 0, 0);
    incomplete.DrawPlayerScreen();
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    EXPECT_EQ(incomplete.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event)), 0);
    station.RemoveModule(&incomplete);
}

TEST_F(Screen, TellsThePlayerWhyHeCanNotPlayAsLongAsItLasts) {
    Load();
    cabinet.clientLock = LOCK_OUT_OF_ORDER;
    Pass(5000);
    EXPECT_TRUE(ShowsMessage());
    Save("screen_out_of_order.png");
    cabinet.clientLock = LOCK_NONE;
    Pass(1100);
    EXPECT_FALSE(ShowsMessage());

    station.GenerateAction("OnPayIN", 500);
    Pass(3000);
    EXPECT_TRUE(ShowsMessage());
    Save("screen_paid_in.png");
    Pass(600);
    EXPECT_FALSE(ShowsMessage());
    gui->TakeRedrawn();
    Pass(1000);
    EXPECT_TRUE(gui->TakeRedrawn().empty()) << "nothing new, so nothing is drawn";

    for (const int next : {LOCK_NONE, LOCK_DOOR_OPEN}) {
        cabinet.clientLock = LOCK_TRANSACTION;
        Pass(1000);
        station.GenerateAction("OnPayOUT", 500);
        Pass(5000);
        cabinet.clientLock = next;
        Pass(1000);
        cabinet.clientLock = LOCK_NONE;
        Pass(1100);
        EXPECT_EQ(ShowsMessage(), next == LOCK_NONE) << "another lock may last until the next player";
        Save("screen_transferred.png");
        Pass(3000);
        EXPECT_FALSE(ShowsMessage());
    }
}

TEST_F(Screen, ARefusedTouchLeavesTheTextThatIsStillBeingRead) {
    Load();
    for (const bool isReading : {true, false}) {
        if (isReading) station.GenerateAction("ClientBetsTooLate");
        Pass(1000);
        station.GenerateAction("ClientBetsDeniedNoneGiven");
        Pass(300);
        EXPECT_TRUE(ShowsMessage());
        Pass(1000);
        EXPECT_EQ(ShowsMessage(), isReading);
        Pass(8000);
    }
}

TEST_F(Screen, KeepsTouchesFromTheBoardWhileAWindowIsOpen) {
    Load();
    const auto claimsAll = [&] {
        const bool claimed = IsClaimed(SDL_MOUSEBUTTONDOWN);
        EXPECT_EQ(IsClaimed(SDL_MOUSEBUTTONUP), claimed);
        EXPECT_EQ(IsClaimed(SDL_USEREVENT, 0x20001), claimed) << "a key of the cabinet";
        EXPECT_EQ(IsClaimed(SDL_USEREVENT, 0x10002), claimed) << "a touch screen";
        EXPECT_FALSE(IsClaimed(SDL_KEYDOWN) || IsClaimed(SDL_USEREVENT, 0x40001))
            << "nobody's but the listeners'";
        return claimed;
    };
    EXPECT_FALSE(claimsAll());
    cabinet.isPopUpVisible = true;
    EXPECT_TRUE(claimsAll());
    cabinet.isPopUpVisible = false;
    Pass(500);

    station.GenerateAction("releaseGUICHAN_MODAL_FOCUS");
    station.GenerateAction("requestGUICHAN_MODAL_FOCUS");
    station.GenerateAction("requestGUICHAN_MODAL_FOCUS");
    station.GenerateAction("releaseGUICHAN_MODAL_FOCUS");
    Pass(20);
    EXPECT_TRUE(claimsAll()) << "one of two is still open";
    station.GenerateAction("releaseGUICHAN_MODAL_FOCUS");
    Pass(500);
    EXPECT_FALSE(claimsAll());

    EXPECT_FALSE(IsClaimed(SDL_MOUSEBUTTONDOWN));
    cabinet.isPopUpVisible = true;  // under the finger
    EXPECT_FALSE(IsClaimed(SDL_MOUSEBUTTONUP)) << "or the board goes on betting";
    EXPECT_TRUE(IsClaimed(SDL_MOUSEBUTTONUP));
}

TEST_F(Screen, AKeyActsBeforeTheNextTouchOfTheBoardAlsoWhenNoFrameLiesBetween) {
    Load();
    IsClaimed(SDL_MOUSEBUTTONDOWN, 0, KEY);
    IsClaimed(SDL_MOUSEBUTTONUP, 0, KEY);
    IsClaimed(SDL_MOUSEBUTTONDOWN, 0, KEY);
    EXPECT_EQ(cabinet.keysPressed, 1);
    IsClaimed(SDL_MOUSEBUTTONUP, 0, KEY);
    IsClaimed(SDL_USEREVENT, 0x20001);
    EXPECT_EQ(cabinet.keysPressed, 2);
}

// A touch screen reports a moving finger as press after press.
TEST_F(Screen, ATouchStaysWithWhatItCameDownOn) {
    Load();
    const struct {
        const char* path;
        TPlace from, to;
        bool isBoards;
        int keysPressed;
    } cases[] = {{"on a key", KEY, KEY, false, 1},
                 {"from a key to the next", KEY, SECOND_KEY, false, 0},
                 {"from a key to the table", KEY, TABLE, false, 0},
                 {"from the table to a key", TABLE, KEY, true, 0}};
    for (const auto& one : cases) {
        cabinet.keysPressed = 0;
        EXPECT_EQ(IsClaimed(SDL_MOUSEBUTTONDOWN, 0, one.from), !one.isBoards) << one.path;
        Pass(20);
        EXPECT_EQ(IsClaimed(SDL_MOUSEBUTTONDOWN, 0, one.to), !one.isBoards) << one.path;
        EXPECT_EQ(IsClaimed(SDL_MOUSEBUTTONUP, 0, one.to), !one.isBoards) << one.path;
        Pass(20);
        EXPECT_EQ(cabinet.keysPressed, one.keysPressed) << one.path;
    }
    IsClaimed(SDL_MOUSEBUTTONDOWN, 0, KEY);
    Pass(400);
    EXPECT_FALSE(IsClaimed(SDL_MOUSEBUTTONDOWN)) << "the screen has lost a release";
}

TEST_F(Screen, NothingBehindThePinDialogTakesATouch) {
    Load();
    for (const bool isOpen : {true, false}) {
        if (isOpen) gui->AuthenticateWithPin("1234", "");
        Pass(20);
        IsClaimed(SDL_MOUSEBUTTONDOWN, 0, KEY);
        IsClaimed(SDL_MOUSEBUTTONUP, 0, KEY);
        Pass(20);
        EXPECT_EQ(cabinet.keysPressed, isOpen ? 0 : 1);
        pin->Hide();
        Pass(500);
    }
}

TEST_F(Screen, TheTouchThatClosesTheJackpotsPictureDoesNothingElse) {
    Load();
    for (const bool showsJackpot : {true, false}) {
        cabinet.showsJackpot = showsJackpot;
        // A resting finger repeats its press.
        for (const Uint8 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
            EXPECT_TRUE(IsClaimed(type, 0, KEY)) << "the picture's, or the key's";
            Pass(20);
        }
        EXPECT_FALSE(cabinet.showsJackpot);
        EXPECT_EQ(cabinet.keysPressed, showsJackpot ? 0 : 1);
        Pass(500);
    }
}

TEST_F(Screen, OnlyTheSecondTapOnThePlaceOfTheOneThatClosedAWindowIsNobodys) {
    Load();
    const struct {
        const char* name;
        std::function<void(bool)> show;
    } windows[] = {
        {"attendant's menu", [](bool show) { show ? pAttendantMenu->Show() : pAttendantMenu->Hide(); }},
        {"PIN dialog", [](bool show) { show ? pin->Show() : pin->Hide(); }},
        {"player's pop-up", [](bool show) { cabinet.isPopUpVisible = show; }},
        {"modal panel",
         [&](bool show) {
             station.GenerateAction(show ? "requestGUICHAN_MODAL_FOCUS" : "releaseGUICHAN_MODAL_FOCUS");
             station.Poll();
         }},
        {"picture over the whole screen",
         [](bool show) {
             SDL_Event touch{};
             touch.button = {SDL_MOUSEBUTTONUP, 0, SDL_BUTTON_LEFT, 0, TABLE.x, TABLE.y};
             if (!show) TellGUIOfTouch(touch);
         }},
        {"message",
         [&](bool show) { show ? gui->ShowMessage("", "Wrong bet", "", 0, 0, 0, 0) : gui->HideMessage(); }},
    };
    for (const auto& window : windows) {
        SCOPED_TRACE(window.name);
        const TPlace place = window.name == std::string("message") ? TPlace{600, 770} : TABLE;
        const auto closeByTap = [&] {
            window.show(true);
            Pass(20);
            IsTapClaimed(place);
            window.show(false);
        };
        for (const uint32_t later : {0, 150, 300}) {
            closeByTap();
            Pass(later);
            EXPECT_TRUE(IsTapClaimed({static_cast<Uint16>(place.x + 9), place.y}));
            EXPECT_FALSE(IsTapClaimed(place)) << "whoever taps on means the table";
        }
        closeByTap();
        cabinet.keysPressed = 0;
        IsTapClaimed(KEY);
        EXPECT_EQ(cabinet.keysPressed, 1);
        EXPECT_FALSE(IsTapClaimed(place)) << "another tap lies between";
    }
    cabinet.isPopUpVisible = true;
    EXPECT_TRUE(IsClaimed(SDL_USEREVENT, 0x20001));
    cabinet.isPopUpVisible = false;
    EXPECT_TRUE(IsClaimed(SDL_USEREVENT, 0x20001)) << "a key of the cabinet";
    EXPECT_FALSE(IsTapClaimed(TABLE));
}

TEST_F(Screen, ATapThatWaitsForASlowWindowDoesNothingUnderItOnceItHasClosed) {
    Load();
    pAttendantMenu->Show();
    Pass(20);
    IsTapClaimed(MENU_KEY);
    gui->Poll();
    ASSERT_TRUE(pAttendantMenu->isVisible()) << "it closes in the next frame";
    IsTapClaimed(MENU_KEY);
    Pass(500);
    EXPECT_FALSE(pAttendantMenu->isVisible());
    EXPECT_EQ(cabinet.keysPressed, 0);
    IsTapClaimed(MENU_KEY);
    Pass(20);
    EXPECT_EQ(cabinet.keysPressed, 1);
}

TEST_F(Screen, TheNextGameWaitsUntilTheLostChipsHaveFaded) {
    Load();
    auto* board = station.FindModule<TBoardGraphics>("BoardGraphics1");
    for (const int alpha : {80, 79}) {
        board->ChipsAlpha = alpha;
        station.GenerateAction("SAGUIWaitAfterGameDone");
        Pass(40);
        EXPECT_EQ(station.raised["OnGUIAfterGameDone"], alpha == 79 ? 1 : 0);
    }
}

TEST_F(Screen, AForgottenAttendantKeyIsWarnedOf) {
    Load();
    cabinet.key = 3;
    Pass(2700);
    EXPECT_EQ(cabinet.lastingText, "");
    for (int second = 0; second < 5; ++second) {
        Pass(1100);
        EXPECT_EQ(std::exchange(cabinet.lastingText, ""), "Please Remove Attendant Key.");
    }
    cabinet.key = -1;
    Pass(2200);
    EXPECT_EQ(cabinet.lastingText, "");
}

TEST_F(Screen, TheAttendantMenuClosesWhenNobodyTouchesIt) {
    Load();
    pAttendantMenu->Show();
    Pass(25000);
    EXPECT_TRUE(IsClaimed(SDL_MOUSEBUTTONDOWN));
    Pass(25000);
    cabinet.isKeyAuthenticated = true;
    Pass(25000);
    EXPECT_TRUE(pAttendantMenu->isVisible());
    cabinet.isKeyAuthenticated = false;
    Pass(31000);
    EXPECT_FALSE(pAttendantMenu->isVisible());
    EXPECT_EQ(station.raised["HideAdminMenu"], 1);
}

TEST_F(Screen, ThePictureOfAGameShowsThePlayersScreenOnly) {
    Load();
    const SDL_Rect keys{100, 100, 495, 289};
    const auto player = Look(keys);
    auto* menu = static_cast<TMenu*>(pAttendantMenu);
    menu->Show();
    // Some panels of the menu lie beside it.
    auto* beside = new TPanelBase(static_cast<gcn::Container*>(menu->getParent()), 100, 100, 80, 54);
    beside->AddButton("btn2", "Log", 0, 0, 80, 54, TPanelBase::pPanelButtons, "", 0xFFFFFF);
    beside->setVisible(true);
    menu->button->requestFocus();
    Pass(20);
    Save("screen_menu.png");
    const auto attendant = Look(keys);
    EXPECT_NE(attendant, player);
    gui->DrawPlayerScreen();
    EXPECT_TRUE(cabinet.isWinInCredit);
    EXPECT_EQ(Look(keys), player);
    EXPECT_TRUE(menu->isVisible() && menu->button->isFocused());
    Pass(20);
    EXPECT_EQ(Look(keys), attendant);
}

TEST_F(Screen, APayoutOfManyCoinsShowsWhatIsStillToCome) {
    Load();
    cabinet.coinsToGive = 10;
    Pass(2000);
    EXPECT_FALSE(ShowsPayout());
    cabinet.coinsToGive = 6;
    cabinet.coinsGiven = 4;
    Pass(400);
    EXPECT_TRUE(ShowsPayout());
    EXPECT_TRUE(IsClaimed(SDL_MOUSEBUTTONDOWN));
    Save("screen_paying.png");
    cabinet.coinsToGive = 0;
    Pass(1200);
    EXPECT_TRUE(ShowsPayout());
    Pass(300);
    EXPECT_FALSE(ShowsPayout());

    cabinet.coinsToGive = 6;
    Pass(2400);
    EXPECT_TRUE(ShowsPayout());
    cabinet.isBoardSilent = true;
    Pass(1500);
    EXPECT_FALSE(ShowsPayout()) << "nobody knows whether it still pays";
}
