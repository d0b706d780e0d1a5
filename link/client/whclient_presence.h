#pragma once

#include <cstdint>

namespace whclientdrv {

struct TMyData;

// Waits for the answer to the next poll. IsServerCommunicationOK stays true for 5 s after the master has
// gone.
bool AwaitNextAnswer(TMyData* handle, uint32_t waitMs);

}  // namespace whclientdrv
