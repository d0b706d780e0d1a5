#include "station/devices/serial/serial_driver.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <utility>

#include "framework/formatted.h"
#include "framework/log_manager.h"
#include "platform/driver_report.h"

using std::chrono::milliseconds;
using std::chrono::steady_clock;

namespace {

constexpr size_t MAX_RECEIVED = 2048;
constexpr int REOPEN_EVERY_MS = 1000;
constexpr int64_t LOOK_FOR_STOP_EVERY_MS = 200;
// A clock that runs fast doesn't make the other end answer sooner.
constexpr int SHORTEST_REAL_WAIT_MS = 50;

void PrintIfAny(const std::string& text) {
    if (!text.empty()) std::puts(text.c_str());
}

}  // namespace

bool TSerialDriver::Start(const std::string& port) {
    if (!line.SearchOrder.empty() && (port == "AUTO" || port == "auto")) {
        isSearchedFor = line.KeepsSearching;
        if (!Search() && !isSearchedFor) return false;
    } else {
        portName = port;
        if (!Open()) {
            brix2::logman::WriteLog(brix2::LS_DRIVER | brix2::LT_ERROR,
                                    line.Prefix + ": " + port + ": " + std::strerror(errno));
            if (line.NeedsPortAtStart) return false;
        }
    }
    if (Port.IsOpen()) PrintIfAny(line.Texts.Opened);
    thread.Start([this] { MainInThread(); });
    Print("Thread started%s.", line.Texts.StartNamesPort ? (" on " + portName).c_str() : "");
    return true;
}

void TSerialDriver::Stop() {
    if (!thread.IsRunning()) return;
    const std::string& prefix = line.Texts.StopPrefix.empty() ? line.Prefix : line.Texts.StopPrefix;
    std::printf("%s: Waiting for thread to finish.\n", prefix.c_str());
    thread.Stop();
    std::printf("%s: Thread terminated.\n", prefix.c_str());
    // Only here: a driver that waits for its device closes the port twice a second, for months if need be.
    if (Port.IsOpen()) PrintIfAny(line.Texts.Closed);
    Close();
}

bool TSerialDriver::Search() {
    for (const std::string& candidate : line.SearchOrder) {
        const auto free = platform::FreeSerialPorts({candidate});  // others open theirs meanwhile
        if (free.empty()) continue;
        portName = free.front();
        if (!Open()) continue;
        const bool found = CheckDevicePresent();
        Print("Autoconfig checking for device on %s - %s", portName.c_str(), found ? "FOUND" : "NO DEVICE");
        if (found) return true;
        Close();
    }
    portName.clear();
    Print("AUTOCONFIG FAILED!");
    return false;
}

void TSerialDriver::MainInThread() {
    for (int restMs = line.FirstWaitMs; Wait(restMs);
         restMs = line.PeriodMs + std::exchange(furtherRestMs, 0)) {
        try {
            Pass();
        } catch (const std::exception& error) {
            Print("%s", error.what());
        }
    }
}

bool TSerialDriver::Open() {
    sinceOpen.Restart();
    Received.clear();
    return Port.Open(portName, line.Settings);
}

void TSerialDriver::Close() {
    // Closing waits for what is still to be sent, and a dead device never lets it go.
    if (line.Settings.TheFlowControl != platform::FlowControl::None) Port.DropOutput();
    Port.Close();
}

bool TSerialDriver::Reopen(int pauseMs) {
    Close();
    return Wait(pauseMs) && (Open() || (isSearchedFor && maySearchOn && Search()));
}

bool TSerialDriver::KeepOpen() {
    return Port.IsOpen() || (sinceOpen.Ms() >= REOPEN_EVERY_MS && Open());
}

bool TSerialDriver::Send(const TBytes& bytes) {
    return Port.Write(bytes.data(), bytes.size());
}

void TSerialDriver::DropInput() {
    Port.DropInput();
    Received.clear();
}

std::optional<uint8_t> TSerialDriver::TakeByte(TReceived& received) {
    if (received.empty()) return std::nullopt;
    const uint8_t byte = received.front();
    received.pop_front();
    return byte;
}

TSerialDriver::TDeadline TSerialDriver::AnswerDeadline(int waitMs) {
    const std::chrono::microseconds least = milliseconds(std::min(waitMs, SHORTEST_REAL_WAIT_MS));
    return steady_clock::now() + std::max(TDeviceClock::Real(waitMs), least);
}

bool TSerialDriver::ReadUntil(TDeadline end) {
    while (!Stopping()) {
        const int64_t leftMs = std::chrono::ceil<milliseconds>(end - steady_clock::now()).count();
        // What has come is read once more after the end; a line that never rests doesn't hold us beyond that.
        if (leftMs < 0 && lastEnd == end) return false;
        if (leftMs <= 0) lastEnd = end;
        uint8_t bytes[512];
        const auto waitMs = static_cast<int>(std::clamp<int64_t>(leftMs, 0, LOOK_FOR_STOP_EVERY_MS));
        const int count = Port.Read(bytes, sizeof bytes, waitMs);
        if (count > 0) {
            Received.insert(Received.end(), bytes, bytes + count);
            if (Received.size() > MAX_RECEIVED)
                Received.erase(Received.begin(), Received.end() - MAX_RECEIVED);
            return true;
        }
        if (count < 0) {
            Close();
            thread.WaitUntil(end);
        }
        if (count < 0 || leftMs <= 0) break;
    }
    return false;
}

bool TSerialDriver::Wait(int ms) {
    return ms <= 0 ? !Stopping() : thread.Wait(TDeviceClock::Real(ms));
}

void TSerialDriver::Post(int code, intptr_t data1, intptr_t data2) {
    platform::PostDriverEvent(code, data1, data2);
}

void TSerialDriver::Print(const char* format, ...) const {
    FORMAT_ARGUMENTS(text, format);
    std::printf("%s: %s\n", line.Prefix.c_str(), text.c_str());
}
