#include "station/game/trial_money.h"

#include <cstdlib>

#include "framework/action_names.h"
#include "framework/application.h"
#include "platform/machine.h"
#include "station/game/client/game_client.h"

int TTrialMoney::Load(void*) {
    const char* amount = std::getenv("TRIAL_MONEY");
    money = amount && !platform::IsCabinet() ? std::atof(amount) : 0;
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    if (!pGameClient) return -1;
    if (money > 0) pApplication->AddActionListener(Action::SAGameInitEnter, this, &TTrialMoney::PayIn);
    return 0;
}

void TTrialMoney::PayIn() {
    if (pGameClient->GetPlayerBalance() == 0) pGameClient->PayIN(MCID_KEY_CASHABLE, money, 1, nullptr, false);
}
