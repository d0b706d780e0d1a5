#include "station/devices/money_acceptor_object.h"

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/formatted.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "link/client/whclientdrv.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/bills/validator_kinds.h"
#include "station/devices/serial/firmware_version.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/game/round/game_sa.h"
#include "station/sas/sas_module.h"

using namespace brix2;
using Self = TMoneyAcceptorObject;

namespace {

constexpr uint32_t POLL_MS = 1000;
constexpr uint32_t CASHOUT_CHECK_MS = 100;
constexpr uint32_t MESSAGE_MS = 1100;  // until the next poll has renewed it
constexpr int KEY_CONFIRM_ESCROW = 241;
constexpr int EEPROM_POLL_INTERVAL = 5;
constexpr int EVENT_BITS = 0xFFF;
constexpr size_t TICKET_NUMBERS_KEPT = 8;

constexpr const char* BILL_TROUBLES[] = {"JAM IN STACKER", "STACKER OPEN", "JAM IN ACCEPTOR"};
constexpr char STACKER_FULL[] = "STACKER FULL";
constexpr char UNKNOWN_BILL[] = "UNKNOWN BILL";
constexpr char STACKER_CLOSED[] = "STACKER CLOSED";
constexpr const char* UNSHOWN_BILL_TROUBLES[] = {STACKER_FULL, UNKNOWN_BILL, STACKER_CLOSED};
constexpr char LOST[] = "COM ERROR";
constexpr char SILENT[] = "Communication error.";  // behind the coin board
constexpr char EEPROM_DISCONNECTED[] = "EEPROM disconnected";
constexpr const char* PRINTER_AT_WORK[] = {"",          "Ready",       "Driver loaded",
                                           "Paper low", "Printing...", "Reseting.."};

// The screen may look at them after the module has ended.
TGUIMessageData billMessage, ticketMessage;

template <class Texts>
bool IsAmong(const std::string& text, const Texts& texts) {
    return std::find(std::begin(texts), std::end(texts), text) != std::end(texts);
}

// "Back" is a class without an event bit.
bool Matches(int code, int mask) {
    return HasAllBits(code, mask) && ((mask & EVENT_BITS) != 0 || (code & EVENT_BITS) == 0);
}

}  // namespace

// --- Life

int TMoneyAcceptorObject::Load(void*) {
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pGameSA = pApplication->FindModule<TGameSA>("GameSA1");
    pCounterSystem = pApplication->FindModule<TCounterSystem>("CounterSystem1");
    pLangMessages = pApplication->FindModule<TLangMessages>("LangMessages1");
    if (!pGameDBSrv || !pGameClient || !pGameSA || !pCounterSystem) return -1;

    const unsigned unanswered = pGameDBSrv->Unanswered;
    pGameDBSrv->InTransaction([&] {
        settings = ReadMoneySettings(*pGameDBSrv);
        return 0;
    });
    ReadNotes();
    if (pGameDBSrv->Unanswered != unanswered) return -1;  // no device takes money on guessed values
    if (!FollowConversion() || !ReadUnbooked()) return -1;

    StartPrinter();
    StartValidator();
    StartBoard();
    KeepHopperLock();

    pEscrowTimeoutTask = pApplication->RunEvery(
        static_cast<uint32_t>(settings.EscrowConfirmSec) * 1000, this, &Self::ReturnBill,
        "MoneyAcceptor::ReturnItem, WaitPlayerESCROWConfirmation*1000");
    pEscrowTimeoutTask->Disable();
    pCashoutTask = pApplication->RunEvery(CASHOUT_CHECK_MS, this, &Self::CashOutWhenNothingComesIn,
                                          "MoneyAcceptor::HoperCashout, 100");
    pCashoutTask->Disable();
    pApplication->RunEvery(POLL_MS, this, &Self::Poll, "TAppModule::Poll, 1000");
    for (const char* action : {Action::OnPayinDisable, Action::OnPayoutDisable})
        pApplication->AddActionListener(action, this, &Self::Disable);
    for (const char* action : {Action::OnPayinEnable, Action::OnPayoutEnable})
        pApplication->AddActionListener(action, this, &Self::EnableIfAllBooked);
    pApplication->AddActionListener(Action::MonetaryConversionRewritten, this, &Self::FollowConversion);
    pApplication->AddActionListener(Action::OnClientUnlock, this, &Self::OnClientUnlocked);
    OnEnable();
    if (IsPayoutUnsettled()) Disable();  // a bill would change the recycler's count
    return 0;
}

