#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

// The frames of the cabinet's I/O board, written as hexadecimal text and ended by CR:
// length, command, sequence number (requests only), data, CRC low, CRC high.
namespace cntswserial {

enum ECommand : uint8_t {
    CMD_GET_ID = 0x01,
    CMD_GET_CFG = 0x02,
    CMD_SET_CFG = 0x03,
    CMD_SAVE_CFG = 0x04,
    CMD_GET_RTC = 0x05,
    CMD_SET_RTC = 0x06,
    CMD_GET_BAT = 0x07,
    CMD_GET_CNT = 0x08,
    CMD_INC_CNT = 0x09,
    CMD_CLR_CNT = 0x0A,
    CMD_GET_CNT_ST = 0x0B,
    CMD_EN_CNT = 0x0C,
    CMD_DIS_CNT = 0x0D,
    CMD_CLR_CNT_ER = 0x0E,
    CMD_GET_SW = 0x0F,
    CMD_GET_SW_EV = 0x10,
    CMD_CLR_SW_EV = 0x11,
    CMD_GET_SW_NV = 0x12,
    CMD_CLR_SW_NV = 0x13,
    CMD_GET_RND = 0x14,
    CMD_DUP = 0xF0,  // answer: the board has had this sequence number, and doesn't act again
    CMD_ERR = 0xFF,
};

struct TMessage {
    uint8_t Command = 0;
    std::vector<uint8_t> Data{};  // an answer's values begin at byte 1
};

std::vector<uint8_t> EncodeRequest(const TMessage& request, uint8_t sequence);

// Takes the next whole answer out of `received`. Noise, damaged frames and answers whose length isn't that of
// their command are dropped.
std::optional<TMessage> DecodeAnswer(std::deque<uint8_t>& received);

}  // namespace cntswserial
