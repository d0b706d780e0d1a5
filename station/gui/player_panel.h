#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "station/gui/panels/panel_base.h"

// The player's screen, as the GUI host sees it.
class TPlayerPanel : public TPanelBase {
public:
    using TPanelBase::TPanelBase;

    virtual bool isReadyForNewGame() = 0;  // false while the jackpot's banner is up
    // Something lies over the board and takes all touches: a pop-up, or the jackpot's banner.
    virtual bool isPopUpVisible() = 0;
    virtual void HideJackpotWin() = 0;  // the banner goes with the next touch
    // What is told again and again: the table is covered only until it can have been read.
    virtual void TellWhileItLasts(const std::string& /*title*/, const std::string& /*text*/,
                                  uint32_t /*showMs*/) {}
    // So many pixels above their place messages hide none of the keys that he needs now.
    virtual int getMessageRise() { return 0; }
    // The picture that is kept of a game has the credit after its win, also before the player sees it.
    virtual void ShowCreditAfterWin() {}
    // Left out of the picture that is kept of a game; may be null.
    virtual gcn::Widget* getClientLockPicture() = 0;
    // So is everything else that may cover the table; any of them may be null.
    virtual std::vector<gcn::Widget*> getPopUps() { return {}; }
};
