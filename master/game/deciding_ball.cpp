#include "master/game/deciding_ball.h"

#include <fstream>
#include <string>

#include "platform/durable_file.h"
#include "platform/machine.h"

namespace {

std::string Path() {
    return platform::InstalledPath("/Wheelhost/DECIDING_BALL");
}

}  // namespace

bool NoteDecidingBall(const TDecidingBall& ball) {
    return platform::ReplaceFile(Path(),
                                 std::to_string(ball.GameID) + " " + std::to_string(ball.Number) + "\n");
}

bool ForgetDecidingBall() {
    return platform::ReplaceFile(Path(), "");
}

std::optional<TDecidingBall> ReadDecidingBall(int32_t gameId) {
    TDecidingBall ball;
    if (std::ifstream(Path()) >> ball.GameID >> ball.Number && ball.GameID == gameId) return ball;
    return std::nullopt;
}
