// Money in. A bill gets an unconfirmed money record before it is stacked, and its credits afterwards.

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/bills/validator_kinds.h"
#include "station/devices/money_acceptor_object.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

constexpr int MESSAGE_CREDIT = 709;
constexpr uint32_t CONFIRMATION_HOLDS_MS = 3000;  // also for the next bill
constexpr uint32_t LONGEST_STACKING_MS = 20000;
constexpr int GIVES_NO_CREDIT = -1;  // in place of a money id: a test's bill
constexpr unsigned INFO = LS_BILL | LT_INFO;
constexpr unsigned ERROR = LS_BILL | LT_ERROR;

bool IsUnanswered(int result) {
    return result == RET_GENERAL_ERROR || result == RET_TRANSACTION_ERROR;
}

EBillAcceptor AcceptorOf(int eventCode) {
    return HasAllBits(eventCode, DEVCLASS_COINS) ? ACCEPTOR_ON_COIN_BOARD : ACCEPTOR_ON_OWN_PORT;
}

}  // namespace

void TMoneyAcceptorObject::OnBillTrouble(const TDeviceEvent& event) {
    troubledAcceptor = AcceptorOf(event.Code);
    hasBillTrouble = true;
    pGameClient->LockClient(LOCK_BILL_ACCEPTOR_ERROR);
}

void TMoneyAcceptorObject::OnStackerClosed(const TDeviceEvent& event) {
    const bool wasOnlyJammed = event.Data1 != 0;
    if (!wasOnlyJammed) Raise(Action::BillStackerClosed);
    hasBillTrouble = false;
    if (pGameClient->GetClientLock() != LOCK_BILL_ACCEPTOR_ERROR) return;
    pGameClient->UnlockForHost();
    KeepHopperLock();
}

// --- Escrow

TEscrow* TMoneyAcceptorObject::EscrowOf(const TDeviceEvent& event) {
    if (AcceptorOf(event.Code) == ACCEPTOR_ON_COIN_BOARD) return coins ? &coins->Escrow : nullptr;
    return validator ? &validator->Escrow : nullptr;
}

void TMoneyAcceptorObject::BeginEscrow(const TDeviceEvent& event) {
    EndPlayersWait();
    escrowAcceptor = AcceptorOf(event.Code);
    LeaveToAttendant(escrowAcceptor);
    if (EscrowOf(event) == ticketEscrow) ticketEscrow = nullptr;
    escrow = event.Data2 == 0 ? EscrowOf(event) : nullptr;
    if (escrow) escrow->NoteAnnounced();
}

void TMoneyAcceptorObject::EndPlayersWait() {
    EscrowPendingMCID = 0;
    if (pEscrowTimeoutTask) pEscrowTimeoutTask->Disable();
}

// The file still needs to know of one in doubt.
void TMoneyAcceptorObject::ForgetPendingBill(EBillAcceptor acceptor) {
    pendingBills[acceptor].reset();
    if (!billsInDoubt[acceptor]) unbookedFile.Expect(acceptor, std::nullopt);
}

// Bills are decided here, so an order to stack that finds no ticket is a late one.
bool TMoneyAcceptorObject::StackItem() {
    return ticketEscrow && ticketEscrow->BillStack1();
}

bool TMoneyAcceptorObject::ReturnItem() {
    return ticketEscrow ? ticketEscrow->BillReturn() : ReturnBill();
}

bool TMoneyAcceptorObject::ReturnBill() {
    EndPlayersWait();
    return escrow && escrow->BillReturn();
}

void TMoneyAcceptorObject::PlayerComfirmEscrow() {
    LastEscrowConfirmTicks = platform::Ticks();
    if (EscrowPendingMCID != 0) BillPayin(EscrowPendingMCID, false);
}

