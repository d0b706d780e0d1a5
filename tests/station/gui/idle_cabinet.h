#pragma once

#include "station/devices/human_input_devices.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/system_devices.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/round/game_sa.h"
#include "station/screen/board_graphics.h"

// Modules that do nothing and answer 0, for tests of whoever needs only one or two of their operations.

class IdleMoneyAcceptor : public TMoneyAcceptor {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    bool IsHopperCommunicationOK(int) override { return {}; }
    bool IsBillRecyclerCommunicationOK() override { return {}; }
    int GetHoperCTG(int) override { return {}; }
    int GetHoperCP(int) override { return {}; }
    int GetHoperCoinsValueInCents(int) override { return {}; }
    bool IsHoperErrorAndCoinsPending(int) override { return {}; }
    int GetHoperStock(int) override { return {}; }
    int SetHoperStock(int, int) override { return {}; }
    int FillHoper(int, int) override { return {}; }
    bool IsHoperFull(int) override { return {}; }
    bool IsHoperLow(int) override { return {}; }
    int ResumeHoper(int) override { return {}; }
    int ClearHoperCTG(int, int) override { return {}; }
    int PayViaHopperTestMode(int, int) override { return {}; }
    int DoHandpayForValueNotPaidByHopper(int) override { return {}; }
    bool BillRecyclerEmptyStoreToCashbox() override { return {}; }
    int GetBillRecyclerBillsAvailableToPayout() override { return {}; }
    int GetBillRecyclerBillsPaidOut() override { return {}; }
    bool isTestMode() override { return {}; }
    bool setTestMode(bool) override { return {}; }
    bool DisableTestMode() override { return {}; }
    std::string getBillAcceptorStatus() override { return {}; }
    std::string getCoinStatus() override { return {}; }
    std::string getHoppersStatus() override { return {}; }
    std::string getTicketPrinterStatus() override { return {}; }
    bool IsBillAcceptorConnected() override { return {}; }
    bool IsCoinConnected() override { return {}; }
    bool IsTicketPrinterConnected() override { return {}; }
    bool IsTicketPrinterReady() override { return {}; }
    bool IsTicketHeadUp() override { return {}; }
    bool IsTicketChasisOpen() override { return {}; }
    bool IsTicketPaperJam() override { return {}; }
    bool IsTicketPaperLoaded() override { return {}; }
    bool IsTicketLow() override { return {}; }
    int PrintLastTicket() override { return {}; }
    bool PrintTicket(const TTicketTexts&) override { return {}; }
    int ExternalEEPROMIsConnected() override { return {}; }
    int ExternalEEPROMWrite(int, const unsigned char*, int) override { return {}; }
    int ExternalEEPROMFetchData(int, int) override { return {}; }
    int ExternalEEPROMRead(unsigned char*, int) override { return {}; }
    bool IsCoinCommunicationOK() override { return {}; }
    bool IsCoinAcceptorCommunicationOK() override { return {}; }
    bool IsBillAcceptorCommunicationOK() override { return {}; }
    bool IsMoneyAcceptanceDisabled() override { return {}; }
    int GetCoinValueCents(int) override { return {}; }
    int GetBillValue(int) override { return {}; }
    coinsdrv::TCoinBoard* GetCoinsHnd() override { return {}; }
    bool StackItem() override { return {}; }
    bool ReturnItem() override { return {}; }
    bool IsEscrowComfirmationPending() override { return {}; }
    void PlayerComfirmEscrow() override {}
    void SetCoinBillMaxPayinValue(int) override {}
    int HoperCashout(int, bool, bool) override { return {}; }
    int PayViaHopper(int, int) override { return {}; }
    bool IsPayoutUnsettled() override { return {}; }
    TPayoutInDoubt PayoutInDoubt() override { return {}; }
    int AnswerPayoutQuestion(int, int) override { return {}; }
    bool BillRecyclerDispenseBills(unsigned short) override { return {}; }
    bool BillRecyclerDispenseEmergencyStop() override { return {}; }
    bool IsBillRecyclerFull() override { return {}; }
    bool IsBillRecyclerEmpty() override { return {}; }
    bool IsBillRecyclerPaying() override { return {}; }
    int GetBillRecyclerBillsPayoutRemain() override { return {}; }
    int GetBillRecyclerBillsUnableToPayout() override { return {}; }
    int GetBillRecyclerBillsFromStoreToStacker() override { return {}; }
    int GetBillRecyclerBillsToStackRemain() override { return {}; }
    bool EnableTestMode() override { return {}; }
    bool IsTicketReadyToBeTaken() override { return {}; }
    bool IsTicketPrintingCompleted() override { return {}; }
    std::string GetLastSuccessfulyPrintedTicketCode() override { return {}; }
    int ExternalEEPROMSetAutopollInterval(unsigned char) override { return {}; }
    bool ExternalEEPROMIsNewDataReady() override { return {}; }
};

