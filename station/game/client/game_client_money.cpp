#include <algorithm>
#include <climits>
#include <cstdio>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "link/client/file_param_script.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/booking_news.h"
#include "station/data/game_db_srv.h"
#include "station/data/money_channels.h"
#include "station/devices/money_acceptor.h"
#include "station/game/client/game_client_object.h"
#include "station/game/counters/counter_system.h"
#include "station/game/keys/admin_key_system.h"

using namespace brix2;

namespace {

constexpr int ALREADY_CONFIRMED = -2;
constexpr int BALANCE_UNCHANGED = -3;  // of a pay-out

// What a monetary conversion id is called in the events of the game; "" for ids without a name.
std::string MoneyKind(int mcid) {
    switch (mcid) {
        case MCID_KEY_PLAYABLE:
            return "Restricted:KEY";
        case MCID_KEY_CASHABLE:
            return "Cashable:KEY";
        case MCID_AFT_PLAYABLE:
            return "Restricted:AFT";
        case MCID_AFT_CASHABLE:
            return "Cashable:AFT";
        case MCID_TICKET_PLAYABLE:
            return "Restricted:TKT";
        case MCID_TICKET_CASHABLE:
            return "Cashable:TKT";
    }
    if (IsBill(mcid)) return "Cashable:Bill";
    if (IsCoin(mcid)) return "Cashable:Coin";
    return "";
}

bool IsCashable(int mcid) {
    return mcid % 2 == 0;
}

// One word of a shell command, whatever stands in it.
std::string ShellQuoted(const std::string& text) {
    std::string quoted = "'";
    for (char letter : text) quoted += letter == '\'' ? std::string("'\\''") : std::string(1, letter);
    return quoted + "'";
}

}  // namespace

TGameClientObject::TMoneyMove TGameClientObject::MoveMoney(const std::function<int(TMoneyMove&)>& steps) {
    TMoneyMove move;
    std::optional<TCredits> after;
    const int result = pGameDBSrv->InTransaction([&] {
        move = {};
        const auto before = ReadAccounts();
        if (!before) return RET_GENERAL_ERROR;
        const int done = steps(move);
        if (done < 0) return done;
        after = ReadAccounts();
        if (!after) return RET_GENERAL_ERROR;
        move.Before = before->Sum();
        move.After = after->Sum();
        const bool followed = move.Expected > 0   ? move.After > move.Before
                              : move.Expected < 0 ? move.After < move.Before
                                                  : true;
        move.Moved = followed || !CreditPollEnabled;
        return move.Moved ? done : RET_GENERAL_ERROR;
    });
    move.Result = result;
    if (result >= 0 && CreditPollEnabled) balance = *after;  // should the database be gone by now
    // What comes in while an interruption keeps his chips is his too. With a payout he gives them up: from
    // then on it is always less than there is.
    if (result >= 0 && moneyOfTakenBets) {
        int& credits = std::get<0>(*moneyOfTakenBets);
        credits = move.Expected < 0 ? -1 : credits + move.After - move.Before;
    }
    // Whoever pays in where the last one has left, or nobody could bet, is a new player.
    if (result >= 0 && move.Expected > 0) {
        const bool hasWalkedOff = !isNobodyHere && GetClientBetCredit() == 0 && !moneyOfTakenBets &&
                                  !HasWholeCoin(move.Before) && HasPlayedLongAgo();
        // The next one may also be here before the last bets have ended.
        if (isLeaving || hasWalkedOff) TellThatPlayerLeft();
        lastPlayedAt = platform::Ticks();
        const bool hasLeft = std::exchange(isNobodyHere, false) && !HasWholeCoin(move.Before);
        if (hasLeft || (GetClientBetCredit() == 0 && !IsEnoughToBet(move.Before))) StartPlayCredit = 0;
    }
    _getClientCredit();
    return move;
}

void TGameClientObject::EndMoneyEvents(const char* what, const TMoneyMove& move) {
    Event(std::string(what) + ":Before: " + CreditText(move.Before) + " After: " + CreditText(move.After));
    EndEvents();
    Raise(Action::ForceHistoryImageInCurrentGame);
}

void TGameClientObject::PaymentAlarm(const char* verb, const char* subject, long long credits, double money) {
    const std::string station = pApplication->GetParam("PlaystationName")->AsString();
    const std::string paid = std::string(" ") + verb + " ";
    master->SendSMSInfo(station + "\n" + verb + "\n" + MyUtils::itos(credits) + "\n" + CreditWord() + ".");
    const std::string line = "echo " + ShellQuoted(station + paid + MoneyText(money)) + " | ";
    for (const char* script : {"/Wheelhost/send_email_to_all.sh", "/Wheelhost/send_email_to_all_finance.sh"})
        master->RunScriptDetached(GuardedScript(line + FileWord(script) + " '" + subject + "'"));
}

