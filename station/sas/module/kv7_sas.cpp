#include "station/sas/module/kv7_sas.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/game_db_srv.h"
#include "station/devices/money_acceptor.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/game/keys/admin_key_system.h"
#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/module/sas_money_texts.h"
#include "station/sas/module/station_events.h"

using namespace brix2;

namespace {

constexpr int MODULE_MISSING = -2;
constexpr size_t LONGEST_SERIAL_NUMBER = 40;
constexpr uint32_t SINGLE_ZERO_PAYBACK = 9730;
constexpr uint32_t DOUBLE_ZERO_PAYBACK = 9474;

}  // namespace

int Tkv7SAS::Load(void* data) {
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pAdminKeySystem = pApplication->FindModule<TAdminKeySystem>("AdminKeySystem1");
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pCounterSystem = pApplication->FindModule<TCounterSystem>("CounterSystem1");
    pMoneyAcceptor = pApplication->FindModule<TMoneyAcceptor>("MoneyAcceptor1");
    if (!pGameClient || !pAdminKeySystem || !pGameDBSrv || !pCounterSystem || !pMoneyAcceptor)
        return MODULE_MISSING;

    const bool isRegistered = Parameters.Register(*pGameDBSrv);
    if (const int failed = TSASModule::Load(data)) return failed;
    if (!isRegistered || !DescribeMachine()) {
        SAS_Log(LT_ERROR, "The SAS parameters could not be read.");
        return -1;
    }
    ListenToStation();
    pGameDBSrv->InTransaction([this] {
        const int game = pGameClient->RegGameId;  // that the power has cut off
        BlockTransfers(BLOCK_GAME,
                       game > 0 && pGameDBSrv->HasClientBets(Parameters.Get("ClientIP"), game) > 0);
        pCounterSystem->ReadTotals();
        for (int id = 1; id <= METER_HANDPAY_FROM_WIN_NORECEIPT_QTY; ++id) MirrorCounter(id);
        MirrorCredits(true);
        return 0;
    });
    pGameClient->_getClientCredit();
    pApplication->RunEvery(1000, this, &Tkv7SAS::MirrorUnreadCounters, "Tkv7SAS::MirrorUnreadCounters, 1000");
    pApplication->RunEvery(1000, this, &Tkv7SAS::ReportMissedHandpay, "Tkv7SAS::ReportMissedHandpay, 1000");
    pApplication->RunEvery(1000, this, &Tkv7SAS::EndForgottenHandpay, "Tkv7SAS::EndForgottenHandpay, 1000");
    pApplication->RunEvery(1000, this, &Tkv7SAS::BookHandpayReset, "Tkv7SAS::BookHandpayReset, 1000");
    isLoaded = true;
    return 0;
}

bool Tkv7SAS::DescribeMachine() {
    bool isAnswered = true;
    const auto read = [&](const std::string& name) {
        const TParamAnswer answer = pGameDBSrv->ReadParam(Parameters.Get("ClientIP"), name);
        isAnswered = isAnswered && answer.Answered;
        return answer.Number;
    };
    Machine.Currency = Parameters.Get("BILL_CURRENCY");
    Machine.SerialNumber = Parameters.Get("SERIAL_NUMBER").substr(0, LONGEST_SERIAL_NUMBER);
    Machine.MaxBetOnStraightup = static_cast<uint32_t>(read("MAX_BET_35_1"));
    Machine.TheoreticalPayback =
        Parameters.Number("IS_DOUBLE_ZERO") == 0 ? SINGLE_ZERO_PAYBACK : DOUBLE_ZERO_PAYBACK;

    const double money = pGameClient->CreditToMoney(1);
    std::printf("SAS BaseAccount: 1Credit = %f money\n", money);
    CurrentDenomiCode = Machine.BaseDenomiCode = DenomiToSASCode(money);
    const double cents = pGameClient->CreditToMoney(CENTS);  // exact, where 0.29 * 100 is not
    Machine.BaseAccountUnit = cents == std::floor(cents) ? static_cast<uint64_t>(cents) : 0;
    if (Machine.BaseAccountUnit == 0)
        SAS_Log(LT_ERROR, "A credit of %f is no whole number of cents: SAS moves no money.", money);

    std::vector<uint8_t>& codes = Machine.EnabledDenomi = {};
    for (const char* choice : {"1", "2", "3"}) {
        const int64_t coefficient = std::max<int64_t>(1, read(std::string("VIRTUAL_CREDIT_COEFF_") + choice));
        if (coefficient == 1 && *choice != '1') continue;  // it is off
        const uint8_t code = DenomiToSASCode(pGameClient->CreditToMoney(coefficient));
        if (code == 0 && codes.empty()) break;
        if (code != 0 && !std::count(codes.begin(), codes.end(), code)) codes.push_back(code);
    }
    return isAnswered;
}

