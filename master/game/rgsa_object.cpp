#include "master/game/rgsa_object.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "master/dbcon.h"
#include "master/drivers/cover_guard.h"
#include "master/game/betting_states.h"
#include "master/game/deciding_ball.h"
#include "master/game/error_states.h"
#include "master/game/result_states.h"
#include "master/game/service_states.h"
#include "master/game/start_states.h"
#include "master/random_draw.h"
#include "platform/child_process.h"
#include "platform/clock.h"
#include "platform/machine.h"

using brix2::pApp;

namespace {

constexpr uint32_t BET_TIMER_MS = 200;
// Stations ask four times a second: a shorter phase could pass unseen.
constexpr uint32_t SHORTEST_PHASE_MS = 300;
constexpr int CONFIG_EVERY_GAMES = 5;
constexpr int CONFIG_LANGUAGE = 14;
constexpr uint32_t POLLS_BEFORE_POWER_SAVE = 40;
// A station with a player tells so every 5 s. A locked one doesn't, whatever credit it holds. While this
// thread waits for the database, the stations may wait, too: that time doesn't count.
constexpr uint32_t NO_PLAYER_AFTER_MS = 11000;

struct TDoorEvent {
    int Code;
    bool TGameExportedData::TValues::*Door;
    bool IsOpen;
    const char* Text;  // null: known already, no log entry
};
using TValues = TGameExportedData::TValues;
constexpr TDoorEvent DOOR_EVENTS[] = {
    {BIG_DOOR_OPEN, &TValues::BigDoorOpen, true, "BigDoor was opened"},
    {BIG_DOOR_CLOSE, &TValues::BigDoorOpen, false, "BigDoor was closed"},
    {BIG_DOOR_STILL_OPEN, &TValues::BigDoorOpen, true, nullptr},
    {SMALL_DOOR_OPEN, &TValues::SmallDoorOpen, true, "SmallDoor was opened"},
    {SMALL_DOOR_CLOSE, &TValues::SmallDoorOpen, false, "SmallDoor was closed"},
    {SMALL_DOOR_STILL_OPEN, &TValues::SmallDoorOpen, true, nullptr},
    {LOGIC_DOOR_OPEN, &TValues::LogicDoorOpen, true, "LogicDoor was opened"},
    {LOGIC_DOOR_CLOSE, &TValues::LogicDoorOpen, false, "LogicDoor was closed"},
    {LOGIC_DOOR_STILL_OPEN, &TValues::LogicDoorOpen, true, nullptr},
    {DEPOSIT_BOX_DOOR_OPEN, &TValues::DepositBoxDoorOpen, true, "DepositBoxDoor was opened"},
    {DEPOSIT_BOX_DOOR_CLOSE, &TValues::DepositBoxDoorOpen, false, "DepositBoxDoor was closed"},
    {DEPOSIT_DOOR_STILL_OPEN, &TValues::DepositBoxDoorOpen, true, nullptr},
};

constexpr int STATIONS_AWAY = -1;  // no state, but counted like the errors
constexpr int NEEDS_ATTENDANT = -4;

// Nobody may stop the game between the warning that bets close and the ball's fall.
constexpr bool IsCriticalPhase(int phase) {
    return phase >= BETS_ARE_CLOSING_STATE && phase <= WAITING_WIN_NUMBER_STATE;
}

bool IsAfterGameCommand(int command) {
    switch (command) {
        case GAME_INIT_STATE:
        case STARTING_GAME_STATE:
        case POWER_RESTART:
        case POWER_RESTART_PLAYBOARDS:
        case POWER_POWERSAVE1:
        case POWER_POWERSAVE2:
        case POWER_SHUTDOWN:
        case POWER_RESTART_PLAYBOARDS_HARD:
        case POWER_REGULAR_DBSERVICE:
        case POWER_MONEY_COLLECT:
            return true;
        default:
            return false;
    }
}

}  // namespace

int TRGSAObject::Load(void*) {
    pCBDriver = pApp->FindModule<TVCBDriver>("CBDriver");
    if (!pCBDriver) return -1;
    SAInitialized = false;
    for (const int32_t opened : ReadOpenedGames()) errors.push_back({DOOR_OPEN_STATE, opened});
    UnreadBall = HoldUnreadBall();
    pApp->AddActionListener(Action::ConfigurationRefreshRequest, this, &TRGSAObject::WantRefresh);
    pApp->AddEventListener(this);
    pApp->RunEvery(BET_TIMER_MS, this, &TRGSAObject::UpdateBetTime, "TRGSAObject::UpdateBetTime, 200");
    return GoTo(GAME_INIT_STATE);
}

int TRGSAObject::Unload() {
    pApp->RemoveTimedTasks(this);
    pApp->RemoveActionListeners(this);
    return 0;
}

