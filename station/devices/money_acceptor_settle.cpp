// Carries out what TPayout decides about a payer, and feeds it the facts. A note in the database is written
// before the order and ends when the player has all of it. Until then the station stays locked.

#include <algorithm>
#include <thread>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/formatted.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/money_acceptor_object.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

constexpr uint32_t SHORTEST_LOCK_MS = 3000;
constexpr int CANCEL_WAIT_MS = 1000;  // the screen stands meanwhile; a later cancel is finished by the poll

constexpr unsigned SETTLED = LS_BILL | LT_CRITICAL_INFO;
constexpr unsigned ERROR = LS_BILL | LT_ERROR;

int CounterOf(int device) {
    return device == PAYER_RECYCLER ? COUNTER_RECYCLER_CREDITS_OUT : COUNTER_HOPPER_CREDITS_OUT;
}

std::string NoteName(int device) {
    return "PAYOUT_UNSETTLED_" + std::to_string(device);
}

}  // namespace

std::string TMoneyAcceptorObject::AmountText(int count, int valueCents) {
    return Formatted("%.2f", static_cast<double>(count) * valueCents / 100) +
           pApp->GetParam("BILL_CURRENCY")->AsString();
}

std::string TMoneyAcceptorObject::Counted(int device, int count) {
    return std::to_string(count) + (device == PAYER_RECYCLER ? " bills (" : " coins (") +
           AmountText(count, Payer(device).Payout.ValueCents) + ")";
}

std::string TMoneyAcceptorObject::Describe(int device, int count) {
    return (device == PAYER_RECYCLER ? "Recycler: " : "Hoper" + std::to_string(device) + ": ") +
           Counted(device, count);
}

TPayerNews TMoneyAcceptorObject::NewsOf(int device) {
    const coinsdrv::TCoinsBoardState board = Board();
    TPayerNews news;
    news.Counts = {board.PaidByBoard(device), board.StillToPay(device), board.Stock(device)};
    news.HasBoard = HasBoardType();
    news.IsOrderOpen = Payer(device).OpenCommands > 0;
    news.IsCurrent = board.IsCurrent;
    news.IsOld = board.OldAnswers > 0;
    news.HasBegun = board.HasBegun[device - 1];
    news.HasForgotten = board.NVMemoryFailure;
    news.TimesConfigured = board.TimesConfigured;
    // A silent one never tells that it has stopped: it has paid all, or an attendant has seen to its tray.
    const TPayout& payout = Payer(device).Payout;
    const bool isOver = payout.Kind == TPayout::Rest || payout.FallenBy(news) == payout.Count;
    news.IsBusy = board.IsBusy(device) && !(isOver && IsSilentBehindBoard(device));
    return news;
}

// --- The notes

bool TMoneyAcceptorObject::WriteNote(int device, const TPayout& payout) {
    return pGameDBSrv->_SetParam(StationAddress(), "", NoteName(device), payout.Count,
                                 payout.NoteText().c_str(), "Unsettled payout",
                                 "Coins or bills about which credits and device may disagree. Written by the "
                                 "station.",
                                 DEFAULT_LANGUAGE, false) >= 0;
}

void TMoneyAcceptorObject::ReadNotes() {
    for (const int device : PAYERS) {
        const TParamAnswer note = pGameDBSrv->ReadParam(StationAddress(), NoteName(device));
        TPayout& payout = Payer(device).Payout = TPayout::FromNote(note.Number, note.Text);
        if (!payout.IsOpen()) continue;
        if (!payout.Before) {
            payout.MCID = settings.Payers[device - 1].MCID;
            payout.ValueCents = settings.Payers[device - 1].ValueCents;
        }
        Log(ERROR, "BA: %s were %s when the station ended.", Describe(device, payout.Count).c_str(),
            note.Text.c_str());
    }
}

