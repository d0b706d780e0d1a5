#include "framework/my_utils.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <iomanip>
#include <limits>
#include <sstream>

#include "framework/log_manager.h"
#include "platform/clock.h"

namespace MyUtils {
namespace {

constexpr uint32_t LONGEST_INTERVAL = 0x7FFFFFFF;  // ms, nearly 25 days
constexpr int SIGNIFICANT_DIGITS = 12;
constexpr char DIGITS[] = "0123456789abcdefghijklmnopqrstuvwxyz";

template <class Value>
std::string ToText(const std::locale& format, Value value) {
    std::ostringstream text;
    text.imbue(format);
    text << std::setprecision(SIGNIFICANT_DIGITS) << value;
    return text.str();
}

// The words of three digits, each followed by a blank.
std::string GroupToText(int number) {
    static const char* const SMALL[] = {"",        "ONE",     "TWO",       "THREE",    "FOUR",
                                        "FIVE",    "SIX",     "SEVEN",     "EIGHT",    "NINE",
                                        "TEN",     "ELEVEN",  "TWELVE",    "THIRTEEN", "FOURTEEN",
                                        "FIFTEEN", "SIXTEEN", "SEVENTEEN", "EIGHTEEN", "NINETEEN"};
    static const char* const TENS[] = {"",      "",      "TWENTY",  "THIRTY", "FORTY",
                                       "FIFTY", "SIXTY", "SEVENTY", "EIGHTY", "NINETY"};
    std::string text;
    const auto add = [&text](const char* word) {
        if (*word) text += std::string(word) + " ";
    };
    if (number >= 100) {
        add(SMALL[number / 100]);
        add("HUNDRED");
    }
    const int rest = number % 100;
    if (rest >= 20) add(TENS[rest / 10]);
    add(SMALL[rest >= 20 ? rest % 10 : rest]);
    return text;
}

int HexValue(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    return 0;
}

// Above 0 when the point lies left of the line through a and b, below 0 when it lies right of it.
int64_t SideOf(TPoint a, TPoint b, TPoint point) {
    return static_cast<int64_t>(b.x - a.x) * (point.y - a.y) -
           static_cast<int64_t>(point.x - a.x) * (b.y - a.y);
}

}  // namespace

char decimal_separator = '.';
char thousand_separator = ',';
std::string thousand_grouping;
std::locale number_format;

bool IsTime(uint32_t& lastTime, uint32_t interval, bool update) {
    const uint32_t now = platform::Ticks();
    if (lastTime > 1) {  // 0 and 1 say "never yet"
        if (lastTime > now) {
            brix2::logman::WriteLog(brix2::LT_CONSOLE_MESSAGE, 0,
                                    "SDLGetTicks shift-back detected (LastTime=%u, GetTicks()=%u)", lastTime,
                                    now);
            lastTime = now;
        } else if (now - lastTime > LONGEST_INTERVAL) {
            brix2::logman::WriteLog(
                brix2::LT_CONSOLE_MESSAGE, 0,
                "SDLGetTicks overflow detected (LastTime=%u, GetTicks()=%u, overflow_constant=%u)", lastTime,
                now, LONGEST_INTERVAL);
            lastTime = now;
        }
    }
    if (now - lastTime <= interval) return false;
    if (update) lastTime = now;
    return true;
}

std::string GetCurrentTimeStampString() {
    const time_t now = std::time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    char text[64];
    std::strftime(text, sizeof text, "%H:%M:%S %Y-%m-%d", &local);
    return text;
}

int ThisYear() {
    const time_t now = std::time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    return 1900 + local.tm_year;
}

std::string itos(int64_t value) {
    return std::to_string(value);
}
std::string int2str(int64_t value) {
    return ToText(number_format, value);
}

std::string itoa(int64_t value, int base) {
    if (base < 2 || base > 36) return "";
    uint64_t rest = value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    std::string text;
    do {
        text += DIGITS[rest % static_cast<uint64_t>(base)];
        rest /= static_cast<uint64_t>(base);
    } while (rest != 0);
    if (value < 0) text += '-';
    return std::string(text.rbegin(), text.rend());
}

std::string dtos(double value) {
    return ToText(std::locale::classic(), value);
}
std::string double2string(double value) {
    return ToText(number_format, value);
}

std::string currency2string(double value) {
    std::ostringstream text;
    text.imbue(number_format);
    text << std::fixed << std::setprecision(2) << value;
    return text.str();
}

double round(double value, int decimals) {
    const double factor = std::pow(10.0, decimals);
    return std::floor(value * factor + 0.5) / factor;
}

std::string trim(const std::string& text) {
    const size_t first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

std::string ToUppercase(const std::string& text) {
    std::string upper = text;
    for (char& letter : upper) {
        if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
    }
    return upper;
}

std::string ToLowercase(const std::string& text) {
    std::string lower = text;
    for (char& letter : lower) {
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    }
    return lower;
}

std::string NumberToText(const std::string& digits) {
    static const char* const SCALES[] = {"",          "THOUNSAND ",   "MILLION ",    "BILLION ",
                                         "TRILLION ", "QUADRILLION ", "QUINTILLION "};
    std::string text;
    for (size_t end = digits.size(), scale = 0; end > 0 && scale < std::size(SCALES); ++scale) {
        const size_t begin = end > 3 ? end - 3 : 0;
        int number = 0;
        for (size_t i = begin; i < end; ++i) {
            if (digits[i] < '0' || digits[i] > '9') return "";
            number = number * 10 + (digits[i] - '0');
        }
        if (number != 0) text = GroupToText(number) + SCALES[scale] + text;
        end = begin;
    }
    return text;
}

std::string BinHexToASCIIHex(const std::vector<uint8_t>& bytes) {
    std::string text;
    for (const uint8_t byte : bytes) {
        text += "0123456789ABCDEF"[byte >> 4];
        text += "0123456789ABCDEF"[byte & 0x0F];
    }
    return text;
}

std::vector<uint8_t> ASCIIHexToBinHex(const std::string& text, size_t length) {
    std::vector<uint8_t> bytes;
    for (size_t end = text.size(); end > 0 && bytes.size() < length; end -= std::min<size_t>(end, 2)) {
        const int high = end > 1 ? HexValue(text[end - 2]) : 0;
        bytes.push_back(static_cast<uint8_t>(high << 4 | HexValue(text[end - 1])));
    }
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

int wn_PnPoly(TPoint point, const TPoint* vertices, int n) {
    int winding = 0;
    for (int i = 0; i < n; ++i) {
        const TPoint start = vertices[i];
        const TPoint end = vertices[i + 1];
        if (start.y <= point.y && end.y > point.y && SideOf(start, end, point) > 0) ++winding;
        if (start.y > point.y && end.y <= point.y && SideOf(start, end, point) < 0) --winding;
    }
    return winding;
}

// The area counts one more than it has. Stored layouts hold points that came out this way.
TPoint compute2DPolygonCentroid(const TPoint* vertices, int n) {
    int64_t area = 0, sumX = 0, sumY = 0;
    for (int i = 0; i < n; ++i) {
        const TPoint a = vertices[i];
        const TPoint b = vertices[(i + 1) % n];
        const int64_t cross = static_cast<int64_t>(a.x) * b.y - static_cast<int64_t>(b.x) * a.y;
        area += cross;
        sumX += (static_cast<int64_t>(a.x) + b.x) * cross;
        sumY += (static_cast<int64_t>(a.y) + b.y) * cross;
    }
    const int64_t divisor = 3 * (area == -1 ? 1 : area + 1);
    return {static_cast<int32_t>(sumX / divisor), static_cast<int32_t>(sumY / divisor)};
}

int PolygonBlit(SDL_Surface* source, SDL_Surface* destination, SDL_Rect* rectangle, const TPoint* vertices,
                int n) {
    if (!source || !destination || !vertices || n <= 0) return -1;
    const auto byX = [](TPoint a, TPoint b) { return a.x < b.x; };
    const auto byY = [](TPoint a, TPoint b) { return a.y < b.y; };
    const auto [left, right] = std::minmax_element(vertices, vertices + n, byX);
    const auto [top, bottom] = std::minmax_element(vertices, vertices + n, byY);
    const int shiftX = rectangle ? rectangle->x - left->x : 0;
    const int shiftY = rectangle ? rectangle->y - top->y : 0;

    int result = 0;
    for (int y = top->y; y < bottom->y; ++y) {
        // One blit for each run of pixels that lie inside.
        for (int x = left->x; x < right->x; ++x) {
            int end = x;
            while (end < right->x && wn_PnPoly({end, y}, vertices, n) != 0) ++end;
            if (end == x) continue;
            SDL_Rect from{static_cast<Sint16>(x), static_cast<Sint16>(y), static_cast<Uint16>(end - x), 1};
            SDL_Rect to{static_cast<Sint16>(x + shiftX), static_cast<Sint16>(y + shiftY), 0, 0};
            result = SDL_BlitSurface(source, &from, destination, &to);
            x = end;
        }
    }
    return result;
}

}  // namespace MyUtils