int TRGSAObject::Poll() {
    RefreshWhenWanted();
    CarryOutRequests();
    TStateAutomat::Poll();
    Publish();
    return 0;
}

// The cover may have been lifted and put back while this thread was waiting for something.
int TRGSAObject::Ioctl(unsigned command, intptr_t data) {
    if (command != brix2::AIOCTL_HANDLE_SDL_EVENT) return 0;
    const auto& event = *reinterpret_cast<const SDL_Event*>(data);
    if (Spin.IsBlown && event.type == SDL_USEREVENT && TCoverGuard::TellsOfFailure(event.user.code))
        Spin.CardWasMissing = true;
    return 0;
}

// ---- What other threads ask for

int TRGSAObject::GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                             int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber,
                             int16_t* luckyNumber, int32_t* gamePhaseSubId) {
    const TValues now = Exported.Get();
    if (gameId) *gameId = now.GameID;
    if (timeLeft) *timeLeft = now.TimeLeft;
    if (fullGameTime) *fullGameTime = now.FullGameTimeWas;
    if (fullBetTime) *fullBetTime = now.FullBetTimeWas;
    if (remainingTimePercent) *remainingTimePercent = now.RemainingTimePercent;
    if (gamePhase) *gamePhase = now.GamePhase;
    if (winNumber) *winNumber = now.WinNumber;
    if (luckyNumber) *luckyNumber = now.LuckyNumber;
    if (gamePhaseSubId) *gamePhaseSubId = now.GamePhaseSubId;
    return 0;
}

bool TRGSAObject::IsBallDeciding() {
    const TValues now = Exported.Get();
    return now.IsBallOut && now.WinNumber == NO_NUMBER;
}

int TRGSAObject::GamePause() {
    const TValues now = Exported.Get();
    if (IsCriticalPhase(now.GamePhase)) {
        pApp->WriteLog(
            brix2::LT_WARNING, now.GameID,
            "Game pause signal recived when game in critical phase. Wait for BETS ARE OPEN and retry..");
        return -2;
    }
    if (!IsRegularPhase(now.GamePhase)) {
        pApp->WriteLog(brix2::LT_WARNING, now.GameID, "Game pause signal ignored: the game stands already.");
        return -2;
    }
    Ask(REQUEST_PAUSE, now.GamePhase);
    return 0;
}

int TRGSAObject::GameResume() {
    ResumeFromError();
    return 0;
}

int TRGSAObject::ResumeFromError() {
    pApp->GenerateAction(Action::ConfigurationRefreshRequest);
    const TValues now = Exported.Get();
    if (IsRegularPhase(now.GamePhase)) {
        ClientBettingFinished();
        return -3;
    }
    ForgetOpenDoors();
    if (Ask(REQUEST_CONTINUE, now.GamePhase)) {
        pApp->WriteLog(brix2::LT_CRITICAL_INFO, now.GameID,
                       "Game continue signal recived. Game %u will try to continue.", now.GameID);
    }
    return now.NeedsAttendant ? NEEDS_ATTENDANT : 0;
}

void TRGSAObject::ForgetOpenDoors() {
    Exported.Update([](TValues& values) {
        values.BigDoorOpen = values.SmallDoorOpen = values.LogicDoorOpen = values.DepositBoxDoorOpen = false;
    });
}

int TRGSAObject::ContinueByAttendant() {
    Ask(REQUEST_FORGET_ERRORS, Exported.Get().GamePhase);
    const int result = ResumeFromError();
    return result == NEEDS_ATTENDANT ? 0 : result;
}

int TRGSAObject::GameReset() {
    Ask(REQUEST_GAME_RESET, Exported.Get().GamePhase);
    return 0;
}

int TRGSAObject::SAReset() {
    Ask(REQUEST_SA_RESET, Exported.Get().GamePhase);
    return 0;
}

int TRGSAObject::GameSetNextPhase(uint16_t phase) {
    return phase >= GAME_INIT_STATE && phase <= ERROR_CAN_NOT_READ_WIN_NUMBER_STATE ? 0 : -1;
}

int TRGSAObject::SetAfterGameFinishState(uint16_t command) {
    if (!IsAfterGameCommand(command)) return -2;
    const bool endsCollecting = Exported.Update([&](TValues& values) {
        if (command == POWER_MONEY_COLLECT && (values.GamePhase == POWER_MONEY_COLLECT ||
                                               values.GamePhase == POWER_MONEY_COLLECT_DOORS_NOT_CLOSED))
            return true;
        values.AfterGameFinishState = command == GAME_INIT_STATE ? uint16_t{STARTING_GAME_STATE} : command;
        return false;
    });
    if (endsCollecting) {
        Ask(REQUEST_CONTINUE, Exported.Get().GamePhase);
        return 0;
    }
    pApp->WriteLog(brix2::LT_CRITICAL_INFO, Exported.Get().GameID,
                   "Request for SetAfterGameFinishState(%d), info: 100-restart, 101,107-playboards restart, "
                   "106-shutdown, 120-moneycollect",
                   command);
    return ClientBettingFinished();
}