// The note goes with the credits, so it tells whether a step whose commit went unanswered has worked. False:
// it had, or nobody knows yet.
bool TMoneyAcceptorObject::FollowNote(int device) {
    TPayer& payer = Payer(device);
    const TParamAnswer note = pGameDBSrv->ReadParam(StationAddress(), NoteName(device));
    if (!note.Answered) return false;
    const auto step = std::exchange(payer.Unwritten, std::nullopt);
    const TPayout noted = TPayout::FromNote(note.Number, note.Text);
    if (!note.Found || (noted.Kind == payer.Payout.Kind && noted.Count == payer.Payout.Count)) return true;

    const std::string what = Describe(device, payer.Payout.Count);
    const auto credits = step ? CreditsOf(step->Count, payer.Payout.ValueCents) : 0;
    payer.Payout.OnNote(noted);
    payer.Question = 0;
    pGameClient->_getClientCredit();
    if (!step) return false;
    if (step->What == TPayoutStep::Book) {
        Log(SETTLED, "BA: %s are booked as paid. Only the database's answer was lost.", what.c_str());
        Raise(Action::OnPayOUT, credits);
    } else if (step->What == TPayoutStep::GiveBack) {
        Raise(Action::DoHandpay, credits);
        Raise(Action::OnCashableCreditsRestored, credits);
    }
    return false;
}

// --- The steps

void TMoneyAcceptorObject::SettlePayer(int device) {
    TPayer& payer = Payer(device);
    if (payer.Payout.Kind == TPayout::None) return;
    const TPayout before = payer.Payout;
    const std::string what = Describe(device, before.Count);
    const TPayoutStep step = payer.Payout.OnNews(NewsOf(device));
    if (!CarryOut(device, step) || !before.IsOpen()) return;
    if (before.Kind == TPayout::Order && !before.IsConfirmed)
        Log(SETTLED, "BA: %s were ordered. By the board's count the player has %d, which are booked.",
            what.c_str(), step.Count);
    else if (before.Kind == TPayout::Falling && step.What == TPayoutStep::GiveBack)
        Log(SETTLED, "BA: %s were still to fall. By the board's count %d did, and the rest is paid by hand.",
            what.c_str(), before.Count - step.Count);
    else if (before.Kind == TPayout::Test)
        LogTest(device, before);
}

// No credits tell where these coins are.
void TMoneyAcceptorObject::LogTest(int device, const TPayout& test) {
    constexpr unsigned NOTE = LS_OPERATOR_ACTIVITY | LT_INFO;
    if (const auto fallen = test.FallenBy(NewsOf(device)))
        return Log(NOTE, "Hoper%d: %d coins (%s) were paid without credits.", device, *fallen,
                   AmountText(*fallen, test.ValueCents).c_str());
    Log(NOTE, "Hoper%d: Nothing tells how many coins were paid without credits.", device);
}

// True when it is done, and the database knows.
bool TMoneyAcceptorObject::CarryOut(int device, const TPayoutStep& step) {
    TPayer& payer = Payer(device);
    if (step.What == TPayoutStep::Wait) return false;
    if (step.What != TPayoutStep::Ask) payer.Question = 0;
    if (step.What == TPayoutStep::OrderAnew) return OrderAnew(device), false;
    if (step.What == TPayoutStep::Cancel) return CancelPayout(device), false;
    if ((payer.Unwritten || step.What == TPayoutStep::Ask) && !FollowNote(device)) return false;
    if (step.What == TPayoutStep::Ask) return AskAttendant(device), false;

    payer.Unwritten = step;
    const bool isDone = step.What == TPayoutStep::Book       ? BookPayout(device, step)
                        : step.What == TPayoutStep::GiveBack ? GiveBack(device, step)
                                                             : WriteNote(device, step.Then);
    if (!isDone) return false;
    payer.Payout = step.Then;
    payer.Unwritten.reset();
    return true;
}

