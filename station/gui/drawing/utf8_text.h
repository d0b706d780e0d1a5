#pragma once

#include <string>

// Texts are UTF-8: a character may take several bytes.
int CharacterCount(const std::string& text);

// The text without characters that lost some of their bytes, as editing byte by byte leaves them.
std::string WholeCharacters(const std::string& text);

// In capitals, Latin letters with their accents too.
std::string InCapitals(const std::string& text);
