#pragma once

#include <cstdint>
#include <optional>

// A master that starts anew goes on with the ball that it finds only if the one before it has left a note
// that this ball decides. The note is a file: the database may be away just then.
struct TDecidingBall {
    int32_t GameID = 0;
    int Number = -1;  // as read until then, 37 for "00"; -1 before the first reading
};

// False when it can't be written.
bool NoteDecidingBall(const TDecidingBall& ball);
bool ForgetDecidingBall();
std::optional<TDecidingBall> ReadDecidingBall(int32_t gameId);
