#include "station/game/round/round_states.h"

#include <cstdlib>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/state_automat.h"
#include "link/game_phases.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/game/bets/bet_cells.h"
#include "station/game/client/game_client.h"
#include "station/game/round/round_error_states.h"

using namespace brix2;

namespace {

constexpr uint32_t SETTLE_MS = 2000;
constexpr uint32_t REGISTRATION_TRIES = 4;
constexpr uint32_t UNREGISTRATION_TRIES = 6;
constexpr int LATEST_SAVE_MS = 600;
constexpr int NO_NUMBER = -1;

constexpr unsigned INFO = LS_GAME | LT_CRITICAL_INFO;
constexpr unsigned WARNING = LS_GAME | LT_WARNING;
constexpr unsigned MESSAGE = LS_GAME | LT_CONSOLE_MESSAGE;

std::string NumberText(int number) {
    return number == NUMBER_DOUBLE_ZERO ? "00" : std::to_string(number);
}

}  // namespace

// --- 1

int TStateStartup::OnEnter() {
    SetStateID(STATE_STARTUP, "Startup Client SA...");
    Raise("SAStartupEnter");
    Client().DenyBets();
    Log(LT_CONSOLE_MESSAGE, "Waiting communication with wheelhost...");
    return ShowWhatPlayerHas();
}

// The master may stay away for long. A stake that a power cut has left with the wheel lies on the table until
// then: whoever cashed out without it would leave it to the next one.
int TStateStartup::ShowWhatPlayerHas() {
    const bool areCreditsKnown = Client()._getClientCredit() == 0;
    const int stored = Client().GetClientBetCredit() != 0 || Client().RegGameId <= 0
                           ? 0
                           : Database().HasClientBets(StationAddress(), Client().RegGameId);
    isStakeKnown = areCreditsKnown && (stored == 0 || (stored > 0 && Client().RecoverBets() >= 0));
    return 0;
}

int TStateStartup::OnExecute() {
    if (!isStakeKnown && IsNowAndThen()) ShowWhatPlayerHas();
    if (!Master().IsConnected()) return 0;
    round.RegisteredGameID = Master().GameID();
    if (round.RegisteredGameID <= 0 || Master().GamePhase() == GAME_INIT_STATE) return 0;
    return GoTo<TStatePrepareClient>();
}

int TStateStartup::OnExit() {
    Raise("SAStartupExit");
    Log(LT_CONSOLE_MESSAGE, "Communication      OK.");
    Log(LT_CONSOLE_MESSAGE, "Game_ID            OK.");
    return 0;
}

// --- 2

int TStatePrepareClient::OnCreate() {
    BetsOnTable = Client().PrepareForBets() <= 0;
    // Entered once more after the wait, and only then executed.
    round.SetNext(new TStateDelay(&round, SETTLE_MS));
    SetStateID(STATE_PREPARE_CLIENT, "Preparing client...");
    return 0;
}

int TStatePrepareClient::OnEnter() {
    Raise(Action::SAPrepareClientEnter);
    Client().DenyBets();
    return 0;
}

int TStatePrepareClient::OnExit() {
    return Raise("SAPrepareClientExit");
}

// What the database didn't answer may be money that is owed: nothing is decided without it.
int TStatePrepareClient::AskAgain() {
    if (!hasComplained)
        Log(LS_GAME | LT_ERROR,
            "The database does not tell what became of the last game. Asking until it does.");
    hasComplained = true;
    return 0;
}

// Chips lay on the board when the line went, and the database never got them.
void TStatePrepareClient::TellOfLostBets() {
    if (BetsOnTable) Raise(Action::ClientBetsTooLate);
}

int TStatePrepareClient::OnExecute() {
    if (!IsNowAndThen()) return 0;
    if (OnExecuteCounter == 1) Log(LT_CONSOLE_MESSAGE, "Preparing the client...");
    const int game = Database().IsClientInGame(StationAddress());
    if (game < 0) return AskAgain();
    Client()._getClientCredit();  // what the player had is what he has again
    round.RegisteredGameID = game;
    if (game == 0) {
        Log(MESSAGE, "Client is ready.");
        TellOfLostBets();
        return GoTo<TStateNewGameInit>();
    }
    // The answer to a registration may have been lost: the client must work on the same game.
    if (Client().RegGameId != game && Client().RegisterClient(game) != 0) return AskAgain();

    if (!std::exchange(hasToldPlayer, true)) {
        // Without a game it tells the player nothing: he has no bet to worry about.
        const bool hasBet = BetsOnTable || Database().HasClientBets(StationAddress(), game) != 0;
        Raise(Action::SAPrepareClientRecoverBets, hasBet ? game : 0);
        Log(WARNING, "I am registred in GID=%d.Master is playing GID=%d", game, Master().GameID());
    }
    // The master before the database: a game that it has left by then has got all the number it ever gets.
    const int16_t phase = Master().GamePhase();
    const int onMaster = Master().GameID();
    const bool isStopped = phase == GAME_INIT_STATE || (phase >= POWER_RESTART && onMaster == game);
    const bool isMasterPlaying = Master().IsConnected() && onMaster > 0 && !isStopped;
    const int number = Database().GetWinNumberForGame(game);
    if (number < NO_NUMBER) return AskAgain();
    if (number != NO_NUMBER) return PayWins(number);
    if (!isMasterPlaying) return 0;  // it may go on with the same ball
    if (onMaster != game) return ReturnStake();
    if (phase == GAME_PAUSED_STATE) return 0;  // with open bets or without
    return round.AreBetsOpen(phase) && round.AreBetsOpen(Master().GamePhase()) ? RecoverOpenGame()
                                                                               : RecoverClosedGame();
}

