#include "station/game/client/game_client_object.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/system_devices.h"
#include "station/game/bets/bet_rules.h"
#include "station/game/bets/bets.h"
#include "station/game/client/client_lock.h"
#include "station/game/counters/counter_system.h"
#include "station/screen/board_graphics.h"

using namespace brix2;

namespace {

constexpr int UNDO_STEPS = 100;
constexpr int REMEMBERED_GAMES = 30;
constexpr size_t MAX_EVENTS = 1000;  // without a module that takes them they would pile up for years
constexpr int MESSAGE_CREDIT = 709;
constexpr uint32_t PAYS_IN_AGAIN_MS = 90000;  // about a game

constexpr char CURRENCY_TO_CREDIT[] = "BILL_CURRENCY_TO_CREDIT";
constexpr char CREDIT_TO_CURRENCY[] = "BILL_CREDIT_TO_CURRENCY";

}  // namespace

TGameClientObject::TGameClientObject(std::unique_ptr<TMasterLink> master) : master(std::move(master)) {}

int TGameClientObject::Load(void*) {
    pBoardGraphics = nullptr;
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pBets = pApplication->FindModule<TBets>("Bets1");
    pCounterSystem = pApplication->FindModule<TCounterSystem>("CounterSystem1");
    pLangMessages = pApplication->FindModule<TLangMessages>("LangMessages1");
    pMoneyAcceptor = pApplication->FindModule<TMoneyAcceptor>("MoneyAcceptor1");
    pSystemDevices = pApplication->FindModule<TSystemDevices>("SystemDevices1");
    if (!pGameDBSrv || !pBets || !pCounterSystem || !pLangMessages || !pMoneyAcceptor || !pSystemDevices)
        return -1;

    IsDoubleZero = pApplication->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0;
    ClientLockTimestamp = platform::Ticks();
    RegGameId = LastValidGameId = std::max(0, pGameDBSrv->IsClientInGame(StationAddress()));
    DenyBets();
    undoHistory = std::make_unique<TBetHistory>(pBets, UNDO_STEPS);
    gameHistory = std::make_unique<TBetHistory>(pBets, REMEMBERED_GAMES);
    Raise(Action::ForceHistoryImageInCurrentGame);

    int64_t autoPlay = 0;
    pGameDBSrv->InTransaction([&] {
        ReadParameters();
        pGameDBSrv->ReadOrAddParamPS(
            StationAddress(), "AUTOPLAY_ENABLED", &autoPlay, nullptr, 0, nullptr, "Samodejno igranje",
            "Ali naj klient samodejno postavlja stave. Uporablja se samo za testiranje DEFAULT=0",
            PARAMETER_LANGUAGE);
        return 0;
    });
    ClientLock = LOCK_NONE;
    UnlockClient();
    UnlockPlayboard();

    pAutoPlayTask =
        pApplication->RunEvery(1000, this, &TGameClientObject::AutoPlay, "TGameClientObject::AutoPlay, 1000");
    MayPlayItself = autoPlay != 0;
    if (!MayPlayItself) pAutoPlayTask->Disable();
    pCreditsPollTask = pApplication->RunEvery(5000, this, &TGameClientObject::Poll, "TAppModule::Poll, 5000");
    pPendingClearTask = pApplication->RunEvery(5000, this, &TGameClientObject::OnFunctionPendingClear,
                                               "TGameClientObject::OnFunctionPendingClear, 5000");
    pLateralResetTask = pApplication->RunEvery(1100, this, &TGameClientObject::OnLateralWidthReset,
                                               "TGameClientObject::OnLateralWidthReset, 2200");
    pApplication->AddActionListener(Action::SAEnterError, this, &TGameClientObject::OnRoundError);
    pApplication->AddActionListener(Action::SAExitError, this, &TGameClientObject::OnRoundErrorEnd);
    pApplication->AddActionListener(Action::OnClientUnlock, this, &TGameClientObject::TellOfLostBets);
    for (const char* paid : {Action::OnPayOUT, Action::PayoutBelowACoin})
        pApplication->AddActionListener(paid, this, &TGameClientObject::OnPlayerPaid);
    Enable();
    OnEnable();
    return 0;
}

int TGameClientObject::Unload() {
    pApplication->RemoveTimedTasks(this);
    pApplication->RemoveActionListeners(this);
    return 0;
}

