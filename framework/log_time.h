#pragma once

#include <ctime>

namespace brix2 {

constexpr int LOG_TIME_LENGTH = 24;

// Writes a local time given in seconds as asctime does, without its line break. It uses neither locks nor
// memory, so that the handler of a fatal signal may call it.
void WriteLogTime(char (&text)[LOG_TIME_LENGTH + 1], time_t localSeconds);

// Seconds of local time. Any thread.
time_t LogClock();
// The same without a lock, from the time zone that LogClock saw last.
time_t LogClockInSignal();

}  // namespace brix2
