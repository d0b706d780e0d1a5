#include <climits>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "link/game_phases.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/booking_news.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client_object.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

constexpr uint32_t SHOW_LAST_GAME_TIME = 4000;  // ms after bets open

std::string TimeOfGame(int gameId) {
    return "Time: " + MyUtils::GetCurrentTimeStampString() + " GameID:" + MyUtils::int2str(gameId);
}

}  // namespace

int TGameClientObject::PrepareForBets() {
    // What is stored stays the player's bet until its game is settled: he can't cash out and leave it behind.
    const int stored = cSavedBetCredit == 0 ? 0 : pGameDBSrv->HasClientBets(StationAddress(), RegGameId);
    if (stored == 0) cSavedBetCredit = 0;
    // Those of a finished game stay on the board to be seen, and nobody asked for them to be played again.
    const bool areBetsInPlay = onTable.Sum() != 0 || stored > 0;
    const TMoneyInPlay money = MoneyInPlay();
    // It asks whether the bets still play: what lies on the table is forgotten after it.
    if (pBets->clearBetsNewGame() == 0 && areBetsInPlay) moneyOfTakenBets = money;
    undoHistory->ClearHistory();
    onTable = {};
    betsCloseUnknown = false;
    master->SetStakeWaits(false);
    connectionsAtBets = pGameDBSrv->ConnectionsMade;
    OnFunctionPendingClear();
    if (StartPlayCredit != 0) StartPlayCredit = GetClientPlayCredit();
    BalanceAtBetsOpen = BalanceAtBetsClose = BalanceAfterGame = -1;
    TableBetValue = TableWinValue = 0;
    pBets->clearWins();
    SetCurrentBet(-1, -1);
    return moneyOfTakenBets ? 0 : 1;
}

int TGameClientObject::RegisterClient(long gameId) {
    const int result = pGameDBSrv->RegisterClient(StationAddress(), gameId, GetClientPlayCredit(),
                                                  pLangMessages->CurrentLangID);
    if (result != 0) {
        pApplication->WriteLog(
            LT_ERROR, RegGameId,
            "Trying to register in game %ld, but seems that I am(%s) already registred in %d! Return CODE:%d",
            gameId, StationAddress().c_str(), RegGameId, result);
        return -3;
    }
    if (CreditSelectRequest) {
        CreditSelectRequest = false;
        Raise(Action::VirtualCreditSelectShow);
    }
    cWinCredit = 0;
    moneyOfTakenBets.reset();
    RegGameId = LastValidGameId = static_cast<int>(gameId);
    HasValueOfCreditChanged();
    return 0;
}

int TGameClientObject::UnregisterClient(long gameId) {
    if (gameId != RegGameId)
        pApplication->WriteLog(
            LT_WARNING, RegGameId,
            "Trying to unregister from game %ld, should be %d. Trying to unregister anyway...", gameId,
            RegGameId);
    const int result = pGameDBSrv->UnregisterClient(StationAddress(), gameId);
    if (result != 0 && result != -2) return result;
    RegGameId = cSavedBetCredit = 0;
    return 0;
}

void TGameClientObject::AllowBets() {
    pApplication->RunOnceAfter(SHOW_LAST_GAME_TIME, this, &TGameClientObject::clearWinCreditsDelayed,
                               "TGameClientObject::clearWinCreditsDelayed, 4000");
    BetsAllowed = true;
    if (isLeaving && GetClientBetCredit() == 0) TellThatPlayerLeft();  // his stake was given back
    Event("BetsOpen:" + TimeOfGame(RegGameId));
    Event("BetsOpen:Balance: " + CreditText(GetPlayerBalance()), GetClientPlayCredit());
    EndEvents();
    BalanceAtBetsOpen = GetPlayerBalance();
    if (!CanBet()) StartPlayCredit = 0;
    OfferChoice();
}

bool TGameClientObject::CanBet() {
    const int credit = GetClientPlayCredit();
    // The last credits may be allowed below the minimum, if they are whole ones on the screen.
    const bool mayBetLess = IgnoreMinimalBetIfNoBalance != 0 && credit % GetVirtualCreditCoefficient() == 0;
    return GetClientBetCredit() != 0 || IsEnoughToBet(credit) || mayBetLess;
}

