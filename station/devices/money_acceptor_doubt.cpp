// Payouts about which the credits and a device may disagree: an answer was lost, the power failed, a rest is
// to be paid by hand. A note in the database is written before the order and ends when the player has all of
// it. Until then the station stays locked, and the facts decide: the note tells whether it was booked, the
// board's counts what it has paid.

#include <algorithm>
#include <thread>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/formatted.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/money_acceptor_object.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

constexpr uint32_t SHORTEST_LOCK_MS = 3000;
constexpr uint32_t SHORTEST_IDLE_MS = 900;
constexpr int CANCEL_WAIT_MS = 1000;  // the screen stands meanwhile; a later cancel is finished by the poll

constexpr unsigned SETTLED = LS_BILL | LT_CRITICAL_INFO;
constexpr unsigned ERROR = LS_BILL | LT_ERROR;

int CounterOf(int device) {
    return device == PAYER_RECYCLER ? COUNTER_RECYCLER_CREDITS_OUT : COUNTER_HOPPER_CREDITS_OUT;
}

std::string NoteName(int device) {
    return "PAYOUT_UNSETTLED_" + std::to_string(device);
}

std::string Station() {
    return pApp->GetParam("ClientIP")->AsString();
}

TPayerCounts CountsOf(const coinsdrv::TCoinsBoardState& board, int device) {
    return {board.PaidByBoard(device), board.StillToPay(device), board.Stock(device)};
}

}  // namespace

std::string TMoneyAcceptorObject::AmountText(int count, int valueCents) {
    return Formatted("%.2f", static_cast<double>(count) * valueCents / 100) +
           pApplication->GetParam("BILL_CURRENCY")->AsString();
}

std::string TMoneyAcceptorObject::Describe(int device, int count) {
    const std::string amount = AmountText(count, Payer(device).Open->ValueCents);
    return (device == PAYER_RECYCLER
                ? "Recycler: " + std::to_string(count) + " bills ("
                : "Hoper" + std::to_string(device) + ": " + std::to_string(count) + " coins (") +
           amount + ")";
}

// --- The notes

bool TMoneyAcceptorObject::OpenPayout(int device, TOpenPayout::EKind kind, int count) {
    const TMoneySettings::TPayerKind& unit = settings.Payers[device - 1];
    const TOpenPayout payout{kind, count, unit.MCID, unit.ValueCents, CountsOf(Board(), device)};
    if (!WriteNote(device, count, payout.NoteText())) return false;
    Payer(device).Open = payout;
    Payer(device).TimesConfigured = Board().TimesConfigured;
    Payer(device).IdleSince.reset();
    return true;
}

bool TMoneyAcceptorObject::WriteNote(int device, int count, const std::string& text) {
    if (count > 0) Payer(device).Noted = true;  // also when the answer is lost
    return pGameDBSrv->_SetParam(Station(), "", NoteName(device), count, text.c_str(), "Unsettled payout",
                                 "Coins or bills about which credits and device may disagree. Written by the "
                                 "station.",
                                 DEFAULT_LANGUAGE, false) >= 0;
}

void TMoneyAcceptorObject::ReadNotes() {
    for (const int device : PAYERS) {
        const TParamAnswer note = pGameDBSrv->ReadParam(Station(), NoteName(device));
        if (note.Number <= 0) continue;
        TPayer& payer = Payer(device);
        payer.Noted = true;
        payer.Open = TOpenPayout::FromNote(note.Number, note.Text);
        payer.RestNoted = payer.Open->Kind == TOpenPayout::Rest;
        if (!payer.Open->Before) {
            payer.Open->MCID = settings.Payers[device - 1].MCID;
            payer.Open->ValueCents = settings.Payers[device - 1].ValueCents;
        }
        Log(ERROR, "BA: %s were %s when the station ended.", Describe(device, payer.Open->Count).c_str(),
            note.Text.c_str());
    }
}

// --- What became of it

void TMoneyAcceptorObject::SettlePayer(int device) {
    TPayer& payer = Payer(device);
    if (payer.OpenCommands > 0) return;
    if (payer.Open) {
        switch (payer.Open->Kind) {
            case TOpenPayout::Order:
                SettleOrder(device);
                break;
            case TOpenPayout::Falling:
                SettleFalling(device);
                break;
            case TOpenPayout::Rest:
                SettleRest(device);
                break;
            case TOpenPayout::Test:
                SettleTest(device);
        }
    }
    if (!payer.Open && payer.Noted && WriteNote(device, 0, "")) payer.Noted = false;
}

void TMoneyAcceptorObject::SettleRest(int device) {
    if (!Payer(device).Open->Before)
        AskAttendant(device);
    else if (CancelRest(device, 0))
        GiveRestBack(device, Payer(device).Open->PaidBy(CountsOf(Board(), device)).value_or(0));
}