// The accounting link decides about tickets.
void TMoneyAcceptorObject::OnTicket(const TDeviceEvent& event) {
    TEscrow* const holder = EscrowOf(event);
    const std::string& number = ticketNumbers.emplace_back(holder ? holder->GetLastTicketData() : "");
    const std::string masked = MaskedTicketNumber(number);
    if (ticketEscrow == holder) ticketEscrow = nullptr;
    if (HasAllBits(event.Code, EVENT_TICKET_IN_ESCROW)) {
        BeginEscrow(event);
        ticketEscrow = holder;
        Log(INFO, "BA:GOT TICKET %s.", masked.c_str());
        Raise(Action::TicketAcceptedNotConfirmed, reinterpret_cast<intptr_t>(number.c_str()));
    } else if (HasAllBits(event.Code, EVENT_TICKET_STACKED)) {
        Log(INFO, "BA:TICKET %s STACKED(VEND VALID).", masked.c_str());
        Raise(Action::TicketStacked, reinterpret_cast<intptr_t>(number.c_str()));
    } else {
        Log(LS_BILL | LT_WARNING, "BA: TICKET %s RETURNED or TIMEOUT.", masked.c_str());
        Raise(Action::TicketReturned);
    }
}

// --- Bills

void TMoneyAcceptorObject::OnBillInEscrow(const TDeviceEvent& event) {
    BeginEscrow(event);
    const int mcid = event.Data1;
    const bool alreadyStacked = event.Data2 != 0;
    const bool isTest = alreadyStacked && mcid > 0 ? !unbookedFile.HasHeardUnasked(mcid) : TestMode;
    const bool isConfirmed =
        LastEscrowConfirmTicks && platform::Ticks() - *LastEscrowConfirmTicks <= CONFIRMATION_HOLDS_MS;
    if (isTest) {
        Log(INFO, "Accepting bill(MCID=%d) without giving credits - reason:REFIL/TEST MODE IS ENABLED.",
            mcid);
        FollowValue(mcid);  // the recycler may keep it
        pendingBills[escrowAcceptor] = TMoneyIn{mcid, GIVES_NO_CREDIT};
        if (escrow) escrow->BillStack1();
    } else if (!alreadyStacked && pGameClient->GetClientLock() != LOCK_NONE) {
        Log(INFO, "Returning bill(MCID=%d) - reason:PLAYSTATION IS LOCKED.", mcid);
        RefuseBill();
    } else if (const std::string objection = alreadyStacked ? "" : ObjectionTo(mcid); !objection.empty()) {
        Log(INFO, "Returning bill(MCID=%d) - reason:%s.", mcid, objection.c_str());
        RefuseBill();
    } else if (!alreadyStacked && settings.EscrowConfirmSec != 0 && !isConfirmed && mcid > 0) {
        EscrowPendingMCID = mcid;
        pEscrowTimeoutTask->Enable();
        Log(INFO, "Waiting player to acknowledge bill in escrow(MCID=%d)...", mcid);
        Raise(Action::BillWaitingUserEscrowComfirm, settings.EscrowConfirmSec);
    } else {
        BillPayin(mcid, alreadyStacked);
    }
}

void TMoneyAcceptorObject::RefuseBill() {
    BillAcceptorStatus = "BILL RETURNED";
    ReturnBill();
    Raise(Action::BillReturned);
}

// Its credits follow the operator at once, and so does all that counts it or pays it out.
void TMoneyAcceptorObject::FollowValue(int mcid) {
    const bool isCoin = IsCoin(mcid);
    if (!isCoin && !IsBill(mcid)) return;
    const int channel = isCoin ? CoinChannel(mcid) : BillChannel(mcid);
    const std::string name = (isCoin ? "COIN_" : "BILL_") + std::to_string(channel) + "_VALUE";
    const TParamAnswer value = pGameDBSrv->ReadParam(StationAddress(), name);
    if (!value.Found) return;
    int& known = isCoin ? settings.CoinValueCents[channel - 1] : settings.BillValue[channel - 1];
    known = static_cast<int>(value.Number);
    for (TMoneySettings::TPayerKind& payer : settings.Payers)
        if (payer.MCID == mcid) payer.ValueCents = isCoin ? known : known * 100;
}

