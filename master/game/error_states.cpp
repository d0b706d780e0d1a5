#include "master/game/error_states.h"

#include <algorithm>
#include <string>

#include "framework/formatted.h"
#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "master/dbcon.h"
#include "master/drivers/motor_speed.h"
#include "master/game/rgsa_object.h"
#include "platform/clock.h"

namespace {

constexpr uint32_t POLLS_BEFORE_RESUME = 40;
constexpr uint32_t LOOK_EVERY_POLLS = 10;
constexpr int STATES_REMEMBERED = 20;
constexpr int REPEATS = 3;
constexpr uint32_t REPAIR_EVERY_POLLS = 10;

using B = TVCBDriver;
using C = TConfigData;
using S = TGameState;

// clang-format off
const TErrorRule ERRORS[] = {
    {S::ErrorOpenGame, "CanNotOpenGame", "Can not open a game in the database.", nullptr, nullptr, false, REPEATS},
    {S::ErrorDatabaseAccess, "CanNotAccessDB", "Can not access the database.", nullptr, nullptr, false, REPEATS},
    {S::ErrorDatabase, "DBError", "Database error.", nullptr, nullptr, false, REPEATS},
    {S::ErrorNoBall, "NoBall", "Can not prepare ball to start new game.", &C::AutoResumeIfBallFound, nullptr, false, REPEATS},
    {S::ErrorWinNumberKnown, "WinNumberKnown", "Win number known while bets were open.", &C::AutoResumeIfWinNumberKnown, &B::IsWinBeforeHurryError, false, REPEATS},
    {S::ErrorCanNotReadWinNumber, "CanNotReadWinNumber", "Can not read win number.", &C::AutoResumeIfCanNotReadWinNumber, nullptr, false, REPEATS},
    {S::ErrorSameWinNumber, "SameWinNumber", "Same win number too many times.", &C::AutoResumeIfSameWinNumber, nullptr, false, REPEATS},
    {S::ErrorWinNumberCheck, "WinNumberCheck", "Win number check failed.", &C::AutoResumeIfWinNumberCheck, nullptr, false, REPEATS},
    {S::ErrorBoardLink, "CBCommunication", "No communication with the control board.", &C::AutoResumeIfCommunicationOK, &B::IsCommunicationOK, true, 5},
    {S::ErrorBoardConfiguration, "CBConfiguration", "The control board's configuration is damaged.", &C::AutoResumeIfConfigurationOK, &B::IsConfigurationCRCError, false, REPEATS},
    {S::ErrorBallSpeed, "BallSpeed", "Ball speed error.", &C::AutoResumeIfBallSpeed, &B::IsBallSpeedError, false, REPEATS},
    {S::ErrorDoorOpen, "DoorOpen", "GAME SUSPENDED: Door was open.", &C::AutoResumeIfDoorClosed, nullptr, false, REPEATS},
    {S::ErrorBallOutTimeout, "BallOutTimeout", "The ball did not come out in time.", &C::AutoResumeIfBallOutTimeout, &B::IsBallOutTimeoutError, false, REPEATS},
    {S::ErrorBallLapsCount, "BallLapsCount", "Ball laps count error.", &C::AutoResumeIfBallLapsCount, &B::IsBallLapsCountError, false, REPEATS},
    {S::ErrorBallInEject, "BallInEject", "The ball is in the eject after the blow.", &C::AutoResumeIfBallInEject, &B::IsBallInEjectAfterBlowError, false, REPEATS},
    {S::ErrorBallInCylinder, "BallInCylinder", "The ball is in the cylinder after the raise.", &C::AutoResumeIfBallInCylinder, &B::IsBallInCylinderAfterRaiseError, false, REPEATS},
    {S::ErrorBallOnWheelAndRim, "BallOnWheelAndCircumference", "A ball is on the wheel and one on the circumference.", &C::AutoResumeIfBallOnWheelAndRim, &B::IsBallOnWheelAndCircumferenceError, false, REPEATS},
    {S::ErrorTwoBalls, "TwoBalls", "Two balls on the wheel.", &C::AutoResumeIfTwoBalls, &B::IsTwoBallsError, false, REPEATS},
    {S::ErrorBallLost, "BallLost", "The ball is lost.", &C::AutoResumeIfBallLost, &B::IsBallLostError, false, REPEATS},
    {S::ErrorWheelSpeed, "WheelSpeed", "Wheel speed error.", &C::AutoResumeIfWheelSpeed, &B::IsWheelSpeedError, false, REPEATS},
    {S::ErrorBeforePowerDown, "BeforePowerDown", "Roulette was in error before power down.", &C::AutoResumeAfterPowerDown, nullptr, false, REPEATS},
};
// clang-format on

}  // namespace