int TRGSAObject::generateStationEvent(int code, int data) {
    for (const TDoorEvent& event : DOOR_EVENTS) {
        if (event.Code != code) continue;
        const uint32_t gameId = Exported.Update([&](TValues& values) {
            values.*event.Door = event.IsOpen;
            return values.GameID;
        });
        if (event.Text) {
            pApp->WriteLog(brix2::LT_WARNING, gameId, "StationEvent: %s on terminal %d.", event.Text, data);
        }
        return 0;
    }
    return -2;
}

int TRGSAObject::SetBetCreditStatus(bool betPlaced, bool creditOnTable) {
    Exported.Update([&](TValues& values) {
        values.BetCreditStatus |= static_cast<uint8_t>((betPlaced ? 1 : 0) | (creditOnTable ? 2 : 0));
        const uint32_t now = platform::Ticks();
        values.CountSilence(now);
        values.StationHeardAt = now;
    });
    return 0;
}

void TRGSAObject::StakeWaits() {
    Exported.Update([](TValues& values) { values.StakeWaitedAt = platform::Ticks(); });
}

int TRGSAObject::ClientBettingFinished() {
    Exported.Update([](TValues& values) { ++values.BettingFinishedCount; });
    return 0;
}

bool TRGSAObject::Ask(TRequest request, int phase) {
    std::lock_guard<std::mutex> lock(requestsMutex);
    const auto isSame = [=](const TAsked& asked) { return asked.Request == request && asked.Phase == phase; };
    if (std::any_of(requests.begin(), requests.end(), isSame)) return false;
    requests.push_back({request, phase});
    return true;
}

// Each one meets the state that the one before has led to.
void TRGSAObject::CarryOutRequests() {
    while (!IsSwitchPending()) {
        std::unique_lock<std::mutex> lock(requestsMutex);
        if (requests.empty()) return;
        const TAsked asked = requests.front();
        requests.pop_front();
        lock.unlock();
        CarryOut(asked);
    }
}

// Whoever lifts the cover again and again could send any other order himself.
bool TRGSAObject::NeedsAttendant() {
    const auto* const error = dynamic_cast<const TSErrorDoorOpen*>(GetCurrentState());
    return error && error->IsTooOften();
}

bool TRGSAObject::WaitsForAttendant() {
    if (!NeedsAttendant()) return false;
    pApp->WriteLog(brix2::LT_WARNING, GameID,
                   "An order without this master's access code can't end an error that came so often.");
    return true;
}

// The game may have moved on since it was asked for.
void TRGSAObject::CarryOut(const TAsked& asked) {
    const int id = GetCurrentState()->GetStateID();
    const int phase = id >= HELPER_STATE ? Exported.Get().GamePhase : id;
    switch (asked.Request) {
        case REQUEST_PAUSE:
            if (IsRegularPhase(phase) && !IsCriticalPhase(phase)) Force(GAME_PAUSED_STATE);
            break;
        case REQUEST_CONTINUE:
            if (phase != asked.Phase || WaitsForAttendant()) break;
            if (auto* state = dynamic_cast<TSAStateMyBase*>(GetCurrentState())) state->Continue();
            break;
        case REQUEST_FORGET_ERRORS:
            errors.clear();
            NoteOpenedGames({});
            break;
        case REQUEST_GAME_RESET:
            // Once the ball is out it decides: nobody who sees it fall may ask for another.
            if (GameIsOpen && WinNumberExported == NO_NUMBER && !IsBallDeciding() && !WaitsForAttendant()) {
                StopBetTime();
                Force(PREPARING_BALL_STATE);
            } else {
                pApp->WriteLog(brix2::LT_WARNING, GameID, "There is no game that may be restarted.");
            }
            break;
        case REQUEST_SA_RESET:
            Force(GAME_INIT_STATE);
            break;
    }
}

// ---- The automaton

TSAStateMyBase* TRGSAObject::NewState(TGamePhase state) {
    switch (int{state}) {
        case GAME_PAUSED_STATE:
            return new TSGamePaused(this);
        case GAME_INIT_STATE:
            return new TSInitRG(this);
        case STARTING_GAME_STATE:
            return new TSPhase20(this);
        case CHECKING_LAST_NUMBER_STATE:
            return new TSPhase21a(this);
        case PREPARING_BALL_STATE:
            return new TSPhase21b(this);
        case BETS_OPEN_STATE:
            return new TSPhase22(this);
        case BETS_ARE_CLOSING_STATE:
            return new TSPhase23(this);
        case BALL_OUT_STATE:
            return new TSPhase24(this);
        case WAITING_WIN_NUMBER_STATE:
            return new TSPhase30(this);
        case READING_WIN_NUMBER_STATE:
            return new TSPhase31(this);
        case READING_SLOT_STATE:
            return new TSGetWinNumber(this);
        case CLOSING_GAME_STATE:
            return new TSPhase40(this);
        default:
            return IsErrorPhase(state) ? NewErrorState(this, state) : NewPowerState(this, state);
    }
}