// --- Money in

int TGameClientObject::FailPayin(long long credits, int result) {
    Raise(Action::OnErrorPayIN, credits);
    return result;
}

int TGameClientObject::PayIN(int mcid, double money, int confirm, long* credits, bool exceptional) {
    const std::string client = StationAddress();
    if (!IsPayinPossible()) {
        if (!exceptional) {
            pApplication->WriteLog(
                LT_ERROR, RegGameId,
                "PayIN request DENIED(ip=%s, RegGameId=%d, MCID=%d, MonVal=%0.3f, Confirm=%d).",
                client.c_str(), RegGameId, mcid, money, confirm);
            return FailPayin(0, RET_GENERAL_ERROR);
        }
        pApplication->WriteLog(
            LT_ERROR, RegGameId,
            "PayIN request will EXCEPTIONALLY be ALLOWED. Bill has already been stacked, we have to "
            "give credits.");
    }
    pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                           "PayIN request(ip=%s, RegGameId=%d, MCID=%d, MonVal=%0.3f, Confirm=%d).",
                           client.c_str(), RegGameId, mcid, money, confirm);

    int id = 0;
    int64_t assigned = -1;
    const TMoneyMove move = MoveMoney([&](TMoneyMove& step) {
        assigned = -1;
        if (HasValueOfCreditChanged() && !exceptional) return RET_TRANSACTION_ERROR;
        id = pGameDBSrv->ClientMoneyIN(client, RegGameId, mcid, money, confirm, &assigned);
        if (id < 0 || !confirm) return id;
        step.Expected = money != 0;
        if (assigned > 0) pCounterSystem->IncrementPayINCounters(assigned);
        const int joined = RunJoinedSteps(assigned);
        return joined < 0 ? joined : id;
    });
    if (!move.Moved) {
        pApplication->WriteLog(LT_ERROR, RegGameId,
                               "Payin %d ERROR. Credit after is not greater than before(CreBef=%d, "
                               "CreAft=%d, MonID=%d, MonVal=%0.3f).",
                               id, move.Before, move.After, mcid, money);
        Event("Payin:ERROR:Balance after is not greater than before payin.");
        return FailPayin(assigned, -1);
    }
    if (move.Result < 0) {
        pApplication->WriteLog(LT_ERROR, RegGameId, "Payin. Return value %d", move.Result);
        Event("Payin:ERROR:DB Failure?");
        return FailPayin(assigned, move.Result);
    }

    LastMonConvID = mcid;
    if (credits) *credits = static_cast<long>(assigned);
    const std::string kind = MoneyKind(mcid);
    if (!confirm) {
        if (mcid >= 2000 && !kind.empty())
            Event("Payin:" + kind + ":MCID: " + MyUtils::itos(mcid) + " MoneyID " +
                  MyUtils::itos(move.Result) + " not confirmed.");
        else if (!kind.empty())
            Event("Payin:" + kind + ":Amount: " + MoneyText(money) + " not yet confirmed.");
        pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId, "Payin pending, waiting confirmation. TrID: %d",
                               move.Result);
        PendingMCID = move.Result;
        return move.Result;
    }
    TBookingNews::Announce([=] {
        if (!kind.empty()) Event("Payin:" + kind + ":Amount: " + MoneyText(money) + " comfirmed.");
        EndMoneyEvents("Payin", move);
        if (PayInAlarm > 0 && assigned >= PayInAlarm)
            PaymentAlarm("paid in", "Payin warining", assigned, money);
        pApplication->WriteLog(
            LT_CRITICAL_INFO, RegGameId, "Payin OK. TrID=%d. Assigned %lld %s(CreBef=%d, CreAft=%d).",
            move.Result, static_cast<long long>(assigned), CreditWord().c_str(), move.Before, move.After);
        Raise(Action::OnPayIN, assigned);
    });
    return 0;
}