void TGameClientObject::ReadParameters() {
    const std::string client = StationAddress();
    const auto read = [&](const char* name, int defaultValue, const char* caption, const char* description,
                          int language = 14) {
        return static_cast<int>(
            pGameDBSrv->ReadOrAddNumber(client, name, defaultValue, caption, description, language));
    };
    rate.CurrencyToCredit = read(CURRENCY_TO_CREDIT, 1, "Konverzija-Kredit",
                                 "Kolicina kreditov za BILL_CREDIT_TO_CURRENCY denarja.");
    rate.CreditToCurrency = read(CREDIT_TO_CURRENCY, 1, "Konverzija-Money",
                                 "Kolicina denarja za BILL_CURRENCY_TO_CREDIT kreditov.");
    BetMinPB = read("BET_MIN_PB", 0, "Playboard minimal bet",
                    "Minimalna stava na celotni tabli, ce je igralec ne doseze, se vse stave brisejo");
    IgnoreMinimalBetIfNoBalance =
        read("IGNORE_MINIMAL_BET_IF_NO_BALANCE", 0, "Ignore minimal bet if no balance",
             "Ali dovolimo zacasno krsitev minimalnih stav, ce igralec nima kredita da bi postavil zahtevan "
             "znesek");
    BetCloseCheckTime =
        read("BET_CLOSE_CHECK_TIME_SECONDS", 3, "Bets close check time",
             "Koliko časa po zaprtju stav na masterju se dovolimo shranjenje stav na klientu. Cas v "
             "sekundah");
    // Without any limit a player could wait for the ball before he lets his bets through.
    if (BetCloseCheckTime <= 0) BetCloseCheckTime = 3;
    read("OUT_OF_ORDER", 0, "Playboard out of order",
         "Igralno mesto je s tem parametrom mogoce zakleniti - v primeru okvare.");
    AllowAlwaysBoardTrackToggle =
        read("ALLOW_ALLWAYS_BOARD_TRACK_TOGGLE", 1, "Allways Allow Board/Track Change",
             "Ali dovolimo preklop med table/track pogledom, v primeru ko stave niso kompatibilne.");
    DisableClearAllAfterBlow = read("DISABLE_CLEAR_ALL_AFTER_BLOW", 1, "Disable ClearAll after blow",
                                    "Ali je izkljucimo funkcijo ClearAll ko je zogica ze izpihnjena.");
    read("ALLOW_PAYIN_WHILE_ERROR", 0, "Allow Payins While in Error",
         "If the machine accepts payins while in error. Note that billacceptor might stil get disabled if "
         "you say true here.",
         DEFAULT_LANGUAGE);
    read("ALLOW_PAYOUT_WHILE_ERROR", 1, "Allow Payouts While in Error",
         "If the machien accepts payout while in error. Values: 1=true, 0=false", DEFAULT_LANGUAGE);
    // The store keeps them from now on: they are needed when the database may be away.
    for (const char* name : {"ALLOW_PAYIN_WHILE_ERROR", "ALLOW_PAYOUT_WHILE_ERROR"})
        pApplication->GetParam(name);
    PayInAlarm = static_cast<int>(pGameDBSrv->GetParamIntForIP(client, "PAY_IN_ALARM"));
    PayOutAlarm = static_cast<int>(pGameDBSrv->GetParamIntForIP(client, "PAY_OUT_ALARM"));

    if (rate.CurrencyToCredit <= 0 || rate.CreditToCurrency <= 0) {
        pApplication->WriteLog(
            LS_GAME | LT_ERROR, RegGameId,
            "BILL_CURRENCY_TO_CREDIT=%d and BILL_CREDIT_TO_CURRENCY=%d must be above 0. Using 1.",
            rate.CurrencyToCredit, rate.CreditToCurrency);
        rate.CurrencyToCredit = std::max(1, rate.CurrencyToCredit);
        rate.CreditToCurrency = std::max(1, rate.CreditToCurrency);
    }

    const auto shared = [&](const char* name, const char* caption, const char* description) {
        return pApplication->GetOrSetParam(WheelAddress(), name, "0", true, caption, description, false)
            ->AsInteger();
    };
    const long ceiling = shared(
        "MAX_CREDITS", "Credits Limit",
        "Highest possible credit value, when execeeded, win amounts will request handpay. Use STR value!");
    MaxCreditsBalance = static_cast<int>(std::clamp<long>(ceiling, 0, INT_MAX));
    const long cents =
        shared("PAYOUT_FORCE_HANDPAY_TRESHOLD_CENTS", "Force Handpay Treshold",
               "Value in cents, if set(<>0) handpay will be issued for higher amounts. Use STR value!");
    // A limit below the value of one credit is still a limit.
    if (cents > 0)
        PayoutHandpayTreshold =
            static_cast<int>(std::min<long long>(MoneyToCredit(static_cast<double>(cents) / 100), INT_MAX));
}

