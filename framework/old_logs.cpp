#include "framework/old_logs.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <vector>

namespace brix2 {
namespace {

namespace fs = std::filesystem;

constexpr size_t EXTENSION = 4;  // ".log"
constexpr size_t LOGS_TO_KEEP = 5;
constexpr time_t OLDEST = 80 * 24 * 60 * 60;
// At each start one is added. A clock that is years ahead makes all of them look old, and costs no more than
// that.
constexpr size_t DELETED_AT_ONCE = 2;
constexpr char DATE_FORM[] = "dd.dd.dd_dd:dd:dd";

std::string DateAndTime(time_t now) {
    tm local{};
    localtime_r(&now, &local);
    char text[sizeof DATE_FORM];
    std::strftime(text, sizeof text, "%d.%m.%y_%H:%M:%S", &local);
    return text;
}

bool IsDateAndTime(const std::string& text) {
    if (text.size() != sizeof DATE_FORM - 1) return false;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool digit = text[i] >= '0' && text[i] <= '9';
        if (DATE_FORM[i] == 'd' ? !digit : text[i] != DATE_FORM[i]) return false;
    }
    return true;
}

struct OldLog {
    time_t written;
    fs::path path;
    bool operator<(const OldLog& other) const { return written < other.written; }
};

std::vector<OldLog> OldLogs(const fs::path& folder, const std::string& stem) {
    std::vector<OldLog> logs;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (name.size() < stem.size() + EXTENSION || name.compare(0, stem.size(), stem) != 0) continue;
        if (name.compare(name.size() - EXTENSION, EXTENSION, ".log") != 0) continue;
        if (!IsDateAndTime(name.substr(stem.size(), name.size() - stem.size() - EXTENSION))) continue;
        struct stat state {};
        if (stat(entry->path().c_str(), &state) == 0) logs.push_back({state.st_mtime, entry->path()});
    }
    std::sort(logs.begin(), logs.end());
    return logs;
}

}  // namespace

void PutOldLogsAside(const std::string& file, time_t now) {
    const fs::path path(file);
    const fs::path folder = path.has_parent_path() ? path.parent_path() : fs::path(".");
    const std::string name = path.filename();
    const std::string stem = name.size() > EXTENSION ? name.substr(0, name.size() - EXTENSION) : name;

    std::error_code error;
    const fs::path aside = folder / (stem + DateAndTime(now) + ".log");
    if (fs::is_regular_file(path, error) && !fs::exists(aside, error)) fs::rename(path, aside, error);

    std::vector<OldLog> logs = OldLogs(folder, stem);
    for (size_t i = 0; i < DELETED_AT_ONCE && logs.size() - i > LOGS_TO_KEEP; ++i) {
        if (logs[i].written < now - OLDEST) fs::remove(logs[i].path, error);
    }
}

}  // namespace brix2
