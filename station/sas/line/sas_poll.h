#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The third byte tells how many follow it before the CRC.
constexpr int VARIABLE_LENGTH = -1;

// What long polls with the same command look like.
struct TLongPollForm {
    char Type = ' ';  // 'R' asks and has no CRC, 'M' asks about one game, 'S' brings something; ' ' unknown
    int Length = 0;   // of the whole frame
};

// One frame of the SAS line, received or to be sent. Positions count from the address.
class TSASPoll {
public:
    static constexpr size_t LONGEST = 256;
    static constexpr size_t CRC_SIZE = 2;
    static constexpr uint8_t BROADCAST = 0;
    static constexpr uint8_t POLL_BIT = 0x80;  // of a general poll, the sync and a NACK

    TSASPoll() = default;
    explicit TSASPoll(std::vector<uint8_t> bytes) : Data(std::move(bytes)) {}
    static TSASPoll Ack(uint8_t address) { return TSASPoll({address}); }
    static TSASPoll Nack(uint8_t address) { return Ack(address | POLL_BIT); }
    // Address, command, data and CRC.
    static TSASPoll Response(uint8_t address, uint8_t command, const TSASPoll& data);

    bool operator==(const TSASPoll& other) const { return Data == other.Data; }
    size_t Len() const { return Data.size(); }

    // --- What a received frame is

    bool IsSync80() const { return Len() == 1 && Data[0] == POLL_BIT; }
    bool IsGeneralPoll() const { return Len() == 1 && Data[0] > POLL_BIT; }
    bool IsLongPoll() const { return Len() >= 2 && Data[0] < POLL_BIT; }
    bool IsFor(uint8_t address) const { return (IsGeneralPoll() || IsLongPoll()) && Address() == address; }
    // The sync and the polls of others: the host has turned away from this machine.
    bool IsForOthers(uint8_t address) const;
    bool IsComplete(TLongPollForm form) const;  // the form counts for a long poll only
    bool IsCrcOK() const;
    uint8_t Address() const { return GetByte(0) & ~POLL_BIT; }
    uint8_t Command() const { return GetByte(1); }
    // Whether these bytes stand before the CRC.
    bool Holds(size_t start, size_t size) const { return start + size + CRC_SIZE <= Len(); }

    // --- Reading: bytes beyond the end are 0

    uint8_t GetByte(size_t position) const { return position < Len() ? Data[position] : 0; }
    std::vector<uint8_t> GetBuf(size_t start, size_t size) const;
    uint32_t GetInt(size_t start, size_t size) const;  // low byte first
    std::string GetStr(size_t start, size_t size) const;
    std::string GetBCDAsStr(size_t start, size_t size) const;

    // --- Building

    TSASPoll& AppendChar(uint8_t byte, size_t copies = 1);
    TSASPoll& AppendBuf(const std::vector<uint8_t>& bytes);
    TSASPoll& AppendStr(const std::string& text);
    TSASPoll& AppendInt(uint32_t value, size_t size);  // low byte first
    // The low digits that fit, the highest first. A pair that is no number gives 0.
    TSASPoll& AppendBCD(uint64_t value, size_t size);
    TSASPoll& AppendBCD(const std::string& digits, size_t size);
    // The same bytes behind one that counts them.
    TSASPoll WithLength() const;

    // For the log: without the registration key or a ticket's number, and a received frame with "|" in front.
    std::string GetAsStr() const;

    static uint16_t CcittCrc(const uint8_t* data, size_t size);

    std::vector<uint8_t> Data;
    bool Received = false;
    uint32_t LastByteTicks = 0;

private:
    bool IsSecret(size_t position) const;
};
