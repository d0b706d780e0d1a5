#include "station/data/commands/command_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

namespace {

constexpr size_t LONGEST_LINE = 4096;
const std::string COMMAND_FILE = "command_file";
const std::string BUSY = ".command_file.";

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
    if (line) line->resize(std::min(line->find('\n'), line->size()));
    return line;
}

// Taken by a new name first, so that a command that arrives meanwhile isn't removed unread.
std::optional<std::string> TakeCommandFile(const std::string& path) {
    const std::string taken = path.substr(0, path.rfind('/') + 1) + BUSY + "taken";
    if (std::rename(path.c_str(), taken.c_str()) != 0) return std::nullopt;
    auto line = ReadCommandFile(taken);
    if (unlink(taken.c_str()) != 0) return std::nullopt;
    return line;
}

bool SendCommandFile(const std::string& directory, const std::string& command) {
    std::string unfinished = directory + "/" + BUSY + "XXXXXX";
    const int file = mkostemp(unfinished.data(), O_CLOEXEC);
    if (file < 0) return false;
    const std::string text = command + "\n";
    const bool isWritten =
        write(file, text.data(), text.size()) == static_cast<ssize_t>(text.size()) && fchmod(file, 0644) == 0;
    const bool isClosed = close(file) == 0;
    if (isWritten && isClosed &&
        std::rename(unfinished.c_str(), (directory + "/" + COMMAND_FILE).c_str()) == 0)
        return true;
    unlink(unfinished.c_str());
    return false;
}

bool IsCommandFileBusy(const std::string& name) {
    return name.rfind(BUSY, 0) == 0;
}
