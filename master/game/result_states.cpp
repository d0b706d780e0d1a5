#include "master/game/result_states.h"

#include <algorithm>
#include <utility>

#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "link/wheel_order.h"
#include "master/dbcon.h"
#include "master/game/rgsa_object.h"
#include "master/random_draw.h"
#include "platform/clock.h"

namespace {

constexpr uint32_t BALL_LEAVES_MS = 3000;
constexpr uint32_t BLOWN_BALL_FALLS_MS = 10000;
constexpr uint32_t READING_MS = 20000;  // at one speed: several turns of a slow wheel
constexpr uint32_t COUNT_CLIENTS_EVERY_MS = 1000;
constexpr int READING_SPEEDS = 3;
constexpr int HISTORY = 20;

}  // namespace

int TSPhase30::OnEnter() {
    Game().StopBetTime();
    std::optional<int32_t> closeInMs;
    if (const auto due = Game().Exported.Get().BetsCloseAt)
        closeInMs = static_cast<int32_t>(*due - platform::Ticks());
    if (!Begin(WAITING_WIN_NUMBER_STATE, "Bets are closed, waiting for the number", closeInMs)) return 0;
    // Bets may have closed early, which the database knows only now.
    const uint32_t endsAt = platform::Ticks() + std::max(0, closeInMs.value_or(0) + Config().BetSavingMs);
    if (IsAtOrAfter(Game().Spin.SavingEndsAt, endsAt)) Game().Spin.SavingEndsAt = endsAt;
    Board().SetMotorSpeed(SLOT_ANY, Config().BetsClosedMotorSpeed1);
    return Raise("RGSAPhase30Enter");
}

int TSPhase30::OnExecute() {
    const struct {
        bool (TVCBDriver::*Happened)();
        TGamePhase Error;
    } spinErrors[] = {
        {&TVCBDriver::IsBallLapsCountError, ERROR_BALL_LAPS_COUNT},
        {&TVCBDriver::IsBallSpeedError, ERROR_BALL_SPEED},
        {&TVCBDriver::IsTwoBallsError, ERROR_TWO_BALLS_ON_WHEEL},
        {&TVCBDriver::IsBallOnWheelAndCircumferenceError, ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE},
        {&TVCBDriver::IsWheelSpeedError, ERROR_WHEEL_SPEED},
        {&TVCBDriver::IsBallLostError, ERROR_BALL_LOST_ERROR},
    };
    if (Game().RouteCriticalDeviceError()) return 0;
    for (const auto& error : spinErrors) {
        if ((Board().*error.Happened)()) return GoTo(error.Error);
    }
    if (Game().JudgeSpin() == TVerdict::Seen) return GoTo(ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE);
    if (Board().IsNewWinNumberReady()) return GoTo(READING_WIN_NUMBER_STATE);
    if (HasLasted(BALL_LEAVES_MS) && Board().IsBallReady()) return GoTo(READING_WIN_NUMBER_STATE);
    if (HasLasted(Config().WinNumberReadTimeoutMs)) return GoTo(ERROR_BALL_LOST_ERROR);
    return 0;
}

int TSPhase30::OnExit() {
    const int laps = Board().GetBallOnCircumferenceCounter();
    if (laps >= 1 && laps <= 254) Log(brix2::LT_INFO, Game().Texts().BallMadeLaps, laps);
    return Raise("RGSAPhase30Exit");
}

int TSPhase31::OnCreate() {
    Raise("RGSAPhase31Create");
    Game().WinNumber = Game().tmpWinNumber = NO_NUMBER;
    if (!Begin(READING_WIN_NUMBER_STATE, "Reading winnumber.")) return 0;
    if (Board().IsBallReady()) {
        BlowAgain("Ball found in eject blowing again");
        Game().SetNext(new brix2::TStateDelay(&Game(), BLOWN_BALL_FALLS_MS));
    }
    return 0;
}

int TSPhase31::OnEnter() {
    return Raise("RGSAPhase31Enter");
}

void TSPhase31::BlowAgain(const char* reason) {
    DropReadings();
    const int blowTime = ChooseBlowTime(Config(), DrawBelow);
    Board().Blow(SLOT_ANY, blowTime, 0);
    Log(brix2::LT_INFO, (std::string(reason) + " - " + Game().Texts().BlowTimeIs).c_str(), blowTime);
}

int TSPhase31::OnExecute() {
    if (Game().RouteCriticalDeviceError()) return 0;
    if (Game().tmpWinNumber != NO_NUMBER) return Finish(Game().tmpWinNumber);

    const bool isInEject = Board().IsBallReady();
    // A ball that several blows haven't moved needs somebody's hand.
    if (GetWinNumberRetries >= READING_SPEEDS * (isInEject ? 1 : Config().WinNumberAlgoRetries)) {
        return GoTo(isInEject ? ERROR_BALL_IN_EJECT_AFTER_BLOW : ERROR_CAN_NOT_READ_WIN_NUMBER_STATE);
    }
    const int speeds[READING_SPEEDS] = {Config().ReadWinNumberMotorSpeed1, Config().ReadWinNumberMotorSpeed2,
                                        Config().ReadWinNumberMotorSpeed3};
    const int speed = GetWinNumberRetries++ % READING_SPEEDS;
    Board().SetMotorSpeed(SLOT_ANY, speeds[speed]);
    GoTo(READING_SLOT_STATE);
    if (isInEject) {
        BlowAgain(speed == 1 ? "Can not read, ball is in eject blowing" : "Ball found in eject blowing");
        Game().SetNext(new brix2::TStateDelay(&Game(), BLOWN_BALL_FALLS_MS));
    }
    return 0;
}