void TGameClientObject::DenyBets() {
    if (std::exchange(BetsAllowed, false)) betsDeniedAt = platform::Ticks();
    if (HighestAwaitedNumber >= 0) OnFunctionPendingClear();
}

void TGameClientObject::clearWinCreditsDelayed() {
    if (BetsAllowed) cWinCredit = 0;  // in a very short game it's this game's win by now
}

// --- Bets close: the credits on the table become the wheel's and the grid is stored, or nothing of it
// happens

bool TGameClientObject::AreBetsClosing() {
    return !isRoundInError && onTable.Sum() > 0 && master->GamePhase() == WAITING_WIN_NUMBER_STATE;
}

void TGameClientObject::RefuseBets(const char* action, int data) {
    EndEvents();
    ClearTable();
    _getClientCredit();
    if (!betsCloseUnknown) {  // in the game's picture, too, there was no bet
        TableBetValue = 0;
        BalanceAtBetsClose = GetPlayerBalance();
    }
    Raise(Action::ForceHistoryImageInCurrentGame);  // a player without a stake would get none
    Raise(action, data);
}

// While the station was, a twin may have played the game in its name.
bool TGameClientObject::WasCutOff() {
    pGameDBSrv->InTransaction([] { return RET_OK; });  // a lost connection shows when it is used
    return pGameDBSrv->ConnectionsMade != connectionsAtBets;
}

int TGameClientObject::BookBets(TClosingBets& bets, bool& isStored) {
    return pGameDBSrv->InTransaction([&] {  // which may run again
        const auto stake = static_cast<unsigned long>(bets.Cashable + bets.Playable);
        bets.RefusedAccount = 0;
        bets.WasCutOff = pGameDBSrv->ConnectionsMade != connectionsAtBets;
        pCounterSystem->IncrementBetsCounters(stake);
        pCounterSystem->IncrementCounter(COUNTER_RESTRICTED_BETS, bets.Playable);
        pCounterSystem->IncrementCounter(COUNTER_GAMES, 1);
        pCounterSystem->IncrementCounter(COUNTER_GAMES_SINCE_POWER_UP, 1);
        pCounterSystem->IncrementCounter(COUNTER_GAMES_SINCE_DOOR_CLOSED, 1);
        const int saved = pGameDBSrv->SaveClientBets(StationAddress(), RegGameId, bets);
        if (saved == 0 && Jackpot()) Jackpot()->EnterBet(RegGameId, static_cast<int>(stake));
        isStored = saved == 0;
        return saved;
    });
}

// Who closed his bets in time has only waited for the database since.
std::string TGameClientObject::WhyTooLate(const TClosingBets& bets, bool isStored) const {
    const int64_t closedMsAgo = platform::Ticks() - betsDeniedAt;
    const int64_t behindMs = bets.ClosedMsAgo - closedMsAgo;
    if (isStored || (behindMs <= 1000 * bets.TooLateSeconds && bets.ClosedMsAgo > 0))
        return "The database answered too slowly: this station closed them " + std::to_string(closedMsAgo) +
               " ms ago.";
    return "By the database's clock they were closed " + std::to_string(behindMs) +
           " ms before this station closed them. Someone may be cheating, or the clock was set.";
}

void TGameClientObject::TellOfMissingCredits(int account, int credits, int result) {
    const bool isCashable = account == ACCOUNT_CASHABLE;
    Event(std::string("BetsClose:ERROR:Player does not have enough ") +
              (isCashable ? "cashable " : "playable ") + CreditWord() + ".",
          GetClientPlayCredit());
    if (isCashable)
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "SaveBets. Can not execute transfer_credit for cashable "
                               "bets(cBetCreditCashable=%d). Result=%d",
                               credits, result);
    else
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "SaveBets. Can not execute transfer_credit for playable "
                               "bets(cBetCreditPlayable=%d, cCreditPlayable=%d). Result=%d",
                               credits, balance.Playable, result);
    pApplication->WriteLog(LT_CRITICAL_ERROR, "SaveBets. Bets cleared...");
}