void TMoneyAcceptorObject::BillPayin(int mcid, bool alreadyStacked) {
    EndPlayersWait();
    FollowValue(mcid);
    std::optional<TMoneyIn>& pendingBill = pendingBills[escrowAcceptor];
    Log(INFO, "BA: Got bill with MCID=%d. Monetary ID=%d.", mcid, pendingBill ? pendingBill->MoneyId : -1);
    StoreVoidRecords();  // one that is looked for is older than those that are made from now on
    pendingBill = TMoneyIn{mcid, 0, unbookedFile.NewestRecord()};
    // Known before its record is made, and again before the bill moves: the power may fail at any moment.
    if (!alreadyStacked) unbookedFile.Expect(escrowAcceptor, pendingBill);
    const int moneyId = pGameClient->PayIN(mcid, 1.0, false, nullptr, alreadyStacked);
    if (moneyId < 1 && !alreadyStacked) {
        Log(INFO, "BA: Returning bill with MCID=%d. MCID is not configured??", mcid);
        if (IsUnanswered(moneyId)) unbookedFile.HearReturned(escrowAcceptor);
        ForgetPendingBill(escrowAcceptor);
        return RefuseBill();
    }
    unbookedFile.NoteRecord(moneyId);
    pendingBill->MoneyId = std::max(0, moneyId);
    if (!alreadyStacked) unbookedFile.Expect(escrowAcceptor, pendingBill);
    if (escrow && !escrow->BillStack1()) {  // it went back before the station got to it
        VoidPendingBill(escrowAcceptor);
        return RefuseBill();
    }
    orderedToStack[escrowAcceptor] = platform::Ticks();
    BillAcceptorStatus = "GOT BILL";
    Log(LS_BILL | LT_MESSAGE, "BA: Stacking bill with MCID=%d...", mcid);
    Raise("BillAcceptedNotConfirmed");
}

void TMoneyAcceptorObject::OnBillStacked(const TDeviceEvent& event) {
    OnMoneyMoved({PAYER_RECYCLER});
    const EBillAcceptor acceptor = AcceptorOf(event.Code);
    const auto isIt = [&](const std::optional<TMoneyIn>& bill) { return bill && bill->MCID == event.Data1; };
    if (!isIt(pendingBills[acceptor]) && isIt(billsInDoubt[acceptor]))  // the device could tell after all
        pendingBills[acceptor] = std::exchange(billsInDoubt[acceptor], std::nullopt);
    if (isIt(pendingBills[acceptor])) return TakeStacked(acceptor);
    if (TestMode) return;
    Log(ERROR, "BA:Can not confirm bill with MCID=%d.", event.Data1);
    CountBill(event.Data1);
    AnnounceStacked({event.Data1});
}

void TMoneyAcceptorObject::TakeStacked(EBillAcceptor acceptor) {
    const TMoneyIn bill = *pendingBills[acceptor];
    ForgetPendingBill(acceptor);
    if (bill.MoneyId != GIVES_NO_CREDIT) TakeIn(unbookedFile.Take(bill.MCID, bill.MoneyId).value_or(bill));
}

void TMoneyAcceptorObject::OnBillReturned(const TDeviceEvent& event) {
    const EBillAcceptor acceptor = AcceptorOf(event.Code);
    if (acceptor == escrowAcceptor) EndPlayersWait();
    // Any other bill has gone back, too. Only a driver that knows which it was says so in the file.
    if (billsInDoubt[acceptor] && !unbookedFile.Expects(acceptor)) billsInDoubt[acceptor].reset();
    const bool isSure = event.Data2 == 0;
    isSure ? VoidPendingBill(acceptor) : LeaveToAttendant(acceptor);
}

void TMoneyAcceptorObject::VoidPendingBill(EBillAcceptor acceptor) {
    if (!billsInDoubt[acceptor]) unbookedFile.HearReturned(acceptor);  // unless the driver was faster
    ForgetPendingBill(acceptor);
    StoreVoidRecords();
}

void TMoneyAcceptorObject::StoreVoidRecords() {
    const std::deque<TMoneyIn> returned = unbookedFile.Returned();
    if (returned.empty() || !DatabaseAnswers()) return;
    for (const TMoneyIn& bill : returned) {
        TMoneyIn known = bill;
        if (known.MoneyId == 0 && !FindRecord(known, StationAddress())) return;
        if (known.MoneyId != 0) {
            if (pGameDBSrv->VoidMoneyIN(known.MoneyId) != 0) return;
            Log(INFO, "BA: Bill with MCID=%d went back. Monetary ID=%d is void.", known.MCID, known.MoneyId);
        }
        unbookedFile.ForgetReturned(bill);
    }
}