int TGameClientObject::ConfirmPayIN(long moneyId, bool countIt) {
    if (moneyId <= 0) {
        pApplication->WriteLog(LT_ERROR, RegGameId, "Confirm Payin. Can not confirm MoneyID:%ld", moneyId);
        return FailPayin(0, -1);
    }
    int64_t assigned = -1;
    int confirmed = RET_GENERAL_ERROR;
    const TMoneyMove move = MoveMoney([&](TMoneyMove& step) {
        assigned = -1;
        confirmed = pGameDBSrv->ConfirmMoneyIN(moneyId, &assigned);
        if (confirmed == ALREADY_CONFIRMED && moneyId == unansweredConfirm.MoneyId) {
            assigned = unansweredConfirm.Credits;
            return 0;
        }
        if (confirmed != 0) return -std::abs(confirmed);
        step.Expected = assigned != 0;
        if (countIt && assigned > 0) pCounterSystem->IncrementPayINCounters(assigned);
        return RunJoinedSteps(assigned);
    });
    if (!move.Moved) {
        Event("Payin:ERROR:Balance after is not greater than before payin.");
        pApplication->WriteLog(
            LT_ERROR, RegGameId,
            "Payin %ld confirm ERROR. Credit after is not greater than before(CreBef=%d, CreAft=%d).",
            moneyId, move.Before, move.After);
        return FailPayin(assigned, -1);
    }
    if (move.Result < 0) {
        if (confirmed == 0) unansweredConfirm = {moneyId, assigned};
        pApplication->WriteLog(LT_ERROR, RegGameId,
                               "Confirm Payin. Error confirming MoneyID:%ld with error:%d", moneyId,
                               move.Result);
        return FailPayin(0, -1);
    }

    // Coins are confirmed at once. One that fell in while a bill was stacked must not stand for it.
    if (moneyId != PendingMCID) LastMonConvID = 0;
    PendingMCID = 0;
    unansweredConfirm = {};
    const double money = CreditToMoney(assigned);
    if (PayInAlarm > 0 && assigned >= PayInAlarm) PaymentAlarm("paid in", "Payin warining", assigned, money);
    pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                           "Payin OK. TrID=%ld confirmed and assigned %lld %s(CreBef=%d, CreAft=%d).",
                           moneyId, static_cast<long long>(assigned), CreditWord().c_str(), move.Before,
                           move.After);
    Event("Payin: MoneyID " + MyUtils::itos(moneyId) + "confirmed. Assigned " + MoneyText(money));
    EndMoneyEvents("Payin", move);
    Raise(Action::OnPayIN, assigned);
    return static_cast<int>(assigned);
}

// --- Money out

void TGameClientObject::RequestHandpay(int credits) {
    LockClient(LOCK_HANDPAY_PENDING);
    Raise(Action::DoHandpay, credits);
}

void TGameClientObject::StartHandpayPayout() {
    TakeChipsBack();
    const int payable = GetClientPlayCredit();  // without the chips that could not be taken back
    if (payable <= 0) return;                   // nothing would ever release the lock
    LockClient(LOCK_HANDPAY_REQUESTED);
    Raise(Action::DoHandpay, payable == GetPlayerPayoutBalance(false) ? 0 : payable);
}

bool TGameClientObject::HoppersPay() {
    const auto pays = [this](int device) {
        const bool answers = device == 3 ? pMoneyAcceptor->IsBillRecyclerCommunicationOK()
                                         : pMoneyAcceptor->IsHopperCommunicationOK(device);
        return answers && pMoneyAcceptor->GetHoperCoinsValueInCents(device) != 0;
    };
    return pApplication->GetAction(Action::HOPER_CashoutButtonPressed) && (pays(1) || pays(2) || pays(3));
}

// One that is silent now still has the coins of its setup.
bool TGameClientObject::HasWholeCoin(int credits) {
    double smallest = 0;
    for (const int hopper : {1, 2}) {
        const double coin = pMoneyAcceptor->GetHoperCoinsValueInCents(hopper) / 100.0;
        if (coin > 0 && (smallest == 0 || coin < smallest)) smallest = coin;
    }
    return HasWholeUnit(credits) && CreditToMoney(credits) >= smallest;
}

// Without a lock: a second touch after each payout would close the station for cents.
bool TGameClientObject::LeavesCents(int credits) {
    if (HasWholeCoin(credits) || !HoppersPay()) return false;
    Raise(Action::PayoutBelowACoin);
    return true;
}