int TGameClientObject::SaveBets() {
    const TCredits bets = onTable;
    const int total = bets.Sum();
    Event("BetsClose:" + TimeOfGame(RegGameId));
    Event("BetsClose:PlayerBET: " + CreditText(total), total);
    Event("BetsClose:Balance: " + CreditText(GetPlayerBalance() - total), GetClientPlayCredit());
    SetCurrentBet(-1, -1);
    gameHistory->CreateSnap(RegGameId, true);
    BalanceAtBetsClose = GetPlayerBalance() - total;
    TableBetValue = total;
    master->SetStakeWaits(total > 0 && total >= BetMinPB);
    if (total <= 0) return 0;
    isNobodyHere = isStakeDeserted = false;
    lastPlayedAt = platform::Ticks();  // also with bets that are refused

    if (total < BetMinPB) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "SaveBets, minimal bet not reached by player(%d<%d).  Bets cleared.", total,
                               BetMinPB);
        Event("BetsClose:ERROR:Player did not reach table min bet(" + MyUtils::int2str(total) + "<" +
              MyUtils::int2str(BetMinPB) + ").");
        Event("BetsClose:ERROR:Bets were restored to player balance.");
        pBets->clearBetsNewGame();  // REPEAT brings them back, and he adds to them
        RefuseBets(Action::ClientBetsTableMINLimited, BetMinPB);
        return 0;
    }

    TClosingBets closing;
    closing.Cashable = bets.Cashable;
    closing.Playable = bets.Playable;
    closing.TooLateSeconds = BetCloseCheckTime;
    bool isStored = false;
    const int result = BookBets(closing, isStored);
    const bool hasDatabaseAnswered = result == 0 || closing.RefusedAccount != 0 ||
                                     result == TGameDBSrv::OTHERS_ARE_STORED ||
                                     result == TGameDBSrv::TOO_LATE;
    master->SetStakeWaits(!hasDatabaseAnswered);
    if (result != 0 && pBets->clearBetsNewGame() == 0) moneyOfTakenBets = MoneyInPlay();
    if (closing.RefusedAccount != 0) {
        TellOfMissingCredits(closing.RefusedAccount,
                             closing.RefusedAccount == ACCOUNT_CASHABLE ? bets.Cashable : bets.Playable,
                             result);
        RefuseBets(Action::ClientBetsTooLate);  // no chips go without a word
        return 0;
    }
    if (result == TGameDBSrv::OTHERS_ARE_STORED) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "SaveBets. Others are stored in this station's name and play. Bets cleared.");
        betsCloseUnknown = true;
        RefuseBets(Action::ClientBetsTooLate);
        return 0;
    }
    if (result == TGameDBSrv::TOO_LATE) {
        const std::string reason = WhyTooLate(closing, isStored);
        pApplication->WriteLog(LT_WARNING, RegGameId,
                               "TOO LATE for saving bets in game(%d). Clearing table(%d %s)! %s", RegGameId,
                               total, CreditWord().c_str(), reason.c_str());
        Event("BetsClose:ERROR:TOO LATE for placing bets in game " + MyUtils::int2str(RegGameId));
        Event("BetsClose:ERROR:Clearing all bets. " + reason);
        RefuseBets(Action::ClientBetsTooLate);
        return 0;
    }
    if (result != 0) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId, "SaveBets. Can not save client bets. Result=%d",
                               result);
        // Every step was done and only the end failed: the database may have kept it all the same.
        const int stored = isStored ? PutStoredBetsOnBoard(nullptr, nullptr) : 1;
        if (stored != 0) {
            betsCloseUnknown = stored < 0;
            RefuseBets(betsCloseUnknown ? Action::ClientBetsUnknown : Action::ClientBetsTooLate);
            return result;
        }
        moneyOfTakenBets.reset();
    }

    cSavedBetCredit = total;
    onTable = {};
    connectionsAtBets = pGameDBSrv->ConnectionsMade;
    _getClientCredit();
    pApplication->WriteLog(LT_CONSOLE_MESSAGE, RegGameId,
                           "Saved bets to database for game(%d); amount=%d %s.", RegGameId, pBets->Count(),
                           CreditWord().c_str());
    EndEvents();
    Raise(Action::ClientAfterBet);
    return 0;
}

// --- Wins

