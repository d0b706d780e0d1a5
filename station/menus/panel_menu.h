#pragma once

#include <memory>
#include <optional>

#include "station/gui/attendant_windows.h"
#include "station/menus/menu_places.h"
#include "station/menus/setup_panels.h"
#include "station/menus/usb_update.h"

class TCountersPanel;

// The attendant's main menu, and the root of all his panels. The casino hears once that they have opened and
// once that they have closed, whichever of them he goes through.
class TPanelMenu : public TAttendantMenu, private gcn::MouseListener {
public:
    TPanelMenu(gcn::Container* parent, int x, int y, int width, int height, const TMenuPlaces& places,
               const TSetupPanels& setupPanels,
               std::shared_ptr<platform::UsbStick> stick = std::make_shared<platform::UsbStick>());

    bool IsAttendantMenuOpened() override { return isOpen; }
    bool IsPayingOut() override { return isOpen && pPayoutPanel->isVisible(); }
    gcn::Widget* getLastGamesWindow() override { return pLastGamesPanel; }
    void ShowExternalMemory() { Show(); }
    int CopyUpdateFromUSBAndExecute() { return usbUpdate.Start(); }

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    int OnShow() override;
    int AfterShow() override;
    int OnHide() override;

private:
    void AddButtons(const TScreenArea& block);
    void AddLines(const TScreenArea& block, int warningY);
    void AddPanels(const TMenuPlaces& places, const TSetupPanels& setupPanels);

    void mouseClicked(gcn::MouseEvent& event) override;  // on its message
    void UpdateButtons() override;
    void UpdateLines();
    void ClosePanelsOfLastKey();
    void ShowStuckPayout();
    void TellOfUnconfirmedHandpay();
    void PutMessageAway();
    bool KeepsFocus();

    void ShowCounters(int view);
    void ShowPayout();
    void ShowLastGames();
    void ContinueGame();
    void ResetJackpot();
    void PrintLastTicket();
    void Unlock();

    TUsbUpdate usbUpdate;
    bool AllowPayinByAttendant = false;
    bool isOpen = false;  // this menu, or the last games in its place
    bool isMakingWay = false;
    bool isHandpayTold = false;              // on the player's screen
    std::optional<uint32_t> handpayShownAt;  // in the open menu
    std::string lastKey;                     // for which the open panels were opened

    TMenuPanelBase* pCreditPanel;
    TPayoutPanelBase* pPayoutPanel;
    TCountersPanel* pCountersPanel;
    TMenuPanelBase* pSetupPanel;
    TMenuPanelBase* pPowerPanel;
    TMenuPanelBase* pLastGamesPanel;
    TMenuPanelBase* pOtherStationsPanel;
    TMenuPanelBase* pHopperRetryPanel;
    TMenuPanelBase* pPayoutQuestionPanel;
    TMenuPanelBase* pHoperControl;

    TStyleButton2* btnPayIn;
    TStyleButton2* btnGameHistory;
    TStyleButton2* btnPayOut;
    TStyleButton2* btnCounters;
    TStyleButton2* btnTotals;
    TStyleButton2* btnTerminals;
    TStyleButton2* btnPower;
    TStyleComfirmButton2* btnUsbLoad;
    TStyleButton2* btnResetJackpot;
    TStyleButton2* btnPrintTicket;
    TStyleButton2* btnHoppers;
    TStyleButton2* btnContinue;
    TStyleButton2* btnUnlock;

    TStyleLabel* lblKey;
    TStyleLabel* lblClock;
    TStyleLabel* lblJackpot;
    TStyleLabel* lblPrinter;
    TStyleLabel* lblFps;
    TStyleLabel* lblNoKeys;
};
