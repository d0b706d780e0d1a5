#include "station/sas/tickets/sas_ticketing.h"

#include <cstdio>

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"

using namespace brix2;

namespace {

constexpr uint32_t CYCLE_MS = 200;
constexpr uint32_t CONFIGURATION_REMINDER_MS = 15000;
constexpr uint32_t PRINTER_MS = 2000;

constexpr struct TTicketOut {
    uint64_t TSASAmounts::*Part;
    EValidationType Validation;
    const char* Type;
    EMeter Cents, Count, Credits;
} TICKETS_OUT[] = {
    {&TSASAmounts::Cashable, VALIDATION_CASHABLE, CASHOUT_TICKET, METER_CASHABLE_TICKET_OUT_CENTS,
     METER_CASHABLE_TICKET_OUT_QTY, METER_CASHABLE_TICKET_OUT_CREDITS},
    {&TSASAmounts::Restricted, VALIDATION_RESTRICTED, PLAYABLE_ONLY, METER_RESTRICTED_TICKET_OUT_CENTS,
     METER_RESTRICTED_TICKET_OUT_QTY, METER_RESTRICTED_TICKET_OUT_CREDITS},
};

// One ticket, or with -1 the taking back of one.
void CountTicket(TSASMovement& movement, const TTicketOut& kind, uint64_t cents, uint64_t credits,
                 int tickets = 1) {
    movement.Meters[METER_TICKET_OUT_QTY] += tickets;
    movement.Meters[METER_TICKET_OUT_CREDITS] += tickets * static_cast<int64_t>(credits);
    movement.Meters[kind.Cents] += tickets * static_cast<int64_t>(cents);
    movement.Meters[kind.Count] += tickets;
    movement.Meters[kind.Credits] += tickets * static_cast<int64_t>(credits);
}

}  // namespace

TSASTicketing::TSASTicketing(TSASModule& module)
    : Buffer(module.Parameters),
      Validation(module, Buffer),
      Redemption(module, Validation),
      module(module),
      parameters(module.Parameters),
      printing(module, Validation, Buffer, worker) {}

void TSASTicketing::Init() {
    const auto lock = module.LockState();
    Buffer.FromMirrorToBuffer();
    Redemption.Init();
    configurationTimer.Start(CONFIGURATION_REMINDER_MS);
    worker.Start([this] { TicketingWorkTask(); });
}

void TSASTicketing::TicketingWorkTask() {
    while (worker.Sleep(CYCLE_MS)) {
        CashOut();
        printing.Step();
        RemindHost();
        Redemption.Step();
    }
}

void TSASTicketing::RemindHost() {
    const auto lock = module.LockState();
    if (configurationTimer.IsDue(CONFIGURATION_REMINDER_MS) && Validation.IsSecureEnhancedValidation() &&
        !Validation.IsValidationConfigurationSet())
        module.SASExceptionAdd(EXC_VALIDATION_ID_NOT_CONFIGURED);
    if (!Validation.IsSecureEnhancedOrSystemValidation()) return;

    const uint8_t reminder = Buffer.DueReminder();
    if (!parameters.Get(TICKET_REC_TO_PRINT).empty()) return;
    module.SASExceptionAdd(reminder);
    const bool isFull = Buffer.IsValidationBufferFull() && (parameters.IsOn("TICKET_VALIDATION") ||
                                                            parameters.IsOn("TICKET_PRINT_HANDPAY_RECEIPT"));
    if (isFull && !isFullReported) module.Request(&TSASModule::OnTicketBufferFull);
    isFullReported = isFull;
}

// --- Hand pays

bool TSASTicketing::ValidatesHandPays() const {
    return Validation.IsSecureEnhancedValidation() && parameters.IsOn("TICKET_PRINT_HANDPAY_RECEIPT");
}

