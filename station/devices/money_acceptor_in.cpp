// Money in. A bill gets an unconfirmed money record before it is stacked, and its credits afterwards.

#include "framework/application.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/device_codes.h"
#include "station/devices/money_acceptor_object.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

constexpr int COUNTER_COIN_CREDITS_IN = 400;
constexpr int COUNTER_COINS_IN = 402;
constexpr int MESSAGE_CREDIT = 709;
constexpr uint32_t CONFIRMATION_HOLDS_MS = 3000;  // also for the next bill
constexpr int GIVES_NO_CREDIT = -1;               // in place of a money id: a test's bill
constexpr unsigned INFO = LS_BILL | LT_INFO;
constexpr unsigned ERROR = LS_BILL | LT_ERROR;

bool IsUnanswered(int result) {
    return result == RET_GENERAL_ERROR || result == RET_TRANSACTION_ERROR;
}

EBillAcceptor AcceptorOf(int eventCode) {
    return HasAllBits(eventCode, DEVCLASS_COINS) ? ACCEPTOR_ON_COIN_BOARD : ACCEPTOR_ON_OWN_PORT;
}

}  // namespace

void TMoneyAcceptorObject::OnBillTrouble(const TDeviceEvent&) {
    pGameClient->LockClient(LOCK_BILL_ACCEPTOR_ERROR);
}

void TMoneyAcceptorObject::OnStackerClosed(const TDeviceEvent&) {
    if (pGameClient->GetClientLock() != LOCK_BILL_ACCEPTOR_ERROR) return;
    pGameClient->UnlockClient();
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
    ForgetPendingBill(escrowAcceptor);
    if (EscrowOf(event) == ticketEscrow) ticketEscrow = nullptr;
    escrow = event.Data2 == 0 ? EscrowOf(event) : nullptr;
    if (escrow) escrow->NoteAnnounced();
}

void TMoneyAcceptorObject::EndPlayersWait() {
    EscrowPendingMCID = 0;
    if (pEscrowTimeoutTask) pEscrowTimeoutTask->Disable();
}

void TMoneyAcceptorObject::ForgetPendingBill(EBillAcceptor acceptor) {
    pendingBills[acceptor].reset();
    unbookedFile.Expect(acceptor, std::nullopt);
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
        Raise("TicketAcceptedNotConfirmed", reinterpret_cast<intptr_t>(number.c_str()));
    } else if (HasAllBits(event.Code, EVENT_TICKET_STACKED)) {
        Log(INFO, "BA:TICKET %s STACKED(VEND VALID).", masked.c_str());
        Raise("TicketStacked", reinterpret_cast<intptr_t>(number.c_str()));
    } else {
        Log(LS_BILL | LT_WARNING, "BA: TICKET %s RETURNED or TIMEOUT.", masked.c_str());
        Raise("TicketReturned");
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
        pendingBills[escrowAcceptor] = TMoneyIn{mcid, GIVES_NO_CREDIT};
        if (escrow) escrow->BillStack1();
    } else if (!alreadyStacked && pGameClient->GetClientLock() != LOCK_NONE) {
        Log(INFO, "Returning bill(MCID=%d) - reason:PLAYSTATION IS LOCKED.", mcid);
        RefuseBill();
    } else if (!alreadyStacked && settings.EscrowConfirmSec != 0 && !isConfirmed && mcid > 0) {
        EscrowPendingMCID = mcid;
        pEscrowTimeoutTask->Enable();
        Log(INFO, "Waiting player to acknowledge bill in escrow(MCID=%d)...", mcid);
        Raise("BillWaitingUserEscrowComfirm", settings.EscrowConfirmSec);
    } else {
        BillPayin(mcid, alreadyStacked);
    }
}

void TMoneyAcceptorObject::RefuseBill() {
    BillAcceptorStatus = "BILL RETURNED";
    ReturnBill();
    Raise("BillReturned");
}

