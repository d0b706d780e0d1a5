#pragma once

#include <array>
#include <deque>
#include <map>
#include <memory>
#include <optional>

#include "framework/timed_task.h"
#include "station/data/gui_message_data.h"
#include "station/devices/bills/bill_validator.h"
#include "station/devices/coins/coin_board.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/money_settings.h"
#include "station/devices/money_worth.h"
#include "station/devices/payout.h"
#include "station/devices/unbooked_money_file.h"

class TCounterSystem;
class TGameClient;
class TGameDBSrv;
class TGameSA;
class TLangMessages;
enum class EMoneyRecord;

// Owns the coin board, the bill validator and the ticket printer, and turns what they report into credits.
// money_acceptor_object.cpp has its life and the devices' state, _in.cpp and _out.cpp the money, _settle.cpp
// each payout until it is booked.
class TMoneyAcceptorObject : public TMoneyAcceptor {
public:
    int Load(void*) override;
    int Unload() override;
    int Poll() override;
    int Ioctl(unsigned code, intptr_t argument) override;
    void OnEnable() override { Accept(true); }
    void OnDisable() override { Accept(TestMode); }  // a refill goes on at an open door

    bool IsBillAcceptorConnected() override { return true; }
    bool IsCoinConnected() override { return settings.CoinSysType != 0; }
    bool IsCoinCommunicationOK() override { return Board().CommunicationOK; }
    bool IsCoinAcceptorCommunicationOK() override { return Board().Answers[coinsdrv::CCTALK_COINS]; }
    bool IsHopperCommunicationOK(int hopper) override;
    bool IsBillAcceptorCommunicationOK() override;
    bool IsBillRecyclerCommunicationOK() override;
    bool IsMoneyAcceptanceDisabled() override { return HasBoardType() && Board().AcceptanceDisabled; }
    int GetCoinValueCents(int index) override;
    int GetBillValue(int index) override;
    coinsdrv::TCoinBoard* GetCoinsHnd() override { return coins.get(); }

    bool StackItem() override;
    bool ReturnItem() override;
    bool IsEscrowComfirmationPending() override { return EscrowPendingMCID != 0; }
    void PlayerComfirmEscrow() override;
    void SetCoinBillMaxPayinValue(int cents) override;

    int HoperCashout(int cents, bool ignoreStock, bool keepRest) override;
    int PayViaHopper(int count, int device) override;
    int PayViaHopperTestMode(int count, int hopper) override;
    int DoHandpayForValueNotPaidByHopper(int device) override;
    int ClearHoperCTG(int device, int count) override;
    int ResumeHoper(int hopper) override;
    int SetHoperStock(int count, int hopper) override;
    int FillHoper(int count, int hopper) override;
    int GetHoperCTG(int device) override;
    int GetHoperCP(int device) override;
    int GetHoperStock(int hopper) override { return Board().Hopper(hopper).Stock; }
    int GetHoperCoinsValueInCents(int device) override;
    bool IsHoperErrorAndCoinsPending(int device) override;
    bool IsHoperFull(int device) override;
    bool IsHoperLow(int device) override;
    bool IsPayoutUnsettled() override;
    TPayoutInDoubt PayoutInDoubt() override;
    int AnswerPayoutQuestion(int question, int count) override;

    bool BillRecyclerDispenseBills(unsigned short count) override;
    bool BillRecyclerDispenseEmergencyStop() override;
    bool BillRecyclerEmptyStoreToCashbox() override;
    bool IsBillRecyclerFull() override { return Recycler().Full; }
    bool IsBillRecyclerEmpty() override { return IsBillAcceptorCommunicationOK() && Recycler().Empty; }
    bool IsBillRecyclerPaying() override { return Recycler().Paying; }
    int GetBillRecyclerBillsAvailableToPayout() override { return Recycler().Available; }
    int GetBillRecyclerBillsPayoutRemain() override { return Recycler().PayoutRemain; }
    int GetBillRecyclerBillsPaidOut() override { return Recycler().PaidOut; }
    int GetBillRecyclerBillsUnableToPayout() override { return Recycler().UnableToPay; }
    int GetBillRecyclerBillsFromStoreToStacker() override { return Recycler().StoreToStacker; }
    int GetBillRecyclerBillsToStackRemain() override { return Recycler().ToStackRemain; }