const TErrorRule* FindErrorRule(TGameState state) {
    const auto* rule = std::find_if(std::begin(ERRORS), std::end(ERRORS),
                                    [state](const TErrorRule& entry) { return entry.State == state; });
    return rule == std::end(ERRORS) ? nullptr : rule;
}

TSAStateMyBase* NewErrorState(TRGSAObject* game, TGameState state) {
    const TErrorRule* const rule = FindErrorRule(state);
    if (!rule) return nullptr;
    switch (state) {
        case S::ErrorOpenGame:
        case S::ErrorDatabaseAccess:
        case S::ErrorDatabase:
            return new TSDBError(game, *rule);
        case S::ErrorNoBall:
            return new TSCanNotFindBallToStartNewGame(game, *rule);
        case S::ErrorDoorOpen:
            return new TSErrorDoorOpen(game, *rule);
        case S::ErrorBoardLink:
            return new TSBoardLinkError(game, *rule);
        case S::ErrorBallLapsCount:
            return new TSBallLapsCountError(game, *rule);
        default:
            return new TSErrorState(game, *rule);
    }
}

int TSErrorState::OnEnter() {
    Show(rule.Description);
    return 0;
}

void TSErrorState::Show(const char* description) {
    const int id = static_cast<int>(rule.State);
    SetStateID(id, "%s", description);
    Game().GamePhaseSubId = 0;
    Board().SetMotorSpeed(SLOT_ANY, MOTOR_SPEED_AT_REST);
    Log(brix2::LT_ERROR, "Error %d: %s", id, description);
    dbcon::SaveGameState(Game().GameID, id, -1, description);
    Raise((std::string("RGSAErrorEnter_") + rule.Name).c_str());
    Game().RunScript("OnError.sh", {id, Game().GameID});
}

bool TSErrorState::IsCausePresent() {
    return rule.IsPresent && (Board().*rule.IsPresent)() != rule.GoodValue;
}

bool TSErrorState::MayResumeByItself() {
    return OnExecuteCounter > POLLS_BEFORE_RESUME && Config().*rule.AutoResume && !IsCausePresent() &&
           Game().CountStatesInHistory(GetStateID(), STATES_REMEMBERED) <= rule.RepeatsMax;
}

int TSErrorState::OnExecute() {
    // The board keeps what it has seen until it is told to forget: a cause that lasts is then seen again.
    if (OnExecuteCounter % LOOK_EVERY_POLLS != 1) return 0;
    if (!MayResumeByItself()) return Board().ErrorClear();
    Log(brix2::LT_WARNING, "The cause of error %d is gone, the game goes on.", GetStateID());
    return Continue();
}

int TSErrorState::Continue() {
    TRGSAObject& game = Game();
    Board().ErrorClear();
    if (!game.IsPlaying) return GoTo(S::Init);
    game.StopBetTime();  // the players get the whole time again
    return GoTo(game.GameIsOpen ? S::Phase21b : S::Phase20);
}