void TMoneyAcceptorObject::StartPrinter() {
    TicketPrinterStatus = "Not ready";
    if (!PrinterName())
        return Log(LT_MESSAGE, "NOT LOADING Ticket Printer driver. Type=%d", settings.TicketType);

    const bool isIthaca = HasAllBits(settings.TicketType, DEVICE_ITHACA950);
    Log(LT_MESSAGE, "Loading %s Ticket driver on \"%s\" with %d bps",
        isIthaca ? "ITHACA 950" : "FUTURE LOGIC GEN2", settings.Printer.Port.c_str(), settings.Printer.Baud);
    printer = StartTicketPrinter(settings.TicketType, settings.Printer);
    TicketPrinterStatus = printer ? "Driver loaded" : isIthaca ? "ITHACA COM Error" : "GEN2 COM Error";
    Log(LT_MESSAGE, "%s", TicketPrinterStatus.c_str());
}

void TMoneyAcceptorObject::StartValidator() {
    BillAcceptorStatus = "Not ready";
    const char* version = HasBoardType() ? "CCTALK" : settings.BillAccType == 0 ? "DISCONNECTED" : "UNKNOWN";
    StoreBillVersion(version);
    WriteFirmwareVersion(pApplication->GetParam("OldGamesDir")->AsString(), BILL_FIRMWARE_FILE, version);
    const TValidatorKind* const kind = FindValidatorKind(settings.BillAccType);
    if (!kind) return Log(LT_MESSAGE, "NOT LOADING Bill Acceptor driver. Type=%d", settings.BillAccType);

    Log(LT_MESSAGE, "Loading %s driver on \"%s\"", kind->Protocol, settings.BillAccPort.c_str());
    validator = kind->Start(settings, &unbookedFile);
    Log(LT_MESSAGE, "%s", validator ? "load OK" : "load ERROR");
    BillAcceptorStatus = validator ? "Driver loaded" : kind->PortError;
}

void TMoneyAcceptorObject::StartBoard() {
    if (!HasBoardType())
        return Log(LT_MESSAGE, "NOT LOADING Coin Acceptor driver. Type=%d", settings.CoinSysType);

    BillAcceptorStatus = "ccTalk Offline";
    Log(LT_MESSAGE, "Loading ZELBO Board driver on \"%s\"", settings.CoinSysPort.c_str());
    const std::string folder = pApplication->GetParam("OldGamesDir")->AsString();
    coinsdrv::TCoinsConfig config = settings.Board;
    FitChannels(config);
    coins = StartDriver<coinsdrv::TCoinBoard>(
        settings.CoinSysPort,
        coinsdrv::TCoinDrvConfig{folder + "/FIRMWARE/Coins_Hoppers.hex", folder, config}, &unbookedFile);
    CoinStatus = coins ? "Driver loaded" : "Zelbo COM Error";

    pApplication->AddActionListener(Action::KeyLightSet, this, &Self::OnKeyLightSet);
    pApplication->AddActionListener(Action::SetRGBSemaphore, this, &Self::OnRGBSemaphoreSet);
    pApplication->AddActionListener(Action::HOPER_CashoutButtonPressed, this, &Self::OnHoperCashouRequest);
}

// The counters have ended by now, so nothing is booked any more.
int TMoneyAcceptorObject::Unload() {
    pApplication->RemoveActionListeners(this);
    pApplication->RemoveTimedTasks(this);
    pEscrowTimeoutTask = pCashoutTask = nullptr;
    escrow = ticketEscrow = nullptr;
    validator.reset();
    printer.reset();
    coins.reset();
    for (const TMoneyIn& money : std::exchange(unbooked, {}))
        pApplication->WriteLog(LS_BILL | LT_CRITICAL_ERROR, 0,
                               "BA: Money with MCID=%d was taken and waits for the next start.", money.MCID);
    return 0;
}

