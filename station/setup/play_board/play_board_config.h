#pragma once

#include <array>
#include <optional>

#include "station/setup/common/settings_panel.h"

class TStakeSetup;

// What a credit is worth, the denominations or the eight stakes, and how the player's screen behaves and
// looks. The values of its nine editors are read, saved and deleted in one transaction with its own.
class TPlayBoardConfig : public TSettingsPanel {
public:
    static constexpr size_t STAKE_COUNT = 8;

    TPlayBoardConfig(gcn::Container* parent, int x, int y, int width, int height);

    TStakeSetup& Editor(int stakeId) const;  // also of BOARD_LIMITS

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    void AfterRefreshData() override;
    std::string BeforeSaveData(const std::string& address) override;
    int AfterSaveData(const std::string& address) override;
    std::string AfterCommitData() override;

private:
    // When stakes change places, the editors move and the toggles' marks with them.
    struct TStakeSlot {
        TStyleRadioButton* toggle;
        std::string editId;
        std::shared_ptr<TDBParam> enable;
        TStakeSetup* editor;
        std::string storedValue;  // of the stake that the database had here when it was last read or saved
    };

    void AddDenominationTexts();
    void AddStakeSlot(int slot);
    TStakeSetup* AddEditor(int stakeId);
    void AddSaveButtons();
    std::vector<TStakeSetup*> Editors() const;

    TConditions Conditions() override;
    void UpdateRows() override;
    void ShowValuesInMoney();
    void ForceIndivisible();
    bool IsMode(const char* mode) const;
    bool IsFirstDenominationAboveBase() const;

    void RememberStakes();
    bool HaveStakesChanged() const;
    void FitSettingsToMode();
    void SortStakes();
    bool HandOwnValuesToWheel();

    std::array<TStakeSlot, STAKE_COUNT> stakes;
    TStakeSetup* pBoardLimitsSetup = nullptr;
    TStyleLabel* pCreditValueLabel = nullptr;
    std::vector<TStyleLabel*> denominationLabels;
    std::optional<bool> indivisibleBeforeForcing;
    bool isRamCleared = false;  // when the panel was opened

    // Of the save under way.
    bool isConversionChanged = false;
    std::set<std::string> changedNames;
};