// --- Bills of which no device tells whether they were stacked or went back

// Until the attendant has said it, the station is locked and takes no other bill.
void TMoneyAcceptorObject::LeaveToAttendant(EBillAcceptor acceptor) {
    const auto bill = pendingBills[acceptor];
    if (!bill || bill->MoneyId <= 0) return ForgetPendingBill(acceptor);
    if (!unbookedFile.Doubt(acceptor)) return;  // the event that tells of it is on its way
    Log(ERROR,
        "BA: Nobody can tell whether the bill with MCID=%d was stacked or went back. Monetary ID=%d is left "
        "to the attendant.",
        bill->MCID, bill->MoneyId);
    billsInDoubt[acceptor] = std::exchange(pendingBills[acceptor], std::nullopt);
    KeepHopperLock();
}

// The news of it was lost with the line, or with the acceptor's power.
void TMoneyAcceptorObject::NoticeLostBills() {
    for (const EBillAcceptor acceptor : {ACCEPTOR_ON_OWN_PORT, ACCEPTOR_ON_COIN_BOARD})
        if (pendingBills[acceptor] && pendingBills[acceptor]->MoneyId > 0 &&
            platform::Ticks() - orderedToStack[acceptor] > LONGEST_STACKING_MS)
            LeaveToAttendant(acceptor);
}

void TMoneyAcceptorObject::TellOfBillsInDoubt(TPayoutInDoubt& doubt) {
    for (const EBillAcceptor acceptor : {ACCEPTOR_ON_OWN_PORT, ACCEPTOR_ON_COIN_BOARD}) {
        const auto& bill = billsInDoubt[acceptor];
        if (!bill) continue;
        const int cents = settings.BillValue[BillChannel(bill->MCID) - 1] * 100;
        doubt.IsBillPutIn |= doubt.Cents == 0;
        doubt.Cents += cents;
        // A board that was away tells first what it still knows.
        const bool mayTell = acceptor == ACCEPTOR_ON_COIN_BOARD && HasBoardType() && !Board().IsCurrent;
        if (!mayTell && !doubt.Question.IsOpen())
            doubt.Question = {"Bill put in: " + MyUtils::currency2string(cents / 100.0) + " " +
                                  pApplication->GetParam("BILL_CURRENCY")->AsString() +
                                  "\nIt may have come out again.\nA bill put in later doesn't count.",
                              -bill->MoneyId, 0, 1, cents};
    }
}

int TMoneyAcceptorObject::AnswerBillQuestion(int question, int count) {
    for (const EBillAcceptor acceptor : {ACCEPTOR_ON_OWN_PORT, ACCEPTOR_ON_COIN_BOARD}) {
        const auto bill = billsInDoubt[acceptor];
        if (!bill || bill->MoneyId != -question) continue;
        if (!unbookedFile.Expects(acceptor)) return RET_OK;  // its device has just told
        const bool hasPlayerIt = count > 0;
        Log(LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO,
            "The attendant says that the bill with MCID=%d %s. Monetary ID=%d.", bill->MCID,
            hasPlayerIt ? "went back" : "is in the stacker", bill->MoneyId);
        pendingBills[acceptor] = std::exchange(billsInDoubt[acceptor], std::nullopt);
        if (hasPlayerIt) {
            VoidPendingBill(acceptor);
        } else {
            unbookedFile.HearStacked(acceptor, bill->MCID);
            TakeStacked(acceptor);
        }
        return RET_OK;
    }
    return RET_PARAM_ERROR;
}

// --- Coins

// The event may lag behind a change of mode.
void TMoneyAcceptorObject::OnCoinAccepted(const TDeviceEvent& event) {
    OnMoneyMoved({1, 2});
    if (const auto coin = unbookedFile.Take(event.Data1)) return TakeIn(*coin);
    Log(INFO, "Accepting coin(MCID=%d) without giving credits - reason:REFIL/TEST MODE IS ENABLED.",
        event.Data1);
}

void TMoneyAcceptorObject::SetCoinBillMaxPayinValue(int cents) {
    if (std::exchange(MaxPayinValue, cents) != cents) FitBoardsChannels();
}

