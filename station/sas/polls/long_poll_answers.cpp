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
    constexpr uint8_t RESET = 0, NOT_IN_HANDPAY = 2;
    const bool isPending = exchange.Module.HandpayPending;
    if (isPending) exchange.Module.Request(&TSASModule::OnRemoteHandpayCancel_sasRequest);
    exchange.SendByte(isPending ? RESET : NOT_IN_HANDPAY);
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

// A command that is neither here nor among the plain meters gets no answer.
constexpr struct {
    uint8_t Command;
    void (*Answer)(TPollExchange&);
} ANSWERS[] = {
    {0x01, Order<&TSASModule::OnPlaystationLockRequest>},
    {0x02, Order<&TSASModule::OnPlaystationUnlockRequest>},
    {0x03, Order<&TSASModule::OnSoundDisable>},
    {0x04, Order<&TSASModule::OnSoundEnable>},
    {0x06, Order<&TSASModule::OnBillAcceptorEnable>},
    {0x07, Order<&TSASModule::OnBillAcceptorDisable>},
    {0x0E, SwitchRealTimeReporting},
    {0x18, SendGamesSince},
    {0x1B, SendHandpayInformation},
    {0x1F, SendMachineID},
    {0x2D, SendHandPaidCredits},
    {0x2F, SendSelectedMeters},
    {0x3D, SendCashoutTicket},
    {0x48, SendLastBill},
    {0x4C, SetValidationID},
    {0x4D, SendValidationRecord},
    {0x50, SendValidationMeters},
    {0x51, SendNumberOfGames},
    {0x52, SendGameMeters},
    {0x54, SendVersionAndSerialNumber},
    {0x57, SendPendingCashout},
    {0x58, ReceiveValidationNumber},
    {0x6F, SendExtendedMeters},
    {0x70, SendTicketValidationData},
    {0x71, RedeemTicket},
    {0x72, TransferFunds},
    {0x73, RegisterMachine},
    {0x74, LockAndSendStatus},
    {0x7B, SendValidationStatus},
    {0x7C, SetExtendedTicketData},
    {0x7D, SetTicketData},
    {0x7E, SendDateAndTime},
    {0x7F, SetDateAndTime},
    {0x8F, SendReelStop},
    {0x94, ResetHandpay},
    {0xA0, SendEnabledFeatures},
    {0xAF, SendExtendedMeters},
    {0xB1, SendCurrentDenomination},
    {0xB2, SendEnabledDenominations},
};

}  // namespace

TLongPollAnswer BuildLongPollResponse(const TSASPoll& poll, TSASChannel& channel) {
    TPollExchange exchange{poll, channel, channel.Module, channel.Module.Parameters, {}};
    SendPlainMeters(exchange);
    for (const auto& row : ANSWERS) {
        if (row.Command == poll.Command()) row.Answer(exchange);
    }
    return exchange.Answer;
}
