#pragma once

#include "station/setup/common/settings_panel.h"

class TPresetsSpainPanel;

// The mini game's settings, and with them the hand-pay threshold, the bill escrow and mechanical counter 8.
class TMiniGameConfig : public TSettingsPanel {
public:
    TMiniGameConfig(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    std::string AfterCommitData() override;

private:
    TConditions Conditions() override;

    TPresetsSpainPanel* pPresetsPanel;
};
