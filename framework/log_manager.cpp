#include "framework/log_manager.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <deque>
#include <iostream>
#include <mutex>
#include <vector>

#include "framework/application.h"
#include "framework/formatted.h"
#include "framework/log_time.h"
#include "framework/old_logs.h"
#include "platform/main_loop_rest.h"

namespace brix2 {
namespace {

constexpr size_t MAX_TEXT = 2047;
constexpr size_t HISTORY_LINES = 50;
constexpr unsigned USER_TYPES = 0x10000;  // above it are messages for people, such as SMS

const char* const LEVEL_TEXTS[] = {
    ": ", ": ", ": debINFO: ", ": INFO: ", ": WARN: ", ": ERROR: ", ": debERROR: ", ": CRITICAL: "};

std::string LineOf(unsigned type, const std::string& text) {
    char time[LOG_TIME_LENGTH + 1];
    WriteLogTime(time, LogClock());
    std::string line(time);
    if (type > USER_TYPES) line += ": LT_USER_" + std::to_string(type);
    const unsigned level = type & 0xFF;
    line += level < std::size(LEVEL_TEXTS) ? LEVEL_TEXTS[level] : ": ";
    return line + text;
}

bool WriteAll(int file, const std::string& text) {
    size_t done = 0;
    while (done < text.size()) {
        const ssize_t written = write(file, text.data() + done, text.size() - done);
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        done += static_cast<size_t>(written);
    }
    return true;
}

std::string FileFromEnvironment() {
    const char* const file = std::getenv("eSRV_LOG_FILE_PATH");
    return file && *file ? file : "./Wheelhost.log";
}

}  // namespace

struct TLogManager::Log {
    struct Queued {
        TLogEntry entry;
        bool inFile = false;
    };

    // Taken in this order.
    std::mutex fileMutex;
    std::mutex queueMutex;

    std::deque<Queued> queue;
    unsigned nextIndex = 0;
    std::atomic<int> file{-1};
    std::string fileName;
    bool writeFailed = false;

    std::atomic<bool> polling{false};
    std::mutex historyMutex;
    std::deque<std::string> history;

