#include "database/schema.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>

namespace database {

int UpgradeNumber(const Script& upgrade) {
    return std::atoi(upgrade.Name);
}

int Schema::Version() const {
    int version = 1;
    for (const Script& upgrade : Upgrades) version = std::max(version, UpgradeNumber(upgrade));
    return version;
}

std::string Schema::Digest() const {
    uint64_t hash = 14695981039346656037u;  // FNV-1a
    for (const auto* scripts : {&Definitions, &Upgrades, &Seeds})
        for (const Script& script : *scripts)
            for (const char* at = script.Text; *at != 0; ++at)
                hash = (hash ^ static_cast<unsigned char>(*at)) * 1099511628211u;
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    return text;
}

}  // namespace database