// What is left of a test is nobody's money.
void TMoneyAcceptorObject::SettleTest(int device) {
    if (!coins || (Board().IsCurrent && GetHoperCTG(device) == 0))
        Payer(device).Open.reset();
    else if (Board().IsCurrent && !TestMode)
        ClearHoperCTG(device, 0);
}

void TMoneyAcceptorObject::SettleOrder(int device) {
    TPayer& payer = Payer(device);
    const TOpenPayout order = *payer.Open;
    const std::string what = Describe(device, order.Count);

    // The note changed with the credits, so it tells whether a booking whose commit went unanswered has
    // worked.
    const TParamAnswer note = pGameDBSrv->ReadParam(Station(), NoteName(device));
    if (!note.Answered) return;
    const TOpenPayout noted = TOpenPayout::FromNote(note.Number, note.Text);
    if (note.Found && (note.Number == 0 || noted.Kind == TOpenPayout::Falling)) {
        payer.Noted = note.Number != 0;
        payer.Open = payer.Noted ? std::optional(noted) : std::nullopt;
        pGameClient->_getClientCredit();
        Log(SETTLED, "BA: %s are booked as paid. Only the database's answer was lost.", what.c_str());
        return Raise(Action::OnPayOUT, CreditsOf(order.Count, order.ValueCents));
    }

    if (!HasBoardType()) return AskAttendant(device);
    const coinsdrv::TCoinsBoardState board = Board();
    const TPayerCounts now = CountsOf(board, device);
    // After an order that went unanswered, the first news that nothing is being paid may be older than it.
    if (!board.IsCurrent || (now.ToPay == 0 && (board.IsBusy(device) || board.IsOld))) return;
    const bool isBeingPaid = order.IsBeingPaid(now);
    if (now.ToPay > 0 && !isBeingPaid) {
        Log(ERROR, "BA: %s were ordered, and the board pays %d. Canceling the rest.", what.c_str(),
            now.Paid + now.ToPay);
        ClearHoperCTG(device, 0);
        return;
    }
    const std::optional<int> paid = isBeingPaid             ? order.Count
                                    : board.NVMemoryFailure ? std::nullopt
                                                            : order.PaidBy(now);
    if (!paid) return AskAttendant(device);
    const bool neverArrived = *paid == 0 && now.Stock != 0 && board.TimesConfigured == payer.TimesConfigured;
    if (neverArrived && OrderAnew(device)) return;
    if (EndOrder(device, *paid))
        Log(SETTLED, "BA: %s were ordered. By the board's count the player has %d, which are booked.",
            what.c_str(), *paid);
}

// For a board that dies and is exchanged. A refill changes the stock, too.
void TMoneyAcceptorObject::NoteProgress(int device, const TPayerCounts& now) {
    TPayer& payer = Payer(device);
    const TPayerCounts before = *payer.Open->Before;
    const bool isWhole = now.Paid - before.Paid + now.ToPay == payer.Open->Count;
    if (!isWhole || (now.Paid == before.Paid && now.Stock == before.Stock)) return;
    const TOpenPayout left = payer.Open->Left(TOpenPayout::Falling, now);
    if (WriteNote(device, left.Count, left.NoteText())) payer.Open = left;
}

// What the board has lost of it is paid by hand, as with an empty hopper.
void TMoneyAcceptorObject::SettleFalling(int device) {
    TPayer& payer = Payer(device);
    const TOpenPayout falling = *payer.Open;
    if (!HasBoardType() || !falling.Before) return AskAttendant(device);
    const coinsdrv::TCoinsBoardState board = Board();
    const TPayerCounts now = CountsOf(board, device);
    if (!board.IsCurrent || (now.ToPay == 0 && board.IsBusy(device))) return;
    const std::string what = Describe(device, falling.Count);
    if (now.ToPay > falling.Count) {
        Log(ERROR, "BA: %s were still to fall, and the board pays %d. Canceling them.", what.c_str(),
            now.ToPay);
        ClearHoperCTG(device, 0);
        return;
    }
    if (now.ToPay > 0) {
        payer.Open->CannotTell = false;
        payer.IdleSince.reset();
        return NoteProgress(device, now);
    }
    // The first answers after an order may still tell of the payout before it, and the board counts them as
    // old only if the order went unanswered.
    if (!payer.IdleSince) payer.IdleSince = platform::Ticks();
    if (platform::Ticks() - *payer.IdleSince < SHORTEST_IDLE_MS) return;

    std::optional<int> fallen = board.NVMemoryFailure ? std::nullopt : falling.PaidBy(now);
    if (!fallen && board.TimesConfigured == payer.TimesConfigured) fallen = falling.Count;
    if (!fallen) return AskAttendant(device);
    if (*fallen == falling.Count) {
        payer.Open.reset();
    } else if (GiveRestBack(device, *fallen)) {
        Log(SETTLED, "BA: %s were still to fall. By the board's count %d did, and the rest is paid by hand.",
            what.c_str(), *fallen);
    }
}

