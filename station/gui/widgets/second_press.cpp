#include "station/gui/widgets/second_press.h"

#include <utility>

#include "platform/clock.h"

bool TSecondPress::Confirms(const std::string& command, uint32_t windowMs, const std::string& target) {
    if (IsArmed() && command == armedCommand && target == armedTarget) {
        if (platform::Ticks() - armedAt < DOUBLE_TAP_MS) return false;
        Disarm();
        return isAnswered = true;
    }
    armedCommand = command;
    armedTarget = target;
    armedAt = platform::Ticks();
    armedFor = windowMs;
    return false;
}

bool TSecondPress::IsArmed() const {
    return armedFor != 0 && platform::Ticks() - armedAt <= armedFor;
}

bool TSecondPress::IsAnswerRepeated(const std::string& eventId) {
    if (actedAt && platform::Ticks() - *actedAt < DOUBLE_TAP_MS) return eventId == answerId;
    answerId = eventId;
    return false;
}

void TSecondPress::HasActed() {
    if (std::exchange(isAnswered, false)) actedAt = platform::Ticks();
}
