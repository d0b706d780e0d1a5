#include "station/game/round/round_power_states.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "link/game_phases.h"
#include "platform/machine.h"

using namespace brix2;

namespace {

// The master needs that long to be up again before its stations look for it.
constexpr uint32_t MASTER_RESTART_MS = 65000;
constexpr uint32_t LONGEST_WAIT_MS = 72000;
constexpr uint32_t SHUTDOWN_AT_EXECUTION = 3;

}  // namespace

void TPowerState::StorePowerState(const char* state) const {
    round.Application().SetParam("POWER_STATE", state, true);
}

void TPowerState::Tell(const char* text) const {
    round.Application().WriteLog(LS_GAME | LT_CONSOLE_MESSAGE, text);
}

void TPowerState::EndStation() const {
    round.Application().PostSDLKeyboardEvent(true, SDLK_ESCAPE, KMOD_NONE);
}

int TStateShutdown::OnEnter() {
    SetStateID(STATE_SHUTDOWN, "ShutdownRoulette");
    round.EndingPhase = POWER_SHUTDOWN;
    Raise(Action::SAPowerShutdownRouletteEnter);
    Tell("PowerShutdown on master. Powering off playboard now.");
    StorePowerState("SHUTDOWN_ROULETTE");
    return 0;
}

int TStateShutdown::OnExecute() {
    if (OnExecuteCounter >= SHUTDOWN_AT_EXECUTION && script.HasFailed()) EndStation();
    return 0;
}

int TStateRestart::OnEnter() {
    SetStateID(STATE_RESTART, "RestartRoulette");
    round.EndingPhase = POWER_RESTART;
    Raise(Action::SAPowerRestartRouletteEnter);
    Tell("PowerRestart on master. Restarting playboard after about 60 secs...");
    StorePowerState("RESTART_ROULETTE");
    return 0;
}

int TStateRestart::OnExecute() {
    if (OnExecuteCounter == 1) return 0;  // what was stored and logged reaches the database first
    if (OnExecuteCounter == 2 && platform::IsCabinet()) round.DisconnectDatabase();
    const uint32_t waited = round.SinceOrder();
    isDue |= !platform::IsCabinet() || waited >= LONGEST_WAIT_MS ||
             (waited >= MASTER_RESTART_MS && Master().IsConnected());
    if (isDue && script.HasFailed()) EndStation();
    return 0;
}

int TStateRestartPlaystation::OnEnter() {
    SetStateID(STATE_RESTART_STATION, "RestartStation");
    Raise(Action::SAPowerRestartPlaystationEnter);
    Tell("Restarting  playboard...");
    StorePowerState("RESTART_STATION");
    return 0;
}

int TStateRestartPlaystation::OnExecute() {
    EndStation();
    return 0;
}

int TStatePowerSave1::OnEnter() {
    SetStateID(STATE_POWER_SAVE_1, "PowerSave1");
    StorePowerState("POWER_SAVE1");
    return 0;
}

int TStatePowerSave1::OnExecute() {
    return Master().GamePhase() == POWER_POWERSAVE1 ? 0 : round.Back();
}

int TStatePowerSave1::OnExit() {
    StorePowerState("POWER_ON");
    return 0;
}

int TStatePowerSave2::OnEnter() {
    SetStateID(STATE_POWER_SAVE_2, "PowerSave2");
    StorePowerState("POWER_LOST_RUNNING_ON_UPS");
    return Raise(Action::SAPowerPowerSave2Enter);
}

int TStatePowerSave2::OnExecute() {
    return Master().GamePhase() == POWER_POWERSAVE2 ? 0 : round.Back();
}

int TStatePowerSave2::OnExit() {
    StorePowerState("POWER_ON");
    return Raise(Action::SAPowerPowerSave2Exit);
}

int TStateRegularDBService::OnEnter() {
    SetStateID(STATE_DB_SERVICE, "RegularDBService");
    Raise("SAEnterRegularDBService");
    Tell("Regular DBService on wheelhost. Waiting...");
    return 0;
}

int TStateRegularDBService::OnExecute() {
    if (IsNowAndThen()) Raise("SAOnRegularDBService");
    return Master().GamePhase() == POWER_REGULAR_DBSERVICE ? 0 : round.Back();
}

int TStateRegularDBService::OnExit() {
    Raise("SAExitRegularDBService");
    Tell("Regular DBService on wheelhost completed.");
    return 0;
}

int TStateMoneyCollect::OnEnter() {
    SetStateID(STATE_MONEY_COLLECT, "MoneyCollect");
    Raise("SAEnterMoneyCollect");
    Tell("Money Collect mode. Waiting...");
    return 0;
}

int TStateMoneyCollect::OnExecute() {
    if (IsNowAndThen()) Raise(Action::SAOnMoneyCollect);
    const int phase = Master().GamePhase();
    const bool isCollecting = phase == POWER_MONEY_COLLECT || phase == POWER_MONEY_COLLECT_DOORS_NOT_CLOSED ||
                              phase == CLOSING_GAME_STATE;
    return isCollecting ? 0 : round.Back();
}

int TStateMoneyCollect::OnExit() {
    Raise("SAExitMoneyCollect");
    Tell("Money Collect mode completed. Returning to game.");
    return 0;
}
