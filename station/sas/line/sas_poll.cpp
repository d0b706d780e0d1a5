#include "station/sas/line/sas_poll.h"

#include "platform/digest.h"
#include "station/sas/line/sas_text.h"

uint16_t TSASPoll::CcittCrc(const uint8_t* data, size_t size) {
    return digest::Crc_CCITT_jcm(0, data, size);
}

TSASPoll TSASPoll::Response(uint8_t address, uint8_t command, const TSASPoll& data) {
    TSASPoll frame({address, command});
    frame.AppendBuf(data.Data);
    return frame.AppendInt(CcittCrc(frame.Data.data(), frame.Len()), CRC_SIZE);
}

bool TSASPoll::IsForOthers(uint8_t address) const {
    return IsSync80() || ((IsGeneralPoll() || IsLongPoll()) && Address() != address);
}

bool TSASPoll::IsComplete(TLongPollForm form) const {
    if (!IsLongPoll()) return IsGeneralPoll() || IsSync80();
    if (form.Length == VARIABLE_LENGTH) return Len() == 3 + GetByte(2) + CRC_SIZE;
    return Len() == static_cast<size_t>(form.Length);
}

bool TSASPoll::IsCrcOK() const {
    if (Len() < CRC_SIZE) return false;
    const size_t size = Len() - CRC_SIZE;
    return GetInt(size, CRC_SIZE) == CcittCrc(Data.data(), size);
}

std::vector<uint8_t> TSASPoll::GetBuf(size_t start, size_t size) const {
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < size; ++i) bytes.push_back(GetByte(start + i));
    return bytes;
}

uint32_t TSASPoll::GetInt(size_t start, size_t size) const {
    uint32_t value = 0;
    while (size > 0) value = value << 8 | GetByte(start + --size);
    return value;
}

std::string TSASPoll::GetStr(size_t start, size_t size) const {
    const std::vector<uint8_t> bytes = GetBuf(start, size);
    return {bytes.begin(), bytes.end()};
}

std::string TSASPoll::GetBCDAsStr(size_t start, size_t size) const {
    return BCDToStr(GetBuf(start, size));
}

TSASPoll& TSASPoll::AppendChar(uint8_t byte, size_t copies) {
    for (size_t i = 0; i < copies && Len() < LONGEST; ++i) Data.push_back(byte);
    return *this;
}

TSASPoll& TSASPoll::AppendBuf(const std::vector<uint8_t>& bytes) {
    for (uint8_t byte : bytes) AppendChar(byte);
    return *this;
}

TSASPoll& TSASPoll::AppendStr(const std::string& text) {
    return AppendBuf({text.begin(), text.end()});
}

TSASPoll& TSASPoll::AppendInt(uint32_t value, size_t size) {
    for (size_t i = 0; i < size; ++i, value >>= 8) AppendChar(value & 0xFF);
    return *this;
}

TSASPoll& TSASPoll::AppendBCD(uint64_t value, size_t size) {
    return AppendBuf(StrToBCD(std::to_string(value), size));
}

TSASPoll& TSASPoll::AppendBCD(const std::string& digits, size_t size) {
    const std::string all = LastDigits(digits, 2 * size);
    for (size_t at = 0; at < all.size(); at += 2) AppendBCD(ToNumber(all.substr(at, 2)).value_or(0), 1);
    return *this;
}

TSASPoll TSASPoll::WithLength() const {
    return TSASPoll().AppendChar(static_cast<uint8_t>(Len())).AppendBuf(Data);
}

// A ticket's number is as good as its money: only its last four digits are shown.
bool TSASPoll::IsSecret(size_t position) const {
    constexpr size_t KEY_SIZE = 20, HIDDEN_OF_NUMBER = 7;
    const auto isIn = [position](size_t start, size_t size) {
        return position >= start && position < start + size;
    };
    switch (Command()) {
        case 0x4D:
            return isIn(11, HIDDEN_OF_NUMBER - 1);  // its system ID stands elsewhere
        case 0x58:
            return Received && isIn(2, HIDDEN_OF_NUMBER);
        case 0x70:
        case 0x71:
            return isIn(10, HIDDEN_OF_NUMBER);
        case 0x72:
            return Received && isIn(26, KEY_SIZE);
        case 0x73:
            return isIn(8, KEY_SIZE);
        default:
            return false;
    }
}

std::string TSASPoll::GetAsStr() const {
    std::string text = Received ? "|" : "";
    for (size_t at = 0; at < Len(); ++at) text += IsSecret(at) ? "** " : Formatted("%x ", Data[at]);
    return text;
}
