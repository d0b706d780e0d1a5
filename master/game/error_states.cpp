#include "master/game/error_states.h"

#include <algorithm>
#include <string>
#include <utility>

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
constexpr int REPEATS = 3;
constexpr uint32_t REPAIR_EVERY_POLLS = 10;
constexpr char SENSORS_DISAGREE[] =
    "The sensors of the eject and of the wheel both see the ball: clean the one that is wrong, or take out "
    "the "
    "second ball.";

using B = TVCBDriver;
using C = TConfigData;

// clang-format off
const TErrorRule ERRORS[] = {
    {ERROR_CAN_NOT_OPEN_GAME_DB_STATE, "CanNotOpenGame", "Can not open a game in the database.", nullptr, nullptr, false, REPEATS},
    {ERROR_CAN_NOT_ACCESS_DB_STATE, "CanNotAccessDB", "Can not access the database.", nullptr, nullptr, false, REPEATS},
    {ERROR_UNKNOWN_DB_ERROR_STATE, "DBError", "Database error.", nullptr, nullptr, false, REPEATS},
    {ERROR_CAN_NOT_FIND_BALL_STATE, "NoBall", "Can not prepare ball to start new game.", &C::AutoResumeIfBallFound, nullptr, false, REPEATS},
    {ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE, "WinNumberKnown", "Win number known while bets were open.", &C::AutoResumeIfWinNumberKnown, nullptr, false, REPEATS},
    {ERROR_CAN_NOT_READ_WIN_NUMBER_STATE, "CanNotReadWinNumber", "Can not read win number.", &C::AutoResumeIfCanNotReadWinNumber, nullptr, false, REPEATS},
    {ERROR_SAME_WIN_NUMBER_READ_TOO_MANY_TIMES, "SameWinNumber", "Same win number too many times.", &C::AutoResumeIfSameWinNumber, nullptr, false, REPEATS},
    {ERROR_WIN_NUMBER_CHECK_FAILED, "WinNumberCheck", "Win number check failed.", &C::AutoResumeIfWinNumberCheck, nullptr, false, REPEATS},
    {CB_COMMUNICATION_ERROR_STATE, "CBCommunication", "No communication with the control board.", &C::AutoResumeIfCommunicationOK, &B::IsCommunicationOK, true, 5},
    {ERROR_CB_CONFIG_CRC_ERROR, "CBConfiguration", "The control board's configuration is damaged.", &C::AutoResumeIfConfigurationOK, &B::IsConfigurationCRCError, false, REPEATS},
    {ERROR_BALL_SPEED, "BallSpeed", "Ball speed error.", &C::AutoResumeIfBallSpeed, &B::IsBallSpeedError, false, REPEATS},
    {DOOR_OPEN_STATE, "DoorOpen", "GAME SUSPENDED: Door was open.", &C::AutoResumeIfDoorClosed, nullptr, false, LOST_BALLS_MAX},
    {ERROR_BALL_OUT_TIMEOUT, "BallOutTimeout", "The ball did not come out in time.", &C::AutoResumeIfBallOutTimeout, &B::IsBallOutTimeoutError, false, REPEATS},
    {ERROR_BALL_LAPS_COUNT, "BallLapsCount", "Ball laps count error.", &C::AutoResumeIfBallLapsCount, &B::IsBallLapsCountError, false, REPEATS},
    {ERROR_BALL_IN_EJECT_AFTER_BLOW, "BallInEject", "The ball stays in the eject. Check the blower, then press 'Continue'.", &C::AutoResumeIfBallInEject, &B::IsBallReady, false, REPEATS},
    {ERROR_BALL_IN_CYLINDER_AFTER_RAISE, "BallInCylinder", "The ball is in the cylinder after the raise.", &C::AutoResumeIfBallInCylinder, &B::IsBallInCylinderAfterRaiseError, false, REPEATS},
    {ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE, "BallOnWheelAndCircumference", "A ball is on the wheel and one on the circumference.", &C::AutoResumeIfBallOnWheelAndRim, &B::IsBallOnWheelAndCircumferenceError, false, REPEATS},
    {ERROR_TWO_BALLS_ON_WHEEL, "TwoBalls", "Two balls on the wheel.", &C::AutoResumeIfTwoBalls, &B::IsTwoBallsError, false, REPEATS},
    {ERROR_BALL_LOST_ERROR, "BallLost", "The ball is lost.", &C::AutoResumeIfBallLost, &B::IsBallLostError, false, REPEATS},
    {ERROR_WHEEL_SPEED, "WheelSpeed", "Wheel speed error.", &C::AutoResumeIfWheelSpeed, &B::IsWheelSpeedError, false, REPEATS},
    {ERROR_ROULETTE_WAS_IN_ERROR_BEFORE_POWER_DOWN, "BeforePowerDown", "Roulette was in error before power down.", &C::AutoResumeAfterPowerDown, nullptr, false, REPEATS},
};
// clang-format on

}  // namespace

