#include "master/game/service_states.h"

#include <algorithm>
#include <string>
#include <utility>

#include "framework/log_manager.h"
#include "master/dbcon.h"
#include "master/drivers/motor_speed.h"
#include "master/game/rgsa_object.h"

namespace {

constexpr uint32_t SHOWN_BEFORE_END_MS = 5000;
constexpr uint32_t STATIONS_RESTART_MS = 10000;
constexpr uint32_t STATIONS_OFF_MS = 20000;
constexpr uint32_t STATIONS_NOTICE_MS = 1000;

}  // namespace

TSAStateMyBase* NewPowerState(TRGSAObject* game, TGamePhase state) {
    switch (state) {
        case POWER_RESTART:
            return new TSEndOfMachine(game, state, "Restart", "Master is restarting now...");
        case POWER_SHUTDOWN:
            return new TSEndOfMachine(game, state, "ShutDown", "Master is shuting down now...");
        case POWER_RESTART_PLAYBOARDS:
            return new TSRestartStations(game, state, "RestartPlayboards", "Playboards are restarting");
        case POWER_RESTART_PLAYBOARDS_HARD:
            return new TSRestartStationsHard(game, state, "RestartPlayboardsHard",
                                             "Playboards are switched off and on");
        case POWER_POWERSAVE1:
            return new TSPowerSave1(game, state, "PowerSave1", "Powersave mode");
        case POWER_POWERSAVE2:
            return new TSPowerSave2(game);
        case POWER_REGULAR_DBSERVICE:
            return new TSDatabaseService(game, state, "DBService", "Regular database service");
        case POWER_MONEY_COLLECT:
            return new TSMoneyCollect(game, state, "MoneyCollect", "Money collect");
        default:
            return nullptr;
    }
}

int TSGamePaused::OnEnter() {
    SetStateID(GAME_PAUSED_STATE, "Game is paused");
    Game().GamePhaseSubId = 0;
    Log(brix2::LT_INFO, "Phase 0: Game is paused");
    return Raise("RGSAPhase0Enter");
}

int TSGamePaused::Continue() {
    Log(brix2::LT_INFO, "Game is resumed");
    return Game().Back();
}

void TSPowerState::Show() {
    SetStateID(state, "%s", description);
    Game().GamePhaseSubId = 0;
    Log(brix2::LT_CRITICAL_INFO, "Phase %d: %s", state, description);
    Raise((std::string("RGSAPowerEnter_") + name).c_str());
    Game().RunScript("OnPower.sh", {state, Game().GameID});
}

int TSPowerState::OnEnter() {
    Show();
    return 0;
}

// An order may have stopped a game: it is taken up again, as its ball may have fallen.
int TSPowerState::Continue() {
    return GoTo(Game().GameIsOpen ? GAME_INIT_STATE : STARTING_GAME_STATE);
}

bool TSEndOfMachine::IsMainPowerBack() {
    const auto* const failure = dynamic_cast<const TSPowerSave2*>(Game().GetPreviousState());
    return failure && failure->IsBatteryTimeOver() && Board().IsMainPowerOK();
}

int TSEndOfMachine::OnExecute() {
    // Nothing would switch it on again. The stations may have ended already, each by itself.
    if (!script && IsMainPowerBack()) {
        Log(brix2::LT_WARNING, "Main power restored, the stations are switched on again.");
        return GoTo(POWER_RESTART_PLAYBOARDS_HARD);
    }
    if (isRequested || !HasLasted(SHOWN_BEFORE_END_MS)) return 0;
    if (!script) script.emplace(state == POWER_RESTART ? "restart.sh" : "shutdown.sh");
    if (!script->HasFailed()) return 0;
    isRequested = true;
    Game().OnPowerRequest(state == POWER_RESTART ? TRGSAObject::POWER_REQUEST_RESTART
                                                 : TRGSAObject::POWER_REQUEST_OFF);
    return 0;
}

int TSEndOfMachine::Continue() {
    if (script) return 0;
    // Nothing else would switch the stations on again.
    return state == POWER_SHUTDOWN ? GoTo(POWER_RESTART_PLAYBOARDS_HARD) : TSPowerState::Continue();
}

int TSRestartStations::OnExecute() {
    return HasLasted(STATIONS_RESTART_MS) ? GoTo(STARTING_GAME_STATE) : 0;
}

int TSRestartStationsHard::OnEnter() {
    Show();
    SetStateID(POWER_RESTART_PLAYBOARDS, "%s", description);
    return Board().ResetUniversalRelay();
}

int TSRestartStationsHard::OnExecute() {
    return HasLasted(STATIONS_OFF_MS) ? Continue() : 0;
}

int TSRestartStationsHard::OnExit() {
    return Board().SetUniversalRelay();
}

int TSPowerSave1::OnEnter() {
    Show();
    presses = Game().Exported.Get().BettingFinishedCount;
    return Board().SetMotorSpeed(SLOT_ANY, MOTOR_SPEED_AT_REST);
}

int TSPowerSave1::OnExecute() {
    // Every command counts as a start press. One that came during a mains failure still waits.
    const auto now = Game().Exported.Get();
    const bool isWanted =
        now.BettingFinishedCount != presses || now.AfterGameFinishState != STARTING_GAME_STATE;
    return isWanted ? Game().GoToAfterGame() : 0;
}

int TSPowerSave2::OnEnter() {
    if ((Board().GetMainPowerStatus(true) & TVCBDriver::POWER_FAILURE) == 0) return GoOn();
    Show();
    return Board().SetMotorSpeed(SLOT_ANY, MOTOR_SPEED_AT_REST);
}

int TSPowerSave2::GoOn() {
    const brix2::TSAState* previous = Game().GetPreviousState();
    if (!previous || previous->GetStateID() == CLOSING_GAME_STATE) {
        Log(brix2::LT_WARNING, "Main power restored, will continue with next game.");
        return Game().GoToAfterGame();
    }
    Log(brix2::LT_WARNING, "Main power restored, game will continue.");
    return Game().Back();
}

int TSPowerSave2::OnExecute() {
    if (Board().IsMainPowerOK()) return GoOn();
    const int delay = DelayBeforeShutdownMS();
    isBatteryTimeOver = delay > 0 && HasLasted(static_cast<uint32_t>(delay));
    if (isBatteryTimeOver) return GoTo(POWER_SHUTDOWN);
    Game().GamePhaseSubId = std::max(0, delay - static_cast<int>(TimeInState())) / 1000;
    return 0;
}

int TSDatabaseService::OnExecute() {
    if (!HasLasted(STATIONS_NOTICE_MS)) return 0;
    if (dbcon::ServiceDatabase() < 0) Log(brix2::LT_ERROR, "The database service has failed.");
    return GoTo(STARTING_GAME_STATE);
}

int TSMoneyCollect::Continue() {
    // A station that was switched off can't tell any more that its door is closed.
    if (shallEnd) Game().ForgetOpenDoors();
    shallEnd = true;
    return 0;
}

int TSMoneyCollect::OnExecute() {
    if (!shallEnd) return 0;
    const auto doors = Game().Exported.Get();
    if (doors.BigDoorOpen || doors.SmallDoorOpen || doors.DepositBoxDoorOpen) {
        SetStateID(POWER_MONEY_COLLECT_DOORS_NOT_CLOSED, "Money collect, doors are not closed");
        return 0;
    }
    return Game().GoToAfterGame();
}
