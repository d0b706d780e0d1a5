#include <map>

#include "station/sas/module/sas_money_texts.h"
#include "station/sas/polls/poll_exchange.h"

namespace {

constexpr size_t METER_SIZE = 4;
constexpr size_t GAME_NUMBER_AT = 3;  // behind a length byte
constexpr size_t FIRST_CODE_AT = 5;

// Polls that are answered with nothing but meters of four bytes.
const std::map<uint8_t, std::vector<EMeter>> PLAIN_METERS = {
    {0x0F,
     {METER_TOTAL_CREDIT_CANCEL, METER_TOTAL_IN, METER_TOTAL_OUT, METER_TOTAL_DROP, METER_JACKPOT,
      METER_GAMES_PLAYED}},
    {0x10, {METER_TOTAL_CREDIT_CANCEL}},
    {0x11, {METER_TOTAL_IN}},
    {0x12, {METER_TOTAL_OUT}},
    {0x13, {METER_TOTAL_DROP}},
    {0x14, {METER_JACKPOT}},
    {0x15, {METER_GAMES_PLAYED}},
    {0x16, {METER_GAMES_WON}},
    {0x17, {METER_GAMES_LOST}},
    {0x19, {METER_TOTAL_IN, METER_TOTAL_OUT, METER_TOTAL_DROP, METER_JACKPOT, METER_GAMES_PLAYED}},
    {0x1A, {METER_CREDIT}},
    {0x1C,
     {METER_TOTAL_IN, METER_TOTAL_OUT, METER_TOTAL_DROP, METER_JACKPOT, METER_GAMES_PLAYED, METER_GAMES_WON,
      METER_DOOR_OPEN, METER_POWER_RESET}},
    {0x1E, {BillMeter(1), BillMeter(5), BillMeter(10), BillMeter(20), BillMeter(50), BillMeter(100)}},
    {0x20, {METER_TOTAL_BILLS_IN_CURRENCY}},
    {0x2A, {METER_COIN_IN}},
    {0x2B, {METER_COIN_OUT}},
    {0x2C, {METER_HOPPER_LEVEL}},
    {0x31, {BillMeter(1)}},
    {0x32, {BillMeter(2)}},
    {0x33, {BillMeter(5)}},
    {0x34, {BillMeter(10)}},
    {0x35, {BillMeter(20)}},
    {0x36, {BillMeter(50)}},
    {0x37, {BillMeter(100)}},
    {0x38, {BillMeter(500)}},
    {0x39, {BillMeter(1000)}},
    {0x3A, {BillMeter(200)}},
    {0x3B, {BillMeter(25)}},
    {0x3C, {BillMeter(2000)}},
    {0x3E, {BillMeter(2500)}},
    {0x3F, {BillMeter(5000)}},
    {0x40, {BillMeter(10000)}},
    {0x41, {BillMeter(20000)}},
    {0x42, {BillMeter(25000)}},
    {0x43, {BillMeter(50000)}},
    {0x44, {BillMeter(100000)}},
    {0x45, {BillMeter(250)}},
    {0x46, {METER_TOTAL_BILL_IN_CREDIT}},
    {0x49, {METER_BILLS_IN_STACKER}},
    {0x4A, {METER_BILLS_IN_STACKER_CREDIT}},
};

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

void SendPlainMeters(TPollExchange& exchange) {
    const auto found = PLAIN_METERS.find(exchange.Poll.Command());
    if (found != PLAIN_METERS.end()) SendMeters(exchange, {}, found->second);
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
