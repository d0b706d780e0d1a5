#include "station/gui/system_gui_object.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cstdio>
#include <list>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "station/data/db_pilot.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/data/player_input.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/system_devices.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/round/game_sa.h"
#include "station/game/wheel_setting.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/skins.h"
#include "station/gui/input/my_sdl_input.h"
#include "station/gui/messages/action_messages.h"
#include "station/gui/messages/message_font.h"
#include "station/gui/widgets/style_odo_value_label.h"
#include "station/sas/sas_module.h"
#include "station/screen/board_graphics.h"

using brix2::pApp;

namespace {

constexpr int STATUS_MS = 1000;  // renewed by every pass
constexpr int PAYMENT_MS = 3500;
constexpr int TOUCH_REFUSED_MS = 500;
constexpr int CHIPS_FADED = 79;

constexpr uint32_t KEY_WARNING_AFTER_MS = 2777;
constexpr uint32_t KEY_WARNING_EVERY_MS = 1000;
constexpr uint32_t KEY_WARNING_SHOWN_MS = 1100;

template <class Module>
bool FindNeeded(Module*& module, const char* name) {
    module = pApp->FindModule<Module>(name);
    if (!module) pApp->WriteLog(brix2::LS_GUI | brix2::LT_ERROR, std::string("The screen needs ") + name);
    return module != nullptr;
}

ETouched KindOf(const gcn::Widget* widget) {
    const auto* choice = dynamic_cast<const TStyleRadioButton*>(widget);
    if (choice && !choice->isMarked() && !choice->unmarkOnClick) return ETouched::Choice;
    return choice || dynamic_cast<const TStyleButton2*>(widget) ? ETouched::Key : ETouched::Table;
}

// A brief message lets touches through.
class TPlayersWindows : public TStyleContainer {
public:
    using TStyleContainer::TStyleContainer;

protected:
    bool IsTouchable(const gcn::Widget& child) const override {
        const auto* message = dynamic_cast<const TMessageBox*>(&child);
        return !message || !message->IsBrief();
    }
};

// Takes a window off the screen for as long as it lives.
class TLeftOut {
public:
    explicit TLeftOut(gcn::Widget* window) : window(window && window->isVisible() ? window : nullptr) {
        SetVisible(this->window, false);
    }
    ~TLeftOut() { SetVisible(window, true); }
    TLeftOut(const TLeftOut&) = delete;
    TLeftOut& operator=(const TLeftOut&) = delete;

private:
    gcn::Widget* const window;
};

bool IsTransaction(const std::optional<TScreenText>& screen) {
    return screen && screen->title == TRANSACTION_IN_PROGRESS;
}

std::string MoneyText(int64_t cents) {
    return MyUtils::currency2string(static_cast<double>(cents) / 100) + " " + TPanelBase::Currency;
}

}  // namespace

TSystemGUIObject::TSystemGUIObject(TStationWindows windows) : windows(std::move(windows)) {}

TSystemGUIObject::~TSystemGUIObject() {
    Unload();
}

int TSystemGUIObject::Load(void*) {
    if (!FindModules() || !OpenGraphics()) {
        Unload();
        return -1;
    }
    MakeRoot();
    if (!MakePlayerScreen()) {
        Unload();
        return -1;
    }
    MakeMessageBoxes();
    MakeAttendantWindows();
    ReadParameters();
    Listen();
    return 0;
}

bool TSystemGUIObject::FindModules() {
    pGameClient = pApp->FindModule<TGameClient>("GameClient1");
    return FindNeeded(pLangMessages, "LangMessages1") && FindNeeded(pGameDBSrv, "GameDBSrv1") &&
           FindNeeded(pDBPilot, "DBPilot1") && pDBPilot->dbConnect() == 0 &&
           FindNeeded(pMoneyAcceptor, "MoneyAcceptor1") && FindNeeded(pAdminKeySystem, "AdminKeySystem1") &&
           FindNeeded(pSystemDevices, "SystemDevices1") && FindNeeded(pGameSA, "GameSA1");
}

