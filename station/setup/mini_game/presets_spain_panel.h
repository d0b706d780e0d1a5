#pragma once

#include "station/setup/common/preset_loader.h"
#include "station/setup/common/settings_panel.h"

// The presets of the Spanish regions. Leaving it after one was loaded closes the whole menu, since every
// panel below it shows values of before.
class TPresetsSpainPanel : public TSettingsPanel {
public:
    TPresetsSpainPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;

private:
    TConditions Conditions() override;
    void LoadPreset(size_t index);

    std::vector<TStyleComfirmButton2*> presetButtons;
    TStyleLabel* pStatusLabel;
    TPresetLoader loader{*this};
    bool wasLoaded = false;
};
