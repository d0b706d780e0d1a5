#pragma once

#include <vector>

#include "station/gui/panels/setup_base.h"

// The rights of the key in one slot, as check boxes. Made for 820 x 710.
class TKeyProperties : public TSetupBase {
public:
    TKeyProperties(int keyNumber, gcn::Container* parent, int x, int y, int width, int height);

    void setRightsFromString(const std::string& rights);  // a box beyond its end stays as it is
    std::string getCurrentKeyRightsString() const;

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    int Refresh() override;

    std::string KeyDescription;  // saved with the rights; set before each Show()

    // Of the key that opened the key programming: keys are changed in the reader while it is open.
    inline static std::string OnEnterKeyRights;
    inline static std::string clipboardKeyRights;

private:
    void UpdateButtons() override;
    void SaveKey();

    const int KeyNumber;
    std::vector<TDBButton*> RightBoxes;  // in the order of RIGHT_BOXES
};
