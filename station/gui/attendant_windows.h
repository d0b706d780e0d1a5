#pragma once

#include "station/gui/panels/menu_panel_base.h"

// The attendant's menu with everything that opens from it, as the rest of the station sees it.
class TAttendantMenu : public TMenuPanelBase {
public:
    using TMenuPanelBase::TMenuPanelBase;

    virtual bool IsAttendantMenuOpened() = 0;                            // it, or a panel of it
    bool IsPanelOpen() { return !isVisible() || FrontPanel() != this; }  // of an open menu
    virtual bool IsPayingOut() = 0;
    // Lies beside the menu; may be null.
    virtual gcn::Widget* getLastGamesWindow() = 0;
};

inline TAttendantMenu* pAttendantMenu = nullptr;  // null: the station has none

// The keypad on which a pay-out is prepared and started.
class TPayoutPanelBase : public TMenuPanelBase {
public:
    using TMenuPanelBase::TMenuPanelBase;

    int AttendantMode = 0;  // 0: the player's own pay-out; set before each Show()
};

// Asks for the PIN that opens the attendant's menu once, with the given rights.
class TPinDialogBase : public TPanelBase {
public:
    using TPanelBase::TPanelBase;

    virtual void ShowAndAuthenitcate(const std::string& pin, const std::string& rights) = 0;
};