// The only place where a reading becomes the game's number.
int TSPhase31::Finish(int number) {
    const TVerdict verdict = Game().JudgeSpin();
    if (verdict == TVerdict::Seen || verdict == TVerdict::NotBlown)
        return GoTo(ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE);
    if (number != Game().Spin.Number) {
        Game().tmpWinNumber = NO_NUMBER;  // read of another fall than the one that was judged
        return 0;
    }
    if (verdict != TVerdict::Fair) return 0;  // what is still to come costs no reading

    uint8_t history[HISTORY];
    // A connection that was dropped is made anew by the second question.
    if (dbcon::GetWinNumberHistory(history, HISTORY) < 0 && dbcon::GetWinNumberHistory(history, HISTORY) < 0)
        return GoTo(ERROR_UNKNOWN_DB_ERROR_STATE);
    if (IsSameTooOften(number, history, HISTORY, Config().SameWinNumberMax)) {
        Log(brix2::LT_ERROR, "The number %d was read %d times in a row.", number, Config().SameWinNumberMax);
        return GoTo(ERROR_SAME_WIN_NUMBER_READ_TOO_MANY_TIMES);
    }
    Game().BallWasFair();
    Game().WinNumber = static_cast<int16_t>(number);
    if (Config().BetsOpenMode == 2) Board().StopWheelAtPosition(255, 255);
    return GoTo(CLOSING_GAME_STATE);
}

TSGetWinNumber::TSGetWinNumber(TRGSAObject* game) : TSAStateMyBase(game) {
    SetStateID(HELPER_STATE, "Reading the ball's slot");
}

// What was read before a pause counts: else pause after pause would keep the number from everybody.
int TSGetWinNumber::OnCreate() {
    Game().tmpWinNumber = NO_NUMBER;
    lookedAt = platform::Ticks();
    return 0;
}

int TSGetWinNumber::OnExecute() {
    while (Board().IsNewWinNumberReady()) {
        const int number = readings.Add(Board().GetWinNumber(SLOT_ANY, SLOT_ANY));
        if (number == NO_NUMBER) continue;
        Game().tmpWinNumber = static_cast<int16_t>(number);
        return Game().Back();
    }
    // A board that isn't heard can't tell where the ball lies.
    const uint32_t before = std::exchange(lookedAt, platform::Ticks());
    if (Board().GetSpinRecord().IsOutOfReach) unheardMs += lookedAt - before;
    return HasLasted(READING_MS + std::min(unheardMs, READING_MS)) ? Game().Back() : 0;
}

// Stations pay what they read, now from the master or later from the database: both must have the same number
// before anybody sees it.
int TSPhase40::StoreNumber() {
    TRGSAObject& game = Game();
    const int result = dbcon::SaveGameState(game.GameID, CLOSING_GAME_STATE, game.WinNumber, "OK");
    if (result == dbcon::ANOTHER_NUMBER_IS_STORED) {
        dbcon::TLastGame stored;
        if (dbcon::GetLastGame(stored) < 0 || stored.GameID != game.GameID || stored.WinNumber < 0)
            return dbcon::FAILED_TO_SAVE;
        Log(brix2::LT_CRITICAL_ERROR, "The number %d was read, but the game has already the number %d.",
            game.WinNumber, stored.WinNumber);
        game.WinNumber = static_cast<int16_t>(stored.WinNumber);
        return 0;
    }
    return result == dbcon::GAME_IS_CLOSED ? 0 : result;
}

int TSPhase40::OnEnter() {
    TRGSAObject& game = Game();
    SetStateID(CLOSING_GAME_STATE, "Game is finished");
    game.GamePhaseSubId = 0;
    const int result = StoreNumber();
    isStored = result >= 0;
    if (result == dbcon::UNKNOWN_GAME) {
        Log(brix2::LT_ERROR, "The database does not know game %d any more.", game.GameID);
        return GoTo(STARTING_GAME_STATE);
    }
    if (!isStored) {
        Log(brix2::LT_ERROR, "The number can not be stored in the database.");
        return GoTo(ERROR_UNKNOWN_DB_ERROR_STATE);
    }
    game.WinNumberExported = game.WinNumber;
    // Until now only the ball itself could tell a new master its number.
    if (Config().BetsOpenMode != 2 && !Board().IsBallReady()) Board().RaiseDrum(SLOT_ANY, 0, 10);
    if (game.WinNumber == NUMBER_DOUBLE_ZERO) {
        Log(brix2::LT_INFO, "Phase 40: The number is 00");
    } else {
        Log(brix2::LT_INFO, "Phase 40: The number is %d", game.WinNumber);
    }
    game.RunScript("OnState40Start.sh", {game.GameID, game.WinNumber});
    countedAt = platform::Ticks();
    return Raise("RGSAPhase40Enter");
}

int TSPhase40::OnExecute() {
    if (!isStored) return 0;
    TRGSAObject& game = Game();
    if (!HasLasted(Config().WaitForClientsTimeoutMs)) {
        if (!MyUtils::IsTime(countedAt, COUNT_CLIENTS_EVERY_MS, true)) return 0;
        if (dbcon::CountClientsInGame(game.GameID, false) > 0) return 0;
    }
    if (dbcon::CloseGame(game.GameID) < 0 && !dbcon::IsConnected()) {
        Log(brix2::LT_ERROR, "The game can not be closed in the database.");
        return GoTo(ERROR_UNKNOWN_DB_ERROR_STATE);
    }
    game.GameIsOpen = false;
    game.LastWinNumber = game.WinNumberInLastGame = game.WinNumber;
    return game.GoToAfterGame();
}
