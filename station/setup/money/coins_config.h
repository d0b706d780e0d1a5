#pragma once

#include "station/setup/common/settings_panel.h"

class THoperControl;

// The coin acceptor's channels, the sorter's ways and the two hoppers.
class TCoinsConfig : public TSettingsPanel {
public:
    TCoinsConfig(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    std::string BeforeSaveData(const std::string& address) override;
    int AfterSaveData(const std::string& address) override;
    std::string AfterCommitData() override;
    void OnUpdateMCIDConfigurationRequest();

private:
    TConditions Conditions() override;
    void UpdateRows() override;

    THoperControl* pHoperControl;
    TStyleLabel* pCoinStatusLabel;
    TStyleLabel* pHoppersStatusLabel;
};
