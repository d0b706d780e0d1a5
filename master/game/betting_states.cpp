#include "master/game/betting_states.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "framework/log_manager.h"
#include "link/wheel_order.h"
#include "master/drivers/motor_speed.h"
#include "master/game/rgsa_object.h"
#include "master/random_draw.h"
#include "platform/clock.h"

namespace {

constexpr uint32_t BALL_SETTLES_MS = 3000;
// Stations must get to see the phase, however long the game has waited before it.
constexpr int LAST_BETS_AT_LEAST_MS = 400;

// A ball that is found and lost again and again would keep the bets open for ever.
int SearchAgain(TRGSAObject& game) {
    constexpr int SEARCHES_MAX = 3;
    constexpr uint32_t IN_A_ROW_MS = 60000;
    const uint32_t before = std::exchange(game.SearchedAt, platform::Ticks());
    if (game.SearchedAt - before > IN_A_ROW_MS) game.SearchesInARow = 0;
    if (++game.SearchesInARow <= SEARCHES_MAX) return game.GoTo(PREPARING_BALL_STATE);
    game.SearchesInARow = 0;
    return game.GoTo(game.IsBallInTwoPlaces() ? ERROR_TWO_BALLS_ON_WHEEL : ERROR_CAN_NOT_FIND_BALL_STATE);
}

// The database compares local times: bets that are saved while its clock jumps forward come too late for it.
bool IsClockPutForwardSoon() {
    constexpr time_t UNTIL_BETS_ARE_SAVED_S = 60;
    const time_t now = std::time(nullptr), then = now + UNTIL_BETS_ARE_SAVED_S;
    tm local{}, later{};
    localtime_r(&now, &local);
    localtime_r(&then, &later);
    return later.tm_gmtoff > local.tm_gmtoff;
}

// The board counts slots from the zero mark.
int SlotOf(int number, TVCBDriver& board) {
    for (int slot = 0; slot < NumbersOnWheel(true); ++slot) {
        if (board.GetWinNumber(SLOT_ANY, slot) == number) return slot;
    }
    return SLOT_ANY;
}

}  // namespace

int TSPhase22::OnEnter() {
    Game().StartBetTime();
    if (!Begin(BETS_OPEN_STATE, "Bets are open")) return 0;
    Board().SetMotorSpeed(SLOT_ANY, Config().BetsOpenMotorSpeed1);
    MotorDisabled = false;
    return Raise("RGSAPhase22Enter");
}

void TSPhase22::RestMotorWhileThereIsTime() {
    const bool rests = Game().BetTimeLeftMs() > Config().DisableMotorWhileTimeGreterThan;
    if (rests == MotorDisabled) return;
    Board().SetMotorSpeed(SLOT_ANY, rests ? MOTOR_SPEED_AT_REST : Config().BetsOpenMotorSpeed1);
    MotorDisabled = rests;
}

bool TSPhase22::HasBallTrouble() {
    if (!HasLasted(BALL_SETTLES_MS)) return false;
    if (Board().IsTwoBallsError()) {
        GoTo(ERROR_TWO_BALLS_ON_WHEEL);
    } else if (Board().IsBallInCylinderAfterRaiseError()) {
        GoTo(ERROR_BALL_IN_CYLINDER_AFTER_RAISE);
    } else if (Game().isEjectSensorWorking && !Board().IsBallReady()) {
        SearchAgain(Game());
    } else {
        return false;
    }
    return true;
}

int TSPhase22::OnExecute() {
    RestMotorWhileThereIsTime();
    if (Game().RouteCriticalDeviceError() || HasBallTrouble()) return 0;
    if (Game().BetTimeLeftMs() > Game().BallOutTimeMs() + Config().WarnBeforeGameTimeElapsesMs) return 0;
    if (!IsClockPutForwardSoon()) return GoTo(BETS_ARE_CLOSING_STATE);
    Game().HoldBetTime();
    return 0;
}

int TSPhase23::OnEnter() {
    if (!Begin(BETS_ARE_CLOSING_STATE, "Bets are closing.")) return 0;
    Raise("RGSAPhase23Enter");
    Board().SetMotorSpeed(SLOT_ANY, Config().BetsClosingMotorSpeed);
    ForgetBallOnWheel();
    return 0;
}

void TSPhase23::ForgetBallOnWheel() {
    Board().WasBallDetectedOnWheel();
    if (Board().IsWinBeforeHurryError()) {
        Board().ErrorClear();
        Log(brix2::LT_WARNING, "The board reported a number before the ball was blown, clearing its error.");
    }
}

