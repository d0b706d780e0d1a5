#pragma once

#include <ctime>
#include <string>

namespace brix2 {

// Gives the log of the last run the date and time as part of its name, and deletes the oldest such logs when
// they are older than 80 days and more than 5 exist.
void PutOldLogsAside(const std::string& file, time_t now);

}  // namespace brix2
