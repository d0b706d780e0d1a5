#pragma once

#include "station/devices/money_acceptor.h"

// A station without coin board, bill validator and printer: it takes no money and pays none, so attendants do
// both.
class TMoneyAcceptorObject : public TMoneyAcceptor {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int Poll() override { return 0; }

    bool IsHopperCommunicationOK(int) override { return false; }
    bool IsBillRecyclerCommunicationOK() override { return false; }
    int GetHoperCTG(int) override { return 0; }
    int GetHoperCP(int) override { return 0; }
    int GetHoperCoinsValueInCents(int) override { return 0; }
    bool IsHoperErrorAndCoinsPending(int) override { return false; }
    int GetHoperStock(int) override { return 0; }
    int SetHoperStock(int, int) override { return -1; }
    int FillHoper(int, int) override { return -1; }
    bool IsHoperFull(int) override { return false; }
    bool IsHoperLow(int) override { return false; }
    int ResumeHoper(int) override { return -1; }
    int ClearHoperCTG(int, int) override { return 0; }
    int PayViaHopperTestMode(int, int) override { return -1; }
    int DoHandpayForValueNotPaidByHopper(int) override { return 0; }
    bool BillRecyclerEmptyStoreToCashbox() override { return true; }
    int GetBillRecyclerBillsAvailableToPayout() override { return 0; }
    int GetBillRecyclerBillsPaidOut() override { return 0; }

    bool isTestMode() override { return testMode; }
    bool setTestMode(bool on) override { return testMode = on; }
    bool DisableTestMode() override { return testMode = false; }

    std::string getBillAcceptorStatus() override { return NONE; }
    std::string getCoinStatus() override { return NONE; }
    std::string getHoppersStatus() override { return NONE; }
    std::string getTicketPrinterStatus() override { return NONE; }
    bool IsBillAcceptorConnected() override { return false; }
    bool IsCoinConnected() override { return false; }

    bool IsTicketPrinterConnected() override { return false; }
    bool IsTicketPrinterReady() override { return false; }
    bool IsTicketHeadUp() override { return false; }
    bool IsTicketChasisOpen() override { return false; }
    bool IsTicketPaperJam() override { return false; }
    bool IsTicketPaperLoaded() override { return false; }
    bool IsTicketLow() override { return false; }
    int PrintLastTicket() override { return -1; }
    bool PrintTicket(const TTicketTexts&) override { return false; }

    int ExternalEEPROMIsConnected() override { return 0; }
    int ExternalEEPROMWrite(int, const unsigned char*, int) override { return 0; }
    int ExternalEEPROMFetchData(int, int) override { return 0; }
    int ExternalEEPROMRead(unsigned char*, int) override { return 0; }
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

private:
    static constexpr char NONE[] = "No device";

    bool testMode = false;
};
