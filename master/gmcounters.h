#pragma once

// The wheel's mechanical counters.
namespace gmcounters {

struct TMyData;

TMyData* Init();               // null when it can't start
int Destroy(TMyData* handle);  // 0; -1 for null

// The scaled count that the board took, 0 when it took none, -1 for a null handle. Any thread.
int Increment(TMyData* handle, int counterIndex, int counts);

}  // namespace gmcounters
