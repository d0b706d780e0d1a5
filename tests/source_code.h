#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

// For what only the sources tell, such as a name that two places must write alike.
inline std::string SourceCodeOf(const std::string& folder) {
    std::string code;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/" + folder)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path());
        code.append(std::istreambuf_iterator<char>(file), {});
    }
    return code;
}
