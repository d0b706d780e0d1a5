#pragma once

#include <cstdint>

// What the board remembers with its time, also while the computer is off.
enum TBoardEvent : uint8_t {
    EVENT_COVER_OPENED = 1,
    EVENT_COVER_CLOSED = 2,
    EVENT_BIG_DOOR_OPENED = 3,
    EVENT_BIG_DOOR_CLOSED = 4,
    EVENT_SMALL_DOOR_OPENED = 5,
    EVENT_SMALL_DOOR_CLOSED = 6,
    EVENT_MAIN_POWER_FAILED = 7,
    EVENT_MAIN_POWER_RESTORED = 8,
    EVENT_LAST_TIMED = 16,
    EVENT_BOARD_STARTED = 101,
};

// Of more than these it forgets the oldest.
constexpr int BOARD_EVENTS_KEPT = 32;

// Null for an event without a text.
const char* BoardEventText(uint8_t event);
