#include "platform/database_create.h"

#include <algorithm>
#include <cctype>

#include "platform/database_client.h"
#include "platform/database_statement.h"

namespace platform {
namespace {

std::string Trimmed(std::string_view text) {
    const char* blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return "";
    return std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

std::string UpperCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::toupper(c); });
    return text;
}

// Where the quoted text, quoted name or comment that begins at `at` ends; `at` itself when none does.
size_t EndOfOpaque(std::string_view script, size_t at) {
    const auto after = [&](std::string_view mark) {
        const size_t found = script.find(mark, at + mark.size());
        return found == std::string_view::npos ? script.size() : found + mark.size();
    };
    if (script[at] == '\'') return after("'");
    if (script[at] == '"') return after("\"");
    if (script.compare(at, 2, "--") == 0) return std::min(script.find('\n', at), script.size());
    if (script.compare(at, 2, "/*") == 0) return after("*/");
    return at;
}

bool IsComment(std::string_view script, size_t at) {
    return script[at] == '-' || script[at] == '/';
}

}  // namespace

void CreateDatabase(const DatabaseAddress& address, int pageSize) {
    const KeepSignalHandlers keep;
    ParameterBlock parameters(address);
    parameters.Add(isc_dpb_page_size, pageSize);
    parameters.Add(isc_dpb_set_db_charset, "NONE");
    parameters.Add(isc_dpb_force_write, 1);
    parameters.Add(isc_dpb_overwrite, 0);
    const std::string path = ClientPath(address);
    StatusVector status;
    isc_db_handle created = 0;
    if (isc_create_database(status, static_cast<short>(path.size()), path.c_str(), &created,
                            parameters.Size(), parameters.Data(), 0) != 0)
        throw ErrorFrom(status);
    if (isc_detach_database(status, &created) != 0) throw ErrorFrom(status);
}

std::vector<std::string> SplitScript(std::string_view script) {
    std::vector<std::string> statements;
    std::string terminator = ";";
    std::string statement;
    const auto finish = [&] {
        statement = Trimmed(statement);
        const std::string upper = UpperCase(statement.substr(0, 9));
        if (upper == "SET TERM ")
            terminator = Trimmed(statement.substr(9));
        else if (!statement.empty())
            statements.push_back(statement);
        statement.clear();
    };
    for (size_t at = 0; at < script.size();) {
        const size_t end = EndOfOpaque(script, at);
        if (end > at) {
            // Comments inside a statement stay with it: they belong to the source of a procedure.
            if (!IsComment(script, at) || !Trimmed(statement).empty())
                statement += script.substr(at, end - at);
            at = end;
        } else if (script.compare(at, terminator.size(), terminator) == 0) {
            at += terminator.size();
            finish();
        } else {
            statement += script[at++];
        }
    }
    finish();
    return statements;
}

void RunScript(DatabaseConnection& connection, std::string_view script) {
    DatabaseTransaction transaction(connection);
    for (const std::string& text : SplitScript(script)) {
        try {
            if (UpperCase(text) == "COMMIT")
                transaction.Commit();
            else
                DatabaseStatement(transaction, text).Execute();
        } catch (const DatabaseError& error) {
            throw DatabaseError(std::string(error.what()) + "; in: " + text.substr(0, 200), error.SqlCode,
                                error.EngineCode);
        }
    }
    transaction.Commit();
}

}  // namespace platform