int TMoneyAcceptorObject::Poll() {
    if (coins) coins->SearchOn();
    EndTroubles();
    ShowTrouble();
    WatchConversion();
    if (!unbooked.empty() && DatabaseAnswers()) BookMoneyIn();
    StoreVoidRecords();
    NoticeLostBills();
    MayAccept() ? Enable() : Disable();
    if (coins && accepting == Board().AcceptanceDisabled)  // it was busy
        accepting ? coins->EnableMoneyAcceptor() : coins->DisableMoneyAcceptor();
    // The actions of earlier events have run before any task does.
    while (ticketNumbers.size() > TICKET_NUMBERS_KEPT) ticketNumbers.pop_front();
    for (const int device : PAYERS) SettlePayer(device);
    KeepHopperLock();
    WatchRecycledBills();
    return 0;
}

// A device says when a trouble begins, and of most of them not when they end.
void TMoneyAcceptorObject::EndTroubles() {
    if (validator && validator->IsIdle()) isValidatorBroken = false;
    if (validator && validator->IsIdle() && troubledAcceptor == ACCEPTOR_ON_OWN_PORT) {
        hasBillTrouble = false;
        if (IsAmong(BillAcceptorStatus, BILL_TROUBLES) || IsAmong(BillAcceptorStatus, UNSHOWN_BILL_TROUBLES))
            BillAcceptorStatus = AcceptanceStatus();
    }
    if (coins && !IsCoinCommunicationOK()) CoinStatus = LOST;  // also one that never answered
    if (CoinStatus == EEPROM_DISCONNECTED && Board().EEPROMPresent) CoinStatus = CoinAcceptanceStatus();
    if (TicketPrinterStatus.rfind(' ', 0) == 0) ReadPrinterTroubles(false);  // one of several may be over
}

// Whoever lifts the lock of a bill trouble has seen to it, and not every acceptor says so. Behind any other
// lock it still waits for him.
void TMoneyAcceptorObject::OnClientUnlocked(const std::string&, intptr_t lock, intptr_t) {
    if (hasBillTrouble &&
        (lock != LOCK_BILL_ACCEPTOR_ERROR || pGameClient->GetClientLock() == LOCK_OUT_OF_ORDER)) {
        if (pGameClient->GetClientLock() == LOCK_NONE) pGameClient->LockClient(LOCK_BILL_ACCEPTOR_ERROR);
        return;
    }
    hasBillTrouble = false;
    const bool tellsItsEnd = validator && troubledAcceptor == ACCEPTOR_ON_OWN_PORT;
    if (!tellsItsEnd && IsAmong(BillAcceptorStatus, BILL_TROUBLES)) BillAcceptorStatus = AcceptanceStatus();
}

void TMoneyAcceptorObject::ShowTrouble() {
    const auto show = [this](const char* action, TGUIMessageData& message, const std::string& text) {
        message.set(MyUtils::ToUppercase(text), MESSAGE_MS);
        Raise(action, reinterpret_cast<intptr_t>(&message));
    };
    if (hasBillTrouble && IsAmong(BillAcceptorStatus, BILL_TROUBLES))
        show(Action::ShowBillMessage, billMessage, BillAcceptorStatus);
    const std::string status = getTicketPrinterStatus();
    if (IsTicketPrinterConnected() && !IsAmong(status, PRINTER_AT_WORK))
        show(Action::ShowTicketMessage, ticketMessage, status);
}

void TMoneyAcceptorObject::Raise(const char* action, intptr_t data) {
    pApplication->GenerateAction(action, data);
}

void TMoneyAcceptorObject::Log(unsigned type, const char* format, ...) const {
    FORMAT_ARGUMENTS(text, format);
    pApplication->WriteLog(type, pGameClient->RegGameId, text);
}

// --- Acceptance

