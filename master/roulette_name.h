#pragma once

#include <string>

// Keeps the wheel's name in the file that the installation's scripts read.
void StoreRouletteName(const std::string& name);