class IdleInputDevices : public THumanInputDevices {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }

    int GetKeyboardType() override { return 0; }
    int GetTouchType() override { return 0; }
    int StartTouchCalibration() override { return -1; }
    int CancelCalibration() override { return 0; }
    int GetKeyCode(int*, unsigned char*) override { return -1; }
    int Beep(int) override { return -1; }
    int OpenSmallDoor() override { return -1; }
    int OpenBigDoor() override { return -1; }
};

class IdleSystemDevices : public TSystemDevices {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int GetDoorStatus(bool) override { return {}; }
    int IncrementMechanicalCounter(short, unsigned long) override { return {}; }
    bool isMechanicalCountersStatusReady() override { return {}; }
    int ClearMechanicalCounterError() override { return {}; }
};

class IdleAdminKeySystem : public TAdminKeySystem {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int LoadKeys() override { return {}; }
    int ProgramCurrentKey(int, std::string, int, std::string) override { return {}; }
    int ProgramKey(int, std::string, std::string, int, std::string) override { return {}; }
    int KeyIn(std::string) override { return {}; }
    int KeyIn(const unsigned char*, int) override { return {}; }
    int KeyOut() override { return {}; }
    void ForgetUnknownKeys() override {}
    bool IsInternalKey() const override { return {}; }
    int GetKeyNumberByCode(std::string) override { return {}; }
    int GetCurrentKeyNumber() override { return {}; }
    int GetCurrentKeyCounterID() override { return {}; }
    std::string GetCurrentKeyCode() override { return {}; }
    std::string GetCurrentKeyRights() override { return {}; }
    std::string GetCurrentKeyDescription() override { return {}; }
    std::string GetRightsByKeyNumber(int) override { return {}; }
    int GetProgrammedKeysCount() override { return {}; }
    std::string GetLastKeyDescription() override { return {}; }
    void _SetRightsByKeyNumber(int, std::string) override {}
    std::string GetCodeByKeyNumber(int) override { return {}; }
    std::string GetDescriptionByKeyNumber(int) override { return {}; }
    int GetCounterIDByKeyNumber(int) override { return {}; }
    bool KeyHasPermissionFor(int, int) override { return {}; }
    bool KeyHasPermissionFor(std::string, int) override { return {}; }
    bool IsKeyAuthenticatedAtTheMoment() override { return {}; }
    int GetPayoutCredit() override { return {}; }
    int GetPayoutCreditC() override { return {}; }
    int GetPayoutCreditP() override { return {}; }
    int ClearPayoutCredit() override { return {}; }
    int IncPayoutCredit(int) override { return {}; }
    int PreparePayoutCredit() override { return {}; }
    int PayoutCancel() override { return {}; }
    int PayoutCommit() override { return {}; }
    int StartHandPay(const std::string&, intptr_t, intptr_t) override { return {}; }
    int HandpayCancel() override { return {}; }
    int HandpayCommit() override { return {}; }
    int GetUnconfirmedHandpay() override { return {}; }
    void ForgetUnconfirmedHandpay() override {}
    bool MayBePaidAlready() override { return {}; }
    bool isHandpayInsteadOfPayout() override { return {}; }
    double GetPayinMoneyValue() override { return {}; }
    int ClearPayinMoneyValue() override { return {}; }
    int IncPayinMoneyValue(double) override { return {}; }
    int PayinCommit() override { return {}; }
};

class IdleGameSA : public TGameSA {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    bool AreBetsOpen(short) override { return {}; }
    bool IsGameError(short) override { return {}; }
    int RouteGameError(short) override { return {}; }
    int RoutePowerCommand(short) override { return {}; }
    std::string GetGamePhaseDescription(short) override { return {}; }
    void SetGUIAfterGameDone() override {}
    void setOnlineCommunicationError() override {}
    void setOnlineCommunicationOk() override {}
};

class IdleBoardGraphics : public TBoardGraphics {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int setBet(int, int, int) override { return {}; }
    int clrBet(int, int) override { return {}; }
    int clearChips() override { return {}; }
    int setCurrent(int, int) override { return {}; }
    void setButtonState(EBoardButtons, int) override {}
    void clearButtonsMarkedAll() override {}
    void setChipsTransparent(unsigned int) override {}
    void setChipsOpaque() override {}
    THotSpotIF* getHotSpotGuiXY(int, int) override { return {}; }
    THotSpotIF* getHotSpotXY(int, int) override { return {}; }
    int drawWon(int, int, int) override { return {}; }
    int drawLost(int, int, int) override { return {}; }
    void setShowValuesInCurrency(bool) override {}
};
