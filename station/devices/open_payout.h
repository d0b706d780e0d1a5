#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What the coin board counts of one hopper, or of the recycler.
struct TPayerCounts {
    int Paid = 0;   // in its last payout; begins anew with the next order
    int ToPay = 0;  // still
    int Stock = 0;  // falls with each coin, also below 0
};

// Coins or bills about which credits and device may disagree. The database keeps it until they don't.
struct TOpenPayout {
    enum EKind {
        Order,    // not on the credits yet
        Falling,  // was taken from the credits, and the board still has to pay it
        Rest,     // the same, but is to be paid by hand instead
        Test      // is none of the player's money
    };

    static TOpenPayout FromNote(int64_t number, const std::string& text);
    std::string NoteText() const;  // its number is the count

    // How many of them the player has, by the board's counts. Nothing while it pays on, or if they can't
    // tell.
    std::optional<int> PaidBy(const TPayerCounts& now) const;
    TOpenPayout Left(EKind kind, const TPayerCounts& now) const;  // of it
    bool IsBeingPaid(const TPayerCounts& now) const;  // all of it, from the first coin to the last

    EKind Kind = Order;
    int Count = 0;
    int MCID = 0;
    int ValueCents = 0;
    std::optional<TPayerCounts> Before;  // when this was noted; unknown in the notes of older programs
    bool CannotTell = false;             // the board, whether the player has them: the attendant is asked

private:
    std::optional<int> FallenBy(const TPayerCounts& now) const;
};