bool TSystemGUIObject::OpenGraphics() {
    if (TTF_Init() != 0) {
        pApp->WriteLog(brix2::LS_GUI | brix2::LT_ERROR, std::string("TTF_Init: ") + SDL_GetError());
        return false;
    }
    pGui = std::make_unique<TPromptGui>();
    width = static_cast<int>(pApp->GetParam("ScreenW")->AsInteger());
    height = static_cast<int>(pApp->GetParam("ScreenH")->AsInteger());
    pMySurface = CreateLayer(SDL_GetVideoSurface(), width, height, false, 0, 0, 0, 16);
    if (!pMySurface) {
        pApp->WriteLog(brix2::LS_GUI | brix2::LT_ERROR, "There is no screen to draw for");
        return false;
    }
    imageLoader = std::make_unique<gcn::SDLImageLoader>();
    gcn::Image::setImageLoader(imageLoader.get());
    pGraphics = std::make_unique<TStyleGraphics>();
    pGraphics->setTarget(pMySurface);
    pInput = std::make_unique<TMYSDLInput>();
    pInput->IsPressNobodys = [this] { return hasMenusInput && !IsAttendantWindowOpen(); };
    SDL_EnableUNICODE(1);
    SDL_EnableKeyRepeat(500, 30);

    const int fontSize = WheelSetting("FONT_SZ_GLOBAL", "15", "Global FontSize", "Velikost pisave [5..100]");
    gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", std::clamp(fontSize, 5, 100)));
    LoadSkins();
    return true;
}

void TSystemGUIObject::MakeRoot() {
    pTopPanel = std::make_unique<TPanelBase>(nullptr, 0, 0, width, height);
    pTopPanel->setVisible(true);
    pTopPanel->setFocusable(false);
    pMainContainer = new TPlayersWindows(pTopPanel.get(), 0, 0, width, height);
    pMainContainer->setTabInEnabled(false);
    pGui->setGraphics(pGraphics.get());
    pGui->setInput(pInput.get());
    pGui->setTop(pTopPanel.get());
}

bool TSystemGUIObject::MakePlayerScreen() {
    if (windows.PlayerPanel) pPlayerPanel = windows.PlayerPanel(pMainContainer, 0, 0, width, height);
    if (!pPlayerPanel || !FindNeeded(pBoardGraphics, "BoardGraphics1")) {
        pApp->WriteLog(brix2::LS_GUI | brix2::LT_ERROR, "The player's screen could not be made");
        return false;
    }
    pPlayerPanel->Show();

    pTopPanel->SetBackGroundImage(pTopPanel->SubImage(psfcNormal, 0, 0, width, height));
    return true;
}

void TSystemGUIObject::MakeMessageBoxes() {
    const auto make = [this](const TScreenArea& area, const char* picture, gcn::Font* font, int margin) {
        return new TMessageBox(pMainContainer, area.x, area.y, area.width, area.height, 1, 5,
                               LoadPicture(picture, area.width, area.height), font, 0, margin);
    };
    const TWindowPlaces& places = windows.Places;
    pMessageBox = make(places.MessageBox, "MsgPanel.png", MessageFont(), 5);
    pHopperBox =
        make(places.HopperBox, places.HopperPicture,
             places.HopperFontSize != 0 ? LoadFont("AppFont.ttf", places.HopperFontSize) : MessageFont(), 8);
    payoutBox = std::make_unique<TPayoutBox>(*pMoneyAcceptor, *pHopperBox);
}

