#pragma once

#include "station/setup/common/settings_panel.h"

constexpr int BOARD_LIMITS = -1;  // in place of a stake's id

// The chips and the bet limits of one stake, in credits. Its parent reads and saves its parameters with its
// own, and shows its messages. Rows go by their names without the stake's prefix.
class TStakeSetup : public TSettingsPanel {
public:
    TStakeSetup(int stakeId, TMenuPanelBase* parent, int x, int y, int width, int height);

    const std::vector<std::shared_ptr<TDBParam>>& Parameters() const { return Params; }
    int getStakeValueCredits() const;  // the smallest bet on a number, as it is typed
    void setNewStakeID(int newId);     // the next save writes every value under its new name
    TDBParam& StakeValue() const;      // the smallest bet on a number, which tells a stake from the others

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void AfterRefreshData() override;
    std::string BeforeSaveData(const std::string& address) override;
    std::string AfterCommitData() override;

private:
    std::string NameWithoutPrefix(const TDBParam& param) const;
    TConditions Conditions() override;
    void UpdateRows() override;
    void AutoFill();

    int stakeId = BOARD_LIMITS;
    bool offersAutoFill = false;  // from a change of the stake's value to the next save
};
