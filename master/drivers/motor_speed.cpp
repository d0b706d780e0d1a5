#include "master/drivers/motor_speed.h"

#include <algorithm>

int ResolveMotorSpeed(int code, int currentSpeed, const std::function<int(int)>& random) {
    const int current = std::clamp(currentSpeed, 0, MOTOR_SPEED_MAX);
    const auto between = [&random](int low, int high) { return low + random(high - low + 1); };

    if (code >= 0 && code <= MOTOR_SPEED_MAX) return code;
    switch (code) {
        case SPEED_RANDOM_1_6:
            return between(1, 6);
        case SPEED_RANDOM_0_7:
            return between(0, 7);
        case SPEED_RANDOM_1_7:
            return between(1, 7);
        case SPEED_RANDOM_4_7:
            return between(4, 7);
        case SPEED_RANDOM_2_5:
            return between(2, 5);
        case SPEED_RANDOM_0_3:
            return between(0, 3);
        // The relative codes are for a wheel with a ball on it, which has to go on turning to be read.
        case SPEED_NEAR_CURRENT:
            return std::clamp(current + between(-2, 2), 1, MOTOR_SPEED_MAX);
        case SPEED_LOWER:
            return current <= 2 ? 1 : between(1, current - 1);
        case SPEED_HIGHER:
            return current == MOTOR_SPEED_MAX ? current : between(current + 1, MOTOR_SPEED_MAX);
        default:
            return SPEED_UNCHANGED;
    }
}
