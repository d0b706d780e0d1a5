#include "master/drivers/simulated_wheel.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "master/drivers/board_event.h"
#include "master/drivers/cb3_protocol.h"
#include "master/drivers/random_below.h"
#include "platform/digest.h"

namespace {

constexpr int STEP = 50;
constexpr int TENTH = 100;
constexpr int SLOTS_PER_SECOND[] = {0, 2, 6, 10, 14, 18, 22, 26};
constexpr int BALL_OUT_TIMEOUT = 12000;     // from the blow to the rim
constexpr int BALL_LOST_AFTER = 30000;      // seen nowhere
constexpr int IN_CYLINDER_AFTER = 5000;     // from the raise, with the ball still on the wheel
constexpr int BALL_WATCHDOG_AFTER = 15000;  // from the raise, with the ball not yet in the eject
constexpr int HURRY_UP_BEFORE_FALL = 4000;  // time for the stations to save their bets
constexpr size_t EVENTS_MAX = BOARD_EVENTS_KEPT;
constexpr size_t FIRMWARE_MAX = 1 << 20;

easyserial::TMessage Reply(cb3::TCode answer, const easyserial::TMessage& request) {
    return {answer, {request.Command}};
}

}  // namespace

TSimulatedWheel::TSimulatedWheel() {
    Habits.ChooseSlot = RandomBelow;
    now.RelayOn = true;
    PutBall(BALL_IN_EJECT);
    SetSpeed(1);
}

void TSimulatedWheel::Advance(uint32_t milliseconds) {
    // After a very long gap only its end matters.
    int left = std::min<uint32_t>(milliseconds, 600000);
    for (TEvent& event : events) event.AgeMs += milliseconds;
    for (TEvent& event : told) event.AgeMs += milliseconds;
    while (left > 0) {
        const int step = std::min(left, STEP);
        Step(step);
        left -= step;
    }
}

void TSimulatedWheel::Step(int milliseconds) {
    TurnWheel(milliseconds);
    ballTime += milliseconds;
    blowLeft = std::max(0, blowLeft - milliseconds);
    now.BlowEnabled = blowLeft > 0;
    if (blowTime >= 0) {
        const int before = std::exchange(blowTime, blowTime + milliseconds);
        FollowBlow(before, blowTime);
    }
    FollowDrum(milliseconds);
    if (ball == BALL_ON_WHEEL) {
        readTime += milliseconds;
        FollowBallOnWheel();
    }
    if (ball == BALL_GONE && ballTime > BALL_LOST_AFTER) RaiseError(BOARD_ERROR_BALL_LOST);
    now.BallSeenInEject |= now.BallReady;
    now.BallSeenOnWheel |= now.BallOnWheel;
}

void TSimulatedWheel::TurnWheel(int milliseconds) {
    const uint32_t before = position;
    position = (position + now.WheelSpeed * milliseconds) % (Habits.Slots * 1000);
    if (position < before) ++now.CyclesInGame;
    now.CurrentSlot = position / 1000;
    now.Slot = position % 1000 < 500;
    now.ZeroSlot = now.CurrentSlot == 0;
}

void TSimulatedWheel::FollowBlow(int before, int since) {
    const auto reached = [=](int moment) { return before < moment && since >= moment; };

    if (ball == BALL_IN_EJECT && !Habits.BallSticks && reached(Habits.LeavesEjectAfter))
        MoveBall(BALL_IN_TUBE);
    if (ball == BALL_IN_TUBE && reached(Habits.CirclesAfter)) MoveBall(BALL_CIRCLING);
    if (ball == BALL_CIRCLING) {
        now.BallLaps = std::min((since - Habits.CirclesAfter) / std::max(Habits.LapTime, 1), 255);
        now.HurryUp = since >= Habits.FallsAfter - HURRY_UP_BEFORE_FALL;
        if (since >= Habits.FallsAfter) {
            if (now.BallLaps < Habits.MinimumLaps) RaiseError(BOARD_ERROR_BALL_LAPS_COUNT);
            MoveBall(BALL_ON_WHEEL);
            blowTime = -1;
            return;
        }
    }
    if (reached(BALL_OUT_TIMEOUT)) {
        if (ball == BALL_IN_EJECT) RaiseError(BOARD_ERROR_BALL_IN_EJECT_AFTER_BLOW);
        if (ball != BALL_CIRCLING) RaiseError(BOARD_ERROR_BALL_OUT_TIMEOUT);
    }
}

