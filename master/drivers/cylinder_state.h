#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "master/drivers/board_status.h"
#include "master/drivers/spin_record.h"

constexpr int DEVICE_PARAMS = 512;  // 8-bit ones below 256, 16-bit ones above

// What the program knows of the wheel: the last report of the board, and latches for what has happened
// between two looks. Its owner guards it.
class TCylinderState {
public:
    void Update(const TBoardStatus& report);
    // Something that the board has remembered, as its answer carries it.
    void TakeEvent(const std::vector<uint8_t>& event);
    // From the blow on, and while the ball is anywhere but in the eject: a master that starts anew finds it
    // there.
    bool MayBallDecide() const { return Spin.IsSpinning() || !Last.BallReady; }
    // The board has started anew or was out of reach: what it counted before says nothing any more.
    void ForgetCounts();
    void LocalErrorClear() { Errors = 0; }

    bool TakeWinNumber();
    int TakePowerStatus(bool resetEvent);           // bit 0 failed, bit 1 has changed
    int TakeDoorStatus(int door, bool resetEvent);  // bit 0 open, bit 1 has moved

    TBoardStatus Last;
    TSpinWitness Spin;
    bool CommunicationOK = false;
    uint16_t Errors = 0;
    bool BallSeenInEject = false;
    bool BallSeenOnWheel = false;
    int LastBlowTime = 0;  // ms
    int WheelSpeedAtBlow = 0;
    uint16_t SerialNumber = 0;
    std::array<uint16_t, DEVICE_PARAMS> DeviceConfiguration{};

private:
    bool countsKnown = false;
    int unreadWinNumbers = 0;
    bool powerEvent = false;
    bool doorEvent[BOARD_DOORS] = {};
};
