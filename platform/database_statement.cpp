#include "platform/database_statement.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "platform/database_client.h"

namespace platform {
namespace {

constexpr int POWERS = 19;
constexpr double POWER_OF_TEN[POWERS] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8, 1e9,
                                         1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18};
// Room for a text that stands for a number or a time.
constexpr int SHORT_TEXT = 128;

int BaseType(const XSQLVAR& field) {
    return field.sqltype & ~1;
}

// A descriptor area with the buffer that its fields point into, laid out once for a prepared statement.
class FieldArea {
public:
    FieldArea() { Resize(8); }

    XSQLDA* Descriptor() { return reinterpret_cast<XSQLDA*>(descriptor.data()); }
    int Count() { return Descriptor()->sqld; }
    XSQLVAR& operator[](int field) { return Descriptor()->sqlvar[field]; }

    // True when the descriptor was too small: describe it once more.
    bool Grow() {
        const short needed = Descriptor()->sqld;
        if (needed <= Descriptor()->sqln) return false;
        Resize(needed);
        return true;
    }

    void Allocate(int least) {
        std::vector<size_t> places;
        size_t size = 0;
        for (int i = 0; i < Count(); ++i) {
            places.push_back(size);
            const size_t length = std::max<size_t>(static_cast<unsigned short>((*this)[i].sqllen), least) + 2;
            size += (length + 7) / 8 * 8;
        }
        buffer.assign(size / 8 + 1, 0);
        indicators.assign(Count() + 1, 0);
        for (int i = 0; i < Count(); ++i) {
            (*this)[i].sqldata = reinterpret_cast<char*>(buffer.data()) + places[i];
            (*this)[i].sqlind = &indicators[i];
        }
    }

private:
    void Resize(short fields) {
        descriptor.assign(XSQLDA_LENGTH(fields) / 8 + 1, 0);
        Descriptor()->version = SQLDA_VERSION1;
        Descriptor()->sqln = fields;
    }

    std::vector<int64_t> descriptor;  // whole words, for the alignment
    std::vector<int64_t> buffer;
    std::vector<short> indicators;
};

ColumnKind KindOf(const XSQLVAR& field) {
    switch (BaseType(field)) {
        case SQL_TEXT:
            return ColumnKind::Char;
        case SQL_VARYING:
            return ColumnKind::Varchar;
        case SQL_SHORT:
        case SQL_LONG:
        case SQL_INT64:
            return field.sqlscale < 0 ? ColumnKind::Numeric : ColumnKind::Integer;
        case SQL_FLOAT:
        case SQL_DOUBLE:
        case SQL_D_FLOAT:
            return ColumnKind::Double;
        case SQL_TYPE_DATE:
            return ColumnKind::Date;
        case SQL_TYPE_TIME:
            return ColumnKind::Time;
        case SQL_TIMESTAMP:
            return ColumnKind::Timestamp;
        case SQL_BLOB:
            return ColumnKind::Blob;
        default:
            return ColumnKind::Integer;
    }
}

template <typename Number>
Number Load(const char* data) {
    Number number;
    std::memcpy(&number, data, sizeof number);
    return number;
}

void SetText(DatabaseValue& value, const char* text, size_t length) {
    if (auto* known = std::get_if<std::string>(&value))
        known->assign(text, length);
    else
        value.emplace<std::string>(text, length);
}

DatabaseTime TimeFrom(const ISC_TIMESTAMP& stamp, bool withDate) {
    DatabaseTime time;
    if (withDate) {
        tm parts{};
        isc_decode_timestamp(&stamp, &parts);
        time.Year = parts.tm_year + 1900;
        time.Month = parts.tm_mon + 1;
        time.Day = parts.tm_mday;
    }
    const unsigned seconds = stamp.timestamp_time / ISC_TIME_SECONDS_PRECISION;
    time.Hour = static_cast<int>(seconds / 3600);
    time.Minute = static_cast<int>(seconds / 60 % 60);
    time.Second = static_cast<int>(seconds % 60);
    time.Millisecond = static_cast<int>(stamp.timestamp_time % ISC_TIME_SECONDS_PRECISION / 10);
    return time;
}

std::string Digits(int number, size_t width) {
    std::string text = std::to_string(number);
    return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}

std::string TimeText(const DatabaseTime& time, ColumnKind kind) {
    const std::string date = Digits(time.Year, 4) + "-" + Digits(time.Month, 2) + "-" + Digits(time.Day, 2);
    const std::string clock =
        Digits(time.Hour, 2) + ":" + Digits(time.Minute, 2) + ":" + Digits(time.Second, 2);
    if (kind == ColumnKind::Date) return date;
    return kind == ColumnKind::Time ? clock : date + " " + clock;
}

// Points, not commas, whatever the program's language says.
std::string NumberText(double number, const DatabaseColumn& column) {
    char text[400];
    const auto end =
        column.Kind == ColumnKind::Numeric
            ? std::to_chars(text, text + sizeof text, number, std::chars_format::fixed, column.Scale)
            : std::to_chars(text, text + sizeof text, number, std::chars_format::general, 15);
    return std::string(text, end.ptr);
}

}  // namespace

