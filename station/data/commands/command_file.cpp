#include "station/data/commands/command_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>

#include "platform/clock.h"
#include "platform/run_aside.h"

namespace {

constexpr size_t LONGEST_LINE = 4096;
constexpr uint32_t SENDING_MS = 1000;
const std::string COMMAND_FILE = "command_file";
const std::string BUSY = ".command_file.";

std::string WriteUnfinished(const std::string& directory, const std::string& command) {
    std::string path = directory + "/" + BUSY + "XXXXXX";
    const int file = mkostemp(path.data(), O_CLOEXEC);
    if (file < 0) return "";
    const std::string text = command + "\n";
    const bool isWritten =
        write(file, text.data(), text.size()) == static_cast<ssize_t>(text.size()) && fchmod(file, 0644) == 0;
    if (close(file) == 0 && isWritten) return path;
    unlink(path.c_str());
    return "";
}

std::string CommandFileBeside(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1) + COMMAND_FILE;
}

// Whoever watches it learns so that it was taken: a file that is only removed may have been dropped.
void TellThatItIsTaken(const std::string& path) {
    const int file = open(path.c_str(), O_WRONLY | O_TRUNC | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (file >= 0) close(file);
}

bool Send(const std::string& directory, const std::string& command) {
    const std::string unfinished = WriteUnfinished(directory, command);
    if (unfinished.empty()) return false;
    if (std::rename(unfinished.c_str(), CommandFileBeside(unfinished).c_str()) == 0) return true;
    unlink(unfinished.c_str());
    return false;
}

// Its sender may have been told meanwhile that it failed: then it is sent no more, or taken back.
std::string SendWatched(const std::string& directory, const std::string& command) {
    const uint32_t start = platform::Ticks();
    const auto isLate = [start] { return platform::Ticks() - start >= SENDING_MS / 2; };
    const std::string watched = WriteUnfinished(directory, command), sent = watched + ".sent";
    if (watched.empty()) return "";
    if (link(watched.c_str(), sent.c_str()) == 0 && !isLate() &&
        std::rename(sent.c_str(), CommandFileBeside(watched).c_str()) == 0)
        return isLate() && WithdrawCommandFile(watched) ? "" : watched;
    unlink(sent.c_str());
    unlink(watched.c_str());
    return "";
}

}  // namespace

std::optional<std::string> ReadCommandFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) return std::nullopt;
    struct stat status {};
    std::optional<std::string> line;
    if (fstat(file, &status) == 0 && S_ISREG(status.st_mode)) {
        char text[LONGEST_LINE];
        const ssize_t length = read(file, text, sizeof text);
        if (length >= 0) line = std::string(text, static_cast<size_t>(length));
    }
    close(file);
    if (line) line->resize(std::min(line->find_first_of("\r\n"), line->size()));
    return line;
}

// Taken by a new name first, so that a command that arrives meanwhile isn't removed unread.
std::optional<std::string> TakeCommandFile(const std::string& path) {
    const std::string taken = path.substr(0, path.rfind('/') + 1) + BUSY + "taken";
    if (std::rename(path.c_str(), taken.c_str()) != 0) return std::nullopt;
    auto line = ReadCommandFile(taken);
    if (line) TellThatItIsTaken(taken);
    if (unlink(taken.c_str()) != 0) return std::nullopt;
    return line;
}

bool SendCommandFile(const std::string& directory, const std::string& command) {
    return platform::AnswerWithin(
        SENDING_MS, [=] { return Send(directory, command); }, false);
}

std::string SendWatchedCommandFile(const std::string& directory, const std::string& command) {
    return platform::AnswerWithin(
        SENDING_MS, [=] { return SendWatched(directory, command); }, "");
}

TCommandFate FateOfCommandFile(const std::string& watched) {
    struct stat file {};
    if (lstat(watched.c_str(), &file) != 0)
        return errno == ENOENT ? TCommandFate::LOST : TCommandFate::WAITING;
    if (file.st_size != 0 && file.st_nlink > 1) return TCommandFate::WAITING;
    unlink(watched.c_str());
    return file.st_size == 0 ? TCommandFate::TAKEN : TCommandFate::LOST;
}

bool WithdrawCommandFile(const std::string& watched) {
    const std::string sent = CommandFileBeside(watched), back = watched + ".back";
    if (std::rename(sent.c_str(), back.c_str()) != 0) return false;
    struct stat own {
    }, found{};
    const bool isOwn =
        lstat(watched.c_str(), &own) == 0 && lstat(back.c_str(), &found) == 0 && own.st_ino == found.st_ino;
    if (!isOwn) link(back.c_str(), sent.c_str());  // another's, of this very moment
    unlink(back.c_str());
    if (isOwn) unlink(watched.c_str());
    return isOwn;
}

bool IsCommandFileBusy(const std::string& name) {
    return name.rfind(BUSY, 0) == 0;
}
