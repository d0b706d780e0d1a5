// How credits leave the machine: by funds transfer, by ticket, or by hand.

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/handpay_news.h"
#include "station/sas/module/sas_module_base.h"
#include "station/sas/polls/sas_channel.h"

using namespace brix2;

bool TSASModule::StartCashout(uint32_t credits) {
    if (Parameters.Number("AFT_WIN_CREDITS_TO_PAY") != 0) return false;
    if (AFTCashoutCredits != 0 || TICKETCashoutCredits != 0) {
        _AFTLock();  // the one under way serves this request too, and ends the lock
        return true;
    }
    const bool hasBegun = Parameters.Get("SAS_CASHOUT_PRIORITY") == "AFT"
                              ? _TryCashoutViaAFT(credits) || _TryCashoutViaTicket(credits)
                              : _TryCashoutViaTicket(credits) || _TryCashoutViaAFT(credits);
    if (!hasBegun) _HanpdayStart_sasRequest();
    return true;
}

bool TSASModule::_TryCashoutViaAFT(uint32_t credits) {
    if (!AFTIsCashoutPossible(credits)) return false;
    _AFTLock();
    AFTCashoutCredits = credits;
    SAS_Log(LT_INFO, "Paying OUT via AFT.");
    return true;
}

bool TSASModule::_TryCashoutViaTicket(uint32_t credits) {
    if (!TICKETIsCashoutPossible(credits)) return false;
    if (TicketWaitingInBA) {
        SAS_Log(LT_ERROR, "Can not payout by ticket while another ticket is in escrow.");
        return false;
    }
    _AFTLock();
    TICKETCashoutCredits = credits;
    SAS_Log(LT_INFO, "Paying OUT via ticket.");
    return true;
}

uint64_t TSASModule::CreditLimit(const char* parameter) {
    return Machine.BaseAccountUnit == 0 ? 0 : Parameters.Limit(parameter) * CENTS / Machine.BaseAccountUnit;
}

bool TSASModule::AFTIsCashoutPossible(uint32_t credits) {
    const bool isEnabled = Channel && Channel->Aft.IsAFTInHouseEnabled();
    const uint64_t limit = CreditLimit("AFT_MAX_PAY_OUT");
    if (isEnabled && !IsLinkDown() && Machine.BaseAccountUnit != 0 &&
        (Parameters.Limit("AFT_MAX_PAY_OUT") == 0 || credits <= limit))
        return true;
    SAS_Log(LT_INFO, "AFT cashout not possible(InHouseEnabled=%d, outlimit=%s, cretocashout=%u)", isEnabled,
            std::to_string(limit).c_str(), credits);
    return false;
}

bool TSASModule::TICKETIsCashoutPossible(uint32_t credits) {
    const bool isEnabled = Parameters.IsOn("TICKET_VALIDATION");
    const uint64_t limit = CreditLimit("TICKET_OUT_LIMIT");
    if (isEnabled && TicketCanPrint && Channel && Channel->Ticketing.CanTicketFollow() && !IsLinkDown() &&
        Machine.BaseAccountUnit != 0 && (Parameters.Limit("TICKET_OUT_LIMIT") == 0 || credits <= limit))
        return true;
    SAS_Log(LT_INFO, "Ticket cashout not possible(validation=%d, canprint=%d, outlimit=%s, cretocashout=%u)",
            isEnabled, TicketCanPrint.load(), std::to_string(limit).c_str(), credits);
    return false;
}

void TSASModule::PayOwedTicketsByHand() {
    if (!Channel || Parameters.IsInDoubt() || Machine.BaseAccountUnit == 0) return;
    TSASMovement movement = Channel->Ticketing.TakeBackUnprinted();
    if (movement.Booking) Commit(std::move(movement));
}

bool TSASModule::AFTHostWinCashoutCreditsSet(uint32_t credits) {
    if (!Channel || !Channel->Aft.IsAFTInHouseEnabled()) return false;
    const auto lock = LockState();
    const auto waiting = static_cast<uint32_t>(Parameters.Number("AFT_WIN_CREDITS_TO_PAY"));
    if (waiting != 0 && credits != 0) {
        SAS_Log(LT_ERROR,
                "AFT Win cashout credits already set (%u). New value of %u base credits will not be set.",
                waiting, credits);
        return false;
    }
    Parameters.Set("AFT_WIN_CREDITS_TO_PAY", std::to_string(credits));
    return true;
}

