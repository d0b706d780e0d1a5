#include "master/drivers/cylinder_state.h"

#include <algorithm>
#include <optional>

#include "master/drivers/cb3_protocol.h"
#include "platform/clock.h"

namespace {

constexpr int UNREAD_MAX = 1000;

}  // namespace

void TCylinderState::Update(const TBoardStatus& report) {
    // A counter that goes back was misread before.
    const bool wasRead = countsKnown && static_cast<int8_t>(report.NewWinCounter - Last.NewWinCounter) > 0;
    Spin.TakeReport(report, wasRead, platform::Ticks());
    if (wasRead) {
        // A report tells one slot only: readings that came between two reports are not known, and older
        // readings of another slot are void.
        unreadWinNumbers = report.WinSlot == Last.WinSlot ? std::min(unreadWinNumbers + 1, UNREAD_MAX) : 1;
    }
    countsKnown = true;

    if (Last.MainPowerFailed != report.MainPowerFailed) powerEvent = true;
    for (int door = 0; door < BOARD_DOORS; ++door) {
        if (Last.DoorOpen[door] != report.DoorOpen[door]) doorEvent[door] = true;
    }
    BallSeenInEject |= report.BallSeenInEject || report.BallReady;
    BallSeenOnWheel |= report.BallSeenOnWheel || report.BallOnWheel;
    Errors |= report.Errors;
    Last = report;
}

void TCylinderState::TakeEvent(const std::vector<uint8_t>& event) {
    if (event.empty()) return;
    std::optional<uint64_t> ageMs;
    if (event.size() >= 5) ageMs = uint64_t{1000} * cb3::Number(event, 1, 4);
    Spin.TakeEvent(event[0], ageMs, platform::Ticks());
}

void TCylinderState::ForgetCounts() {
    countsKnown = false;
    unreadWinNumbers = 0;
}

bool TCylinderState::TakeWinNumber() {
    if (unreadWinNumbers == 0) return false;
    --unreadWinNumbers;
    return true;
}

int TCylinderState::TakePowerStatus(bool resetEvent) {
    const int status = (Last.MainPowerFailed ? 1 : 0) | (powerEvent ? 2 : 0);
    if (resetEvent) powerEvent = false;
    return status;
}

int TCylinderState::TakeDoorStatus(int door, bool resetEvent) {
    if (door < 0 || door >= BOARD_DOORS) return 0;
    const int status = (Last.DoorOpen[door] ? 1 : 0) | (doorEvent[door] ? 2 : 0);
    if (resetEvent) doorEvent[door] = false;
    return status;
}
