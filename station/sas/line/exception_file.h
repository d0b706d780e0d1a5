#pragma once

#include <string>

#include "station/sas/line/sas_timer.h"

// The file in which unreported exceptions outlive the program. One thread at a time.
class TExceptionFile {
public:
    explicit TExceptionFile(std::string path) : path(std::move(path)) {}

    std::string Load();
    // Writes only what has changed. A power cut leaves the old text or the new one.
    void Store(const std::string& text);
    // The same without the pause that follows a failure.
    void StoreNow(const std::string& text);

private:
    bool Write(const std::string& text) const;

    const std::string path;
    std::string stored;
    TSASTimer retryTimer;
};
