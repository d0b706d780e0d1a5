#include "database/missing_parts.h"

#include <sstream>

namespace database {
namespace {

struct Kept {
    std::string Kind, Name;
};

// Of "create table NAME (", "create unique descending index NAME" and "create sequence NAME".
Kept KeptBy(const std::string& sql) {
    std::istringstream words(sql);
    Kept kept;
    words >> kept.Kind;
    if (kept.Kind != "create") return {};
    while (words >> kept.Kind && (kept.Kind == "unique" || kept.Kind == "descending")) {
    }
    if (kept.Kind != "table" && kept.Kind != "index" && kept.Kind != "sequence") return {};
    words >> kept.Name;
    kept.Name = kept.Name.substr(0, kept.Name.find('('));
    return kept;
}

// The columns and constraints between the brackets of "create table".
std::vector<std::string> PartsOf(const std::string& table) {
    std::vector<std::string> parts(1);
    int depth = 0;
    for (const char c : table) {
        if (c == ')') --depth;
        if (c == ',' && depth == 1)
            parts.emplace_back();
        else if (depth > 0)
            parts.back() += c;
        if (c == '(') ++depth;
    }
    return parts;
}

}  // namespace

bool IsKept(const std::string& sql) {
    return !KeptBy(sql).Name.empty();
}

std::vector<std::string> MissingParts(const std::string& sql, const std::set<std::string>& stored) {
    const Kept kept = KeptBy(sql);
    if (kept.Name.empty()) return {};
    if (stored.count(kept.Name) == 0) return {sql};
    std::vector<std::string> missing;
    if (kept.Kind != "table") return missing;
    for (const std::string& part : PartsOf(sql)) {
        std::istringstream words(part);
        std::string name;
        words >> name;
        if (name == "constraint")
            words >> name;
        else
            name = kept.Name + "." + name;
        if (stored.count(name) == 0) missing.push_back("alter table " + kept.Name + " add " + part);
    }
    return missing;
}

}  // namespace database