// The board asks nobody before it keeps a coin, nor, without escrow, a bill.
void TMoneyAcceptorObject::FitChannels(coinsdrv::TCoinsConfig& config) const {
    const auto mayKeep = [this](int mcid, int cents) {
        return worth.Objection(mcid).empty() &&
               static_cast<unsigned>(MaxPayinValue) >= static_cast<unsigned>(cents);
    };
    for (int i = 0; i < COIN_CHANNELS; ++i)
        config.CoinEnable[i] =
            settings.Board.CoinEnable[i] && mayKeep(CoinMCID(i + 1), settings.CoinValueCents[i]);
    for (int i = 0; i < coinsdrv::CCTALK_BILL_CHANNELS; ++i)
        config.BillEnable[i] =
            settings.Board.BillEnable[i] && mayKeep(BillMCID(i + 1), settings.BillValue[i] * 100);
}

void TMoneyAcceptorObject::FitBoardsChannels() {
    if (!coins) return;
    const coinsdrv::TCoinsConfig before = coins->GetDeviceConfig();
    coinsdrv::TCoinsConfig config = before;
    FitChannels(config);
    const auto tell = [this](const char* kind, const char* word, const auto& was, const auto& is) {
        bool changed = false;
        for (size_t i = 0; i < is.size(); ++i) {
            if (was[i] == is[i]) continue;
            Log(LS_BILL | LT_MESSAGE, "%s: %s %s(i+1)=%zu", kind, is[i] ? "Enabling" : "Inhibiting", word,
                i + 1);
            changed = true;
        }
        return changed;
    };
    const bool coinsChanged = tell("Coin", "coin", before.CoinEnable, config.CoinEnable);
    const bool billsChanged = tell("Bill", "bill", before.BillEnable, config.BillEnable);
    if (coinsChanged || billsChanged) coins->UpdateDeviceConfig(config);
}

bool TMoneyAcceptorObject::FollowConversion() {
    if (!pGameDBSrv->isConnected() || !worth.Read(*pGameDBSrv)) return false;
    for (const int hopper : {1, 2}) FollowValue(settings.Payers[hopper - 1].MCID);
    const auto compare = [this](const char* kind, int channel, int mcid, bool isInUse) {
        const std::string objection = isInUse ? worth.Objection(mcid) : "";
        if (std::exchange(objections[mcid], objection) == objection) return;
        if (objection.empty())
            Log(INFO, "BA: %s channel %d is accepted from now on.", kind, channel);
        else
            Log(LS_BILL | LT_WARNING, "BA: %s channel %d (MCID=%d) is refused: %s.", kind, channel, mcid,
                objection.c_str());
    };
    for (int i = 0; i < COIN_CHANNELS; ++i)
        compare("Coin", i + 1, CoinMCID(i + 1), settings.Board.CoinEnable[i]);
    for (int i = 0; i < BILL_CHANNELS; ++i)
        compare("Bill", i + 1, BillMCID(i + 1), settings.BillValue[i] > 0);
    FitBoardsChannels();
    return true;
}

// An operator may take a coin back at any station, and the board keeps coins without asking. But the screen
// shall not stand still for it on a slow line.
void TMoneyAcceptorObject::WatchConversion() {
    constexpr uint32_t SHARE = 100;  // of the time
    const uint32_t start = platform::Ticks();
    if (start - conversionRead < SHARE * conversionTookMs) return;
    FollowConversion();
    conversionRead = platform::Ticks();
    conversionTookMs = conversionRead - start;
}

std::string TMoneyAcceptorObject::ObjectionTo(int mcid) {
    FollowConversion();
    return mcid > 0 ? worth.Objection(mcid) : "";
}

// --- What is in the machine is the player's, however long the database takes

// By hand, for it must not run twice: what it changes in the list can't be taken back.
bool TMoneyAcceptorObject::ReadUnbooked() {
    pGameDBSrv->StartTransaction();
    if (!ResumeUnbooked()) {
        pGameDBSrv->RollbackTransaction();
        return false;
    }
    if (pGameDBSrv->CommitTransaction() != RET_OK) return false;
    unbookedFile.BelongTo(StationAddress());
    unbookedFile.Store(unbooked);
    return true;
}

