#include "platform/driver_report.h"

#include <cstdio>

namespace platform {

void (*PostDriverEvent)(int, intptr_t, intptr_t) = [](int, intptr_t, intptr_t) {};
void (*WriteDriverLog)(DriverNews, const std::string&) = [](DriverNews, const std::string& text) {
    std::printf("%s\n", text.c_str());
};

}  // namespace platform
