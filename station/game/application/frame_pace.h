#pragma once

#include <cstdint>
#include <optional>

// When the next frame begins: 60 times a second while somebody uses the station or something moves, else 10
// times. A touch, or work from another thread, ends the rest at once.
class TFramePace {
public:
    TFramePace();  // once the screen is open

    void NoteEvent();
    void WaitForNextFrame(uint32_t frameStart) const;

private:
    const std::optional<int> input;  // where SDL's events come from; none: it has to be asked in every frame
    uint32_t lastEvent;
};
