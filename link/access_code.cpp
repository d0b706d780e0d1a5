#include "link/access_code.h"

#include <cstdlib>

std::string AccessCode() {
    for (const char* variable : {"eSRV_RPC_ACCESS_CODE", "RPC_ACCESS_CODE"}) {
        const char* code = std::getenv(variable);
        if (code != nullptr && *code != '\0') return code;
    }
    return "7tqe5mzr";
}
