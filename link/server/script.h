#pragma once

#include <string>

// Runs bash scripts exactly as they are given, each by itself: nothing of them is left on the disk.

struct TScriptResult {
    bool Started = false;
    int Status = 0;      // of the script; -1 when it was ended because of the time
    std::string Output;  // the first 1024 bytes
};

TScriptResult RunScript(const std::string& script, int milliseconds);
bool StartScript(const std::string& script);  // and doesn't wait for it