void Tkv7SAS::ListenToStation() {
    const auto listen = [this](const char* action, auto... handler) {
        pApplication->AddActionListener(action, this, handler...);
    };
    listen(Action::BillStacked, &Tkv7SAS::OnBillIn);
    listen(Action::OnVirtualCreditCoefficientChanged, &Tkv7SAS::OnDenominationChange);
    listen(Action::ONLINE_CashoutButtonPressed, &Tkv7SAS::OnCashOutRequest);
    listen(Action::SACalculateWinsExit, &Tkv7SAS::AfterWinsCalculate);
    listen(Action::OnPayOUT, &Tkv7SAS::ForgetWinThatHasLeft);
    listen(Action::TicketAcceptedNotConfirmed, &Tkv7SAS::OnTicketAccepted);
    listen(Action::TicketReturned, &Tkv7SAS::OnTicketGone);
    listen(Action::TicketStacked, &Tkv7SAS::OnTicketGone);
    listen(Action::DoHandpay, &Tkv7SAS::OnHandpayStarted);
    listen(Action::OnAttendantHandpayDone, &Tkv7SAS::OnHandpayDone);
    listen(Action::OnAttendantHandpayCanceled, &Tkv7SAS::HandpayAborted);
    listen(Action::OnPayinDisable, &Tkv7SAS::OnBlock, BLOCK_PAYIN_OFF);
    listen(Action::OnPayinEnable, &Tkv7SAS::OnUnblock, BLOCK_PAYIN_OFF);
    listen(Action::OnPayoutDisable, &Tkv7SAS::OnBlock, BLOCK_PAYMENTS_OFF);
    listen(Action::OnPayoutEnable, &Tkv7SAS::OnUnblock, BLOCK_PAYMENTS_OFF);
    listen(Action::OnClientLockDisablePay, &Tkv7SAS::OnBlock, BLOCK_STATION_LOCK);
    listen(Action::OnClientOutOfOrderLock, &Tkv7SAS::OnBlock, BLOCK_STATION_LOCK);
    listen(Action::OnClientUnlock, &Tkv7SAS::OnUnblock, BLOCK_STATION_LOCK);
    listen(Action::ClientAfterBet, &Tkv7SAS::OnGameStart);
    listen(Action::ClientBetsUnknown, &Tkv7SAS::OnBlock, BLOCK_GAME);
    listen(Action::SAUnregisterFromGameExit, &Tkv7SAS::OnGameEnd);
    listen(Action::SAOpenBetsEnter, &Tkv7SAS::OnGameEnd);  // the ball was lost, and the game is played again
    listen(Action::SACalculateWinsCreate, &Tkv7SAS::OnWinNumberKnown);
    listen(Action::CounterUpdated, &Tkv7SAS::OnCounterUpdate);
    for (const auto& event : STATION_EVENTS) listen(event.Action, &Tkv7SAS::ExceptionAdd, event.Exception);
}

int Tkv7SAS::Open() {
    const int result = TSASModule::Open();
    if (result == 0) ReportHandpayBeforeStart();
    return result;
}

int Tkv7SAS::Poll() {
    if (!isLoaded) return 0;
    CurrentBetValue = static_cast<uint32_t>(pGameClient->GetClientBetCredit());
    if (pGameClient->IsCreditPollEnabled()) MirrorCredits(false);
    WatchPrinter();
    WatchHoppers();
    WatchLocks();
    WatchHostOfOwedTicket();
    return TSASModule::Poll();
}

void Tkv7SAS::HideMessage() {
    pApplication->GenerateAction(Action::HideAFTMessage);
}

// --- What the station tells the host

void Tkv7SAS::ExceptionAdd(const std::string&, intptr_t, intptr_t code) {
    SASExceptionAdd(static_cast<uint8_t>(code), "0");
}

void Tkv7SAS::OnBillIn(const std::string&, intptr_t value, intptr_t) {
    LastAcceptedBillValue = static_cast<uint32_t>(value);
    // The host asks for them as soon as it hears of the bill.
    if (BillCode(LastAcceptedBillValue)) MirrorCounter(BillMeter(LastAcceptedBillValue));
    uint8_t code = OTHER_BILL_EVENT;
    for (const auto& event : BILL_EVENTS) {
        if (event.Value == value) code = event.Exception;
    }
    SASExceptionAdd(code);
}

void Tkv7SAS::OnDenominationChange() {
    CurrentDenomiCode = DenomiToSASCode(pGameClient->CreditToMoney(pGameClient->VirtualCreditToCredit(1)));
}

void Tkv7SAS::OnGameStart() {
    constexpr int DENOMINATION_BITS = 0x3F, HAS_SEVERAL = 0x40;
    BlockTransfers(BLOCK_GAME, true);
    MirrorCounter(METER_TOTAL_IN);
    const int denomination =
        (CurrentDenomiCode & DENOMINATION_BITS) | (Machine.EnabledDenomi.size() > 1 ? HAS_SEVERAL : 0);
    SASExceptionAdd(EXC_GAME_STARTED,
                    std::to_string(pGameClient->CreditToVirtualCredit(pGameClient->GetClientBetCredit())) +
                        "#" + std::to_string(MeterGet(METER_TOTAL_IN)) + "#" + std::to_string(denomination));
    gameStarted = true;
}

void Tkv7SAS::OnGameEnd() {
    BlockTransfers(BLOCK_GAME, false);
    if (gameStarted) SASExceptionAdd(EXC_GAME_ENDED, std::to_string(pGameClient->GetClientLastWin()));
    gameStarted = false;
}

void Tkv7SAS::OnWinNumberKnown(const std::string&, intptr_t number, intptr_t) {
    SASExceptionAdd(EXC_REEL_STOPPED, "01#" + std::to_string(number));
}