int TGameClientObject::CalculateWins(int number) {
    master->SetStakeWaits(false);
    if (!BetCells(IsDoubleZero).HasNumber(number)) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "CalculateWins. There is no number %d on this wheel.", number);
        return -1;
    }
    if (betsCloseUnknown || WasCutOff()) {
        const int recovered = RecoverBets();
        if (recovered < 0) {
            pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                                   "CalculateWins. Can not tell whether the bets of game %d were saved.",
                                   RegGameId);
            return STORED_BETS_UNKNOWN;
        }
        if (std::exchange(betsCloseUnknown, false) && recovered > 0) RefuseBets(Action::ClientBetsTooLate);
    }
    if (onTable.Sum() != 0) {
        pApplication->WriteLog(
            LT_CRITICAL_ERROR, RegGameId,
            "CalculateWins. %d credits on the table were never saved for game %d. Bets cleared.",
            onTable.Sum(), RegGameId);
        ClearTable();
        Raise(Action::ClientBetsTooLate);
    }

    const int win = pBets->Calculate(number);
    cWinCredit = TableWinValue = cLastWin = win;
    cLastBet = GetClientBetCredit();
    if (cLastBet != 0) lastPlayedAt = platform::Ticks();
    BalanceAfterGame = GetPlayerBalance();
    onTable = {};

    const TMoneyMove move = MoveMoney([&](TMoneyMove&) {
        if (win != 0) {
            if (const int transfer = TransferWin("Roulette", win, ACCOUNT_CASHABLE, RegGameId))
                return transfer;
        }
        if (const int settled = pGameDBSrv->SettleClientBets(StationAddress(), RegGameId)) return settled;
        return pCounterSystem->IncrementCounter(win > 0 ? COUNTER_GAMES_WON : COUNTER_GAMES_LOST, 1);
    });
    const int result = move.Result;
    if (result < 0) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "CalculateWins. Can not execute transfer_credit for wins. Result=%d", result);
        if (win != 0) return -win;
        if (!pGameDBSrv->isConnected() || pGameDBSrv->ConnectionsMade != connectionsAtBets) return -1;
    }
    cSavedBetCredit = 0;
    if (std::exchange(isLeaving, false) && !HasWholeCoin(GetPlayerBalance())) TellThatPlayerLeft();
    if (CheckBetsBoardCompatibility() == 0)
        pApplication->WriteLog(
            LT_WARNING, RegGameId,
            "Some bets were placed that can not be displayed on current view(table/track).");
    HandpayAboveCeiling(move.Before, win);

    Event("GameFinish:" + TimeOfGame(RegGameId));
    Event("GameFinish:PlayerWIN: " + CreditText(win), win);
    const int notYetRead = CreditPollEnabled ? 0 : win;
    BalanceAfterGame = GetPlayerBalance() + notYetRead;
    Event("GameFinish:Balance: " + CreditText(BalanceAfterGame), GetClientPlayCredit() + notYetRead);
    EndEvents();
    return static_cast<int>(CreditToVirtualCredit(win));
}

int TGameClientObject::WinCreditsPayin(std::string source, unsigned int credits, int gameId) {
    if (credits == 0 || credits > INT_MAX) return RET_PARAM_ERROR;
    const int win = static_cast<int>(credits);
    const TMoneyMove move = MoveMoney([&](TMoneyMove&) {
        return TransferWin(source, win, WinCreditType, gameId != 0 ? gameId : RegGameId);
    });
    if (move.Result == 0) TBookingNews::Announce([=] { HandpayAboveCeiling(move.Before, win); });
    return move.Result;
}

int TGameClientObject::TransferWin(const std::string& source, int credits, int account, int gameId) {
    if (const int counted = pCounterSystem->IncrementWinsCounters(credits)) return -std::abs(counted);
    const int transfer =
        pGameDBSrv->ClientCreditTransfer(source, gameId, WheelAddress(), StationAddress(), credits, account);
    return -std::abs(transfer);
}

void TGameClientObject::HandpayAboveCeiling(int balanceBefore, int credits) {
    const long long after = 0LL + balanceBefore + credits;
    if (credits == 0 || MaxCreditsBalance == 0 || after <= MaxCreditsBalance) return;
    const std::string word = CreditWord();
    pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                           "Credit balance(%lld %s) exceeds MaxCreditsBalance(%d %s). Won amount is %d %s.",
                           after, word.c_str(), MaxCreditsBalance, word.c_str(), credits, word.c_str());
    // A hand pay that waits already has what was above the limit before.
    const long long excess = after - MaxCreditsBalance;
    RequestHandpay(
        static_cast<int>(ClientLock == LOCK_HANDPAY_PENDING ? std::min<long long>(excess, credits) : excess));
}
