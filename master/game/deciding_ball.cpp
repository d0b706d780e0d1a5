#include "master/game/deciding_ball.h"

#include <fstream>
#include <mutex>
#include <string>

#include "platform/durable_file.h"
#include "platform/machine.h"

namespace {

std::string Path() {
    return platform::InstalledPath("/Wheelhost/DECIDING_BALL");
}

// The board's thread forgets what the main one has noted.
bool Write(const std::string& text) {
    static std::mutex mutex;
    std::lock_guard<std::mutex> lock(mutex);
    return platform::ReplaceFile(Path(), text);
}

}  // namespace

bool NoteDecidingBall(const TDecidingBall& ball) {
    return Write(std::to_string(ball.GameID) + " " + std::to_string(ball.Number) + "\n");
}

bool ForgetDecidingBall() {
    return Write("");
}

std::optional<TDecidingBall> ReadDecidingBall(int32_t gameId) {
    TDecidingBall ball;
    if (std::ifstream(Path()) >> ball.GameID >> ball.Number && ball.GameID == gameId) return ball;
    return std::nullopt;
}
