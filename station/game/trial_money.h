#pragma once

#include "framework/app_module.h"

class TGameClient;

// "TrialMoney1": outside a cabinet there is neither a bill acceptor nor an attendant. A player without
// credits is then paid in the money that TRIAL_MONEY names, as an attendant would do it.
class TTrialMoney : public brix2::TAppModule {
public:
    int Load(void* data) override;
    int Unload() override { return 0; }

private:
    void PayIn();

    TGameClient* pGameClient = nullptr;
    double money = 0;
};
