#include "master/game/spoilt_ball.h"

#include <fcntl.h>
#include <unistd.h>

#include <fstream>
#include <string>

#include "platform/machine.h"

namespace {

std::string Path() {
    return platform::InstalledPath("/Wheelhost/SPOILT_BALL");
}

// The power may go at any moment.
bool Write(const std::string& text, int flags) {
    const int file = open(Path().c_str(), O_WRONLY | O_TRUNC | O_CLOEXEC | flags, 0644);
    if (file < 0) return false;
    const bool isWritten =
        write(file, text.data(), text.size()) == static_cast<ssize_t>(text.size()) && fsync(file) == 0;
    close(file);
    return isWritten;
}

}  // namespace

bool NoteSpoiltBall(int32_t gameId) {
    return Write(std::to_string(gameId) + "\n", O_CREAT);
}

void ForgetSpoiltBall() {
    if (Write("", 0)) unlink(Path().c_str());
}

bool IsBallSpoilt(int32_t gameId) {
    int32_t noted = 0;
    return std::ifstream(Path()) >> noted && noted == gameId;
}