// A noisy line isn't the player's fault. But nobody waits for coins of a board that was away.
bool TMoneyAcceptorObject::OrderAnew(int device) {
    TPayer& payer = Payer(device);
    if (!std::exchange(payer.MayOrderAnew, false)) return false;
    Log(ERROR, "BA: The board never got the order for %s. Ordering them anew.",
        Describe(device, payer.Open->Count).c_str());
    return SendOrder(device, payer.Open->Count, false) == 0;
}

// The credits that coins were paid for may be gone: then the rest is cancelled, and no more is booked than
// there is.
bool TMoneyAcceptorObject::EndOrder(int device, int paid) {
    TPayer& payer = Payer(device);
    if (paid == 0) {
        payer.Open.reset();
        return true;
    }
    const long long cashable = pCounterSystem->GetCounter(ACCOUNT_CASHABLE, nullptr, true);
    long long credits = CreditsOf(paid, payer.Open->ValueCents);
    if (cashable < 0) return false;
    if (credits > cashable) {
        if (GetHoperCTG(device) > 0) {
            Log(ERROR, "BA: Canceling %s payment!", device == PAYER_RECYCLER ? "Recycler" : "Hoper");
            ClearHoperCTG(device, 0);
            return false;
        }
        Log(ERROR, "BA: %s were paid, and the player had only %lld credits.", Describe(device, paid).c_str(),
            cashable);
        credits = cashable;
        if (credits == 0) return EndOrder(device, 0);
    }
    return BookPayout(device, credits, GetHoperCTG(device) > 0);
}