struct DatabaseStatement::Handle {
    Handle(DatabaseTransaction& transaction, std::string text)
        : Transaction(transaction), Sql(std::move(text)) {}

    DatabaseTransaction& Transaction;
    const std::string Sql;
    isc_stmt_handle Statement = 0;
    unsigned Generation = 0;
    int Type = 0;
    FieldArea Input, Output;
    std::vector<short> InputTypes, InputLengths;  // as the database described them
    std::vector<DatabaseColumn> Columns;
    std::vector<DatabaseValue> Row;
    enum class Result { None, Open, OneRow, Ended } State = Result::None;

    DatabaseConnection::Handle& Connection() { return Transaction.Connection().Internal(); }
    isc_tr_handle& TransactionHandle() { return Transaction.Internal().Transaction; }
    bool IsPrepared() { return Statement != 0 && Generation == Connection().Generation; }

    void Drop() noexcept;
    void Prepare();
    void Describe();
    void CloseCursor() noexcept;
    void Bind(int parameter, const DatabaseValue& value);
    void BindText(int parameter, const std::string& text);
    void BindTime(int parameter, const DatabaseTime& time);
    void StoreBlob(int parameter, const std::string& text);
    void ReadBlob(const XSQLVAR& field, DatabaseValue& value);
    void TakeRow();
    void TakeField(int column);
    [[noreturn]] void Refuse(int parameter, const std::string& reason, int sqlCode, long engineCode) {
        throw DatabaseError("Value " + std::to_string(parameter + 1) + " " + reason + ": " + Sql, sqlCode,
                            engineCode);
    }
};

void DatabaseStatement::Handle::Drop() noexcept {
    StatusVector status;
    if (IsPrepared()) isc_dsql_free_statement(status, &Statement, DSQL_drop);
    Statement = 0;
    State = Result::None;
}

void DatabaseStatement::Handle::Prepare() {
    Drop();
    auto& connection = Connection();
    StatusVector status;
    isc_dsql_allocate_statement(status, &connection.Database, &Statement);
    connection.Check(status);
    Generation = connection.Generation;
    try {
        Describe();
    } catch (...) {
        Drop();
        throw;
    }
}

void DatabaseStatement::Handle::Describe() {
    auto& connection = Connection();
    StatusVector status;
    isc_dsql_prepare(status, &TransactionHandle(), &Statement, 0, Sql.c_str(), SQL_DIALECT_V6,
                     Output.Descriptor());
    connection.Check(status);
    if (Output.Grow()) {
        isc_dsql_describe(status, &Statement, SQLDA_VERSION1, Output.Descriptor());
        connection.Check(status);
    }
    do {
        isc_dsql_describe_bind(status, &Statement, SQLDA_VERSION1, Input.Descriptor());
        connection.Check(status);
    } while (Input.Grow());
    Output.Allocate(8);
    Input.Allocate(SHORT_TEXT);

    const char item = isc_info_sql_stmt_type;
    char answer[16] = {};
    isc_dsql_sql_info(status, &Statement, 1, &item, sizeof answer, answer);
    connection.Check(status);
    Type = static_cast<int>(isc_vax_integer(answer + 3, static_cast<short>(isc_vax_integer(answer + 1, 2))));

    InputTypes.clear();
    InputLengths.clear();
    for (int i = 0; i < Input.Count(); ++i) {
        InputTypes.push_back(static_cast<short>(BaseType(Input[i])));
        InputLengths.push_back(Input[i].sqllen);
    }
    Columns.clear();
    for (int i = 0; i < Output.Count(); ++i) {
        const XSQLVAR& field = Output[i];
        Columns.push_back({std::string(field.aliasname, static_cast<size_t>(field.aliasname_length)),
                           KindOf(field), -field.sqlscale, static_cast<unsigned short>(field.sqllen)});
    }
    Row.assign(Columns.size(), DatabaseNull{});
}