void TSimulatedWheel::FollowBallOnWheel() {
    if (now.WheelSpeed == 0 || ballTime < Habits.SettlesAfter || readTime < Habits.ReadEvery) return;
    readTime = 0;
    ++now.NewWinCounter;
    if (!blown) RaiseError(BOARD_ERROR_WIN_BEFORE_HURRY);
}

void TSimulatedWheel::FollowDrum(int milliseconds) {
    if (drumLeft > 0) {
        drumLeft = std::max(0, drumLeft - milliseconds);
        if (drumLeft == 0) raiseTime = 0;
    } else if (raiseTime >= 0) {
        const int before = std::exchange(raiseTime, raiseTime + milliseconds);
        const auto reached = [=](int moment) { return before < moment && raiseTime >= moment; };
        if (reached(Habits.ReturnsAfter) && !Habits.DrumFails && ball != BALL_GONE) {
            MoveBall(BALL_IN_EJECT);
            raiseTime = -1;  // where it goes from there has nothing to do with the drum
        }
        if (reached(IN_CYLINDER_AFTER) && ball == BALL_ON_WHEEL)
            RaiseError(BOARD_ERROR_BALL_IN_CYLINDER_AFTER_RAISE);
        if (reached(BALL_WATCHDOG_AFTER) && ball == BALL_GONE) RaiseError(BOARD_ERROR_BALL_WATCHDOG_TIMEOUT);
        if (raiseTime > BALL_WATCHDOG_AFTER) raiseTime = -1;
    }
    now.DrumEnabled = drumLeft > 0;
}

void TSimulatedWheel::MoveBall(TBall place) {
    if (place == BALL_ON_WHEEL && ball != BALL_ON_WHEEL) {
        now.WinSlot = std::clamp(Habits.ChooseSlot(Habits.Slots), 0, Habits.Slots - 1);
        readTime = Habits.ReadEvery;
    }
    if (place == BALL_IN_EJECT) blown = false;
    if (place == BALL_IN_TUBE) blown = true;
    ball = place;
    ballTime = 0;
    now.BallReady = ball == BALL_IN_EJECT;
    now.BallRotating = ball == BALL_CIRCLING;
    now.BallOnWheel = ball == BALL_ON_WHEEL;
    now.HurryUp = false;
}

void TSimulatedWheel::PutBall(TBall place) {
    blowTime = -1;
    raiseTime = -1;
    blown = false;
    MoveBall(place);
}

void TSimulatedWheel::SetDoor(int door, bool open) {
    if (now.DoorOpen[door] == open) return;
    now.DoorOpen[door] = open;
    AddEvent(EVENT_COVER_OPENED + 2 * door + (open ? 0 : 1));
}

void TSimulatedWheel::SetMainPower(bool good) {
    if (now.MainPowerFailed == !good) return;
    now.MainPowerFailed = !good;
    AddEvent(good ? EVENT_MAIN_POWER_RESTORED : EVENT_MAIN_POWER_FAILED);
}

void TSimulatedWheel::LosePower() {
    initialized = false;
    now.NewWinCounter = 0;
    now.RelayOn = true;
    blowLeft = drumLeft = 0;
    SetSpeed(0);
    AddEvent(EVENT_BOARD_STARTED);
}

void TSimulatedWheel::SetSpeed(int index) {
    now.MotorSpeedIndex = index;
    now.MotorSpeedRegister = index * 32;
    now.WheelSpeed = SLOTS_PER_SECOND[index];
}

TBoardStatus TSimulatedWheel::Report() {
    now.EventWaiting = !events.empty();
    const TBoardStatus report = now;
    now.BallSeenInEject = now.BallReady;
    now.BallSeenOnWheel = now.BallOnWheel;
    return report;
}

easyserial::TMessage TSimulatedWheel::NextEvent() {
    told.push_front(events.front());
    if (told.size() > EVENTS_MAX) told.pop_back();
    events.erase(events.begin());
    return Tell(told.front());
}

easyserial::TMessage TSimulatedWheel::EventAgain(size_t back) const {
    return back < told.size() ? Tell(told[back])
                              : easyserial::TMessage{cb3::COMMAND_ERROR, {cb3::EVENT_AGAIN}};
}

easyserial::TMessage TSimulatedWheel::Tell(const TEvent& event) {
    const uint32_t age = event.AgeMs / 1000;
    return {cb3::EVENT_STACK_RESPONSE,
            {event.Event, cb3::Low(age), cb3::High(age), cb3::Low(age >> 16), cb3::High(age >> 16)}};
}

