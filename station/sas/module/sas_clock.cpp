#include "station/sas/module/sas_clock.h"

#include "station/sas/line/sas_text.h"

TSASTime TSASTime::Now() {
    const time_t now = std::time(nullptr);
    tm parts{};
    localtime_r(&now, &parts);
    return {Formatted("%02d%02d%04d", parts.tm_mon + 1, parts.tm_mday, parts.tm_year + 1900),
            Formatted("%02d%02d%02d", parts.tm_hour, parts.tm_min, parts.tm_sec)};
}

std::optional<time_t> TSASTime::ToMoment() const {
    if (!ToNumber(Date) || !ToNumber(Time)) return std::nullopt;
    const int date = std::stoi(LastDigits(Date, 8));
    const int time = std::stoi(LastDigits(Time, 6));
    tm wanted{};
    wanted.tm_mon = date / 1000000 - 1;
    wanted.tm_mday = date / 10000 % 100;
    wanted.tm_year = date % 10000 - 1900;
    wanted.tm_hour = time / 10000;
    wanted.tm_min = time / 100 % 100;
    wanted.tm_sec = time % 100;
    wanted.tm_isdst = -1;
    tm normal = wanted;
    const time_t moment = std::mktime(&normal);
    const bool exists = normal.tm_mon == wanted.tm_mon && normal.tm_mday == wanted.tm_mday &&
                        wanted.tm_hour < 24 && wanted.tm_min < 60 && wanted.tm_sec < 60;
    return exists && moment >= 0 ? std::optional(moment) : std::nullopt;
}