// A noisy line isn't the player's fault.
void TMoneyAcceptorObject::OrderAnew(int device) {
    TPayout& payout = Payer(device).Payout;
    payout.MayOrderAnew = false;
    Log(ERROR, "BA: The board never got the order for %s. Ordering them anew.",
        Describe(device, payout.Count).c_str());
    SendOrder(device, payout.Count, false);
}

void TMoneyAcceptorObject::CancelPayout(int device) {
    const TPayout& payout = Payer(device).Payout;
    if (payout.Kind == TPayout::Test && TestMode) return;
    if (payout.Kind == TPayout::Order || payout.Kind == TPayout::Falling)
        Log(ERROR, "BA: %s were ordered, and the board still pays %d. Canceling them.",
            Describe(device, payout.Count).c_str(), GetHoperCTG(device));
    ClearHoperCTG(device, 0);
}

// The credits that coins were paid for may be gone: then the rest is cancelled, and no more is booked than
// there is.
bool TMoneyAcceptorObject::BookPayout(int device, const TPayoutStep& step) {
    const TPayout payout = Payer(device).Payout;
    const long long cashable = pCounterSystem->GetCounter(ACCOUNT_CASHABLE, nullptr, true);
    long long credits = CreditsOf(step.Count, payout.ValueCents);
    if (cashable < 0 || payout.MCID == 0) return false;
    if (credits > cashable) {
        Log(ERROR, "BA: %s are paid, and the player has only %lld credits.",
            Describe(device, step.Count).c_str(), cashable);
        if (step.Then.IsOpen()) return ClearHoperCTG(device, 0), false;
        credits = cashable;
    }
    if (credits == 0) return WriteNote(device, step.Then);
    const auto settle = [&](long long booked) {
        const bool isDone =
            pCounterSystem->IncrementCounter(CounterOf(device), booked) == 0 && WriteNote(device, step.Then);
        return isDone ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const auto pay = [&] { return pGameClient->PayOUT(payout.MCID, static_cast<long>(credits), 0); };
    return pGameClient->BookTogether(settle, pay) == 0;
}

bool TMoneyAcceptorObject::GiveBack(int device, const TPayoutStep& step) {
    const TPayout payout = Payer(device).Payout;
    const auto credits = static_cast<int>(CreditsOf(step.Count, payout.ValueCents));
    if (credits == 0) return WriteNote(device, step.Then);
    const auto settle = [&](long long) {
        const bool isDone =
            pCounterSystem->DecrementCounter(CounterOf(device), credits) == 0 && WriteNote(device, step.Then);
        return isDone ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const auto giveBack = [&] { return pGameClient->AbortPaidCreditsAndStartHandpay(credits, payout.MCID); };
    if (pGameClient->BookTogether(settle, giveBack) != 0) return false;
    if (IsSilentBehindBoard(device)) Payer(device).PaidAtHandpay = Board().PaidByBoard(device);
    return true;
}

// --- What only the attendant can tell

void TMoneyAcceptorObject::AskAttendant(int device) {
    TPayer& payer = Payer(device);
    if (payer.Question != 0) return;
    payer.Question = ++lastQuestion;
    Log(ERROR, "BA: Nothing tells whether the player has %s. Station stays locked for the attendant.",
        Describe(device, payer.Payout.Count).c_str());
}

TPayoutInDoubt TMoneyAcceptorObject::PayoutInDoubt() {
    TPayoutInDoubt doubt;
    doubt.BoardAnswers = Board().IsCurrent;
    doubt.IsOrdered = waitingCashout != 0;
    for (const int device : PAYERS) {
        const TPayer& payer = Payer(device);
        const TPayout& payout = payer.Payout;
        doubt.IsOrdered |= payout.IsOpen() && payout.Kind == TPayout::Order;
        const bool isAwaited = payer.IsFalling() && !doubt.BoardAnswers;
        if (!payer.IsInDoubt() && !isAwaited) continue;
        doubt.Cents += payout.Count * payout.ValueCents;
        if (payer.Question == 0 || doubt.Question.IsOpen()) continue;
        const int known = payout.KnownPaid();
        const std::string text = Describe(device, payout.Whole) +
                                 (known > 0 ? "\nThe player has " + Counted(device, known) : "") +
                                 "\nOpen: " + Counted(device, payout.Count);
        doubt.Question = {text, payer.Question, known, payout.Whole, payout.ValueCents};
    }
    TellOfBillsInDoubt(doubt);
    return doubt;
}

int TMoneyAcceptorObject::AnswerPayoutQuestion(int question, int count) {
    if (question < 0) return AnswerBillQuestion(question, count);
    for (const int device : PAYERS) {
        const TPayer& payer = Payer(device);
        if (question == 0 || payer.Question != question) continue;
        const std::string what = Describe(device, payer.Payout.Whole);
        if (!CarryOut(device, payer.Payout.OnAnswer(count))) return RET_GENERAL_ERROR;
        Log(LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO, "The attendant says that the player has %d of %s.",
            count, what.c_str());
        return RET_OK;
    }
    return RET_PARAM_ERROR;
}

// --- A hand pay for what a device can't pay

int TMoneyAcceptorObject::DoHandpayForValueNotPaidByHopper(int device) {
    if (!coins || std::find(std::begin(PAYERS), std::end(PAYERS), device) == std::end(PAYERS)) return -1;
    TPayout& payout = Payer(device).Payout;
    const auto isUnbooked = [&] {
        return payout.IsOpen() && (payout.Kind == TPayout::Order || payout.Kind == TPayout::Test);
    };
    if (isUnbooked()) SettlePayer(device);
    if (isUnbooked()) {  // the player still has these credits
        ClearHoperCTG(device, 0);
        return -1;
    }
    const TPayerCounts now = NewsOf(device).Counts;
    if (payout.Kind != TPayout::Rest && now.ToPay == 0) return ClearHoperCTG(device, 0) == 0 ? 0 : -1;
    if (!payout.IsOpen()) {
        const TMoneySettings::TPayerKind& unit = settings.Payers[device - 1];
        payout = TPayout::StillFalling(now, unit.MCID, unit.ValueCents);
    }
    const std::string amount =
        AmountText(payout.Kind == TPayout::Falling ? now.ToPay : payout.Count, payout.ValueCents);
    payout.OnHandpay();
    SettlePayer(device);  // the board forgets the rest only after the database has heard of it
    SettlePayer(device);
    const auto isCancelled = [&] { return Board().IsCurrent && GetHoperCTG(device) == 0; };
    for (int waited = 0; payout.Kind == TPayout::Rest && waited < CANCEL_WAIT_MS && !isCancelled(); ++waited)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    SettlePayer(device);
    if (!payout.IsOpen()) return 0;
    if (isCancelled())
        Log(LT_ERROR, "Error starting handpay for %s. It is tried again.", amount.c_str());
    else
        Log(LT_ERROR,
            "Error starting handpay for %s. Can not payout from device coins&hoppers! Possible credit lost!",
            amount.c_str());
    KeepHopperLock();
    return -1;
}

// --- The lock

bool TMoneyAcceptorObject::IsPayoutUnsettled() {
    return IsBillInDoubt() || waitingCashout != 0 ||
           std::any_of(std::begin(PAYERS), std::end(PAYERS), [this](int device) {
               return Payer(device).IsUnsettled() || GetHoperCTG(device) != 0;
           });
}

void TMoneyAcceptorObject::KeepHopperLock() {
    const int lock = pGameClient->GetClientLock();
    if (IsPayoutUnsettled()) {
        if (lock == LOCK_NONE) pGameClient->LockClient(LOCK_HOPPER);
    } else if (lock == LOCK_HOPPER &&
               platform::Ticks() - pGameClient->GetClientLockTimestamp() > SHORTEST_LOCK_MS) {
        pGameClient->UnlockForHost();
    }
}
