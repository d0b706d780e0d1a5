#include "master/game/deciding_ball.h"

#include <fstream>
#include <iterator>
#include <mutex>
#include <string>

#include "master/game/win_number.h"
#include "platform/durable_file.h"
#include "platform/machine.h"

namespace {

constexpr char BALL[] = "/Wheelhost/DECIDING_BALL", OPENED_GAMES[] = "/Wheelhost/OPENED_GAMES";

// The board's thread tells of a hand at the ball that the main one has noted.
bool Write(const char* name, const std::string& text) {
    static std::mutex mutex;
    std::lock_guard<std::mutex> lock(mutex);
    return platform::ReplaceFile(platform::InstalledPath(name), text);
}

std::optional<TDecidingBall> ReadBall() {
    TDecidingBall ball;
    std::ifstream file(platform::InstalledPath(BALL));
    return file >> ball.GameID >> ball.Number ? std::optional(ball) : std::nullopt;
}

}  // namespace

bool NoteDecidingBall(const TDecidingBall& ball) {
    return Write(BALL, std::to_string(ball.GameID) + " " + std::to_string(ball.Number) + "\n");
}

bool NoteTouchedBall(int32_t gameId) {
    const auto ball = ReadDecidingBall(gameId);
    return (ball && ball->Number == COUNTED_BALL) || NoteDecidingBall({gameId, TOUCHED_BALL});
}

bool ForgetDecidingBall() {
    return Write(BALL, "");
}

std::optional<int32_t> HoldUnreadBall() {
    const auto ball = ReadBall();
    const bool isHeld = ball && ball->Number == NO_NUMBER && NoteDecidingBall({ball->GameID, TOUCHED_BALL});
    return isHeld ? std::optional(ball->GameID) : std::nullopt;
}

std::optional<TDecidingBall> ReadDecidingBall(int32_t gameId) {
    const auto ball = ReadBall();
    return ball && ball->GameID == gameId ? ball : std::nullopt;
}

bool NoteOpenedGames(const std::vector<int32_t>& games) {
    std::string text;
    for (const int32_t game : games) text += std::to_string(game) + "\n";
    return Write(OPENED_GAMES, text);
}

std::vector<int32_t> ReadOpenedGames() {
    std::ifstream file(platform::InstalledPath(OPENED_GAMES));
    return {std::istream_iterator<int32_t>(file), std::istream_iterator<int32_t>()};
}