int TStatePrepareClient::RecoverOpenGame() {
    const int returned = Client().RestoreBetsCredit(true);
    if (returned < 0 && returned != BETS_TAKEN_BY_MACHINE) return AskAgain();
    Log(INFO, "Current GameID on master is %d and BETS ARE OPEN.", Master().GameID());
    Log(INFO, "Restoring bet_credit and going to AllowBets state.");
    if (returned == 0 || BetsOnTable) {
        round.Application().AddActionListener(
            Action::SAOpenBetsEnter, new TahMember<TGameClient, int>(&Client(), &TGameClient::PlaceBetsAgain,
                                                                     TActionHandler::ahtExecuteOnce));
    }
    return GoTo<TStateAllowBets>();
}

int TStatePrepareClient::RecoverClosedGame() {
    const int recovered = Client().RecoverBets();
    if (recovered < 0) return AskAgain();
    Log(INFO, "Current GameID on master is %d and BETS ARE CLOSED. ", Master().GameID());
    Log(INFO, "Recovering bets and going to bets closed state.");
    Log(INFO,
        recovered == 0 ? "Bets for game %d were successfuly recovered."
                       : "There are no bets for game %d saved in database.",
        round.RegisteredGameID);
    if (recovered != 0) {
        // Under another error's notice nobody would read it, and after that bets may be open again.
        if (round.RouteGameError(Master().GamePhase()) == 0) return 0;
        TellOfLostBets();
    }
    return GoTo<TStateCloseBets>();
}

// The game was given up: nobody will ever know its number.
int TStatePrepareClient::ReturnStake() {
    const int game = round.RegisteredGameID;
    const int won = Database().GetWinCreditForGame(StationAddress(), game);
    if (won < 0) return AskAgain();
    if (won > 0) {
        Log(WARNING, "It appears that wins were already calculated(%d).", won);
        Log(WARNING, "Bet_credit will not be restored from game %d.", game);
        Event("Recover:Wins were already calculated for game " + std::to_string(game) + ".");
        EndEvents();
    } else {
        const int returned = Client().RestoreBetsCredit(false);
        if (returned < 0 && returned != BETS_TAKEN_BY_MACHINE) return AskAgain();
        BetsOnTable = returned == 0 || (returned > 0 && BetsOnTable);
        TellOfLostBets();
        const int onMaster = Master().GameID();
        round.Application().WriteLog(MESSAGE, onMaster, "Can not get winnumber for game %d.", game);
        round.Application().WriteLog(LS_GAME | LT_ERROR, onMaster, "Calculation of wins is impossible.");
        Log(WARNING, "It seems that wins were not yet calculated for game %d.", game);
        Log(WARNING, "Restoring bet_credit from game %d.", game);
    }
    Log(WARNING, "Unregistering client from game %d.", game);
    return GoTo<TStateUnregisterFromGame>();
}

int TStatePrepareClient::PayWins(int number) {
    const int game = round.RegisteredGameID;
    const std::string text = NumberText(number);
    const int won = Database().GetWinCreditForGame(StationAddress(), game);
    if (won < 0) return AskAgain();
    if (won > 0) {
        Log(WARNING, "Wins were already calculated for game %d with winnumber %s; Unregistering....", game,
            text.c_str());
        return GoTo<TStateUnregisterFromGame>();
    }
    const int recovered = Client().RecoverBets();
    if (recovered < 0) return AskAgain();
    Log(WARNING, "Wins were not yet calculated for game %d; winnumber was %s.", game, text.c_str());
    Log(WARNING, "Will try to recover bets(if any) and try to calculate wins.");
    if (recovered != 0) {
        Log(INFO, "There are no unpaid bets for game %d saved in database.", game);
        TellOfLostBets();
        return GoTo<TStateUnregisterFromGame>();
    }
    Log(INFO, "Bets for game %d were successfuly recovered.", game);
    return GoTo<TStateCalculateWins>(static_cast<int16_t>(number));
}

