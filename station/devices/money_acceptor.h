#pragma once

#include <string>

#include "framework/app_module.h"

// What stands on a printed ticket.
struct TTicketTexts {
    std::string ValidationNumber;  // as printed
    std::string Title;
    std::string Address1;
    std::string Address2;
    std::string Kind;
    std::string Amount;
    std::string AmountInWords;
    std::string Date;
    std::string Time;
    std::string TicketNumber;
    std::string Expiration;
    std::string Machine;
    std::string BarCode;
    std::string ExpirationLabel;
    std::string ValidationLabel;
};

// "MoneyAcceptor1": coins, bills, tickets and what pays out. Devices 1 and 2 are the hoppers, 3 the bill
// recycler.
class TMoneyAcceptor : public brix2::TAppModule {
public:
    // Pay-out devices; counts are coins or bills
    virtual bool IsHopperCommunicationOK(int hopper) = 0;
    virtual bool IsBillRecyclerCommunicationOK() = 0;
    virtual int GetHoperCTG(int device) = 0;  // still to pay
    virtual int GetHoperCP(int device) = 0;   // paid
    virtual int GetHoperCoinsValueInCents(int device) = 0;
    virtual bool IsHoperErrorAndCoinsPending(int device) = 0;
    virtual int GetHoperStock(int hopper) = 0;
    virtual int SetHoperStock(int count, int hopper) = 0;
    virtual int FillHoper(int count, int hopper) = 0;
    virtual bool IsHoperFull(int device) = 0;
    virtual bool IsHoperLow(int device) = 0;
    virtual int ResumeHoper(int hopper) = 0;
    virtual int ClearHoperCTG(int device, int count) = 0;
    virtual int PayViaHopperTestMode(int count, int hopper) = 0;
    virtual int DoHandpayForValueNotPaidByHopper(int device) = 0;
    virtual bool BillRecyclerEmptyStoreToCashbox() = 0;  // true when the board refused it
    virtual int GetBillRecyclerBillsAvailableToPayout() = 0;
    virtual int GetBillRecyclerBillsPaidOut() = 0;

    // Refill and test mode: what comes in gives no credit
    virtual bool isTestMode() = 0;
    virtual bool setTestMode(bool on) = 0;
    virtual bool DisableTestMode() = 0;

    // Status texts
    virtual std::string getBillAcceptorStatus() = 0;
    virtual std::string getCoinStatus() = 0;
    virtual std::string getHoppersStatus() = 0;
    virtual std::string getTicketPrinterStatus() = 0;
    virtual bool IsBillAcceptorConnected() = 0;
    virtual bool IsCoinConnected() = 0;

    // Ticket printer
    virtual bool IsTicketPrinterConnected() = 0;
    virtual bool IsTicketPrinterReady() = 0;
    virtual bool IsTicketHeadUp() = 0;
    virtual bool IsTicketChasisOpen() = 0;
    virtual bool IsTicketPaperJam() = 0;
    virtual bool IsTicketPaperLoaded() = 0;
    virtual bool IsTicketLow() = 0;
    virtual int PrintLastTicket() = 0;
    virtual bool PrintTicket(const TTicketTexts& texts) = 0;

    // External accounting memory on the coin board
    virtual int ExternalEEPROMIsConnected() = 0;
    virtual int ExternalEEPROMWrite(int address, const unsigned char* data, int length) = 0;
    virtual int ExternalEEPROMFetchData(int address, int length) = 0;
    virtual int ExternalEEPROMRead(unsigned char* buffer, int length) = 0;
};