const char* TMoneyAcceptorObject::CoinAcceptanceStatus() const {
    return isCoinAcceptorSilent ? SILENT : AcceptanceStatus();
}

bool TMoneyAcceptorObject::MayAccept() {
    const int lock = pGameClient->GetClientLock();
    auto* sas = pApplication->FindModule<TSASModuleIF>("SAS1");
    const bool isTicketOwed = sas && sas->OwedTicketCents() != 0;
    return IsTicketPrinterReady() && !IsTicketReadyToBeTaken() && !isTicketOwed && unbooked.empty() &&
           (lock == LOCK_NONE || (lock == LOCK_BILL_ACCEPTOR_ERROR && !IsPayoutUnsettled())) &&
           !pGameSA->IsGameError(static_cast<short>(whclientdrv::GamePhase(MasterLink()))) &&
           !pGameSA->IsInOwnError();
}

void TMoneyAcceptorObject::EnableIfAllBooked() {
    if (unbooked.empty() && !IsPayoutUnsettled()) Enable();
}

void TMoneyAcceptorObject::Accept(bool on) {
    accepting = on;
    const char* status = AcceptanceStatus();
    const char* verb = on ? "enabled" : "disabled";
    // That somebody has to see.
    const bool hasTrouble = BillAcceptorStatus == LOST || BillAcceptorStatus == STACKER_FULL ||
                            IsAmong(BillAcceptorStatus, BILL_TROUBLES);
    const unsigned type = LS_DRIVER | (on ? LT_INFO : LT_MESSAGE);
    if (ValidatorName()) {
        if (!hasTrouble) BillAcceptorStatus = status;
        if (validator) on ? validator->EnableDevice() : validator->DisableDevice();
        Log(type, "BillAcceptor %s %s", ValidatorName(), verb);
    }
    if (HasBoardType()) {
        if (CoinStatus != LOST) CoinStatus = CoinAcceptanceStatus();
        if (coins) on ? coins->EnableMoneyAcceptor() : coins->DisableMoneyAcceptor();
        Log(type, "MoneyAcceptor(Coins&Hoppers) %s", verb);
        if (settings.BillAccType == 0 && IsBillAcceptorCommunicationOK() && !hasTrouble)
            BillAcceptorStatus = status;
    }
}

// The mode's end cancels what the hoppers still have to pay, and a silent board may owe a player coins.
bool TMoneyAcceptorObject::setTestMode(bool on) {
    const bool isKnown = !coins || Board().IsCurrent;
    if (TestMode || (isKnown && !IsPayoutUnsettled())) TestMode = on;
    unbookedFile.SetTestMode(TestMode);
    if (!Enabled) Accept(TestMode);
    return TestMode;
}

// --- Events

