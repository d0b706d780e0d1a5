#include "station/sas/transfer/aft_history.h"

#include <algorithm>

int TSASAftHistoryBuf::Newest() const {
    return static_cast<int>(std::min<uint64_t>(parameters.Number("AFT_CURRENT"), SIZE));
}

bool TSASAftHistoryBuf::IsEmpty() const {
    return Newest() == 0 && parameters.Get("AFT_CURRENT_TRANSACTION").empty();
}

std::optional<TSASAftTransaction> TSASAftHistoryBuf::At(int position) const {
    if (position < 1 || position > SIZE) return std::nullopt;
    const std::string text = parameters.Get(ParameterName(position));
    return text.empty() ? std::nullopt : TSASAftTransaction::FromStr(text);
}

std::optional<TSASAftTransaction> TSASAftHistoryBuf::GetTransaction(uint8_t index) const {
    constexpr int NEWEST = 0xFF, FIRST_RELATIVE = 0x81;
    if (index == 0 || index == NEWEST) {
        const std::string pending = parameters.Get("AFT_CURRENT_TRANSACTION");
        return pending.empty() ? At(Newest()) : TSASAftTransaction::FromStr(pending);
    }
    if (index < FIRST_RELATIVE) return At(index);
    const int position = Newest() - (NEWEST - index);
    return At(position > 0 ? position : position + SIZE);
}

std::optional<std::string> TSASAftHistoryBuf::GetLastTransactionID() const {
    const auto record = At(Newest());
    return record ? std::optional(record->TransactionId) : std::nullopt;
}

TParameterValues TSASAftHistoryBuf::CommitToBuffer(TSASAftTransaction& record, bool save) const {
    TParameterValues values{{"AFT_CURRENT_TRANSACTION", ""},
                            {"AFT_TRANSFER_STATUS", std::to_string(save ? AFT_TS_PROCESSED : AFT_TS_IDLE)}};
    if (!save) return values;
    const int position = Newest() % SIZE + 1;
    record.TransactionBufferPosition = static_cast<uint8_t>(position);
    values[ParameterName(position)] = record.ToStr();
    values["AFT_CURRENT"] = std::to_string(position);
    return values;
}
