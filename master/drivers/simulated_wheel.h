#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <vector>

#include "master/drivers/board_status.h"
#include "platform/easyserial.h"

// A control board and its wheel, played in software. It answers the messages of the real one and knows no
// port and no clock: its owner tells it how much time has passed.
class TSimulatedWheel {
public:
    enum TBall { BALL_IN_EJECT, BALL_IN_TUBE, BALL_CIRCLING, BALL_ON_WHEEL, BALL_GONE };

    // How this wheel and its ball behave; all times in ms.
    struct THabits {
        int Slots = 37;
        int LeavesEjectAfter = 300;  // all counted from the blow
        int CirclesAfter = 2000;
        int FallsAfter = 9000;
        int LapTime = 600;
        int SettlesAfter = 1000;  // from the fall to the first reading
        int ReadEvery = 500;
        int ReturnsAfter = 500;  // from the end of the drum's pulse
        int MinimumLaps = 3;
        bool BallSticks = false;  // in the eject, whatever blows
        bool DrumFails = false;   // the ball stays on the wheel
        std::function<int(int)>
            ChooseSlot;  // the slot that the ball falls into, from 0 to below the argument
    };

    TSimulatedWheel();

    void Advance(uint32_t milliseconds);
    easyserial::TMessage Answer(const easyserial::TMessage& request);
    // The "seen since the last report" flags start anew with it.
    TBoardStatus Report();
    bool HasEvent() const { return !events.empty(); }
    easyserial::TMessage NextEvent();
    // One that was told already: 0 the last one.
    easyserial::TMessage EventAgain(size_t back) const;

    // What happens to the wheel besides the messages.
    void PutBall(TBall place);
    void SetDoor(int door, bool open);
    void SetMainPower(bool good);
    void RaiseError(TBoardError error) { now.Errors |= 1 << error; }
    void LosePower();  // of the board: it has to be reset before it works again

    TBall Ball() const { return ball; }
    int WinSlot() const { return now.WinSlot; }
    bool IsRelayOn() const { return now.RelayOn; }
    const std::vector<uint8_t>& Firmware() const { return firmware; }
    uint32_t CounterValue(int counter) const { return counters[counter & 0xFF]; }

    THabits Habits;
    uint8_t VersionMajor = 3, VersionMinor = 0;
    uint16_t SerialNumber = 0;

private:
    void Step(int milliseconds);
    void MoveBall(TBall place);
    void FollowBlow(int before, int since);
    void FollowBallOnWheel();
    void FollowDrum(int milliseconds);
    void TurnWheel(int milliseconds);
    void SetSpeed(int index);
    void AddEvent(uint8_t event) { events.push_back({event, 0}); }
    bool Carry(const easyserial::TMessage& command);  // false when refused

    struct TEvent {
        uint8_t Event;
        uint32_t AgeMs;
    };

    TBoardStatus now;
    TBall ball = BALL_IN_EJECT;
    int ballTime = 0;       // since it came to where it is
    int blowTime = -1;      // since the last blow; -1 when there is none to follow
    int blowLeft = 0;       // of the running pulse
    int drumLeft = 0;       // of the running pulse
    int raiseTime = -1;     // since the drum's pulse ended; -1 when there is none to follow
    int readTime = 0;       // since the last reading
    bool blown = false;     // the ball on the wheel came from a blow
    uint32_t position = 0;  // thousandths of a slot
    bool initialized = true;
    bool eventsTurn = true;  // reports and events take turns while events wait
    static easyserial::TMessage Tell(const TEvent& event);

    std::vector<TEvent> events;
    std::deque<TEvent> told;  // the newest first
    std::array<uint8_t, 256> byteParams{};
    std::array<uint16_t, 256> wordParams{};
    std::array<uint32_t, 256> counters{};
    int counterMark = -1;
    std::vector<uint8_t> firmware;
    size_t firmwareSize = 0;
    bool firmwareRuns = false;
};
