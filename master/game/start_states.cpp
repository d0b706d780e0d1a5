#include "master/game/start_states.h"

#include <algorithm>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/wheel_order.h"
#include "master/game/deciding_ball.h"
#include "master/game/rgsa_object.h"
#include "master/random_draw.h"
#include "master/roulette_name.h"
#include "platform/clock.h"

using brix2::pApp;

namespace {

constexpr unsigned SMS_INFO = 0x10002;  // log type
constexpr uint32_t WAIT_FOR_BOARD_MS = 15000;
constexpr uint32_t NUMBER_CHECK_MS = 20000;
constexpr uint32_t READING_MEANS_LOST_MS = 30000;
constexpr uint32_t SEARCH_MS = 75000;
constexpr uint32_t RAISE_MS = 12000;

}  // namespace

TGamePhase ResumePoint(const dbcon::TLastGame& last) {
    if (last.GameID <= 0 || last.Phase > CLOSING_GAME_STATE) return STARTING_GAME_STATE;
    if (last.Phase == CLOSING_GAME_STATE && last.WinNumber >= 0) return CLOSING_GAME_STATE;
    if (last.State == DOOR_OPEN_STATE) return DOOR_OPEN_STATE;
    if (last.State > ERROR_UNKNOWN_DB_ERROR_STATE && IsErrorPhase(last.State))
        return ERROR_ROULETTE_WAS_IN_ERROR_BEFORE_POWER_DOWN;
    return last.Phase >= WAITING_WIN_NUMBER_STATE ? WAITING_WIN_NUMBER_STATE : PREPARING_BALL_STATE;
}

int TSInitRG::OnCreate() {
    SetStateID(GAME_INIT_STATE, "Starting");
    TRGSAObject& game = Game();
    hasBallOfClosedBets = game.IsBallDeciding() && game.Exported.Get().ShownClosedAt;
    game.RunScript("OnState10Start.sh", {game.GameID, game.WinNumber});
    // Before anything can fail: an error of the start is no state of the game that is stored.
    game.IsPlaying = game.GameIsOpen = false;
    game.GameID = game.GamePhaseSubId = 0;
    game.WinNumber = game.tmpWinNumber = game.WinNumberExported = game.WinNumberInLastGame = NO_NUMBER;
    game.StopBetTime();
    Raise("RGSAInitCreate");
    pApp->WriteLog(SMS_INFO, Game().GameID, "%s is starting.",
                   pApp->GetParam("RouletteName")->AsString().c_str());
    Log(brix2::LT_INFO, "Phase 10: Starting");
    if (Game().ReadConfigData(true) != 0) {
        Log(brix2::LT_ERROR, "Can not read configuration from database!");
        return GoTo(ERROR_CAN_NOT_ACCESS_DB_STATE);
    }

    const dbcon::TReading reading;
    // With the numbers of another wheel the stations would pay wrong: here no default may stand in.
    int32_t isDoubleZero = 1, offset = 0, waitSeconds = 0;
    dbcon::StartTransaction();
    dbcon::ReadOrAddParamForClient(pApp->GetParam("RouletteIP")->AsString(), "IS_DOUBLE_ZERO", &isDoubleZero,
                                   nullptr, 1, "1", "Is Double Zero", "1-wheel with 0 and 00, 0-single zero",
                                   14);
    dbcon::ReadOrAddParam("ZERO_NUMBER_OFFSET", &offset, nullptr, 0, "0", "Zero Number Offset",
                          "Added to the slot that the board reads; the sum counts along the wheel from 0 "
                          "(from 00 on a wheel with both)",
                          14);
    if (dbcon::CommitTransaction() < 0) return GoTo(ERROR_CAN_NOT_ACCESS_DB_STATE);
    Log(brix2::LT_INFO, "Win number offset: %d", offset);
    Game().IsDoubleZero = isDoubleZero != 0;
    Board().SetWheel(Game().IsDoubleZero, offset);
    ReadBetsOpenMode();

    Board().WasBallDetectedOnWheel();
    Board().SetMotorSpeed(SLOT_ANY, Config().InitMotorSpeed);
    Board().ErrorClear();
    // The master may have ended while it had the stations switched off.
    Board().SetUniversalRelay();

    game.LuckyNumber = static_cast<int16_t>(DrawBelow(NumbersOnWheel(game.IsDoubleZero)));
    ReadLastNumber();

    const int found = dbcon::GetLastGame(lastGame);
    if (found < 0 && found != dbcon::NO_GAME) return GoTo(ERROR_CAN_NOT_ACCESS_DB_STATE);

    dbcon::ReadOrAddParam("WAIT_FOR_IN_INITSA_STATE", &waitSeconds, nullptr, 3, "3",
                          "Wait For In InitSA State",
                          "How long the roulette gets ready after its start, in seconds", 14);
    if (reading.HasFailed()) return GoTo(ERROR_CAN_NOT_ACCESS_DB_STATE);
    waitMs = static_cast<uint32_t>(std::clamp(waitSeconds, 0, 600)) * 1000;
    isReady = true;
    return 0;
}

