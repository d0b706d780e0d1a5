#pragma once

#include <cstdint>

// A master that starts anew trusts the ball of a stored phase 30. What speaks against that ball has to reach
// it even when the database was away, so it is kept in a file.
bool NoteSpoiltBall(int32_t gameId);  // false when it can't be written
void ForgetSpoiltBall();
bool IsBallSpoilt(int32_t gameId);
