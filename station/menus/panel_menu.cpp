#include "station/menus/panel_menu.h"

#include <cstdio>

#include "framework/action_names.h"
#include "framework/application.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/devices/human_input_devices.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/system_devices.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/counters_panel.h"
#include "station/menus/hoppers/hoper_control.h"
#include "station/menus/hoppers/hopper_retry_panel.h"
#include "station/menus/hoppers/payout_question_panel.h"
#include "station/menus/keys/key_programm.h"
#include "station/menus/last_games_panel.h"
#include "station/menus/menu_parts.h"
#include "station/menus/money/credit_panel.h"
#include "station/menus/money/payout_panel.h"
#include "station/menus/other_stations_panel.h"
#include "station/menus/power_menu_panel.h"
#include "station/menus/setup_panel.h"
#include "station/screen/bottom_panel.h"

using brix2::pApp;

namespace {

constexpr int KEYBOARD_WITHOUT_CHIP_KEY = DEVICE_AIK_V2;

constexpr int PRINTER_NOT_READY = -2;
constexpr int NO_LAST_TICKET = -3;
constexpr int TICKET_TO_COME = -4;
constexpr int PRINT_MESSAGE_MS = 4000;
constexpr int ADVICE_MS = 6000;
constexpr uint32_t TIME_TO_READ_MS = 1000;

std::string PrinterStatus(TMoneyAcceptor& money) {
    if (money.IsTicketHeadUp()) return "Ticket Head is UP";
    if (money.IsTicketChasisOpen()) return "Ticket Chasis is OPEN";
    if (money.IsTicketPaperJam()) return "Ticket Paper JAM!";
    if (!money.IsTicketPaperLoaded())
        return money.IsTicketLow() ? "Ticket Paper OUT" : "Ticket Paper not loaded";
    if (!money.Enabled) return "BillAcceptor INHIBIT!";
    if (money.getBillAcceptorStatus() == "STACKER FULL") return "Bill STACKER FULL";
    return money.IsTicketLow() ? "Ticket paper LOW" : "";
}

std::string KeyLine(TAdminKeySystem& keys) {
    const int number = keys.GetCurrentKeyNumber();
    return LanguageText(701, "Key") + " " + (number >= 0 ? std::to_string(number) + " " : "") + "- " +
           KeyDescription(keys);
}

template <class Panel, class... More>
Panel* NewPanel(gcn::Container* parent, const TScreenArea& area, const char* picture, More&... more) {
    auto* panel = new Panel(parent, area.x, area.y, area.width, area.height, more...);
    if (picture) panel->SetBackGroundImage(LoadPicture(picture, area.width, area.height));
    return panel;
}

}  // namespace

TPanelMenu::TPanelMenu(gcn::Container* parent, int x, int y, int width, int height, const TMenuPlaces& places,
                       const TSetupPanels& setupPanels, std::shared_ptr<platform::UsbStick> stick)
    : TAttendantMenu(parent, x, y, width, height), usbUpdate(*this, std::move(stick)) {
    AddButtons(places.SmallPanel);
    AddLines(places.SmallPanel, places.NoKeysWarningY);
    AddPanels(places, setupPanels);
    pMessageBox->addMouseListener(this);

    int64_t allowed = 0;
    pDBSrv->ReadOrAddParamPS(StationAddress(), "ALLOW_PAYIN_BY_ATTENDANT", &allowed, nullptr, 0, nullptr,
                             "Allow Payin By Attendant",
                             "Ali dovolimo attendant-u vplačila s ključem, ne glede na prioriteto ključa.",
                             PARAMETER_LANGUAGE);
    AllowPayinByAttendant = allowed != 0;

    pApp->AddActionListener(Action::OnAdminKeyIn, this, &TPanelBase::Show);
    pApp->AddActionListener(Action::OnShowAdminMenu, this, &TPanelBase::Show);
    pApp->AddActionListener(Action::OnShowExternalMemory, this, &TPanelMenu::ShowExternalMemory);
    pApp->AddActionListener(Action::OnUSBUpdateRequest, this, &TPanelMenu::CopyUpdateFromUSBAndExecute);
    pApp->RunEvery(1000, this, &TPanelMenu::TellOfUnconfirmedHandpay,
                   "TPanelMenu::TellOfUnconfirmedHandpay, 1000");
}

