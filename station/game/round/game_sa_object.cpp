#include "station/game/round/game_sa_object.h"

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/game_phases.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bet_cells.h"
#include "station/game/client/game_client.h"
#include "station/game/round/round_error_states.h"
#include "station/game/round/round_power_states.h"
#include "station/game/round/round_states.h"

using namespace brix2;

namespace {

constexpr uint32_t MASTER_POLL_MS = 250;
constexpr int NO_NUMBER = -1;

constexpr bool EndsStation(int phase) {
    return phase == POWER_RESTART || phase == POWER_RESTART_PLAYBOARDS || phase == POWER_SHUTDOWN;
}

constexpr struct {
    int Bit;
    const char* Name;
} DOORS[] = {
    {1, "'coupola'"}, {2, "'big door'"}, {4, "'small door'"}, {8, "'logic door'"}, {16, "'coupola guard'"}};

std::string OpenDoors(int doors) {
    if (doors <= 0) return " All doors are now closed. Press 'Continue' button.";
    std::string text = " (";
    for (const auto& door : DOORS) {
        if (!(doors & door.Bit)) continue;
        text += door.Name;
        if (doors >= 2 * door.Bit) text += ", ";
    }
    return text + ")";
}

}  // namespace

TGameSAObject::TGameSAObject(std::unique_ptr<TRoundMaster> master) : master(std::move(master)) {}

int TGameSAObject::Load(void*) {
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pLangMessages = pApplication->FindModule<TLangMessages>("LangMessages1");
    if (!pGameClient || !pGameDBSrv) return -1;

    RegisteredGameID = -1;
    GUIWaitTimeoutMS = 1000 * static_cast<uint32_t>(ReadNumber(
                                  "WAIT_FOR_GUI_TIMEOUT_2", 25, "Wait for GUI timeout",
                                  "Koliko časa čakamo signal GUI-ja, predno obupamo in se odjavimo iz "
                                  "igre. Vrednost v sekundah."));
    master->SetPollTime(MASTER_POLL_MS);
    GUIAfterGameDone = false;
    pApplication->AddActionListener(Action::OnGUIAfterGameDone, this, &TGameSA::SetGUIAfterGameDone);
    OnlineCommunicationError = false;
    LockIfOnlineCommunicationError =
        ReadNumber("LOCK_IF_ONLINE_COMMUNICATION_ERROR", 0, "Lock If Online Communication Down",
                   "Ali naj se postaja zaklene, ce izgubimo komunikacijo z online sistemom. 1-DA, 0-NE") != 0;
    pApplication->AddActionListener(Action::SAS_LinkDown, this, &TGameSA::setOnlineCommunicationError);
    pApplication->AddActionListener(Action::SAS_LinkUp, this, &TGameSA::setOnlineCommunicationOk);

    // Whoever waits for the start of a round hears of it more than once.
    for (int i = 0; i < 3; ++i) SetNext(new TStateStartup(*this));
    pGameClient->PushGameEvent("StationPowerUP:Time: " + MyUtils::GetCurrentTimeStampString(), nullptr, 0);
    pGameClient->PushGameEvent("", nullptr, 0);
    return 0;
}

int64_t TGameSAObject::ReadNumber(const char* name, int defaultValue, const char* caption,
                                  const char* description) {
    return pGameDBSrv->ReadOrAddNumber(StationAddress(), name, defaultValue, caption, description,
                                       PARAMETER_LANGUAGE);
}

bool TGameSAObject::IsDoubleZero() const {
    return pApplication->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0;
}

bool TGameSAObject::HasNumber(int number) const {
    return BetCells(IsDoubleZero()).HasNumber(number);
}

// --- What the master's phase means for the station

bool TGameSAObject::AreBetsOpen(short phase) {
    return ::AreBetsOpen(phase);
}

bool TGameSAObject::IsGameError(short phase) {
    return phase == GAME_PAUSED_STATE || IsErrorPhase(phase) || !master->IsConnected() ||
           IsLockedByOnlineSystem();
}

int TGameSAObject::RouteGameError(short phase) {
    if (!master->IsConnected()) return SetNext(new TStateRPCError(*this));
    if (IsLockedByOnlineSystem()) return SetNext(new TStateOnlineCommunicationError(*this));
    if (phase == GAME_PAUSED_STATE) return SetNext(new TStateGamePaused(*this));
    if (!IsErrorPhase(phase)) return -1;
    if (phase <= ERROR_UNKNOWN_DB_ERROR_STATE) return SetNext(new TStateErrorDbDisconnect(*this));
    return SetNext(new TStateGameError(*this));
}

// --- Power orders

