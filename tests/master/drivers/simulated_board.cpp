#include "tests/master/drivers/simulated_board.h"

#include <fcntl.h>
#include <poll.h>
#include <stdlib.h>
#include <termios.h>
#include <unistd.h>

#include <deque>
#include <functional>
#include <map>
#include <stdexcept>

#include "master/drivers/random_below.h"
#include "platform/clock.h"

TSimulatedBoard::TSimulatedBoard(std::string portPath) : path(std::move(portPath)) {
    lastTime = platform::Ticks();
    PlugCable();
}

TSimulatedBoard::~TSimulatedBoard() {
    PullCable();
    for (const int side : pulledSides) close(side);
}

std::string TSimulatedBoard::Port() const {
    return path.empty() ? ttyname(stationSide) : path;
}

void TSimulatedBoard::PlugCable() {
    const int master = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
    if (master < 0 || grantpt(master) != 0 || unlockpt(master) != 0) throw std::runtime_error("no terminal");
    char name[64];
    if (ptsname_r(master, name, sizeof name) != 0) throw std::runtime_error("no terminal");
    stationSide = open(name, O_RDWR | O_NOCTTY | O_CLOEXEC);
    termios raw{};
    tcgetattr(stationSide, &raw);
    cfmakeraw(&raw);
    tcsetattr(stationSide, TCSANOW, &raw);
    if (!path.empty()) {
        unlink(path.c_str());
        if (symlink(name, path.c_str()) != 0) throw std::runtime_error("can't make " + path);
    }
    terminal = master;
    quit = false;
    thread = std::thread(&TSimulatedBoard::MainInThread, this);
}

void TSimulatedBoard::PullCable() {
    quit = true;
    if (thread.joinable()) thread.join();
    if (terminal < 0) return;
    if (!path.empty()) unlink(path.c_str());
    pulledSides.push_back(stationSide);
    close(terminal);
    terminal = -1;
}

void TSimulatedBoard::MainInThread() {
    std::deque<uint8_t> received;
    while (!quit) {
        pollfd line{terminal, POLLIN, 0};
        if (poll(&line, 1, 20) <= 0) continue;
        uint8_t buffer[256];
        const ssize_t count = read(terminal, buffer, sizeof buffer);
        if (count <= 0) continue;
        received.insert(received.end(), buffer, buffer + count);
        while (const auto request = easyserial::Decode(received)) {
            if (Line.Silent) continue;
            Send(easyserial::Encode(
                WithWheel([&](TSimulatedWheel& board) { return board.Answer(*request); })));
        }
    }
}

void TSimulatedBoard::Send(std::vector<uint8_t> frame) {
    const auto happens = [](int percent) { return percent > 0 && RandomBelow(100) < percent; };
    if (happens(Line.Lost)) return;
    if (happens(Line.Damaged)) frame[RandomBelow(frame.size())] ^= 1 << RandomBelow(8);
    // A late answer comes together with the next one.
    std::swap(frame, lateFrame);
    if (!happens(Line.Late)) {
        frame.insert(frame.end(), lateFrame.begin(), lateFrame.end());
        lateFrame.clear();
    }
    if (!frame.empty() && write(terminal, frame.data(), frame.size()) < 0) return;
}

void TSimulatedBoard::BringUpToDate() {
    const uint32_t time = platform::Ticks();
    wheel.Advance(time - lastTime);
    lastTime = time;
}

bool TSimulatedBoard::Order(const std::string& words) {
    using TWheel = TSimulatedWheel;
    static const std::map<std::string, std::function<void(TWheel&)>> orders = {
        {"ball sticks", [](TWheel& now) { now.Habits.BallSticks = true; }},
        {"ball vanishes", [](TWheel& now) { now.PutBall(TWheel::BALL_GONE); }},
        {"ball in eject", [](TWheel& now) { now.PutBall(TWheel::BALL_IN_EJECT); }},
        {"ball on wheel", [](TWheel& now) { now.PutBall(TWheel::BALL_ON_WHEEL); }},
        {"ball falls early", [](TWheel& now) { now.Habits.FallsAfter = now.Habits.CirclesAfter + 500; }},
        {"same number",
         [](TWheel& now) { now.Habits.ChooseSlot = [slot = now.WinSlot()](int) { return slot; }; }},
        {"drum fails", [](TWheel& now) { now.Habits.DrumFails = true; }},
        {"all well",
         [](TWheel& now) {
             const int slots = now.Habits.Slots;
             now.Habits = TWheel::THabits();
             now.Habits.Slots = slots;
             now.Habits.ChooseSlot = RandomBelow;
         }},
        {"cover open", [](TWheel& now) { now.SetDoor(0, true); }},
        {"cover closed", [](TWheel& now) { now.SetDoor(0, false); }},
        {"big door open", [](TWheel& now) { now.SetDoor(1, true); }},
        {"big door closed", [](TWheel& now) { now.SetDoor(1, false); }},
        {"small door open", [](TWheel& now) { now.SetDoor(2, true); }},
        {"small door closed", [](TWheel& now) { now.SetDoor(2, false); }},
        {"mains fail", [](TWheel& now) { now.SetMainPower(false); }},
        {"mains return", [](TWheel& now) { now.SetMainPower(true); }},
        {"board restarts", [](TWheel& now) { now.LosePower(); }},
        {"configuration damaged", [](TWheel& now) { now.RaiseError(BOARD_ERROR_CONFIGURATION_CRC); }},
    };
    if (words == "silence" || words == "speak") {
        Line.Silent = words == "silence";
        return true;
    }
    if (words == "bad line" || words == "good line") {
        Line.Lost = Line.Damaged = Line.Late = words == "bad line" ? 10 : 0;
        return true;
    }
    const auto order = orders.find(words);
    if (order == orders.end()) return false;
    WithWheel(order->second);
    return true;
}
