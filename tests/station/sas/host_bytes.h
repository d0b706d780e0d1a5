#pragma once

#include <cstdint>
#include <cstdio>
#include <sstream>
#include <string>
#include <vector>

// The bytes of the line as a casino's system makes them. Nothing here comes from the station's code.
namespace host {

using Bytes = std::vector<uint8_t>;

inline Bytes operator+(Bytes left, const Bytes& right) {
    left.insert(left.end(), right.begin(), right.end());
    return left;
}

// "01 0F 0000", where words of any even length may stand, and 'text in quotes.
inline Bytes Hex(const std::string& words) {
    Bytes bytes;
    std::istringstream all(words);
    for (std::string word; all >> word;) {
        if (word[0] == '\'') {
            bytes.insert(bytes.end(), word.begin() + 1, word.end());
            continue;
        }
        for (size_t at = 0; at < word.size(); at += 2)
            bytes.push_back(std::stoi(word.substr(at, 2), nullptr, 16));
    }
    return bytes;
}

inline std::string Digits(const Bytes& bytes) {
    std::string text;
    for (uint8_t byte : bytes) text += {"0123456789ABCDEF"[byte / 16], "0123456789ABCDEF"[byte % 16]};
    return text;
}

inline Bytes Bcd(uint64_t value, size_t size) {
    Bytes bytes(size);
    for (size_t at = size; at-- > 0; value /= 100) bytes[at] = value % 100 / 10 * 16 + value % 10;
    return bytes;
}

inline Bytes LowFirst(uint64_t value, size_t size) {
    Bytes bytes;
    for (; bytes.size() < size; value /= 256) bytes.push_back(value % 256);
    return bytes;
}

inline Bytes Counted(const Bytes& bytes) {
    return Bytes{static_cast<uint8_t>(bytes.size())} + bytes;
}

inline Bytes Part(const Bytes& bytes, size_t start, size_t size) {
    return start + size <= bytes.size() ? Bytes(bytes.begin() + start, bytes.begin() + start + size)
                                        : Bytes(size);
}

inline int64_t NumberAt(const Bytes& bytes, size_t start, size_t size) {
    return std::stoll(Digits(Part(bytes, start, size)));
}

inline uint16_t Crc(const Bytes& bytes) {
    unsigned crc = 0;
    for (uint8_t byte : bytes) {
        for (unsigned half : {byte % 16u, byte / 16u}) crc = crc / 16 ^ ((crc ^ half) % 16) * 0x1081;
    }
    return static_cast<uint16_t>(crc);
}

inline Bytes WithCrc(const Bytes& bytes) {
    return bytes + LowFirst(Crc(bytes), 2);
}

struct Transfer {
    uint8_t Type = 0x00;
    uint64_t Cashable = 0, Restricted = 0, Nonrestricted = 0;  // cents
    bool IsPartial = false;
    std::string Id{};  // empty: the host gives one
    uint8_t Flags = 0;
    uint32_t Asset = 1;
    Bytes Key = Bytes(20);
    Bytes Terms = Hex("00000000 0000");  // expiration and pool

    // From the command on, without the CRC.
    Bytes Poll() const {
        return Bytes{0x72} + Counted(Bytes{IsPartial, 0, Type} + Bcd(Cashable, 5) + Bcd(Restricted, 5) +
                                     Bcd(Nonrestricted, 5) + Bytes{Flags} + LowFirst(Asset, 4) + Key +
                                     Counted({Id.begin(), Id.end()}) + Terms + Bytes{0});
    }
};

// An answer to 0x72, from the command on.
struct Outcome {
    explicit Outcome(const Bytes& answer = {})
        : Status(answer.size() > 3 ? answer[3] : -1),
          Type(Part(answer, 5, 1)[0]),
          Cashable(NumberAt(answer, 6, 5)),
          Restricted(NumberAt(answer, 11, 5)),
          Nonrestricted(NumberAt(answer, 16, 5)),
          Answer(answer) {
        const Bytes id = Part(answer, 27, Part(answer, 26, 1)[0]);
        Id.assign(id.begin(), id.end());
    }
    bool HasMoved() const { return Status == 0x00 || Status == 0x01; }
    int64_t Sum() const { return Cashable + Restricted + Nonrestricted; }

    int Status;
    uint8_t Type;
    int64_t Cashable, Restricted, Nonrestricted;
    std::string Id;
    Bytes Answer;
};

}  // namespace host
