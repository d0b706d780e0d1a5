#include "framework/app_param.h"

#include <charconv>
#include <sstream>

#include "framework/my_utils.h"

namespace brix2 {

std::string TAppParam::AsString() const {
    std::lock_guard<std::mutex> lock(mutex);
    return value;
}

long TAppParam::AsInteger() const {
    const std::string text = AsString();
    long number = 0;
    const char* end = text.data() + text.size();
    const auto plain = std::from_chars(text.data(), end, number);
    if (plain.ec == std::errc() && plain.ptr == end) return number;

    // Not plain digits: perhaps grouped as the program's number format has it.
    std::istringstream stream(text);
    stream.imbue(MyUtils::number_format);
    return stream >> number ? number : 0;
}

}  // namespace brix2
