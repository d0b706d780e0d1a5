// simulated-board PORT [--double-zero]: the wheel's control board at the end of a cable, for programs that
// run on their own. It takes orders from standard input, one a line, and says where the ball goes. Without
// that input, as in the background, it stays until it is ended.

#include <poll.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <string>

#include "tests/master/drivers/simulated_board.h"

int main(int count, char** arguments) {
    if (count < 2 || arguments[1][0] == '-') {
        std::fprintf(stderr, "usage: simulated-board PORT [--double-zero]\n");
        return 2;
    }
    setvbuf(stdout, nullptr, _IOLBF, 0);
    TSimulatedBoard board(arguments[1]);
    if (count > 2 && std::strcmp(arguments[2], "--double-zero") == 0) {
        board.WithWheel([](TSimulatedWheel& wheel) { wheel.Habits.Slots = 38; });
    }
    std::printf("ready %s\n", board.Port().c_str());

    constexpr const char* PLACES[] = {"in eject", "in tube", "circling", "in slot", "gone"};
    int lastBall = -1;
    std::string input;
    pollfd orders{STDIN_FILENO, POLLIN, 0};
    while (true) {
        const auto [ball, slot] = board.WithWheel(
            [](TSimulatedWheel& wheel) { return std::make_pair(wheel.Ball(), wheel.WinSlot()); });
        if (ball != lastBall) {
            lastBall = ball;
            std::printf(ball == TSimulatedWheel::BALL_ON_WHEEL ? "ball %s %d\n" : "ball %s\n", PLACES[ball],
                        slot);
        }

        if (poll(&orders, 1, 50) <= 0) continue;
        char buffer[256];
        const ssize_t length = read(orders.fd, buffer, sizeof buffer);
        if (length <= 0) {
            std::puts("no more orders; the board stays");
            orders.fd = -1;  // poll passes it by
            continue;
        }
        input.append(buffer, length);
        for (size_t end; (end = input.find('\n')) != std::string::npos; input.erase(0, end + 1)) {
            const std::string order = input.substr(0, end);
            std::printf("%s: %s\n", order.c_str(), board.Order(order) ? "done" : "unknown");
        }
    }
}