easyserial::TMessage TSimulatedWheel::Answer(const easyserial::TMessage& request) {
    const cb3::TRequest* known = cb3::FindRequest(request.Command);
    if (!known) return Reply(cb3::UNKNOWN_COMMAND, request);
    const int length = request.Data.size();
    if (known->AnyLength ? length < known->DataLength : length != known->DataLength) {
        return Reply(cb3::COMMAND_ERROR, request);
    }

    if (events.size() > EVENTS_MAX) events.erase(events.begin(), events.end() - EVENTS_MAX);
    switch (request.Command) {
        case cb3::EVENT_AGAIN:
            return EventAgain(request.Data[0]);
        case cb3::GET_VERSION:
            return {cb3::GET_VERSION_RESPONSE,
                    {VersionMajor, VersionMinor, cb3::Low(SerialNumber), cb3::High(SerialNumber)}};
        case cb3::GET_PARAM_BYTE: {
            const uint8_t index = request.Data[0];
            return {cb3::GET_PARAM_BYTE_RESPONSE, {index, byteParams[index]}};
        }
        case cb3::GET_PARAM_WORD: {
            const uint8_t index = request.Data[0];
            return {cb3::GET_PARAM_WORD_RESPONSE,
                    {index, cb3::Low(wordParams[index]), cb3::High(wordParams[index])}};
        }
        case cb3::STATUS_REQUEST:
            if (!initialized) return {cb3::DEVICE_NOT_INITIALIZED, {}};
            eventsTurn = !eventsTurn;
            if (!events.empty() && eventsTurn) return NextEvent();
            return {cb3::STATUS_REQUEST_RESPONSE, cb3::EncodeStatus(Report())};
        default:
            return Reply(Carry(request) ? cb3::ACK : cb3::COMMAND_ERROR, request);
    }
}

bool TSimulatedWheel::Carry(const easyserial::TMessage& command) {
    const std::vector<uint8_t>& data = command.Data;
    switch (command.Command) {
        case cb3::BLOW:
            blowLeft = data[1] * TENTH;
            if (ball == BALL_IN_EJECT) blowTime = 0;
            break;
        case cb3::RAISE_DRUM:
            drumLeft = std::max<int>(data[2], 1) * TENTH;
            now.DrumEnabled = true;
            now.CyclesInGame = 0;
            raiseTime = -1;
            break;
        case cb3::SET_MOTOR_SPEED:
            if (data[1] >= std::size(SLOTS_PER_SECOND)) return false;
            SetSpeed(data[1]);
            break;
        case cb3::SET_MOTOR_SPEED_RAW:
            SetSpeed(data[1] / 32);
            now.MotorSpeedRegister = data[1];
            break;
        case cb3::STOP_WHEEL:
            SetSpeed(0);
            break;
        case cb3::ERROR_CLEAR:
            now.Errors = 0;
            break;
        case cb3::COVER_OPEN:
            SetDoor(0, true);
            break;
        case cb3::COVER_CLOSE:
            SetDoor(0, false);
            break;
        case cb3::RELAY_ON:
            now.RelayOn = true;
            break;
        case cb3::RELAY_OFF:
            now.RelayOn = false;
            break;
        case cb3::COUNTER_INCREMENT:
            if (counterMark != data[5]) counters[data[0]] += cb3::Number(data, 1, 4);
            counterMark = data[5];
            break;
        case cb3::RESET:
            initialized = true;
            counterMark = -1;
            now.Errors = 0;
            break;
        case cb3::SET_PARAM_BYTE:
            byteParams[data[0]] = data[1];
            break;
        case cb3::SET_PARAM_WORD:
            wordParams[data[0]] = cb3::Number(data, 1, 2);
            break;
        case cb3::FIRMWARE_BEGIN:
            firmwareSize = cb3::Number(data, 0, 4);
            if (firmwareSize > FIRMWARE_MAX) return false;
            firmware.clear();
            firmwareRuns = false;
            break;
        case cb3::FIRMWARE_DATA: {
            const size_t offset = cb3::Number(data, 0, 4);
            if (offset > firmware.size() || offset + data.size() - 4 > firmwareSize) return false;
            firmware.resize(offset);
            firmware.insert(firmware.end(), data.begin() + 4, data.end());
            break;
        }
        case cb3::FIRMWARE_END:
            if (firmware.size() != firmwareSize ||
                digest::Crc_16(0, firmware.data(), firmware.size()) != cb3::Number(data, 0, 2)) {
                return false;
            }
            if (std::exchange(firmwareRuns, true)) break;
            ++VersionMinor;
            LosePower();
            break;
        default:
            break;  // acknowledged, and nothing to be seen of it: the lights, a cover that doesn't move
    }
    return true;
}