// --- 3

int TStateNewGameInit::OnEnter() {
    SetStateID(STATE_NEW_GAME_INIT, "New Game Init");
    Raise(Action::SAGameInitEnter);
    Client().DenyBets();
    Log(LT_CONSOLE_MESSAGE, "Waiting for new game...");
    return 0;
}

int TStateNewGameInit::OnExecute() {
    round.RegisteredGameID = Master().GameID();
    const int16_t phase = Master().GamePhase();
    if (round.RoutePowerCommand(phase) == 0) return 0;
    if (round.RegisteredGameID <= 0 || !round.AreBetsOpen(phase)) return 0;
    Log(LT_CONSOLE_MESSAGE, "New game ID=%d started. Client OK.", round.RegisteredGameID);
    return GoTo<TStateRegisterInGame>();
}

int TStateNewGameInit::OnExit() {
    return Raise(Action::SAGameInitExit);
}

// --- 4

int TStateRegisterInGame::OnEnter() {
    SetStateID(STATE_REGISTER_IN_GAME, "Register In Game");
    Raise(Action::SARegisterInGameEnter);
    Log(LT_CONSOLE_MESSAGE, "Registering client in current game(%d)", round.RegisteredGameID);
    return Try();
}

int TStateRegisterInGame::Try() {
    if (Client().RegisterClient(round.RegisteredGameID) == 0) return GoTo<TStateAllowBets>();
    databaseWasAway = databaseWasAway || !Database().isConnected();
    return 0;
}

int TStateRegisterInGame::OnExecute() {
    if (OnExecuteCounter >= REGISTRATION_TRIES) return GoTo<TStateRegistrationError>(databaseWasAway);
    if (Master().GameID() != round.RegisteredGameID) round.Back();
    return Try();
}

int TStateRegisterInGame::OnExit() {
    Raise("SARegisterInGameExit");
    Log(LT_CONSOLE_MESSAGE, "Client registration OK. Game ID=%d", round.RegisteredGameID);
    return 0;
}

// --- 5

int TStateAllowBets::OnCreate() {
    SetStateID(STATE_ALLOW_BETS, "AllowBets");
    Client().PrepareForBets();
    return Raise(Action::SAOpenBetsCreate);
}

int TStateAllowBets::OnEnter() {
    Raise(Action::SAOpenBetsEnter);
    Client().AllowBets();
    Log(LT_CONSOLE_MESSAGE, "Bets are allowed.");
    return 0;
}

int TStateAllowBets::OnExecute() {
    const int16_t phase = Master().GamePhase();
    if (round.RouteGameError(phase) == 0) return 0;
    if (Master().GameID() != round.RegisteredGameID) return GoTo<TStateGameIDError>();
    return round.AreBetsOpen(phase) ? 0 : GoTo<TStateCloseBets>();
}

int TStateAllowBets::OnExit() {
    Raise("SAOpenBetsExit");
    Client().DenyBets();
    return 0;
}

// --- 6

int TStateCloseBets::OnCreate() {
    SetStateID(STATE_CLOSE_BETS, "CloseBets");
    Raise("SACloseBetsCreate");
    const TSAState* before = round.GetPreviousState();
    if (before && before->GetStateID() == STATE_PREPARE_CLIENT) return 0;  // they come from the database
    // All stations of the wheel close at once; their savings are spread.
    round.Application().RunOnceAfter(static_cast<uint32_t>(random() % LATEST_SAVE_MS + 1), &Client(),
                                     &TGameClient::SaveBets, "TGameClient::SaveBets, (random()%600)+1");
    return 0;
}

int TStateCloseBets::OnEnter() {
    Raise(Action::SACloseBetsEnter);
    Log(LT_CONSOLE_MESSAGE, "Bets are denied.");
    Client().DenyBets();
    return 0;
}

int TStateCloseBets::OnExecute() {
    const int16_t phase = Master().GamePhase();
    if (round.RouteGameError(phase) == 0) return 0;
    const int16_t number = Master().GameWinNumber();
    if (Master().GameID() != round.RegisteredGameID) return GoTo<TStateGameIDError>();
    if (number != NO_NUMBER) return GoTo<TStateCalculateWins>(number);
    // Open again, and long enough for the stake to come back and be placed anew.
    return phase == PREPARING_BALL_STATE || phase == BETS_OPEN_STATE ? GoTo<TStatePrepareClient>() : 0;
}

