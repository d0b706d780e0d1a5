#pragma once

#include <vector>

#include "station/devices/money_acceptor.h"
#include "station/gui/panels/menu_panel_base.h"

// Nothing tells any more how much the player has of what he cashed out: the attendant does, and is believed.
// Each question stays until it is answered, and the next one is asked for, so no press answers it unread.
class TPayoutQuestionPanel : public TMenuPanelBase {
public:
    TPayoutQuestionPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;

private:
    void UpdateButtons() override;
    void Ask();
    void Answer(int count);
    bool IsCounted() const { return asked.Most - asked.Least > 1; }  // else it is all, or all but one
    bool IsPossible(int count) const { return count >= asked.Least && count <= asked.Most; }
    std::string EnteredText() const;

    TPayoutQuestion asked;
    std::string entered;

    std::vector<TStyleLabel*> lines;
    TStyleLabel* lblQuestion;
    TStyleLabel* lblEntered;
    TStyleButton2* btnYes;
    TStyleButton2* btnNo;
    TStyleButton2* btnNext;
    TStyleButton2* btnExit;
    TStyleButton2* btnOk;
    std::vector<TStyleButton2*> digits;
};
