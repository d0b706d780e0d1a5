#include "master/game/service_states.h"

#include <algorithm>
#include <string>
#include <utility>

#include "framework/log_manager.h"
#include "master/dbcon.h"
#include "master/drivers/motor_speed.h"
#include "master/game/rgsa_object.h"
#include "platform/machine.h"

namespace {

constexpr uint32_t SHOWN_BEFORE_END_MS = 5000;
constexpr uint32_t SCRIPT_ENDS_MACHINE_MS = 90000;
constexpr uint32_t STATIONS_RESTART_MS = 10000;
constexpr uint32_t STATIONS_OFF_MS = 20000;
constexpr uint32_t STATIONS_NOTICE_MS = 1000;

using S = TGameState;

}  // namespace

TSAStateMyBase* NewPowerState(TRGSAObject* game, TGameState state) {
    switch (state) {
        case S::Restart:
            return new TSEndOfMachine(game, state, "Restart", "Master is restarting now...");
        case S::ShutDown:
            return new TSEndOfMachine(game, state, "ShutDown", "Master is shuting down now...");
        case S::RestartStations:
            return new TSRestartStations(game, state, "RestartPlayboards", "Playboards are restarting");
        case S::RestartStationsHard:
            return new TSRestartStationsHard(game, state, "RestartPlayboardsHard",
                                             "Playboards are switched off and on");
        case S::PowerSave1:
            return new TSPowerSave1(game, state, "PowerSave1", "Powersave mode");
        case S::PowerSave2:
            return new TSPowerSave2(game);
        case S::DatabaseService:
            return new TSDatabaseService(game, state, "DBService", "Regular database service");
        case S::MoneyCollect:
            return new TSMoneyCollect(game, state, "MoneyCollect", "Money collect");
        default:
            return nullptr;
    }
}

int TSGamePaused::OnEnter() {
    SetStateID(0, "Game is paused");
    Game().GamePhaseSubId = 0;
    Log(brix2::LT_INFO, "Phase 0: Game is paused");
    return Raise("RGSAPhase0Enter");
}

int TSGamePaused::Continue() {
    Log(brix2::LT_INFO, "Game is resumed");
    return Game().Back();
}

void TSPowerState::Show() {
    const int id = static_cast<int>(state);
    SetStateID(id, "%s", description);
    Game().GamePhaseSubId = 0;
    Log(brix2::LT_CRITICAL_INFO, "Phase %d: %s", id, description);
    Raise((std::string("RGSAPowerEnter_") + name).c_str());
    Game().RunScript("OnPower.sh", {id, Game().GameID});
}

int TSPowerState::OnEnter() {
    Show();
    return 0;
}

int TSEndOfMachine::OnExecute() {
    if (isRequested || !HasLasted(SHOWN_BEFORE_END_MS)) return 0;
    const char* const script = state == S::Restart ? "restart.sh" : "shutdown.sh";
    if (!std::exchange(hasBegun, true)) scriptRuns = platform::StartPowerScript(script);
    if (scriptRuns && !HasLasted(SHOWN_BEFORE_END_MS + SCRIPT_ENDS_MACHINE_MS)) return 0;
    if (scriptRuns) {
        Log(brix2::LT_ERROR, "%s has not ended the machine.", script);
    } else if (platform::IsCabinet()) {
        Log(brix2::LT_ERROR, "%s can not be run.", script);
    }
    isRequested = true;
    Game().OnPowerRequest(state == S::Restart ? TRGSAObject::POWER_REQUEST_RESTART
                                              : TRGSAObject::POWER_REQUEST_OFF);
    return 0;
}

int TSRestartStations::OnExecute() {
    return HasLasted(STATIONS_RESTART_MS) ? GoTo(S::Phase20) : 0;
}

int TSRestartStationsHard::OnEnter() {
    Show();
    SetStateID(101, "%s", description);
    return Board().ResetUniversalRelay();
}

int TSRestartStationsHard::OnExecute() {
    return HasLasted(STATIONS_OFF_MS) ? GoTo(S::Phase20) : 0;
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
    const bool isWanted = now.BettingFinishedCount != presses || now.AfterGameFinishState != TRGSA::NEXT_GAME;
    return isWanted ? Game().GoToAfterGame() : 0;
}

int TSPowerSave2::OnEnter() {
    if (Board().IsMainPowerOK()) return GoOn();
    Show();
    return Board().SetMotorSpeed(SLOT_ANY, MOTOR_SPEED_AT_REST);
}

int TSPowerSave2::GoOn() {
    const brix2::TSAState* previous = Game().GetPreviousState();
    if (!previous || previous->GetStateID() == static_cast<int>(S::Phase40)) {
        Log(brix2::LT_WARNING, "Main power restored, will continue with next game.");
        return GoTo(S::Phase20);
    }
    Log(brix2::LT_WARNING, "Main power restored, game will continue.");
    return Game().Back();
}

int TSPowerSave2::OnExecute() {
    if (Board().IsMainPowerOK()) return GoOn();
    const int delay = DelayBeforeShutdownMS();
    if (delay > 0 && HasLasted(static_cast<uint32_t>(delay))) return GoTo(S::ShutDown);
    Game().GamePhaseSubId = std::max(0, delay - static_cast<int>(TimeInState())) / 1000;
    return 0;
}

int TSDatabaseService::OnExecute() {
    if (!HasLasted(STATIONS_NOTICE_MS)) return 0;
    if (dbcon::ServiceDatabase() < 0) Log(brix2::LT_ERROR, "The database service has failed.");
    return GoTo(S::Phase20);
}

int TSMoneyCollect::Continue() {
    shallEnd = true;
    return 0;
}

int TSMoneyCollect::OnExecute() {
    if (!shallEnd) return 0;
    const auto doors = Game().Exported.Get();
    if (doors.BigDoorOpen || doors.SmallDoorOpen || doors.DepositBoxDoorOpen) {
        SetStateID(121, "Money collect, doors are not closed");
        return 0;
    }
    return GoTo(S::Phase20);
}
