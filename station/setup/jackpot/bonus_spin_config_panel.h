#pragma once

#include "station/setup/common/settings_panel.h"

// When the master may give a bonus spin, and how large. Each row of buttons stands for the text of one
// parameter.
class TBonusSpinConfigPanel : public TSettingsPanel {
public:
    TBonusSpinConfigPanel(gcn::Container* parent, int x, int y, int width, int height);

    void AfterRefreshData() override;
    std::string BeforeSaveData(const std::string& address) override;
    std::string AfterCommitData() override;

private:
    struct TButton {
        std::string eventId;
        std::string caption;
        int value;
        int column, y;
    };
    struct TGroup {
        std::string Text() const;

        TDBParam* param;
        bool isList;  // "10:20:", else one value or none
        std::vector<std::pair<std::string, TStyleRadioButton*>>
            buttons;               // by their values, in the text's order
        std::string textWhenRead;  // what the text holds beside the buttons' values stays until they change
    };

    TDBParam& BindText(const char* name);
    void AddGroup(const char* caption, TDBParam& param, bool isList, const std::vector<TButton>& buttons);
    TConditions Conditions() override;
    void UpdateRows() override;

    std::vector<TGroup> groups;
};