void TMoneyAcceptorObject::BillPayin(int mcid, bool alreadyStacked) {
    EndPlayersWait();
    std::optional<TMoneyIn>& pendingBill = pendingBills[escrowAcceptor];
    Log(INFO, "BA: Got bill with MCID=%d. Monetary ID=%d.", mcid, pendingBill ? pendingBill->MoneyId : -1);
    StoreVoidRecords();  // one that is looked for is older than those that are made from now on
    const int moneyId = pGameClient->PayIN(mcid, 1.0, false, nullptr, alreadyStacked);
    if (moneyId < 1 && !alreadyStacked) {
        Log(INFO, "BA: Returning bill with MCID=%d. MCID is not configured??", mcid);
        if (IsUnanswered(moneyId)) voidRecords.push_back({mcid, 0, unbookedFile.NewestRecord()});
        return RefuseBill();
    }
    unbookedFile.NoteRecord(moneyId);
    pendingBill = TMoneyIn{mcid, std::max(0, moneyId)};
    if (!alreadyStacked) unbookedFile.Expect(escrowAcceptor, pendingBill);
    if (escrow && !escrow->BillStack1()) {  // it went back before the station got to it
        VoidPendingBill(escrowAcceptor);
        return RefuseBill();
    }
    BillAcceptorStatus = "GOT BILL";
    Log(LS_BILL | LT_MESSAGE, "BA: Stacking bill with MCID=%d...", mcid);
    Raise("BillAcceptedNotConfirmed");
}

void TMoneyAcceptorObject::OnBillStacked(const TDeviceEvent& event) {
    const EBillAcceptor acceptor = AcceptorOf(event.Code);
    if (const auto bill = pendingBills[acceptor]; bill && bill->MCID == event.Data1) {
        ForgetPendingBill(acceptor);
        if (bill->MoneyId != GIVES_NO_CREDIT)
            TakeIn(unbookedFile.Take(bill->MCID, bill->MoneyId).value_or(*bill));
        return;
    }
    if (TestMode) return;
    Log(ERROR, "BA:Can not confirm bill with MCID=%d.", event.Data1);
    CountBill(event.Data1);
    AnnounceStacked({event.Data1});
}

void TMoneyAcceptorObject::OnBillReturned(const TDeviceEvent& event) {
    const EBillAcceptor acceptor = AcceptorOf(event.Code);
    if (acceptor == escrowAcceptor) EndPlayersWait();
    const bool mayBeAnother = event.Data2 != 0;
    mayBeAnother ? ForgetPendingBill(acceptor) : VoidPendingBill(acceptor);
}

// Its record loses its value: an unconfirmed one that has a value may be a bill in the stacker.
void TMoneyAcceptorObject::VoidPendingBill(EBillAcceptor acceptor) {
    if (const auto bill = pendingBills[acceptor]; bill && bill->MoneyId > 0) {
        Log(INFO, "BA: Bill with MCID=%d went back. Monetary ID=%d is void.", bill->MCID, bill->MoneyId);
        voidRecords.push_back(*bill);
    }
    ForgetPendingBill(acceptor);
    StoreVoidRecords();
}

void TMoneyAcceptorObject::StoreVoidRecords() {
    constexpr char SQL[] =
        "update MONETARY set MON_MONEY_VALUE = 0, MON_CREDIT_VALUE = 0 where MON_ID = ? and CONFIRMED = 0";
    if (voidRecords.empty() || !DatabaseAnswers()) return;
    for (; !voidRecords.empty(); voidRecords.pop_front()) {
        TMoneyIn& bill = voidRecords.front();
        if (bill.MoneyId == 0 && !FindRecord(bill)) return;
        if (!pGameDBSrv->SQLExecute(SQL, {int64_t{bill.MoneyId}})) return;
    }
}

// --- Coins

// The event may lag behind a change of mode.
void TMoneyAcceptorObject::OnCoinAccepted(const TDeviceEvent& event) {
    if (const auto coin = unbookedFile.Take(event.Data1)) return TakeIn(*coin);
    Log(INFO, "Accepting coin(MCID=%d) without giving credits - reason:REFIL/TEST MODE IS ENABLED.",
        event.Data1);
}

