#include "station/sas/tickets/ticket_printing.h"

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/sas_money_texts.h"

using namespace brix2;

namespace {

constexpr uint32_t ASK_AGAIN_MS = 15000;
constexpr uint32_t RETRY_MS = 5000;
constexpr uint32_t PRINTED_MS = 30000;
constexpr uint32_t PRESENTED_MS = 5000;
constexpr uint32_t TAKEN_MS = 60000;
constexpr int WAITING_SHOWN_MS = 1500;
constexpr uint64_t TICKET_NUMBERS = 10000;

bool IsRunning(TSASTimer& timer) {
    return timer.IsSet() && !timer.IsTimeout();
}

}  // namespace

void TTicketPrinting::Step() {
    const bool hasRecord = !parameters.Get(TICKET_REC_TO_PRINT).empty();
    const bool hasEntry = !parameters.Get(TICKETS_TO_PRINT).empty();
    // The queue may have been cleared by hand, and a number is good only for the amount that it was given
    // for.
    if (!hasEntry) validation.DropKeptNumbers();
    if (!hasRecord && !hasEntry) return;
    if (!module.TicketCanPrint) {
        if (parameters.IsOn("TICKET_VALIDATION"))
            module.ShowMessage(module.TicketPrintedAndReadyToPull ? "Waiting printer: PLEASE TAKE TICKET"
                                                                  : "Waiting printer: PLEASE CHECK PRINTER!",
                               WAITING_SHOWN_MS);
        return;
    }
    if ((module.IsLinkDown() && !HasBegun()) || IsRunning(retryTimer)) return;
    hasRecord ? PrintTicketToPrinter() : PrintTicket();
}

// What the printer has got may be out, so it is never paid by hand: only the printer can end it, and needs no
// host for that.
bool TTicketPrinting::HasBegun() const {
    const std::string tried = parameters.Get("TICKET_PRINT_TRY");  // may ask the database
    const auto lock = module.LockState();
    const auto record = buffer.RecordToPrint();
    return record && record->NumberOnPaper() == tried;
}

// --- The record

void TTicketPrinting::PrintTicket() {
    const std::optional<TQueuedTicket> ticket = FirstTicket(parameters.Get(TICKETS_TO_PRINT));
    if (!ticket) {
        module.Gate.Call([this] { DropUnreadableEntry(); });
        return;
    }
    if (!HasValidationNumber(*ticket)) return;
    bool isPlanned = false;
    const auto moved = module.Move([&](TSASMovement& movement) { return isPlanned = MakeRecord(movement); });
    if (moved != TSASModule::Moved::No || !isPlanned) return;
    SAS_Log(LT_ERROR, "ERROR: Adding validation record. Ticket will not be printed");
    retryTimer.Start(RETRY_MS);
}

void TTicketPrinting::DropUnreadableEntry() {
    const std::string queue = parameters.Get(TICKETS_TO_PRINT);
    if (queue.empty() || FirstTicket(queue)) return;
    SAS_Log(LT_ERROR, "Ticket (%s) can not be read and was removed from tickets_to_print list.",
            Split(queue, '#').front().c_str());
    parameters.Set(TICKETS_TO_PRINT, WithoutFirstTicket(queue));
}

bool TTicketPrinting::HasValidationNumber(const TQueuedTicket& ticket) {
    {
        const auto lock = module.LockState();
        TParameterValues unused;
        if (buffer.IsValidationBufferFull()) return false;
        if (validation.GetValidationNumber(ticket.Type, unused)) return true;
    }
    if (!validation.IsSystemValidation() || IsRunning(askTimer)) return false;
    askTimer.Start(ASK_AGAIN_MS);
    const bool isPromotional = ticket.Type == VALIDATION_RESTRICTED;
    const auto number = validation.GetSystemValidationNumber({isPromotional, ticket.Cents}, worker);
    if (!number) return false;
    askTimer.Stop();
    parameters.Set(TTicketValidation::Kept(*number, isPromotional));
    return true;
}

bool TTicketPrinting::MakeRecord(TSASMovement& movement) {
    const auto lock = module.LockState();
    const std::string queue = parameters.Get(TICKETS_TO_PRINT);
    const std::optional<TQueuedTicket> ticket = FirstTicket(queue);
    const auto number =
        ticket ? validation.GetValidationNumber(ticket->Type, movement.Parameters) : std::nullopt;
    if (!number) return false;

    const TSASTime now = TSASTime::Now();
    structValidationRecord record;
    record.ValidationType = ticket->Type;
    record.Date = now.Date;
    record.Time = now.Time;
    record.SystemId = number->SystemId;
    record.ValidationNumber = number->Digits;
    record.Amount = ticket->Cents;
    record.TicketNumber = static_cast<uint16_t>((parameters.Number("TICKET_NUMBER") + 1) % TICKET_NUMBERS);
    record.Expiration = LastDigits(validation.GetStrExpiration(ticket->Type), 8);
    if (ticket->Type == VALIDATION_RESTRICTED) {
        record.PoolId = static_cast<uint16_t>(parameters.Number("PREV_POOL_ID"));
        movement.Parameters.merge(RestrictedTerms("", 0));
    }
    const int position = buffer.Place(record);
    movement.Parameters.insert({{"TICKET_NUMBER", std::to_string(record.TicketNumber)},
                                {TValidationBuffer::ParameterName(position), record.ToStr()},
                                {TICKETS_TO_PRINT, WithoutFirstTicket(queue)},
                                {TICKET_REC_TO_PRINT, std::to_string(position)}});
    movement.Then = [this, record] {
        buffer.AddValidationRecord(record);
        validation.OnNumberUsed();
        SAS_Log(LT_INFO, "Print start: %s %s (%s).", TicketTypeText(record.ValidationType),
                module.MoneyText(record.Amount).c_str(), MaskedTicketNumber(record.ValidationNumber).c_str());
        module.ReleaseAFTLock();
    };
    return true;
}