void TPanelMenu::AddButtons(const TScreenArea& block) {
    const auto add = [&](TMenuButton button) {
        button.x += block.x;
        button.y += block.y;
        return AddSmallButton(*this, button);
    };
    btnPayIn = add(PAY_IN_BUTTON);
    btnGameHistory = add({"btn6", 638, "G_Hist", "[ 6 ]", 113, 70});
    btnPayOut = add(PAY_OUT_BUTTON);
    btnCounters = add({"btn2", 601, "Counter", "[ 2 ]", 25, 145});
    btnTotals = add({"btn5", 602, "Total", "[ 5 ]", 113, 145});
    add({"btn8", 636, "Setup", "[ 8 ]", 200, 145});
    btnTerminals = add({"btn1", 1712, "Terminals", "[ 1 ]", 25, 220});
    btnPower = add({"btn7", 645, "Power", "[ 7 ]", 200, 220});
    btnResetJackpot = add({"btnHelp", 675, "Reset Jack", "[ HELP ]", 113, 295});
    btnPrintTicket = add({"btnMax", 0, "Print Ticket", "[ MAX ]", 200, 295});
    btnHoppers = add({"btnPay", 0, "Hopers", "[ PAY ]", 200, 295});
    btnContinue = add(CONTINUE_BUTTON);
    add({"btnClear", 608, "Exit", "[ CLR ]", 25, 361, SOUND_BACK});
    btnUnlock = add(UNLOCK_BUTTON);

    btnUsbLoad = TPanelBase::AddComfirmButton("btn13", "USB Load", block.x + 25, block.y + 295, 80, 54,
                                              pPanelButtons, "[ 13 ]", WHITE);
    btnUsbLoad->armedCaption = "Load?";
    btnUsbLoad->doneCaption = "Loading..";

    AddSecondId("btn3", "btnChip");
    AddSecondId("btn9", "btnNeighb");
    if (pHID && pHID->GetKeyboardType() == KEYBOARD_WITHOUT_CHIP_KEY) {
        AddSecondId("btnDenomi", "btnChip");
        btnPayIn->caption2 = "[Denom]";
    }
}

void TPanelMenu::AddLines(const TScreenArea& block, int warningY) {
    const auto line = [&](int y, int height) {
        return AddText(*this, "", {block.x + 10, block.y + y, 280, height}, gcn::Graphics::CENTER);
    };
    const auto smallPrint = [&](const std::string& text, int x, gcn::Graphics::Alignment alignment) {
        TStyleLabel* label = AddText(*this, text, {block.x + x, block.y + 477, 115, 13}, alignment);
        label->setFont(LoadFont("AppFont.ttf", 11));
        return label;
    };
    lblKey = line(25, 23);
    lblPrinter = line(48, 20);
    lblClock = line(415, 23);
    lblJackpot = AddText(*this, "JACKPOT WON: RESET IS DUE", {block.x + 10, block.y + 440, 280, 23},
                         gcn::Graphics::CENTER, WARNING_RED);
    smallPrint(pApp->VersionString, 177, gcn::Graphics::RIGHT);
    lblFps = smallPrint("", 10, gcn::Graphics::LEFT);

    lblNoKeys = AddText(*this, "WARNING: NO KEYS PROGRAMMED - DEFAULT FULL ACCESS!!!",
                        {0, warningY, getWidth(), 30}, gcn::Graphics::CENTER, WARNING_RED);
    lblNoKeys->setFont(LoadFont("AppFont.ttf", 27));
    lblNoKeys->setBackgroundColor(0x0A121C);  // it lies over the player's keys
}

void TPanelMenu::AddPanels(const TMenuPlaces& places, const TSetupPanels& setupPanels) {
    const TScreenArea &small = places.SmallPanel, &large = places.LargePanel;
    auto* screen = static_cast<gcn::Container*>(getParent());
    pPayoutPanel = NewPanel<TPayoutPanel>(this, small, "PayPanel.png");
    pCreditPanel = NewPanel<TCreditPanel>(this, small, "PayPanel.png");
    pLastGamesPanel = NewPanel<TLastGamesPanel>(screen, {0, 0, screen->getWidth(), screen->getHeight()},
                                                nullptr, places.LastGamesBar);
    pCountersPanel = NewPanel<TCountersPanel>(this, small, "CountersPanel.png", large);
    pPowerPanel = NewPanel<TPowerMenuPanel>(this, small, places.PlainPicture);
    pSetupPanel = NewPanel<TSetupPanel>(this, large, "SetupPanel.png", setupPanels);
    pOtherStationsPanel = NewPanel<TOtherStationsPanel>(this, large, nullptr);
    pHoperControl = NewPanel<THoperControl>(this, large, nullptr);
    pHopperRetryPanel = NewPanel<THopperRetryPanel>(this, small, places.PlainPicture, *pHoperControl);
    pPayoutQuestionPanel = NewPanel<TPayoutQuestionPanel>(this, small, places.PlainPicture);
}

