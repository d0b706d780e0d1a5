// Money out. The credits go when the board confirms a pay command, before the coins fall.

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/money_acceptor_object.h"
#include "station/devices/payout_plan.h"
#include "station/game/client/game_client.h"

using namespace brix2;

namespace {

constexpr int MOST_COINS = 0xFFFF;
constexpr int32_t LONGEST_COIN_WAY_MS = 500;         // from the slot into the hopper
constexpr int32_t LONGEST_BILL_WAY_MS = 2000;        // until the recycler has counted it
constexpr uint32_t LONGEST_CASHOUT_WAIT_MS = 20000;  // a bill jams, or the board goes on taking money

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

std::string NameOf(int device) {
    return device == PAYER_RECYCLER ? "Recycler" : "Hoper" + std::to_string(device);
}

const char* KindOf(int device) {
    return device == PAYER_RECYCLER ? "Recycler" : "Hopper";
}

const char* UnitsOf(int device) {
    return device == PAYER_RECYCLER ? "bills" : "coins";
}

}  // namespace

// --- The cash-out

int TMoneyAcceptorObject::WholeUnitsInCents(long long credits) {
    const double units = std::floor(pGameClient->CreditToMoney(credits));
    return static_cast<int>(std::clamp<double>(units, 0, INT_MAX / 100)) * 100;
}

long long TMoneyAcceptorObject::CreditsOf(int count, int valueCents) {
    return pGameClient->MoneyToCredit(static_cast<double>(count) * valueCents / 100);
}

// Hoppers and recycler take in what they can pay out again, and their stock may have to tell what was paid.
void TMoneyAcceptorObject::OnHoperCashouRequest(const std::string&, intptr_t credits, intptr_t) {
    if (waitingCashout != 0) return;
    waitingCashout = WholeUnitsInCents(credits);
    cashoutTicks = boardHeardAt = platform::Ticks();
    AwaitMoney(LONGEST_COIN_WAY_MS);  // it was taken until now
    pCashoutTask->Enable();
    CashOutWhenNothingComesIn();
}

void TMoneyAcceptorObject::CashOutWhenNothingComesIn() {
    const bool isBillMoving = pendingBills[ACCEPTOR_ON_COIN_BOARD].has_value();
    if (IsCoinCommunicationOK() && (isBillMoving || !Board().AcceptanceDisabled))
        AwaitMoney(LONGEST_COIN_WAY_MS);
    // On a bad line nobody hears for a while that a coin has come in. What the last status told of one is
    // known by the next look.
    const uint32_t heardAt = std::exchange(boardHeardAt, Board().HeardAt);
    const bool isStill = !IsCoinCommunicationOK() || static_cast<int32_t>(heardAt - moneyArrivesBy) >= 0;
    const bool isLate = platform::Ticks() - cashoutTicks >= LONGEST_CASHOUT_WAIT_MS;
    if (!isStill && !isLate) return;
    pCashoutTask->Disable();
    const int cents = std::exchange(waitingCashout, 0);
    if (isStill)
        HoperCashout(cents, true, true);
    else if (!IsPayoutUnsettled())
        HandOver(NO_DEVICE, "Can not pay via hopper. Money is still on its way in.");
}

// It isn't there sooner than was known before. What is weeks old may look like the future, as the ticks wrap.
void TMoneyAcceptorObject::AwaitMoney(int32_t wayMs) {
    const uint32_t now = platform::Ticks();
    const auto knownMs = static_cast<int32_t>(moneyArrivesBy - now);
    moneyArrivesBy = now + static_cast<uint32_t>(std::clamp(knownMs, wayMs, LONGEST_BILL_WAY_MS));
}

void TMoneyAcceptorObject::OnMoneyMoved(std::initializer_list<int> into) {
    AwaitMoney(*into.begin() == PAYER_RECYCLER ? LONGEST_BILL_WAY_MS : LONGEST_COIN_WAY_MS);
    for (const int device : into) Payer(device).Payout.OnMoneyIn();
}