void TSystemGUIObject::MakeAttendantWindows() {
    if (windows.AttendantMenu) {
        const TScreenArea& area = windows.Places.AttendantMenu;
        const TScreenArea& picture = windows.Places.AttendantPicture;
        pAttendantMenu = windows.AttendantMenu(pTopPanel.get(), area.x, area.y, area.width, area.height);
        pAttendantMenu->SetBackGroundImage(LoadPicture("AdminPanel.png", picture.width, picture.height),
                                           picture.x, picture.y);
        pAttendantMenu->setVisible(false);
        // To be seen among the parameters; the program itself uses pAttendantMenu.
        pApp->SetParam("PANEL_MENU_HANDLE", reinterpret_cast<intptr_t>(pAttendantMenu));
    }
    if (windows.PinDialog) {
        const TScreenArea& area = windows.Places.PinDialog;
        pPinDialog = windows.PinDialog(pTopPanel.get(), area.x, area.y, area.width, area.height);
        pPinDialog->isDialog = true;
        pPinDialog->SetBackGroundImage(LoadPicture(windows.Places.PinPicture, area.width, area.height));
    }
    if (!pAttendantMenu || !pPinDialog)
        pApp->WriteLog(brix2::LS_GUI | brix2::LT_WARNING,
                       "This station has no attendant menu or no PIN dialog: they stay closed");
}

void TSystemGUIObject::ReadParameters() {
    const std::string station = pApp->GetParam("ClientIP")->AsString();
    // Nothing is shown for that long any more, but installations know the parameter.
    int64_t unused = 0;
    pGameDBSrv->ReadOrAddParamPS(
        station, "SHOW_WINS_DIALOG_FOR_MS", &unused, nullptr, 8000, nullptr, "Show wins dialog time",
        "Koliko časa prikazujemo dialog, ki prikazuje dobljene kredite na koncu vsake igre. "
        "Vrednost v milisekundah.",
        PARAMETER_LANGUAGE);
    int64_t delay = 30000;
    pGameDBSrv->ReadOrAddParamPS(
        station, "ADMIN_AUTO_CLOSE_MENU_DELAY", &delay, nullptr, 30000, nullptr,
        "Auto Close Admin Menu After",
        "After how much time of inactivity should terminal close Admin Menu[miliseconds].", DEFAULT_LANGUAGE);
    AdminAutoCloseDelay = static_cast<uint32_t>(std::max<int64_t>(0, delay));
}

void TSystemGUIObject::Listen() {
    pApp->AddActionListener(Action::SAGUIWaitAfterGameDone, this, &TSystemGUIObject::CheckGUIAfterGameDone);
    pApp->AddActionListener(Action::requestGUICHAN_MODAL_FOCUS, this, &TSystemGUIObject::SetModalFocus, true);
    pApp->AddActionListener(Action::releaseGUICHAN_MODAL_FOCUS, this, &TSystemGUIObject::SetModalFocus,
                            false);
    StoreDefaultTexts();
    for (const TActionMessage& message : ACTION_MESSAGES)
        pApp->AddActionListener(message.action, this, &TSystemGUIObject::ShowActionMessage,
                                reinterpret_cast<intptr_t>(&message));
}

int TSystemGUIObject::Unload() {
    if (!pGui) return 0;
    pApp->RemoveActionListeners(this);
    pApp->RemoveTimedTasks(this);
    payoutBox.reset();
    pGui->setTop(nullptr);
    pTopPanel.reset();
    pMainContainer = nullptr;
    pPlayerPanel = nullptr;
    pMessageBox = pHopperBox = nullptr;
    pAttendantMenu = nullptr;
    pPinDialog = nullptr;
    pBoardGraphics = nullptr;
    pGui.reset();
    gcn::Widget::setGlobalFont(nullptr);
    FreeFonts();
    TTF_Quit();
    FreeSkins();
    pInput.reset();
    pGraphics.reset();
    gcn::Image::setImageLoader(nullptr);
    imageLoader.reset();
    SDL_FreeSurface(pMySurface);
    pMySurface = nullptr;
    return 0;
}