void DatabaseStatement::Handle::CloseCursor() noexcept {
    // The end of its transaction has closed it as well; the answer then is an error without a meaning.
    StatusVector status;
    if (State == Result::Open || State == Result::Ended)
        isc_dsql_free_statement(status, &Statement, DSQL_close);
    State = Result::None;
}

void DatabaseStatement::Handle::Bind(int parameter, const DatabaseValue& value) {
    XSQLVAR& field = Input[parameter];
    *field.sqlind = 0;
    if (const auto* whole = std::get_if<int64_t>(&value)) {
        field.sqltype = SQL_INT64 | 1;
        field.sqlscale = 0;
        field.sqllen = sizeof *whole;
        std::memcpy(field.sqldata, whole, sizeof *whole);
    } else if (const auto* number = std::get_if<double>(&value)) {
        if (!std::isfinite(*number)) Refuse(parameter, "is no number", -802, isc_arith_except);
        field.sqltype = SQL_DOUBLE | 1;
        field.sqlscale = 0;
        field.sqllen = sizeof *number;
        std::memcpy(field.sqldata, number, sizeof *number);
    } else if (const auto* text = std::get_if<std::string>(&value)) {
        BindText(parameter, *text);
    } else if (const auto* time = std::get_if<DatabaseTime>(&value)) {
        BindTime(parameter, *time);
    } else {
        field.sqltype |= 1;
        *field.sqlind = -1;
    }
}

void DatabaseStatement::Handle::BindText(int parameter, const std::string& text) {
    XSQLVAR& field = Input[parameter];
    const short type = InputTypes[parameter];
    if (type == SQL_BLOB) return StoreBlob(parameter, text);
    const bool isText = type == SQL_TEXT || type == SQL_VARYING;
    const int room = isText ? static_cast<unsigned short>(InputLengths[parameter]) : SHORT_TEXT;
    if (text.size() > static_cast<size_t>(room))
        Refuse(parameter, "is longer than its " + std::to_string(room) + " bytes", -802, isc_arith_except);
    // Always the same length: the engine keeps the form of its message from one execution to the next.
    field.sqltype = SQL_VARYING | 1;
    field.sqlscale = 0;
    field.sqllen = static_cast<short>(room);
    const auto length = static_cast<unsigned short>(text.size());
    std::memcpy(field.sqldata, &length, sizeof length);
    std::memcpy(field.sqldata + sizeof length, text.data(), length);
}

void DatabaseStatement::Handle::BindTime(int parameter, const DatabaseTime& time) {
    XSQLVAR& field = Input[parameter];
    ISC_TIMESTAMP stamp{};
    stamp.timestamp_time = static_cast<ISC_TIME>(((time.Hour * 60 + time.Minute) * 60 + time.Second) * 10000 +
                                                 time.Millisecond * 10);
    const bool hasDate = InputTypes[parameter] != SQL_TYPE_TIME;
    if (hasDate) {
        tm parts{};
        parts.tm_year = time.Year - 1900;
        parts.tm_mon = time.Month - 1;
        parts.tm_mday = time.Day;
        ISC_TIMESTAMP day{};
        isc_encode_timestamp(&parts, &day);
        stamp.timestamp_date = day.timestamp_date;
    }
    const DatabaseTime back = TimeFrom(stamp, hasDate);
    if (back.Hour != time.Hour || back.Minute != time.Minute || back.Second != time.Second ||
        (hasDate && (back.Year != time.Year || back.Month != time.Month || back.Day != time.Day)))
        Refuse(parameter, "is no time", -413, isc_convert_error);
    field.sqlscale = 0;
    if (hasDate) {
        field.sqltype = SQL_TIMESTAMP | 1;
        field.sqllen = sizeof stamp;
        std::memcpy(field.sqldata, &stamp, sizeof stamp);
    } else {
        field.sqltype = SQL_TYPE_TIME | 1;
        field.sqllen = sizeof stamp.timestamp_time;
        std::memcpy(field.sqldata, &stamp.timestamp_time, sizeof stamp.timestamp_time);
    }
}

