#pragma once

#include "station/gui/panels/setup_base.h"

// Five parameters of three owners.
class TTrialSetup : public TSetupBase {
public:
    explicit TTrialSetup(gcn::Container* parent) : TSetupBase(parent, 230, 157, 820, 710, true) {
        SetCaption("GAME AND STATION");
        betTime = AddValueSelect("Time for bets", "BET_TIME", MasterAddress(), 20, 90, 340, 45, false, false);
        for (const int seconds : {20, 30, 45, 60})
            AddValue2ValueSelect(betTime, std::to_string(seconds) + " s", "", seconds);
        currency = AddValueSelect("Currency of all stations", "BILL_CURRENCY", WheelAddress(), 20, 150, 340,
                                  45, false, true);
        for (const char* name : {"EUR", "USD", "GBP"}) AddValue2ValueSelect(currency, name, name, 0);
        sound = AddCheckBox("Sound after every game", "GAME_SOUND", StationAddress(), 20, 215, 80, 40);
        limit = AddTextEdit("Highest pay-out", "PAYOUT_LIMIT", StationAddress(), 170, 280, 160, 28, false);
        name = AddTextEdit("Name", "STATION_NAME", StationAddress(), 170, 330, 340, 28, true);
    }

    std::string BeforeSaveData(const std::string&) override {
        return limit->getText() == "0" ? "A pay-out of 0 pays nobody." : "";
    }

    TParamSlideValue* betTime;
    TParamSlideValue* currency;
    TDBButton* sound;
    TDBEdit* limit;
    TDBEdit* name;

    using TSetupBase::Params;
    using TSetupBase::pBtnExit;
    using TSetupBase::pBtnSave;
    using TSetupBase::pMessageBox;
};