bool TSPhase23::HasBallTrouble() {
    const bool ballHasSettled = HasLasted(BALL_SETTLES_MS);
    if (ballHasSettled && Config().StopGameIfWinNumberKnownWhileBO && Board().IsWinBeforeHurryError()) {
        GoTo(ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE);
    } else if ((ballHasSettled && Game().isEjectSensorWorking && !Board().IsBallReady()) ||
               Board().WasBallDetectedOnWheel()) {
        SearchAgain(Game());
    } else {
        return false;
    }
    return true;
}

int TSPhase23::OnExecute() {
    if (Game().RouteCriticalDeviceError() || HasBallTrouble()) return 0;
    if (Game().BetTimeLeftMs() <= Game().BallOutTimeMs()) return GoTo(BALL_OUT_STATE);
    return 0;
}

void TSPhase24::Blow(int highestNumber) {
    DropReadings();
    // A throw that was given up may have failed only now.
    if (Board().GetErrorCode() != 0) Board().ErrorClear();
    const int blowTime = ChooseBlowTime(Config(), DrawBelow);
    const int from = Game().LastWinNumber;
    if (Config().BlowAtLastWinNumber && from >= 0 && from <= highestNumber) {
        Board().Blow(SlotOf(from, Board()), blowTime, 0);
        Log(brix2::LT_INFO, Game().Texts().BlowingFrom, from, blowTime);
    } else {
        Board().Blow(SLOT_ANY, blowTime, 0);
        Log(brix2::LT_INFO, Game().Texts().BlowTimeIs, blowTime);
    }
}

int TSPhase24::OnEnter() {
    // The ball waits for the database, so that nothing has to once it is out.
    const int closeInMs = std::max(Game().BetTimeLeftMs(), LAST_BETS_AT_LEAST_MS);
    if (!Begin(BALL_OUT_STATE, "Hurry up, accepting last bets.", closeInMs)) return 0;
    Game().SearchesInARow = 0;  // none of them has kept the bets open
    if (OnEnterCounter == 1 || Board().IsBallReady()) {
        Game().BeginSpin(closeInMs);
        Blow(OnEnterCounter == 1 ? 37 : 36);
    }
    Raise("RGSAPhase24Enter");
    Board().SetMotorSpeed(SLOT_ANY, Config().BlowOutMotorSpeed1);
    SecondMotorSpeedSet = false;
    return 0;
}

int TSPhase24::OnExecute() {
    if (Board().IsBallOutTimeoutError()) return GoTo(ERROR_BALL_OUT_TIMEOUT);
    if (Board().IsBallLapsCountError()) return GoTo(ERROR_BALL_LAPS_COUNT);
    if (Board().IsBallSpeedError()) return GoTo(ERROR_BALL_SPEED);
    if (Config().StopGameIfWinNumberKnownWhileBO && Board().IsWinBeforeHurryError()) {
        return GoTo(ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE);
    }
    if (Game().RouteCriticalDeviceError()) return 0;

    if (!Game().Exported.Get().ShownClosedAt) FollowBall();
    const std::optional<uint32_t> closedAt = Game().Exported.Get().ShownClosedAt;
    return closedAt ? Leave(*closedAt) : 0;
}

void TSPhase24::FollowBall() {
    if (Board().WasBallDetectedOnWheel()) {
        Log(brix2::LT_WARNING, "Ball was detected on wheel while bets were open-closing bets immediately...");
        return Game().CloseBetsNow();
    }
    if (!SecondMotorSpeedSet && Board().IsBallRotating()) {
        Log(brix2::LT_MESSAGE, "The ball is out.");
        Board().SetMotorSpeed(SLOT_ANY, Config().BlowOutMotorSpeed2);
        SecondMotorSpeedSet = true;
    }
    // Whatever time is left: a ball that falls on open bets has to be played again.
    if (Board().IsHurryUp()) Game().CloseBetsNow();
}

// A master that starts anew trusts the ball of a stored phase 30. So that waits for the board's word that the
// ball was still on its way when bets closed.
int TSPhase24::Leave(uint32_t closedAt) {
    const TVerdict verdict = Game().JudgeSpin();
    if (verdict == TVerdict::Seen) return GoTo(ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE);
    if (IsAtOrAfter(Board().GetSpinRecord().UnfallenAt, closedAt)) return GoTo(WAITING_WIN_NUMBER_STATE);
    // One that touches the wheel and jumps out is never heard of again.
    const uint32_t lostAt = closedAt + Config().WinNumberReadTimeoutMs;
    return IsAtOrAfter(platform::Ticks(), lostAt) ? GoTo(ERROR_BALL_LOST_ERROR) : 0;
}
