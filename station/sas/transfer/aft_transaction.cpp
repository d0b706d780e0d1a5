#include "station/sas/transfer/aft_transaction.h"

#include <algorithm>

#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/sas_money_texts.h"

namespace {

constexpr size_t FIELDS = 19;

constexpr Ips EVENT_TEXTS[] = {
    {AFT_TO_MACHINE, "to gaming machine: "},
    {AFT_TO_HOST, "from gaming machine: "},
    {AFT_WIN_TO_HOST, "Win from gaming machine to host: "},
    {AFT_BONUS, "Bonus coin out win amount from host to gaming machine: "},
    {AFT_BONUS_JACKPOT, "Bonus jackpot win amount from host to gaming machine: "},
};

}  // namespace

std::string TSASAftTransaction::ToStr() const {
    return Formatted("%02X|%02X|%02X|%02X|%02X|%s|%s|%s|%02X|%u|%02zX|%s|%s|%s|%s|%u|%s|%s|%s", TransferCode,
                     TransactionBufferPosition, TransferStatus, ReceiptStatus, TransferType,
                     Amounts[0].c_str(), Amounts[1].c_str(), Amounts[2].c_str(), TransferFlags, AssetNumber,
                     TransactionId.size(), TransactionId.c_str(), TransactionDate.c_str(),
                     TransactionTime.c_str(), Expiration.c_str(), PoolId, CumulativeAmounts[0].c_str(),
                     CumulativeAmounts[1].c_str(), CumulativeAmounts[2].c_str());
}

std::optional<TSASAftTransaction> TSASAftTransaction::FromStr(const std::string& text) {
    std::vector<std::string> fields = Split(text, '|');
    bool isReadable = fields.size() >= FIELDS - 1;
    fields.resize(FIELDS);
    const auto byte = [&](size_t field) {
        const auto bytes = fields[field].empty() || fields[field].size() > 2
                               ? std::nullopt
                               : FromHex(LastDigits(fields[field], 2));
        isReadable = isReadable && bytes;
        return bytes ? bytes->front() : uint8_t{0};
    };
    const auto number = [&](size_t field) {
        isReadable = isReadable && ToNumber(fields[field]);
        return static_cast<uint32_t>(ToNumber(fields[field]).value_or(0));
    };
    TSASAftTransaction record;
    record.TransferCode = byte(0);
    record.TransactionBufferPosition = byte(1);
    record.TransferStatus = byte(2);
    record.ReceiptStatus = byte(3);
    record.TransferType = byte(4);
    record.Amounts = {fields[5], fields[6], fields[7]};
    record.TransferFlags = byte(8);
    record.AssetNumber = number(9);
    record.TransactionId = fields[11].substr(0, byte(10));
    record.TransactionDate = fields[12];
    record.TransactionTime = fields[13];
    record.Expiration = fields[14];
    record.PoolId = number(15);
    record.CumulativeAmounts = {fields[16], fields[17], fields[18]};
    if (isReadable) return record;
    SAS_Log(brix2::LT_ERROR, "ERROR: AFT transaction string invalid: %s", text.c_str());
    return std::nullopt;
}

std::optional<TSASAmounts> TSASAftTransaction::Cents() const {
    const auto cashable = ToNumber(Amounts[0]), restricted = ToNumber(Amounts[1]),
               nonrestricted = ToNumber(Amounts[2]);
    if (!cashable || !restricted || !nonrestricted) return std::nullopt;
    return TSASAmounts{*cashable, *restricted, *nonrestricted};
}

void TSASAftTransaction::SetCents(const TSASAmounts& cents) {
    Amounts = {std::to_string(cents.Cashable), std::to_string(cents.Restricted),
               std::to_string(cents.Nonrestricted)};
}

bool TSASAftTransaction::HasValidId() const {
    const auto isHarmful = [](unsigned char letter) {
        return letter < ' ' || letter == 0x7F || letter == '|';
    };
    return TransactionId.size() <= LONGEST_TRANSACTION_ID &&
           std::none_of(TransactionId.begin(), TransactionId.end(), isHarmful);
}

void TSASAftTransaction::UpdateTransferFlag(uint64_t storedFlags) {
    constexpr uint8_t LASTING_FLAGS = 0x4B;
    if (!(TransferFlags & AFT_FLAG_SETS_FLAGS)) TransferFlags = storedFlags & LASTING_FLAGS;
}

std::string TSASAftTransaction::FormatAftTransferEvent(const std::string& currency) const {
    constexpr const char* NAMES[] = {" cashable:", " restricted:", " non restricted:"};
    std::string amounts;
    for (size_t kind = 0; kind < Amounts.size(); ++kind) {
        if (const uint64_t cents = ToNumber(Amounts[kind]).value_or(0))
            amounts += NAMES[kind] + FormatToCurrency(cents, currency);
    }
    if (amounts.empty()) amounts = " " + FormatToCurrency(0, currency);
    return FindMsg(EVENT_TEXTS, TransferType) + amounts + " TransactionID=" + TransactionId;
}
