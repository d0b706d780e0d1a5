#pragma once

#include <cstdint>

// What can go wrong at the wheel, in the order of the bits of the board's report.
enum TBoardError {
    BOARD_ERROR_BALL_LAPS_COUNT,
    BOARD_ERROR_BALL_SPEED,
    BOARD_ERROR_BALL_OUT_TIMEOUT,
    BOARD_ERROR_BALL_IN_EJECT_AFTER_BLOW,
    BOARD_ERROR_BALL_IN_CYLINDER_AFTER_RAISE,
    BOARD_ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE,
    BOARD_ERROR_TWO_BALLS,
    BOARD_ERROR_BALL_LOST,
    BOARD_ERROR_WHEEL_SPEED,
    BOARD_ERROR_WIN_BEFORE_HURRY,
    BOARD_ERROR_BALL_WATCHDOG_TIMEOUT,
    BOARD_ERROR_CONFIGURATION_CRC,
    BOARD_ERROR_SLOT_SENSOR,
    BOARD_ERRORS
};

constexpr int BOARD_DOORS = 3;  // cover, big, small

// One report of the board about its wheel.
struct TBoardStatus {
    bool BlowEnabled = false;
    bool BallReady = false;  // in the eject
    bool BallRotating = false;
    bool BallOnWheel = false;
    bool Slot = false;
    bool ZeroSlot = false;

    uint8_t CurrentSlot = 0;
    uint8_t WinSlot = 255;   // 255: none read yet
    uint8_t WheelSpeed = 0;  // slots a second
    uint8_t MotorSpeedRegister = 0;
    uint8_t MotorSpeedIndex = 0;
    int16_t CyclesInGame = 0;
    uint8_t NewWinCounter = 0;  // grows by one with each reading and wraps
    uint8_t BallLaps = 0;

    bool DoorOpen[BOARD_DOORS] = {};
    bool MainPowerFailed = false;

    bool DrumEnabled = false;
    bool RelayOn = false;
    bool HurryUp = false;
    bool BallSeenInEject = false;  // these two since the last report
    bool BallSeenOnWheel = false;

    uint16_t Errors = 0;    // bit n is TBoardError n
    uint8_t Battery = 100;  // percent
    bool EventWaiting = false;
};
