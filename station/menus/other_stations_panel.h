#pragma once

#include <vector>

#include "station/gui/panels/setup_base.h"
#include "station/menus/remote_commands.h"
#include "station/menus/remote_payout.h"

struct TStationCommand;

// Shows another station's balance, and commands it through a file in its folder. Made for 820 x 710.
class TOtherStationsPanel : public TSetupBase {
public:
    TOtherStationsPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    int OnShow() override;

private:
    void AddSelectors();
    void UpdateButtons() override;
    void Select(int station);
    void ShowStation();
    void Command(const TStationCommand& command);
    bool TellOfCommand(const TRemoteCommands::TResult& result);

    const int OwnStation;
    TRemotePayout payout;
    TRemoteCommands commands;
    std::string awaited;  // the last line of the message that a result may replace
    int selected = 0;     // 0: none
    uint32_t LastRefresh = 0;
    std::vector<TStyleRadioButton*> rbStation;  // from station 1 on
    std::vector<TStyleButton2*> commandButtons;
    TStyleLabel* lblTotalCredit;
    TStyleLabel* lblPlayCredit;
    TStyleLabel* lblCashCredit;
    TStyleLabel* lblPayoutOrder;
    TStyleLabel* lblPayoutResult;
    TStyleLabel* lblBillVersion;
    TStyleLabel* lblCoinsVersion;
    TStyleLabel* lblCountersVersion;
};
