#pragma once

#include <cstdint>

// A point of the screen, or a key of the cabinet.
struct TTouchPlace {
    int x = 0;
    int y = 0;

    static TTouchPlace OfKey(int column, int row) { return {-1000 * (column + 1), -1000 * (row + 1)}; }
    bool IsWithin(int distance, const TTouchPlace& other) const;
};

// A choice is a key out of a group, as that of a chip, which isn't the chosen one yet.
enum class ETouched { Nobody, Table, Key, Choice, Message, Window };

// Whose touch is it? What the player saw under his finger when it came down has all of it, however the finger
// trembles, wanders or rests, until it is lifted. Only the second tap on the place of the one that closed a
// message or a window was meant for what has gone, and is nobody's. So is the second half of a double tap
// that has made a choice. Whoever taps on there adds chips.
class TTouchOwner {
public:
    struct TSeen {
        ETouched kind = ETouched::Nobody;
        const void* key = nullptr;     // only to be compared
        const void* window = nullptr;  // in front of the others; only to be compared
    };

    // A touch screen repeats the press of a resting finger.
    enum class EPress { ComesDown, Rests, HasLeftItsKey };
    EPress Press(const TTouchPlace& place, const TSeen& seen, uint32_t now);
    void Lift() { isDown = false; }
    ETouched Owner() const { return isDown ? touched.kind : ETouched::Nobody; }
    // Where the finger came down, as long as it only trembles.
    TTouchPlace Steadied(const TTouchPlace& place);

    // The owner of a tap that has no length: a cabinet's key, or what somebody else has taken already.
    ETouched Tap(const TTouchPlace& place, const TSeen& seen);
    void NoteFrame(const void* window, uint32_t now);

private:
    bool isDown = false;
    TSeen touched;
    TTouchPlace start;
    bool hasMoved = false;
    uint32_t lastPress = 0;

    // Of the last tap: whose it was, and since when the player can see that this has gone.
    ETouched tapped = ETouched::Nobody;
    TTouchPlace tapPlace;
    const void* tapWindow = nullptr;
    bool wasShown = false;  // in the last frame
    uint32_t goneSince = 0;
    uint32_t lastFrame = 0;
};
