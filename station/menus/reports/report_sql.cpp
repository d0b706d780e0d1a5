#include "station/menus/reports/report_sql.h"

namespace report_sql {
namespace {

constexpr int NAMED_STATIONS = 20;

// The database writes a time stamp with this many characters, down to a ten thousandth of a second.
std::string StampText(const std::string& column, int length) {
    return "left(cast(" + column + " as varchar(24)), " + std::to_string(length) + ")";
}

}  // namespace

std::string DateText(const std::string& column) {
    return StampText(column, 10);
}

std::string TimeText(const std::string& column) {
    return StampText(column, 19);
}

std::string AddressName(const std::string& column, const TAddressNames& names) {
    std::string sql = "case " + column;
    const auto add = [&](const std::string& address, const std::string& name) {
        sql += " when '" + address + "' then '" + name + "'";
    };
    for (const auto& [address, name] : names.Others) add(address, name);
    for (int station = 1; station <= NAMED_STATIONS; ++station)
        add("192.168.0." + std::to_string(station), names.Station + (" " + std::to_string(station)));
    return sql + " else " + column + " end";
}

}  // namespace report_sql
