#pragma once

#include "station/setup/common/settings_panel.h"

class TSASModuleIF;

// The link to the casino's accounting system with its transfers and tickets, and the service of the ticket
// printer.
class TSASConfigPanel : public TSettingsPanel {
public:
    TSASConfigPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    std::string BeforeSaveData(const std::string& address) override;
    int AfterSaveData(const std::string& address) override;
    std::string AfterCommitData() override;

private:
    TConditions Conditions() override;
    void UpdateRows() override;
    void FollowHost();
    void PrintTestTicket();
    void PrintLastTicket();

    TSASModuleIF* pSAS = nullptr;  // a station that was started without SAS has none
    TStyleLabel* pSASStatusLabel;
    TStyleLabel* pPrinterStatusLabel;
    bool hasHostSetExpiration = false;
    std::set<std::string> changedNames;  // of the save under way
};
