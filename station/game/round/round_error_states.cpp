#include "station/game/round/round_error_states.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/game/client/game_client.h"
#include "station/game/round/round_states.h"

using namespace brix2;

namespace {

constexpr unsigned MESSAGE = LS_GAME | LT_CONSOLE_MESSAGE;
constexpr unsigned WARNING = LS_GAME | LT_WARNING;
constexpr unsigned CRITICAL = LS_GAME | LT_CRITICAL_ERROR;

constexpr char PAID_BY_RESTART[] = "It pays what was won: do not pay that by hand as well.";

std::string Now() {
    return MyUtils::GetCurrentTimeStampString();
}

}  // namespace

// --- 200: the interrupted state goes on afterwards

int TStateGamePaused::OnEnter() {
    SetStateID(STATE_GAME_PAUSED, "GamePaused");
    Event("Game:Paused at " + Now() + ".");
    Log(MESSAGE, "The game is paused.");
    return Raise(Action::SAEnterGamePaused);
}

int TStateGamePaused::OnExecute() {
    if (IsNowAndThen()) Raise("SAOnGamePaused");
    return round.IsGameError(Master().GamePhase()) ? 0 : round.Back();
}

int TStateGamePaused::OnExit() {
    Event("Game:Resumed at " + Now() + ".");
    EndEvents();
    Raise("SAExitGamePaused");
    Log(MESSAGE, "Game was resumed. Exiting game error state...");
    return 0;
}

// --- 201

int TStateGameError::OnEnter() {
    SetStateID(STATE_GAME_ERROR, "GameError");
    const int phase = Master().GamePhase();
    Log(MESSAGE, "Game error detected. Error code %d.", phase);
    Log(MESSAGE, "Waiting for the error to be solved.");
    if (Master().IsConnected()) {
        Event("Game:Error at " + Now() + ". Code: " + MyUtils::itos(phase));
    } else {
        Event("Game:Communication error at " + Now() + ".");
        Log(MESSAGE, "Communication error with wheelhost.");
    }
    return Raise(Action::SAEnterErrorGameError);
}

int TStateGameError::OnExecute() {
    if (IsNowAndThen()) Raise("SAOnGameError");
    if (!Master().IsConnected()) CommunicationLost = true;
    if (round.IsGameError(Master().GamePhase())) return 0;
    return CommunicationLost ? GoTo<TStateStartup>() : GoTo<TStatePrepareClient>();
}

int TStateGameError::OnExit() {
    Event("Game:Error solved at " + Now() + ".");
    EndEvents();
    Log(WARNING, "Game error solved on master. Going to PREPARE_CLIENT state.");
    return Raise(Action::SAExitErrorGameError);
}

// --- 202

int TStateRegistrationError::OnEnter() {
    SetStateID(STATE_REGISTRATION_ERROR, "RegistrationError");
    Log(LS_GAME | LT_ERROR, "The client can not register in game %d.", round.RegisteredGameID);
    Raise(Action::SAEnterErrorClientRegistration);
    return Decide();
}

int TStateRegistrationError::Decide() {
    const int game = Database().IsClientInGame(StationAddress());
    if (game < 0) {
        databaseWasAway = true;
        return 0;
    }
    if (game > 0) Log(WARNING, "Seems that the client is still registred in game %d.", game);
    if (game > 0 || databaseWasAway) {
        databaseWasAway = false;
        Log(WARNING, "Going to PrepareClientState to try fixing the problem.");
        return GoTo<TStatePrepareClient>();
    }
    Log(CRITICAL, "Client is not registred in any game. It seems like a database error.");
    Log(CRITICAL, "A roulette RESTART may solve this problem.");
    return 0;
}

int TStateRegistrationError::OnExecute() {
    // A station that stood still may have asked for a game that was closed meanwhile: the next one takes it.
    if (Master().IsConnected() && Master().GameID() > 0 && Master().GameID() != round.RegisteredGameID)
        GoTo<TStatePrepareClient>();
    else if (databaseWasAway && IsNowAndThen())
        Decide();
    return Raise(Action::SAOnRegistrationError);
}

int TStateRegistrationError::OnExit() {
    return Raise(Action::SAExitErrorClientRegistration);
}

// --- 203

int TStateUnregisterError::OnEnter() {
    SetStateID(STATE_UNREGISTER_ERROR, "UN_RegistrationError");
    Log(CRITICAL, "The client can not unregister from game %d.", round.RegisteredGameID);
    Raise(Action::SAEnterErrorClientUnregister);
    return Decide();
}

int TStateUnregisterError::Decide() {
    const int game = Database().IsClientInGame(StationAddress());
    if (game < 0) {
        databaseWasAway = true;
        return 0;
    }
    if (databaseWasAway || (game > 0 && game != round.RegisteredGameID)) {
        databaseWasAway = false;
        if (game > 0) Log(WARNING, "The client is registred in %d. Trying to unregister...", game);
        // Another game is that of a twin which was switched off: its bets may not be settled yet.
        if (game > 0 && game != round.RegisteredGameID) return GoTo<TStatePrepareClient>();
        return GoTo<TStateUnregisterFromGame>();
    }
    if (game > 0)
        Log(CRITICAL, "Client is still registred in %d. It seems like a database error.", game);
    else
        Log(CRITICAL, "Client is not registred in any game. It seems like a database error.");
    Log(CRITICAL, "A roulette RESTART may solve this problem.");
    return 0;
}

int TStateUnregisterError::OnExecute() {
    if (!IsNowAndThen()) return 0;
    if (databaseWasAway) Decide();
    return Raise(Action::SAOnUnregisterError);
}

