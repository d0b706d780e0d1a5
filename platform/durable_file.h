#pragma once

#include <string>

namespace platform {

// After a loss of power the file has its old or its new content, and the new one once this has said true.
bool ReplaceFile(const std::string& path, const std::string& content);

}  // namespace platform