int TGameClientObject::StartUnattendedPayOUT(int credits) {
    if (pMoneyAcceptor->IsPayoutUnsettled()) {
        pApplication->WriteLog(LT_ERROR, RegGameId,
                               "PayOUT is not started: the last one is not settled yet.");
        return FailPayout(credits, RET_GENERAL_ERROR);
    }
    if (_getClientCredit() != 0) {
        pApplication->WriteLog(LT_ERROR, RegGameId, "PayOUT is not started: the credits can not be read.");
        return FailPayout(credits, RET_GENERAL_ERROR);
    }
    if (HasValueOfCreditChanged()) return FailPayout(credits, RET_GENERAL_ERROR);
    TakeChipsBack();
    printf("starting unattended payout for %d\n", credits);
    // After the ball is out the chips stay on the table, and their credits aren't the player's to take.
    const int payable = GetClientPlayCredit();
    const int wholeBalance =
        payable == GetPlayerPayoutBalance(false) ? 0 : payable;  // as a hand pay takes it
    const bool takesAll = credits == -1 || (credits > payable && credits <= GetPlayerPayoutBalance(false));
    const int amount = takesAll ? payable : credits;
    if (amount <= 0 || payable <= 0) return 0;

    if (PayoutHandpayTreshold && credits > *PayoutHandpayTreshold) {
        const std::string word = CreditWord();
        pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                               "PayOUT amount(%d %s) exceeds PayoutHandpayTreshold(%d %s).", credits,
                               word.c_str(), *PayoutHandpayTreshold, word.c_str());
        RequestHandpay(wholeBalance);
        return 0;
    }
    auto* keys = pApplication->FindModule<TAdminKeySystem>("AdminKeySystem1");
    if (keys && HasWholeUnit(amount) && keys->MayBePaidAlready()) {
        pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                               "An attendant may have paid these credits before the restart: he is called.");
        RequestHandpay(wholeBalance);
        return 0;
    }
    const auto handTo = [&](const char* payer, EClientLock lock) {
        LockClient(lock);
        Raise(payer, amount);
        return 0;
    };
    if (amount <= payable) {
        if (HoppersPay() && HasWholeCoin(amount))
            return handTo(Action::HOPER_CashoutButtonPressed, LOCK_HOPPER);
        if (CashOutAtHost(amount)) return 0;
        if (LeavesCents(amount)) return 0;
    }
    RequestHandpay(wholeBalance);
    return 0;
}

bool TGameClientObject::CashOutAtHost(int credits) {
    if (!pApplication->GetAction(Action::ONLINE_CashoutButtonPressed)) return false;
    if (ClientLock == LOCK_HOPPER) UnlockForHost();  // every transfer would be refused
    creditsAtHost = credits;
    LockClient(LOCK_TRANSACTION);
    Raise(Action::ONLINE_CashoutButtonPressed, credits);
    return true;
}

int TGameClientObject::FailPayout(long credits, int result) {
    Raise(Action::OnErrorPayOUT, credits);
    return result;
}