int TRGSAObject::GoTo(TGamePhase state) {
    // An error or a power state may have cut the start short, before the wheel's numbering was known.
    const bool isStartCut = state == STARTING_GAME_STATE && !IsPlaying;
    return SetNext(NewState(isStartCut ? GAME_INIT_STATE : UnlessStaffIsNeeded(state)));
}

// Every ball is searched for before it is thrown again, whatever has led there.
TGamePhase TRGSAObject::UnlessStaffIsNeeded(TGamePhase state) const {
    const bool isNeeded = ErrorsInGames(DOOR_OPEN_STATE, GAMES_OF_LOST_BALLS) > LOST_BALLS_MAX;
    return state == PREPARING_BALL_STATE && isNeeded ? DOOR_OPEN_STATE : state;
}

bool TRGSAObject::IsPhaseTooShort() const {
    return platform::Ticks() - phaseSince < SHORTEST_PHASE_MS;
}

int TRGSAObject::BeforeStateChange() {
    return IsPhaseTooShort() ? 1 : 0;
}

bool TRGSAObject::HasMainPowerFailed(int id, int command) {
    // These have the same end anyway.
    const bool isEnding = id == POWER_RESTART || id == POWER_POWERSAVE2 || id == POWER_SHUTDOWN;
    return !isEnding && (SAInitialized || StandsStill(id)) && command != POWER_POWERSAVE2 &&
           IsMainPowerWatched() && pCBDriver->GetMainPowerStatus(true) == TVCBDriver::POWER_FAILURE;
}

int TRGSAObject::BeforePoll() {
    const brix2::TSAState* current = GetCurrentState();
    const int id = current->GetStateID();

    FollowSpin();
    // Waits and readings between two phases watch nothing themselves.
    if (id >= HELPER_STATE && RouteCriticalDeviceError()) return 1;
    const uint16_t command = Exported.Get().AfterGameFinishState;
    const bool isDue = StandsStill(id) && ActsWithoutGame(*current, command);
    if (!isDue && HasMainPowerFailed(id, command)) {
        pApp->WriteLog(brix2::LT_WARNING, GameID,
                       "Main power failure detected, game will finish and enter powersave mode.");
        commandPutOff = command;
        SetAfterGameFinishState(POWER_POWERSAVE2);
    }
    if (!isDue) return 0;

    if (Spin.IsBlown && IsBallDeciding()) {
        if (id == GAME_PAUSED_STATE) return Back(), 1;  // that game is over in a moment
        // The database may never come back, but then the next master knows the ball.
        if (Spin.Noted.value_or(NO_NUMBER) == NO_NUMBER) return 0;
    }
    TakeCommand();
    Force(static_cast<TGamePhase>(command));
    return 1;
}

// Where no game will end, what waits for its end is done now.
bool TRGSAObject::ActsWithoutGame(const brix2::TSAState& state, int command) const {
    // One poll before an error goes on by itself, or a game after the other would empty the battery.
    if (command == POWER_POWERSAVE2) return state.OnExecuteCounter >= POLLS_BEFORE_POWER_SAVE;
    if (command != POWER_RESTART && command != POWER_SHUTDOWN) return false;
    return state.GetStateID() == GAME_PAUSED_STATE ||
           (IsErrorPhase(state.GetStateID()) && ConfigData.AllowShutdownIfError);
}

int TRGSAObject::TakeCommand() {
    const uint16_t putOff = std::exchange(commandPutOff, uint16_t{STARTING_GAME_STATE});
    return Exported.Update([=](TValues& values) {
        const bool isMainsFailure = values.AfterGameFinishState == POWER_POWERSAVE2;
        return std::exchange(values.AfterGameFinishState,
                             isMainsFailure ? putOff : uint16_t{STARTING_GAME_STATE});
    });
}

int TRGSAObject::GoToAfterGame() {
    return GoTo(static_cast<TGamePhase>(TakeCommand()));
}

int TRGSAObject::OpenDoors() {
    int open = pCBDriver->IsCoverOpen() ? 1 : 0;
    for (const int door :
         {TVCBDriver::DOOR_COVER, TVCBDriver::DOOR_BIG, TVCBDriver::DOOR_SMALL, TVCBDriver::DOOR_LOGIC}) {
        if (pCBDriver->GetDoorStatus(door, false) & 1) open |= 1 << door;
    }
    return IsCoverGuardFailed() ? open | COVER_GUARD : open;
}

