#include "master/game/win_number.h"

int TWinNumberReadings::Add(int number) {
    count = number == last ? count + 1 : 1;
    last = number;
    if (number == NO_NUMBER) count = 0;
    return count >= READINGS_THAT_AGREE ? number : NO_NUMBER;
}

bool IsSameTooOften(int number, const uint8_t* history, int historyCount, int limit) {
    if (limit < 2 || limit - 1 > historyCount) return false;
    for (int i = 0; i < limit - 1; ++i) {
        if (history[i] != number) return false;
    }
    return true;
}