int TSCanNotFindBallToStartNewGame::OnEnter() {
    Show(rule.Description);
    Board().WasBallDetectedOnWheel();  // what was seen in the last game says nothing
    return 0;
}

int TSCanNotFindBallToStartNewGame::OnExecute() {
    constexpr uint32_t QUIET_POLLS = 19;
    constexpr int RAISES_MAX = 10;
    constexpr uint32_t BLOW_AFTER_RAISES_AT_POLL = 300;
    int32_t& raises = CustomCounter1;

    if (OnExecuteCounter <= QUIET_POLLS) return 0;
    if (Board().WasBallDetectedOnWheel()) {
        if (raises < RAISES_MAX) {
            ++raises;
            Log(brix2::LT_CRITICAL_INFO, "The ball is found - it is on wheel. Trying to raise drum.");
            return Board().RaiseDrum(SLOT_ANY, 0, 10);
        }
        if (raises == RAISES_MAX) {
            ++raises;
            Log(brix2::LT_CRITICAL_INFO,
                "After several 'raise_drum' commands, can not prepare ball. Seems that the "
                "raise motor is not working.");
        }
    }
    if (Config().BlowIfErroNoBallToStartNewGame &&
        ((OnExecuteCounter == BlowAtPoll() && raises == 0) ||
         (OnExecuteCounter == BLOW_AFTER_RAISES_AT_POLL && raises > 0))) {
        Log(brix2::LT_ERROR, "%d:Trying to blow, maybe the ball is stuck...", GetStateID());
        Board().Blow(SLOT_ANY, 5000, 0);
        tRecoveryBlowAnchor = std::max<uint32_t>(platform::Ticks(), 1);
    }
    return MayGoOn() ? Game().Back() : 0;
}

bool TSCanNotFindBallToStartNewGame::MayGoOn() {
    constexpr uint32_t AFTER_BLOW_MS = 30000;
    return tRecoveryBlowAnchor != 0 && MyUtils::IsTime(tRecoveryBlowAnchor, AFTER_BLOW_MS, false) &&
           Board().IsBallReady() && MayResumeByItself();
}

int TSErrorDoorOpen::OnEnter() {
    Show(rule.Description);
    Game().GamePhaseSubId = Game().OpenDoors();
    return 0;
}

int TSErrorDoorOpen::OnExecute() {
    Game().GamePhaseSubId = Game().OpenDoors();
    return TSErrorState::OnExecute();
}

bool TSErrorDoorOpen::IsCausePresent() {
    return Game().OpenDoors() != 0;
}

int TSBallLapsCountError::OnEnter() {
    Show(Formatted(Game().Texts().TooFewLaps, Board().GetBallOnCircumferenceCounter()).c_str());
    return 0;
}

int TSBoardLinkError::OnEnter() {
    const std::string port = Board().GetPort();
    Show(port.empty()
             ? rule.Description
             : ("No communication with the control board at " + port + ": check CB_PORT and its cable.")
                   .c_str());
    return 0;
}

int TSDBError::OnEnter() {
    const std::string advice = dbcon::SchemaAdvice();
    Show(advice.empty() ? rule.Description : advice.c_str());
    return 0;
}

int TSDBError::OnExecute() {
    if (OnExecuteCounter % REPAIR_EVERY_POLLS != REPAIR_EVERY_POLLS / 2) return 0;
    if (dbcon::RepairConnection() != 0) return 0;
    Log(brix2::LT_WARNING, "The database is back, the game goes on.");
    return Continue();
}

int TSDBError::Continue() {
    if (rule.State == S::ErrorOpenGame) return GoTo(S::Phase20);
    if (rule.State == S::ErrorDatabaseAccess) return GoTo(S::Init);
    // A ball that ran while nobody could bet or save bets decides nothing.
    const brix2::TSAState* interrupted = Game().GetPreviousState();
    if (interrupted && interrupted->GetStateID() == 24) return TSErrorState::Continue();
    return Game().Back();
}