int TRGSAObject::RouteCriticalDeviceError() {
    constexpr uint32_t UNPLUGGED_MS = 2000;
    const TSpinRecord record = pCBDriver->GetSpinRecord();
    const bool isOpen = OpenDoors() != 0;
    const bool isUnplugged =
        !isOpen && record.IsOutOfReach && platform::Ticks() - record.LostAt >= UNPLUGGED_MS;
    if (!pCBDriver->IsCommunicationOK() || isUnplugged) {
        Force(CB_COMMUNICATION_ERROR_STATE);
    } else if (pCBDriver->IsConfigurationCRCError()) {
        Force(ERROR_CB_CONFIG_CRC_ERROR);
    } else if (isOpen) {
        Force(DOOR_OPEN_STATE);
    } else if (WaitsForNumber(GetCurrentState()->GetStateID()) && JudgeSpin() == TVerdict::Touched) {
        if (!record.IsOutOfReach) Force(DOOR_OPEN_STATE);  // else the cable may be out
    } else if (WaitsForNumber(GetCurrentState()->GetStateID()) && JudgeSpin() == TVerdict::Unstaked) {
        Force(ERROR_UNKNOWN_DB_ERROR_STATE);
    } else {
        return 0;
    }
    return 1;
}

void TRGSAObject::Publish() {
    const uint32_t now = platform::Ticks();
    const int stateId = GetCurrentState()->GetStateID();
    const bool needsAttendant = NeedsAttendant();
    Exported.Update([&](TValues& values) {
        // Bets that the clock has closed stay closed. A state may change its id while it runs.
        const int id = values.ShownClosedAt && AreBetsOpen(stateId) ? WAITING_WIN_NUMBER_STATE : stateId;
        const bool isSeen = id >= 0 && id < HELPER_STATE && (id == values.GamePhase || !IsPhaseTooShort());
        if (isSeen && (id != values.GamePhase || static_cast<uint32_t>(GameID) != values.GameID))
            phaseSince = now;
        if (isSeen) values.GamePhase = static_cast<int16_t>(id);
        values.GameID = static_cast<uint32_t>(GameID);
        values.GamePhaseSubId = GamePhaseSubId;
        values.WinNumber = WinNumberExported;
        values.LuckyNumber = LuckyNumber;
        values.NeedsAttendant = needsAttendant;
        if (values.GamePhase >= WAITING_WIN_NUMBER_STATE) {
            values.TimeLeft = values.RemainingTimePercent = 0;
        }
    });
}

const TGameTexts& TRGSAObject::Texts() const {
    static const TGameTexts texts;
    return texts;
}

void TRGSAObject::RunScript(const std::string& name, std::initializer_list<int> arguments) {
    const std::string path = platform::InstalledPath("/Wheelhost/scripts/" + name);
    std::error_code ignored;
    if (!std::filesystem::exists(path, ignored)) return;
    std::vector<std::string> command{path};
    for (const int argument : arguments) command.push_back(std::to_string(argument));
    platform::StartDetached(command);
}

// ---- The ball that decides

void TRGSAObject::BeginSpin(int32_t closeInMs) {
    const unsigned database = dbcon::AnsweringConnection();
    const uint32_t now = platform::Ticks();
    const uint32_t closeAt = now + static_cast<uint32_t>(closeInMs);
    ForgetSpin();
    Spin.IsBlown = true;
    Spin.BlownAt = now;
    Spin.SavingEndsAt = closeAt + static_cast<uint32_t>(ConfigData.BetSavingMs);
    Spin.Database = database;
    WinNumberInLastGame = NO_NUMBER;
    Exported.Update([=](TValues& values) {
        values.BetsCloseAt = closeAt;
        values.BetSavingMs = static_cast<uint32_t>(ConfigData.BetSavingMs);
        values.StationsSilentMs = 0;
        values.IsBallOut = true;
    });
    pCBDriver->BeginSpin();
}

void TRGSAObject::CloseBetsNow() {
    Exported.Update([](TValues& values) {
        if (!values.ShownClosedAt) values.BetsCloseAt = values.ShownClosedAt = platform::Ticks();
    });
}

void TRGSAObject::ForgetSpin() {
    if (ReadDecidingBall(GameID)) ForgetDecidingBall();
    Spin = {};
    Spin.GameID = GameID;
    Exported.Update([](TValues& values) {
        values.BetsCloseAt = values.ShownClosedAt = std::nullopt;
        values.IsBallOut = false;
    });
    pCBDriver->EndSpin();
}

TVerdict TRGSAObject::JudgeSpin() {
    const TSpinRecord record = pCBDriver->GetSpinRecord();
    Spin.ShownClosedAt = Exported.Get().ShownClosedAt;
    Spin.Number =
        record.Slot == TSpinRecord::NO_SLOT ? NO_NUMBER : pCBDriver->GetWinNumber(SLOT_ANY, record.Slot);
    return Judge(Spin, record);
}

