#include "station/data/db_data_set.h"

#include <algorithm>
#include <cstdio>

#include "framework/formatted.h"
#include "framework/my_utils.h"
#include "platform/database_error.h"
#include "station/data/db_pilot.h"
#include "station/data/log_pieces.h"

using platform::ColumnKind;
using platform::DatabaseColumn;
using platform::DatabaseTime;
using platform::DatabaseValue;

namespace {

std::string TimeText(const DatabaseTime& time, ColumnKind kind) {
    std::string text;
    if (kind != ColumnKind::Time) text = Formatted("%d:%02d:%02d", time.Year, time.Month, time.Day);
    if (kind != ColumnKind::Date) text += Formatted(" %02d:%02d:%02d", time.Hour, time.Minute, time.Second);
    return text;
}

DatabaseValue Loaded(const DatabaseValue& value, const DatabaseColumn& column) {
    if (column.Kind == ColumnKind::Blob) return platform::DatabaseNull{};
    // The database fills up texts of fixed length, also those that a CASE gives.
    if (const auto* text = std::get_if<std::string>(&value);
        text != nullptr && column.Kind == ColumnKind::Char)
        return text->substr(0, text->find_last_not_of(' ') + 1);
    // 64-bit numbers are amounts: shown like those with decimals.
    if (const auto* whole = std::get_if<int64_t>(&value);
        whole != nullptr && column.Length == sizeof(int64_t))
        return static_cast<double>(*whole);
    return value;
}

}  // namespace

std::string TDBField::asString(bool currency) const {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* whole = std::get_if<int64_t>(&value)) return std::to_string(*whole);
    if (const auto* number = std::get_if<double>(&value))
        return currency ? MyUtils::currency2string(*number) : MyUtils::double2string(*number);
    if (const auto* time = std::get_if<DatabaseTime>(&value)) return TimeText(*time, kind);
    return "";
}

int64_t AsInt64(const TDBField* field) {
    if (field == nullptr) return -1;
    if (const auto* whole = std::get_if<int64_t>(&field->value)) return *whole;
    const auto* text = std::get_if<std::string>(&field->value);
    const bool digits =
        text != nullptr && !text->empty() && text->find_first_not_of("0123456789") == std::string::npos;
    return digits ? std::strtoll(text->c_str(), nullptr, 10) : -1;
}

int32_t AsInteger(const TDBField* field) {
    return static_cast<int32_t>(AsInt64(field));
}

int TDBDataSet::Open() {
    if (Pilot == nullptr || SQL.empty()) return -1;
    const size_t limit = MaxRows < 0 ? ROWS_LIMIT : std::min(MaxRows, ROWS_LIMIT);
    std::vector<TRow> loaded;
    TDBPilotScope scope(*Pilot);
    try {
        const auto answer = Pilot->dbQuery(SQL, Values);
        if (answer == nullptr) return -1;
        const auto& columns = answer->Columns();
        while (loaded.size() < limit && answer->Fetch()) {
            auto& row = loaded.emplace_back();
            row.reserve(columns.size());
            for (size_t i = 0; i < columns.size(); ++i)
                row.emplace_back(Loaded(answer->Value(static_cast<int>(i)), columns[i]), columns[i].Kind);
        }
        if (!loaded.empty()) {
            labels.clear();
            for (const DatabaseColumn& column : columns) labels.push_back(column.Name);
        }
    } catch (const platform::DatabaseError& error) {
        ++Pilot->Unanswered;
        std::printf("%s\n", error.what());
        return -1;
    }
    scope.Commit();
    rows = std::move(loaded);
    PutPiecesInOrder();
    current = 0;
    opened = true;
    return 0;
}

void TDBDataSet::PutPiecesInOrder() {
    const int text = GetFieldIxByName("LOG_MESSAGE");
    if (text < 0) return;
    auto line = rows.begin();
    for (auto row = rows.begin(); row != rows.end(); ++row) {
        const std::string piece = (*row)[static_cast<size_t>(text)].asString();
        if (IsLaterPiece(piece)) continue;
        if (GoesOn(piece)) std::reverse(line, row + 1);
        line = row + 1;
    }
}

void TDBDataSet::Close() {
    rows.clear();
    current = 0;
    opened = false;
}

int TDBDataSet::ColumnsCount() const {
    return rows.empty() ? 0 : static_cast<int>(rows.front().size());
}

int TDBDataSet::First() {
    current = 0;
    return 0;
}

int TDBDataSet::Next() {
    if (current + 1 >= rows.size()) return 0;
    ++current;
    return 1;
}

int TDBDataSet::Prev() {
    if (rows.empty() || current == 0) return 0;
    --current;
    return 1;
}

int TDBDataSet::Last() {
    current = rows.empty() ? 0 : rows.size() - 1;
    return Count();
}

int TDBDataSet::GetFieldIxByName(const std::string& label) const {
    const auto found = std::find(labels.begin(), labels.end(), label);
    return found == labels.end() ? -1 : static_cast<int>(found - labels.begin());
}

const TDBField* TDBDataSet::GetFieldByIndex(int index) const {
    if (rows.empty() || index < 0 || index >= ColumnsCount()) return nullptr;
    return &rows[current][static_cast<size_t>(index)];
}

const TDBField* TDBDataSet::GetFieldByName(const std::string& label) const {
    return GetFieldByIndex(GetFieldIxByName(label));
}