// The master may be gone before the station has paid what it owes. An order that was there before the station
// has started isn't for it, or it would end again and again.
void TGameSAObject::HearOrder() {
    const int16_t phase = master->GamePhase();
    const bool isConnected = master->IsConnected();
    // A link that has just come up doesn't know the phase yet.
    if (!std::exchange(wasConnected, isConnected) || !isConnected || phase == heardPhase) return;
    const bool isNew = std::exchange(heardPhase, phase).has_value();
    if (EndsStation(phase) && isNew) {
        order = phase;
        orderedAt = platform::Ticks();
    } else if (order == POWER_SHUTDOWN) {
        order = 0;  // the wheel stays on
    }
}

uint32_t TGameSAObject::SinceOrder() const {
    return platform::Ticks() - orderedAt;
}

bool TGameSAObject::IsGameOver() {
    const int game = master->GameID();
    if (game <= 0 || !master->IsConnected()) return false;
    return game != RegisteredGameID || master->GameWinNumber() != NO_NUMBER;
}

// State 3 heeds the master between two games. But one that stands still may never end.
int TGameSAObject::BeforePoll() {
    HearOrder();
    if (IsInOwnError()) return order != 0 && GoToPowerState(order) == 0;  // only a restart ends it
    const TSAState& state = *GetCurrentState();
    switch (state.GetStateID()) {
        case STATE_STARTUP:
            return (!master->IsConnected() || master->GameID() <= 0) && FollowMaster() == 0;
        case STATE_PREPARE_CLIENT:  // it has asked what the station owes, and waits for the answer
            return state.OnExecuteCounter > 0 && FollowMaster() == 0;
        case STATE_CLOSE_BETS:
        case STATE_GAME_PAUSED:
            if (IsGameOver()) return 0;  // what is owed for it is paid first
            [[fallthrough]];
        case STATE_ALLOW_BETS:
        case STATE_GAME_ERROR:
        case STATE_DB_DISCONNECTED:
        case STATE_RPC_ERROR:
        case STATE_ONLINE_SYSTEM_ERROR:
            return FollowMaster() == 0 || EndsStation(master->GamePhase());
        default:
            return 0;
    }
}

// A master that restarts plays the same game again, and a cabinet that restarts with it would miss that.
int TGameSAObject::FollowMaster() {
    const int phase = master->GamePhase();
    return GoToPowerState(order == POWER_SHUTDOWN ? order : EndsStation(phase) ? 0 : phase);
}

int TGameSAObject::RoutePowerCommand(short phase) {
    return GoToPowerState(order != 0 ? order : EndsStation(phase) ? 0 : phase);
}

int TGameSAObject::GoToPowerState(int phase) {
    switch (phase) {
        case POWER_RESTART:
            return SetNext(new TStateRestart(*this));
        case POWER_RESTART_PLAYBOARDS:
            return SetNext(new TStateRestartPlaystation(*this));
        case POWER_POWERSAVE1:
            return SetNext(new TStatePowerSave1(*this));
        case POWER_POWERSAVE2:
            return SetNext(new TStatePowerSave2(*this));
        case POWER_SHUTDOWN:
            return SetNext(new TStateShutdown(*this));
        case POWER_REGULAR_DBSERVICE:
            return SetNext(new TStateRegularDBService(*this));
        case POWER_MONEY_COLLECT:
        case POWER_MONEY_COLLECT_DOORS_NOT_CLOSED:
            return SetNext(new TStateMoneyCollect(*this));
        default:
            return -1;
    }
}

std::string TGameSAObject::GetGamePhaseDescription(short phase) {
    // The master may take bets already while the station still joins the game, or ends its last one.
    const int state = GetCurrentState()->GetStateID();
    if (AreBetsOpen(phase) && state != STATE_ALLOW_BETS && state != STATE_GAME_PAUSED)
        phase = STARTING_GAME_STATE;
    if (EndingPhase != 0) phase = static_cast<short>(EndingPhase);
    const auto text = [&](const char* byDefault) {
        return pLangMessages ? pLangMessages->GetMessage2(phase, byDefault) : std::string(byDefault);
    };
    switch (phase) {
        case DOOR_OPEN_STATE:
            return text("GAME SUSPENDED: Door was open.") + OpenDoors(master->GamePhaseSubId());
        case POWER_POWERSAVE2:
            return text("ERROR: Power failure, shutting down") + " (remaining " +
                   MyUtils::int2str(master->GamePhaseSubId()) + "sec).";
        default:
            return text("");
    }
}

// --- Both of the station's database connections

void TGameSAObject::DisconnectDatabase() {
    pGameDBSrv->DBDisconnect();
    if (auto* pilot = pApplication->FindModule<TDBPilot>("DBPilot1")) pilot->dbDisconnect();
}

bool TGameSAObject::ReconnectDatabase() {
    const auto setting = [this](const char* name) { return pApplication->GetParam(name)->AsString(); };
    if (pGameDBSrv->DBConnect(setting("DBServer"), setting("DBPath"), setting("DBUser"), setting("DBPass")) !=
        0)
        return false;
    auto* pilot = pApplication->FindModule<TDBPilot>("DBPilot1");
    return !pilot || pilot->dbConnect() == 0;
}
