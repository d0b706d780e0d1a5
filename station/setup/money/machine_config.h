#pragma once

#include "station/setup/common/settings_panel.h"

class TCoinsConfig;

// Payments, language and sound, the bill channels and the recycler. The coins' panel opens from here.
class TMachineConfig : public TSettingsPanel {
public:
    TMachineConfig(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnHide() override;
    std::string BeforeSaveData(const std::string& address) override;
    int AfterSaveData(const std::string& address) override;
    std::string AfterCommitData() override;
    void OnUpdateMCIDConfigurationRequest();

private:
    void AddRecycler();
    TConditions Conditions() override;
    void UpdateRows() override;
    void EndRefillMode();

    TStyleRadioButton* pBtnFillRecycler = nullptr;
    TStyleLabel* pLblStatus = nullptr;
    TStyleLabel* pLblBillInStore = nullptr;
    TStyleLabel* pLblBillPaid = nullptr;
    TCoinsConfig* pCoinsConfig;
};
