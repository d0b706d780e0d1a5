#include "station/sas/line/sas_text.h"

#include "framework/my_utils.h"

std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> fields(1);
    for (char letter : text) {
        if (letter == separator)
            fields.emplace_back();
        else
            fields.back() += letter;
    }
    return fields;
}

std::optional<uint64_t> ToNumber(const std::string& digits) {
    constexpr size_t MOST_DIGITS = 19;
    if (digits.empty() || digits.size() > MOST_DIGITS ||
        digits.find_first_not_of("0123456789") != digits.npos)
        return std::nullopt;
    return std::stoull(digits);
}

std::string LastDigits(const std::string& digits, size_t count) {
    if (digits.size() >= count) return digits.substr(digits.size() - count);
    return std::string(count - digits.size(), '0') + digits;
}

std::string BCDToStr(const std::vector<uint8_t>& bytes) {
    std::string digits;
    for (uint8_t byte : bytes) {
        digits += static_cast<char>('0' + (byte >> 4));
        digits += static_cast<char>('0' + (byte & 0x0F));
    }
    return digits;
}

std::vector<uint8_t> StrToBCD(const std::string& digits, size_t size) {
    const std::string all = LastDigits(digits, 2 * size);
    std::vector<uint8_t> bytes;
    for (size_t at = 0; at < all.size(); at += 2)
        bytes.push_back(static_cast<uint8_t>((all[at] & 0x0F) << 4 | (all[at + 1] & 0x0F)));
    return bytes;
}

std::string ToHex(const std::vector<uint8_t>& bytes) {
    return MyUtils::ToLowercase(MyUtils::BinHexToASCIIHex(bytes));
}

std::optional<std::vector<uint8_t>> FromHex(const std::string& text) {
    if (text.size() % 2 != 0 || text.find_first_not_of("0123456789abcdefABCDEF") != text.npos)
        return std::nullopt;
    return MyUtils::ASCIIHexToBinHex(text, text.size() / 2);
}