TBoardGraphics* TGameClientObject::Board() {
    if (!pBoardGraphics) pBoardGraphics = pApplication->FindModule<TBoardGraphics>("BoardGraphics1");
    return pBoardGraphics;
}

TJackpotClient* TGameClientObject::Jackpot() const {
    return pApplication->FindModule<TJackpotClient>("JackpotClient1");
}

void TGameClientObject::Raise(const char* action, intptr_t data) const {
    pApplication->GenerateAction(action, data);
}

int TGameClientObject::Refuse(const char* action, int result) const {
    Raise(action);
    return result;
}

// --- Texts and the events of the game

std::string TGameClientObject::MoneyText(double money) const {
    return MyUtils::currency2string(money) + " " + pApplication->GetParam("BILL_CURRENCY")->AsString();
}

std::string TGameClientObject::CreditWord() {
    return MyUtils::ToLowercase(pLangMessages->GetMessage2(MESSAGE_CREDIT, "Credit"));
}

void TGameClientObject::Event(const std::string& text, int number) {
    PushGameEvent(text, nullptr, number);
}

void TGameClientObject::PushGameEvent(std::string text, void* data, int number) {
    if (gameEvents.size() >= MAX_EVENTS) gameEvents.pop_front();
    gameEvents.push_back({std::move(text), data, number});
}

TGameEvent* TGameClientObject::GetGameEvent(int index) {
    return index >= 0 && index < CountGameEvents() ? &gameEvents[index] : nullptr;
}

int TGameClientObject::GetGameEvent(int index, std::string* text, void** data, int* number) {
    const TGameEvent* event = GetGameEvent(index);
    if (!event) return 0;
    if (text) *text = event->Text;
    if (data) *data = event->pData;
    if (number) *number = event->Number;
    return 1;
}

int TGameClientObject::GetGameEvent(std::string* text, void** data, int* number) {
    return GetGameEvent(0, text, data, number);
}

int TGameClientObject::PopGameEvent() {
    if (gameEvents.empty()) return 0;
    gameEvents.pop_front();
    return 1;
}

// --- Credits

int TGameClientObject::GetClientMaxPossibleWin() {
    return pBets->MaxTableWin;
}

int TGameClientObject::GetPossibleWinCredits(int number) {
    return pBets->CalculatePossibleWinCredits(number);
}

int TGameClientObject::GetClientPlayCredit() {
    return std::max(0, balance.Sum() - onTable.Sum());
}

int TGameClientObject::GetPlayerPayoutBalance(bool rounding) {
    return rounding ? RoundCreditsForPayout(GetPlayerBalance()) : GetPlayerBalance();
}

long long TGameClientObject::CreditToVirtualCredit(long long credits) {
    return ::CreditToVirtualCredit(VirtualCreditCoefficient, credits);
}

long long TGameClientObject::VirtualCreditToCredit(long long virtualCredits) {
    return ::VirtualCreditToCredit(VirtualCreditCoefficient, virtualCredits);
}

void TGameClientObject::SetVirtualCreditCoefficient(long coefficient) {
    if (coefficient <= 0 || GetClientBetCredit() != 0) return;
    Raise(Action::OnSetVirtualCreditCoefficient, coefficient);
    if (coefficient != VirtualCreditCoefficient)
        Raise(Action::OnVirtualCreditCoefficientChanged, coefficient);
    const int chip = GetBettingChipValue();
    VirtualCreditCoefficient = static_cast<int>(coefficient);
    SetBettingChipValue(chip);
}