TSASMovement TSASTicketing::HandpayReceipt(uint32_t credits) {
    const uint64_t cents = credits * module.Machine.BaseAccountUnit;
    SAS_Log(LT_INFO, "Handpay receipt: %s", module.MoneyText(cents).c_str());
    TSASMovement movement;
    movement.Meters = {{METER_TICKET_OUT_CREDITS, credits},
                       {METER_TICKET_OUT_QTY, 1},
                       {METER_HANDPAY_RECEIPT_CENTS, cents},
                       {METER_HANDPAY_RECEIPT_QTY, 1}};
    AddTicketToValidate(movement, cents, HANDPAY_RECEIPT, module);
    return movement;
}

// --- Cash-out

void TSASTicketing::EndPrintedRecord() {
    const auto lock = module.LockState();
    const auto record = Buffer.RecordToPrint();
    if (!record || record->NumberOnPaper() != module.LastPrintedTicketNumber) return;
    parameters.Set(TICKET_REC_TO_PRINT, "");
    if (!printing.IsPrinting())
        SAS_Log(LT_INFO, "Print error: Already printed for ticket %s %s (%s).",
                TicketTypeText(record->ValidationType), module.MoneyText(record->Amount).c_str(),
                MaskedTicketNumber(record->ValidationNumber).c_str());
}

// A receipt is for money that was paid.
uint64_t TSASTicketing::OwedCents(uint64_t least) {
    const auto lock = module.LockState();
    uint64_t cents = 0;
    const auto add = [&](uint64_t amount, uint8_t type) {
        if (type != VALIDATION_HANDPAY_RECEIPT && amount >= least) cents += amount;
    };
    for (std::string queue = parameters.Get(TICKETS_TO_PRINT); !queue.empty();
         queue = WithoutFirstTicket(queue))
        if (const auto ticket = FirstTicket(queue)) add(ticket->Cents, ticket->Type);
    if (const auto record = Buffer.RecordToPrint()) add(record->Amount, record->ValidationType);
    return cents;
}

TSASMovement TSASTicketing::TakeBackUnprinted() {
    const std::string tried = parameters.Get("TICKET_PRINT_TRY");  // may ask the database
    const auto lock = module.LockState();
    const uint64_t unit = module.Machine.BaseAccountUnit;
    TSASMovement movement;
    TSASAmounts credits;
    const auto takeBack = [&](uint64_t cents, uint8_t validation) {
        for (const TTicketOut& kind : TICKETS_OUT) {
            if (kind.Validation != validation || cents % unit != 0) continue;
            credits.*kind.Part += cents / unit;
            CountTicket(movement, kind, cents, cents / unit, -1);
            return true;
        }
        return false;  // a receipt, or what is less than a credit
    };
    std::string& kept = movement.Parameters[TICKETS_TO_PRINT];
    for (std::string queue = parameters.Get(TICKETS_TO_PRINT); !queue.empty();
         queue = WithoutFirstTicket(queue)) {
        const auto ticket = FirstTicket(queue);
        if (!ticket || !takeBack(ticket->Cents, ticket->Type))
            kept += (kept.empty() ? "" : "#") + Split(queue, '#').front();
    }
    // What the printer has got may be out.
    const auto record = Buffer.RecordToPrint();
    if (record && tried != record->NumberOnPaper() && takeBack(record->Amount, record->ValidationType)) {
        const auto freed = TValidationBuffer::FreeRecord(record->IndexNumber - 1);
        movement.Parameters[TValidationBuffer::ParameterName(record->IndexNumber - 1)] = freed.ToStr();
        movement.Parameters[TICKET_REC_TO_PRINT] = "";
        movement.Then = [this, freed] { Buffer.AddValidationRecord(freed); };
    }
    if (credits.Sum() != 0) movement.Booking = [this, credits] { return module.OnTicketPayOutBack(credits); };
    return movement;
}

bool TSASTicketing::CanTicketFollow() {
    const auto lock = module.LockState();
    return Validation.IsSecureEnhancedOrSystemValidation() && !Buffer.IsValidationBufferFull() &&
           parameters.Get(TICKETS_TO_PRINT).empty();
}

