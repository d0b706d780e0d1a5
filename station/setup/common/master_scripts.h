#pragma once

#include <cstdint>
#include <string>

// While the master is away nothing is asked and nothing is queued: the screen would stand still, and a queued
// command would act whenever the master returns.

bool IsMasterThere();     // as far as the link knows, which may be 5 s old
bool DoesMasterAnswer();  // makes sure, in less than a second: before whatever the operator asks of it
// What the script printed, or one of the link's texts for a failure.
std::string AskMaster(const std::string& script, uint32_t waitMs);
int StartOnMaster(const std::string& command);  // what the link said
