#pragma once

#include <string>

// Puts the fonts of the installed packages into the directory, under the names that the station loads. Throws
// std::runtime_error when one is not installed.
void CopyFonts(const std::string& directory);