int TMoneyAcceptorObject::Ioctl(unsigned code, intptr_t argument) {
    // What every event of a kind does; a text may show the event's code.
    struct TRow {
        int Mask;
        void (Self::*Handler)(const TDeviceEvent&);
        std::string Self::*Status = nullptr;
        const char* StatusText = nullptr;
        unsigned LogType = 0;
        const char* LogText = nullptr;
        const char* Action = nullptr;
    };
    constexpr auto BILLS = &Self::BillAcceptorStatus;
    constexpr auto COINS = &Self::CoinStatus;
    constexpr auto PRINTER = &Self::TicketPrinterStatus;
    // The first match decides: a ticket has a bill's bits too, and the board's bills have the coins' bit.
    // clang-format off
    static constexpr TRow ROWS[] = {
        {EVENT_VALIDATOR_VERSION, &Self::OnValidatorVersion},
        {EVENT_COIN_BOARD_VERSION, &Self::OnBoardVersion},
        {EVENT_VALIDATOR_BROKEN, &Self::OnValidatorBroken, nullptr, nullptr, LS_BILL | LT_ERROR,
         "BA: THE VALIDATOR IS BROKEN"},
        {EVENT_STACKER_JAM, &Self::OnBillTrouble, BILLS, "JAM IN STACKER", LS_BILL | LT_ERROR,
         "BA: JAM IN STACKER", Action::BillStackerJam},
        {EVENT_STACKER_OPEN, &Self::OnBillTrouble, BILLS, "STACKER OPEN", LS_BILL | LT_INFO,
         "BA: STACKER OPEN %d", Action::BillStackerOpen},
        {EVENT_STACKER_CLOSED, &Self::OnStackerClosed, BILLS, STACKER_CLOSED, LS_BILL | LT_INFO,
         "BA: STACKER CLOSED %d"},
        {EVENT_STACKER_FULL, &Self::OnBillTrouble, BILLS, STACKER_FULL, LS_BILL | LT_INFO,
         "BA: STACKER FULL %d", Action::BillStackerFull},
        {EVENT_ACCEPTOR_JAM, &Self::OnBillTrouble, BILLS, "JAM IN ACCEPTOR", LS_BILL | LT_ERROR,
         "BA: JAM IN ACCEPTOR %d", Action::BillAcceptorJam},
        {EVENT_TICKET_IN_ESCROW, &Self::OnTicket, BILLS, "GOT TICKET"},
        {EVENT_TICKET_STACKED, &Self::OnTicket, BILLS, "Ready"},
        {EVENT_TICKET_RETURNED, &Self::OnTicket, BILLS, "TICKET RETURNED"},
        {EVENT_BILL_IN_ESCROW, &Self::OnBillInEscrow},
        {EVENT_BILL_STACKED, &Self::OnBillStacked, BILLS, "Ready"},
        {EVENT_BILL_RETURNED, &Self::OnBillReturned, BILLS, "BILL RETURNED", LS_BILL | LT_INFO,
         "BA: BILL RETURNED or TIMEOUT", Action::BillReturned},
        {EVENT_POWER_UP_BILL_IN_ACCEPTOR, nullptr, BILLS, UNKNOWN_BILL, LS_BILL | LT_ERROR,
         "BA: POWER UP WITH BILL IN ACCEPTOR", "BillPowerWithBillInAcceptor"},
        {EVENT_POWER_UP_BILL_IN_STACKER, nullptr, BILLS, UNKNOWN_BILL, LS_BILL | LT_ERROR,
         "BA: POWER UP WITH BILL IN STACKER", "BillPowerWithBillInStacker"},

        {EVENT_PRINTER_READY, nullptr, PRINTER, "Ready", LS_TICKET, "TICKET: OPERATING...", "TicketOperating"},
        {EVENT_PRINTER_RESET, nullptr, PRINTER, "Reseting..", LS_TICKET, "TICKET: RESETING DEVICE...",
         "TicketResetingDevice"},
        {DEVCLASS_TICKET | (EVENT_PRINTER_LOST & EVENT_BITS), nullptr, PRINTER, "COM ERROR", LS_TICKET,
         "TICKET: COMMUNICATION ERROR!", Action::TicketCommunicationError},
        {EVENT_PAPER_LOW, nullptr, nullptr, nullptr, LS_TICKET | LT_WARNING, "TICKET: TICKET LOW.",
         Action::TicketTicketIsLow},
        {EVENT_PRINTER_ERROR, &Self::OnPrinterError},
        {EVENT_PRINT_STARTED, nullptr, PRINTER, "Printing...", LS_TICKET, "TICKET: PRINTING TICKET...",
         "TicketNowPrinting"},

        {EVENT_COIN_ACCEPTED, &Self::OnCoinAccepted, COINS, "Got Coin"},
        {EVENT_PAYOUT_STARTED, &Self::OnPayoutStarted, &Self::HoppersStatus, "Paying.."},
        {EVENT_PAYOUT_NOTHING_TO_BOOK, &Self::OnPayoutNotStarted},  // also the unanswered ones
        {EVENT_COIN_PAID, &Self::OnCoinPaid},
        {EVENT_PAYOUT_DONE, &Self::OnPayoutDone, &Self::HoppersStatus, "Payment done"},
        {EVENT_PAYER_EMPTY, &Self::OnPayerEmpty, &Self::HoppersStatus, "Hopper empty"},
        {EVENT_EEPROM_LOST, nullptr, COINS, EEPROM_DISCONNECTED, LS_BILL, "BA: External EEPROM disconnected",
         Action::EEPROMDisconnected},
        {EVENT_COIN_BOARD_RESET, nullptr, COINS, "Power was reset", LS_BILL, "BA: Coin power reset",
         "CoinPowerReset"},
        {EVENT_EEPROM_DATA, &Self::OnEEPROMAnswer, nullptr, nullptr, 0, nullptr, Action::EEPROMNewDataReady},
        {EVENT_EEPROM_UNSUPPORTED, &Self::OnEEPROMAnswer, nullptr, nullptr, LS_BILL,
         "BA: EEPROM DataResponse ERROR", Action::EEPROMDataReadError},
        {EVENT_CCTALK_DEVICE_BACK, &Self::OnCcTalkDevice},  // also the lost ones
        {EVENT_COIN_BOARD_LOST, nullptr, COINS, LOST, LS_BILL,
         "BA: Coins&Hoppers Circuit COMMUNICATION ERROR: %d", "CoinCommunicationError"},
        {EVENT_VALIDATOR_LOST, nullptr, BILLS, LOST, LS_BILL,
         "BA: Bill acceptor COMMUNICATION ERROR: %d", "BillCommunicationError"},
        {EVENT_COIN_BOARD_BACK, &Self::OnBoardBack, COINS, "Ready", LS_BILL,
         "BA: Coins&Hoppers Circuit COMMUNICATION OK", "CoinCommunicationOk"},
        {EVENT_VALIDATOR_BACK, nullptr, BILLS, "Ready", LS_BILL, "BA: Bill acceptor COMMUNICATION OK",
         "BillCommunicationOk"},
    };
    // clang-format on

    const auto* sdl = reinterpret_cast<const SDL_Event*>(argument);
    if (code != AIOCTL_HANDLE_SDL_EVENT || !sdl || sdl->type != SDL_USEREVENT || !pEscrowTimeoutTask)
        return 0;
    const TDeviceEvent event{sdl->user.code, static_cast<int>(reinterpret_cast<intptr_t>(sdl->user.data1)),
                             static_cast<int>(reinterpret_cast<intptr_t>(sdl->user.data2))};
    if (HasAllBits(event.Code, EVENT_KEY_PRESSED)) {
        if (event.Data1 == KEY_CONFIRM_ESCROW && event.Data2 == KEY_CONFIRM_ESCROW) PlayerComfirmEscrow();
        return 0;
    }
    for (const TRow& row : ROWS) {
        if (!Matches(event.Code, row.Mask)) continue;
        if (row.Status) this->*row.Status = row.StatusText;
        if (row.LogText) Log(row.LogType, row.LogText, event.Code);
        if (row.Action) Raise(row.Action);
        if (row.Handler) (this->*row.Handler)(event);
        return RET_HANDLED_OK;
    }
    return 0;
}

