// The ticket printer and the bill validator, which belong to the money module.

#include <algorithm>
#include <utility>

#include "station/devices/money_acceptor.h"
#include "station/game/client/game_client.h"
#include "station/sas/module/kv7_sas.h"
#include "station/sas/polls/sas_channel.h"

bool Tkv7SAS::OnHasPrinter() {
    return pMoneyAcceptor->IsTicketPrinterConnected();
}

// Without a printer the money module says "ready".
void Tkv7SAS::WatchPrinter() {
    TicketPrintedAndReadyToPull = pMoneyAcceptor->IsTicketReadyToBeTaken();
    TicketCanPrint = OnHasPrinter() && pMoneyAcceptor->IsTicketPrinterReady() && !TicketPrintedAndReadyToPull;
    const std::string last = pMoneyAcceptor->GetLastSuccessfulyPrintedTicketCode();
    const auto lock = LockState();
    LastPrintedTicketNumber = last;
    if (Channel) Channel->Ticketing.EndPrintedRecord();
    WatchOwedTicket();
}

// No counter follows the coins that are in them.
void Tkv7SAS::WatchHoppers() {
    const int coins = pMoneyAcceptor->GetHoperStock(1) + pMoneyAcceptor->GetHoperStock(2);
    MeterCacheSet(METER_HOPPER_LEVEL, static_cast<uint64_t>(std::max(0, coins)));
}

void Tkv7SAS::WatchOwedTicket() {
    constexpr uint32_t PRINTING_MS = 6000;
    const uint64_t owed = Channel ? Channel->Ticketing.OwedCents() : 0;
    const bool isComing =
        owed != std::exchange(owedTicketCents, owed) || owed == 0 || TicketPrintedAndReadyToPull;
    if (isComing) ticketTimer.Start(PRINTING_MS);
}

// Nobody could pay by hand what is less than a credit, so it waits for its ticket alone.
int64_t Tkv7SAS::OwedTicketCents() {
    if (!Channel || !ticketTimer.IsTimeout()) return 0;
    return static_cast<int64_t>(Channel->Ticketing.OwedCents(Machine.BaseAccountUnit));
}

// A rest of less than a credit whose number never comes can only be cleared by an operator.
bool Tkv7SAS::IsTicketToCome() {
    const bool isStandingStill =
        ticketTimer.IsTimeout() && OwedTicketCents() == 0 && Parameters.Get("TICKET_REC_TO_PRINT").empty();
    return owedTicketCents != 0 && !isStandingStill;
}

// It needs a host and a printer. Without one of them a cash-out is paid by hand, and so is this.
void Tkv7SAS::WatchHostOfOwedTicket() {
    constexpr uint32_t HOST_MS = 30000;
    const bool isPrinterLost = pMoneyAcceptor->getTicketPrinterStatus().find("COM E") != std::string::npos;
    const bool canCome = !IsLinkDown() && OnHasPrinter() && !isPrinterLost;
    if (OwedTicketCents() == 0 || canCome) return hostTimer.Stop();
    if (!hostTimer.IsSet()) hostTimer.Start(HOST_MS);
    if (pGameClient->GetClientLock() == LOCK_NONE && hostTimer.IsDue(HOST_MS)) PayOwedTicketsByHand();
}

bool Tkv7SAS::IsHandpayToCome() {
    if (!Channel || !IsTicketToCome()) return false;
    const bool isKnown = !Parameters.IsInDoubt() && Machine.BaseAccountUnit != 0;
    return !isKnown || Channel->Ticketing.TakeBackUnprinted().Booking;
}

bool Tkv7SAS::OnPrintTicket(const TTicketTexts& ticket, std::string* result) {
    const bool isAccepted = pMoneyAcceptor->PrintTicket(ticket);
    *result = isAccepted ? "OK" : "ERROR BARCODE NOT PRINTED!";
    return isAccepted;
}

void Tkv7SAS::OnTicketAccepted(const std::string&, intptr_t barCode, intptr_t) {
    if (Channel && barCode != 0 && pGameClient->IsPayinPossible())
        Channel->Ticketing.Redemption.TicketIn(reinterpret_cast<const char*>(barCode));
    else
        pMoneyAcceptor->ReturnItem();
}

void Tkv7SAS::OnTicketGone() {
    if (Channel) Channel->Ticketing.Redemption.OnTicketGone();
}

// When the ticket has gone by itself, a bill may lie in its place.
void Tkv7SAS::OnTicket_BA_ReturnRequest() {
    if (TicketWaitingInBA && !pMoneyAcceptor->ReturnItem()) OnTicketGone();
}

void Tkv7SAS::OnTicket_BA_StackRequest() {
    if (TicketWaitingInBA && !pMoneyAcceptor->StackItem()) OnTicketGone();
}

void Tkv7SAS::OnBillAcceptorEnable() {
    pMoneyAcceptor->Enable();
}

void Tkv7SAS::OnBillAcceptorDisable() {
    pMoneyAcceptor->Disable();
}