// What the station knew when it ended. Its number may be another one now, but the money is in this cabinet.
bool TMoneyAcceptorObject::ResumeUnbooked() {
    const int newest = pGameDBSrv->GetNewestMoneyId();
    if (newest < 0) return false;
    unbookedFile.NoteRecord(newest);

    const TMoneyList left = unbookedFile.Load(pApplication->GetParam("StateDir")->AsString(),
                                              pApplication->GetParam("OldGamesDir")->AsString());
    const std::string formerStation = left.Station.empty() ? StationAddress() : left.Station;
    for (const TMoneyIn& money : left.Taken) {
        const auto record = TakeOverRecord(money, formerStation);
        if (!record) return false;
        if (*record == EMoneyRecord::Confirmed) continue;
        Log(INFO, "BA: Money with MCID=%d was taken before the station ended.", money.MCID);
        unbooked.push_back(money);
        unbooked.back().MayHaveRecord = true;
    }
    for (const TMoneyIn& bill : left.Returned)
        if (!TakeOverRecord(bill, formerStation)) return false;
    for (const EBillAcceptor acceptor : {ACCEPTOR_ON_OWN_PORT, ACCEPTOR_ON_COIN_BOARD}) {
        const auto& bill = left.OnTheWay[acceptor];
        const auto record = bill ? TakeOverRecord(*bill, formerStation) : EMoneyRecord::Missing;
        if (!record) return false;
        if (bill) ResumeBill(acceptor, *bill, *record, left.IsInDoubt[acceptor]);
    }
    return true;
}

// Only a validator that tells after a loss of power what became of the bill can decide about its record.
void TMoneyAcceptorObject::ResumeBill(EBillAcceptor acceptor, const TMoneyIn& bill, EMoneyRecord record,
                                      bool isInDoubt) {
    const bool wasToBeStacked = bill.MoneyId != 0;
    if (!wasToBeStacked) return unbookedFile.HearReturned(acceptor);
    if (record == EMoneyRecord::Confirmed) return unbookedFile.Expect(acceptor, std::nullopt);
    pendingBills[acceptor] = bill;
    orderedToStack[acceptor] = platform::Ticks();
    const TValidatorKind* const kind =
        acceptor == ACCEPTOR_ON_OWN_PORT ? FindValidatorKind(settings.BillAccType) : nullptr;
    if (isInDoubt || !kind || !kind->TellsAfterPowerCut) return LeaveToAttendant(acceptor);
    settings.Id003.TypeOnTheWay = BillChannel(bill.MCID);
    Log(INFO,
        "BA: A bill with MCID=%d was on its way when the station ended. Monetary ID=%d waits for what the "
        "validator says.",
        bill.MCID, bill.MoneyId);
}

// Nothing when the database doesn't answer.
std::optional<EMoneyRecord> TMoneyAcceptorObject::TakeOverRecord(TMoneyIn money,
                                                                 const std::string& formerStation) {
    const bool hasMoved = formerStation != StationAddress();
    if (money.MoneyId == 0 && hasMoved && !FindRecord(money, formerStation)) return std::nullopt;
    const auto record =
        pGameDBSrv->GetMoneyRecord(money.MoneyId, money.MCID, StationAddress(), formerStation);
    if (record == EMoneyRecord::Unconfirmed && hasMoved &&
        pGameDBSrv->TakeOverMoneyIN(money.MoneyId, StationAddress()) != 0)
        return std::nullopt;
    return record;
}

void TMoneyAcceptorObject::TakeIn(const TMoneyIn& money) {
    unbooked.push_back(money);
    unbookedFile.Store(unbooked);
    if (unbooked.size() == 1) BookMoneyIn();
}

// In order: the game client remembers only one confirmation whose commit went unanswered.
void TMoneyAcceptorObject::BookMoneyIn() {
    for (; !unbooked.empty() && Book(unbooked.front()); unbooked.pop_front())
        AnnounceStacked(unbooked.front());
    unbookedFile.Store(unbooked);
    if (!unbooked.empty()) Disable();
}

