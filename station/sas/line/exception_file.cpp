#include "station/sas/line/exception_file.h"

#include <cstdio>
#include <fstream>

#include "platform/durable_file.h"
#include "station/sas/line/sas_log.h"

namespace {

constexpr size_t LONGEST_TEXT = 8192;
constexpr uint32_t RETRY_MS = 5000;

}  // namespace

std::string TExceptionFile::Load() {
    std::ifstream file(path, std::ios::binary);
    if (!file) {
        if (Write("")) SAS_Log(brix2::LT_CONSOLE_MESSAGE, "%s was created", path.c_str());
        return stored = "";
    }
    stored.resize(LONGEST_TEXT);
    file.read(stored.data(), LONGEST_TEXT);
    stored.resize(static_cast<size_t>(file.gcount()));
    if (!stored.empty() && stored.back() == '\0') stored.pop_back();
    return stored;
}

void TExceptionFile::Store(const std::string& text) {
    if (!retryTimer.IsSet() || retryTimer.IsTimeout()) StoreNow(text);
}

void TExceptionFile::StoreNow(const std::string& text) {
    if (text == stored) return;
    if (Write(text))
        stored = text;
    else
        retryTimer.Start(RETRY_MS);
}

bool TExceptionFile::Write(const std::string& text) const {
    if (platform::ReplaceFile(path, text + '\0')) return true;
    std::printf("Can not create/access '%s'\n", path.c_str());
    return false;
}