int TSystemGUIObject::Poll() {
    if (!pMessageBox) return 0;
    // Hoppers and recycler pay together, but each is booked when its board has answered.
    const bool isPaying = pGameClient && pGameClient->GetClientLock() == LOCK_HOPPER;
    const bool isEmpty = payoutBox->SaysThatItIsEmpty();
    if (isPaying && isEmpty && !amountsOfPayment.empty()) HideMessage();  // not all of it came out
    if (!isPaying || isEmpty) amountsOfPayment.clear();
    const auto screen = StatusScreen(Status());
    if (screen) ShowText(*screen, STATUS_MS);
    ShowPaymentAfter(screen);
    const TWindowPlaces& places = windows.Places;
    pMessageBox->setY(IsAttendantWindowOpen() ? places.MessageBoxYBelowMenu
                                              : places.MessageBox.y - pPlayerPanel->getMessageRise());
    payoutBox->Poll();
    Draw();
    touch.NoteFrame(OpenWindow(), platform::Ticks());
    AutoCloseMenu();
    WatchAttendantKey();
    return 0;
}

// Any other text than that of the transaction may last until the next player comes.
void TSystemGUIObject::ShowPaymentAfter(const std::optional<TScreenText>& lock) {
    if (!coveredPayment || IsTransaction(lock)) return;
    if (!lock) ShowText(*coveredPayment, PAYMENT_MS);
    coveredPayment.reset();
}

TStationStatus TSystemGUIObject::Status() const {
    TStationStatus status;
    if (pGameClient) {
        status.clientLock = pGameClient->GetClientLock();
        status.isHostsLock = pGameClient->IsLockedByHostAlone();
        status.needsRestart = pGameClient->NeedsRestart;
    }
    const int16_t phase = whclientdrv::GamePhase(MasterLink());
    status.gamePhase = phase;
    status.isGameError = pGameSA->IsGameError(phase);
    status.endingPhase = pGameSA->EndingPhase;
    if (phase == DOOR_OPEN_STATE) status.wheelDoors = whclientdrv::GamePhaseSubId(MasterLink());
    status.stationDoors = pSystemDevices->GetDoorStatus(true);
    status.isTestMode = pMoneyAcceptor->isTestMode();
    status.hasTwin = pGameDBSrv->HasTwin;
    if (auto* sas = pApplication->FindModule<TSASModuleIF>("SAS1")) {
        // A host that is gone opens nothing.
        status.isHostsLock &= sas->ChannelStateGet(nullptr) == SAS_COMMUNICATION_OK;
        if (const int64_t owed = sas->OwedTicketCents(); owed != 0) status.owedTicket = MoneyText(owed);
    }
    if (const TPayoutInDoubt doubt = pMoneyAcceptor->PayoutInDoubt(); doubt.Cents != 0) {
        status.payoutInDoubt = MoneyText(doubt.Cents);
        status.isBillInDoubt = doubt.IsBillPutIn;
        status.needsAttendant = !doubt.BoardAnswers || doubt.Question.IsOpen();
    }
    return status;
}

void TSystemGUIObject::Draw() {
    try {
        pGui->logic();
        // The picture of a lock leaves only the messages' place clear.
        const TWindowPlaces& places = windows.Places;
        if (pHopperBox->isVisible() && places.HopperBox.y != places.MessageBox.y)
            SetVisible(pPlayerPanel->getClientLockPicture(), false);
        pGui->draw();
    } catch (const gcn::Exception& error) {
        std::printf("F:%s, File:%s(ln:%u), Error: %s\n", error.getFunction().c_str(),
                    error.getFilename().c_str(), error.getLine(), error.getMessage().c_str());
    }
}

std::vector<SDL_Rect> TSystemGUIObject::TakeRedrawn() {
    return pGraphics ? pGraphics->TakeChanged() : std::vector<SDL_Rect>{};
}

bool TSystemGUIObject::IsMenuOpen() const {
    return pAttendantMenu && pAttendantMenu->IsAttendantMenuOpened();
}