    bool isTestMode() override { return TestMode; }
    bool setTestMode(bool on) override;
    bool EnableTestMode() override { return setTestMode(true); }
    bool DisableTestMode() override { return setTestMode(false); }

    std::string getBillAcceptorStatus() override;
    std::string getCoinStatus() override { return CoinStatus; }
    std::string getHoppersStatus() override { return HoppersStatus; }
    std::string getTicketPrinterStatus() override;

    bool IsTicketPrinterConnected() override { return settings.TicketType != 0; }
    bool IsTicketPrinterReady() override { return printer ? printer->IsPrinterReady() : !PrinterName(); }
    bool IsTicketHeadUp() override { return printer && printer->IsHeadUp(); }
    bool IsTicketChasisOpen() override { return printer && printer->IsChasisOpen(); }
    bool IsTicketPaperJam() override { return printer && printer->IsPaperJam(); }
    bool IsTicketPaperLoaded() override { return !printer || printer->IsTicketPaperLoaded(); }
    bool IsTicketLow() override { return printer && printer->IsTicketLow(); }
    bool IsTicketReadyToBeTaken() override { return printer && printer->IsTicketReadyToBeTaken(); }
    bool IsTicketPrintingCompleted() override { return !printer || printer->IsTicketPrintingCompleted(); }
    bool PrintTicket(const TTicketTexts& texts) override;
    int PrintLastTicket() override;
    std::string GetLastSuccessfulyPrintedTicketCode() override;

    int ExternalEEPROMIsConnected() override { return Board().CommunicationOK && Board().EEPROMPresent; }
    int ExternalEEPROMSetAutopollInterval(unsigned char interval) override;
    int ExternalEEPROMWrite(int address, const unsigned char* data, int length) override;
    int ExternalEEPROMFetchData(int address, int length) override;
    bool ExternalEEPROMIsNewDataReady() override { return std::exchange(EEPROMNewDataReady, false); }
    int ExternalEEPROMRead(unsigned char* buffer, int length) override;

private:
    struct TDeviceEvent {
        int Code;
        int Data1;
        int Data2;
    };

    // One hopper, or the recycler.
    struct TPayer {
        TPayout Payout;
        int OpenCommands = 0;                  // of which the board hasn't told yet
        std::optional<TPayoutStep> Unwritten;  // the last, unless only the database's answer was lost
        int Question = 0;                      // that the attendant is asked about it
        std::optional<int> PaidAtHandpay;  // by the board's count, when a silent one's rest was handed over

        bool IsOwed() const { return Payout.IsOpen() && Payout.Kind != TPayout::Test; }
        bool IsUnsettled() const { return OpenCommands > 0 || IsOwed(); }
        bool IsFalling() const { return Payout.IsOpen() && Payout.Kind == TPayout::Falling; }
        bool IsInDoubt() const { return OpenCommands == 0 && IsOwed() && (!IsFalling() || Question != 0); }
    };