void DatabaseStatement::Handle::StoreBlob(int parameter, const std::string& text) {
    auto& connection = Connection();
    XSQLVAR& field = Input[parameter];
    StatusVector status;
    isc_blob_handle blob = 0;
    ISC_QUAD id{};
    isc_create_blob2(status, &connection.Database, &TransactionHandle(), &blob, &id, 0, nullptr);
    connection.Check(status);
    constexpr size_t SEGMENT = 32000;
    for (size_t at = 0; at < text.size(); at += SEGMENT) {
        const size_t length = std::min(SEGMENT, text.size() - at);
        if (isc_put_segment(status, &blob, static_cast<unsigned short>(length), text.data() + at) != 0) {
            StatusVector ignored;
            isc_cancel_blob(ignored, &blob);
            connection.Throw(status);
        }
    }
    isc_close_blob(status, &blob);
    connection.Check(status);
    field.sqltype = SQL_BLOB | 1;
    field.sqllen = sizeof id;
    std::memcpy(field.sqldata, &id, sizeof id);
}

void DatabaseStatement::Handle::ReadBlob(const XSQLVAR& field, DatabaseValue& value) {
    auto& connection = Connection();
    ISC_QUAD id;
    std::memcpy(&id, field.sqldata, sizeof id);
    StatusVector status;
    isc_blob_handle blob = 0;
    isc_open_blob2(status, &connection.Database, &TransactionHandle(), &blob, &id, 0, nullptr);
    connection.Check(status);
    std::string text;
    char segment[8192];
    unsigned short length = 0;
    for (;;) {
        const ISC_STATUS code = isc_get_segment(status, &blob, &length, sizeof segment, segment);
        if (code != 0 && code != isc_segment) break;
        text.append(segment, length);
    }
    const bool complete = status[1] == isc_segstr_eof;
    StatusVector ignored;
    isc_close_blob(ignored, &blob);
    if (!complete) connection.Throw(status);
    value = std::move(text);
}

void DatabaseStatement::Handle::TakeRow() {
    for (int i = 0; i < Output.Count(); ++i) TakeField(i);
}

void DatabaseStatement::Handle::TakeField(int column) {
    const XSQLVAR& field = Output[column];
    DatabaseValue& value = Row[static_cast<size_t>(column)];
    if ((field.sqltype & 1) && *field.sqlind < 0) {
        value = DatabaseNull{};
        return;
    }
    const auto takeNumber = [&](int64_t number) {
        if (field.sqlscale < 0)
            value = static_cast<double>(number) / POWER_OF_TEN[std::min(-field.sqlscale, POWERS - 1)];
        else
            value = number;
    };
    switch (BaseType(field)) {
        case SQL_TEXT:
            return SetText(value, field.sqldata, static_cast<unsigned short>(field.sqllen));
        case SQL_VARYING:
            return SetText(value, field.sqldata + 2, Load<unsigned short>(field.sqldata));
        case SQL_SHORT:
            return takeNumber(Load<int16_t>(field.sqldata));
        case SQL_LONG:
            return takeNumber(Load<int32_t>(field.sqldata));
        case SQL_INT64:
            return takeNumber(Load<int64_t>(field.sqldata));
        case SQL_BOOLEAN:
            return takeNumber(*field.sqldata != 0);
        case SQL_FLOAT:
            value = static_cast<double>(Load<float>(field.sqldata));
            return;
        case SQL_DOUBLE:
        case SQL_D_FLOAT:
            value = Load<double>(field.sqldata);
            return;
        case SQL_TIMESTAMP:
            value = TimeFrom(Load<ISC_TIMESTAMP>(field.sqldata), true);
            return;
        case SQL_TYPE_DATE:
            value = TimeFrom({Load<ISC_DATE>(field.sqldata), 0}, true);
            return;
        case SQL_TYPE_TIME:
            value = TimeFrom({0, Load<ISC_TIME>(field.sqldata)}, false);
            return;
        case SQL_BLOB:
            return ReadBlob(field, value);
        default:
            value = DatabaseNull{};
    }
}

DatabaseStatement::DatabaseStatement(DatabaseTransaction& transaction, std::string sql)
    : handle(std::make_unique<Handle>(transaction, std::move(sql))) {}

DatabaseStatement::~DatabaseStatement() {
    handle->Drop();
}

