#pragma once

// What either printer tells of itself.
struct TPrinterStatus {
    bool Ready = false;  // by its own word, and with no jam
    bool HeadUp = false;
    bool ChassisOpen = false;
    bool PaperLoaded = true;
    bool PaperLow = false;
    bool PaperJam = false;
    bool TicketWaiting = false;  // printed, and not yet taken
    // These two stand until the printer's error status is cleared.
    bool BarcodePrinted = false;
    bool TicketPrinted = false;

    // One that sticks in the mouth needs an attendant.
    bool CanTicketBeTaken() const { return TicketWaiting && !PaperJam; }
};
