#include "framework/quit_signal_handler.h"

#include <execinfo.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <iterator>

#include "framework/application.h"
#include "framework/log_time.h"

namespace brix2 {
namespace {

constexpr int CRASHES[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
constexpr int REQUESTS[] = {SIGHUP, SIGINT, SIGQUIT, SIGTERM};
constexpr int MAX_FRAMES = 64;
constexpr size_t CRASH_STACK = 64 * 1024;

struct sigaction actionsBefore[NSIG];
std::atomic<int> quitSignal{0};

bool IsCrash(int signal) {
    for (int crash : CRASHES) {
        if (signal == crash) return true;
    }
    return false;
}

void Append(char* text, const char* more) {
    std::strcpy(text + std::strlen(text), more);
}

// Everything from here on runs in a thread that may hold any lock: write(2) and nothing else.
void WriteLine(int signal, int file) {
    char text[128];
    char time[LOG_TIME_LENGTH + 1];
    WriteLogTime(time, LogClockInSignal());
    const char number[] = {static_cast<char>('0' + signal / 10), static_cast<char>('0' + signal % 10), 0};
    text[0] = 0;
    Append(text, time);
    Append(text, ": CRITICAL: Signal ");
    Append(text, signal < 10 ? number + 1 : number);
    Append(text, " received. Exiting...\n");
    if (write(file, text, std::strlen(text)) < 0) return;
    if (!IsCrash(signal)) return;
    void* frames[MAX_FRAMES];
    backtrace_symbols_fd(frames, backtrace(frames, MAX_FRAMES), file);
}

void Crash(int signal) {
    ReportSignal(signal);
    sigaction(signal, &actionsBefore[signal], nullptr);
    raise(signal);  // comes through when this handler returns
}

void Terminate() {
    ReportSignal(SIGTERM);
    sync();
    sigaction(SIGABRT, &actionsBefore[SIGABRT], nullptr);
    std::abort();
}

// A stack that ran over leaves no room for the handler.
void GiveHandlerItsOwnStack() {
    static char stack[CRASH_STACK];
    stack_t present{};
    if (sigaltstack(nullptr, &present) != 0 || !(present.ss_flags & SS_DISABLE)) return;
    stack_t own{};
    own.ss_sp = stack;
    own.ss_size = sizeof stack;
    sigaltstack(&own, nullptr);
}

}  // namespace

void ReportSignal(int signal) {
    static std::atomic<int> reported{0};
    if (reported.exchange(signal) == signal) return;
    WriteLine(signal, STDERR_FILENO);
    const int log = pApp ? pApp->LogDescriptor() : -1;
    if (log < 0) return;
    WriteLine(signal, log);
    fsync(log);
}

void QuitSignalHandler(int signal) {
    const int error = errno;
    if (!pApp || !pApp->SignalHandler(signal)) {
        if (IsCrash(signal)) {
            Crash(signal);
        } else if (signal == SIGTERM) {
            Terminate();
        } else {
            quitSignal = signal;
            TApplication::Terminate = true;
        }
    }
    errno = error;
}

void InstallQuitSignalHandler() {
    static bool installed = false;
    if (installed) return;
    installed = true;

    void* frames[1];
    backtrace(frames, 1);  // the first call loads a library, which a crashing thread must not do
    GiveHandlerItsOwnStack();

    struct sigaction action {};
    action.sa_handler = QuitSignalHandler;
    action.sa_flags = SA_ONSTACK | SA_RESTART;
    sigemptyset(&action.sa_mask);
    for (int signal : CRASHES) sigaction(signal, &action, &actionsBefore[signal]);
    for (int signal : REQUESTS) sigaction(signal, &action, nullptr);

    // A peer that hangs up in the middle of an answer is that peer's fault only.
    struct sigaction ignore {};
    ignore.sa_handler = SIG_IGN;
    sigaction(SIGPIPE, &ignore, nullptr);
}

int TakeQuitSignal() {
    return quitSignal.exchange(0);
}

}  // namespace brix2
