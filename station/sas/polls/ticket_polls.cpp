#include <map>

#include "station/sas/line/sas_text.h"
#include "station/sas/polls/poll_exchange.h"

namespace {

constexpr char DATA_FLAG[] = "TICKET_DATA_STATUS_FLAG";

const std::map<uint8_t, const char*> TICKET_TEXTS = {
    {0x00, "TICKET_LOCATION"},
    {0x01, "TICKET_ADDRESS_1"},
    {0x02, "TICKET_ADDRESS_2"},
    {0x10, "RESTRICTED_TICKET_TXT"},
};

// A length byte and that many characters. False for a text that is empty or runs past the data.
bool TakeText(TPollExchange& exchange, size_t position, const char* parameter) {
    const size_t length = exchange.Poll.GetByte(position);
    if (length == 0 || !exchange.Poll.Holds(position + 1, length)) return false;
    const std::string text = exchange.Poll.GetStr(position + 1, length);
    exchange.Parameters.Set(parameter, text.substr(0, text.find('\0')), false);
    return true;
}

TSASPoll RedemptionData(uint8_t status, const std::string& amount, const std::string& number) {
    constexpr uint8_t PARSING_CODE = 0x00;
    return TSASPoll({status}).AppendBCD(amount, 5).AppendChar(PARSING_CODE).AppendBCD(number, 9).WithLength();
}

void SendRedemptionStatus(TPollExchange& exchange) {
    TTicketRedemption& redemption = exchange.Channel.Ticketing.Redemption;
    const TRedemptionAnswer answer = redemption.AskStatus();
    exchange.Send(ToNumber(answer.Number) == 0u
                      ? TSASPoll({answer.Status}).WithLength()
                      : RedemptionData(answer.Status, answer.Amount, answer.Number));
    exchange.Answer.OnAcknowledged = [&redemption, answer] { redemption.Acknowledged(answer); };
}

}  // namespace

