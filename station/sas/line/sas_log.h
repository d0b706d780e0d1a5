#pragma once

#include "framework/log_manager.h"

// An entry of the source LS_SAS, from any thread.
void SAS_Log(brix2::TLogLevel level, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Whether every frame on the line goes to the log.
void SAS_setRXTXLog(bool on);
bool SAS_isRXTXLog();