int TStateCloseBets::OnExit() {
    return Raise("SACloseBetsExit");
}

// --- 7

TStateCalculateWins::TStateCalculateWins(TGameSAObject& round, int16_t winNumber)
    : TRoundState(round), WinNumber(winNumber) {
    SetStateID(STATE_CALCULATE_WINS, "CalculateWins");
    if (WinNumber == NUMBER_DOUBLE_ZERO && !round.HasNumber(WinNumber))
        Log(LS_GAME | LT_ERROR,
            "ROULETTE IS NOT CONFIGURED TO USE DOUBLE ZERO!!! - please check configuration");
}

int TStateCalculateWins::OnCreate() {
    Raise(Action::SACalculateWinsCreate, WinNumber);
    const std::string number = NumberText(WinNumber);
    if (!round.HasNumber(WinNumber)) {
        Log(LS_GAME | LT_ERROR, "Can not calculate wins with WINNUMBER=%s", number.c_str());
        Log(WARNING, "Going into TILT state, station restart may be required...");
        return GoTo<TStateErrorCalculateWinTilt>();
    }
    Log(MESSAGE, "Calculating wins with WINNUMBER=%s", number.c_str());
    Client().DenyBets();
    return 0;
}

int TStateCalculateWins::OnExecute() {
    if (OnExecuteCounter < 2) return 0;
    Raise(Action::SACalculateWinsExecute, WinNumber);
    const unsigned connections = Database().ConnectionsMade;
    if (WinResult == 0) WinResult = Client().CalculateWins(WinNumber);
    if (WinResult >= 0) {
        Raise(Action::SACalculateWinsExecute2, WinNumber);
        return GoTo<TStateWaitForGuiDone>();
    }
    if (WinResult == STORED_BETS_UNKNOWN || !Database().isConnected() ||
        Database().ConnectionsMade != connections) {
        Log(WARNING, "The database was lost while the wins were paid. Recovering game %d when it is back.",
            round.RegisteredGameID);
        return GoTo<TStatePrepareClient>();
    }
    Log(LT_CRITICAL_ERROR, "Going into TILT state, station restart may be required...");
    return GoTo<TStateErrorTransferWinTilt>(-WinResult, ACCOUNT_CASHABLE);
}

int TStateCalculateWins::OnExit() {
    Raise(Action::SACalculateWinsExit, WinResult);
    Log(LT_CONSOLE_MESSAGE, "Done.");
    return 0;
}

// --- 8

int TStateWaitForGuiDone::OnEnter() {
    SetStateID(STATE_WAIT_FOR_GUI_DONE, "WaitForGUIDone");
    Raise("SAWaitGUIDoneEnter");
    Log(LT_CONSOLE_MESSAGE, "Waiting for GUI to finish...(%d)", round.RegisteredGameID);
    WaitStart = platform::Ticks();
    round.GUIAfterGameDone = false;
    return 0;
}

int TStateWaitForGuiDone::OnExecute() {
    const bool isScreenMissing = !round.Application().GetModuleByName("GUI1");
    if (isScreenMissing || round.GUIAfterGameDone ||
        MyUtils::IsTime(WaitStart, round.GUIWaitTimeoutMS, false))
        return GoTo<TStateUnregisterFromGame>();
    return Raise(Action::SAGUIWaitAfterGameDone);
}

int TStateWaitForGuiDone::OnExit() {
    Raise(Action::SAWaitGUIDoneExit);
    if (round.GUIAfterGameDone)
        Log(LT_CONSOLE_MESSAGE, "GUI done.");
    else
        Log(LT_CONSOLE_MESSAGE, "Waiting GUI Timeout! (%d)", round.RegisteredGameID);
    return 0;
}

// --- 9

int TStateUnregisterFromGame::OnEnter() {
    SetStateID(STATE_UNREGISTER, "UnregisterFromGame");
    Raise("SAUnregisterFromGameEnter");
    Log(LT_CONSOLE_MESSAGE, "Unregister from game(%d)", round.RegisteredGameID);
    return Try();
}

int TStateUnregisterFromGame::Try() {
    if (Client().UnregisterClient(round.RegisteredGameID) == 0) return GoTo<TStateNewGameInit>();
    databaseWasAway = databaseWasAway || !Database().isConnected();
    return 0;
}

int TStateUnregisterFromGame::OnExecute() {
    if (OnExecuteCounter >= UNREGISTRATION_TRIES) return GoTo<TStateUnregisterError>(databaseWasAway);
    return Try();
}

int TStateUnregisterFromGame::OnExit() {
    Raise(Action::SAUnregisterFromGameExit);
    Log(LT_CONSOLE_MESSAGE, "Unregister OK.");
    return 0;
}
