#pragma once

#include "station/setup/common/preset_loader.h"
#include "station/setup/common/settings_panel.h"

// The master's game times, blower and wheel speeds, and the six presets of them.
class TGameConfig : public TSettingsPanel {
public:
    TGameConfig(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    std::string BeforeSaveData(const std::string& address) override;
    std::string AfterCommitData() override;

private:
    TConditions Conditions() override;
    void LoadPreset(int preset);
    void ShowPreset(long preset);

    std::vector<TStyleComfirmButton2*> presetButtons;
    TStyleLabel* pPresetLabel;
    TStyleLabel* pFirmwareLabel;
    TPresetLoader loader{*this};
    bool isChangedByHand = false;  // in the save under way
};
