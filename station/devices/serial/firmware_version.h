#pragma once

#include <string>

// Leaves the version as a line of text in the file of that name below "VER/" of the station's data folder.
void WriteFirmwareVersion(const std::string& oldGamesDir, const std::string& fileName,
                          const std::string& version);
