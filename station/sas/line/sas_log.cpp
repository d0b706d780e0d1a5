#include "station/sas/line/sas_log.h"

#include <atomic>

#include "framework/formatted.h"

namespace {

std::atomic<bool> SAS_rxtxlog{false};

}  // namespace

void SAS_Log(brix2::TLogLevel level, const char* format, ...) {
    FORMAT_ARGUMENTS(text, format);
    brix2::logman::WriteLog(brix2::LS_SAS | level, text);
}

void SAS_setRXTXLog(bool on) {
    SAS_rxtxlog = on;
}

bool SAS_isRXTXLog() {
    return SAS_rxtxlog;
}
