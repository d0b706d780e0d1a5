#pragma once

#include <array>

#include "station/sas/line/sas_timer.h"
#include "station/sas/module/sas_parameters.h"
#include "station/sas/tickets/validation_record.h"

// The records of printed tickets. One that the host hasn't read is never overwritten. The caller holds the
// module's state.
class TValidationBuffer {
public:
    static constexpr int SIZE = 31;
    static std::string ParameterName(int position) { return "VALIDATION_RECORD_" + std::to_string(position); }
    static structValidationRecord FreeRecord(int position);

    explicit TValidationBuffer(TSASParameters& parameters) : parameters(parameters) {}

    void FromMirrorToBuffer();

    const structValidationRecord& Record(int position) const { return records.at(position); }
    std::optional<structValidationRecord> RecordToPrint() const;
    // A new ticket with the number of one of these would pass for that one, and wouldn't be printed.
    bool HasTicket(const std::string& systemId, const std::string& validationNumber) const;
    bool IsValidationBufferEmpty() const { return UnreadRecords() == 0; }
    bool IsValidationBufferFull() const { return UnreadRecords() == SIZE; }
    int GetCurrentRecordPos();  // an unread one, while there are any
    void MarkValRecAsRead(int position);

    // Gives a new record its place in a buffer that isn't full. It is added when it has been stored.
    int Place(structValidationRecord& record);
    void AddValidationRecord(structValidationRecord record);

    // Every 15 s while the host has something to read: the exception that tells it so. Else 0.
    uint8_t DueReminder();

private:
    int UnreadRecords() const;
    int NextFrom(int position, bool read) const;
    void MakeCurrent(int position);
    void FromBufferToMirror();

    TSASParameters& parameters;
    std::array<structValidationRecord, SIZE> records;
    TSASTimer bufferTimer;
};
