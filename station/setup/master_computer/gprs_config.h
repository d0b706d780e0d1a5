#pragma once

#include <array>

#include "station/setup/common/settings_panel.h"
#include "station/setup/master_computer/master_files.h"

struct TNetworkQuestion;

// The master computer's network, tunnel, e-mail, SMS and GPRS settings, which live in its files, and the
// wheel's name.
class TGPRSConfig : public TSettingsPanel {
public:
    TGPRSConfig(gcn::Container* parent, int x, int y, int width, int height);

    TFileParamEdit& FileField(EMasterValue value) const { return *fileFields[value]; }
    TParamSlideValue& MethodSelector() const { return *pMethod; }

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    std::string BeforeSaveData(const std::string& address) override;
    int AfterSaveData(const std::string& address) override;

private:
    void AddFileField(EMasterValue value);
    TConditions Conditions() override;
    void UpdateRows() override;
    bool IsAddressGiven() const;  // and not fetched from a server
    bool HasNewValue(EMasterValue value) const;
    void ReadPortInUse();
    void FollowPort(const std::string& portInFile);
    int MoveFirewallRule();  // answers as a field's Save()
    void Start(const std::string& command, const char* waitText, int showMs);
    void Ask(const TNetworkQuestion& question);

    std::array<TFileParamEdit*, MASTER_VALUES> fileFields{};
    TParamSlideValue* pMethod;
    // All outlast a save that fails half way, so that the next one finishes its work.
    std::string firewallPort;
    std::string orderedPort;  // may be stored, while the rule still has firewallPort
    bool isRestartDue = false;
};