void TMoneyAcceptorObject::StoreBillVersion(const std::string& version) {
    pApplication->SetParam("FIRMWARE_VERSION_BILL", version, true, "Firmware Version Bill Acceptor");
}

void TMoneyAcceptorObject::OnValidatorVersion(const TDeviceEvent&) {
    if (validator) StoreBillVersion(validator->FirmwareVersion());
}

// Whatever becomes of its bill, until it works again.
std::string TMoneyAcceptorObject::getBillAcceptorStatus() {
    return isValidatorBroken && BillAcceptorStatus != LOST ? "FAILURE" : BillAcceptorStatus;
}

void TMoneyAcceptorObject::OnBoardVersion(const TDeviceEvent&) {
    const coinsdrv::TCoinsBoardState known = Board();
    pApplication->SetParam("FIRMWARE_VERSION_PLOV_COINS",
                           "version: " + std::to_string(known.FirmwareVersion) +
                               ", proto: " + std::to_string(known.ProtocolVersion),
                           true, "Firmware Version PLOV Coins");
}

// --- The printer

const char* TMoneyAcceptorObject::PrinterName() const {
    if (HasAllBits(settings.TicketType, DEVICE_ITHACA950)) return "ITHACA950";
    return HasAllBits(settings.TicketType, DEVICE_GEN2) ? "GEN2" : nullptr;
}

