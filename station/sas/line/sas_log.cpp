#include "station/sas/line/sas_log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>

namespace {

std::atomic<bool> SAS_rxtxlog{false};

}  // namespace

void SAS_Log(brix2::TLogLevel level, const char* format, ...) {
    char text[2048];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    brix2::logman::WriteLog(brix2::LS_SAS | level, std::string(text));
}

void SAS_setRXTXLog(bool on) {
    SAS_rxtxlog = on;
}

bool SAS_isRXTXLog() {
    return SAS_rxtxlog;
}