// --- Opening and closing

int TPanelMenu::OnShow() {
    if (!isOpen) {
        pApp->GenerateAction(Action::AttendantMenuOnOpen);
        HideMessage();
        handpayShownAt.reset();
    }
    isOpen = true;
    pLastGamesPanel->Hide();  // only one widget may have the modal focus
    ClosePanelsOfLastKey();
    requestModalFocus();
    return 0;
}

int TPanelMenu::AfterShow() {
    if (!TKeyProgramm::HoldsMenuOpen()) {
        // It would be refused while nobody knows whether coins have taken its credits: "Unlock" asks.
        if (pClient->GetClientLock() == LOCK_HANDPAY_PENDING && KeyHolds(RIGHT_PAYOUT) &&
            !pMoneyAcceptor->PayoutInDoubt().IsOrdered)
            ShowPayout();
        ShowStuckPayout();
    }
    TellOfUnconfirmedHandpay();  // before he pays it a second time
    FrontPanel()->TakeFocus();
    return 0;
}

int TPanelMenu::OnHide() {
    releaseModalFocus();
    if (!isOpen || isMakingWay) return 0;
    isOpen = false;
    pApp->GenerateAction(Action::AttendantMenuOnClose);
    return 0;
}

void TPanelMenu::ShowStuckPayout() {
    if (pAdminKeySystem->IsKeyAuthenticatedAtTheMoment() && THopperRetryPanel::IsPayoutStuck())
        pHopperRetryPanel->Show();
}

// The player's screen tells it for a minute, in case he still stands there, and the menu until he has read
// it: a card that is held too far away opens it only for a moment.
void TPanelMenu::TellOfUnconfirmedHandpay() {
    const int credits = pAdminKeySystem->GetUnconfirmedHandpay();
    const bool isHere = isOpen && KeyHolds(RIGHT_PAYOUT);
    if (credits == 0 || (isHandpayTold && !isHere)) return;
    if (handpayShownAt) {
        if (platform::Ticks() - *handpayShownAt > TIME_TO_READ_MS)
            pAdminKeySystem->ForgetUnconfirmedHandpay();
        return;
    }
    // Not over the keys for an amount: its confirmation comes after them.
    TMenuPanelBase* const payout = pPayoutPanel->isVisible() ? pPayoutPanel->FrontPanel() : nullptr;
    TMenuPanelBase& place = payout && payout != pPayoutPanel ? *payout : *this;
    const bool isTold = TellAttendant(place, "HAND PAY NOT CONFIRMED:", CreditsAsMoney(credits),
                                      "The player got these credits back.");
    if (isTold && isHere) handpayShownAt = platform::Ticks();
    isHandpayTold |= isTold;
}

// Where the menu stays open without a key, the next key must not find what the last one was allowed to open.
void TPanelMenu::ClosePanelsOfLastKey() {
    if (pAdminKeySystem->GetCurrentKeyNumber() == NO_KEY) return;
    // All PINs have the same code.
    const std::string key = pAdminKeySystem->GetCurrentKeyCode() + pAdminKeySystem->GetCurrentKeyRights();
    if (key == lastKey) return;
    if (isVisible() && !TKeyProgramm::HoldsMenuOpen()) HidePanelsInside();
    lastKey = key;
}

// --- Every frame

void TPanelMenu::logic() {
    if (!isVisible() || !KeepsFocus()) return;
    ClosePanelsOfLastKey();
    if (FrontPanel() == this) ShowStuckPayout();  // a hopper may have run empty again
    UpdateLines();
    TAttendantMenu::logic();
}