// A hand pay without an amount takes the whole balance, also the chips that lie on the table.
int TMoneyAcceptorObject::HandOver(int result, const char* reason) {
    if (reason) Log(LS_BILL | LT_WARNING, "%s", reason);
    const int payable = pGameClient->GetClientPlayCredit();
    // Beside a win that it is to take, a host takes nothing else.
    const bool isHostFree = pApplication->GetParam("AFT_WIN_CREDITS_TO_PAY")->AsInteger() == 0;
    if (payable > 0 && isHostFree && !IsPayoutUnsettled() && pGameClient->CashOutAtHost(payable))
        return result;
    if (payable == pGameClient->GetPlayerPayoutBalance(false))
        Raise(Action::DoHandpay);
    else if (payable > 0)
        Raise(Action::DoHandpay, payable);
    return result;
}

int TMoneyAcceptorObject::HoperCashout(int cents, bool ignoreStock, bool keepRest) {
    if (cents < 1) return 0;
    // The credits of a pay-out that isn't booked yet would be paid a second time.
    if (IsPayoutUnsettled()) return cents;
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
        const bool isItsMoneyKnown = IsHopper(device) || settings.RecycledCents == kind.ValueCents;
        // Money that can't be booked is none: the other hopper then has the larger coin.
        offers[device - 1] = {configured ? kind.ValueCents : 0,
                              answers && isItsMoneyKnown && !Payer(device).Payout.IsOpen(), stock};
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
    KeepHopperLock();
    return rest == cents ? HandOver(NO_DEVICE, "Can not pay via hopper. No device took the command.") : rest;
}

// A coin has its row only once the setup was saved, and without it can never be booked.
bool TMoneyAcceptorObject::LacksConversion(int mcid) {
    const auto worth = pGameDBSrv->GetMoneyWorth(mcid, mcid);
    return worth && (worth->empty() || worth->begin()->second <= 0);
}

// Each device is booked by itself, and a part of a credit would be given away.
int TMoneyAcceptorObject::WholeCreditsOnly(int device, int count) {
    const int value = GetHoperCoinsValueInCents(device);
    const auto isWhole = [&] {
        return std::llround(100 * pGameClient->CreditToMoney(CreditsOf(count, value))) == 1LL * count * value;
    };
    while (count > 0 && !isWhole()) --count;
    return count;
}

int TMoneyAcceptorObject::OrderPayout(int device, int count, bool isTest) {
    if (!coins || !IsPayer(device) || !IsCount(count)) return RET_PARAM_ERROR;
    if (count == 0) return SendOrder(device, count, isTest);
    TPayer& payer = Payer(device);
    if (payer.IsOwed()) return RET_GENERAL_ERROR;
    if (payer.Payout.IsOpen()) LogTest(device, payer.Payout);
    const TMoneySettings::TPayerKind& unit = settings.Payers[device - 1];
    payer.Payout = TPayout::Begin(isTest || TestMode ? TPayout::Test : TPayout::Order, count, NewsOf(device),
                                  unit.MCID, unit.ValueCents);
    const int result = WriteNote(device, payer.Payout) ? SendOrder(device, count, isTest) : RET_GENERAL_ERROR;
    if (result != 0) payer.Payout.OnRefused();
    return result;
}

int TMoneyAcceptorObject::SendOrder(int device, int count, bool isTest) {
    const auto units = static_cast<uint16_t>(count);
    Payer(device).PaidAtHandpay.reset();
    const int result = !IsHopper(device) ? coins->BillRecyclerPayout(units)
                       : isTest          ? coins->HopperPayOutTestMode(device, units)
                                         : coins->HopperPayOut(device, units);
    if (result == 0) ++Payer(device).OpenCommands;
    return result;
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
    TPayer& payer = Payer(device);
    payer.OpenCommands = std::max(0, payer.OpenCommands - 1);
    if (TestMode || (payer.Payout.IsOpen() && payer.Payout.Kind == TPayout::Test))
        return Log(INFO, "Paying %d coins(MCID=%d) without credits - reason:REFIL/TEST MODE IS ENABLED.",
                   count, device);
    if (count == 0 || !payer.IsOwed()) return;

    const int mcid = payer.Payout.MCID;
    const std::string name = NameOf(device);
    payer.Payout.OnConfirmed();
    SettlePayer(device);
    if (payer.Payout.Kind != TPayout::Order)
        return Log(MESSAGE, "BA: %s pay comfirmation. Paying %d %s with MCID=%d.", name.c_str(), count,
                   UnitsOf(device), mcid);
    (IsHopper(device) ? HoppersStatus : BillAcceptorStatus) = "Error DBPayout!";
    Log(ERROR, "BA: %s pay started, but ERROR while paying %d %s with MCID=%d from DB.", name.c_str(), count,
        UnitsOf(device), mcid);
}

