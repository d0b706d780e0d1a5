#pragma once

#include <string>

// The code without which the master runs no script and sets no clock. Stations and master must have the same one;
// it is never logged.
std::string AccessCode();
