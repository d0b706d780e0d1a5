#pragma once

#include <string>
#include <utility>

// A caption on two lines of about as many words; of an odd number the first or the second line has one more.
std::pair<std::string, std::string> WrapCaption(const std::string& caption, bool longFirstLine);
