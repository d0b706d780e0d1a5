#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "station/devices/money_channels.h"

// The coin board's link on bytes alone: 0xFC, length, sequence number, command, data, CRC-16 low, high.
namespace coinsdrv {

enum ECode : uint8_t {
    CMD_STATUS_RQ = 0x11,
    CMD_COIN_ACC_ENABLE = 0xBF,
    CMD_COIN_ACC_DISABLE = 0xAC,
    CMD_COIN_ACC_RESET = 0xC0,
    CMD_BILL_STACK = 0x90,
    CMD_BILL_RETURN = 0x93,
    CMD_BILL_DISPENSE_BILLS = 0x94,
    CMD_BILL_DISPENSE_EMERGENCY_STOP = 0x95,
    CMD_BILL_EMPTY_STORE_TO_CASHBOX = 0x96,
    CMD_BILL_READ_BARCODE_DATA = 0x97,
    CMD_H1_PAY = 0x18,
    CMD_H2_PAY = 0x19,
    CMD_H1_RESUME = 0x20,
    CMD_H2_RESUME = 0x21,
    CMD_H1_TEST_PAY = 0x22,
    CMD_H2_TEST_PAY = 0x23,
    CMD_H1_REFIL = 0x28,
    CMD_H2_REFIL = 0x29,
    CMD_H1_UnPAY = 0x30,
    CMD_H2_UnPAY = 0x31,
    CMD_H1_SET_STOCK = 0x38,
    CMD_H2_SET_STOCK = 0x39,
    CMD_H1_RESET = 0xD0,
    CMD_H2_RESET = 0xD1,
    CMD_LIGHTS_SET = 0xC2,
    CMD_SEMAPHORE_SET = 0xC3,
    CMD_EXT_EEPROM_WRITE = 0xA0,
    CMD_EXT_EEPROM_READ = 0xA1,
    CMD_EXT_EEPROM_POLL = 0xA2,
    CMD_INIT = 0xE0,
    CMD_SET_WORKING_MODE = 0xE1,
    CMD_SELECTOR_OUTPUT_SET = 0xE2,
    CMD_SET_STAKE_TYPE_LONE = 0xE3,
    CMD_SET_ACCUMULATED_VALUE_BANCO = 0xE4,
    CMD_SET_GAME_OVER_SIGNAL = 0xE5,
    CMD_SET_UPPER_GAME_ACTIVE = 0xE6,
    CMD_GET_VERSION = 0x01,
    CMD_REBOOT = 0xF0,
    // Answers only
    CMD_ERR = 0x4B,
    CRC_ERR = 0x4C,
    BUSY_RESPONSE = 0x4E,
    CMD_UNKNOWN = 0x54,
    CMD_OK = 0x50,
    CMD_VERSION_INFO = 0x02,
};

struct TCodeRow {
    uint8_t Code;
    const char* Name;
    size_t MinDataLength = 0;  // of an answer with this code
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

struct TCoinsConfig {
    std::array<bool, COIN_CHANNELS> CoinEnable{};
    std::array<uint8_t, 5> CoinWay{};  // the cents of the coin that the sorter sends that way; 0: closed
    std::array<bool, CCTALK_BILL_CHANNELS> BillEnable{};
    uint8_t InitOption = 0;
    uint16_t BillRecycleChannel = 0;
    bool BillEscrow = false;                  // else bills are stacked without asking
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