void TMoneyAcceptorObject::SetCoinBillMaxPayinValue(int cents) {
    if (std::exchange(MaxPayinValue, cents) == cents || !coins) return;
    coinsdrv::TCoinsConfig config = coins->GetDeviceConfig();
    bool changed = false;
    const auto limit = [&](bool& enabled, bool configured, int valueCents, const char* kind, const char* word,
                           int index) {
        const bool wanted = configured && static_cast<unsigned>(cents) >= static_cast<unsigned>(valueCents);
        if (std::exchange(enabled, wanted) == wanted) return;
        Log(LS_BILL | LT_MESSAGE, "%s: %s %s(i+1)=%d", kind, wanted ? "Enabling" : "Inhibiting", word,
            index + 1);
        changed = true;
    };
    for (int i = 0; i < COIN_CHANNELS; ++i)
        limit(config.CoinEnable[i], settings.Board.CoinEnable[i], settings.CoinValueCents[i], "Coin", "coin",
              i);
    for (int i = 0; i < coinsdrv::CCTALK_BILL_CHANNELS; ++i)
        limit(config.BillEnable[i], settings.Board.BillEnable[i], settings.BillValue[i] * 100, "Bill", "bill",
              i);
    if (changed) coins->UpdateDeviceConfig(config);
}

// --- What is in the machine is the player's, however long the database takes

// What waited when the station ended, but for that whose record was confirmed in its last moment.
bool TMoneyAcceptorObject::ReadUnbooked() {
    if (pDBPilot) {
        const TDBPilotScope scope(*pDBPilot);
        const auto newest = pDBPilot->dbQueryRow("select gen_id(MONETARY_ID, 0) from RDB$DATABASE");
        if (newest.empty()) return false;
        unbookedFile.NoteRecord(std::stoi(newest[0]));
    }
    for (const TMoneyIn& money : unbookedFile.Load(pApplication->GetParam("OldGamesDir")->AsString())) {
        if (money.MoneyId != 0) {
            if (!pDBPilot) return false;
            const TDBPilotScope scope(*pDBPilot);
            const auto open = pDBPilot->dbQueryRow(
                "select count(*) from MONETARY where MON_ID = ? and MON_C_ID = ? and CLIENT_IP = ? and "
                "CONFIRMED = 0",
                {int64_t{money.MoneyId}, int64_t{money.MCID},
                 pApplication->GetParam("ClientIP")->AsString()});
            if (open.empty()) return false;
            if (open[0] == "0") continue;
        }
        Log(INFO, "BA: Money with MCID=%d was taken before the station ended.", money.MCID);
        unbooked.push_back(money);
        unbooked.back().MayHaveRecord = true;
    }
    unbookedFile.Store(unbooked);
    return true;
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
        !FindRecord(money))
        return false;
    if (money.MoneyId == 0) {
        const int moneyId = pGameClient->PayIN(money.MCID, 1.0, false, nullptr, true);
        if (moneyId < 1) {
            complain();
            if (IsUnanswered(moneyId)) return false;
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
bool TMoneyAcceptorObject::FindRecord(TMoneyIn& money) {
    if (!pDBPilot) return true;
    const auto isKnown = [this](int id) {
        const auto has = [id](const TMoneyIn& other) { return other.MoneyId == id; };
        return std::any_of(unbooked.begin(), unbooked.end(), has) ||
               std::any_of(pendingBills.begin(), pendingBills.end(),
                           [&](const auto& bill) { return bill && has(*bill); });
    };
    const TDBPilotScope scope(*pDBPilot);
    int id = money.After;
    do {
        const auto next = pDBPilot->dbQueryRow(
            "select coalesce(min(MON_ID), 0) from MONETARY "
            "where MON_ID > ? and CLIENT_IP = ? and MON_C_ID = ? and CONFIRMED = 0",
            {int64_t{id}, pApplication->GetParam("ClientIP")->AsString(), int64_t{money.MCID}});
        if (next.empty()) return false;
        id = std::stoi(next[0]);
    } while (id != 0 && isKnown(id));
    money.MoneyId = id;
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
        if (money.MCID == BillMCID(i + 1)) Raise("BillStacked", settings.BillValue[i]);
    }
    for (int i = 0; i < COIN_CHANNELS; ++i) {
        if (money.MCID == CoinMCID(i + 1)) Raise("CoinStacked", settings.CoinValueCents[i]);
    }
}

// Asked before each new try, which would sound an error and fill the log.
bool TMoneyAcceptorObject::DatabaseAnswers() {
    return pCounterSystem->GetCounter(ACCOUNT_CASHABLE, nullptr, true) >= 0;
}
