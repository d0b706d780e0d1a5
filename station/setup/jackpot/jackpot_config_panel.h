#pragma once

#include "station/setup/common/settings_panel.h"

// The jackpot's settings, which only an open logic door lets change, and its two commands. The rules of the
// pot belong to the wheel that keeps it, the controller.
class TJackpotConfigPanel : public TSettingsPanel {
public:
    TJackpotConfigPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    std::string BeforeSaveData(const std::string& address) override;
    std::string AfterCommitData() override;

private:
    void AddRows();
    void AddTexts();
    TConditions Conditions() override;
    void UpdateRows() override;
    void KeepFromBelowTo();
    void ShowState();
    void ShowCautions();
    void Reset();
    void SetToValue();
    bool IsEnabledChosen() const;
    int64_t TypedAmount() const;

    const bool isDoubleZero;
    TStyleLabel* pPotValuesLabel = nullptr;
    TStyleLabel* pJackpotStateLabel = nullptr;
    TStyleLabel* pTotalPercentLabel = nullptr;
    TStyleLabel* pCautionLabel1 = nullptr;
    TStyleLabel* pCautionLabel2 = nullptr;
    TStyleLabel* pExampleLabel1 = nullptr;
    TStyleLabel* pExampleLabel2 = nullptr;
    int64_t lastFrom = 0;  // to know which of the two was moved
    int64_t lastTo = 0;
};
