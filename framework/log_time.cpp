#include "framework/log_time.h"

#include <atomic>
#include <cstdint>

namespace brix2 {
namespace {

struct Date {
    int64_t year;
    int month;  // 0 is January
    int day;
};

// Counts in eras of 400 years that begin in March, so the leap day is the last of its year.
Date DateOf(int64_t daysSince1970) {
    const int64_t days = daysSince1970 + 719468;
    const int64_t era = (days >= 0 ? days : days - 146096) / 146097;
    const int64_t dayOfEra = days - era * 146097;
    const int64_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    const int64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const int64_t monthFromMarch = (5 * dayOfYear + 2) / 153;
    const int day = static_cast<int>(dayOfYear - (153 * monthFromMarch + 2) / 5 + 1);
    const int month = static_cast<int>((monthFromMarch + 2) % 12);
    return {yearOfEra + era * 400 + (month < 2 ? 1 : 0), month, day};
}

void PutNumber(char* text, int64_t number, int digits, char padding) {
    for (int i = digits - 1; i >= 0; --i) {
        text[i] = number == 0 && i != digits - 1 ? padding : static_cast<char>('0' + number % 10);
        number /= 10;
    }
}

std::atomic<long> secondsEastOfGreenwich{0};

}  // namespace

time_t LogClock() {
    const time_t now = std::time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    secondsEastOfGreenwich = local.tm_gmtoff;
    return now + local.tm_gmtoff;
}

time_t LogClockInSignal() {
    return std::time(nullptr) + secondsEastOfGreenwich;
}

void WriteLogTime(char (&text)[LOG_TIME_LENGTH + 1], time_t localSeconds) {
    constexpr int64_t DAY = 24 * 60 * 60;
    constexpr char DAYS[] = "ThuFriSatSunMonTueWed";  // 1970 began on a Thursday
    constexpr char MONTHS[] = "JanFebMarAprMayJunJulAugSepOctNovDec";
    const int64_t seconds = localSeconds < 0 ? 0 : localSeconds;
    const int64_t second = seconds % DAY;
    const Date date = DateOf(seconds / DAY);

    constexpr char FORM[] = "Www Mmm dd hh:mm:ss yyyy";
    for (int i = 0; i <= LOG_TIME_LENGTH; ++i) text[i] = FORM[i];
    for (int i = 0; i < 3; ++i) {
        text[i] = DAYS[seconds / DAY % 7 * 3 + i];
        text[4 + i] = MONTHS[date.month * 3 + i];
    }
    PutNumber(text + 8, date.day, 2, ' ');
    PutNumber(text + 11, second / 3600, 2, '0');
    PutNumber(text + 14, second / 60 % 60, 2, '0');
    PutNumber(text + 17, second % 60, 2, '0');
    PutNumber(text + 20, date.year, 4, '0');
}

}  // namespace brix2