// False: to be tried again. A coin takes two steps like a bill, because only a confirmation may be repeated.
bool TMoneyAcceptorObject::Book(TMoneyIn& money) {
    const auto complain = [&] {
        Log(ERROR,
            money.IsCoin() ? "BA:ERROR Can not payin already accepted COIN with MCID=%d."
                           : "BA:Can not confirm bill with MCID=%d.",
            money.MCID);
    };
    const bool mayBeAnothers = !money.IsCoin() && ValidatorName();  // that of a bill in there
    if (std::exchange(money.MayHaveRecord, true) && money.MoneyId == 0 && !mayBeAnothers &&
        !FindRecord(money, StationAddress()))
        return false;
    if (money.MoneyId == 0) {
        const int moneyId = pGameClient->PayIN(money.MCID, 1.0, false, nullptr, true);
        if (moneyId < 1) {
            complain();
            if (IsUnanswered(moneyId)) return false;
            FollowConversion();
            CountBill(money.MCID);
            return true;
        }
        unbookedFile.NoteRecord(moneyId);
        money.MoneyId = moneyId;
    }
    // The next start would make another record for what the file lists without one.
    if (!unbookedFile.Store(unbooked)) return false;
    const auto count = [&](long long credits) {
        if (!money.IsCoin()) return CountBill(money.MCID);
        const bool counted = (pCounterSystem->IncrementCounter(COUNTER_COIN_CREDITS_IN, credits) == 0 &&
                              pCounterSystem->IncrementCounter(COUNTER_COINS_IN, 1) == 0);
        return counted ? RET_OK : RET_TRANSACTION_ERROR;
    };
    const int credits =
        pGameClient->BookTogether(count, [&] { return pGameClient->ConfirmPayIN(money.MoneyId, true); });
    if (credits < 0) {
        complain();
        // A backup was restored: the next try makes the record anew.
        const auto record =
            pGameDBSrv->GetMoneyRecord(money.MoneyId, money.MCID, StationAddress(), StationAddress());
        if (record == EMoneyRecord::Missing) money.MoneyId = 0;
        return false;
    }
    const std::string word = pLangMessages ? pLangMessages->GetMessage2(MESSAGE_CREDIT, "Credit") : "Credit";
    Log(INFO,
        money.IsCoin() ? "BA:Coin accepted and assigned %d %s."
                       : "BA:Bill confirmed. MCID was assigned %d %s.",
        credits, word.c_str());
    return true;
}

// The station or the database may have ended just after it was made. A second one would look like a claim of
// the player's. False when the database doesn't answer.
bool TMoneyAcceptorObject::FindRecord(TMoneyIn& money, const std::string& station) {
    const auto isKnown = [this, returned = unbookedFile.Returned()](int id) {
        const auto has = [id](const TMoneyIn& other) { return other.MoneyId == id; };
        return std::any_of(unbooked.begin(), unbooked.end(), has) ||
               std::any_of(returned.begin(), returned.end(), has) ||
               std::any_of(pendingBills.begin(), pendingBills.end(),
                           [&](const auto& bill) { return bill && has(*bill); });
    };
    const int found = pGameDBSrv->InTransaction([&] {
        int id = money.After;
        do {
            id = pGameDBSrv->FindUnconfirmedMoneyIN(station, money.MCID, id);
        } while (id > 0 && isKnown(id));
        return id;
    });
    if (found < 0) return false;
    money.MoneyId = found;
    return true;
}

// Also one that gave no credits: it lies in the stacker.
int TMoneyAcceptorObject::CountBill(int mcid) {
    for (int i = 0; i < BILL_CHANNELS; ++i) {
        if (mcid == BillMCID(i + 1)) return pCounterSystem->CountBill(settings.BillValue[i]);
    }
    return RET_OK;
}

void TMoneyAcceptorObject::AnnounceStacked(const TMoneyIn& money) {
    for (int i = 0; i < BILL_CHANNELS; ++i) {
        if (money.MCID == BillMCID(i + 1)) Raise(Action::BillStacked, settings.BillValue[i]);
    }
    for (int i = 0; i < COIN_CHANNELS; ++i) {
        if (money.MCID == CoinMCID(i + 1)) Raise("CoinStacked", settings.CoinValueCents[i]);
    }
}

// Asked before each new try, which would sound an error and fill the log.
bool TMoneyAcceptorObject::DatabaseAnswers() {
    return pCounterSystem->GetCounter(ACCOUNT_CASHABLE, nullptr, true) >= 0;
}
