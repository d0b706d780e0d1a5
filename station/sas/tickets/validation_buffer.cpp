#include "station/sas/tickets/validation_buffer.h"

#include <algorithm>
#include <cstdio>

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/tickets/ticket_queue.h"

namespace {

constexpr uint32_t REMINDER_MS = 15000;

}  // namespace

structValidationRecord TValidationBuffer::FreeRecord(int position) {
    structValidationRecord record;
    record.IndexNumber = static_cast<uint8_t>(position + 1);
    return record;
}

void TValidationBuffer::FromMirrorToBuffer() {
    for (int position = 0; position < SIZE; ++position) {
        const std::string text = parameters.Get(ParameterName(position));
        const auto record = structValidationRecord::FromStr(text);
        const bool isSound = record && record->IndexNumber == position + 1;
        if (!isSound) SAS_Log(brix2::LT_ERROR, "Validation record %d is damaged and was freed.", position);
        records[position] = isSound ? *record : FreeRecord(position);
    }
    FromBufferToMirror();
    bufferTimer.Start(1);
}

void TValidationBuffer::FromBufferToMirror() {
    for (int position = 0; position < SIZE; ++position)
        parameters.Set(ParameterName(position), records[position].ToStr());
}

std::optional<structValidationRecord> TValidationBuffer::RecordToPrint() const {
    const auto position = ToNumber(parameters.Get(TICKET_REC_TO_PRINT));
    if (!position || *position >= SIZE) return std::nullopt;
    return records[*position];
}

int TValidationBuffer::UnreadRecords() const {
    return static_cast<int>(
        std::count_if(records.begin(), records.end(), [](const auto& record) { return !record.Read; }));
}

bool TValidationBuffer::HasTicket(const std::string& systemId, const std::string& validationNumber) const {
    return std::any_of(records.begin(), records.end(), [&](const auto& record) {
        return record.Amount != 0 && record.SystemId == systemId &&
               record.ValidationNumber == validationNumber;
    });
}

int TValidationBuffer::NextFrom(int position, bool read) const {
    for (int step = 0; step < SIZE; ++step) {
        if (records[(position + step) % SIZE].Read == read) return (position + step) % SIZE;
    }
    return position;
}

void TValidationBuffer::MakeCurrent(int position) {
    for (auto& record : records) record.Current = false;
    records[position].Current = true;
    FromBufferToMirror();
}

int TValidationBuffer::GetCurrentRecordPos() {
    int marked = SIZE - 1;
    while (marked > 0 && !records[marked].Current) --marked;
    const int position = NextFrom(marked, false);
    if (!records[position].Read && !records[position].Current) MakeCurrent(position);
    return position;
}

void TValidationBuffer::MarkValRecAsRead(int position) {
    if (position != GetCurrentRecordPos() || records[position].Read) return;
    records[position].Read = true;
    MakeCurrent((position + 1) % SIZE);
}

int TValidationBuffer::Place(structValidationRecord& record) {
    const int position = NextFrom(GetCurrentRecordPos(), true);
    record.IndexNumber = static_cast<uint8_t>(position + 1);
    record.Read = false;
    record.Current = records[position].Current;
    return position;
}

void TValidationBuffer::AddValidationRecord(structValidationRecord record) {
    const int position = record.IndexNumber - 1;
    if (IsValidationBufferEmpty()) bufferTimer.Start(REMINDER_MS);
    record.Current = records.at(position).Current;  // the host may have read on meanwhile
    records[position] = record;
    FromBufferToMirror();
    std::printf("Validation rec added %d\n", position);
}

uint8_t TValidationBuffer::DueReminder() {
    if (IsValidationBufferEmpty() || !bufferTimer.IsDue(REMINDER_MS)) return EXC_NONE;
    const bool isHandpay = records[GetCurrentRecordPos()].ValidationType == VALIDATION_HANDPAY_NO_RECEIPT;
    return isHandpay ? EXC_HANDPAY_VALIDATED : EXC_TICKET_PRINTED;
}
