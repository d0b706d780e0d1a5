#include "station/devices/coins/coin_protocol.h"

#include "platform/easyserial.h"

namespace coinsdrv {

namespace {

constexpr TCodeRow UNKNOWN_CODE = {0, "VOID_VOID", 0};
constexpr TCodeRow CODES[] = {
#define NAMED_ROW(name, code, minDataLength) {code, #name, minDataLength},
    COIN_BOARD_CODES(NAMED_ROW)
#undef NAMED_ROW
};

// The coin acceptor's names for its channels.
constexpr uint8_t COIN_CODES[COIN_CHANNELS] = {12, 11, 9, 6, 5, 2, 30, 31};
constexpr uint8_t NO_COIN = 250;

constexpr size_t SEQUENCE_AT = 2;
constexpr size_t SHORTEST_FRAME = 6;

uint8_t WayCode(uint8_t cents) {
    for (size_t i = 0; i < std::size(SORTED_CENTS); ++i) {
        if (SORTED_CENTS[i] == cents) return COIN_CODES[i];
    }
    return cents == WAY_FOR_OTHER_COINS ? cents : NO_COIN;
}

// A board that repeats an answer may clear its number and leave the CRC as it was.
void RestoreSequence(std::deque<uint8_t>& received, uint8_t sequence) {
    for (size_t at = 0; at + SHORTEST_FRAME <= received.size(); ++at) {
        const size_t length = received[at + 1];
        if (received[at] != easyserial::SYNC || received[at + SEQUENCE_AT] != 0) continue;
        if (length < SHORTEST_FRAME || at + length > received.size()) continue;
        std::vector<uint8_t> frame(received.begin() + at, received.begin() + at + length);
        frame[SEQUENCE_AT] = sequence;
        if (digest::Crc_16(0, frame.data(), length - 2) == WordAt(frame, length - 2))
            received[at + SEQUENCE_AT] = sequence;
    }
}

}  // namespace

const TCodeRow& GetCmdByID(uint8_t code) {
    for (const TCodeRow& row : CODES) {
        if (row.Code == code) return row;
    }
    return UNKNOWN_CODE;
}

// It is the wheel's frame with the sequence number in the command's place.
std::vector<uint8_t> Encode(const TMessage& request, uint8_t sequence) {
    easyserial::TMessage frame{sequence, request.Data};
    frame.Data.insert(frame.Data.begin(), request.Command);
    return easyserial::Encode(frame);
}

std::optional<TMessage> DecodeAnswer(std::deque<uint8_t>& received, uint8_t sequence) {
    RestoreSequence(received, sequence);
    while (const auto frame = easyserial::Decode(received)) {
        if (!frame->Data.empty() && (frame->Command == sequence || frame->Command == 0))
            return TMessage{frame->Data[0], {frame->Data.begin() + 1, frame->Data.end()}};
    }
    return std::nullopt;
}

TMessage ConfigurationMessage(const TCoinsConfig& config) {
    std::vector<uint8_t> data;
    for (const uint8_t cents : config.CoinWay) data.push_back(WayCode(cents));
    for (const size_t hopper : {0, 1}) {
        for (const uint8_t byte : WordBytes(config.HoperCapacity[hopper])) data.push_back(byte);
        data.push_back(config.HoperWay[hopper]);
    }
    data.push_back(static_cast<uint8_t>(config.BoardParam11 / 10));
    data.push_back(config.BoardParam12);
    for (int i = 0; i < COIN_CHANNELS; ++i) data.push_back(config.CoinEnable[i] ? COIN_CODES[i] : 0);
    data.push_back(static_cast<uint8_t>(config.BillRecycleChannel));
    data.push_back(config.BillEscrow);
    uint8_t bills = 0;
    for (int i = 0; i < CCTALK_BILL_CHANNELS; ++i) bills |= config.BillEnable[i] << i;
    data.push_back(bills);
    data.push_back(config.InitOption);
    return {CMD_INIT, data};
}

}  // namespace coinsdrv