std::optional<TCredits> TGameClientObject::ReadAccounts() {
    const long long playable = pCounterSystem->GetCounter(ACCOUNT_PLAYABLE, nullptr, true);
    const long long cashable = pCounterSystem->GetCounter(ACCOUNT_CASHABLE, nullptr, true);
    if (playable < 0 || cashable < 0) return std::nullopt;
    return TCredits{static_cast<int>(playable), static_cast<int>(cashable)};
}

// By an operator at any station, until the casino's first money is booked. Asked with each game and whenever
// money moves: what comes in is worth the new value at once.
bool TGameClientObject::HasValueOfCreditChanged() {
    const auto differs = [this](const char* name, int known) {
        const TParamAnswer stored = pGameDBSrv->ReadParam(StationAddress(), name);
        return stored.Found && std::max<int64_t>(1, stored.Number) != known;
    };
    if (!NeedsRestart && (differs(CURRENCY_TO_CREDIT, rate.CurrencyToCredit) ||
                          differs(CREDIT_TO_CURRENCY, rate.CreditToCurrency))) {
        NeedsRestart = true;
        pApplication->WriteLog(LS_GAME | LT_ERROR, RegGameId,
                               "The value of a credit has changed. No money is taken or paid until this "
                               "station is restarted.");
    }
    return NeedsRestart;
}

// Whoever has lost all may pay in again for a while. No game ends it: the wheel may be waiting for players.
int TGameClientObject::Poll() {
    const int result = _getClientCredit();
    // While bets are closed, some of which the database hasn't told may still play.
    const bool hasLostAll =
        BetsAllowed && result == 0 && GetClientBetCredit() == 0 && GetPlayerBalance() == 0;
    if (hasLostAll && !isNobodyHere && HasPlayedLongAgo()) TellThatPlayerLeft();
    return result;
}

bool TGameClientObject::HasPlayedLongAgo() const {
    return platform::Ticks() - lastPlayedAt > PAYS_IN_AGAIN_MS;
}

int TGameClientObject::_getClientCredit() {
    if (!CreditPollEnabled) return 0;
    std::optional<TCredits> accounts;
    pGameDBSrv->InTransaction([&] {
        accounts = ReadAccounts();
        return 0;
    });
    if (accounts) balance = *accounts;  // else it stays on the screen as it was
    LockForTwin();
    if (NeedsRestart && ClientLock == LOCK_NONE) {
        Raise(Action::OnClientOutOfOrderLock);
        LockClient(LOCK_OUT_OF_ORDER);
    }
    OfferChoice();
    if (GetPlayerBalance() > 0 && !HasPlayerLeft() && ClientLock == LOCK_NONE) master->SetCreditOnTableFlag();
    if (pCreditsPollTask && pCreditsPollTask->Enabled) pCreditsPollTask->Enable();
    return accounts ? 0 : RET_GENERAL_ERROR;
}

bool TGameClientObject::IsEnoughToBet(int credits) {
    return ::IsEnoughToBet(pBets->pCurrentStake, credits, GetVirtualCreditCoefficient());
}

// No choice is accepted with chips on the table, and a station that has just started may get them back.
void TGameClientObject::OfferChoice() {
    const bool mayBetsComeBack = CreditSelectRequest && !BetsAllowed;
    if (StartPlayCredit != 0 || mayBetsComeBack || GetClientBetCredit() != 0 || pBets->Count() != 0) return;
    StartPlayCredit = GetClientPlayCredit();
    if (StartPlayCredit == 0) return;
    CreditSelectRequest = false;
    Raise(Action::VirtualCreditSelectShow);
}

void TGameClientObject::PauseCreditsPoll() {
    if (pCreditsPollTask) pCreditsPollTask->Disable();
}

void TGameClientObject::ResumeCreditsPoll() {
    if (!pCreditsPollTask) return;
    pCreditsPollTask->Enable();
    pCreditsPollTask->LastExecuted = 1;  // due at once
}

void TGameClientObject::DisableCreditsPoll() {
    CreditPollEnabled = false;
    PauseCreditsPoll();
}

void TGameClientObject::EnableCreditsPoll() {
    CreditPollEnabled = true;
    ResumeCreditsPoll();
}

// --- Locks