// --- The paper

TTicketTexts TTicketPrinting::TextsOf(const structValidationRecord& record) const {
    TTicketTexts texts;
    texts.Title = parameters.Get("TICKET_LOCATION");
    texts.Address1 = parameters.Get("TICKET_ADDRESS_1");
    texts.Address2 = parameters.Get("TICKET_ADDRESS_2");
    texts.Kind = record.ValidationType == VALIDATION_RESTRICTED ? parameters.Get("RESTRICTED_TICKET_TXT")
                                                                : TicketTypeText(record.ValidationType);
    texts.BarCode = record.SystemId + record.ValidationNumber;
    texts.ValidationLabel = "VALIDATION";
    texts.ValidationNumber = record.NumberOnPaper();
    texts.Date = TicketFormatDate(record.Date);
    texts.Time = record.Time.substr(0, 2) + ":" + record.Time.substr(2, 2) + ":" + record.Time.substr(4);
    texts.TicketNumber = Formatted("TICKET #%04d", record.TicketNumber);
    const std::string currency = CurrencyLetters(module.Machine.Currency);
    texts.AmountInWords = AmountToWords(record.Amount, currency);
    texts.Amount = Formatted("%3.3s %s", currency.c_str(), FormatToCurrency(record.Amount).c_str());
    texts.ExpirationLabel = "Ticket Void after";
    texts.Expiration =
        record.Expiration.compare(0, 2, "00") == 0
            ? std::to_string(ToNumber(record.Expiration).value_or(0)) + " days"
            : Formatted("%s (ID=%d)", TicketFormatDate(record.Expiration).c_str(), record.PoolId);
    const uint64_t asset = parameters.Number("AFT_ASSET_NUMBER");
    texts.Machine = asset != 0 ? "ASSET# " + std::to_string(asset)
                               : "Machine# " + std::to_string(parameters.Number("HOST_ID")) + "-" +
                                     std::to_string(module.Config.address);
    return texts;
}

void TTicketPrinting::PrintTicketToPrinter() {
    auto lock = module.LockState();
    const std::string stored = parameters.Get(TICKET_REC_TO_PRINT);
    const uint64_t position = ToNumber(stored).value_or(TValidationBuffer::SIZE);
    if (position >= TValidationBuffer::SIZE || buffer.Record(position).Amount == 0) {
        if (!stored.empty()) SAS_Log(LT_ERROR, "There is no validation record %s to print.", stored.c_str());
        parameters.Set(TICKET_REC_TO_PRINT, "");
        return;
    }
    const structValidationRecord record = buffer.Record(position);
    const TTicketTexts texts = TextsOf(record);
    parameters.Set({{"PRINTED_VALIDATION_NUM", record.ValidationNumber},
                    {"PRINTED_TICKET_AMOUNT", LastDigits(std::to_string(record.Amount), 10)}});
    lock.unlock();

    const std::string ticket =
        module.MoneyText(record.Amount) + " (" + MaskedTicketNumber(record.ValidationNumber) + ")";
    std::string error;
    isPrinting = true;
    const bool isPrinted = Print(texts, record.Amount, stored, error);
    isPrinting = false;
    if (isPrinted) {
        SAS_Log(LT_INFO, "Print finish:  %s.", ticket.c_str());
        module.ReleaseAFTLock();
        module.SASExceptionAdd(EXC_TICKET_PRINTED);
        worker.WaitFor(TAKEN_MS, [this] { return !module.TicketPrintedAndReadyToPull; });
        return;
    }
    SAS_Log(LT_INFO, "Print error: ERROR: Ticket was possibly not printed. %s for ticket %s %s.",
            error.c_str(), TicketTypeText(record.ValidationType), ticket.c_str());
    retryTimer.Start(RETRY_MS);
    module.ReleaseAFTLock();
}

bool TTicketPrinting::Print(const TTicketTexts& texts, uint64_t cents, const std::string& position,
                            std::string& error) {
    module.ShowMessage(GetPrintingTicketText() + " " + module.MoneyText(cents), 0);
    module.PlaySound("ticket_payout");
    bool isAccepted = false;
    module.Gate.Call([&] {
        // It is out by now, or it has become a hand pay, or may have.
        if (parameters.Get(TICKET_REC_TO_PRINT) != position || parameters.IsInDoubt()) return;
        isAccepted = module.OnPrintTicket(texts, &error);
    });
    const auto isOut = [&] {
        const auto lock = module.LockState();
        return module.LastPrintedTicketNumber == texts.ValidationNumber;
    };
    const bool isPrinted = isAccepted ? worker.WaitFor(PRINTED_MS, isOut) : isOut();
    if (isPrinted) worker.WaitFor(PRESENTED_MS, [this] { return module.TicketPrintedAndReadyToPull.load(); });
    module.HideMessage();
    return isPrinted;
}

// "2/3" among several. The one that is printed has left the queue.
std::string TTicketPrinting::GetPrintingTicketText() {
    const std::string queue = parameters.Get(TICKETS_TO_PRINT);
    const size_t waiting = queue.empty() ? 0 : Split(queue, '#').size();
    ticketsAll = std::max(ticketsAll, waiting);
    const std::string progress =
        ticketsAll == 0 ? "" : Formatted("%zu/%zu", ticketsAll - waiting + 1, ticketsAll + 1);
    if (waiting == 0) ticketsAll = 0;
    return "Printing Ticket " + progress;
}
