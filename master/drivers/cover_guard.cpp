#include "master/drivers/cover_guard.h"

#include "platform/jorvrfid_drv.h"

namespace {

constexpr int KEY_IN = 0x108002;
constexpr int KEY_OUT = 0x108004;
constexpr int COMMUNICATION_ERROR = 0x108001;
constexpr int MISSES_UNTIL_OUT = 5;  // some ten a second are read

}  // namespace

TCoverGuard::TCoverGuard(const std::string& port)
    : reader(jorvrfid_drv::Init(port.c_str(), KEY_IN, KEY_OUT, COMMUNICATION_ERROR, MISSES_UNTIL_OUT, true)) {
}

TCoverGuard::~TCoverGuard() {
    if (reader) jorvrfid_drv::Destroy(reader);
}

bool TCoverGuard::IsFailed() const {
    short index;
    return jorvrfid_drv::GetKeyCode(reader, &index, nullptr) != 0;
}

bool TCoverGuard::TellsOfFailure(int eventCode) {
    return eventCode == KEY_OUT || eventCode == COMMUNICATION_ERROR;
}
