// Money out. The credits go when the board confirms a pay command, before the coins fall. While the credits
// and a device may disagree, a note in the database says so: a station that comes back and finds one stays
// locked.

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdio>
#include <thread>

#include "framework/application.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/device_codes.h"
#include "station/devices/money_acceptor_object.h"
#include "station/devices/payout_plan.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

constexpr int COUNTER_RECYCLER_CREDITS_OUT = 324;
constexpr int COUNTER_HOPPER_CREDITS_OUT = 401;
constexpr uint32_t SHORTEST_LOCK_MS = 3000;
constexpr int CANCEL_WAIT_MS = 1000;  // the screen stands meanwhile; a later cancel is finished by the poll
constexpr int MOST_COINS = 0xFFFF;

constexpr int NO_DEVICE = -1;
constexpr int NOTHING_CONFIGURED = -2;
constexpr int REST_MAY_NOT_STAY = -4;
constexpr int NOTHING_PAYABLE = -5;

constexpr unsigned MESSAGE = LS_BILL | LT_MESSAGE;
constexpr unsigned INFO = LS_BILL | LT_INFO;
constexpr unsigned ERROR = LS_BILL | LT_ERROR;

bool IsHopper(int device) {
    return device == 1 || device == 2;
}

bool IsPayer(int device) {
    return IsHopper(device) || device == PAYER_RECYCLER;
}

bool IsCount(int count) {
    return count >= 0 && count <= MOST_COINS;
}

int CounterOf(int device) {
    return device == PAYER_RECYCLER ? COUNTER_RECYCLER_CREDITS_OUT : COUNTER_HOPPER_CREDITS_OUT;
}

std::string NameOf(int device) {
    return device == PAYER_RECYCLER ? "Recycler" : "Hoper" + std::to_string(device);
}

const char* KindOf(int device) {
    return device == PAYER_RECYCLER ? "Recycler" : "Hopper";
}

const char* UnitsOf(int device) {
    return device == PAYER_RECYCLER ? "bills" : "coins";
}

std::string NoteName(int device) {
    return "PAYOUT_UNSETTLED_" + std::to_string(device);
}

std::string Station() {
    return pApp->GetParam("ClientIP")->AsString();
}

}  // namespace

// --- The cash-out

int TMoneyAcceptorObject::WholeUnitsInCents(long long credits) {
    const double units = std::floor(pGameClient->CreditToMoney(credits));
    return static_cast<int>(std::clamp<double>(units, 0, INT_MAX / 100)) * 100;
}

long long TMoneyAcceptorObject::CreditsOf(int device, int count) {
    return pGameClient->MoneyToCredit(static_cast<double>(count) * GetHoperCoinsValueInCents(device) / 100);
}

void TMoneyAcceptorObject::OnHoperCashouRequest(const std::string&, intptr_t credits, intptr_t) {
    HoperCashout(WholeUnitsInCents(credits), true, true);
}

// A hand pay without an amount takes the whole balance, also the chips that lie on the table.
int TMoneyAcceptorObject::HandOver(int result, const char* reason) {
    if (reason) Log(LS_BILL | LT_WARNING, "%s", reason);
    const int payable = pGameClient->GetClientPlayCredit();
    if (payable == pGameClient->GetPlayerPayoutBalance(false))
        Raise("DoHandpay");
    else if (payable > 0)
        Raise("DoHandpay", payable);
    return result;
}