void TSInitRG::ReadBetsOpenMode() {
    int32_t mode = 2;
    dbcon::ReadOrAddParam("BETS_OPEN_MODE", &mode, nullptr, 2, "2", "Bets Open Mode",
                          BETS_OPEN_MODE_DESCRIPTION, 14);
    Game().ConfigData.BetsOpenMode = mode;
}

void TSInitRG::ReadLastNumber() {
    uint8_t last = 255;
    dbcon::GetWinNumberHistory(&last, 1);
    Game().LastWinNumber = last == 255 ? NO_NUMBER : last;
}

int TSInitRG::OnExecute() {
    if (!isReady || !HasLasted(waitMs)) return 0;
    if (!Board().IsCommunicationOK() && !HasLasted(waitMs + WAIT_FOR_BOARD_MS)) return 0;
    if (Game().RouteCriticalDeviceError()) return AllowRepairs();

    Game().IsPlaying = true;
    TGamePhase next = ResumePoint(lastGame);
    // After a reset the master still knows what it has seen of this game's ball. The database may not.
    const bool isBallKnown = Game().Spin.GameID == lastGame.GameID;
    const bool wouldForgetBall =
        next == PREPARING_BALL_STATE || next == ERROR_ROULETTE_WAS_IN_ERROR_BEFORE_POWER_DOWN;
    if (isBallKnown && hasBallOfClosedBets && wouldForgetBall) next = WAITING_WIN_NUMBER_STATE;
    if (!isBallKnown) {
        next = TakeUpBall(next);
        Game().Exported.Update([=](auto& values) { values.IsBallOut = next == WAITING_WIN_NUMBER_STATE; });
    }
    if (next != STARTING_GAME_STATE) {
        Game().GameID = lastGame.GameID;
        Game().GameIsOpen = true;
        Game().BetsWereOpen = lastGame.Phase >= PREPARING_BALL_STATE;
        Game().Spin.IsCounted |= next == DOOR_OPEN_STATE && lastGame.State == DOOR_OPEN_STATE;
        if (next == CLOSING_GAME_STATE) Game().WinNumber = static_cast<int16_t>(lastGame.WinNumber);
        Log(brix2::LT_CRITICAL_INFO, "Game %d was interrupted in phase %d and goes on.", lastGame.GameID,
            lastGame.Phase);
    }
    return GoTo(next);
}

// Whoever mends the wheel has to move it: a ball that lies there then decides nothing.
int TSInitRG::AllowRepairs() {
    const bool isHeard = Board().IsCommunicationOK() && !Board().GetSpinRecord().IsOutOfReach;
    const bool isFree = isHeard && !Game().Spin.IsBlown &&
                        (!ReadDecidingBall(lastGame.GameID) || NoteTouchedBall(lastGame.GameID));
    if (isFree) Game().UnreadBall.reset();
    if (isFree) Game().Exported.Update([](auto& values) { values.IsBallOut = false; });
    return 0;
}