bool TMoneyAcceptorObject::PrintTicket(const TTicketTexts& texts) {
    if (!printer) return false;
    Log(LS_TICKET | LT_INFO, "Printing with %s for Ticket: %s", PrinterName(),
        MaskedTicketNumber(texts.ValidationNumber).c_str());
    printer->IsTicketPrintingCompleted();  // of the ticket before
    return printer->PrintTicket(texts) == 0;
}

// A copy would pass for the ticket that is owed.
int TMoneyAcceptorObject::PrintLastTicket() {
    constexpr int TICKET_TO_COME = -4;
    auto* sas = pApplication->FindModule<TSASModuleIF>("SAS1");
    if (sas && sas->IsTicketToCome()) return TICKET_TO_COME;
    if (!printer) return -1;
    Log(LS_TICKET | LT_CRITICAL_INFO, "Printing LAST_TICKET again with %s", PrinterName());
    return printer->PrintLastTicket();
}

std::string TMoneyAcceptorObject::GetLastSuccessfulyPrintedTicketCode() {
    return printer ? printer->GetLastSuccessfulyPrintedTicketCode() : "NO_LAST_TICKET";
}

std::string TMoneyAcceptorObject::getTicketPrinterStatus() {
    if (TicketPrinterStatus == "Ready" && IsTicketLow()) return "Paper low";
    return IsTicketReadyToBeTaken() ? "Take ticket" : TicketPrinterStatus;
}

void TMoneyAcceptorObject::ReadPrinterTroubles(bool raisesActions) {
    TicketPrinterStatus.clear();
    const auto add = [&](bool applies, const char* text, const char* action) {
        if (!applies) return;
        TicketPrinterStatus += text;
        if (raisesActions) Raise(action);
    };
    add(IsTicketHeadUp(), " Head is up.", "TicketPrinterError_HeadIsUp");
    add(IsTicketChasisOpen(), " Chasis open.", "TicketPrinterError_ChasisOpen");
    add(!IsTicketPaperLoaded(), " Paper not loaded.", Action::TicketPrinterError_PaperNotLoaded);
    add(IsTicketPaperJam(), " Paper JAM.", "TicketPrinterError_PaperJam");
    add(TicketPrinterStatus.empty(), " Not ready.", "TicketPrinterError");
}

void TMoneyAcceptorObject::OnPrinterError(const TDeviceEvent&) {
    ReadPrinterTroubles(true);
    Log(LS_TICKET | LT_ERROR, "TICKET: Printer ERROR:%s", TicketPrinterStatus.c_str());
}

// --- The coin board and what is behind it

const char* TMoneyAcceptorObject::ValidatorName() const {
    const TValidatorKind* const kind = FindValidatorKind(settings.BillAccType);
    return kind ? kind->Name : nullptr;
}

bool TMoneyAcceptorObject::HasBoardType() const {
    return HasAllBits(settings.CoinSysType, DEVICE_COIN_BOARD);
}

bool TMoneyAcceptorObject::IsHopperCommunicationOK(int hopper) {
    return IsCoinCommunicationOK() &&
           Board().Answers[hopper == 1 ? coinsdrv::CCTALK_HOPPER_1 : coinsdrv::CCTALK_HOPPER_2];
}

bool TMoneyAcceptorObject::IsBillAcceptorCommunicationOK() {
    return !ValidatorName() && Board().Answers[coinsdrv::CCTALK_BILLS];
}

bool TMoneyAcceptorObject::IsBillRecyclerCommunicationOK() {
    return !ValidatorName() && IsCoinCommunicationOK() && Board().Answers[coinsdrv::CCTALK_RECYCLER];
}

coinsdrv::TRecyclerState TMoneyAcceptorObject::Recycler() {
    return IsBillAcceptorCommunicationOK() ? Board().Recycler : coinsdrv::TRecyclerState{};
}