void TMoneyAcceptorObject::OnPayoutNotStarted(const TDeviceEvent& event) {
    const int device = event.Data1, count = event.Data2;
    if (!IsPayer(device)) return;
    TPayer& payer = Payer(device);
    payer.OpenCommands = std::max(0, payer.OpenCommands - 1);
    if (count == 0 || !payer.IsOwed()) return;
    if (HasAllBits(event.Code, EVENT_PAYOUT_UNANSWERED))
        return Log(ERROR, "BA: %s were ordered, and the board never answered. Its count decides.",
                   Describe(device, count).c_str());
    payer.Payout.OnRefused();
    SettlePayer(device);
}

// The board tells the last coins after the end.
void TMoneyAcceptorObject::OnCoinPaid(const TDeviceEvent& event) {
    const coinsdrv::TCoinsBoardState board = Board();
    const auto isBusy = [&board](int device) { return board.IsBusy(device); };
    if (std::any_of(std::begin(PAYERS), std::end(PAYERS), isBusy))
        HoppersStatus = "Paying H1=" + std::to_string(GetHoperCP(1)) +
                        " H2=" + std::to_string(GetHoperCP(2)) +
                        " R1=" + std::to_string(GetHoperCP(PAYER_RECYCLER));
    Log(MESSAGE, "BA: %sOUT", event.Data1 == PAYER_RECYCLER ? "Bill" : "Coin");

    // It was silent as the attendant looked into the tray.
    const int device = event.Data1;
    const bool isLastOfStatus = event.Data2 == 0;
    if (!isLastOfStatus || !IsPayer(device) || !Payer(device).PaidAtHandpay) return;
    const int paid = board.PaidByBoard(device);
    const int further = paid - std::exchange(*Payer(device).PaidAtHandpay, paid);  // told once
    if (further > 0)
        Log(ERROR, "BA: %s went on after its rest was handed over. The player may have %s twice.",
            NameOf(device).c_str(), AmountText(further, GetHoperCoinsValueInCents(device)).c_str());
}

void TMoneyAcceptorObject::OnPayoutDone(const TDeviceEvent& event) {
    if (TestMode) return Log(INFO, "Payment without credits done. REFIL/TEST MODE IS ENABLED!");
    Log(MESSAGE, "BA: %s(%d) payment done", KindOf(event.Data1), event.Data1);
    Raise("HoperStopped", event.Data1);
}

void TMoneyAcceptorObject::OnPayerEmpty(const TDeviceEvent& event) {
    const int device = event.Data1;
    if (!IsPayer(device)) return;
    if (TestMode)
        return Log(INFO, "Payment without credits failed, empty hopper. REFIL/TEST MODE IS ENABLED!");
    Log(MESSAGE, "BA: %s(%d) empty", KindOf(device), device);
    Raise("HoperEmpty", device);
    // A silent one may go on paying: somebody has to look into the tray first.
    const bool isHandpay = settings.HoperEmptyDoHandpay && !IsSilentBehindBoard(device);
    if (isHandpay) Payer(device).Payout.OnHandpay();  // also if nobody can settle it yet
    SettlePayer(device);  // only what is on the credits can be handed over instead
    if (GetHoperCTG(device) == 0 && !IsHoperErrorAndCoinsPending(device)) return;
    if (isHandpay && DoHandpayForValueNotPaidByHopper(device) == 0) return;
    pGameClient->LockClient(LOCK_HOPPER);
    if (IsHoperLow(device)) SetHoperStock(0, device);  // else it is jammed
}

// --- The attendant's service