int TGameClientObject::LockClient(short code) {
    pApplication->WriteLog(LT_CONSOLE_MESSAGE, RegGameId, "LockClient request with code=%d.", code);
    isLockWantedHere |= code == LOCK_HANDPAY_REQUESTED;
    if (!MayReplaceLock(ClientLock, code, pMoneyAcceptor->IsPayoutUnsettled())) return -1;
    Raise(Action::OnClientLock, code);
    // Only a release takes back what the lock has switched off.
    if (code == LOCK_NONE && ClientLock != LOCK_NONE) return UnlockClient();
    ClientLock = code;
    ClientLockTimestamp = platform::Ticks();
    if (LockDisablesMoney(code)) {
        Disable();
        Raise(Action::OnClientLockDisablePay, code);
    }
    return 0;
}

// Its credits are played, and paid out, elsewhere.
void TGameClientObject::LockForTwin() {
    if (pGameDBSrv->HasTwin) {
        if (ClientLock != LOCK_NONE) return;
        Raise(Action::OnClientOutOfOrderLock);
        LockClient(LOCK_OUT_OF_ORDER);
        isLockedForTwin = true;
    } else if (std::exchange(isLockedForTwin, false) && ClientLock == LOCK_OUT_OF_ORDER) {
        UnlockClient();
    }
}

int TGameClientObject::LockOutOfOrder() {
    if (ClientLock != LOCK_OUT_OF_ORDER) Raise(Action::OnClientOutOfOrderLock);
    pApplication->WriteLog(LT_CONSOLE_MESSAGE, RegGameId,
                           "Unlocking client from lock %d, but client is out of order.", ClientLock);
    LockClient(LOCK_OUT_OF_ORDER);
    return 0;
}

// Out of order comes after any other lock has ended, but for the one that somebody here has asked for.
int TGameClientObject::UnlockClient() {
    const bool isOutOfOrder = NeedsRestart || pApplication->GetParam("OUT_OF_ORDER")->AsInteger() != 0;
    const bool staysLocked = ClientLock == LOCK_HANDPAY_REQUESTED && isLockWantedHere && !NeedsRestart;
    if (isOutOfOrder && (ClientLock == LOCK_NONE || ClientLock == LOCK_OUT_OF_ORDER || staysLocked))
        return LockOutOfOrder();
    if (ClientLock == LOCK_MECHANICAL_COUNTERS) {
        if (!pSystemDevices->isMechanicalCountersStatusReady()) {
            pApplication->WriteLog(LT_WARNING, RegGameId,
                                   "Can not unlock client, mechanical counters are still not connected!");
            return 0;
        }
        pSystemDevices->ClearMechanicalCounterError();
    }
    if (ClientLock == LOCK_DOOR_OPEN) {
        if (const int doors = pSystemDevices->GetDoorStatus(true)) {
            pApplication->WriteLog(
                LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO, 0, "Can not unlock client %s%s%s%sis still open.",
                doors & DOOR_BIG ? "BigDoor, " : "", doors & DOOR_DEPOSIT_BOX ? "DepositBoxDoor, " : "",
                doors & DOOR_LOGIC ? "LogicDoor, " : "", doors & DOOR_SMALL ? "SmallDoor, " : "");
            return 0;
        }
    }
    // The player may have these credits as coins already.
    const bool isPaying = pMoneyAcceptor->IsPayoutUnsettled();
    if (isPaying && ClientLock == LOCK_HOPPER) {
        pApplication->WriteLog(LT_WARNING, RegGameId, "Can not unlock client, a payout is not settled yet.");
        return 0;
    }
    pApplication->WriteLog(LT_CONSOLE_MESSAGE, RegGameId, "Unlocking client from lock %d.", ClientLock);
    if (!isOutOfOrder) Enable();
    Raise(Action::OnClientUnlock, ClientLock);
    ClientLock = LOCK_NONE;
    isLockWantedHere = false;
    creditsAtHost = 0;
    if (isPaying) return LockClient(LOCK_HOPPER);
    return isOutOfOrder ? LockOutOfOrder() : 0;
}

int TGameClientObject::LockForHost() {
    if (ClientLock != LOCK_NONE) return -1;
    LockClient(LOCK_HANDPAY_REQUESTED);
    isLockWantedHere = false;
    return 0;
}

