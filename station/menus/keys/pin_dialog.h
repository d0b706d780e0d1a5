#pragma once

#include "station/gui/attendant_windows.h"

// Opens the attendant's menu once, without a key, to whoever knows the PIN that a command has brought.
class TPinDialog : public TPinDialogBase {
public:
    TPinDialog(gcn::Container* parent, int x, int y, int width, int height);

    void ShowAndAuthenitcate(const std::string& pin, const std::string& rights) override;

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    int OnShow() override;
    int OnHide() override;

private:
    void Check();

    std::string ExpectedPin;
    std::string AccessRights;
    std::string EnteredPin;
    int FailedTries = 0;
    TStyleLabel* lblPinStars;
};