// Whatever state the game is in: the ball runs on while it waits for something.
void TRGSAObject::FollowSpin() {
    const int open = OpenDoors();
    Spin.CardWasMissing |= (open & COVER_GUARD) != 0;
    Spin.DoorWasOpen |= (open & ~COVER_GUARD) != 0;
    if (!Spin.IsBlown || Spin.IsGivenUp || WinNumberExported != NO_NUMBER) return;

    WatchStakes();
    const TVerdict verdict = JudgeSpin();
    const int id = GetCurrentState()->GetStateID();
    // What was read before the cable was out still counts when it is in again.
    const bool wasRead = Spin.Number != NO_NUMBER || Spin.TakenUp.value_or(NO_NUMBER) != NO_NUMBER;
    const bool isLinkLost = id == CB_COMMUNICATION_ERROR_STATE && wasRead;
    if (IsVoid(verdict)) {
        pApp->WriteLog(brix2::LT_ERROR, GameID, "The ball decides nothing: %s.",
                       Objection(Spin, pCBDriver->GetSpinRecord()));
        if (verdict != TVerdict::Touched) BlowLater();
        GiveBallUp(verdict);
    } else if (IsErrorPhase(id) && id > ERROR_UNKNOWN_DB_ERROR_STATE && !isLinkLost) {
        GiveBallUp(verdict);
    } else if (Spin.Stakes == TSpin::STORED) {
        NoteBall();
    }
}

// Stations store their stakes from the closing of the bets on. The database tells only by its answers that it
// was there all the time, and the stations by their questions that they could reach it. What it answers once
// the ball has fallen comes too late: whoever holds it up would choose whether the ball counts.
void TRGSAObject::WatchStakes() {
    if (Spin.Stakes != TSpin::NOT_KNOWN || !Exported.Get().ShownClosedAt) return;
    if (!Spin.StoredAt && !pCBDriver->GetSpinRecord().HasFallen) AskForStakes();
    const TSpinRecord record = pCBDriver->GetSpinRecord();
    if (Spin.StoredAt && IsAtOrAfter(record.UnfallenAt, *Spin.StoredAt)) {
        Spin.Stakes = TSpin::STORED;
    } else if (record.HasFallen) {
        Spin.Stakes = TSpin::LOST;
    }
}

void TRGSAObject::AskForStakes() {
    constexpr uint32_t SILENCE_MAX_MS = 1000;
    // One that hangs would keep the whole hall from its number. What isn't stored by then is no stake.
    constexpr int THROWS_FOR_STATIONS = 2;
    const uint32_t asked = platform::Ticks();
    const TValues told = Exported.Update([=](TValues& values) {
        values.CountSilence(asked);
        return values;
    });
    const bool areSilent = told.StationsSilentMs > SILENCE_MAX_MS;
    const bool doesStakeWait =
        told.StakeWaitedAt && platform::Ticks() - *told.StakeWaitedAt <= SILENCE_MAX_MS;
    const bool isSavingOver = IsAtOrAfter(asked, Spin.SavingEndsAt);
    if (dbcon::AnsweringConnection() != Spin.Database || Spin.Database == 0) {
        Spin.Stakes = TSpin::LOST;
    } else if (ErrorsInGames(STATIONS_AWAY, 1) < THROWS_FOR_STATIONS &&
               (areSilent || (isSavingOver && doesStakeWait && dbcon::CountStakes(GameID) <= 0))) {
        // The master reaches the database, and not one of them does.
        CountError(STATIONS_AWAY);
        Spin.Stakes = TSpin::LOST;
    } else if (isSavingOver) {
        Spin.StoredAt = platform::Ticks();
        // This thread may now be held up until the ball has fallen, and the next master shall know as much.
        Spin.Noted = NO_NUMBER;
        KeepNoteTrue();
        pCBDriver->WhenUnfallen(*Spin.StoredAt, [id = Spin.GameID] { NoteDecidingBall({id, NO_NUMBER}); });
    }
}

void TRGSAObject::NoteBall() {
    // Nobody can vouch for a ball while the board is out of reach: its driver has taken the note back.
    const bool isTakenBack = Spin.Noted && !pCBDriver->IsBallWatched();
    if (isTakenBack && pCBDriver->GetSpinRecord().IsOutOfReach) return;
    // A new master hasn't read the ball yet, and the one after it shall know what was read before.
    if (!isTakenBack && Spin.Noted && (Spin.Number == NO_NUMBER || Spin.Noted == Spin.Number)) return;
    Spin.Noted = Spin.Number;
    // The master itself forgets its game while it starts anew.
    if (!NoteDecidingBall({Spin.GameID, Spin.Number})) LogNoteFailed();
    KeepNoteTrue();
}

