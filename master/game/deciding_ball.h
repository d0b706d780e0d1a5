#pragma once

#include <cstdint>
#include <optional>
#include <vector>

// What the next master has to know of this one's balls. These notes are files: the database may be away just
// then.

// A master that starts anew goes on with the ball that it finds only if the one before it has left a note
// that this ball decides.
struct TDecidingBall {
    int32_t GameID = 0;
    int Number = -1;  // as read until then, 37 for "00"; -1 before the first reading
};
// In place of the number: a hand may have moved it, and nobody has counted that so far, or it is counted.
constexpr int TOUCHED_BALL = -2, COUNTED_BALL = -3;

// False when it can't be written.
bool NoteDecidingBall(const TDecidingBall& ball);
bool NoteTouchedBall(int32_t gameId);
bool ForgetDecidingBall();
// The game whose ball nobody has read yet. From then on its note says that it was touched: a master that ends
// before it has taken the ball up takes along what the board told it of hands.
std::optional<int32_t> HoldUnreadBall();
std::optional<TDecidingBall> ReadDecidingBall(int32_t gameId);

// The games that have lost a ball, by an open door or in any other way, until an attendant lets the wheel go
// on: with a restart after each, nobody would ever call him.
bool NoteOpenedGames(const std::vector<int32_t>& games);
std::vector<int32_t> ReadOpenedGames();
