#include "database/schema.h"

#include <cstdint>
#include <cstdio>

namespace database {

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