void TSASModule::HandpayCompleted(uint32_t credits) {
    ReportHandpay(credits);
    _AFTUnlock();
}

bool TSASModule::ReportHandpay(uint32_t credits) {
    if (!Channel) return false;
    TParameterValues reported;
    if (const auto before = ToNumber(Parameters.Get(SAS_HANDPAYS_REPORTED)))
        reported[SAS_HANDPAYS_REPORTED] = std::to_string(*before + credits);
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    news.End(EXC_HANDPAY_RESET, credits);
    reported[SAS_HANDPAY_EVENT] = news.Text();
    const uint64_t cents = credits * Machine.BaseAccountUnit;
    if (cents == 0 || !Channel->Ticketing.ValidatesHandPays()) {
        Parameters.Set(reported);
        return true;
    }
    const auto isStored = [&](TSASMovement movement) {
        movement.Parameters.insert(reported.begin(), reported.end());
        return *Commit(std::move(movement)) != Stored::No;
    };
    const bool canReceiptCome =
        Parameters.IsOn("TICKET_VALIDATION") && OnHasPrinter() && cents <= LARGEST_TICKET;
    if (canReceiptCome && isStored(Channel->Ticketing.HandpayReceipt(credits))) return true;
    TSASMovement movement;
    movement.Meters = {{METER_HANDPAY_FROM_CASHOUT_NORECEIPT, cents},
                       {METER_HANDPAY_FROM_CASHOUT_NORECEIPT_QTY, 1}};
    return isStored(std::move(movement));
}

void TSASModule::HandpayAborted() {
    CancelHandpay();
    _AFTUnlock();
}

void TSASModule::CancelHandpay() {
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    news.End(EXC_HANDPAY_CANCELED);
    Parameters.Set(SAS_HANDPAY_EVENT, news.Text());
}

bool TSASModule::HasHostHeardOfHandpay() {
    const auto lock = LockState();
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    news.Heard(HeardHandpayEvent);
    return news.IsOpen() && news.Next() == EXC_NONE;
}

// Not while a movement is in doubt: it may bring news of its own.
void TSASModule::NoteHeardHandpay() {
    if (Parameters.IsInDoubt()) return;
    const auto lock = LockState();
    const uint8_t event = HeardHandpayEvent.exchange(EXC_NONE);
    if (event == EXC_NONE) return;
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    heardHandpay = news.Text() + "@" + std::to_string(event);
    news.Heard(event);
    Parameters.Set(SAS_HANDPAY_EVENT, news.Text());
    if (event == EXC_HANDPAY_CANCELED) HandpayCredits = 0;
}

// What the host heard while the database was away, and the power went before it was back.
void TSASModule::RecallHeardHandpay() {
    const std::string heard = heardFile->Load();
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    const size_t end = heard.rfind('@');
    if (end == std::string::npos || heard.substr(0, end) != news.Text()) return;
    news.Heard(static_cast<uint8_t>(ToNumber(heard.substr(end + 1)).value_or(EXC_NONE)));
    Parameters.Set(SAS_HANDPAY_EVENT, news.Text());
}

// A host that comes back may have started anew, and repeat the reset of an older one.
void TSASModule::TellHandpayAgain() {
    THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    news.TellAgain();
    Parameters.Set(SAS_HANDPAY_EVENT, news.Text());
}

// Only what is stored: what a power cut made the station forget would never end for the host, or end twice.
void TSASModule::TellNextHandpay() {
    if (!Parameters.IsStored(SAS_HANDPAY_EVENT)) return;
    const THandpayNews news(Parameters.Get(SAS_HANDPAY_EVENT));
    if (news.Credits() != 0) HandpayCredits = news.Credits();
    const uint8_t event = news.Next();
    // In this order: the channel sets the second before it lets go of the first.
    if (event == EXC_NONE || Channel->Exceptions.Holds(event) || HeardHandpayEvent != EXC_NONE) return;
    SASExceptionAdd(event);
}
