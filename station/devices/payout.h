#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What the coin board counts of one hopper, or of the recycler.
struct TPayerCounts {
    int Paid = 0;   // in its last payout; begins anew with the next order
    int ToPay = 0;  // still
    int Stock = 0;  // falls with each coin, also below 0

    bool operator==(const TPayerCounts& other) const {
        return Paid == other.Paid && ToPay == other.ToPay && Stock == other.Stock;
    }
};

// How the board answers for one payer at the moment.
struct TPayerNews {
    TPayerCounts Counts;
    bool HasBoard = true;      // else it was taken out of the setup
    bool IsOrderOpen = false;  // the driver hasn't told yet what became of the last one
    bool IsCurrent = true;     // else no status has come since that order, or since the board was away
    bool IsOld = false;        // this one may know nothing of it
    bool IsBusy = false;
    bool HasBegun = false;      // the station has seen it pay since the last order
    bool HasForgotten = false;  // its memory failed
    unsigned TimesConfigured = 0;
};

struct TPayoutStep;

// Coins or bills of one payer about which credits and device may disagree, from the order until they don't.
// Events go in and the next step comes out: whoever carries it out takes over its `Then` as soon as the
// database has that note. What is not in the note, the station has seen itself, and a restart forgets it.
class TPayout {
public:
    enum EKind {
        None,
        Order,    // not on the credits yet
        Falling,  // was taken from the credits, and the board still has to pay it
        Rest,     // the same, but is to be paid by hand instead
        Test      // is none of the player's money
    };

    // Before the order leaves
    static TPayout Begin(EKind kind, int count, const TPayerNews& news, int mcid, int valueCents);
    // For a board that was found to pay what nobody has noted
    static TPayout StillFalling(const TPayerCounts& now, int mcid, int valueCents);
    static TPayout FromNote(int64_t number, const std::string& text);
    std::string NoteText() const;  // its number is the count

    void OnConfirmed() { IsConfirmed = true; }    // the board has taken the order
    void OnRefused() { IsVoid = true; }           // or hasn't, or never saw it
    void OnCancelled();                           // it is told to forget what it hasn't paid
    void OnHandpay() { IsHandpayWanted = true; }  // for that
    void OnMoneyIn() { IsStockDisturbed = true; }
    void OnNote(const TPayout& noted);  // the database was ahead: its answer had been lost
    TPayoutStep OnNews(const TPayerNews& news) const;
    TPayoutStep OnAnswer(int count) const;  // that the player has of the whole, as the attendant says

    bool IsOpen() const { return Kind != None && !IsVoid; }
    // Else a new stock would take away what tells how much was paid.
    bool HasNoted(const TPayerCounts& now) const { return !IsOpen() || (Kind == Falling && Before == now); }
    int KnownPaid() const { return Whole - Count; }
    // How many of them have come out, when it has ended. Nothing when two stories fit, or none: a board that
    // was exchanged, or has lost its memory, contradicts itself.
    std::optional<int> FallenBy(const TPayerNews& news) const;

    EKind Kind = None;
    int Count = 0;
    int Whole = 0;  // with what had come out before
    int MCID = 0;
    int ValueCents = 0;
    std::optional<TPayerCounts> Before;  // when this was noted; unknown in the notes of older programs

    bool IsConfirmed = false;
    bool IsVoid = false;  // only the note is left of it
    bool IsHandpayWanted = false;
    bool MayOrderAnew = false;      // once, if the board never got the order
    bool IsStockDisturbed = false;  // money may have come in although it was refused
    unsigned TimesConfigured = 0;   // the board, when it was ordered

private:
    TPayoutStep OnNewsOfOrder(const TPayerNews& news) const;
    TPayoutStep OnNewsOfFalling(const TPayerNews& news) const;
    std::optional<int> FallenSinceOrder(const TPayerCounts& now) const;
    std::optional<int> FallenSinceNote(const TPayerCounts& now) const;
    std::optional<int> FallenSoFar(const TPayerCounts& now) const;
    bool WasOrderAhead() const { return Before->ToPay == 0; }  // then the count begins anew with it
    TPayout Left(EKind kind, int fallen, const TPayerCounts& now) const;
};

struct TPayoutStep {
    enum EWhat {
        Wait,
        OrderAnew,
        Cancel,    // what the board still has to pay
        Note,      // `Then`
        Book,      // that many, which the player has or gets
        GiveBack,  // that many, by hand
        Ask,       // the attendant
        End        // nothing is open any more
    };

    EWhat What = Wait;
    int Count = 0;
    TPayout Then{};
};