int TMoneyAcceptorObject::HoperCashout(int cents, bool ignoreStock, bool keepRest) {
    if (cents < 1) return 0;
    // The credits of a pay-out that isn't booked yet would be paid a second time.
    if (heldForAttendant || IsStillToPay()) return cents;
    if (!IsCoinConnected()) return HandOver(NO_DEVICE, "Can not pay via hopper. No device connected.");
    if (!IsCoinCommunicationOK()) return HandOver(NO_DEVICE, "Can not pay via hopper. Communication error.");
    if (TestMode) return HandOver(NO_DEVICE, "Can not pay via hopper. REFIL/TEST MODE IS ENABLED.");

    std::array<TPayerOffer, 3> offers;
    bool anyAnswers = false, anyConfigured = false;
    for (const int device : PAYERS) {
        const auto& kind = settings.Payers[device - 1];
        const bool answers =
            IsHopper(device) ? IsHopperCommunicationOK(device) : IsBillRecyclerCommunicationOK();
        const bool configured = kind.MCID != 0 && kind.ValueCents != 0 && !LacksConversion(kind.MCID);
        const int stock =
            IsHopper(device) ? GetHoperStock(device) : Recycler().Available - Recycler().PayoutRemain;
        offers[device - 1] = {kind.ValueCents, answers && configured && !Payer(device).Unbooked, stock};
        anyAnswers |= answers;
        anyConfigured |= configured;
    }
    if (!anyAnswers) return HandOver(NO_DEVICE, "Communication error with hoppers/recycler.");
    if (!anyConfigured)
        return HandOver(
            NOTHING_CONFIGURED,
            "Can not pay via hopper. Hopper/Recycler MCID or PayoutValue is not set. Doing Hanpday..");

    // Coins and bills come from the cashable account.
    const int cashable = std::min(pGameClient->GetClientCashableCredit(), pGameClient->GetClientPlayCredit());
    const int payable =
        pGameClient->MoneyToCredit(cents / 100.0) <= cashable ? cents : WholeUnitsInCents(cashable);
    if (payable <= 0) return HandOver(NOTHING_PAYABLE, nullptr);
    TPayoutPlan plan = PlanPayout(payable, offers, ignoreStock);
    int rest = cents;
    for (const int device : PAYERS) {
        int& count = plan.Counts[device - 1];
        count = WholeCreditsOnly(device, count);
        rest -= count * GetHoperCoinsValueInCents(device);
    }
    if (!keepRest && rest != 0) return HandOver(REST_MAY_NOT_STAY, nullptr);
    if (rest == cents) return HandOver(NOTHING_PAYABLE, nullptr);

    for (const int device : PAYERS) {
        const int count = plan.Counts[device - 1];
        if (PayViaHopper(count, device) != 0) rest += count * GetHoperCoinsValueInCents(device);
    }
    return rest == cents ? HandOver(NO_DEVICE, "Can not pay via hopper. No device took the command.") : rest;
}

// A coin has its row only once the setup was saved, and without it can never be booked.
bool TMoneyAcceptorObject::LacksConversion(int mcid) {
    if (!pDBPilot) return false;
    const TDBPilotScope scope(*pDBPilot);
    const auto rows = pDBPilot->dbQueryRow(
        "select count(*) from MONETARY_CONVERSION where MON_C_ID = ? and MON_C_COEFFICIENT > 0",
        {int64_t{mcid}});
    return !rows.empty() && rows[0] == "0";
}

// Each device is booked by itself, and a part of a credit would be given away.
int TMoneyAcceptorObject::WholeCreditsOnly(int device, int count) {
    const auto isWhole = [&] {
        return std::llround(100 * pGameClient->CreditToMoney(CreditsOf(device, count))) ==
               1LL * count * GetHoperCoinsValueInCents(device);
    };
    while (count > 0 && !isWhole()) --count;
    return count;
}

int TMoneyAcceptorObject::OrderPayout(int device, int count, bool isTest) {
    if (!coins || !IsPayer(device) || !IsCount(count)) return RET_PARAM_ERROR;
    TPayer& payer = Payer(device);
    const bool isFree = isTest || TestMode;
    if (count > 0 && !WriteNote(device, count, isFree ? "ordered as a test" : "ordered and not booked"))
        return RET_GENERAL_ERROR;
    const auto units = static_cast<uint16_t>(count);
    const int result = !IsHopper(device) ? coins->BillRecyclerPayout(units)
                       : isTest          ? coins->HopperPayOutTestMode(device, units)
                                         : coins->HopperPayOut(device, units);
    if (result != 0) return result;
    ++payer.OpenCommands;
    if (count > 0 && isFree) payer.Unbooked = true;
    return 0;
}

int TMoneyAcceptorObject::PayViaHopper(int count, int device) {
    return OrderPayout(device, count, false);
}

int TMoneyAcceptorObject::PayViaHopperTestMode(int count, int hopper) {
    return IsHopper(hopper) ? OrderPayout(hopper, count, true) : RET_PARAM_ERROR;
}

// --- What the board makes of it

