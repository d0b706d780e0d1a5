#include "tests/station/devices/simulated/simulated_device.h"

#include <fcntl.h>
#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <filesystem>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

constexpr int TICK_MS = 10;
constexpr size_t MAX_INPUT = 1 << 16;

}  // namespace

void TSimulatedDevice::Start(const std::string& link) {
    port = fs::absolute(link);
    fs::create_directories(fs::path(port).parent_path());
    Plug();
    worker = std::thread([this] { Run(); });
}

void TSimulatedDevice::Stop() {
    stopping = true;
    worker.join();
    Unplug();
}

void TSimulatedDevice::Plug() {
    const auto lock = Lock();
    if (terminal >= 0) return;
    terminal = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC | O_NONBLOCK);
    char name[100];
    if (terminal < 0 || grantpt(terminal) != 0 || unlockpt(terminal) != 0 ||
        ptsname_r(terminal, name, sizeof name) != 0)
        throw std::runtime_error("No pseudo-terminal");
    // Raw from the start: a device may speak before the program has opened its port.
    termios line{};
    tcgetattr(terminal, &line);
    cfmakeraw(&line);
    tcsetattr(terminal, TCSANOW, &line);
    if (fs::is_symlink(port)) fs::remove(port);
    fs::create_symlink(name, port);
}

void TSimulatedDevice::Unplug() {
    const auto lock = Lock();
    if (terminal < 0) return;
    std::error_code gone;
    fs::remove(port, gone);
    close(terminal);
    terminal = -1;
    input.clear();
    output.clear();
}

void TSimulatedDevice::SetSilent(bool on) {
    const auto lock = Lock();
    // What was sent into the cut cable is lost, also if this device's thread hasn't had its turn since.
    while (silent && !on && Listen()) {
    }
    silent = on;
}

void TSimulatedDevice::SetPower(bool on) {
    const auto lock = Lock();
    if (power == on) return;
    power = on;
    input.clear();
    output.clear();
    on ? OnPowerOn() : OnPowerOff();
}

void TSimulatedDevice::SetFaults(const TLineFaults& wanted) {
    const auto lock = Lock();
    faults = wanted;
}

void TSimulatedDevice::LoseAnswers(int count) {
    const auto lock = Lock();
    answersToLose = count;
}

bool TSimulatedDevice::Order(const std::string& order) {
    std::istringstream words(order);
    std::string verb;
    words >> verb;
    std::vector<long long> numbers;
    for (long long number; words >> number;) numbers.push_back(number);
    const int first = numbers.empty() ? 0 : static_cast<int>(numbers[0]);

    const auto lock = Lock();
    if (verb == "silent" || verb == "talk")
        SetSilent(verb == "silent");
    else if (verb == "on" || verb == "off")
        SetPower(verb == "on");
    else if (verb == "unplug")
        Unplug();
    else if (verb == "plug")
        Plug();
    else if (verb == "faults")
        SetFaults({first, first, first});
    else if (verb == "late")
        SetFaults({0, 0, 1, first});
    else if (verb == "lose")
        LoseAnswers(first);
    else
        return OnOrder(verb, numbers);
    return true;
}

bool TSimulatedDevice::Happens(int oneIn) {
    return oneIn > 0 && chance() % oneIn == 0;
}

void TSimulatedDevice::Send(TFrame frame) {
    const auto lock = Lock();
    if (!power || frame.empty()) return;
    if (answersToLose > 0) {
        --answersToLose;
        return;
    }
    if (Happens(faults.LoseOneIn)) return;
    if (Happens(faults.DamageOneIn)) frame[chance() % frame.size()] ^= 1 << chance() % 8;
    output.push_back(
        {TDeviceClock::NowMs() + (Happens(faults.DelayOneIn) ? faults.DelayMs : 0), std::move(frame)});
    SendWhatIsDue();
}

// In order: a cable lets no frame overtake a late one.
void TSimulatedDevice::SendWhatIsDue() {
    for (; !output.empty() && output.front().DueMs <= TDeviceClock::NowMs(); output.pop_front())
        SendRaw(output.front().Bytes);
}

void TSimulatedDevice::SendRaw(const TFrame& bytes) {
    const auto lock = Lock();
    if (silent || terminal < 0) return;
    [[maybe_unused]] const auto lostWhenNobodyReads = write(terminal, bytes.data(), bytes.size());
}

int TSimulatedDevice::Baud() const {
    termios line{};
    tcgetattr(terminal, &line);
    const std::pair<speed_t, int> speeds[] = {
        {B9600, 9600}, {B19200, 19200}, {B38400, 38400}, {B57600, 57600}, {B115200, 115200}};
    for (const auto& [code, baud] : speeds) {
        if (cfgetospeed(&line) == code) return baud;
    }
    return 0;
}

// False when nothing came.
bool TSimulatedDevice::Listen() {
    uint8_t bytes[4096];
    const ssize_t count = terminal < 0 ? 0 : read(terminal, bytes, sizeof bytes);
    if (count <= 0) return false;
    if (silent || !power) return true;
    if (input.size() > MAX_INPUT) input.clear();
    input.insert(input.end(), bytes, bytes + count);
    OnReceived(input);
    return true;
}

void TSimulatedDevice::Run() {
    while (!stopping) {
        pollfd line{(Lock(), terminal), POLLIN, 0};
        const bool ready = poll(&line, 1, TICK_MS) > 0;
        auto lock = Lock();
        const bool heard = Listen();
        if (power) OnTick();
        SendWhatIsDue();
        lock.unlock();
        // While the program has its port closed, the terminal is always "ready".
        if (ready && !heard) std::this_thread::sleep_for(std::chrono::milliseconds(TICK_MS / 2));
    }
}
