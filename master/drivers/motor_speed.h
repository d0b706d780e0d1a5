#pragma once

#include <functional>

constexpr int MOTOR_SPEED_MAX = 7;
constexpr int MOTOR_SPEED_AT_REST = 1;

// What the MOTOR_SPEED_* parameters may hold besides the fixed speeds 0 to 7.
enum TMotorSpeedCode {
    SPEED_RANDOM_1_6 = 8,
    SPEED_NO_CHANGE = 9,
    SPEED_RANDOM_0_7 = 10,
    SPEED_RANDOM_1_7 = 11,
    SPEED_NEAR_CURRENT = 12,
    SPEED_RANDOM_4_7 = 13,
    SPEED_RANDOM_2_5 = 14,
    SPEED_RANDOM_0_3 = 15,
    SPEED_LOWER = 17,
    SPEED_HIGHER = 18,
};

constexpr int SPEED_UNCHANGED = -1;

// The speed 0..7 for a code, drawn anew at every call; SPEED_UNCHANGED also for unknown codes. `random` gives
// a value from 0 to below its argument.
int ResolveMotorSpeed(int code, int currentSpeed, const std::function<int(int)>& random);
