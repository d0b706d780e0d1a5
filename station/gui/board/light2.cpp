#include "station/gui/board/light2.h"

#include "station/game/bets/bets.h"

TLight2::TLight2(int x, int y, TBets* bets, int mask, unsigned number, TImages images)
    : x(x), y(y), images(std::move(images)), number(number), bets(bets), mask(mask) {}

const gcn::Image* TLight2::getImage() const {
    const auto index = static_cast<size_t>(state);
    return index < images.size() ? images[index].get() : nullptr;
}

bool TLight2::setState(TLightState newState) {
    if (state == newState) return false;
    lastState = state;
    state = newState;
    return true;
}

bool TLight2::refresh() {
    if (!bets) return false;
    const int covered = bets->IsNumberCovered(static_cast<int>(number));
    return setState((covered | mask) == mask ? Off : On);
}
