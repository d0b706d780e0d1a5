#include "station/sas/tickets/validation_record.h"

#include "station/sas/line/sas_poll.h"
#include "station/sas/line/sas_text.h"

std::string structValidationRecord::ToStr() const {
    return ToHex(TSASPoll({IndexNumber, Read, Current, ValidationType})
                     .AppendBCD(Date, 4)
                     .AppendBCD(Time, 3)
                     .AppendBCD(SystemId, 1)
                     .AppendBCD(ValidationNumber, 8)
                     .AppendBCD(Amount, 5)
                     .AppendChar(0)
                     .AppendInt(TicketNumber, 2)
                     .AppendBCD(Expiration, 4)
                     .AppendInt(PoolId, 2)
                     .AppendChar(0, 8)
                     .Data);
}

std::optional<structValidationRecord> structValidationRecord::FromStr(const std::string& text) {
    constexpr size_t SIZE = 42;
    const TSASPoll bytes(FromHex(text).value_or(std::vector<uint8_t>()));
    const bool hasDigits =
        (bytes.GetBCDAsStr(4, 21) + bytes.GetBCDAsStr(28, 4)).find_first_not_of("0123456789") == text.npos;
    if (bytes.Len() < SIZE || bytes.GetByte(1) > 1 || bytes.GetByte(2) > 1 || !hasDigits) return std::nullopt;
    structValidationRecord record;
    record.IndexNumber = bytes.GetByte(0);
    record.Read = bytes.GetByte(1) == 1;
    record.Current = bytes.GetByte(2) == 1;
    record.ValidationType = bytes.GetByte(3);
    record.Date = bytes.GetBCDAsStr(4, 4);
    record.Time = bytes.GetBCDAsStr(8, 3);
    record.SystemId = bytes.GetBCDAsStr(11, 1);
    record.ValidationNumber = bytes.GetBCDAsStr(12, 8);
    record.Amount = std::stoull(bytes.GetBCDAsStr(20, 5));
    record.TicketNumber = static_cast<uint16_t>(bytes.GetInt(26, 2));
    record.Expiration = bytes.GetBCDAsStr(28, 4);
    record.PoolId = static_cast<uint16_t>(bytes.GetInt(32, 2));
    return record;
}

std::string structValidationRecord::NumberOnPaper() const {
    std::string number = SystemId;
    for (size_t at = 0; at < ValidationNumber.size(); at += 4) number += "-" + ValidationNumber.substr(at, 4);
    return number;
}
