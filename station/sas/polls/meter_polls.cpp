#include "station/sas/module/sas_money_texts.h"
#include "station/sas/polls/poll_exchange.h"

namespace {

constexpr size_t METER_SIZE = 4;
constexpr size_t GAME_NUMBER_AT = 3;  // behind a length byte
constexpr size_t FIRST_CODE_AT = 5;

constexpr struct {
    uint8_t Type;
    EMeter Count;
    EMeter Cents;
} VALIDATION_METERS[] = {
    {0x00, METER_CASHABLE_TICKET_OUT_QTY, METER_CASHABLE_TICKET_OUT_CENTS},
    {0x01, METER_RESTRICTED_TICKET_OUT_QTY, METER_RESTRICTED_TICKET_OUT_CENTS},
    {0x10, METER_HANDPAY_RECEIPT_QTY, METER_HANDPAY_RECEIPT_CENTS},
    {0x80, METER_CASHABLE_TICKET_IN_QTY, METER_CASHABLE_TICKET_IN_CENTS},
    {0x81, METER_RESTRICTED_TICKET_IN_QTY, METER_RESTRICTED_TICKET_IN_CENTS},
};

// Game 0 is the whole machine, and the only one that it has.
TSASPoll GameZero() {
    return TSASPoll({0, 0});
}

bool AsksForGameZero(TPollExchange& exchange, size_t position) {
    return exchange.Needs(position, 2) && exchange.Poll.GetInt(position, 2) == 0;
}

void SendMeters(TPollExchange& exchange, TSASPoll data, const std::vector<EMeter>& meters,
                size_t size = METER_SIZE) {
    for (EMeter meter : meters) data.AppendBCD(exchange.Module.MeterGet(meter), size);
    exchange.Send(data);
}

}  // namespace

namespace polls {

void SendPlainMeters(TPollExchange& exchange, const std::vector<EMeter>& meters) {
    SendMeters(exchange, {}, meters);
}

void SendGamesSince(TPollExchange& exchange) {
    SendMeters(exchange, {}, {METER_GAMES_SINCE_LAST_POWER_UP, METER_GAMES_SINCE_LAST_SLOT_DOOR_CLOSURE}, 2);
}

void SendGameMeters(TPollExchange& exchange) {
    if (AsksForGameZero(exchange, 2))
        SendMeters(exchange, GameZero(),
                   {METER_TOTAL_IN, METER_TOTAL_OUT, METER_JACKPOT, METER_GAMES_PLAYED});
}

void SendHandPaidCredits(TPollExchange& exchange) {
    if (AsksForGameZero(exchange, 2))
        SendMeters(exchange, GameZero(), {METER_TOTAL_HAND_PAY_CANCELED_CREDIT});
}

void SendSelectedMeters(TPollExchange& exchange) {
    if (!AsksForGameZero(exchange, GAME_NUMBER_AT)) return;
    constexpr uint8_t PAYBACK_CODE = 0x7F;
    constexpr size_t ROOM = 250;  // beside address, command, length and CRC
    TSASPoll data = GameZero();
    for (size_t at = FIRST_CODE_AT; exchange.Poll.Holds(at, 1); ++at) {
        const uint8_t code = exchange.Poll.GetByte(at);
        TSASPoll item;
        if (const auto meter = GetMeterID(code))
            item.AppendChar(code).AppendBCD(exchange.Module.MeterGet(meter->Id), meter->Size);
        if (code == PAYBACK_CODE)
            item.AppendChar(code).AppendBCD(exchange.Module.Machine.TheoreticalPayback, METER_SIZE);
        if (data.Len() + item.Len() > ROOM) break;
        data.AppendBuf(item.Data);
    }
    exchange.Send(data.WithLength());
}

void SendExtendedMeters(TPollExchange& exchange) {
    if (!AsksForGameZero(exchange, GAME_NUMBER_AT)) return;
    constexpr size_t MOST_METERS = 12, EXTENDED_SIZE = 6;
    TSASPoll data = GameZero();
    for (size_t at = FIRST_CODE_AT; at < FIRST_CODE_AT + 2 * MOST_METERS && exchange.Poll.Holds(at, 1);
         at += 2) {
        const uint8_t code = exchange.Poll.GetByte(at);
        TSASPoll value;
        if (const auto meter = GetMeterID(code))
            value.AppendBCD(exchange.Module.MeterGet(meter->Id), EXTENDED_SIZE);
        data.AppendInt(code, 2).AppendBuf(value.WithLength().Data);
    }
    exchange.Send(data.WithLength());
}

void SendValidationMeters(TPollExchange& exchange) {
    for (const auto& row : VALIDATION_METERS) {
        if (row.Type != exchange.Poll.GetByte(2)) continue;
        exchange.Send(TSASPoll({row.Type})
                          .AppendBCD(exchange.Module.MeterGet(row.Count), METER_SIZE)
                          .AppendBCD(exchange.Module.MeterGet(row.Cents), 5));
    }
}

void SendLastBill(TPollExchange& exchange) {
    const uint32_t value = exchange.Module.LastAcceptedBillValue;
    const std::optional<size_t> code = BillCode(value);
    exchange.Send(TSASPoll()
                      .AppendBCD(CurrencyToCountryCode(exchange.Module.Machine.Currency), 1)
                      .AppendBCD(code.value_or(0), 1)
                      .AppendBCD(code ? exchange.Module.MeterGet(BillMeter(value)) : 0, METER_SIZE));
}

}  // namespace polls
