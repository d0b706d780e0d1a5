#pragma once

#include <string>

#include "framework/app_module.h"
#include "station/data/money_channels.h"
#include "station/devices/printers/ticket_texts.h"

namespace coinsdrv {
class TCoinBoard;
}

// A payout of which no device can tell any more how much the player has.
struct TPayoutQuestion {
    std::string Text;  // a line for each: the whole payout, what is known to have come out, what is open
    int Number = 0;    // its answer names it, so that no press answers the next one
    int Least = 0;     // coins or bills that the player may have of the whole payout
    int Most = 0;
    int ValueCents = 0;  // of one coin or bill

    bool IsOpen() const { return Number != 0; }
    bool IsOfBillPutIn() const { return Number < 0; }  // it is the bill's money record, negated
};

// Coins and bills that were ordered, and nobody knows yet whether the player has them.
struct TPayoutInDoubt {
    int Cents = 0;              // 0: none
    bool BoardAnswers = false;  // it will tell in a moment
    TPayoutQuestion Question;   // it can't tell any more, so the attendant has to
    bool IsOrdered = false;     // not booked yet, also while the board's first answer is awaited
    bool IsBillPutIn = false;   // all of it is one that may have been stacked, or have come out again
};

// "MoneyAcceptor1": coins, bills, tickets and what pays out. Devices 1 and 2 are the hoppers, 3 the bill
// recycler. For the main thread; no operation waits for a device.
class TMoneyAcceptor : public brix2::TAppModule {
public:
    // What is configured, and what answers
    virtual bool IsBillAcceptorConnected() = 0;  // always
    virtual bool IsCoinConnected() = 0;
    virtual bool IsCoinCommunicationOK() = 0;  // the coin board; the next four are behind it
    virtual bool IsCoinAcceptorCommunicationOK() = 0;
    virtual bool IsHopperCommunicationOK(int hopper) = 0;
    virtual bool IsBillAcceptorCommunicationOK() = 0;
    virtual bool IsBillRecyclerCommunicationOK() = 0;
    virtual bool IsMoneyAcceptanceDisabled() = 0;
    virtual int GetCoinValueCents(int index) = 0;  // of channel index + 1
    virtual int GetBillValue(int index) = 0;       // in whole currency units
    virtual coinsdrv::TCoinBoard* GetCoinsHnd() = 0;

    // The bill or ticket in escrow. True when a device was told.
    virtual bool StackItem() = 0;
    virtual bool ReturnItem() = 0;
    virtual bool IsEscrowComfirmationPending() = 0;
    virtual void PlayerComfirmEscrow() = 0;
    virtual void SetCoinBillMaxPayinValue(int cents) = 0;  // -1: no limit

    // Pay-out devices; counts are coins or bills. A command gives 0 when it is on its way.
    virtual int HoperCashout(int cents, bool ignoreStock, bool keepRest) = 0;  // the rest; below 0: hand pay
    virtual int PayViaHopper(int count, int device) = 0;
    virtual int PayViaHopperTestMode(int count, int hopper) = 0;
    virtual int DoHandpayForValueNotPaidByHopper(int device) = 0;
    virtual int ClearHoperCTG(int device, int count) = 0;  // count 0: all
    virtual int ResumeHoper(int hopper) = 0;
    virtual int SetHoperStock(int count, int hopper) = 0;
    virtual int FillHoper(int count, int hopper) = 0;
    virtual int GetHoperCTG(int device) = 0;  // still to pay
    virtual int GetHoperCP(int device) = 0;   // paid
    virtual int GetHoperStock(int hopper) = 0;
    virtual int GetHoperCoinsValueInCents(int device) = 0;
    virtual bool IsHoperErrorAndCoinsPending(int device) = 0;
    virtual bool IsHoperFull(int device) = 0;
    virtual bool IsHoperLow(int device) = 0;

    // While credits and devices are not settled nobody may unlock the station.
    virtual bool IsPayoutUnsettled() = 0;
    virtual TPayoutInDoubt PayoutInDoubt() = 0;
    virtual int AnswerPayoutQuestion(int question, int count) = 0;  // the player has that many. 0: booked

    // The recycler. Its three commands give true when the board refused them.
    virtual bool BillRecyclerDispenseBills(unsigned short count) = 0;
    virtual bool BillRecyclerDispenseEmergencyStop() = 0;
    virtual bool BillRecyclerEmptyStoreToCashbox() = 0;
    virtual bool IsBillRecyclerFull() = 0;
    virtual bool IsBillRecyclerEmpty() = 0;
    virtual bool IsBillRecyclerPaying() = 0;
    virtual int GetBillRecyclerBillsAvailableToPayout() = 0;
    virtual int GetBillRecyclerBillsPayoutRemain() = 0;
    virtual int GetBillRecyclerBillsPaidOut() = 0;
    virtual int GetBillRecyclerBillsUnableToPayout() = 0;
    virtual int GetBillRecyclerBillsFromStoreToStacker() = 0;
    virtual int GetBillRecyclerBillsToStackRemain() = 0;

    // Refill and test mode: what comes in gives no credit. Each gives the mode as it is afterwards.
    virtual bool isTestMode() = 0;
    virtual bool setTestMode(bool on) = 0;
    virtual bool EnableTestMode() = 0;
    virtual bool DisableTestMode() = 0;

    // Status texts
    virtual std::string getBillAcceptorStatus() = 0;
    virtual std::string getCoinStatus() = 0;
    virtual std::string getHoppersStatus() = 0;
    virtual std::string getTicketPrinterStatus() = 0;

    // Ticket printer. Without one it reads as ready and completed.
    virtual bool IsTicketPrinterConnected() = 0;
    virtual bool IsTicketPrinterReady() = 0;
    virtual bool IsTicketHeadUp() = 0;
    virtual bool IsTicketChasisOpen() = 0;
    virtual bool IsTicketPaperJam() = 0;
    virtual bool IsTicketPaperLoaded() = 0;
    virtual bool IsTicketLow() = 0;
    virtual bool IsTicketReadyToBeTaken() = 0;
    virtual bool IsTicketPrintingCompleted() = 0;  // true once for a ticket
    virtual bool PrintTicket(const TTicketTexts& texts) = 0;
    virtual int PrintLastTicket() = 0;
    virtual std::string GetLastSuccessfulyPrintedTicketCode() = 0;

    // External accounting memory on the coin board
    virtual int ExternalEEPROMIsConnected() = 0;
    virtual int ExternalEEPROMSetAutopollInterval(unsigned char interval) = 0;
    virtual int ExternalEEPROMWrite(int address, const unsigned char* data, int length) = 0;
    virtual int ExternalEEPROMFetchData(int address, int length) = 0;
    virtual bool ExternalEEPROMIsNewDataReady() = 0;  // true once for an answer
    virtual int ExternalEEPROMRead(unsigned char* buffer, int length) = 0;
};
