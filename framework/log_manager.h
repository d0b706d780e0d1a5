#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace brix2 {

// An entry's type is a level in the low byte and a source in the next one.
enum TLogLevel : unsigned {
    LT_CONSOLE_MESSAGE = 0,
    LT_MESSAGE = 0,
    LT_INFO = 1,
    LT_DEBUG_INFO = 2,
    LT_CRITICAL_INFO = 3,
    LT_WARNING = 4,
    LT_ERROR = 5,
    LT_DEBUG_ERROR = 6,
    LT_CRITICAL_ERROR = 7,
};
enum TLogSource : unsigned {
    LS_UNKNOWN = 0x0000,
    LS_DATABASE = 0x0100,
    LS_GUI = 0x0200,
    LS_SYSTEM = 0x0300,
    LS_SAS = 0x0400,
    LS_TICKET = 0x0500,
    LS_BILL = 0x0600,
    LS_HID = 0x0700,
    LS_GAME = 0x0800,
    LS_JACKPOT = 0x0900,
    LS_OPERATOR_ACTIVITY = 0x0A00,
    LS_SMS = 0x0B00,
    LS_EMAIL = 0x0C00,
    LS_DRIVER = 0x0D00,
    LS_DEBUG = 0x0E00,
};

struct TLogEntry {
    unsigned LogType = 0;
    int64_t GameId = 0;
    unsigned LogEntryIndex = 0;
    std::string Message;
    std::string Line;  // as the file has it, without the line break
};

// Entries are queued on any thread and written by the main one.
class TLogManager {
public:
    TLogManager();
    virtual ~TLogManager();

    // "" takes the file from eSRV_LOG_FILE_PATH, else "./Wheelhost.log".
    // autoHandleOldLogs renames the log of the last run and deletes the oldest ones.
    int Init(const std::string& file, bool autoHandleOldLogs);
    // Writes what is queued, then closes the file. Does nothing when never initialised.
    void Destroy();

    // -1 when the log isn't open. Texts over 2047 bytes are cut.
    int WriteLog(unsigned type, int64_t gameId, const char* format, ...)
        __attribute__((format(printf, 4, 5)));
    int WriteLog(unsigned type, int64_t gameId, const std::string& text);
    int WriteLog(unsigned type, const std::string& text) { return WriteLog(type, 0, text); }
    int WriteLog(const std::string& text) { return WriteLog(LT_CONSOLE_MESSAGE, text); }

    // Main thread: hands the queued entries to the program's sink, writes them and syncs the file.
    void Poll();
    // Any thread, before the program ends in haste: the queued lines reach the disk now, the sink later.
    void Flush();

    // The oldest of the last 50 written lines with its line break, and removes it; "" when there is none.
    std::string PopLogHistory();

    // For the handler of fatal signals; -1 when the log isn't open.
    int LogDescriptor() const;

    bool OutputToConsole = true;

protected:
    // The program's own sink, on the main thread, with the number of entries still queued.
    virtual void OnWriteLog(const TLogEntry& entry, int entriesLeft);

private:
    struct Log;
    std::unique_ptr<Log> log;
};

// The same for code without an application pointer.
namespace logman {
int WriteLog(unsigned type, int64_t gameId, const char* format, ...) __attribute__((format(printf, 3, 4)));
int WriteLog(unsigned type, const std::string& text);
void Poll();
}  // namespace logman

}  // namespace brix2