int TMoneyAcceptorObject::ClearHoperCTG(int device, int count) {
    if (!coins || !IsPayer(device) || !IsCount(count)) return RET_PARAM_ERROR;
    Payer(device).Payout.OnCancelled();
    if (IsHopper(device)) return coins->ResetHoper(device, static_cast<uint16_t>(count));
    if (count != 0 && count != GetHoperCTG(device))
        Log(LS_BILL | LT_CRITICAL_INFO,
            "Unable to cancel just %d bills! Recycler only know to abort, canceling whole recycler payment.",
            count);
    return coins->BillRecyclerDispenseEmergencyStop();
}

int TMoneyAcceptorObject::ResumeHoper(int hopper) {
    if (!coins || !IsHopper(hopper) || Payer(hopper).IsInDoubt()) return RET_PARAM_ERROR;
    return coins->ResumeHoper(hopper);
}

// The old stock may have to tell what became of a payout.
bool TMoneyAcceptorObject::MayChangeStock(int count, int hopper) {
    if (!coins || !IsHopper(hopper) || !IsCount(count)) return false;
    if (Payer(hopper).IsFalling()) SettlePayer(hopper);
    return !Payer(hopper).IsOwed() || Payer(hopper).Payout.HasNoted(NewsOf(hopper).Counts);
}

int TMoneyAcceptorObject::SetHoperStock(int count, int hopper) {
    return MayChangeStock(count, hopper) ? coins->SetHoperStock(hopper, static_cast<uint16_t>(count))
                                         : RET_PARAM_ERROR;
}

int TMoneyAcceptorObject::FillHoper(int count, int hopper) {
    return MayChangeStock(count, hopper) ? coins->RefillHoper(hopper, static_cast<uint16_t>(count))
                                         : RET_PARAM_ERROR;
}

// Bills that went in before the setup was changed would be paid as those of today. Only an empty recycler is
// known to hold no others.
void TMoneyAcceptorObject::WatchRecycledBills() {
    const int cents = settings.Payers[PAYER_RECYCLER - 1].ValueCents;
    const coinsdrv::TCoinsBoardState board = Board();  // Recycler() looks empty while the acceptor is silent
    const bool isHeard = IsBillRecyclerCommunicationOK() && board.IsCurrent;
    if (cents == 0 || cents == settings.RecycledCents || !isHeard || IsPayoutUnsettled()) return;
    const int known = board.Recycler.Empty && board.Recycler.Available == 0 ? cents : 0;
    if (known != settings.RecycledCents &&
        pGameDBSrv->_SetParam(StationAddress(), "", RECYCLED_CENTS, known, nullptr, nullptr, nullptr,
                              DEFAULT_LANGUAGE, false) < 0)
        return;
    settings.RecycledCents = known;
    const bool wasTold = std::exchange(isToldWhyRecyclerPaysNone, known == 0);
    if (known == 0 && !wasTold)
        Log(ERROR,
            "BA: The recycler may hold bills of several values. It pays none until it has been emptied.");
}

int TMoneyAcceptorObject::GetHoperCTG(int device) {
    return IsPayer(device) ? Board().StillToPay(device) : 0;
}

int TMoneyAcceptorObject::GetHoperCP(int device) {
    if (IsHopper(device)) return std::max(0, Board().Hopper(device).CP);
    return device == PAYER_RECYCLER ? Board().Recycler.PaidOut : 0;
}

// What is still owed keeps the value that it was ordered with.
int TMoneyAcceptorObject::GetHoperCoinsValueInCents(int device) {
    if (!IsPayer(device)) return 0;
    return Payer(device).IsOwed() ? Payer(device).Payout.ValueCents : settings.Payers[device - 1].ValueCents;
}

bool TMoneyAcceptorObject::IsSilentBehindBoard(int device) const {
    return !Board().Answers[device == PAYER_RECYCLER ? coinsdrv::CCTALK_RECYCLER
                            : device == 1            ? coinsdrv::CCTALK_HOPPER_1
                                                     : coinsdrv::CCTALK_HOPPER_2];
}

bool TMoneyAcceptorObject::IsHoperErrorAndCoinsPending(int device) {
    if (!IsPayer(device)) return false;
    if (IsCoinCommunicationOK() && IsSilentBehindBoard(device) && GetHoperCTG(device) != 0) return true;
    return IsHopper(device) ? Board().Hopper(device).Error : Board().Recycler.UnableToPay != 0;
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