bool TSystemGUIObject::IsAttendantPayingOut() {
    return pAttendantMenu && pAttendantMenu->IsPayingOut();
}

void TSystemGUIObject::AutoCloseMenu() {
    const uint32_t now = std::max<uint32_t>(1, platform::Ticks());
    const bool wasClosing = std::exchange(isMenuClosing, false);
    if (!IsMenuOpen()) {
        AdminActivityTime = 0;
        if (wasClosing)
            pApp->WriteLog(brix2::LT_MESSAGE, 0, "Auto closing AdminMenu after %us of inactivity...",
                           AdminAutoCloseDelay / 1000);
    } else if (AdminActivityTime == 0) {
        AdminActivityTime = now;
    } else if (AdminAutoCloseDelay != 0 && MyUtils::IsTime(AdminActivityTime, AdminAutoCloseDelay, false)) {
        AdminActivityTime = now;
        // A PIN's key nobody can pull out, and the next player would have its rights.
        const bool isLeftAlone = pAdminKeySystem->IsInternalKey() && !pAttendantMenu->IsPanelOpen();
        if (pAdminKeySystem->IsKeyAuthenticatedAtTheMoment() && !isLeftAlone) return;
        pApp->GenerateAction(Action::AdminMenuIsUnattended);
        pApp->GenerateAction(Action::HideAdminMenu);
        isMenuClosing = true;
    }
}

bool TSystemGUIObject::IsKeyForgotten() const {
    return pAdminKeySystem->GetCurrentKeyNumber() != -1 && !IsMenuOpen();
}

void TSystemGUIObject::WatchAttendantKey() {
    if (isKeyWarningStarted || !IsKeyForgotten()) return;
    isKeyWarningStarted = true;
    pApp->RunOnceAfter(KEY_WARNING_AFTER_MS, this, &TSystemGUIObject::WarnOfAttendantKey,
                       "TSystemGUIObject::AttendandKeyRemoveWarning, 3000");
}

void TSystemGUIObject::WarnOfAttendantKey() {
    isKeyWarningStarted = IsKeyForgotten();
    if (!isKeyWarningStarted) return;
    pApp->RunOnceAfter(KEY_WARNING_EVERY_MS, this, &TSystemGUIObject::WarnOfAttendantKey,
                       "TSystemGUIObject::AttendandKeyRemoveWarning, 1000");
    pPlayerPanel->TellWhileItLasts(LanguageText(1537, "WARNING - -- - WARNING"),
                                   LanguageText(1536, "Please Remove Attendant Key."), KEY_WARNING_SHOWN_MS);
    pApp->PlaySound("correct.wav", -1);
}

int TSystemGUIObject::Ioctl(unsigned code, intptr_t data) {
    if (code != brix2::AIOCTL_HANDLE_SDL_EVENT || data == 0 || !Enabled || !pMessageBox) return 0;
    SDL_Event& event = *reinterpret_cast<SDL_Event*>(data);
    if (!IsPlayersInput(event)) {
        pInput->MYpushInput(event);
        return 0;
    }
    if (IsAttendantWindowOpen()) {
        AdminActivityTime = std::max<uint32_t>(1, platform::Ticks());
    } else {
        pPlayerPanel->requestFocus();
    }
    if (IsKeyPress(event)) return TakeKey(event);
    return event.type == SDL_USEREVENT ? IsWindowOpen() : TakeTouch(event);
}