// The next master can't ask the board for what it has told this one.
void TRGSAObject::KeepNoteTrue() {
    pCBDriver->WatchBall(Spin.Noted != NO_NUMBER, [id = Spin.GameID] { NoteTouchedBall(id); });
}

void TRGSAObject::LogNoteFailed() const {
    pApp->WriteLog(brix2::LT_ERROR, GameID, "Can not write down which ball decides.");
}

void TRGSAObject::GiveBallUp(TVerdict verdict) {
    const bool isTouched = verdict == TVerdict::Touched;
    const int id = GetCurrentState()->GetStateID();
    // These are known at the latest as it falls, whatever its number is.
    const bool wasBadThrow = IsVoid(verdict) || id == ERROR_BALL_SPEED || id == ERROR_BALL_LAPS_COUNT;
    if (isTouched || (!wasBadThrow && pCBDriver->GetSpinRecord().HasFallen)) CountError(DOOR_OPEN_STATE);
    Spin.IsGivenUp = true;
    pCBDriver->WhenUnfallen(0, nullptr);
    Exported.Update([](TValues& values) { values.IsBallOut = false; });
    const bool isWritten =
        isTouched ? NoteDecidingBall({Spin.GameID, COUNTED_BALL}) : !Spin.Noted || ForgetDecidingBall();
    if (!isWritten) LogNoteFailed();
}

void TRGSAObject::CountError(int state) {
    constexpr int ERRORS_REMEMBERED = 100;  // of each kind: none makes another one forgotten
    if (state == DOOR_OPEN_STATE && std::exchange(Spin.IsCounted, true)) return;
    errors.push_back({state, std::max(GameID, Spin.GameID)});  // a master that starts anew has no game yet
    const auto isSame = [state](const TError& error) { return error.State == state; };
    if (std::count_if(errors.begin(), errors.end(), isSame) > ERRORS_REMEMBERED)
        errors.erase(std::find_if(errors.begin(), errors.end(), isSame));
    if (state != DOOR_OPEN_STATE) return;
    std::vector<int32_t> opened;
    for (const TError& error : errors) {
        if (error.State == DOOR_OPEN_STATE && error.GameID > 0) opened.push_back(error.GameID);
    }
    NoteOpenedGames(opened);
}

int TRGSAObject::ErrorsInGames(int state, int games) const {
    return static_cast<int>(std::count_if(errors.begin(), errors.end(), [=](const TError& error) {
        return error.State == state && error.GameID > GameID - games && error.GameID <= GameID;
    }));
}

// A wheel whose ball always falls that early would play its game again for ever.
void TRGSAObject::BlowLater() {
    const int32_t fitted = BallOutThatFitted();
    // A late one only came to light late.
    if (HasFallenTooSoon() || fitted >= BallOutTimeMs()) return;
    longestBallOutMs = fitted;
    pApp->WriteLog(brix2::LT_WARNING, GameID,
                   "The ball fell before the last bets were saved. The next one is blown %d ms before bets "
                   "close. If that happens often, shorten BALL_OUT_TIME.",
                   BallOutTimeMs());
}

// The early one may have been an accident.
void TRGSAObject::BallWasFair() {
    constexpr int32_t STEP_MS = 50;
    if (Spin.TakenUp) return;
    longestBallOutMs = std::max(longestBallOutMs, std::min(BallOutThatFitted(), longestBallOutMs + STEP_MS));
}

int32_t TRGSAObject::BallOutThatFitted() {
    constexpr int32_t SPARE_MS = 500;
    const auto fellAfterMs = static_cast<int32_t>(pCBDriver->GetSpinRecord().FallenAt - Spin.BlownAt);
    return fellAfterMs - ConfigData.BetSavingMs - SPARE_MS;
}

int32_t TRGSAObject::BallOutTimeMs() const {
    return std::min(ConfigData.BallOutTimeMs, longestBallOutMs);
}

// ---- Configuration

// A reading takes its time, and a spin is played by one set of rules.
void TRGSAObject::RefreshWhenWanted() {
    if (!isRefreshWanted) return;
    const bool isBallOut = Spin.IsBlown && WinNumberExported == NO_NUMBER;
    if (isBallOut && !IsErrorPhase(GetCurrentState()->GetStateID())) return;
    RefreshConfigData();
}

