#include "master/database_guard.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <utility>

#include "framework/application.h"
#include "master/drivers/vcb_driver.h"
#include "platform/child_process.h"
#include "platform/clock.h"

namespace {

constexpr char INSTALLED_GFIX[] = "/opt/firebird/bin/gfix";
constexpr int GFIX_MS = 60000;
constexpr std::chrono::milliseconds WATCH_EVERY{200};
constexpr uint32_t TRY_AGAIN_AFTER_MS = 10000;

}  // namespace

void TDatabaseGuard::Start(const platform::DatabaseAddress& address, int accessMode) {
    database = address;
    // The tool takes them from here; on its command line every user of the machine could read them.
    if (!database.User.empty()) setenv("ISC_USER", database.User.c_str(), 1);
    if (!database.Password.empty()) setenv("ISC_PASSWORD", database.Password.c_str(), 1);
    thread.Start([this, accessMode] { Run(accessMode); });
}

void TDatabaseGuard::Run(int accessMode) {
    if (accessMode == 0 || accessMode == 2) {
        const bool isSync = accessMode == 0;
        // The embedded engine has the file to itself and writes each change at once anyway.
        if (isSync && database.Server.empty()) return;
        if (SetWriteMode(isSync ? "sync" : "async")) {
            std::printf("DBConsole: Changed to DB write_mode=%s\n", isSync ? "SYNC" : "ASYNC");
        }
        std::printf("DBConsole: Setting ASYNC=%s, guardian not needed\n", isSync ? "OFF" : "ALWAYS_ON");
        return;
    }

    std::puts("DBConsole: Setting ASYNC=AUTO_ON, guardian started...");
    TVCBDriver* board = nullptr;
    enum { UNKNOWN, ASYNC, SYNC } set = UNKNOWN, tried = UNKNOWN;
    uint32_t triedAt = 0;
    while (thread.Wait(WATCH_EVERY)) {
        if (!board && brix2::pApp) board = brix2::pApp->FindModule<TVCBDriver>("CBDriver");
        if (!board) continue;
        const auto wanted = board->GetMainPowerStatus(false) == TVCBDriver::POWER_OK ? ASYNC : SYNC;
        const bool isDue = wanted != tried || platform::Ticks() - triedAt > TRY_AGAIN_AFTER_MS;
        tried = wanted;
        if (wanted == set || !isDue) continue;
        set = UNKNOWN;  // a tool that has failed may have done it all the same
        if (SetWriteMode(wanted == ASYNC ? "async" : "sync")) {
            std::printf("DBConsole: ***Switched to DB write_mode=%s\n", wanted == ASYNC ? "ASYNC" : "SYNC");
            set = wanted;
        }
        triedAt = platform::Ticks();
    }
    if (SetWriteMode("sync")) std::puts("DBConsole: ***Switched to DB write_mode=SYNC");
}

bool TDatabaseGuard::SetWriteMode(const char* mode) {
    const std::string tool = access(INSTALLED_GFIX, X_OK) == 0 ? INSTALLED_GFIX : "gfix";
    const std::string path = database.Server.empty() ? database.Path : database.Server + ":" + database.Path;
    const auto result = platform::RunChild({tool, "-w", mode, path}, GFIX_MS);
    const bool isNews = !std::exchange(hasFailed, result.ExitCode != 0);
    if (hasFailed && isNews)
        std::printf("DBConsole: can not change the DB write mode to %s. %s\n", mode, result.Output.c_str());
    return !hasFailed;
}
