#pragma once

#include <string>

// The card in the wheel's cover and the reader below it: while the reader sees a card, the cover is in its
// place.
class TCoverGuard {
public:
    explicit TCoverGuard(const std::string& port);  // "AUTO" looks for the reader
    ~TCoverGuard();
    TCoverGuard(const TCoverGuard&) = delete;
    TCoverGuard& operator=(const TCoverGuard&) = delete;

    // Also when the reader was never found, or has been silent for 2 s.
    bool IsFailed() const;
    // The code of a user event by which the reader tells that it has lost the card, if only for a moment.
    static bool TellsOfFailure(int eventCode);

private:
    void* const reader;
};