    // money_acceptor_object.cpp
    void StartPrinter();
    void StartValidator();
    void StartBoard();
    const char* PrinterName() const;
    const char* ValidatorName() const;
    bool HasBoardType() const;
    coinsdrv::TCoinsBoardState Board() const { return coins ? coins->State() : coinsdrv::TCoinsBoardState{}; }
    coinsdrv::TRecyclerState Recycler();
    int WithoutBoard() const;
    bool MayAccept();
    void EnableIfAllBooked();
    void Accept(bool on);
    const char* AcceptanceStatus() const { return accepting ? "Ready" : "Inhibit"; }
    const char* CoinAcceptanceStatus() const;
    void EndTroubles();
    void OnClientUnlocked(const std::string&, intptr_t lock, intptr_t);
    void ShowTrouble();
    void OnKeyLightSet(const std::string&, intptr_t code, intptr_t);
    void OnRGBSemaphoreSet(const std::string&, intptr_t word, intptr_t);
    void StoreBillVersion(const std::string& version);
    void OnValidatorVersion(const TDeviceEvent&);
    void OnValidatorBroken(const TDeviceEvent&) { isValidatorBroken = true; }
    void OnBoardVersion(const TDeviceEvent&);
    void OnPrinterError(const TDeviceEvent&);
    void ReadPrinterTroubles(bool raisesActions);
    void OnCcTalkDevice(const TDeviceEvent& event);
    void OnBoardBack(const TDeviceEvent&);
    void OnEEPROMAnswer(const TDeviceEvent& event);
    void Raise(const char* action, intptr_t data = 0);
    void Log(unsigned type, const char* format, ...) const __attribute__((format(printf, 3, 4)));

    // money_acceptor_in.cpp
    void OnBillTrouble(const TDeviceEvent& event);
    void OnStackerClosed(const TDeviceEvent&);
    void OnTicket(const TDeviceEvent& event);
    void OnBillInEscrow(const TDeviceEvent& event);
    void OnBillStacked(const TDeviceEvent& event);
    void OnBillReturned(const TDeviceEvent&);
    void OnCoinAccepted(const TDeviceEvent& event);
    TEscrow* EscrowOf(const TDeviceEvent& event);
    void BeginEscrow(const TDeviceEvent& event);
    void EndPlayersWait();
    bool ReturnBill();
    void ForgetPendingBill(EBillAcceptor acceptor);
    void LeaveToAttendant(EBillAcceptor acceptor);
    void TakeStacked(EBillAcceptor acceptor);
    void VoidPendingBill(EBillAcceptor acceptor);
    void NoticeLostBills();
    void TellOfBillsInDoubt(TPayoutInDoubt& doubt);
    int AnswerBillQuestion(int question, int count);
    bool IsBillInDoubt() const { return billsInDoubt[0] || billsInDoubt[1]; }
    void StoreVoidRecords();
    void RefuseBill();
    void FollowValue(int mcid);
    void BillPayin(int mcid, bool alreadyStacked);
    void FitChannels(coinsdrv::TCoinsConfig& config) const;
    void FitBoardsChannels();
    bool FollowConversion();
    void WatchConversion();
    std::string ObjectionTo(int mcid);
    bool ReadUnbooked();
    bool ResumeUnbooked();
    void ResumeBill(EBillAcceptor acceptor, const TMoneyIn& bill, EMoneyRecord record, bool isInDoubt);
    std::optional<EMoneyRecord> TakeOverRecord(TMoneyIn money, const std::string& formerStation);
    void TakeIn(const TMoneyIn& money);
    void BookMoneyIn();
    bool Book(TMoneyIn& money);
    bool FindRecord(TMoneyIn& money, const std::string& station);
    int CountBill(int mcid);
    void AnnounceStacked(const TMoneyIn& money);
    bool DatabaseAnswers();

    // money_acceptor_out.cpp
    void OnHoperCashouRequest(const std::string&, intptr_t credits, intptr_t);
    void CashOutWhenNothingComesIn();
    void AwaitMoney(int32_t wayMs);
    void OnMoneyMoved(std::initializer_list<int> into);
    int HandOver(int result, const char* reason);
    int WholeUnitsInCents(long long credits);
    long long CreditsOf(int count, int valueCents);
    bool LacksConversion(int mcid);
    int WholeCreditsOnly(int device, int count);
    int OrderPayout(int device, int count, bool isTest);
    int SendOrder(int device, int count, bool isTest);
    void OnPayoutStarted(const TDeviceEvent& event);
    void OnPayoutNotStarted(const TDeviceEvent& event);
    void OnCoinPaid(const TDeviceEvent& event);
    void OnPayoutDone(const TDeviceEvent& event);
    void OnPayerEmpty(const TDeviceEvent& event);
    bool IsSilentBehindBoard(int device) const;
    bool MayChangeStock(int count, int hopper);
    void WatchRecycledBills();