int TGameClientObject::PayOUT(int mcid, long credits, int creditType) {
    const std::string client = StationAddress();
    const std::string word = CreditWord();
    // A door may open while the coins fall: what a machine has paid must be booked.
    const bool paidAlready = credits > 0 && (IsBill(mcid) || IsCoin(mcid) || credits <= creditsAtHost);
    // Nor may anybody else take what may have fallen as coins.
    const bool isPossible = IsPayoutPossible() && !pMoneyAcceptor->PayoutInDoubt().IsOrdered;
    if (!isPossible && !paidAlready) {
        pApplication->WriteLog(LT_ERROR, RegGameId,
                               "PayOUT request DENIED(ip=%s, RegGameId=%d, MCID=%d, %s=%ld, c_type=%d).",
                               client.c_str(), RegGameId, mcid, word.c_str(), credits, creditType);
        return FailPayout(credits, RET_GENERAL_ERROR);
    }
    if (credits >= (IsCashable(mcid) ? balance.Cashable : balance.Playable)) TakeChipsBack();
    pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                           "PayOUT request(ip=%s, RegGameId=%d, MCID=%d, %s=%ld, c_type=%d).", client.c_str(),
                           RegGameId, mcid, word.c_str(), credits, creditType);

    double money = 0;
    const TMoneyMove move = MoveMoney([&](TMoneyMove& step) {
        if (!paidAlready && HasValueOfCreditChanged()) return RET_TRANSACTION_ERROR;
        money = pGameDBSrv->ClientMoneyOut(client, RegGameId, mcid, credits, creditType);
        if (money <= 0) return RET_TRANSACTION_ERROR;
        step.Expected = -credits;
        pCounterSystem->IncrementPayOUTCounters(credits);
        return RunJoinedSteps(credits);
    });
    if (!move.Moved) {
        pApplication->WriteLog(
            LS_SYSTEM | LT_ERROR, RegGameId,
            "Payout FAILURE. Credit after is not smaller than before(CreBef=%d, CreAft=%d, "
            "MonConvID=%d, CreValue=%ld).",
            move.Before, move.After, mcid, credits);
        Event("Payout:ERROR:Balance after is not smaller than before payout.");
        return FailPayout(credits, BALANCE_UNCHANGED);
    }
    if (move.Result < 0) {
        pApplication->WriteLog(LT_ERROR, RegGameId, "Payout FAILURE. Return value %d",
                               static_cast<int>(money));
        Event("Payout:ERROR:DB Failure?");
        return FailPayout(credits, RET_TRANSACTION_ERROR);
    }

    LastMonConvID = mcid;
    TBookingNews::Announce([=, wasAll = GetClientPlayCredit() == 0] {
        if (paidAlready) creditsAtHost = std::max(0, creditsAtHost - static_cast<int>(credits));
        pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                               "Payout OK. MCID: %d  Quantity: %ld. (CreBef=%d, CreAft=%d)", mcid, credits,
                               move.Before, move.After);
        const std::string kind = MoneyKind(mcid);
        if (!kind.empty()) Event("Payout:" + kind + ":Amount: " + CreditText(credits) + " OK.");
        EndMoneyEvents("Payout", move);
        if (PayOutAlarm > 0 && credits >= PayOutAlarm)
            PaymentAlarm("paid out", "Payout warining", credits, CreditToMoney(credits));
        Raise(Action::OnPayOUT, credits);
        if (wasAll) {
            Raise(Action::OnAllCreditPayOUT);
            if (GetClientBetCredit() == 0) StartPlayCredit = 0;
            TakeChipsBack();
        }
    });
    return 0;
}

// Whoever has taken what he can has left, also if cents stay that are no whole coin. What he still has in
// play may keep him here.
void TGameClientObject::OnPlayerPaid() {
    isLeaving = !HasWholeCoin(GetClientPlayCredit());
    if (!isLeaving) return;
    isStakeDeserted = GetClientBetCredit() != 0;
    if (!isStakeDeserted) TellThatPlayerLeft();
}

bool TGameClientObject::HasPlayerLeft() {
    return isNobodyHere && GetClientBetCredit() == 0 && !HasWholeCoin(GetPlayerBalance());
}

void TGameClientObject::TellThatPlayerLeft() {
    isLeaving = false;
    isNobodyHere = true;
    // The next one's money would pay for what they bring back.
    undoHistory->ClearHistory();
    gameHistory->ClearHistory();
    Raise(Action::OnPlayerLeft);
}

int TGameClientObject::AbortPaidCreditsAndStartHandpay(int credits, int mcid) {
    if (credits <= 0) return 0;
    const std::string client = StationAddress();
    const int result = pGameDBSrv->InTransaction([&] {
        const int transfer = pGameDBSrv->ClientMoneyOutBack(client, RegGameId, mcid, credits);
        if (transfer != 0) return -std::abs(transfer);
        const int counted = pCounterSystem->DecrementPayOUTCounters(credits);
        return counted != 0 ? -std::abs(counted) : RunJoinedSteps(credits);
    });
    const std::string amount = CreditText(credits);
    const std::string word = CreditWord();
    if (result != 0) {
        pApplication->WriteLog(LT_CRITICAL_INFO, RegGameId,
                               "Payout:ERROR Can not Abort payout of %s(ip=%s, RegGameId=%d).",
                               amount.c_str(), client.c_str(), RegGameId);
        Event("Payout:ERROR Can not Abort payout of " + amount);
        EndEvents();
        Raise(Action::ForceHistoryImageInCurrentGame);
        return -1;
    }
    _getClientCredit();
    TBookingNews::Announce([=] {
        pApplication->WriteLog(
            LT_CRITICAL_INFO, RegGameId,
            "Restoring already paid out %s, will be paid out via handpay request(ip=%s, RegGameId=%d, "
            "credits=%d).",
            word.c_str(), client.c_str(), RegGameId, credits);
        Event("Payout:Aborting payout of " + amount);
        Event("Payout:Those " + word + " will be paid out by handpay.");
        EndEvents();
        Raise(Action::ForceHistoryImageInCurrentGame);
        RequestHandpay(credits);
        if (IsCashable(mcid)) Raise(Action::OnCashableCreditsRestored, credits);
    });
    return 0;
}
