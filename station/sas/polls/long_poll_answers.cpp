// Which long poll gets which answer, and those about the machine itself.

#include "station/sas/polls/long_poll_answers.h"

#include <algorithm>

#include "station/sas/polls/poll_exchange.h"

namespace {

using namespace polls;

template <void (TSASModule::*Callback)()>
void Order(TPollExchange& exchange) {
    exchange.Module.Request(Callback);
    exchange.Ack();
}

template <EMeter... METERS>
void Meters(TPollExchange& exchange) {
    SendPlainMeters(exchange, {METERS...});
}

void SwitchRealTimeReporting(TPollExchange& exchange) {
    exchange.Channel.RealTimeReporting = exchange.Poll.GetByte(2) == 1;
    exchange.Ack();
}

void SendHandpayInformation(TPollExchange& exchange) {
    const uint8_t progressiveGroup = 0x00, level = 0x80;
    constexpr size_t PARTIAL_PAY_RESET_ID_AND_SPARE = 2 + 1 + 10;
    exchange.Send(TSASPoll({progressiveGroup, level})
                      .AppendBCD(exchange.Module.HandpayCredits, 5)
                      .AppendChar(0, PARTIAL_PAY_RESET_ID_AND_SPARE));
}

void ResetHandpay(TPollExchange& exchange) {
    constexpr uint8_t RESET = 0, NOT_RESET = 1, NOT_IN_HANDPAY = 2;
    if (!exchange.Module.HandpayPending) return exchange.SendByte(NOT_IN_HANDPAY);
    const bool isMeant = exchange.Module.HasHostHeardOfHandpay();  // else an older one is
    if (isMeant) exchange.Module.Request(&TSASModule::OnRemoteHandpayCancel_sasRequest);
    exchange.SendByte(isMeant ? RESET : NOT_RESET);
}

void SendMachineID(TPollExchange& exchange) {
    const TSASMachine& machine = exchange.Module.Machine;
    constexpr size_t PROGRESSIVE_GROUP_AND_OPTIONS = 1 + 2;
    exchange.Send(TSASPoll()
                      .AppendStr("QZ")
                      .AppendStr("JYX")
                      .AppendChar(machine.BaseDenomiCode)
                      .AppendChar(std::min(machine.MaxBetOnStraightup, 255u))
                      .AppendChar(0, PROGRESSIVE_GROUP_AND_OPTIONS)
                      .AppendStr("000000")
                      .AppendStr(std::to_string(machine.TheoreticalPayback).append("000").substr(0, 4)));
}

void SendNumberOfGames(TPollExchange& exchange) {
    exchange.Send(TSASPoll().AppendBCD(0, 2));
}

void SendVersionAndSerialNumber(TPollExchange& exchange) {
    exchange.Send(TSASPoll().AppendStr("602" + exchange.Module.Machine.SerialNumber).WithLength());
}

void SendDateAndTime(TPollExchange& exchange) {
    const TSASTime now = TSASTime::Now();
    exchange.Send(TSASPoll().AppendBCD(now.Date, 4).AppendBCD(now.Time, 3));
}

void SetDateAndTime(TPollExchange& exchange) {
    exchange.Module.SetTime({exchange.Poll.GetBCDAsStr(2, 4), exchange.Poll.GetBCDAsStr(6, 3)});
    exchange.Ack();
}

// The wheel is the first of nine reels.
void SendReelStop(TPollExchange& exchange) {
    constexpr uint8_t POCKETS = 38, NO_STOP = 0xFF;
    const uint8_t number = exchange.Channel.Exceptions.getLastExcWinNum();
    exchange.Send(TSASPoll({number < POCKETS ? number : NO_STOP}).AppendChar(NO_STOP, 8));
}

void SendEnabledFeatures(TPollExchange& exchange) {
    if (exchange.Poll.GetInt(2, 2) != 0) return;
    constexpr uint8_t BONUS_AWARDS = 0x02, VALIDATION_EXTENSIONS = 0x10, SYSTEM_VALIDATION = 0x20,
                      ENHANCED_VALIDATION = 0x40, REDEMPTION = 0x80;
    constexpr uint8_t METER_MODEL_AND_TICKETS = 0x0D, FUNDS_TRANSFER = 0x40, FAST_POLLING = 0x01;
    const TTicketValidation& validation = exchange.Channel.Ticketing.Validation;
    uint8_t features = VALIDATION_EXTENSIONS;
    if (exchange.Parameters.IsOn("TICKET_REDEMPTION")) features |= REDEMPTION;
    if (validation.IsSystemValidation()) features |= SYSTEM_VALIDATION;
    if (validation.IsSecureEnhancedValidation()) features |= ENHANCED_VALIDATION;
    if (exchange.Channel.Aft.IsAFTBonusEnabled()) features |= BONUS_AWARDS;
    exchange.Send(TSASPoll()
                      .AppendBCD(0, 2)
                      .AppendChar(features)
                      .AppendChar(METER_MODEL_AND_TICKETS |
                                  (exchange.Parameters.IsOn("AFT_SUPPORTED") ? FUNDS_TRANSFER : 0))
                      .AppendChar(FAST_POLLING)
                      .AppendChar(0, 3));
}

void SendCurrentDenomination(TPollExchange& exchange) {
    exchange.SendByte(exchange.Module.CurrentDenomiCode);
}

void SendEnabledDenominations(TPollExchange& exchange) {
    exchange.Send(TSASPoll(exchange.Module.Machine.EnabledDenomi).WithLength().WithLength());
}

// Every long poll that is known, in the form that sas_poll.h explains. One without an answer is met with
// silence.
constexpr struct {
    uint8_t Command;
    char Type;
    int Length;
    void (*Answer)(TPollExchange&) = nullptr;
} LONG_POLLS[] = {
    {0x01, 'S', 4, Order<&TSASModule::OnPlaystationLockRequest>},
    {0x02, 'S', 4, Order<&TSASModule::OnPlaystationUnlockRequest>},
    {0x03, 'S', 4, Order<&TSASModule::OnSoundDisable>},
    {0x04, 'S', 4, Order<&TSASModule::OnSoundEnable>},
    {0x05, 'S', 4},  // Reel spin sound disabled
    {0x06, 'S', 4, Order<&TSASModule::OnBillAcceptorEnable>},
    {0x07, 'S', 4, Order<&TSASModule::OnBillAcceptorDisable>},
    {0x08, 'S', 9},  // Configure bill denominations
    {0x09, 'M', 4},  // Enable/disable game N
    {0x0A, 'S', 4},  // Enter maintenance mode
    {0x0B, 'S', 4},  // Exit maintenance mode
    {0x0C, 'S', 8},  // Set sound volume
    {0x0D, 'S', 8},  // Play sound
    {0x0E, 'S', 5, SwitchRealTimeReporting},
    {0x0F, 'R', 2,
     Meters<METER_TOTAL_CREDIT_CANCEL, METER_TOTAL_IN, METER_TOTAL_OUT, METER_TOTAL_DROP, METER_JACKPOT,
            METER_GAMES_PLAYED>},
    {0x10, 'R', 2, Meters<METER_TOTAL_CREDIT_CANCEL>},
    {0x11, 'R', 2, Meters<METER_TOTAL_IN>},
    {0x12, 'R', 2, Meters<METER_TOTAL_OUT>},
    {0x13, 'R', 2, Meters<METER_TOTAL_DROP>},
    {0x14, 'R', 2, Meters<METER_JACKPOT>},
    {0x15, 'R', 2, Meters<METER_GAMES_PLAYED>},
    {0x16, 'R', 2, Meters<METER_GAMES_WON>},
    {0x17, 'R', 2, Meters<METER_GAMES_LOST>},
    {0x18, 'R', 2, SendGamesSince},
    {0x19, 'R', 2,
     Meters<METER_TOTAL_IN, METER_TOTAL_OUT, METER_TOTAL_DROP, METER_JACKPOT, METER_GAMES_PLAYED>},
    {0x1A, 'R', 2, Meters<METER_CREDIT>},
    {0x1B, 'R', 2, SendHandpayInformation},
    {0x1C, 'R', 2,
     Meters<METER_TOTAL_IN, METER_TOTAL_OUT, METER_TOTAL_DROP, METER_JACKPOT, METER_GAMES_PLAYED,
            METER_GAMES_WON, METER_DOOR_OPEN, METER_POWER_RESET>},
    {0x1E, 'R', 2,
     Meters<BillMeter(1), BillMeter(5), BillMeter(10), BillMeter(20), BillMeter(50), BillMeter(100)>},
    {0x1F, 'R', 2, SendMachineID},
    {0x20, 'R', 2, Meters<METER_TOTAL_BILLS_IN_CURRENCY>},
    {0x21, 'S', 6},  // ROM signature verification
    {0x2A, 'R', 2, Meters<METER_COIN_IN>},
    {0x2B, 'R', 2, Meters<METER_COIN_OUT>},
    {0x2C, 'R', 2, Meters<METER_HOPPER_LEVEL>},
    {0x2D, 'M', 6, SendHandPaidCredits},
    {0x2E, 'S', 6},  // Delay game
    {0x2F, 'M', VARIABLE_LENGTH, SendSelectedMeters},
    {0x31, 'R', 2, Meters<BillMeter(1)>},
    {0x32, 'R', 2, Meters<BillMeter(2)>},
    {0x33, 'R', 2, Meters<BillMeter(5)>},
    {0x34, 'R', 2, Meters<BillMeter(10)>},
    {0x35, 'R', 2, Meters<BillMeter(20)>},
    {0x36, 'R', 2, Meters<BillMeter(50)>},
    {0x37, 'R', 2, Meters<BillMeter(100)>},
    {0x38, 'R', 2, Meters<BillMeter(500)>},
    {0x39, 'R', 2, Meters<BillMeter(1000)>},
    {0x3A, 'R', 2, Meters<BillMeter(200)>},
    {0x3B, 'R', 2, Meters<BillMeter(25)>},
    {0x3C, 'R', 2, Meters<BillMeter(2000)>},
    {0x3D, 'R', 2, SendCashoutTicket},
    {0x3E, 'R', 2, Meters<BillMeter(2500)>},
    {0x3F, 'R', 2, Meters<BillMeter(5000)>},
    {0x40, 'R', 2, Meters<BillMeter(10000)>},
    {0x41, 'R', 2, Meters<BillMeter(20000)>},
    {0x42, 'R', 2, Meters<BillMeter(25000)>},
    {0x43, 'R', 2, Meters<BillMeter(50000)>},
    {0x44, 'R', 2, Meters<BillMeter(100000)>},
    {0x45, 'R', 2, Meters<BillMeter(250)>},
    {0x46, 'R', 2, Meters<METER_TOTAL_BILL_IN_CREDIT>},
    {0x47, 'R', 2},  // Send coin amount accepted from an external coin acceptor
    {0x48, 'R', 2, SendLastBill},
    {0x49, 'R', 2, Meters<METER_BILLS_IN_STACKER>},
    {0x4A, 'R', 2, Meters<METER_BILLS_IN_STACKER_CREDIT>},
    {0x4C, 'S', 10, SetValidationID},
    {0x4D, 'S', 5, SendValidationRecord},
    {0x50, 'S', 5, SendValidationMeters},
    {0x51, 'R', 2, SendNumberOfGames},
    {0x52, 'M', 6, SendGameMeters},
    {0x54, 'R', 2, SendVersionAndSerialNumber},
    {0x55, 'R', 2},  // Send selected game number
    {0x56, 'R', 3},  // Send enabled game numbers
    {0x57, 'R', 2, SendPendingCashout},
    {0x58, 'S', 13, ReceiveValidationNumber},
    {0x6F, 'M', VARIABLE_LENGTH, SendExtendedMeters},
    {0x70, 'R', 2, SendTicketValidationData},
    {0x71, 'S', VARIABLE_LENGTH, RedeemTicket},
    {0x72, 'S', VARIABLE_LENGTH, TransferFunds},
    {0x73, 'S', VARIABLE_LENGTH, RegisterMachine},
    {0x74, 'S', 8, LockAndSendStatus},
    {0x75, 'S', VARIABLE_LENGTH},  // Set AFT receipt data
    {0x76, 'S', VARIABLE_LENGTH},  // Set custom AFT ticket data
    {0x7B, 'S', VARIABLE_LENGTH, SendValidationStatus},
    {0x7C, 'S', VARIABLE_LENGTH, SetExtendedTicketData},
    {0x7D, 'S', VARIABLE_LENGTH, SetTicketData},
    {0x7E, 'R', 2, SendDateAndTime},
    {0x7F, 'S', 11, SetDateAndTime},
    {0x8F, 'R', 2, SendReelStop},
    {0x94, 'S', 4, ResetHandpay},
    {0xA0, 'M', 6, SendEnabledFeatures},
    {0xAF, 'M', VARIABLE_LENGTH, SendExtendedMeters},
    {0xB1, 'R', 2, SendCurrentDenomination},
    {0xB2, 'R', 2, SendEnabledDenominations},
    {0xB3, 'R', 2},  // Send token denomination
};

}  // namespace

TLongPollForm LongPollForm(uint8_t command) {
    for (const auto& row : LONG_POLLS) {
        if (row.Command == command) return {row.Type, row.Length};
    }
    return {};
}

TLongPollAnswer BuildLongPollResponse(const TSASPoll& poll, TSASChannel& channel) {
    TPollExchange exchange{poll, channel, channel.Module, channel.Module.Parameters, {}};
    for (const auto& row : LONG_POLLS) {
        if (row.Command == poll.Command() && row.Answer) row.Answer(exchange);
    }
    return exchange.Answer;
}