    // money_acceptor_settle.cpp
    static std::string AmountText(int count, int valueCents);
    std::string Counted(int device, int count);
    std::string Describe(int device, int count);
    TPayerNews NewsOf(int device);
    void ReadNotes();
    bool WriteNote(int device, const TPayout& payout);
    bool FollowNote(int device);
    void SettlePayer(int device);
    void LogTest(int device, const TPayout& test);
    bool CarryOut(int device, const TPayoutStep& step);
    void OrderAnew(int device);
    void CancelPayout(int device);
    bool BookPayout(int device, const TPayoutStep& step);
    bool GiveBack(int device, const TPayoutStep& step);
    void AskAttendant(int device);
    void KeepHopperLock();
    TPayer& Payer(int device) { return payers.at(device - 1); }

    TGameDBSrv* pGameDBSrv = nullptr;
    TGameClient* pGameClient = nullptr;
    TGameSA* pGameSA = nullptr;
    TCounterSystem* pCounterSystem = nullptr;
    TLangMessages* pLangMessages = nullptr;

    TMoneySettings settings;
    TUnbookedMoneyFile unbookedFile;  // outlives the drivers
    std::unique_ptr<TTicketPrinter> printer;
    std::unique_ptr<TBillValidator> validator;
    std::unique_ptr<coinsdrv::TCoinBoard> coins;

    std::string BillAcceptorStatus = "NONE";
    std::string TicketPrinterStatus = "NONE";
    std::string CoinStatus = "NONE";
    std::string HoppersStatus = "NONE";
    EBillAcceptor troubledAcceptor = ACCEPTOR_ON_OWN_PORT;
    bool hasBillTrouble = false;  // that no attendant has seen to
    bool isValidatorBroken = false;
    bool isCoinAcceptorSilent = false;
    bool TestMode = false;
    bool EEPROMNewDataReady = false;
    int MaxPayinValue = -1;
    TMoneyWorth worth;
    uint32_t conversionRead = 0, conversionTookMs = 0;
    std::map<int, std::string> objections;  // that the log has, by MCID

    // What a board that was away has to be told again
    bool accepting = false;
    std::map<int, uint32_t> keyLights;
    std::optional<intptr_t> towerLight;

    TEscrow* escrow = nullptr;        // of the device that announced the last item
    TEscrow* ticketEscrow = nullptr;  // of the one that holds a ticket
    int EscrowPendingMCID = 0;        // waits for the player's key
    std::optional<uint32_t> LastEscrowConfirmTicks;
    brix2::TTimedTaskHandler* pEscrowTimeoutTask = nullptr;
    EBillAcceptor escrowAcceptor = ACCEPTOR_ON_OWN_PORT;               // of the item that was announced last
    std::array<std::optional<TMoneyIn>, BILL_ACCEPTORS> pendingBills;  // wait for "stacked"
    std::array<std::optional<TMoneyIn>, BILL_ACCEPTORS> billsInDoubt;  // wait for the attendant's word
    std::array<uint32_t, BILL_ACCEPTORS> orderedToStack{};             // ticks
    std::deque<TMoneyIn> unbooked;          // in the machine, and not yet on the credit
    std::deque<std::string> ticketNumbers;  // that queued actions point to

    std::array<TPayer, 3> payers;
    bool isToldWhyRecyclerPaysNone = false;  // since the start
    int lastQuestion = 0;
    int waitingCashout = 0;  // in cents
    uint32_t cashoutTicks = 0;
    uint32_t moneyArrivesBy = 0;  // ticks: the last coin or bill that may be on its way in
    uint32_t boardHeardAt = 0;
    brix2::TTimedTaskHandler* pCashoutTask = nullptr;
};