void TMoneyAcceptorObject::OnPayoutStarted(const TDeviceEvent& event) {
    const int device = event.Data1, count = event.Data2;
    if (!IsPayer(device)) return;
    Payer(device).OpenCommands = std::max(0, Payer(device).OpenCommands - 1);
    if (TestMode || Payer(device).Unbooked)
        return Log(INFO, "Paying %d coins(MCID=%d) without credits - reason:REFIL/TEST MODE IS ENABLED.",
                   count, device);
    if (count == 0) return;

    const int mcid = settings.Payers[device - 1].MCID;
    const std::string name = NameOf(device);
    if (BookPayout(device, count))
        return Log(MESSAGE, "BA: %s pay comfirmation. Paying %d %s with MCID=%d.", name.c_str(), count,
                   UnitsOf(device), mcid);
    ClearHoperCTG(device, count);
    (IsHopper(device) ? HoppersStatus : BillAcceptorStatus) = "Error DBPayout!";
    Log(ERROR, "BA: %s pay started, but ERROR while paying %d %s with MCID=%d from DB.", name.c_str(), count,
        UnitsOf(device), mcid);
    Log(ERROR, "BA: Canceling %s payment!", name.c_str());
    LeaveToAttendant(device, count, "cancelled and not booked");
}

bool TMoneyAcceptorObject::BookPayout(int device, int count) {
    const int mcid = settings.Payers[device - 1].MCID;
    const auto settle = [&](long long credits) {
        const bool done =
            pCounterSystem->IncrementCounter(CounterOf(device), credits) == 0 && WriteNote(device, 0, "");
        return done ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const auto pay = [&] {
        return pGameClient->PayOUT(mcid, static_cast<long>(CreditsOf(device, count)), 0);
    };
    if (mcid == 0 || pGameClient->BookTogether(settle, pay) != 0) return false;
    Payer(device).Noted = false;
    return true;
}

void TMoneyAcceptorObject::OnPayoutNotStarted(const TDeviceEvent& event) {
    const int device = event.Data1, count = event.Data2;
    if (!IsPayer(device)) return;
    Payer(device).OpenCommands = std::max(0, Payer(device).OpenCommands - 1);
    if (count > 0 && HasAllBits(event.Code, EVENT_PAYOUT_UNANSWERED))
        LeaveToAttendant(device, count, "ordered, never answered and not booked");
}

void TMoneyAcceptorObject::LeaveToAttendant(int device, int count, const std::string& what) {
    Log(ERROR, "BA: %s: %d %s (%s) were %s. Station stays locked for the attendant.", NameOf(device).c_str(),
        count, UnitsOf(device), AmountText(device, count).c_str(), what.c_str());
    Payer(device).Unbooked = true;
    heldForAttendant = true;
    ++untoldTroubles;
    Raise("PayoutUnsettled");
    KeepHopperLock();
}

void TMoneyAcceptorObject::OnCoinPaid(const TDeviceEvent& event) {
    HoppersStatus = "Paying H1=" + std::to_string(GetHoperCP(1)) + " H2=" + std::to_string(GetHoperCP(2)) +
                    " R1=" + std::to_string(GetHoperCP(PAYER_RECYCLER));
    Log(MESSAGE, "BA: %sOUT", event.Data1 == PAYER_RECYCLER ? "Bill" : "Coin");
}

void TMoneyAcceptorObject::OnPayoutDone(const TDeviceEvent& event) {
    if (TestMode) return Log(INFO, "Payment without credits done. REFIL/TEST MODE IS ENABLED!");
    Log(MESSAGE, "BA: %s(%d) payment done", KindOf(event.Data1), event.Data1);
    Raise("HoperStopped", event.Data1);
}

void TMoneyAcceptorObject::OnPayerEmpty(const TDeviceEvent& event) {
    const int device = event.Data1;
    if (TestMode)
        return Log(INFO, "Payment without credits failed, empty hopper. REFIL/TEST MODE IS ENABLED!");
    Log(MESSAGE, "BA: %s(%d) empty", KindOf(device), device);
    Raise("HoperEmpty", device);
    if (GetHoperCTG(device) == 0 && !IsHoperErrorAndCoinsPending(device)) return;
    if (settings.HoperEmptyDoHandpay && DoHandpayForValueNotPaidByHopper(device) == 0) return;
    pGameClient->LockClient(LOCK_HOPPER);
    SetHoperStock(0, device);
}

// --- A hand pay for what a device can't pay

int TMoneyAcceptorObject::DoHandpayForValueNotPaidByHopper(int device) {
    if (!coins || !IsPayer(device)) return -1;
    TPayer& payer = Payer(device);
    if (payer.Unbooked) {  // the player still has these credits
        ClearHoperCTG(device, 0);
        return -1;
    }
    if (payer.RestOwed == 0) {
        const coinsdrv::TCoinsBoardState board = Board();
        payer.RestOwed = board.StillToPay(device);
        payer.PaidBeforeRest = board.PaidByBoard(device);
        payer.Noted = false;  // not this
        if (payer.RestOwed == 0) return ClearHoperCTG(device, 0) == 0 ? 0 : -1;
    }
    const std::string amount = AmountText(device, payer.RestOwed);
    if (!CancelRest(device, CANCEL_WAIT_MS))
        Log(LT_ERROR,
            "Error starting handpay for %s. Can not payout from device coins&hoppers! Possible credit lost!",
            amount.c_str());
    else if (!GiveRestBack(device))
        Log(LT_ERROR, "Error starting handpay for %s. It is tried again.", amount.c_str());
    else
        return 0;
    KeepHopperLock();
    return -1;
}

// The board forgets the rest only after the database has heard of it.
bool TMoneyAcceptorObject::CancelRest(int device, int waitMs) {
    TPayer& payer = Payer(device);
    if (!payer.Noted && !WriteNote(device, payer.RestOwed, "booked as paid and not handed over"))
        return false;
    const auto isCancelled = [&] { return Board().IsCurrent && GetHoperCTG(device) == 0; };
    if (isCancelled()) return true;
    if (ClearHoperCTG(device, 0) != 0) return false;
    for (int waited = 0; waited < waitMs && !isCancelled(); ++waited)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return isCancelled();
}

bool TMoneyAcceptorObject::GiveRestBack(int device) {
    TPayer& payer = Payer(device);
    const int paidMeanwhile = std::max(0, Board().PaidByBoard(device) - payer.PaidBeforeRest);
    const auto credits = static_cast<int>(CreditsOf(device, std::max(0, payer.RestOwed - paidMeanwhile)));

    // The note goes with the credits, so it tells whether a try whose commit went unanswered has worked.
    const TParamAnswer note = pGameDBSrv->ReadParam(Station(), NoteName(device));
    if (!note.Answered) return false;
    const auto settle = [&](long long) {
        const bool done =
            pCounterSystem->DecrementCounter(CounterOf(device), credits) == 0 && WriteNote(device, 0, "");
        return done ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const auto giveBack = [&] {
        return pGameClient->AbortPaidCreditsAndStartHandpay(credits, ACCOUNT_CASHABLE);
    };
    if (note.Number == 0) {
        pGameClient->_getClientCredit();
        Raise("DoHandpay", credits);
        Raise("OnCashableCreditsRestored", credits);
    } else if (pGameClient->BookTogether(settle, giveBack) != 0) {
        return false;
    }
    payer.RestOwed = 0;
    return true;
}

std::string TMoneyAcceptorObject::AmountText(int device, int count) {
    char amount[40];
    std::snprintf(amount, sizeof amount, "%.2f",
                  static_cast<double>(count) * GetHoperCoinsValueInCents(device) / 100);
    return amount + pApplication->GetParam("BILL_CURRENCY")->AsString();
}

// --- The notes and the lock

// A note only ever locks: nothing is paid from it.
bool TMoneyAcceptorObject::WriteNote(int device, int count, const char* what) {
    const int result = pGameDBSrv->_SetParam(
        Station(), "", NoteName(device), count, what, "Unsettled payout",
        "Coins or bills about which credits and device may disagree. Written by the station.",
        DEFAULT_LANGUAGE, false);
    if (result >= 0 && count > 0) Payer(device).Noted = true;
    return result >= 0;
}

void TMoneyAcceptorObject::ReadNotes() {
    for (const int device : PAYERS) {
        const TParamAnswer note = pGameDBSrv->ReadParam(Station(), NoteName(device));
        Payer(device).Noted = note.Number > 0;
        if (Payer(device).Noted)
            LeaveToAttendant(device, static_cast<int>(std::min<int64_t>(note.Number, MOST_COINS)),
                             note.Text + " when the station ended");
    }
}

void TMoneyAcceptorObject::SettlePayer(int device) {
    TPayer& payer = Payer(device);
    const coinsdrv::TCoinsBoardState board = Board();
    if (payer.OpenCommands > 0) return;
    if (payer.RestOwed > 0 && !(CancelRest(device, 0) && GiveRestBack(device))) return;

    if (payer.Unbooked) {
        if (!board.IsCurrent) return;
        if (board.StillToPay(device) > 0) {
            if (!TestMode) ClearHoperCTG(device, 0);
            return;
        }
        payer.Unbooked = false;
        if (heldForAttendant)
            Log(ERROR, "BA: %s has stopped. It counts %d %s paid in its last payout.", NameOf(device).c_str(),
                board.PaidByBoard(device), UnitsOf(device));
    }
    if (payer.Noted && !heldForAttendant && WriteNote(device, 0, "")) payer.Noted = false;
}

bool TMoneyAcceptorObject::IsStillToPay() {
    return std::any_of(std::begin(PAYERS), std::end(PAYERS), [this](int device) {
        return Payer(device).OpenCommands > 0 || Payer(device).RestOwed > 0 || GetHoperCTG(device) != 0;
    });
}

void TMoneyAcceptorObject::KeepHopperLock() {
    const int lock = pGameClient->GetClientLock();
    if (heldForAttendant || IsStillToPay()) {
        if (lock == LOCK_NONE) pGameClient->LockClient(LOCK_HOPPER);
    } else if (lock == LOCK_HOPPER &&
               platform::Ticks() - pGameClient->GetClientLockTimestamp() > SHORTEST_LOCK_MS) {
        pGameClient->UnlockClient();
    }
}

void TMoneyAcceptorObject::OnClientLock(const std::string&, intptr_t lock, intptr_t) {
    if (lock != LOCK_NONE) lastLock = static_cast<int>(lock);
}

// Only an attendant lifts the hoppers' lock while it is held, and only if he unlocked after the last trouble.
// The end of another lock that took its place, a door's or a stacker's, brings it back.
void TMoneyAcceptorObject::OnClientUnlock() {
    if (std::exchange(lastLock, LOCK_NONE) == LOCK_HOPPER && untoldTroubles == 0) heldForAttendant = false;
    KeepHopperLock();
}

// --- The attendant's service

int TMoneyAcceptorObject::ClearHoperCTG(int device, int count) {
    if (!coins || !IsPayer(device) || !IsCount(count)) return RET_PARAM_ERROR;
    if (IsHopper(device)) return coins->ResetHoper(device, static_cast<uint16_t>(count));
    if (count != 0 && count != GetHoperCTG(device))
        Log(LS_BILL | LT_CRITICAL_INFO,
            "Unable to cancel just %d bills! Recycler only know to abort, canceling whole recycler payment.",
            count);
    return coins->BillRecyclerDispenseEmergencyStop();
}

int TMoneyAcceptorObject::ResumeHoper(int hopper) {
    if (!coins || !IsHopper(hopper) || Payer(hopper).RestOwed > 0) return RET_PARAM_ERROR;
    return coins->ResumeHoper(hopper);
}

int TMoneyAcceptorObject::SetHoperStock(int count, int hopper) {
    return coins && IsCount(count) ? coins->SetHoperStock(hopper, static_cast<uint16_t>(count))
                                   : RET_PARAM_ERROR;
}

int TMoneyAcceptorObject::FillHoper(int count, int hopper) {
    return coins && IsCount(count) ? coins->RefillHoper(hopper, static_cast<uint16_t>(count))
                                   : RET_PARAM_ERROR;
}

int TMoneyAcceptorObject::GetHoperCTG(int device) {
    return IsPayer(device) ? Board().StillToPay(device) : 0;
}

int TMoneyAcceptorObject::GetHoperCP(int device) {
    if (IsHopper(device)) return std::max(0, Board().Hopper(device).CP);
    return device == PAYER_RECYCLER ? Board().Recycler.PaidOut : 0;
}

int TMoneyAcceptorObject::GetHoperCoinsValueInCents(int device) {
    return IsPayer(device) ? settings.Payers[device - 1].ValueCents : 0;
}

bool TMoneyAcceptorObject::IsHoperErrorAndCoinsPending(int device) {
    return IsHopper(device) ? Board().Hopper(device).Error
                            : device == PAYER_RECYCLER && Board().Recycler.UnableToPay != 0;
}

bool TMoneyAcceptorObject::IsHoperFull(int device) {
    return IsHopper(device) ? Board().Hopper(device).Full : device == PAYER_RECYCLER && Board().Recycler.Full;
}

bool TMoneyAcceptorObject::IsHoperLow(int device) {
    return IsHopper(device) ? Board().Hopper(device).Low
                            : device == PAYER_RECYCLER && coins && Board().Recycler.Empty;
}

bool TMoneyAcceptorObject::BillRecyclerDispenseBills(unsigned short count) {
    return IsBillAcceptorCommunicationOK() && PayViaHopper(count, PAYER_RECYCLER) != 0;
}

bool TMoneyAcceptorObject::BillRecyclerDispenseEmergencyStop() {
    return IsBillAcceptorCommunicationOK() && coins->BillRecyclerDispenseEmergencyStop() != 0;
}

bool TMoneyAcceptorObject::BillRecyclerEmptyStoreToCashbox() {
    return IsBillAcceptorCommunicationOK() && coins->BillRecyclerEmptyStoreToCashbox() != 0;
}