int TSystemGUIObject::TakeKey(const SDL_Event& event) {
    // Held, it would answer the question that it has asked.
    if (HasBits(event, EVENT_KEY_HELD) && IsAttendantWindowOpen()) return 1;
    const auto number = [](void* data) { return static_cast<int>(reinterpret_cast<intptr_t>(data)); };
    TTouchOwner::TSeen seen{ETouched::Key, nullptr, OpenWindow()};
    if (seen.window) seen.kind = IsJackpotShown() ? ETouched::Message : ETouched::Window;
    const ETouched owner =
        touch.Tap(TTouchPlace::OfKey(number(event.user.data1), number(event.user.data2)), seen);
    if (owner == ETouched::Message) pPlayerPanel->HideJackpotWin();
    if (owner == ETouched::Key || owner == ETouched::Window) Deliver(event);
    return owner != ETouched::Key;
}

int TSystemGUIObject::TakeTouch(SDL_Event& event) {
    // Both kinds of event begin alike, but have their place elsewhere.
    const auto steady = [this](Uint16& x, Uint16& y) {
        const TTouchPlace place = touch.Steadied({x, y});
        x = static_cast<Uint16>(place.x);
        y = static_cast<Uint16>(place.y);
        return place;
    };
    bool isHeard = true;
    if (event.type == SDL_MOUSEMOTION) {
        steady(event.motion.x, event.motion.y);
    } else {
        const TTouchPlace place = steady(event.button.x, event.button.y);
        if (event.type == SDL_MOUSEBUTTONDOWN) isHeard = Press(place);
    }
    const ETouched owner = touch.Owner();
    if (event.type == SDL_MOUSEBUTTONUP) touch.Lift();
    if (isHeard && owner != ETouched::Nobody && owner != ETouched::Message) Deliver(event);
    return owner != ETouched::Table;
}

// The message that the widget is, or is a line of, or one that has just gone from there; null without any.
TMessageBox* TSystemGUIObject::MessageAt(const TTouchPlace& place, gcn::Widget* widget) const {
    for (; widget; widget = widget->getParent())
        if (auto* message = dynamic_cast<TMessageBox*>(widget)) return message;
    for (gcn::Widget* child : pMainContainer->Children())
        if (auto* message = dynamic_cast<TMessageBox*>(child))
            if (message->HasJustGoneFrom(place.x, place.y)) return message;
    return nullptr;
}

// Does what lies there hear the press?
bool TSystemGUIObject::Press(const TTouchPlace& place) {
    gcn::Widget* const widget = pGui->WidgetAt(place.x, place.y);
    TMessageBox* const message = IsAttendantWindowOpen() ? nullptr : MessageAt(place, widget);
    TTouchOwner::TSeen seen{KindOf(widget), nullptr, OpenWindow()};
    if (seen.kind != ETouched::Table) seen.key = widget;
    if (seen.window) seen.kind = ETouched::Window;
    if (message || IsJackpotShown()) seen.kind = ETouched::Message;

    const TTouchOwner::EPress press = touch.Press(place, seen, platform::Ticks());
    if (press == TTouchOwner::EPress::ComesDown && touch.Owner() == ETouched::Message)
        IsJackpotShown() ? pPlayerPanel->HideJackpotWin() : message->HideMessage();
    return press != TTouchOwner::EPress::HasLeftItsKey;
}

// The player's windows close when they are touched, and his next touch finds what lies there then. An
// attendant's closes in the next frame: what was meant for it waits, and goes with it.
void TSystemGUIObject::Deliver(const SDL_Event& event) {
    pInput->MYpushInput(event);
    hasMenusInput = IsAttendantWindowOpen();
    if (!hasMenusInput) pGui->TakeInput();
}

void TSystemGUIObject::NoteTouchAbove(const SDL_Event& event) {
    if (event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP)
        touch.Tap({event.button.x, event.button.y}, {ETouched::Window, nullptr, this});
}

bool TSystemGUIObject::IsJackpotShown() const {
    return !pPlayerPanel->isReadyForNewGame() && !IsAttendantWindowOpen();
}

bool TSystemGUIObject::IsAttendantWindowOpen() const {
    return IsMenuOpen() || (pPinDialog && pPinDialog->isVisible());
}

