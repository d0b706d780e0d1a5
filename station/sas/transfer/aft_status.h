#pragma once

#include <cstdint>
#include <string>

// How a transfer stands, as the host is told.
enum EAftStatus : uint8_t {
    AFT_FULL_DONE = 0x00,
    AFT_PARTIAL_DONE = 0x01,
    AFT_PENDING = 0x40,
    AFT_ID_NOT_UNIQUE = 0x81,
    AFT_INVALID_FUNCTION = 0x82,
    AFT_INVALID_AMOUNT = 0x83,
    AFT_OVER_LIMIT = 0x84,
    AFT_NOT_WHOLE_CREDITS = 0x85,
    AFT_NO_PARTIAL_TO_HOST = 0x86,
    AFT_UNABLE_NOW = 0x87,
    AFT_WRONG_KEY = 0x89,
    AFT_NO_WIN = 0x8B,
    AFT_NO_DENOMINATION = 0x8C,
    AFT_NO_RECEIPT_DEVICE = 0x90,
    AFT_WRONG_ASSET = 0x93,
    AFT_NOT_LOCKED = 0x94,
    AFT_INVALID_ID = 0x95,
    AFT_UNEXPECTED_ERROR = 0x9F,
    AFT_UNSUPPORTED = 0xC1,
    AFT_NO_INFORMATION = 0xFF,
};

std::string GetAFTTransferStatusCodesTxt(int code);
