#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "station/data/money_channels.h"

// The coin board's link on bytes alone: 0xFC, length, sequence number, command, data, CRC-16 low, high.
namespace coinsdrv {

// One row to a code: its name, the byte, and how much data an answer with it has at least. The last six are
// answers only.
#define COIN_BOARD_CODES(ROW)                      \
    ROW(CMD_STATUS_RQ, 0x11, 12)                   \
    ROW(CMD_COIN_ACC_ENABLE, 0xBF, 0)              \
    ROW(CMD_COIN_ACC_DISABLE, 0xAC, 0)             \
    ROW(CMD_COIN_ACC_RESET, 0xC0, 0)               \
    ROW(CMD_BILL_STACK, 0x90, 0)                   \
    ROW(CMD_BILL_RETURN, 0x93, 0)                  \
    ROW(CMD_BILL_DISPENSE_BILLS, 0x94, 0)          \
    ROW(CMD_BILL_DISPENSE_EMERGENCY_STOP, 0x95, 0) \
    ROW(CMD_BILL_EMPTY_STORE_TO_CASHBOX, 0x96, 0)  \
    ROW(CMD_BILL_READ_BARCODE_DATA, 0x97, 0)       \
    ROW(CMD_H1_PAY, 0x18, 0)                       \
    ROW(CMD_H2_PAY, 0x19, 0)                       \
    ROW(CMD_H1_RESUME, 0x20, 0)                    \
    ROW(CMD_H2_RESUME, 0x21, 0)                    \
    ROW(CMD_H1_TEST_PAY, 0x22, 0)                  \
    ROW(CMD_H2_TEST_PAY, 0x23, 0)                  \
    ROW(CMD_H1_REFIL, 0x28, 0)                     \
    ROW(CMD_H2_REFIL, 0x29, 0)                     \
    ROW(CMD_H1_UnPAY, 0x30, 0)                     \
    ROW(CMD_H2_UnPAY, 0x31, 0)                     \
    ROW(CMD_H1_SET_STOCK, 0x38, 0)                 \
    ROW(CMD_H2_SET_STOCK, 0x39, 0)                 \
    ROW(CMD_H1_RESET, 0xD0, 0)                     \
    ROW(CMD_H2_RESET, 0xD1, 0)                     \
    ROW(CMD_LIGHTS_SET, 0xC2, 0)                   \
    ROW(CMD_SEMAPHORE_SET, 0xC3, 0)                \
    ROW(CMD_EXT_EEPROM_WRITE, 0xA0, 0)             \
    ROW(CMD_EXT_EEPROM_READ, 0xA1, 0)              \
    ROW(CMD_EXT_EEPROM_POLL, 0xA2, 0)              \
    ROW(CMD_INIT, 0xE0, 0)                         \
    ROW(CMD_SET_WORKING_MODE, 0xE1, 0)             \
    ROW(CMD_SELECTOR_OUTPUT_SET, 0xE2, 0)          \
    ROW(CMD_SET_STAKE_TYPE_LONE, 0xE3, 0)          \
    ROW(CMD_SET_ACCUMULATED_VALUE_BANCO, 0xE4, 0)  \
    ROW(CMD_SET_GAME_OVER_SIGNAL, 0xE5, 0)         \
    ROW(CMD_SET_UPPER_GAME_ACTIVE, 0xE6, 0)        \
    ROW(CMD_GET_VERSION, 0x01, 6)                  \
    ROW(CMD_REBOOT, 0xF0, 0)                       \
    ROW(CMD_ERR, 0x4B, 0)                          \
    ROW(CRC_ERR, 0x4C, 0)                          \
    ROW(BUSY_RESPONSE, 0x4E, 0)                    \
    ROW(CMD_UNKNOWN, 0x54, 0)                      \
    ROW(CMD_OK, 0x50, 0)                           \
    ROW(CMD_VERSION_INFO, 0x02, 0)

enum ECode : uint8_t {
#define ENUMERATOR(name, code, minDataLength) name = code,
    COIN_BOARD_CODES(ENUMERATOR)
#undef ENUMERATOR
};

struct TCodeRow {
    uint8_t Code;
    const char* Name;
    size_t MinDataLength;
};

const TCodeRow& GetCmdByID(uint8_t code);  // "VOID_VOID" for an unknown one

struct TMessage {
    uint8_t Command = 0;
    std::vector<uint8_t> Data;
};

// More than 249 bytes of data give an empty result.
std::vector<uint8_t> Encode(const TMessage& request, uint8_t sequence);

// Takes the answer to that request out of `received`; late answers to earlier ones are dropped.
std::optional<TMessage> DecodeAnswer(std::deque<uint8_t>& received, uint8_t sequence);

constexpr int CCTALK_BILL_CHANNELS = 8;
constexpr uint8_t WAY_FOR_OTHER_COINS = 255;
// The sorter knows a coin by its channel, and a way by the value that this channel has in euros.
constexpr uint8_t SORTED_CENTS[] = {5, 10, 20, 50, 100, 200};

struct TCoinsConfig {
    std::array<bool, COIN_CHANNELS> CoinEnable{};
    std::array<uint8_t, 5> CoinWay{};  // one of SORTED_CENTS or WAY_FOR_OTHER_COINS; else the way is closed
    std::array<bool, CCTALK_BILL_CHANNELS> BillEnable{};
    uint8_t InitOption = 0;
    uint16_t BillRecycleChannel = 0;
    bool BillEscrow = false;                  // else bills are stacked without asking
    bool MayStackUnasked = false;             // with BillEscrow, an acceptor that has none
    std::array<uint16_t, 2> HoperCapacity{};  // further coins go to the cash box
    std::array<uint8_t, 2> HoperWay{};
    uint32_t BoardParam11 = 100;
    uint8_t BoardParam12 = 208;
};

TMessage ConfigurationMessage(const TCoinsConfig& config);

// Numbers of two bytes go low byte first.
inline std::vector<uint8_t> WordBytes(uint16_t word) {
    return {static_cast<uint8_t>(word), static_cast<uint8_t>(word >> 8)};
}
inline uint16_t WordAt(const std::vector<uint8_t>& data, size_t at) {
    return static_cast<uint16_t>(data.at(at) | data.at(at + 1) << 8);
}

}  // namespace coinsdrv