    int Queue(unsigned type, int64_t gameId, std::string text);
    int Open() const;
    void FollowName() const;
    void WriteToFile(Queued& queued);
    void Remember(const std::string& line);
};

int TLogManager::Log::Queue(unsigned type, int64_t gameId, std::string text) {
    if (file < 0) return -1;
    if (text.size() > MAX_TEXT) text.resize(MAX_TEXT);
    Queued queued;
    queued.entry.LogType = type;
    queued.entry.GameId = gameId;
    queued.entry.Line = LineOf(type, text);
    queued.entry.Message = std::move(text);

    std::lock_guard<std::mutex> lock(queueMutex);
    queued.entry.LogEntryIndex = nextIndex++;
    queue.push_back(std::move(queued));
    platform::WakeMainLoop();
    return 0;
}

int TLogManager::Log::Open() const {
    return open(fileName.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0644);
}

// Whoever deletes or renames the log wants a new one, and the room on the disk. The descriptor stays the
// same.
void TLogManager::Log::FollowName() const {
    struct stat written;
    struct stat named;
    if (fstat(file, &written) == 0 && stat(fileName.c_str(), &named) == 0 && written.st_dev == named.st_dev &&
        written.st_ino == named.st_ino)
        return;
    const int anew = Open();
    if (anew < 0) return;  // the lines go on into the old one
    dup3(anew, file, O_CLOEXEC);
    close(anew);
}

void TLogManager::Log::WriteToFile(Queued& queued) {
    if (queued.inFile) return;
    queued.inFile = true;
    const bool failed = !WriteAll(file, queued.entry.Line + "\n");
    if (failed && !writeFailed) {
        std::cerr << "logman: can not write " << fileName << ": " << std::strerror(errno) << std::endl;
    }
    writeFailed = failed;
}

void TLogManager::Log::Remember(const std::string& line) {
    std::lock_guard<std::mutex> lock(historyMutex);
    history.push_back(line + "\n");
    if (history.size() > HISTORY_LINES) history.pop_front();
}

TLogManager::TLogManager() : log(std::make_unique<Log>()) {}

TLogManager::~TLogManager() {
    Destroy();
}

int TLogManager::Init(const std::string& file, bool autoHandleOldLogs) {
    if (log->file >= 0) return -1;
    log->fileName = file.empty() ? FileFromEnvironment() : file;
    if (autoHandleOldLogs) PutOldLogsAside(log->fileName, std::time(nullptr));
    log->file = log->Open();
    if (log->file >= 0) return 0;
    std::cerr << "logman: can not open " << log->fileName << ": " << std::strerror(errno) << std::endl;
    return -1;
}

void TLogManager::Destroy() {
    if (log->file < 0) return;
    std::cout << "logman: calling Poll() for the last time." << std::endl;
    Poll();
    Flush();  // what the program's own sink had to say about the last entries
    std::lock_guard<std::mutex> fileLock(log->fileMutex);
    std::lock_guard<std::mutex> queueLock(log->queueMutex);
    close(log->file.exchange(-1));
    log->queue.clear();
    std::cout << log->fileName << " closed." << std::endl;
}

int TLogManager::WriteLog(unsigned type, int64_t gameId, const char* format, ...) {
    if (!format) return -1;
    FORMAT_ARGUMENTS(text, format);
    return WriteLog(type, gameId, text);
}

int TLogManager::WriteLog(unsigned type, int64_t gameId, const std::string& text) {
    return log->Queue(type, gameId, text);
}

// One sync for all lines of a poll. What the sink itself logs waits for the next one, so a failing sink can't
// keep the main thread here.
void TLogManager::Poll() {
    if (log->polling.exchange(true)) return;
    size_t count = 0;
    {
        std::lock_guard<std::mutex> lock(log->queueMutex);
        count = log->queue.size();
    }
    if (count > 0) {
        std::lock_guard<std::mutex> lock(log->fileMutex);
        log->FollowName();
    }
    for (size_t left = count; left-- > 0;) {
        Log::Queued* queued = nullptr;
        {
            std::lock_guard<std::mutex> lock(log->queueMutex);
            queued = &log->queue.front();
        }
        try {
            OnWriteLog(queued->entry, static_cast<int>(left));
        } catch (const std::exception& error) {
            std::cout << "logman: OnWriteLog exception: " << error.what() << std::endl;
        } catch (...) {
            std::cout << "logman: OnWriteLog exception" << std::endl;
        }
        {
            std::lock_guard<std::mutex> lock(log->fileMutex);
            log->WriteToFile(*queued);
        }
        if (OutputToConsole) std::cout << queued->entry.Line << '\n';
        log->Remember(queued->entry.Line);
        std::lock_guard<std::mutex> lock(log->queueMutex);
        log->queue.pop_front();
    }
    if (count > 0) {
        std::cout.flush();
        fdatasync(log->file);
    }
    log->polling = false;
}

void TLogManager::Flush() {
    if (log->file < 0) return;
    std::lock_guard<std::mutex> fileLock(log->fileMutex);
    std::lock_guard<std::mutex> queueLock(log->queueMutex);
    for (Log::Queued& queued : log->queue) log->WriteToFile(queued);
    fdatasync(log->file);
}

std::string TLogManager::PopLogHistory() {
    std::lock_guard<std::mutex> lock(log->historyMutex);
    if (log->history.empty()) return "";
    const std::string line = std::move(log->history.front());
    log->history.pop_front();
    return line;
}

int TLogManager::LogDescriptor() const {
    return log->file;
}

void TLogManager::OnWriteLog(const TLogEntry&, int) {}

namespace logman {

int WriteLog(unsigned type, int64_t gameId, const char* format, ...) {
    if (!format) return -1;
    FORMAT_ARGUMENTS(text, format);
    return pApp ? pApp->WriteLog(type, gameId, text) : -1;
}

int WriteLog(unsigned type, const std::string& text) {
    return pApp ? pApp->WriteLog(type, text) : -1;
}

void Poll() {
    if (pApp) pApp->TLogManager::Poll();
}

}  // namespace logman

}  // namespace brix2