// On a cabinet that is worked by its keys alone, a menu without the focus could never be left.
bool TPanelMenu::KeepsFocus() {
    if (!pHID || pHID->GetKeyboardType() == 0) return true;
    const gcn::Widget* focused = _getFocusHandler()->getFocused();
    if (focused && focused != pPanelBottomGlobal) return true;
    if (TKeyProgramm::HoldsMenuOpen()) {
        FrontPanel()->TakeFocus();
        return true;
    }
    std::puts(focused ? "FOCUS_BOTTOM PanelMENU CLOSING!!!!" : "FOCUS_NONE PanelMENU CLOSING!!!!");
    Exit();
    return false;
}

void TPanelMenu::UpdateButtons() {
    btnPayIn->setVisible(AllowPayinByAttendant && KeyHolds(RIGHT_PAYIN));
    btnPayIn->setEnabled(pClient->IsPayinPossible());
    btnPayOut->setVisible(KeyHolds(RIGHT_PAYOUT));
    btnPayOut->setEnabled(pClient->IsPayoutPossible() && !IsMachinePaying(pClient->GetClientLock()) &&
                          pClient->GetPlayerPayoutBalance(false) != 0);
    btnGameHistory->setVisible(KeyHolds(RIGHT_GAMES_HISTORY));
    btnCounters->setVisible(KeyHolds(RIGHT_PERSONAL_COUNTERS));
    btnTotals->setVisible(KeyHolds(RIGHT_TOTAL_COUNTERS));
    btnTerminals->setVisible(KeyHolds(RIGHT_OTHER_STATIONS));
    btnPower->setVisible(KeyHolds(RIGHT_POWER));
    btnContinue->setVisible(KeyHolds(RIGHT_GAME_CONTINUE));
    btnUnlock->setVisible(KeyHolds(RIGHT_UNLOCK));
    btnUsbLoad->setVisible(usbUpdate.HasStick());
    const bool isJackpotWon = pJackpotClient && pJackpotClient->IsWon();
    lblJackpot->setVisible(isJackpotWon);  // also for a key that has to call another
    btnResetJackpot->setVisible(isJackpotWon && KeyHolds(RIGHT_RESET_WON_JACKPOT));

    TMoneyAcceptor& money = *pMoneyAcceptor;
    btnHoppers->setVisible(KeyHolds(RIGHT_HOPPERS) && money.IsCoinConnected() &&
                           (money.IsHopperCommunicationOK(1) || money.IsHopperCommunicationOK(2)));
    btnPrintTicket->setVisible(KeyHolds(RIGHT_PAYOUT) && money.IsTicketPrinterConnected() &&
                               money.IsTicketPrinterReady());
    // The two share a place, unless there may be both. Where the line to the coin board flaps, the one would
    // be pressed for the other.
    if (money.IsCoinConnected()) {
        btnPrintTicket->setPosition(btnResetJackpot->getX(), btnPower->getY());
    } else {
        btnPrintTicket->setPosition(btnHoppers->getX(), btnHoppers->getY());
    }
}

void TPanelMenu::UpdateLines() {
    lblNoKeys->setVisible(pAdminKeySystem->GetProgrammedKeysCount() == 0);
    lblKey->setCaption(KeyLine(*pAdminKeySystem));
    lblClock->setCaption(LocalTime("%F %T"));
    lblPrinter->setCaption(pMoneyAcceptor->IsTicketPrinterConnected() ? PrinterStatus(*pMoneyAcceptor) : "");
    lblFps->setCaption("FPS = " + std::to_string(pRouletteClient ? pRouletteClient->getFPS() : 0));
}

// --- The buttons

void TPanelMenu::action(const std::string& eventId, gcn::Widget* source) {
    if (source == btnUsbLoad && eventId != "btn13") return;  // it only asks, or has told already
    PutMessageAway();  // that of an update lies over two buttons until then
    const std::pair<const char*, TPanelBase*> panels[] = {
        {"btnChip", pCreditPanel}, {"btn8", pSetupPanel},     {"btn1", pOtherStationsPanel},
        {"btn7", pPowerPanel},     {"btnPay", pHoperControl},
    };
    for (const auto& [id, panel] : panels)
        if (eventId == id) panel->Show();
    if (eventId == "btnNeighb") ShowPayout();
    if (eventId == "btn2") ShowCounters(TCountersPanel::COUNTERS_VIEW);
    if (eventId == "btn5") ShowCounters(TCountersPanel::TOTALS_VIEW);
    if (eventId == "btn6") ShowLastGames();
    if (eventId == "btn0") ContinueGame();
    if (eventId == "btnHelp") ResetJackpot();
    if (eventId == "btnMax") PrintLastTicket();
    if (eventId == "btn13") CopyUpdateFromUSBAndExecute();
    if (eventId == "btnRepeat") Unlock();
    if (eventId == "btnClear") Exit();
}