bool TSystemGUIObject::IsWindowOpen() const {
    return IsAttendantWindowOpen() || pPlayerPanel->isPopUpVisible() || pHopperBox->isVisible() ||
           ModalFocusCount > 0;
}

// A right PIN opens the menu under the finger.
const void* TSystemGUIObject::OpenWindow() const {
    if (pPinDialog && pPinDialog->isVisible()) return pPinDialog;
    return IsWindowOpen() ? pTopPanel.get() : nullptr;
}

void TSystemGUIObject::SetModalFocus(const std::string&, intptr_t, intptr_t isRequest) {
    if (isRequest) {
        std::printf("++GUICHAN_MODAL_FOCUS %d\n", ++ModalFocusCount);
    } else {
        ModalFocusCount = std::max(0, ModalFocusCount - 1);
        std::printf("--GUICHAN_MODAL_FOCUS %d\n", ModalFocusCount);
    }
}

void TSystemGUIObject::CheckGUIAfterGameDone() {
    if (pPlayerPanel->isReadyForNewGame() && pBoardGraphics->ChipsAlpha <= CHIPS_FADED)
        pApp->GenerateAction(Action::OnGUIAfterGameDone);
}

void TSystemGUIObject::DrawPlayerScreen() {
    if (!pMessageBox) return;
    TStyleOdoValueLabel::drawOdoLabelsWithFinalValuesOnNextDraw();
    gcn::Widget* const focused = pTopPanel->GetCurrentFocusedWidget();  // a hidden window loses it
    {
        const TLeftOut payout(pHopperBox);
        const TLeftOut lock(pPlayerPanel->getClientLockPicture());
        const TLeftOut message(pMessageBox);
        std::list<TLeftOut> others;
        for (gcn::Widget* attendants : pTopPanel->Children())
            if (attendants != pMainContainer) others.emplace_back(attendants);
        for (gcn::Widget* popUp : pPlayerPanel->getPopUps()) others.emplace_back(popUp);
        pBoardGraphics->DrawOpaqueOnce = true;
        pPlayerPanel->ShowCreditAfterWin();  // until the next frame
        pGui->draw();
    }
    if (focused) focused->requestFocus();
}

void TSystemGUIObject::ShowText(const TScreenText& text, int showMs) {
    ShowMessage(text.title, text.text, text.text2, showMs, text.titleId, text.textId, text.text2Id);
}

void TSystemGUIObject::ShowMessage(std::string title, std::string text, std::string text2, int showMs,
                                   int titleId, int textId, int text2Id) {
    if (pMessageBox) pMessageBox->ShowMessage(title, text, text2, showMs, titleId, textId, text2Id);
}

void TSystemGUIObject::HideMessage() {
    if (pMessageBox) pMessageBox->HideMessage();
}

// Cashable and restricted credits are booked one after the other, and are one payment to the player.
void TSystemGUIObject::ShowActionMessage(const std::string&, intptr_t credits, intptr_t what) {
    const auto& message = *reinterpret_cast<const TActionMessage*>(what);
    if (message.textId == TActionMessage::AMOUNT) credits = amountsOfPayment[&message] += credits;
    const auto text = TextOf(message, credits, pGameClient);
    if (!text) return;
    // A touch that is refused takes no text away that is still being read.
    if (message.showMs <= TOUCH_REFUSED_MS && pMessageBox->IsShownFor(TOUCH_REFUSED_MS)) return;
    ShowText(*text, message.showMs);
    // A transfer or a ticket keeps its lock for longer than its payment takes.
    if (message.textId == TActionMessage::AMOUNT && IsTransaction(StatusScreen(Status())))
        coveredPayment = text;
    if (message.text2Id == TActionMessage::AMOUNT) coveredPayment.reset();  // something went wrong
}

void TSystemGUIObject::AuthenticateWithPin(std::string pin, std::string rights) {
    if (pPinDialog) pPinDialog->ShowAndAuthenitcate(pin, rights);
}
