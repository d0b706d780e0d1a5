#pragma once

#include <SDL.h>

#include <array>
#include <cstdint>
#include <string>
#include <vector>

struct TTypedKey {
    int key;  // as SDL numbers them
    int modifier = KMOD_NONE;

    bool operator==(const TTypedKey& other) const { return key == other.key && modifier == other.modifier; }
};

// Turns the cabinet's keys into typing. In a letter mode a key pressed again within a second takes its letter
// back and types its next one.
class TKeypadTyping {
public:
    // Nothing for an id that types nothing.
    std::vector<TTypedKey> Press(const std::string& eventId, uint32_t now);
    const char* NextMode();  // its name

private:
    enum TMode { DIGITS, LOWER_CASE, UPPER_CASE, MODES };

    std::vector<TTypedKey> Tap(size_t timer, const std::string& characters, bool hasCase, uint32_t now);

    TMode mode = DIGITS;
    char tapChar = 0;
    std::array<uint32_t, 10> tapTime{};  // 0: never
};