void TPanelMenu::mouseClicked(gcn::MouseEvent&) {
    if (FrontPanel() == this) PutMessageAway();
}

// What he had no time to read comes again.
void TPanelMenu::PutMessageAway() {
    if (handpayShownAt && platform::Ticks() - *handpayShownAt <= TIME_TO_READ_MS) handpayShownAt.reset();
    HideMessage();
}

void TPanelMenu::ShowCounters(int view) {
    pCountersPanel->View = view;
    pCountersPanel->CounterID = pAdminKeySystem->GetCurrentKeyCounterID();
    pCountersPanel->Show();
}

void TPanelMenu::ShowPayout() {
    pPayoutPanel->AttendantMode = 1;
    pPayoutPanel->Show();
}

void TPanelMenu::ShowLastGames() {
    isMakingWay = true;
    Hide();
    isMakingWay = false;
    pLastGamesPanel->Show();
}

void TPanelMenu::ContinueGame() {
    // The station's own lock is no master's business, and he may be away.
    if (pClient->GetClientLock() == LOCK_DOOR_OPEN && pSystemDevices->GetDoorStatus(true) == 0) {
        pClient->UnlockClient();
        if (pClient->GetClientLock() != LOCK_DOOR_OPEN)
            pApp->WriteLog(OPERATOR_NOTE, "Unlocking from door open error.");
    }
    const int result = ContinueIfStopped(MasterLink());
    if (result != GAME_RUNS) {
        if (!IsSentToMaster(*this, result)) return;
        pApp->WriteLog(OPERATOR_NOTE, "GAME_CONTINUE signal sent to wheelhost.");
    }
    Exit();
}

void TPanelMenu::ResetJackpot() {
    if (pJackpotClient->JackpotReset() < 0) return ShowError("The jackpot was not reset.");
    Exit();
}

void TPanelMenu::PrintLastTicket() {
    const int result = pMoneyAcceptor->PrintLastTicket();
    if (result == 0) ShowMessage("", "Printing LAST ticket...", "", PRINT_MESSAGE_MS);
    if (result == PRINTER_NOT_READY) ShowMessage("ERROR:", "", "Printer is not ready", PRINT_MESSAGE_MS);
    if (result == NO_LAST_TICKET)
        ShowMessage("ERROR:", "", "No last ticket to print available", PRINT_MESSAGE_MS);
    if (result == TICKET_TO_COME)
        ShowMessage("ERROR:", "", "Another ticket has to come out first", PRINT_MESSAGE_MS);
}

void TPanelMenu::Unlock() {
    pApp->SetParam("OUT_OF_ORDER", 0, true);
    const bool wasLocked = pClient->GetClientLock() != LOCK_NONE;
    pClient->UnlockClient();
    if (wasLocked && pClient->GetClientLock() == LOCK_NONE)
        pApp->WriteLog(OPERATOR_NOTE, "The station was unlocked.");
    HideMessage();
    const TPayoutInDoubt doubt = pMoneyAcceptor->PayoutInDoubt();
    const int lock = pClient->GetClientLock();
    // A silent board doesn't tell either that a door was closed.
    const bool waitsForBoard = (lock == LOCK_MECHANICAL_COUNTERS || lock == LOCK_DOOR_OPEN) &&
                               !pSystemDevices->isMechanicalCountersStatusReady();
    if (doubt.Question.IsOpen())
        pPayoutQuestionPanel->Show();
    else if (doubt.Cents != 0 && !doubt.BoardAnswers)
        ShowError("The coin board has to tell first what it paid. Check its cable and power.");
    else if (waitsForBoard)
        ShowMessage("The mechanical counters don't answer.", "Check them and the I/O board's cable.",
                    "If that doesn't help, restart this station.", ADVICE_MS);
    else
        Exit();
}
