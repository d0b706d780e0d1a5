// Locks, cash-outs and hand pays. SAS locks only a free station and lifts only its own locks.

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/game/keys/admin_key_system.h"
#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/handpay_news.h"
#include "station/sas/module/kv7_sas.h"
#include "station/sas/polls/sas_channel.h"

using namespace brix2;

namespace {

constexpr EClientLock LOCK_BY_HOST = LOCK_HANDPAY_REQUESTED;

}  // namespace

void Tkv7SAS::WatchLocks() {
    const bool isWaiting = IsHandpayWaiting();
    if (HandpayPending.exchange(isWaiting) && !isWaiting) ReleaseAFTLock();  // not every end has an action
    WatchHandpayCounter(isWaiting);
    if (!IsHandpayOpen()) OnHandpayStarted();  // also what is left when a part was paid

    const int lock = pGameClient->GetClientLock();
    // A graver lock only hides the shutdown; an attendant may lift it.
    if (shutdown == SHUTDOWN_TAKEN && lock != LOCK_BY_HOST)
        shutdown = lock == LOCK_NONE ? NO_SHUTDOWN : SHUTDOWN_WANTED;
    if (shutdown == SHUTDOWN_WANTED && pGameClient->LockForHost() == 0) {
        shutdown = SHUTDOWN_TAKEN;
        SAS_Log(LT_MESSAGE, "SAS Lock Client request executed.");
    }
}

void Tkv7SAS::OnPlaystationLockRequest() {
    if (shutdown == NO_SHUTDOWN) shutdown = SHUTDOWN_WANTED;
    WatchLocks();
}

void Tkv7SAS::OnPlaystationUnlockRequest() {
    if (std::exchange(shutdown, NO_SHUTDOWN) == SHUTDOWN_TAKEN &&
        pGameClient->GetClientLock() == LOCK_BY_HOST)
        pGameClient->UnlockForHost();
    if (IsAFTLock(AFT_LOCK_HOST)) OnAFTLockRequest();
    SAS_Log(LT_MESSAGE, "SAS Unlock Client request executed.");
}

void Tkv7SAS::OnAFTLockRequest() {
    if (pGameClient->GetClientLock() == LOCK_NONE) pGameClient->LockClient(LOCK_TRANSACTION);
}

void Tkv7SAS::OnAFTUnlockRequest() {
    if (!IsAFTLock() && pGameClient->GetClientLock() == LOCK_TRANSACTION) pGameClient->UnlockForHost();
}

// --- Cash-outs

void Tkv7SAS::OnCashOutRequest(const std::string&, intptr_t credits, intptr_t) {
    SASExceptionAdd(EXC_CASHOUT_BUTTON_PRESSED);
    // The game client has locked the station before it asked.
    if (credits <= 0 || !StartCashout(static_cast<uint32_t>(credits))) OnAFTUnlockRequest();
}

bool Tkv7SAS::IsAbovePayoutLimit() {
    const uint64_t limit = Parameters.Limit("AFT_MAX_PAY_OUT");
    return limit != 0 &&
           pGameClient->CreditToMoney(pGameClient->GetClientPlayCredit()) > static_cast<double>(limit);
}

void Tkv7SAS::AfterWinsCalculate(const std::string&, intptr_t result, intptr_t) {
    const auto win = static_cast<uint32_t>(pGameClient->GetClientLastWin());
    if (result > 0 && IsAbovePayoutLimit() && AFTIsCashoutPossible(win)) AFTHostWinCashoutCreditsSet(win);
}

// Hoppers or an attendant may pay it before its game has ended. The host would take the next player's money.
void Tkv7SAS::ForgetWinThatHasLeft() {
    constexpr char WIN_TO_PAY[] = "AFT_WIN_CREDITS_TO_PAY";
    const uint64_t win = Parameters.Number(WIN_TO_PAY);
    const auto credits = win != 0 ? OnReadCredits() : std::nullopt;
    if (credits && credits->Cashable < win) Parameters.Set(WIN_TO_PAY, "0");
}

void Tkv7SAS::OnAFTHostWinCashoutFailed(uint32_t credits) {
    if (credits != 0)
        SAS_Log(LT_CRITICAL_INFO, "AFTHostWINCashout FAILED! Amount that failed %u credits", credits);
    else
        SAS_Log(LT_CRITICAL_INFO, "AFTHostWINCashout FAILED! No WIN amount available to transfer.");
    if (credits == 0 || !IsAbovePayoutLimit()) return;
    SAS_Log(LT_CRITICAL_INFO, "AFTHostWINCashout FAILED! CURRENT CREDIT=%d; AFT LIMIT=%s",
            pGameClient->GetClientPlayCredit(), Parameters.Get("AFT_MAX_PAY_OUT").c_str());
    SAS_Log(LT_CRITICAL_INFO, "AFTHostWINCashout FAILED! Going to handpay mode.");
    OnHandpayStart_sasRequest();
}

// --- Hand pays

bool Tkv7SAS::IsHandpayWaiting() {
    return pGameClient->GetClientLock() == LOCK_HANDPAY_PENDING ||
           pAdminKeySystem->isHandpayInsteadOfPayout();
}

// Hoppers are booked only when they have begun to run.
bool Tkv7SAS::OnIsPayingOtherwise() {
    return IsHandpayWaiting() || pGameClient->GetClientLock() == LOCK_HOPPER;
}

