#include "station/gui/input/touch_owner.h"

#include <cstdlib>

#include "station/data/player_input.h"

namespace {

constexpr uint32_t DOUBLE_TAP_MS = 400;

// Pixels: 3 mm and 6 mm
constexpr int TREMBLE = 12;
constexpr int SAME_PLACE = 24;

}  // namespace

bool TTouchPlace::IsWithin(int distance, const TTouchPlace& other) const {
    return std::abs(x - other.x) <= distance && std::abs(y - other.y) <= distance;
}

TTouchOwner::EPress TTouchOwner::Press(const TTouchPlace& place, const TSeen& seen, uint32_t now) {
    const bool rests = isDown && now - lastPress <= PRESS_IS_OVER_MS;
    lastPress = now;
    if (rests) return seen.key == touched.key ? EPress::Rests : EPress::HasLeftItsKey;
    isDown = true;
    touched = {Tap(place, seen), seen.key};
    start = place;
    hasMoved = false;
    return EPress::ComesDown;
}

TTouchPlace TTouchOwner::Steadied(const TTouchPlace& place) {
    if (!isDown) return place;
    hasMoved |= !place.IsWithin(TREMBLE, start);
    return hasMoved ? place : start;
}

ETouched TTouchOwner::Tap(const TTouchPlace& place, const TSeen& seen) {
    const bool isGone =
        tapped == ETouched::Message || (tapped == ETouched::Window && seen.window != tapWindow);
    const bool hasChosen = tapped == ETouched::Choice;
    const bool isRepeated = hasChosen && seen.key
                                ? seen.key == touched.key
                                : (hasChosen || isGone) && place.IsWithin(SAME_PLACE, tapPlace);
    if (isRepeated) return tapped = ETouched::Nobody;
    tapped = seen.kind;
    tapPlace = place;
    tapWindow = seen.window;
    wasShown = true;
    return seen.kind;
}

void TTouchOwner::NoteFrame(const void* window, uint32_t now) {
    if (wasShown || isDown) {
        goneSince = now;
    } else if (lastFrame - goneSince >= DOUBLE_TAP_MS) {  // what comes now may have waited since that frame
        tapped = ETouched::Nobody;
    }
    wasShown = tapped == ETouched::Window && window == tapWindow;
    lastFrame = now;
}
