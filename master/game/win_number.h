#pragma once

#include <cstdint>

constexpr int NO_NUMBER = -1;
constexpr int READINGS_THAT_AGREE = 3;

// Takes the board's readings of the winning number one by one and believes what several of them in a row say.
class TWinNumberReadings {
public:
    // The number when this reading settles it, else NO_NUMBER. A reading that names no number starts over.
    int Add(int number);

private:
    int last = NO_NUMBER;
    int count = 0;
};

// True when the number and the newest of the history make a row of `limit` equal ones. 255 in the history
// means none; a limit below 2 switches the test off.
bool IsSameTooOften(int number, const uint8_t* history, int historyCount, int limit);
