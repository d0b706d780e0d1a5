#include "station/data/log_pieces.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr size_t PIECE_LENGTH = 115;
constexpr size_t MOST_PIECES = 20;
constexpr char GOES_ON = '^';
constexpr std::string_view LATER_PIECE = "\u02C7";

bool IsWithinLetter(char byte) {
    return (byte & 0xC0) == 0x80;
}

}  // namespace

std::vector<std::string> LogPieces(const std::string& message) {
    std::vector<std::string> pieces;
    size_t position = 0;
    while (position < message.size() && pieces.size() < MOST_PIECES) {
        size_t end = std::min(position + PIECE_LENGTH, message.size());
        // Letters of several bytes stay whole, unless the text is no UTF-8 at all.
        for (int i = 0; i < 3 && end < message.size() && IsWithinLetter(message[end]); ++i) --end;
        std::string piece(position > 0 ? LATER_PIECE : "");
        piece.append(message, position, end - position);
        position = end;
        if (position < message.size()) piece += GOES_ON;
        pieces.push_back(std::move(piece));
    }
    return pieces;
}

bool GoesOn(const std::string& piece) {
    return !piece.empty() && piece.back() == GOES_ON;
}

bool IsLaterPiece(const std::string& piece) {
    return piece.rfind(LATER_PIECE, 0) == 0;
}

bool JoinPiece(std::string& line, const std::string& next) {
    if (!GoesOn(line) || !IsLaterPiece(next)) return false;
    line.replace(line.size() - 1, 1, next, LATER_PIECE.size());
    return true;
}
