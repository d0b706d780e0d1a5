#pragma once

#include <string>

constexpr char BILL_FIRMWARE_FILE[] = "firmware_version_bill.txt";

// Leaves the version as a line of text in the file of that name below "VER/" of the station's data folder.
void WriteFirmwareVersion(const std::string& oldGamesDir, const std::string& fileName,
                          const std::string& version);
