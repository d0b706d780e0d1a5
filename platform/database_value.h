#pragma once

#include <cstdint>
#include <string>
#include <variant>

namespace platform {

// A point of time as the database keeps it: local, to the millisecond.
struct DatabaseTime {
    int Year = 0, Month = 0, Day = 0;
    int Hour = 0, Minute = 0, Second = 0, Millisecond = 0;
};

struct DatabaseNull {};

// Whole numbers of any size come as int64_t, NUMERIC with decimals and floating-point numbers as double.
using DatabaseValue = std::variant<DatabaseNull, int64_t, double, std::string, DatabaseTime>;

enum class ColumnKind { Integer, Numeric, Double, Char, Varchar, Date, Time, Timestamp, Blob };

struct DatabaseColumn {
    std::string Name;  // as the query names it, in upper case
    ColumnKind Kind = ColumnKind::Varchar;
    int Scale = 0;   // decimals of a Numeric
    int Length = 0;  // bytes
};

}  // namespace platform