const TErrorRule* FindErrorRule(TGamePhase state) {
    const auto* rule = std::find_if(std::begin(ERRORS), std::end(ERRORS),
                                    [state](const TErrorRule& entry) { return entry.State == state; });
    return rule == std::end(ERRORS) ? nullptr : rule;
}

TSAStateMyBase* NewErrorState(TRGSAObject* game, TGamePhase state) {
    const TErrorRule* const rule = FindErrorRule(state);
    if (!rule) return nullptr;
    switch (state) {
        case ERROR_CAN_NOT_OPEN_GAME_DB_STATE:
        case ERROR_CAN_NOT_ACCESS_DB_STATE:
        case ERROR_UNKNOWN_DB_ERROR_STATE:
            return new TSDBError(game, *rule);
        case ERROR_CAN_NOT_FIND_BALL_STATE:
            return new TSCanNotFindBallToStartNewGame(game, *rule);
        case ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE:
            return new TSNumberKnownError(game, *rule);
        case DOOR_OPEN_STATE:
            return new TSErrorDoorOpen(game, *rule);
        case CB_COMMUNICATION_ERROR_STATE:
            return new TSBoardLinkError(game, *rule);
        case ERROR_BALL_LAPS_COUNT:
            return new TSBallLapsCountError(game, *rule);
        case ERROR_TWO_BALLS_ON_WHEEL:
            return new TSTwoBallsError(game, *rule);
        default:
            return new TSErrorState(game, *rule);
    }
}

int TSErrorState::OnEnter() {
    Show(rule.Description);
    return 0;
}

void TSErrorState::Show(const char* description) {
    SetStateID(rule.State, "%s", description);
    Game().GamePhaseSubId = 0;
    if (OnEnterCounter == 1) Game().CountError(rule.State);  // a mains failure leads back to the same one
    Board().SetMotorSpeed(SLOT_ANY, MOTOR_SPEED_AT_REST);
    Log(brix2::LT_ERROR, "Error %d: %s", rule.State, description);
    dbcon::SaveGameState(Game().GameID, rule.State, -1, description);
    Raise((std::string("RGSAErrorEnter_") + rule.Name).c_str());
    Game().RunScript("OnError.sh", {rule.State, Game().GameID});
}

bool TSErrorState::IsCausePresent() {
    return rule.IsPresent && (Board().*rule.IsPresent)() != rule.GoodValue;
}

bool TSErrorState::IsTooOften() const {
    return Game().ErrorsInGames(rule.State, GamesRemembered()) > rule.RepeatsMax;
}

bool TSErrorState::MayResumeByItself() {
    return OnExecuteCounter > POLLS_BEFORE_RESUME && Config().*rule.AutoResume && !IsCausePresent() &&
           !IsTooOften();
}

int TSErrorState::OnExecute() {
    // The board keeps what it has seen until it is told to forget: a cause that lasts is then seen again.
    if (OnExecuteCounter % LOOK_EVERY_POLLS != 1) return 0;
    if (!MayResumeByItself()) {
        if (OnExecuteCounter > POLLS_BEFORE_RESUME && !IsCausePresent()) CallAttendant();
        return Board().ErrorClear();
    }
    // A door is open: its own error tells which. Before the first game the start itself sees to that.
    if (Game().IsPlaying && Game().RouteCriticalDeviceError()) return 0;
    Log(brix2::LT_WARNING, "The cause of error %d is gone, the game goes on.", GetStateID());
    return Continue();
}

void TSErrorState::CallAttendant() {
    if (std::exchange(isAttendantCalled, true)) return;
    const int times = Game().ErrorsInGames(rule.State, GamesRemembered());
    const std::string often = times > rule.RepeatsMax
                                  ? Formatted(" This came %d times in %d games.", times, GamesRemembered())
                                  : "";
    const std::string text = GetDescription() + often + " Press 'Continue' from Attendant menu.";
    Log(brix2::LT_ERROR, "Error %d: %s", rule.State, text.c_str());
    dbcon::SaveGameState(Game().GameID, rule.State, -1, text);
}