void DatabaseStatement::Prepare() {
    handle->Transaction.Start();
    if (handle->Transaction.Internal().Broken)
        throw DatabaseError("The connection was lost within the transaction", -902, isc_conn_lost);
    if (!handle->IsPrepared()) handle->Prepare();
}

void DatabaseStatement::ExecuteValues(const DatabaseValue* values, size_t count) {
    Prepare();
    handle->CloseCursor();
    if (count != static_cast<size_t>(handle->Input.Count()))
        throw DatabaseError(std::to_string(count) + " values for " + std::to_string(handle->Input.Count()) +
                                " question marks: " + handle->Sql,
                            -804, isc_dsql_sqlda_err);
    for (size_t i = 0; i < count; ++i) handle->Bind(static_cast<int>(i), values[i]);

    const bool hasCursor =
        handle->Type == isc_info_sql_stmt_select || handle->Type == isc_info_sql_stmt_select_for_upd;
    const bool hasRow = !hasCursor && handle->Output.Count() > 0;
    StatusVector status;
    isc_dsql_execute2(status, &handle->TransactionHandle(), &handle->Statement, SQLDA_VERSION1,
                      count > 0 ? handle->Input.Descriptor() : nullptr,
                      hasRow ? handle->Output.Descriptor() : nullptr);
    handle->Connection().Check(status);
    if (hasCursor) handle->State = Handle::Result::Open;
    if (hasRow) handle->State = Handle::Result::OneRow;
}

bool DatabaseStatement::Fetch() {
    switch (handle->State) {
        case Handle::Result::None:
            if (handle->IsPrepared() && handle->Output.Count() == 0) return false;
            throw DatabaseError("No result to fetch from: " + handle->Sql, -504, isc_dsql_cursor_not_open);
        case Handle::Result::Ended:
            return false;
        case Handle::Result::OneRow:
            handle->State = Handle::Result::Ended;
            break;
        case Handle::Result::Open: {
            StatusVector status;
            const ISC_STATUS code =
                isc_dsql_fetch(status, &handle->Statement, SQLDA_VERSION1, handle->Output.Descriptor());
            if (code == 100) {
                handle->State = Handle::Result::Ended;
                return false;
            }
            handle->Connection().Check(status);
        }
    }
    handle->TakeRow();
    return true;
}

const std::vector<DatabaseColumn>& DatabaseStatement::Columns() const {
    return handle->Columns;
}

int DatabaseStatement::ColumnIndex(std::string_view name) const {
    const auto& columns = handle->Columns;
    const auto found = std::find_if(columns.begin(), columns.end(),
                                    [&](const DatabaseColumn& column) { return column.Name == name; });
    return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
}

bool DatabaseStatement::IsNull(int column) const {
    return std::holds_alternative<DatabaseNull>(Value(column));
}

const DatabaseValue& DatabaseStatement::Value(int column) const {
    return handle->Row.at(static_cast<size_t>(column));
}

int64_t DatabaseStatement::Integer(int column) const {
    const DatabaseValue& value = Value(column);
    if (const auto* whole = std::get_if<int64_t>(&value)) return *whole;
    if (const auto* text = std::get_if<std::string>(&value)) return std::strtoll(text->c_str(), nullptr, 10);
    const auto* number = std::get_if<double>(&value);
    return number != nullptr && std::abs(*number) < 9.2e18 ? static_cast<int64_t>(*number) : 0;
}

double DatabaseStatement::Double(int column) const {
    const DatabaseValue& value = Value(column);
    if (const auto* number = std::get_if<double>(&value)) return *number;
    if (const auto* whole = std::get_if<int64_t>(&value)) return static_cast<double>(*whole);
    double number = 0;
    if (const auto* text = std::get_if<std::string>(&value))
        std::from_chars(text->data(), text->data() + text->size(), number);
    return number;
}

std::string DatabaseStatement::Text(int column) const {
    const DatabaseValue& value = Value(column);
    const DatabaseColumn& described = handle->Columns[static_cast<size_t>(column)];
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* whole = std::get_if<int64_t>(&value)) return std::to_string(*whole);
    if (const auto* number = std::get_if<double>(&value)) return NumberText(*number, described);
    if (const auto* time = std::get_if<DatabaseTime>(&value)) return TimeText(*time, described.Kind);
    return "";
}

}  // namespace platform