// What the master before this one has noted of its ball. Without a note nobody knows what happened to it.
TGamePhase TSInitRG::TakeUpBall(TGamePhase next) {
    if (next != WAITING_WIN_NUMBER_STATE && next != ERROR_ROULETTE_WAS_IN_ERROR_BEFORE_POWER_DOWN)
        return next;
    auto ball = ReadDecidingBall(lastGame.GameID);
    const bool isUnread = std::exchange(Game().UnreadBall, std::nullopt) == lastGame.GameID;
    if (ball && ball->Number == TOUCHED_BALL && isUnread) ball->Number = NO_NUMBER;
    if (!ball) return next == WAITING_WIN_NUMBER_STATE ? PREPARING_BALL_STATE : next;
    TSpin& spin = Game().Spin;
    spin = {};  // until now the card reader in the cover was only getting ready
    spin.GameID = lastGame.GameID;
    spin.IsBlown = true;
    // It had left the eject, and the wheel doesn't bring it back by itself.
    const bool isInEject = Board().IsBallReady() && !Board().IsBallOnWheel();
    if (isInEject) Log(brix2::LT_ERROR, "The ball that decides this game lies in the eject.");
    spin.IsCounted = ball->Number == COUNTED_BALL;
    spin.TakenUp = spin.Noted = isInEject || spin.IsCounted ? TOUCHED_BALL : ball->Number;
    if (spin.TakenUp == TOUCHED_BALL) return DOOR_OPEN_STATE;
    spin.Stakes = TSpin::STORED;
    if (isUnread) NoteDecidingBall(*ball);
    Game().KeepNoteTrue();
    return WAITING_WIN_NUMBER_STATE;
}

int TSInitRG::OnExit() {
    Game().SAInitialized = isReady;
    return 0;
}

int TSPhase20::OnCreate() {
    TRGSAObject& game = Game();
    game.SAInitialized = true;
    int32_t gameId = 0;
    const int result = dbcon::OpenGame(&gameId);
    if (result != 0) {
        Log(brix2::LT_ERROR, "Can not open a new game in the database (%d).", result);
        return GoTo(ERROR_CAN_NOT_OPEN_GAME_DB_STATE);
    }
    isOpened = true;
    game.GameID = gameId;
    game.GameIsOpen = true;
    game.BetsWereOpen = false;
    game.WinNumber = game.tmpWinNumber = game.WinNumberExported = NO_NUMBER;
    game.LuckyNumber = static_cast<int16_t>(DrawBelow(NumbersOnWheel(game.IsDoubleZero)));
    game.StopBetTime();
    game.ForgetSpin();
    Raise("RGSAPhase20Create");
    StoreRouletteName(pApp->GetParam("RouletteName")->AsString());
    return 0;
}

int TSPhase20::OnEnter() {
    if (!isOpened) return 0;
    Begin(STARTING_GAME_STATE, "New game");
    return Raise("RGSAPhase20Enter");
}

int TSPhase20::OnExecute() {
    if (!isOpened) return 0;
    Game().ReadConfigData(false);
    if (Game().RouteCriticalDeviceError()) return 0;
    return GoTo(CHECKING_LAST_NUMBER_STATE);
}

int TSPhase21a::OnCreate() {
    return Raise(Action::RGSAPhase21aCreate);
}

int TSPhase21a::OnEnter() {
    Raise("RGSAPhase21aEnter");
    const bool betsOpen = Config().BetsOpenMode != 0;
    if (betsOpen) Game().StartBetTime();
    if (!Begin(betsOpen ? PREPARING_BALL_STATE : STARTING_GAME_STATE, "Checking the last number")) return 0;
    Board().SetMotorSpeed(SLOT_ANY, Config().SearchForBallMotorSpeed);
    DropOldReadings();
    return 0;
}

void TSPhase21a::DropOldReadings() {
    const int dropped = DropReadings();
    if (dropped > 0) {
        Log(brix2::LT_MESSAGE,
            "Dropped %d previous winnumber reads so win number check will be more accurate.", dropped);
    }
}

int TSPhase21a::OnExecute() {
    if (Game().RouteCriticalDeviceError()) return 0;
    const int expected = Game().WinNumberInLastGame;
    if (Config().BetsOpenMode == 1 || expected == NO_NUMBER || Board().IsBallReady() ||
        HasLasted(NUMBER_CHECK_MS)) {
        return GoTo(PREPARING_BALL_STATE);
    }
    while (Board().IsNewWinNumberReady()) {
        const int number = Board().GetWinNumber(SLOT_ANY, SLOT_ANY);
        if (number == expected) return GoTo(PREPARING_BALL_STATE);
        if (readings.Add(number) != NO_NUMBER) {
            Log(brix2::LT_ERROR, "The last game had the number %d, but the ball lies in %d.", expected,
                number);
            return GoTo(ERROR_WIN_NUMBER_CHECK_FAILED);
        }
    }
    return 0;
}

