#pragma once

#include <cstdint>

// A double tap on the key that closes a window ends on the table that lay under it. Until the player can have
// seen the table, his touch is meant for the window, and so it is nobody's.
class TUncoveredTable {
public:
    // After each frame: is there a window over the table?
    void NoteFrame(bool isCovered, uint32_t now) {
        if (isCovered || wasCovered) {
            isUnseen = true;
            shownAt = now;
        } else if (lastFrame - shownAt >= DOUBLE_TAP_MS) {  // what comes now may have waited since that frame
            isUnseen = false;
        }
        wasCovered = isCovered;
        lastFrame = now;
    }
    bool IsUnseen() const { return isUnseen; }  // also as long as it is covered

private:
    static constexpr uint32_t DOUBLE_TAP_MS = 400;

    bool wasCovered = false;
    bool isUnseen = false;
    uint32_t shownAt = 0;
    uint32_t lastFrame = 0;
};
