#pragma once

#include <cstdint>

// The light on top of the cabinet, as the data of "SetRGBSemaphore": from bit 31 down a mode of two bits, two
// values of three bits, and a byte each for red, green and blue.
enum class TowerLight : uint32_t {
    Idle = 0x00000100,
    Playing = 0x00010100,
    Win = 0x80010001,
    Locked = 0x00010000,
    GameError = 0x3F010101,
};
