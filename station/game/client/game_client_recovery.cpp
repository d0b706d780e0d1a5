#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "link/game_phases.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client_object.h"
#include "station/game/counters/counter_system.h"
#include "station/screen/board_graphics.h"

using namespace brix2;

namespace {

// Nobody takes the player's credits away under such a lock.
bool LeavesCreditsAlone(int lock) {
    return lock == LOCK_NONE || lock == LOCK_HANDPAY_REQUESTED || lock == LOCK_BILL_ACCEPTOR_ERROR ||
           lock == LOCK_DOOR_OPEN;
}

}  // namespace

// The database service hands every stored cell to AddBet. They were paid for when they were saved: neither
// credit nor locks nor today's limits have a say.
int TGameClientObject::PlaceStoredBet(int x, int y, int credits) {
    const int refused = pBets->addBetXY(x, y, credits);
    if (refused == 0 && Board()) Board()->setBet(x, y, pBets->getBet(x, y));
    return refused;
}

int TGameClientObject::PutStoredBetsOnBoard(int64_t* creditsAtSave, int64_t* storedSum) {
    if (pBets->Count() != 0) ClearTable();
    placer = EPlacer::STORED_BETS;
    pBets->LimitsEnabled = pBets->MinimalEnabled = false;
    const int result = pGameDBSrv->RestoreClientBets(StationAddress(), RegGameId, creditsAtSave, storedSum);
    pBets->LimitsEnabled = pBets->MinimalEnabled = true;
    placer = EPlacer::PLAYER;
    if (result != 0 && pBets->Count() != 0) ClearTable();
    if (result > 0) {  // whatever is still shown as bet isn't
        cSavedBetCredit = 0;
        Raise(Action::ClientClearBets);
    }
    return result;
}

int TGameClientObject::RestoreBetsCredit(bool keepBets) {
    const std::string game = MyUtils::int2str(RegGameId);
    Event("Recover:Restoring bet credit for game " + game + " if any..");
    int64_t creditsAtSave = 0;
    int64_t storedSum = 0;
    const int stored = PutStoredBetsOnBoard(&creditsAtSave, &storedSum);
    if (stored != 0) {
        if (stored < 0)
            pApplication->WriteLog(LT_WARNING, RegGameId,
                                   "Error reading bets from database for game(%d); result=%d.", RegGameId,
                                   stored);
        Event(stored < 0 ? "Recover:Error reading bets for game " + game + "."
                         : "Recover:No bets for game " + game + ".");
        EndEvents();
        return stored;
    }

    const int count = pBets->Count();
    // Less than when bets closed: he was paid and has left, perhaps before a restart. His stake stays as
    // credit, and isn't bet again.
    const bool hasLeft = isLeaving || GetPlayerBalance() < creditsAtSave;
    if (hasLeft) moneyOfTakenBets.reset();
    onTable = {};
    cSavedBetCredit = 0;
    Raise(Action::ClientClearBets);
    if (!keepBets) pBets->BtnClearBets();
    // Kept bets are placed anew, and paid for, when bets open; until then no chip may look like a bet.
    if (Board()) Board()->clearChips();

    cLastWin = count == storedSum ? count : 0;  // as the meters have it
    if (count != storedSum) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "Credit check failed! AtBetsSave=%lld, AtBetCreditUndo=%d.",
                               static_cast<long long>(storedSum), count);
        Event("Recover:Credit check failed!");
        Event("AtBetsSave=" + MyUtils::int2str(storedSum) + " AtBetUndo=" + MyUtils::int2str(count));
        Event("Recover:CREDITS TAKEN BY MACHINE=" + MyUtils::int2str(storedSum) + ".");
        EndEvents();
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId, "%lld %s taken by machine.",
                               static_cast<long long>(storedSum), CreditWord().c_str());
        return BETS_TAKEN_BY_MACHINE;
    }

    const std::string client = StationAddress();
    const std::string wheel = WheelAddress();
    const int result = pGameDBSrv->InTransaction([&] {
        if (count > 0) {
            const int transfer = pGameDBSrv->ClientCreditTransfer("Bet Restore", RegGameId, wheel, client,
                                                                  count, ACCOUNT_CASHABLE);
            if (transfer != 0) return transfer < 0 ? transfer : RET_TRANSACTION_ERROR;
            // The bet was counted when it was saved: the refund balances the meters like a win.
            pCounterSystem->IncrementWinsCounters(count);
        }
        if (Jackpot()) Jackpot()->TakeBetBack(RegGameId);
        // Whoever keeps his bets for an open game takes the stake back no later than others may bet.
        return pGameDBSrv->EraseClientBets(client, RegGameId, keepBets ? BetCloseCheckTime : 0) == 0
                   ? RET_OK
                   : RET_TRANSACTION_ERROR;
    });
    if (result != 0) cSavedBetCredit = count;              // it is still the wheel's
    if (result == 0 && keepBets) StartPlayCredit = count;  // this credit comes to no empty table
    _getClientCredit();
    if (result != 0) {
        pApplication->WriteLog(LT_CRITICAL_ERROR, RegGameId,
                               "Can not restore bet credit from game(%d). Result=%d", RegGameId, result);
        Event("Recover:Bet credit " + MyUtils::int2str(count) + " could not be restored to player balance.");
        EndEvents();
        pBets->BtnClearBets();
        return RET_TRANSACTION_ERROR;  // TOO_LATE would be read as BETS_TAKEN_BY_MACHINE
    }
    pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                           "%d Bet credit from game(%d) was restored to player balance.", count, RegGameId);
    Event("Recover:Bet credit " + MyUtils::int2str(count) + " was restored to player balance.");
    EndEvents();
    if (keepBets && !hasLeft) moneyOfTakenBets = MoneyInPlay();
    return 0;
}

