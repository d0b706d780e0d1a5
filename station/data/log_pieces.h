#pragma once

#include <string>
#include <vector>

// A log message as the rows of the database log: up to 20 pieces of 115 bytes. "^" ends a piece that goes on,
// and the next one begins with "ˇ".
std::vector<std::string> LogPieces(const std::string& message);

bool GoesOn(const std::string& piece);
bool IsLaterPiece(const std::string& piece);
bool JoinPiece(std::string& line, const std::string& next);  // false: it is no piece of that line
