#pragma once

#include <string>
#include <vector>

struct TSASParameterForm {
    std::string Name;
    std::string Default;
    std::string Caption;
    std::string Description;
    bool IsOfWheel;  // one value serves all its stations
};

// Every parameter that the engine reads: its threads can't wait for one that isn't cached.
std::vector<TSASParameterForm> SASParameterTable();
