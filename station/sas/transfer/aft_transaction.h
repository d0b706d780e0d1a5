#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "station/sas/module/sas_amounts.h"
#include "station/sas/transfer/aft_status.h"

enum EAftCode : uint8_t {
    AFT_FULL = 0x00,
    AFT_PARTIAL = 0x01,  // as much as can be moved
    AFT_INTERROGATE_STATUS = 0xFE,
    AFT_INTERROGATE = 0xFF,
};

enum EAftType : uint8_t {
    AFT_TO_MACHINE = 0x00,
    AFT_BONUS = 0x10,
    AFT_BONUS_JACKPOT = 0x11,  // an attendant pays it
    AFT_TO_HOST = 0x80,
    AFT_WIN_TO_HOST = 0x90,
};

constexpr uint8_t AFT_FLAG_SETS_FLAGS = 0x01;
constexpr uint8_t AFT_FLAG_LOCK_REQUIRED = 0x40;
constexpr uint8_t AFT_FLAG_RECEIPT = 0x80;
constexpr uint8_t NO_RECEIPT = 0xFF;
constexpr size_t LONGEST_TRANSACTION_ID = 20;

// One request of the host and what became of it.
struct TSASAftTransaction {
    // Digits of cents: cashable, restricted, nonrestricted.
    using TAmountTexts = std::array<std::string, 3>;

    std::string ToStr() const;
    static std::optional<TSASAftTransaction> FromStr(const std::string& text);

    std::optional<TSASAmounts> Cents() const;  // nothing when one of them is no number
    void SetCents(const TSASAmounts& cents);
    bool IsBonus() const { return TransferType == AFT_BONUS || TransferType == AFT_BONUS_JACKPOT; }
    bool IsToHost() const { return TransferType == AFT_TO_HOST || TransferType == AFT_WIN_TO_HOST; }
    bool HasValidId() const;
    // A request that doesn't set the flags has those of the last one that did.
    void UpdateTransferFlag(uint64_t storedFlags);
    std::string FormatAftTransferEvent(const std::string& currency) const;

    uint8_t TransferCode = 0;
    uint8_t TransactionIndex = 0;  // not stored
    std::string RegistrationKey;   // not stored
    uint8_t TransactionBufferPosition = 0;
    uint8_t TransferStatus = AFT_NO_INFORMATION;
    uint8_t ReceiptStatus = NO_RECEIPT;
    uint8_t TransferType = 0;
    TAmountTexts Amounts{"0000000000", "0000000000", "0000000000"};
    uint8_t TransferFlags = 0;
    uint32_t AssetNumber = 0;
    std::string TransactionId;
    std::string TransactionDate = "00000000";
    std::string TransactionTime = "000000";
    std::string Expiration = "00000000";
    uint32_t PoolId = 0;
    TAmountTexts CumulativeAmounts;  // empty: not reported
};