namespace polls {

// --- Tickets out

void SendCashoutTicket(TPollExchange& exchange) {
    if (exchange.Channel.Ticketing.Validation.IsSecureEnhancedOrSystemValidation()) return;
    const std::string number = exchange.Parameters.Get("PRINTED_VALIDATION_NUM");
    exchange.Send(TSASPoll()
                      .AppendBCD(number.size() < 8 ? "" : number, 4)
                      .AppendBCD(exchange.Parameters.Get("PRINTED_TICKET_AMOUNT"), 5));
}

void SetValidationID(TPollExchange& exchange) {
    TTicketValidation& validation = exchange.Channel.Ticketing.Validation;
    if (!validation.IsSecureEnhancedValidation()) return;
    validation.TakeSeeds(exchange.Poll.GetInt(2, 3), exchange.Poll.GetInt(5, 3));
    exchange.Send(TSASPoll().AppendInt(validation.GetValidationID(), 3).AppendInt(validation.GetSeqNum(), 3));
}

void SendValidationRecord(TPollExchange& exchange) {
    if (!exchange.Channel.Ticketing.Validation.IsSecureEnhancedOrSystemValidation()) return;
    constexpr uint8_t READ_CURRENT = 0x00, LOOK_AT_CURRENT = 0xFF;
    TValidationBuffer& buffer = exchange.Channel.Ticketing.Buffer;
    const uint8_t function = exchange.Poll.GetByte(2);
    int position = function - 1;
    if (function == READ_CURRENT || function == LOOK_AT_CURRENT)
        position = buffer.IsValidationBufferEmpty() ? -1 : buffer.GetCurrentRecordPos();
    // A ticket that isn't out may still become a hand pay. A receipt is of one that was paid.
    const bool hasRecord = position >= 0 && position < TValidationBuffer::SIZE &&
                           (buffer.Record(position).ValidationType == VALIDATION_HANDPAY_RECEIPT ||
                            exchange.Parameters.Get(TICKET_REC_TO_PRINT) != std::to_string(position));

    const structValidationRecord record = hasRecord ? buffer.Record(position) : structValidationRecord();
    exchange.Send(TSASPoll({record.ValidationType, record.IndexNumber})
                      .AppendBCD(record.Date, 4)
                      .AppendBCD(record.Time, 3)
                      .AppendBCD(record.ValidationNumber, 8)
                      .AppendBCD(record.Amount, 5)
                      .AppendInt(record.TicketNumber, 2)
                      .AppendBCD(record.SystemId, 1)
                      .AppendBCD(record.Expiration, 4)
                      .AppendInt(record.PoolId, 2));
    if (hasRecord && function == READ_CURRENT)
        exchange.Answer.OnAcknowledged = [&buffer, position] { buffer.MarkValRecAsRead(position); };
}

void SendPendingCashout(TPollExchange& exchange) {
    TTicketValidation& validation = exchange.Channel.Ticketing.Validation;
    if (!validation.IsSystemValidation()) return;
    const TValidationRequest request = validation.ReadRequest();
    exchange.Send(TSASPoll().AppendChar(request.IsPromotional).AppendBCD(request.Cents, 5));
}

void ReceiveValidationNumber(TPollExchange& exchange) {
    TTicketValidation& validation = exchange.Channel.Ticketing.Validation;
    if (!validation.IsSystemValidation()) return;
    constexpr uint8_t RECEIVED = 0x00, NOT_IN_CASHOUT = 0x80;
    const bool isHeard =
        validation.Receive({exchange.Poll.GetBCDAsStr(2, 1), exchange.Poll.GetBCDAsStr(3, 8)});
    exchange.SendByte(isHeard ? RECEIVED : NOT_IN_CASHOUT);
}

// --- Tickets in

void SendTicketValidationData(TPollExchange& exchange) {
    if (!exchange.Parameters.IsOn("TICKET_REDEMPTION")) return;
    constexpr uint8_t TICKET_IN_ESCROW = 0x00, NO_TICKET = 0xFF;
    const std::string number = exchange.Channel.Ticketing.Redemption.TicketInAfter070();
    exchange.Send(number.empty() ? TSASPoll({NO_TICKET}).WithLength()
                                 : RedemptionData(TICKET_IN_ESCROW, "", number));
}

void RedeemTicket(TPollExchange& exchange) {
    if (!exchange.Parameters.IsOn("TICKET_REDEMPTION") || !exchange.Needs(3, 1)) return;
    const TSASPoll& poll = exchange.Poll;
    TRedemptionRequest request;
    request.TransferCode = poll.GetByte(3);
    if (request.TransferCode == TICKET_STATUS_REQUEST) return SendRedemptionStatus(exchange);

    const bool hasNumber = poll.GetByte(9) == 0;
    if (!exchange.Needs(4, 6) || (hasNumber && !exchange.Needs(10, 9))) return;
    request.Amount = poll.GetBCDAsStr(4, 5);
    if (hasNumber) request.Number = poll.GetBCDAsStr(10, 9);
    if (poll.Holds(19, 4)) request.Expiration = poll.GetBCDAsStr(19, 4);
    if (poll.Holds(23, 2)) request.PoolId = static_cast<uint16_t>(poll.GetInt(23, 2));

    TTicketRedemption& redemption = exchange.Channel.Ticketing.Redemption;
    const std::optional<TRedemptionAnswer> answer = redemption.TicketInAfter071(request);
    if (!answer) return exchange.Send(TSASPoll({TICKET_NOT_COMPATIBLE}).WithLength());
    exchange.Send(RedemptionData(answer->Status, answer->Amount, answer->Number));
    exchange.Answer.OnAcknowledged = [&redemption, answer] { redemption.Acknowledged(*answer); };
}

// --- What stands on a ticket

void SendValidationStatus(TPollExchange& exchange) {
    constexpr struct {
        size_t Position;
        const char* Parameter;
    } EXPIRATIONS[] = {{7, "EXPIRATION_7B"}, {9, "RESTRICTED_EXPIRATION_7B"}};
    TSASParameters& parameters = exchange.Parameters;
    for (const auto& field : EXPIRATIONS) {
        if (exchange.Poll.Holds(field.Position, 1) && !exchange.Needs(field.Position, 2)) return;
    }
    for (const auto& field : EXPIRATIONS) {
        const uint64_t days = ToNumber(exchange.Poll.GetBCDAsStr(field.Position, 2)).value_or(0);
        if (exchange.Poll.Holds(field.Position, 2) && days != 0)
            parameters.Set(field.Parameter, std::to_string(days));
    }

    constexpr uint8_t PRINTS_CASHOUTS = 0x01, PRINTS_AND_VALIDATES_RECEIPTS = 0x06, PRINTS_RESTRICTED = 0x08,
                      REDEEMS = 0x20, IS_CONFIGURED = 0x80;
    uint8_t status = parameters.IsOn("TICKET_REDEMPTION") ? REDEEMS : 0;
    if (exchange.Module.TicketCanPrint) {
        status |= PRINTS_CASHOUTS;
        if (parameters.IsOn("TICKET_PRINT_HANDPAY_RECEIPT")) status |= PRINTS_AND_VALIDATES_RECEIPTS;
        if (parameters.IsOn("TICKET_PROMO_PRINT")) status |= PRINTS_RESTRICTED;
    }
    const TTicketValidation& validation = exchange.Channel.Ticketing.Validation;
    exchange.Send(TSASPoll()
                      .AppendInt(parameters.Number("AFT_ASSET_NUMBER"), 4)
                      .AppendChar(status)
                      .AppendChar(validation.IsValidationConfigurationSet() ? IS_CONFIGURED : 0)
                      .AppendBCD(validation.GetIntExpiration(VALIDATION_CASHABLE), 2)
                      .AppendBCD(validation.GetIntExpiration(VALIDATION_RESTRICTED), 2)
                      .WithLength());
}

void SetExtendedTicketData(TPollExchange& exchange) {
    const TSASPoll& poll = exchange.Poll;
    TSASParameters& parameters = exchange.Parameters;
    bool hasSet = false;
    for (size_t at = 3; poll.Holds(at, 2); at += 2 + poll.GetByte(at + 1)) {
        const auto text = TICKET_TEXTS.find(poll.GetByte(at));
        if (text != TICKET_TEXTS.end() && TakeText(exchange, at + 1, text->second)) hasSet = true;
    }
    if (poll.Holds(3, 1)) parameters.Set(DATA_FLAG, hasSet ? "1" : "0");
    exchange.SendByte(parameters.Number(DATA_FLAG));
    exchange.Answer.OnAcknowledged = [&parameters] { parameters.Set(DATA_FLAG, "0"); };
}

void SetTicketData(TPollExchange& exchange) {
    const TSASPoll& poll = exchange.Poll;
    TSASParameters& parameters = exchange.Parameters;
    if (poll.Holds(3, 1)) {
        if (!exchange.Needs(3, 2)) return;
        parameters.Set("HOST_ID", std::to_string(poll.GetInt(3, 2)));
        if (const uint8_t days = poll.GetByte(5); poll.Holds(5, 1) && days != 0)
            parameters.Set("TICKET_EXPIRATION", std::to_string(days));
        size_t at = 6;
        for (const char* line : {"TICKET_LOCATION", "TICKET_ADDRESS_1", "TICKET_ADDRESS_2"}) {
            TakeText(exchange, at, line);
            at += 1 + poll.GetByte(at);
        }
        parameters.Set(DATA_FLAG, "1");
    }
    if (exchange.IsBroadcast()) return;  // the flag waits for a poll that it can be told to
    exchange.SendByte(parameters.Number(DATA_FLAG));
    parameters.Set(DATA_FLAG, "0");
}

}  // namespace polls