int TMoneyAcceptorObject::GetCoinValueCents(int index) {
    return index >= 0 && index < COIN_CHANNELS ? settings.CoinValueCents[index] : 0;
}

int TMoneyAcceptorObject::GetBillValue(int index) {
    return index >= 0 && index < BILL_CHANNELS ? settings.BillValue[index] : 0;
}

void TMoneyAcceptorObject::OnCcTalkDevice(const TDeviceEvent& event) {
    const int device = event.Data1;
    if (device < 0 || device >= coinsdrv::CCTALK_DEVICES) return;
    const bool isLost = HasAllBits(event.Code, EVENT_CCTALK_DEVICE_LOST);
    const std::string status = isLost ? SILENT : "Communication OK.";
    const std::string number = std::to_string(device);
    std::string name;
    if (device == coinsdrv::CCTALK_COINS) {
        name = "CoinAcceptor";
        CoinStatus = status;
        isCoinAcceptorSilent = isLost;
    } else if (device < coinsdrv::CCTALK_BILLS) {
        name = "Hopper" + number;
        HoppersStatus = name + " " + status;
    } else {
        name = (device == coinsdrv::CCTALK_BILLS ? "Bill" : "Recycler") + (isLost ? "" : "(" + number + ")");
        BillAcceptorStatus = status;
    }
    Log(LS_BILL | (isLost ? LT_ERROR : LT_MESSAGE), "BA: ccTalk %s communication %s", name.c_str(),
        isLost ? "error" : "OK.");
}

void TMoneyAcceptorObject::OnBoardBack(const TDeviceEvent&) {
    if (!coins) return;
    if (isCoinAcceptorSilent) CoinStatus = SILENT;
    accepting ? coins->EnableMoneyAcceptor() : coins->DisableMoneyAcceptor();
    coins->ExternalEEPROMSetAutopollInterval(EEPROM_POLL_INTERVAL);
    for (const auto& [light, code] : keyLights) coins->SetLights(code);
    if (towerLight) OnRGBSemaphoreSet("", *towerLight, 0);
}

void TMoneyAcceptorObject::OnKeyLightSet(const std::string&, intptr_t data, intptr_t) {
    const auto code = static_cast<uint32_t>(data);
    const int light = coinsdrv::LightOf(code);
    if (!coins || light < 0) return;
    keyLights[light] = code;
    coins->SetLights(code);
}

void TMoneyAcceptorObject::OnRGBSemaphoreSet(const std::string&, intptr_t word, intptr_t) {
    towerLight = word;
    const auto bits = [word](int first, int count) {
        return static_cast<uint8_t>(static_cast<uint32_t>(word) >> first & ((1u << count) - 1));
    };
    if (coins)
        coins->SetRGBSemaphore(bits(16, 8), bits(8, 8), bits(0, 8), bits(30, 2), bits(27, 3), bits(24, 3));
}

// --- The external memory

int TMoneyAcceptorObject::WithoutBoard() const {
    return HasBoardType() ? -1 : 0;
}

int TMoneyAcceptorObject::ExternalEEPROMSetAutopollInterval(unsigned char interval) {
    return coins ? coins->ExternalEEPROMSetAutopollInterval(interval) : WithoutBoard();
}

int TMoneyAcceptorObject::ExternalEEPROMWrite(int address, const unsigned char* data, int length) {
    return coins ? coins->ExternalEEPROMWrite(static_cast<uint16_t>(address), data, length) : WithoutBoard();
}

int TMoneyAcceptorObject::ExternalEEPROMFetchData(int address, int length) {
    EEPROMNewDataReady = false;
    return coins ? coins->ExternalEEPROMFetchData(static_cast<uint16_t>(address), length) : WithoutBoard();
}

int TMoneyAcceptorObject::ExternalEEPROMRead(unsigned char* buffer, int length) {
    return coins ? coins->ExternalEEPROMRead(buffer, length) : WithoutBoard();
}

void TMoneyAcceptorObject::OnEEPROMAnswer(const TDeviceEvent& event) {
    EEPROMNewDataReady = HasAllBits(event.Code, EVENT_EEPROM_DATA);
}