int TSPhase21b::OnCreate() {
    Board().WasBallDetectedInEject();
    const bool isHandAtBall = Game().OpenDoors() != 0;  // the game stops for it in a moment
    if (!isHandAtBall && !Board().IsBallReady() && !IsDrumPending()) Board().RaiseDrum(SLOT_ANY, 0, 10);
    return Raise("RGSAPhase21bCreate");
}

int TSPhase21b::OnEnter() {
    // Once bets were open they stay open while the ball is fetched again.
    const bool betsOpen = Config().BetsOpenMode != 0 || Game().BetsWereOpen;
    if (betsOpen) Game().StartBetTime();
    Game().WinNumber = Game().tmpWinNumber = NO_NUMBER;
    Game().ForgetSpin();
    if (!Begin(betsOpen ? PREPARING_BALL_STATE : STARTING_GAME_STATE, "Searching for the ball")) return 0;
    Board().SetMotorSpeed(SLOT_ANY, Config().SearchForBallMotorSpeed);
    return Raise(Action::RGSAPhase21bEnter);
}

bool TSPhase21b::HasSearchFailed() {
    if (IsDrumPending() && !HasLasted(SEARCH_MS)) return false;
    if (Board().IsBallWatchdogTimeoutError() || Board().IsBallInCylinderAfterRaiseError()) return true;
    // Another raise would only disturb the one that still brings the ball.
    if (SerchForBallRetries > 0 && !MyUtils::IsTime(raisedAt, RAISE_MS, false)) return false;
    return (HasLasted(READING_MEANS_LOST_MS) && Board().IsNewWinNumberReady()) || HasLasted(SEARCH_MS);
}

int TSPhase21b::OnExecute() {
    if (Board().IsBallReady() || Board().WasBallDetectedInEject()) {
        SetStateID(PREPARING_BALL_STATE, "%s", Game().Texts().BallIsFound);
        Game().isEjectSensorWorking = Board().IsBallReady();
        Board().WasBallDetectedOnWheel();
        // What went wrong with the last throw must not void the next.
        if (Board().GetErrorCode() != 0) Board().ErrorClear();
        GoTo(BETS_OPEN_STATE);
        WaitForPendingDrum();
        Game().RouteCriticalDeviceError();
        return 0;
    }
    if (HasSearchFailed()) {
        if (SerchForBallRetries > Config().SearchForBallRetries) {
            GoTo(ERROR_CAN_NOT_FIND_BALL_STATE);
            WaitForPendingDrum();
            return 0;
        }
        Log(brix2::LT_WARNING, "No Ball! Will change motor speed and retry.");
        Board().RaiseDrum(SLOT_ANY, 0, 10);
        Board().ErrorClear();
        ++SerchForBallRetries;
        raisedAt = platform::Ticks();
        DropReadings();
        return 0;
    }
    Game().RouteCriticalDeviceError();
    return 0;
}

void TSPhase21b::WaitForPendingDrum() {
    if (IsDrumPending()) Game().SetNext(new TStateWaitForRaise(&Game(), RAISE_MS));
}

TStateWaitForRaise::TStateWaitForRaise(TRGSAObject* game, uint32_t maxMs)
    : TSAStateMyBase(game), maxMs(maxMs) {
    SetStateID(HELPER_STATE, "Waiting for the drum");
}

int TStateWaitForRaise::OnEnter() {
    Log(brix2::LT_MESSAGE, "Command raise_drum is pending on CB... Waiting for raise_commad to complete.");
    return 0;
}

int TStateWaitForRaise::OnExecute() {
    constexpr uint32_t AT_REST_MS = 1000;
    if (raisedAt == 0 && !Board().IsDrumCommandPending()) raisedAt = std::max<uint32_t>(platform::Ticks(), 1);
    if ((raisedAt != 0 && MyUtils::IsTime(raisedAt, AT_REST_MS, false)) || HasLasted(maxMs))
        return Game().Back();
    return 0;
}