void Tkv7SAS::OnHandpayStart_sasRequest() {
    if (IsHandpayWaiting()) return;
    pGameClient->_getClientCredit();
    const int credits =
        pGameClient->GetClientPlayCredit();  // the chips on the table are not the player's to take
    if (credits <= 0 || OnIsPayingOtherwise()) return _AFTUnlock();
    if (pGameClient->LeavesCents(credits)) {
        _AFTUnlock();
        return OnAFTUnlockRequest();  // at once: the lock's text would cover what the player is told
    }
    RequestHandpay(credits == pGameClient->GetPlayerPayoutBalance(false) ? 0 : credits);
}

// 0 is the whole balance. Locked at once: the action comes a frame later, and a transfer could come first.
void Tkv7SAS::RequestHandpay(intptr_t credits) {
    pGameClient->LockClient(LOCK_HANDPAY_PENDING);
    HandpayPending = true;
    pApplication->GenerateAction(Action::DoHandpay, credits);
}

// The attendant's module has heard the action before this one.
void Tkv7SAS::OnHandpayStarted() {
    isHandpayReset = false;
    if (!pAdminKeySystem->isHandpayInsteadOfPayout() || Parameters.IsInDoubt()) return;
    hasResetHandpay = false;
    HandpayPending = true;
    NoteHeardHandpay();  // it was about the amount before
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    news.Begin(static_cast<uint32_t>(pAdminKeySystem->GetPayoutCredit()));
    Parameters.Set(SAS_HANDPAY_EVENT, news.Text());
    WatchHandpayCounter(true);
}

bool Tkv7SAS::IsHandpayOpen() {
    return THandpayNews(Parameters.Get(SAS_HANDPAY_EVENT)).IsOpen();
}

// It has ended with the station's power, or with nothing left to be paid. A second look, as the action of any
// other end may still be on its way.
void Tkv7SAS::EndForgottenHandpay() {
    const bool isForgotten =
        IsHandpayOpen() && !IsHandpayWaiting() && Parameters.Get(SAS_HANDPAYS_REPORTED).empty();
    if (std::exchange(isHandpayForgotten, isForgotten) && isForgotten) CancelHandpay();
}

// The attendant's module books a hand pay before it is reported. What a power cut or a lost database leaves
// in between is found by the counter that is raised with it.
void Tkv7SAS::WatchHandpayCounter(bool isWaiting) {
    const std::string reported = Parameters.Get(SAS_HANDPAYS_REPORTED);
    if (isWaiting != reported.empty()) return;
    const long long counted = pCounterSystem->GetCounter(COUNTER_HANDPAY_CREDITS, nullptr, false);
    if (counted < 0) return;
    if (isWaiting)
        Parameters.Set(SAS_HANDPAYS_REPORTED, std::to_string(counted));
    else if (ToNumber(reported).value_or(counted) >= static_cast<uint64_t>(counted))  // above: it was reset
        Parameters.Set(SAS_HANDPAYS_REPORTED, "");
}

void Tkv7SAS::ReportHandpayBeforeStart() {
    handpaysCounted = pCounterSystem->GetCounter(COUNTER_HANDPAY_CREDITS, nullptr, true);
    ReportMissedHandpay();
    WatchHandpayCounter(IsHandpayWaiting());
    isHandpayForgotten = true;  // no action is on its way yet, and the next hand pay may begin at once
    EndForgottenHandpay();
}

bool Tkv7SAS::ReportMissedHandpay() {
    const auto reported = ToNumber(Parameters.Get(SAS_HANDPAYS_REPORTED));
    // One that waits may be booked already without the attendant's module knowing: it will still tell of it.
    const bool isSettled = reported && !IsHandpayWaiting();
    const long long counted =
        isSettled ? pCounterSystem->GetCounter(COUNTER_HANDPAY_CREDITS, nullptr, true) : -1;
    // What was booked since the last look may have its action still on the way.
    const bool hasChanged = counted != std::exchange(handpaysCounted, counted);
    if (hasChanged || counted < 0 || static_cast<uint64_t>(counted) <= *reported) return false;
    const auto credits = static_cast<uint32_t>(static_cast<uint64_t>(counted) - *reported);
    if (!ReportHandpay(credits)) return false;
    SAS_Log(LT_CRITICAL_INFO, "A hand pay of %u credits had not been reported.", credits);
    return true;
}

void Tkv7SAS::OnHandpayDone(const std::string&, intptr_t credits, intptr_t) {
    MirrorCounter(METER_TOTAL_HAND_PAY_CANCELED_CREDIT);
    HandpayCompleted(static_cast<uint32_t>(credits));
}

void Tkv7SAS::OnRemoteHandpayCancel_sasRequest() {
    isHandpayReset = true;
    BookHandpayReset();
}

// The host was told that it is reset, and may have paid it: it is booked as soon as the database answers.
void Tkv7SAS::BookHandpayReset() {
    const bool isWaiting = isHandpayReset && pAdminKeySystem->isHandpayInsteadOfPayout();
    const bool isBooked =
        isWaiting && pGameClient->IsPayoutPossible() && pAdminKeySystem->HandpayCommit() == 0;
    hasResetHandpay |= isBooked;
    isHandpayReset = isWaiting && !isBooked;
}