int TSErrorState::Continue() {
    TRGSAObject& game = Game();
    Board().ErrorClear();
    if (!game.IsPlaying) return GoTo(GAME_INIT_STATE);
    game.StopBetTime();  // the players get the whole time again
    return GoTo(game.GameIsOpen ? PREPARING_BALL_STATE : STARTING_GAME_STATE);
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
    const bool isHandAtBall = Game().OpenDoors() != 0;
    if (!isHandAtBall && Board().WasBallDetectedOnWheel()) {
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
        if (!isHandAtBall) {  // whoever has opened a door sees to the ball
            Log(brix2::LT_ERROR, "%d:Trying to blow, maybe the ball is stuck...", GetStateID());
            Board().Blow(SLOT_ANY, 5000, 0);
        }
        tRecoveryBlowAnchor = std::max<uint32_t>(platform::Ticks(), 1);
    }
    if (MayGoOn()) return Game().RouteCriticalDeviceError() ? 0 : Game().Back();
    if (OnExecuteCounter > POLLS_BEFORE_RESUME && !MayResumeByItself()) CallAttendant();
    return 0;
}

bool TSCanNotFindBallToStartNewGame::MayGoOn() {
    constexpr uint32_t AFTER_BLOW_MS = 30000;
    return tRecoveryBlowAnchor != 0 && MyUtils::IsTime(tRecoveryBlowAnchor, AFTER_BLOW_MS, false) &&
           Board().IsBallReady() && MayResumeByItself();
}

int TSNumberKnownError::OnEnter() {
    const bool isSensorStuck = Game().Spin.IsBlown && Game().HasFallenTooSoon();
    Show(isSensorStuck ? SENSORS_DISAGREE : rule.Description);
    return 0;
}

int TSErrorDoorOpen::OnEnter() {
    const int open = Game().OpenDoors();
    const TSpin& spin = Game().Spin;
    // Before the blow the board's record still tells of the last ball.
    const char* const objection = Objection(spin, spin.IsBlown ? Board().GetSpinRecord() : TSpinRecord());
    const bool wasBallLost = spin.IsBlown && (objection || spin.IsGivenUp);
    if (open & COVER_GUARD) {
        Show("GAME SUSPENDED: the card reader sees no card in the cover.");
    } else if (open == 0 && (wasBallLost || spin.CardWasMissing)) {
        const std::string cause = objection ? objection : "a ball that had fallen could not decide";
        Show(("GAME SUSPENDED: " + cause + ".").c_str());
    } else {
        Show(rule.Description);
    }
    Game().GamePhaseSubId = open;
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

int TSTwoBallsError::OnEnter() {
    const bool isSensorStuck = Game().IsBallInTwoPlaces() && !Board().IsTwoBallsError();
    // Whatever it has told of early balls is as wrong.
    if (isSensorStuck) Game().ForgetEarlyBalls();
    Show(isSensorStuck ? SENSORS_DISAGREE : rule.Description);
    return 0;
}

bool TSTwoBallsError::IsCausePresent() {
    return TSErrorState::IsCausePresent() || Game().IsBallInTwoPlaces();
}

int TSBoardLinkError::OnEnter() {
    const std::string port = Board().GetPort();
    Show(port.empty()
             ? rule.Description
             : ("No communication with the control board at " + port + ": check CB_PORT and its cable.")
                   .c_str());
    return 0;
}

bool TSBoardLinkError::IsCausePresent() {
    return TSErrorState::IsCausePresent() || Board().GetSpinRecord().IsOutOfReach;
}

int TSBoardLinkError::Continue() {
    if (!Game().IsPlaying || !Game().IsBallDeciding()) return TSErrorState::Continue();
    Board().ErrorClear();
    return GoTo(READING_WIN_NUMBER_STATE);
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
    if (rule.State == ERROR_CAN_NOT_OPEN_GAME_DB_STATE) return GoTo(STARTING_GAME_STATE);
    if (rule.State == ERROR_CAN_NOT_ACCESS_DB_STATE) return GoTo(GAME_INIT_STATE);
    // A ball that ran while nobody could bet or save bets decides nothing.
    const brix2::TSAState* interrupted = Game().GetPreviousState();
    if ((interrupted && interrupted->GetStateID() == BALL_OUT_STATE) || Game().Spin.Stakes == TSpin::LOST)
        return TSErrorState::Continue();
    return Game().Back();
}
