#pragma once

#include <cstdint>
#include <locale>
#include <string>
#include <vector>

struct SDL_Surface;
struct SDL_Rect;

namespace MyUtils {

// True when more than `interval` ms have passed since `lastTime`; then, with `update`, that becomes now.
bool IsTime(uint32_t& lastTime, uint32_t interval, bool update);

std::string GetCurrentTimeStampString();  // "HH:MM:SS YYYY-MM-DD"
int ThisYear();

std::string itos(int64_t value);     // plain digits
std::string int2str(int64_t value);  // grouped as the program's number format says
std::string itoa(int64_t value, int base);
std::string dtos(double value);  // 12 significant digits, "C" format
std::string double2string(double value);
std::string currency2string(double value);  // two decimals in the program's number format
double round(double value, int decimals);

std::string trim(const std::string& text);  // blanks only
// Letters of other languages (bytes from 0x80) stay as they are.
std::string ToUppercase(const std::string& text);
std::string ToLowercase(const std::string& text);

// "1234" as "ONE THOUNSAND TWO HUNDRED THIRTY FOUR "
std::string NumberToText(const std::string& digits);

std::string BinHexToASCIIHex(const std::vector<uint8_t>& bytes);
// At most `length` bytes, filled from the end of the text.
std::vector<uint8_t> ASCIIHexToBinHex(const std::string& text, size_t length);

struct TPoint {
    int32_t x = 0;
    int32_t y = 0;
};

// Winding number of the point; the polygon has `n` corners and n + 1 points, the last equal to the first.
int wn_PnPoly(TPoint point, const TPoint* vertices, int n);
TPoint compute2DPolygonCentroid(const TPoint* vertices, int n);
int PolygonBlit(SDL_Surface* source, SDL_Surface* destination, SDL_Rect* rectangle, const TPoint* vertices,
                int n);

// The number format that the station sets from its parameters.
extern char decimal_separator;
extern char thousand_separator;
extern std::string thousand_grouping;  // as std::numpunct has it: "\3" for groups of three

class myseparators : public std::numpunct<char> {
protected:
    char do_decimal_point() const override { return decimal_separator; }
    char do_thousands_sep() const override { return thousand_separator; }
    std::string do_grouping() const override { return thousand_grouping; }
};

// For texts that people read. The programs' own streams stay plain: what one writes, another has to read.
extern std::locale number_format;

}  // namespace MyUtils