int TGameClientObject::UnlockForHost() {
    const bool isWanted = isLockWantedHere;
    if (isWanted && ClientLock == LOCK_HANDPAY_REQUESTED) return 0;
    UnlockClient();
    return isWanted ? LockClient(LOCK_HANDPAY_REQUESTED) : 0;
}

void TGameClientObject::SetPayin(bool enabled) {
    if (enabled != PayinEnabled) Raise(enabled ? Action::OnPayinEnable : Action::OnPayinDisable);
    PayinEnabled = enabled;
}

void TGameClientObject::SetPayout(bool enabled) {
    if (enabled != PayoutEnabled) Raise(enabled ? Action::OnPayoutEnable : Action::OnPayoutDisable);
    PayoutEnabled = enabled;
}

void TGameClientObject::OnRoundError() {
    isRoundInError = true;
    Disable();
}

void TGameClientObject::OnRoundErrorEnd() {
    isRoundInError = false;
    Enable();
}

void TGameClientObject::OnEnable() {
    pApplication->WriteLog(LT_INFO, RegGameId, "GameClient Enabled.");
    SetPayin(true);
    SetPayout(true);
}

void TGameClientObject::OnDisable() {
    pApplication->WriteLog(LT_INFO, RegGameId, "GameClient Disabled.");
    if (pApplication->GetParam("ALLOW_PAYIN_WHILE_ERROR")->AsInteger() == 0) SetPayin(false);
    if (pApplication->GetParam("ALLOW_PAYOUT_WHILE_ERROR")->AsInteger() == 0) SetPayout(false);
}

bool TGameClientObject::IsPayinPossible() {
    return PayinEnabled && !NeedsRestart && !LockForbidsPayment(ClientLock);
}

// The lock that waits for an attendant's hand pay doesn't keep him from it.
bool TGameClientObject::IsPayoutPossible() {
    const bool isEnabled = PayoutEnabled || (ClientLock == LOCK_HANDPAY_PENDING && !isRoundInError);
    return isEnabled && !NeedsRestart && !LockForbidsPayment(ClientLock);
}

// --- The player and the board

bool TGameClientObject::IsPlayerPresent() {
    return onTable.Playable > 0 || onTable.Cashable > 0 || cLastBet > 0 || cSavedBetCredit > 0;
}

int TGameClientObject::SetCurrentBet(int x, int y) {
    // What is touched in vain counts for nothing: a chip pressed later would bet there unseen.
    if (AreBetsAllowed() || x < 0) currentBet = {x, y};
    return Board() ? Board()->setCurrent(currentBet.X, currentBet.Y) : 0;
}

int TGameClientObject::GetBet(int x, int y) {
    return pBets->getBet(x, y);
}

int TGameClientObject::CheckBetsBoardCompatibility() {
    return AllowAlwaysBoardTrackToggle ? 3 : pBets->CheckBetsBoardCompatibility();
}

// --- The station plays by itself, for tests

void TGameClientObject::ToggleAutoPlay() {
    if (pAutoPlayTask->Enabled || !MayPlayItself)
        pAutoPlayTask->Disable();
    else
        pAutoPlayTask->Enable();
}

void TGameClientObject::AutoPlay() {
    if (!AreBetsAllowed()) return;
    const long x = random() % BET_COLUMNS;
    const long y = random() % 9;
    const auto press = [this](long column, long row) {
        pApplication->PostSDLUserEvent(EVENT_KEY_PRESSED, reinterpret_cast<void*>(column),
                                       reinterpret_cast<void*>(row));
    };
    const struct {
        bool Now;
        long Key;
    } keys[] = {
        {x % 10 == 0, 222},
        {x % 14 == 0, 118},
        {x % 12 == 0, 210},
        {x % 6 == 0, 212},
        {x % 13 == 0, 214},
        {x % 4 == 0 && y % 2 == 1, 217},
        {x % 5 == 0 && y % 4 == 0, 218},
        {x % 2 == 1 && y % 7 == 0, 228},
        {x % 2 == 0 && y % 2 == 1 && x % 4 != 0, 230},
        {x % 2 == 0 && y % 2 == 0 && x % 4 == 0, 232},
        {x % 4 == 0 && y % 5 == 0, 220},
    };
    for (const auto& key : keys)
        if (key.Now) press(key.Key, key.Key);
    press(x, y);
}
