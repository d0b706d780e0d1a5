#pragma once

#include <string>
#include <utility>
#include <vector>

// Expressions that the reports' queries share. Only the program's own texts may be handed in: what comes
// from outside is bound.
namespace report_sql {

std::string DateText(const std::string& column);  // 2026-12-24
std::string TimeText(const std::string& column);  // 2026-12-24 18:05:00

// What a report calls the addresses: stations 1 to 20 by a word and their number, the others one by one.
struct TAddressNames {
    const char* Station;
    std::vector<std::pair<const char*, const char*>> Others;
};
// An address without a name stands as it is.
std::string AddressName(const std::string& column, const TAddressNames& names);

}  // namespace report_sql
