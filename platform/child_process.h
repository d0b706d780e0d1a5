#pragma once

#include <string>
#include <vector>

namespace platform {

struct ChildResult {
    int ExitCode = -1;  // -1: could not be started, or ended by a signal or the time limit
    bool TimedOut = false;
    std::string Output;  // standard output and error
};

// Runs a program and waits. Arguments reach it exactly as given: no shell stands between.
ChildResult RunChild(const std::vector<std::string>& arguments, int milliseconds,
                     const std::string& input = "");

// Starts a program that lives on by itself; nobody waits for it, and it leaves no zombie.
bool StartDetached(const std::vector<std::string>& arguments, const std::string& input = "");

}  // namespace platform
