#pragma once

#include <functional>
#include <map>
#include <memory>

#include "station/gui/attendant_windows.h"
#include "station/gui/drawing/style_graphics.h"
#include "station/gui/input/prompt_gui.h"
#include "station/gui/input/touch_owner.h"
#include "station/gui/messages/message_box.h"
#include "station/gui/messages/payout_box.h"
#include "station/gui/messages/status_screen.h"
#include "station/gui/player_panel.h"
#include "station/gui/system_gui.h"
#include "station/gui/window_places.h"

class TBoardGraphics;
class TMYSDLInput;
struct TActionMessage;

// The windows that stand above the toolkit and are made with it. Each is given its parent and its place. An
// attendant's window that isn't there stays closed.
struct TStationWindows {
    template <class Window>
    using TMaker = std::function<Window*(gcn::Container* parent, int x, int y, int width, int height)>;

    TMaker<TPlayerPanel> PlayerPanel;  // also makes "BoardGraphics1"
    TMaker<TAttendantMenu> AttendantMenu = nullptr;
    TMaker<TPinDialogBase> PinDialog = nullptr;
    TWindowPlaces Places = WINDOW_PLACES_1280;
};

// Shows the station's windows, leads the input to them, and tells the player why he can't play.
class TSystemGUIObject : public TSystemGUI {
public:
    explicit TSystemGUIObject(TStationWindows windows);
    ~TSystemGUIObject() override;

    int Load(void* data) override;  // -1 leaves nothing behind, and all operations then do nothing
    int Unload() override;
    int Poll() override;
    std::vector<SDL_Rect> TakeRedrawn() override;
    // Claims what is meant for a window, so that the board behind it doesn't get it.
    int Ioctl(unsigned code, intptr_t data) override;

    void DrawPlayerScreen() override;
    bool IsAttendantMenuOpen() override { return !pMessageBox || IsMenuOpen(); }
    bool IsAttendantPayingOut() override;
    void ShowMessage(std::string title, std::string text, std::string text2, int showMs, int titleId,
                     int textId, int text2Id) override;
    void HideMessage() override;
    void AuthenticateWithPin(std::string pin, std::string rights) override;
    void NoteTouchAbove(const SDL_Event& event) override;

private:
    // Loading, in this order. False was logged.
    bool FindModules();
    bool OpenGraphics();
    void MakeRoot();
    bool MakePlayerScreen();
    void MakeMessageBoxes();
    void MakeAttendantWindows();
    void ReadParameters();
    void Listen();

    TStationStatus Status() const;
    void ShowText(const TScreenText& text, int showMs);
    void ShowPaymentAfter(const std::optional<TScreenText>& lock);
    void Draw();
    void AutoCloseMenu();
    void WatchAttendantKey();
    void WarnOfAttendantKey();
    bool IsKeyForgotten() const;

    bool IsMenuOpen() const;
    bool IsAttendantWindowOpen() const;
    bool IsJackpotShown() const;
    bool IsWindowOpen() const;
    const void* OpenWindow() const;  // null without any
    // These two answer as Ioctl.
    int TakeKey(const SDL_Event& event);
    int TakeTouch(SDL_Event& event);
    bool Press(const TTouchPlace& place);
    TMessageBox* MessageAt(const TTouchPlace& place, gcn::Widget* widget) const;
    void Deliver(const SDL_Event& event);
    void CheckGUIAfterGameDone();
    void SetModalFocus(const std::string& name, intptr_t data, intptr_t isRequest);
    void ShowActionMessage(const std::string& name, intptr_t credits, intptr_t what);

    const TStationWindows windows;
    int width = 0;
    int height = 0;

    TLangMessages* pLangMessages = nullptr;
    TGameDBSrv* pGameDBSrv = nullptr;
    TDBPilot* pDBPilot = nullptr;
    TGameClient* pGameClient = nullptr;
    TMoneyAcceptor* pMoneyAcceptor = nullptr;
    TAdminKeySystem* pAdminKeySystem = nullptr;
    TSystemDevices* pSystemDevices = nullptr;
    TGameSA* pGameSA = nullptr;
    TBoardGraphics* pBoardGraphics = nullptr;

    std::unique_ptr<gcn::SDLImageLoader> imageLoader;
    std::unique_ptr<TStyleGraphics> pGraphics;
    std::unique_ptr<TMYSDLInput> pInput;
    std::unique_ptr<TPromptGui> pGui;       // there from the first to the last moment of a loaded module
    std::unique_ptr<TPanelBase> pTopPanel;  // owns all windows below
    TStyleContainer* pMainContainer = nullptr;
    TPlayerPanel* pPlayerPanel = nullptr;
    TMessageBox* pMessageBox = nullptr;
    TMessageBox* pHopperBox = nullptr;
    TPinDialogBase* pPinDialog = nullptr;
    std::unique_ptr<TPayoutBox> payoutBox;
    std::map<const TActionMessage*, intptr_t> amountsOfPayment;
    std::optional<TScreenText> coveredPayment;

    int ModalFocusCount = 0;
    TTouchOwner touch;
    bool hasMenusInput = false;        // that waits for the next frame
    uint32_t AdminAutoCloseDelay = 0;  // ms; 0: never
    uint32_t AdminActivityTime = 0;    // of the attendant's last touch; 0: the menu is closed
    bool isMenuClosing = false;        // by itself
    bool isKeyWarningStarted = false;
};
