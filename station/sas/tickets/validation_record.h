#pragma once

#include <cstdint>
#include <optional>
#include <string>

enum EValidationType : uint8_t {
    VALIDATION_CASHABLE = 0x00,
    VALIDATION_RESTRICTED = 0x01,
    VALIDATION_HANDPAY_RECEIPT = 0x10,
    VALIDATION_HANDPAY_NO_RECEIPT = 0x40,
};

// What the host is told of one printed ticket. The texts are digits.
struct structValidationRecord {
    std::string ToStr() const;  // 42 bytes in hexadecimal
    static std::optional<structValidationRecord> FromStr(const std::string& text);
    std::string NumberOnPaper() const;  // 07-1234-5678-9012-3456

    uint8_t IndexNumber = 0;  // its position + 1
    bool Read = true;         // by the host, or free
    bool Current = false;     // the one that the host gets next
    uint8_t ValidationType = VALIDATION_CASHABLE;
    std::string Date;  // MMDDYYYY
    std::string Time;  // HHMMSS
    std::string SystemId;
    std::string ValidationNumber;
    uint64_t Amount = 0;  // cents
    uint16_t TicketNumber = 0;
    std::string Expiration;  // a date, or days when it begins with 00
    uint16_t PoolId = 0;
};
