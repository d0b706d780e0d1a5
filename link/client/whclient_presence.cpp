#include "link/client/whclient_presence.h"

#include <chrono>
#include <thread>

#include "link/client/whclient_data.h"
#include "platform/clock.h"

namespace whclientdrv {

bool AwaitNextAnswer(TMyData* handle, uint32_t waitMs) {
    using namespace std::chrono;
    if (handle == nullptr) return false;
    const uint32_t now = platform::Ticks();
    const auto end = steady_clock::now() + milliseconds(waitMs * handle->Patience);
    while (static_cast<int32_t>(handle->ExportedData.Get().GameAskedAt - now) < 0) {
        if (steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(milliseconds(5));
    }
    return true;
}

}  // namespace whclientdrv
