#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/database_value.h"

class TDBPilot;

// One value of a loaded row.
class TDBField {
public:
    TDBField() = default;
    TDBField(platform::DatabaseValue value, platform::ColumnKind kind)
        : value(std::move(value)), kind(kind) {}

    bool IsNull() const { return std::holds_alternative<platform::DatabaseNull>(value); }
    std::string asString(bool currency = false) const;

private:
    friend int32_t AsInteger(const TDBField* field);
    friend int64_t AsInt64(const TDBField* field);

    platform::DatabaseValue value;
    platform::ColumnKind kind = platform::ColumnKind::Varchar;
};

// -1 for no field, an empty one and one that isn't a number. Texts count when they are digits only.
int32_t AsInteger(const TDBField* field);
int64_t AsInt64(const TDBField* field);

// The whole answer of one select, copied into memory for a grid to walk and redraw.
class TDBDataSet {
public:
    static constexpr int ROWS_LIMIT = 10000;

    // 0, or -1 and the rows stay as they were. The log is shown newest first, but a LOG_MESSAGE that it keeps
    // in pieces from its beginning.
    int Open();
    void Close();
    bool Opened() const { return opened; }

    int Count() const { return static_cast<int>(rows.size()); }
    bool Empty() const { return rows.empty(); }
    int ColumnsCount() const;

    // The cursor: 1 when it moved. First answers 0, Last the number of rows.
    int First();
    int Next();
    int Prev();
    int Last();

    // By the alias that the select gives a column, else its name; capital letters count.
    int GetFieldIxByName(const std::string& label) const;
    const TDBField* GetFieldByIndex(int index) const;
    const TDBField* GetFieldByName(const std::string& label) const;

    TDBPilot* Pilot = nullptr;
    std::string SQL;
    std::vector<platform::DatabaseValue> Values;  // for its question marks
    std::string KeyField;                         // the column that a grid hands to its row-select callback
    int MaxRows = -1;                             // -1: no limit but ROWS_LIMIT

private:
    using TRow = std::vector<TDBField>;

    void PutPiecesInOrder();

    std::vector<TRow> rows;
    std::vector<std::string> labels;  // one to a column
    size_t current = 0;
    bool opened = false;
};