void TSASTicketing::CashOut() {
    if (module.TICKETCashoutCredits == 0) return;
    const bool isPaid = CancelCreditByTicket(module.TICKETCashoutCredits);
    std::puts(isPaid ? "ACK" : "NACK");
    if (isPaid) return;
    Validation.ForgetGrant();
    module._HanpdayStart_sasRequest();
    module.TICKETCashoutCredits = 0;
}

bool TSASTicketing::CancelCreditByTicket(uint64_t asked) {
    constexpr int WARNING_SHOWN_MS = 4000;
    constexpr uint32_t WARNING_PAUSE_MS = 5000;
    const uint64_t unit = module.Machine.BaseAccountUnit;
    const uint64_t limit = parameters.Limit("TICKET_OUT_LIMIT") * CENTS;
    if (asked * unit > LARGEST_TICKET || (limit != 0 && asked * unit > limit)) return false;

    TSASAmounts credits;
    credits.Restricted = std::min(asked, module.MeterGet(METER_RESTRICTED_CREDIT));
    credits.Cashable = asked - credits.Restricted;
    if (credits.Restricted != 0 && !parameters.IsOn("TICKET_PROMO_PRINT")) {
        credits.Restricted = 0;
        module.ShowMessage("PAYOUT for Restricted Credit(promotional) is disabled.", WARNING_SHOWN_MS);
        logman::WriteLog(LT_CONSOLE_MESSAGE,
                         "SAS Warning: Restricted credit validation is disabled in configuration.");
        worker.Sleep(WARNING_PAUSE_MS);
    }
    const std::optional<TParameterValues> numbers = GetValidationNumbers(credits * unit);
    // Paper or line may have gone since the player asked. One lost answer of the printer is no reason.
    const auto canPrint = [this] { return module.TicketCanPrint && !module.IsLinkDown(); };
    return numbers && worker.WaitFor(PRINTER_MS, canPrint) && module.Move([&](TSASMovement& movement) {
        if (module.OnIsPayingOtherwise() || !CanTicketFollow()) return false;
        movement.Parameters = *numbers;
        PlanCashout(movement, credits);
        return true;
    }) == TSASModule::Moved::Yes;
}

std::optional<TParameterValues> TSASTicketing::GetValidationNumbers(const TSASAmounts& cents) {
    TParameterValues numbers;
    if (!Validation.IsSystemValidation()) {
        if (Validation.IsValidationConfigurationSet()) return numbers;
        SAS_Log(LT_ERROR,
                "Can not pay by ticket because Validation ID and sequence number were not sent by online.");
        return std::nullopt;
    }
    for (const TValidationRequest& request :
         {TValidationRequest{false, cents.Cashable}, TValidationRequest{true, cents.Restricted}}) {
        if (request.Cents == 0) continue;
        const std::optional<TValidationNumber> number = Validation.GetSystemValidationNumber(request, worker);
        if (!number) {
            SAS_Log(LT_ERROR, "Can not pay by ticket because System validation number not sent by online.");
            return std::nullopt;
        }
        numbers.merge(TTicketValidation::Kept(*number, request.IsPromotional));
    }
    return numbers;
}

void TSASTicketing::PlanCashout(TSASMovement& movement, const TSASAmounts& credits) {
    const TSASAmounts cents = credits * module.Machine.BaseAccountUnit;
    movement.Booking = [this, credits] { return module.OnTicketPayOut(credits); };
    movement.Then = [this, credits, cents] {
        SAS_Log(LT_INFO, "Canceled credit %s(cashable=%d, restricted=%d) will be paid by ticket.",
                module.MoneyText(cents.Sum()).c_str(), static_cast<int>(credits.Cashable),
                static_cast<int>(credits.Restricted));
        module.TICKETCashoutCredits = 0;
        module._AFTUnlock();
    };
    for (const TTicketOut& kind : TICKETS_OUT) {
        if (credits.*kind.Part == 0) continue;
        AddTicketToValidate(movement, cents.*kind.Part, kind.Type, module);
        CountTicket(movement, kind, cents.*kind.Part, credits.*kind.Part);
    }
}