bool TMoneyAcceptorObject::BookPayout(int device, long long credits, bool isFalling) {
    TPayer& payer = Payer(device);
    std::optional<TOpenPayout> falling;
    if (isFalling) {
        falling = payer.Open;
        falling->Kind = TOpenPayout::Falling;
        falling->CannotTell = false;
        falling->Before = falling->Before.value_or(TPayerCounts{});
        falling->Before->Paid = 0;  // the order has begun the count anew
    }
    const auto settle = [&](long long booked) {
        const bool done =
            pCounterSystem->IncrementCounter(CounterOf(device), booked) == 0 &&
            WriteNote(device, isFalling ? falling->Count : 0, isFalling ? falling->NoteText() : "");
        return done ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const auto pay = [&] { return pGameClient->PayOUT(payer.Open->MCID, static_cast<long>(credits), 0); };
    if (payer.Open->MCID == 0 || pGameClient->BookTogether(settle, pay) != 0) return false;
    payer.Open = falling;
    payer.Noted = isFalling;
    return true;
}

// --- What only the attendant can tell

void TMoneyAcceptorObject::AskAttendant(int device) {
    if (!std::exchange(Payer(device).Open->CannotTell, true))
        Log(ERROR, "BA: Nothing tells whether the player has %s. Station stays locked for the attendant.",
            Describe(device, Payer(device).Open->Count).c_str());
}

TPayoutInDoubt TMoneyAcceptorObject::PayoutInDoubt() {
    TPayoutInDoubt doubt;
    doubt.BoardAnswers = Board().IsCurrent;
    for (const int device : PAYERS) {
        const TPayer& payer = Payer(device);
        doubt.IsOrdered |= payer.Open && payer.Open->Kind == TOpenPayout::Order;
        const bool isAwaited = payer.IsFalling() && !doubt.BoardAnswers;
        if (!payer.IsInDoubt() && !isAwaited) continue;
        doubt.Cents += payer.Open->Count * payer.Open->ValueCents;
        if (payer.Open->CannotTell && !doubt.Question.IsOpen())
            doubt.Question = {Describe(device, payer.Open->Count), device, 0, payer.Open->Count};
    }
    TellOfBillsInDoubt(doubt);
    return doubt;
}

int TMoneyAcceptorObject::AnswerPayoutQuestion(int question, int count) {
    if (question < 0) return AnswerBillQuestion(question, count);
    for (const int device : PAYERS) {
        const TPayer& payer = Payer(device);
        if (device != question || !payer.IsInDoubt() || !payer.Open->CannotTell) continue;
        const int paid = std::clamp(count, 0, payer.Open->Count);
        const std::string what = Describe(device, payer.Open->Count);
        const bool isOrder = payer.Open->Kind == TOpenPayout::Order;
        if (!(isOrder ? EndOrder(device, paid) : GiveRestBack(device, paid))) return RET_GENERAL_ERROR;
        Log(LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO, "The attendant says that the player has %d of %s.", paid,
            what.c_str());
        SettlePayer(device);
        return RET_OK;
    }
    return RET_PARAM_ERROR;
}

// --- A hand pay for what a device can't pay

int TMoneyAcceptorObject::DoHandpayForValueNotPaidByHopper(int device) {
    if (!coins || std::find(std::begin(PAYERS), std::end(PAYERS), device) == std::end(PAYERS)) return -1;
    TPayer& payer = Payer(device);
    const auto isUnbooked = [&] {
        return payer.Open && payer.Open->Kind != TOpenPayout::Rest && !payer.IsFalling();
    };
    if (isUnbooked()) SettlePayer(device);
    if (isUnbooked()) {  // the player still has these credits
        ClearHoperCTG(device, 0);
        return -1;
    }
    if (!payer.Open || payer.IsFalling()) {
        const TPayerCounts now = CountsOf(Board(), device);
        if (now.ToPay == 0) return ClearHoperCTG(device, 0) == 0 ? 0 : -1;
        const TMoneySettings::TPayerKind& unit = settings.Payers[device - 1];
        payer.Open = payer.Open.value_or(TOpenPayout{TOpenPayout::Rest, 0, unit.MCID, unit.ValueCents, {}})
                         .Left(TOpenPayout::Rest, now);
        payer.RestNoted = false;
    }
    const std::string amount = AmountText(payer.Open->Count, payer.Open->ValueCents);
    if (!CancelRest(device, CANCEL_WAIT_MS))
        Log(LT_ERROR,
            "Error starting handpay for %s. Can not payout from device coins&hoppers! Possible credit lost!",
            amount.c_str());
    else if (!GiveRestBack(device, payer.Open->PaidBy(CountsOf(Board(), device)).value_or(0)))
        Log(LT_ERROR, "Error starting handpay for %s. It is tried again.", amount.c_str());
    else
        return 0;
    KeepHopperLock();
    return -1;
}

// The board forgets the rest only after the database has heard of it.
bool TMoneyAcceptorObject::CancelRest(int device, int waitMs) {
    TPayer& payer = Payer(device);
    payer.RestNoted = payer.RestNoted || WriteNote(device, payer.Open->Count, payer.Open->NoteText());
    if (!payer.RestNoted) return false;
    const auto isCancelled = [&] { return Board().IsCurrent && GetHoperCTG(device) == 0; };
    if (isCancelled()) return true;
    if (ClearHoperCTG(device, 0) != 0) return false;
    for (int waited = 0; waited < waitMs && !isCancelled(); ++waited)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return isCancelled();
}

// `paid`: that fell all the same, before the cancel arrived.
bool TMoneyAcceptorObject::GiveRestBack(int device, int paid) {
    TPayer& payer = Payer(device);
    const auto credits = static_cast<int>(CreditsOf(payer.Open->Count - paid, payer.Open->ValueCents));

    // The note goes with the credits, so it tells whether a try whose commit went unanswered has worked.
    const TParamAnswer note = pGameDBSrv->ReadParam(Station(), NoteName(device));
    if (!note.Answered) return false;
    const auto settle = [&](long long) {
        const bool done =
            pCounterSystem->DecrementCounter(CounterOf(device), credits) == 0 && WriteNote(device, 0, "");
        return done ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const auto giveBack = [&] {
        return pGameClient->AbortPaidCreditsAndStartHandpay(credits, payer.Open->MCID);
    };
    if (note.Found && note.Number == 0) {
        pGameClient->_getClientCredit();
        Raise(Action::DoHandpay, credits);
        Raise(Action::OnCashableCreditsRestored, credits);
    } else if (pGameClient->BookTogether(settle, giveBack) != 0) {
        return false;
    }
    payer.Open.reset();
    return true;
}

// --- The lock

bool TMoneyAcceptorObject::IsPayoutUnsettled() {
    return IsBillInDoubt() || std::any_of(std::begin(PAYERS), std::end(PAYERS), [this](int device) {
               return Payer(device).IsUnsettled() || GetHoperCTG(device) != 0;
           });
}

void TMoneyAcceptorObject::KeepHopperLock() {
    const int lock = pGameClient->GetClientLock();
    if (IsPayoutUnsettled()) {
        if (lock == LOCK_NONE) pGameClient->LockClient(LOCK_HOPPER);
    } else if (lock == LOCK_HOPPER &&
               platform::Ticks() - pGameClient->GetClientLockTimestamp() > SHORTEST_LOCK_MS) {
        if (std::exchange(billLockWaits, false))
            pGameClient->LockClient(LOCK_BILL_ACCEPTOR_ERROR);
        else
            pGameClient->UnlockForHost();
    }
}