TGameClientObject::TMoneyInPlay TGameClientObject::MoneyInPlay() {
    return {GetPlayerBalance() + cSavedBetCredit, GetVirtualCreditCoefficient(), pBets->pCurrentStake};
}

int TGameClientObject::PlaceBetsAgain() {
    if (IsErrorPhase(master->GamePhase())) return -1;  // another interruption: they wait for its end
    // While the table was empty he may have cashed out, changed what a chip is worth, or bet anew.
    const bool areStillHis = std::exchange(moneyOfTakenBets, std::nullopt) == MoneyInPlay();
    if (!areStillHis || GetClientBetCredit() != 0 || !AreBetsOpen() || !LeavesCreditsAlone(ClientLock)) {
        areLostBetsUntold = true;
        TellOfLostBets();
        return -1;
    }
    // They were legal when they were made, perhaps under a denomination or stake from before a restart.
    placer = EPlacer::SAME_BETS_AGAIN;
    pBets->LimitsEnabled = false;
    const int result = RepeatBets();
    pBets->LimitsEnabled = true;
    placer = EPlacer::PLAYER;
    return result;
}

void TGameClientObject::TellOfLostBets() {
    if (ClientLock == LOCK_NONE && std::exchange(areLostBetsUntold, false)) Raise(Action::ClientBetsTooLate);
}

int TGameClientObject::RecoverBets() {
    Event("Recover:Restoring bets placement for game " + MyUtils::int2str(RegGameId) + " if any..");
    int64_t creditsAtSave = 0;
    const int stored = PutStoredBetsOnBoard(&creditsAtSave, nullptr);
    if (stored >= 0) connectionsAtBets = pGameDBSrv->ConnectionsMade;
    if (stored == 0) {
        moneyOfTakenBets.reset();
        onTable = {};
        cSavedBetCredit = TableBetValue = pBets->Count();
        if (creditsAtSave != GetClientPlayCredit()) {
            pApplication->WriteLog(LT_WARNING, RegGameId,
                                   "Credit check failed! AtBetsSave=%lld, AtBetsRestore=%d",
                                   static_cast<long long>(creditsAtSave), GetClientPlayCredit());
            Event("Recover:Credit check failed!");
            Event("AtBetsSave=" + MyUtils::int2str(creditsAtSave) +
                  " AtBetUndo=" + MyUtils::int2str(GetClientPlayCredit()));
        }
        Event("Recover:Bets(" + MyUtils::int2str(GetClientBetCredit()) + " " + CreditWord() +
              ") placed to playboard.");
    } else if (stored < 0) {
        pApplication->WriteLog(LT_WARNING, RegGameId, "Error reading bets from database for game(%d).",
                               RegGameId);
        Event("Recover:Error reading bets from DB.");
    } else {
        Event("Recover:No bets in DB.");
    }
    EndEvents();
    return stored;
}
