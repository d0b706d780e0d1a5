#pragma once

#include <string>

// Where a picture or font of that name lies: in the image directory, unless the name is a full path.
std::string ImagePath(const std::string& file);

// One log line for a file that could not be loaded, however often it is asked for.
void ReportMissing(const std::string& path, const std::string& reason);
