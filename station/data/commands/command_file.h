#pragma once

#include <optional>
#include <string>

// Files that carry one command for a station in their first line.

// Nothing for anything but a regular file.
std::optional<std::string> ReadCommandFile(const std::string& path);

// The same, and the file is gone. Nothing when it can't be removed: no command may come a second time.
std::optional<std::string> TakeCommandFile(const std::string& path);

// Puts a command into the directory of another station, which sees it whole or not at all. A folder that
// hangs is given up after a second.
bool SendCommandFile(const std::string& directory, const std::string& command);

// The same, and the answer is a second name of the file, by which the sender sees what becomes of it. "": not
// sent.
std::string SendWatchedCommandFile(const std::string& directory, const std::string& command);

enum class TCommandFate {
    WAITING,
    TAKEN,
    LOST,       // the station has started since, or another command took its place
    WITHDRAWN,  // by its sender
};
TCommandFate FateOfCommandFile(const std::string& watched);

// False: the station is just taking it, or its folder can't be reached.
bool WithdrawCommandFile(const std::string& watched);

// A file that somebody is just writing, watching or taking.
bool IsCommandFileBusy(const std::string& name);
