#include "platform/child_process.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

namespace platform {
namespace {

using Steady = std::chrono::steady_clock;

class Descriptor {
public:
    explicit Descriptor(int number = -1) : number(number) {}
    ~Descriptor() { Close(); }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    operator int() const { return number; }
    void Close() {
        if (number >= 0) close(number);
        number = -1;
    }

private:
    int number;
};

// The input lies ready in memory: nobody has to feed a child that may not listen.
int InputFrom(const std::string& text) {
    if (text.empty()) return open("/dev/null", O_RDONLY | O_CLOEXEC);
    const int file = memfd_create("input", MFD_CLOEXEC);
    for (size_t at = 0; file >= 0 && at < text.size();) {
        const ssize_t count = write(file, text.data() + at, text.size() - at);
        if (count <= 0) {
            close(file);
            return -1;
        }
        at += static_cast<size_t>(count);
    }
    if (file >= 0) lseek(file, 0, SEEK_SET);
    return file;
}

// In a process group of its own, without our open files and signal settings. -1 when it can't be started.
pid_t Spawn(const std::vector<std::string>& arguments, int input, int output, short sessionFlag) {
    if (arguments.empty() || input < 0 || output < 0) return -1;
    std::vector<char*> list;
    for (const std::string& argument : arguments) list.push_back(const_cast<char*>(argument.c_str()));
    list.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setflags(
        &attributes, static_cast<short>(POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | sessionFlag));
    pid_t child = -1;
    const int error = posix_spawnp(&child, list[0], &files, &attributes, list.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error == 0 ? child : -1;
}

// False when there will be no more.
bool TakeOutput(int pipe, std::string& output) {
    char buffer[4096];
    for (;;) {
        const ssize_t count = read(pipe, buffer, sizeof buffer);
        if (count <= 0) return count < 0;
        output.append(buffer, static_cast<size_t>(count));
    }
}

}  // namespace

ChildResult RunChild(const std::vector<std::string>& arguments, int milliseconds, const std::string& input) {
    ChildResult result;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return result;
    Descriptor reading(ends[0]), writing(ends[1]);
    fcntl(reading, F_SETFL, O_NONBLOCK);
    const Descriptor source(InputFrom(input));
    const pid_t child = Spawn(arguments, source, writing, POSIX_SPAWN_SETPGROUP);
    writing.Close();
    if (child < 0) return result;

    const auto end = Steady::now() + std::chrono::milliseconds(milliseconds);
    int status = 0;
    bool talking = true;
    while (waitpid(child, &status, WNOHANG) == 0) {
        if (Steady::now() >= end) {
            result.TimedOut = true;
            kill(-child, SIGKILL);
            waitpid(child, &status, 0);
            break;
        }
        // The end itself wakes nobody: a child that has closed its output, or left it to others, is asked
        // again.
        pollfd wait{talking ? static_cast<int>(reading) : -1, POLLIN, 0};
        poll(&wait, 1, talking ? 10 : 1);
        talking = talking && TakeOutput(reading, result.Output);
    }
    TakeOutput(reading, result.Output);
    if (!result.TimedOut && WIFEXITED(status)) result.ExitCode = WEXITSTATUS(status);
    return result;
}

bool StartDetached(const std::vector<std::string>& arguments, const std::string& input) {
    const Descriptor source(InputFrom(input));
    const Descriptor nowhere(open("/dev/null", O_WRONLY | O_CLOEXEC));
    const pid_t child = Spawn(arguments, source, nowhere, POSIX_SPAWN_SETSID);
    if (child < 0) return false;
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return true;
}

}  // namespace platform
