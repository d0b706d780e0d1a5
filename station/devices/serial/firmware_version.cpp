#include "station/devices/serial/firmware_version.h"

#include <filesystem>
#include <fstream>

void WriteFirmwareVersion(const std::string& oldGamesDir, const std::string& fileName,
                          const std::string& version) {
    if (oldGamesDir.empty()) return;
    const std::string folder = oldGamesDir + "/VER/";
    std::error_code ignored;  // the file is for the service's information only
    std::filesystem::create_directories(folder, ignored);
    std::ofstream(folder + fileName) << version << '\n';
}