int TRGSAObject::ReadConfigData(bool force) {
    if (!force && !isConfigStale && GameID % CONFIG_EVERY_GAMES != 0) return -1;
    isRefreshWanted = false;
    isConfigStale = true;
    if (dbcon::Connect() < 0) return -2;
    pApp->WriteLog(brix2::LT_INFO, GameID, "GameMan: Refreshing configuration");

    const std::vector<TGameParam>& params = ConfigParams();
    std::vector<int32_t> values;
    dbcon::StartTransaction();
    for (const TGameParam& param : params) {
        int32_t value = param.Default;
        dbcon::ReadOrAddParam(param.Name, &value, nullptr, param.Default, std::to_string(param.Default),
                              param.Caption, param.Description, CONFIG_LANGUAGE);
        values.push_back(value);
    }
    const int savingSeconds = dbcon::GetBetSavingSeconds();
    if (dbcon::CommitTransaction() < 0 || savingSeconds < 0) return -2;
    isConfigStale = false;
    ConfigData.BetSavingMs = savingSeconds * 1000;

    std::vector<std::string> notices;
    ConfigData = MakeConfig(params, values, notices, ConfigData);
    for (const std::string& notice : notices) pApp->WriteLog(brix2::LT_WARNING, notice);
    return 0;
}

// ---- Bet time

TBetTimeRules TRGSAObject::Rules() const {
    TBetTimeRules rules;
    rules.DemoMs = ConfigData.DemoTimeMs;
    rules.GameMs = ConfigData.GameTimeMs + gameTimeRandomMs;
    rules.BetPlacedMs = ConfigData.BetPlacedTimeMs > 0 ? ConfigData.BetPlacedTimeMs + betPlacedRandomMs : 0;
    rules.ClosingMs = BallOutTimeMs() + ConfigData.WarnBeforeGameTimeElapsesMs;
    return rules;
}

void TRGSAObject::StartBetTime() {
    if (BetTimeRuns) return;
    gameTimeRandomMs = DrawBelow(ConfigData.GameTimeRandomMs);
    betPlacedRandomMs = DrawBelow(ConfigData.BetPlacedTimeRandomMs);
    betTimeUpdated = platform::Ticks();
    withoutPlayerMs = 0;
    BetTime = OpenBets(Rules(), betTimeUpdated);
    BetTimeRuns = BetsWereOpen = true;
    countedPresses = 0;
    // What stations told about the game before must not shorten this one.
    Exported.Update([](TValues& values) {
        values.StationHeardAt = values.StakeWaitedAt = std::nullopt;
        values.BetCreditStatus = 0;
        values.BettingFinishedCount = 0;
    });
    pApp->GenerateAction(Action::RGSABetTimeStart);
    PublishBetTime();
}

void TRGSAObject::HoldBetTime() {
    BetTime = BallNotReady(BetTime, Rules(), platform::Ticks());
}

int TRGSAObject::BetTimeLeftMs() const {
    return View(BetTime, Rules(), platform::Ticks()).LeftMs;
}

void TRGSAObject::PublishBetTime() {
    const TBetTimeView view = View(BetTime, Rules(), platform::Ticks());
    TimeUntilClosingBets = view.Seconds;
    Exported.Update([&](TValues& values) {
        values.TimeLeft = view.Seconds;
        values.FullGameTimeWas = view.FullGameMs;
        values.FullBetTimeWas = view.FullBetMs;
        values.RemainingTimePercent = view.Percent;
    });
}

void TRGSAObject::UpdateBetTime() {
    if (!BetTimeRuns) return;
    const uint32_t now = platform::Ticks();
    const uint32_t sinceLast = now - betTimeUpdated;
    betTimeUpdated = now;
    const int phase = Exported.Get().GamePhase;
    if (!AreBetsOpen(phase)) {
        BetTime = Interrupted(BetTime, sinceLast);  // paused, or waiting for the database
        return;
    }
    if (phase != BALL_OUT_STATE) {  // once the ball is out nothing changes its time
        const TBetTimeRules rules = Rules();
        uint32_t presses = 0;
        const uint8_t status = Exported.Update([&](TValues& values) {
            presses = values.BettingFinishedCount;
            return std::exchange(values.BetCreditStatus, uint8_t{0});
        });
        BetTime = StationsReported(BetTime, rules, now, status & 1, status & 2);
        if (phase == PREPARING_BALL_STATE) BetTime = BallNotReady(BetTime, rules, now);
        withoutPlayerMs = status == 0 ? withoutPlayerMs + BET_TIMER_MS : 0;
        if (phase == BETS_OPEN_STATE && (AllPlayersFinished(presses) || IsCommandHeldForNobody()))
            BetTime = AllPlayersReady(BetTime, rules, platform::Ticks());
    }
    PublishBetTime();
}

// Asks the database only when somebody has pressed since the last time.
bool TRGSAObject::AllPlayersFinished(uint32_t startPresses) {
    if (startPresses == countedPresses) return false;
    const int players = dbcon::CountClientsInGame(GameID, true);
    if (players >= 0) countedPresses = startPresses;
    return players > 0 && startPresses >= static_cast<uint32_t>(players);
}

bool TRGSAObject::IsCommandHeldForNobody() const {
    return Exported.Get().AfterGameFinishState != STARTING_GAME_STATE &&
           withoutPlayerMs >= NO_PLAYER_AFTER_MS;
}