int TStateUnregisterError::OnExit() {
    return Raise(Action::SAExitErrorClientUnregister);
}

// --- 204

int TStateGameIDError::OnEnter() {
    SetStateID(STATE_GAME_ID_ERROR, "GameIDError");
    Log(CRITICAL, "GameID error! Master is playing GID=%d, Iam reg. in GID=%d.", Master().GameID(),
        round.RegisteredGameID);
    return Raise(Action::SAEnterErrorGameID);
}

int TStateGameIDError::OnExecute() {
    Raise(Action::SAOnGameIDError);
    return GoTo<TStateStartup>();
}

int TStateGameIDError::OnExit() {
    Log(WARNING, "Clearing bets and going to prepare client state...");
    return Raise(Action::SAExitErrorGameID);
}

// --- 205

int TStateErrorDbDisconnect::OnEnter() {
    SetStateID(STATE_DB_DISCONNECTED, "ErrorDBDisconnect");
    Log(CRITICAL, "Database error!. Disconnecting from database. Wheelhost will try to repair...");
    Raise(Action::SAEnterErrorRepairDB);
    round.DisconnectDatabase();
    return 0;
}

int TStateErrorDbDisconnect::OnExecute() {
    if (!IsNowAndThen()) return 0;
    Raise(Action::SAOnRepairDBError);
    if (round.IsGameError(Master().GamePhase()) || !round.ReconnectDatabase()) return 0;
    return GoTo<TStatePrepareClient>();
}

int TStateErrorDbDisconnect::OnExit() {
    return Raise(Action::SAExitErrorRepairDB);
}

// --- 206

int TStateErrorCalculateWinTilt::OnEnter() {
    SetStateID(STATE_CALCULATE_WIN_TILT, "ErrorCalculateWinTilt");
    Log(CRITICAL, "Can not calculate wins. Check that Single/Double zero is properly configured.");
    Log(CRITICAL, "Player has %d credits on the table of game %d.", Client().GetClientBetCredit(),
        round.RegisteredGameID);
    Log(CRITICAL, "Station restart is required to continue from this error.");
    Log(CRITICAL, PAID_BY_RESTART);
    Raise(Action::SAEnterErrorCalculateWinTilt);
    Event("Game:Error at " + Now());
    Event("Game:Can not calculate wins with winnumber 00.");
    Event("Game:Station restart is required to solve this error.");
    Event(std::string("Game:") + PAID_BY_RESTART);
    EndEvents();
    return 0;
}

int TStateErrorCalculateWinTilt::OnExecute() {
    return IsNowAndThen() ? Raise(Action::SAOnCalculateWinTilt) : 0;
}

// --- 207

int TStateErrorTransferWinTilt::OnEnter() {
    SetStateID(STATE_TRANSFER_WIN_TILT, "ErrorTransferWinTilt");
    const std::string won =
        MyUtils::int2str(Amount) + " base account credits of type " + MyUtils::itos(CreditType) + ".";
    Log(CRITICAL, "Can not transfer won amount to players account.");
    Log(CRITICAL, "Player won %s", won.c_str());
    Log(CRITICAL, "Station restart is required to continue from this error.");
    Log(CRITICAL, PAID_BY_RESTART);
    Raise(Action::SAEnterErrorTransferWinTilt);
    Event("Game:Error at " + Now());
    Event("Game:Can not tranfer wins amount to player.");
    Event("Game:Won " + won);
    Event("Game:Station restart is required to solve this error.");
    Event(std::string("Game:") + PAID_BY_RESTART);
    EndEvents();
    return 0;
}

int TStateErrorTransferWinTilt::OnExecute() {
    return IsNowAndThen() ? Raise(Action::SAOnTransferWinTilt) : 0;
}

// --- 208

int TStateRPCError::OnEnter() {
    SetStateID(STATE_RPC_ERROR, "RPC_Error");
    Event("Game:Communication error at " + Now() + ".");
    Log(MESSAGE, "Communication error with wheelhost(RPC).");
    return Raise(Action::SAEnterErrorRPCError);
}

int TStateRPCError::OnExecute() {
    if (IsNowAndThen()) Raise("SAOnRPCError");
    return Master().IsConnected() ? GoTo<TStateStartup>() : 0;
}

int TStateRPCError::OnExit() {
    Event("Game:Communication OK at " + Now() + ".");
    EndEvents();
    Log(WARNING, "Communication OK with wheelhost(RPC). Going to STATE_STARTUP.");
    return Raise(Action::SAExitErrorRPCError);
}

// --- 209

int TStateOnlineCommunicationError::OnEnter() {
    SetStateID(STATE_ONLINE_SYSTEM_ERROR, "OnlineSystemCommunicationError");
    Log(MESSAGE, "Online system communication error. Locking Game SA.");
    Log(MESSAGE, "Waiting for communication to be reestabilished.");
    return Raise(Action::SAEnterErrorOnlineSystemCommunicationError);
}

int TStateOnlineCommunicationError::OnExecute() {
    if (IsNowAndThen()) Raise(Action::SAOnOnlineSystemCommunicationError);
    if (!Master().IsConnected()) CommunicationLost = true;
    if (round.OnlineCommunicationError) return 0;
    return CommunicationLost ? GoTo<TStateStartup>() : GoTo<TStatePrepareClient>();
}

int TStateOnlineCommunicationError::OnExit() {
    Event("Game:Online Comm OK at " + Now() + ".");
    EndEvents();
    Log(WARNING, "Online system communication OK. Going to PREPARE_CLIENT state.");
    return Raise(Action::SAExitErrorOnlineSystemCommunicationError);
}
