#include "master/drivers/cylinder_state.h"

#include <algorithm>

#include "master/drivers/board_event.h"
#include "master/drivers/cb3_protocol.h"
#include "platform/clock.h"

namespace {

constexpr int UNREAD_MAX = 1000;

}  // namespace

void TCylinderState::Update(const TBoardStatus& report) {
    // A counter that goes back was misread before.
    const bool wasRead = countsKnown && static_cast<int8_t>(report.NewWinCounter - Last.NewWinCounter) > 0;
    FollowSpin(report, wasRead);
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

void TCylinderState::FollowSpin(const TBoardStatus& report, bool wasRead) {
    // A single one may be a false signal. What comes back to the rim has never fallen.
    constexpr int SIGHTINGS_THAT_COUNT = 2;
    const bool wasOnWheel = report.BallSeenOnWheel || wasRead;
    if (report.BallOnWheel || (wasOnWheel && !report.BallReady)) {
        if (sightings == 0) Spin.FallenAt = platform::Ticks();
        sightings = std::min(sightings + 1, SIGHTINGS_THAT_COUNT);
    } else if (report.BallReady || report.BallSeenInEject ||
               (report.BallRotating && sightings < SIGHTINGS_THAT_COUNT)) {
        sightings = 0;
    }
    Spin.HasFallen = sightings == SIGHTINGS_THAT_COUNT;
    if (sightings == 0) Spin.UnfallenAt = platform::Ticks();
    for (const bool isOpen : report.DoorOpen) Spin.DoorWasOpen |= isOpen;
    Spin.EventsWait = report.EventWaiting;
}

void TCylinderState::TakeEvent(const std::vector<uint8_t>& event) {
    if (event.empty() || event[0] < EVENT_COVER_OPENED || event[0] > EVENT_SMALL_DOOR_CLOSED) return;
    const uint64_t ageMs = event.size() < 5 ? 0 : uint64_t{1000} * cb3::Number(event, 1, 4);
    if (!spinBegan || ageMs <= platform::Ticks() - *spinBegan) Spin.DoorWasOpen = true;
}

void TCylinderState::BeginSpin() {
    spinBegan = platform::Ticks();
    Spin.DoorWasOpen = false;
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
