#include "station/devices/payout.h"

#include <algorithm>
#include <cstdio>

#include "framework/formatted.h"

namespace {

constexpr int MOST_COINS = 0xFFFF;
constexpr const char* KIND_NAMES[] = {"", "ordered and not booked", "booked as paid and still to fall",
                                      "booked as paid and not handed over", "ordered as a test"};
constexpr char DETAILS[] = ": MCID %d of %d cents, after %d paid with %d in stock";
constexpr char FURTHER_DETAILS[] =
    ", of %d in all, counted anew: %d, money came in: %d";  // older programs don't write them

}  // namespace

TPayout TPayout::Begin(EKind kind, int count, const TPayerNews& news, int mcid, int valueCents) {
    TPayout payout;
    payout.Kind = kind;
    payout.Count = payout.Whole = count;
    payout.MCID = mcid;
    payout.ValueCents = valueCents;
    payout.Before = news.Counts;
    payout.MayOrderAnew = true;
    payout.TimesConfigured = news.TimesConfigured;
    return payout;
}

TPayout TPayout::StillFalling(const TPayerCounts& now, int mcid, int valueCents) {
    return Begin(Falling, now.ToPay, {now}, mcid, valueCents).Left(Falling, now);
}

// --- The note

std::string TPayout::NoteText() const {
    if (Kind == None) return "";
    const TPayerCounts before = Before.value_or(TPayerCounts{});
    return KIND_NAMES[Kind] + Formatted(DETAILS, MCID, ValueCents, before.Paid, before.Stock) +
           Formatted(FURTHER_DETAILS, Whole, CountsAnew, IsStockDisturbed);
}

TPayout TPayout::FromNote(int64_t number, const std::string& text) {
    TPayout payout;
    if (number <= 0) return payout;
    payout.Kind = Order;
    payout.Count = payout.Whole = static_cast<int>(std::min<int64_t>(number, MOST_COINS));
    const size_t end = std::min(text.find(':'), text.size());
    for (const EKind kind : {Order, Falling, Rest, Test})
        if (text.substr(0, end) == KIND_NAMES[kind]) payout.Kind = kind;
    payout.CountsAnew = payout.Kind == Order;
    TPayerCounts before;
    int countsAnew = payout.CountsAnew, isStockDisturbed = 0;
    const std::string format = std::string(DETAILS) + FURTHER_DETAILS;
    if (std::sscanf(text.c_str() + end, format.c_str(), &payout.MCID, &payout.ValueCents, &before.Paid,
                    &before.Stock, &payout.Whole, &countsAnew, &isStockDisturbed) >= 4)
        payout.Before = before;
    payout.CountsAnew = countsAnew != 0;
    payout.IsStockDisturbed = isStockDisturbed != 0;
    if (payout.Before && !payout.CountsAnew) payout.Before->ToPay = payout.Count;
    return payout;
}

TPayout TPayout::As(EKind kind) const {
    TPayout other = *this;
    other.Kind = kind;
    return other;
}

TPayout TPayout::Left(EKind kind, const TPayerCounts& now) const {
    TPayout left = As(kind);
    left.Count = now.ToPay;
    left.Before = now;
    left.CountsAnew = left.IsStockDisturbed = false;
    return left;
}

// --- Events

void TPayout::OnCancelled() {
    IsConfirmed = MayOrderAnew = false;
    SeenPaying.reset();
}

TPayoutStep TPayout::OnNews(const TPayerNews& news) {
    if (!IsOpen()) return {TPayoutStep::End};
    if (news.IsOrderOpen) return {};
    if (Kind == Order && IsConfirmed) return {TPayoutStep::Book, Count, As(Falling)};
    if (!news.HasBoard) return {Kind == Test ? TPayoutStep::End : TPayoutStep::Ask};
    if (!news.IsCurrent || (news.Counts.ToPay == 0 && (news.IsOld || news.IsBusy))) return {};
    switch (Kind) {
        case Order:
            return OnNewsOfOrder(news);
        case Falling:
            return OnNewsOfFalling(news);
        case Rest:
            if (!Before) return {TPayoutStep::Ask};
            if (news.Counts.ToPay > 0) return {TPayoutStep::Cancel};
            return {TPayoutStep::GiveBack, Count - std::clamp(news.Counts.Paid - Before->Paid, 0, Count)};
        default:
            return {news.Counts.ToPay > 0 ? TPayoutStep::Cancel : TPayoutStep::End};
    }
}

// The station couldn't see what became of it.
TPayoutStep TPayout::OnNewsOfOrder(const TPayerNews& news) const {
    if (IsBeingPaid(news.Counts)) return {TPayoutStep::Book, Count, Left(Falling, news.Counts)};
    if (news.Counts.ToPay > 0) return {TPayoutStep::Cancel};
    const std::optional<int> fallen = FallenBy(news);
    if (!fallen) return {TPayoutStep::Ask};
    if (*fallen > 0) return {TPayoutStep::Book, *fallen};
    const bool neverArrived = news.Counts == Before && news.Counts.Stock != 0 && !IsStockDisturbed &&
                              news.TimesConfigured == TimesConfigured;
    return {neverArrived && MayOrderAnew ? TPayoutStep::OrderAnew : TPayoutStep::End};
}

// What the board has lost of it is paid by hand, as with an empty hopper.
TPayoutStep TPayout::OnNewsOfFalling(const TPayerNews& news) {
    const TPayerCounts& now = news.Counts;
    if (!Before) return {TPayoutStep::Ask};
    if (now.ToPay > Count) return {TPayoutStep::Cancel};
    if (now.ToPay > 0 && IsHandpayWanted) return {TPayoutStep::Note, 0, Left(Rest, now)};
    if (now.ToPay > 0) {
        SeenPaying = news.TimesConfigured;
        // For a board that dies and is exchanged. A refill changes the stock, too.
        const bool isWhole = now.Paid - (CountsAnew ? 0 : Before->Paid) + now.ToPay == Count;
        const bool isNew = CountsAnew || now.Paid != Before->Paid || now.Stock != Before->Stock;
        if (isWhole && isNew) return {TPayoutStep::Note, 0, Left(Falling, now)};
        return {};
    }
    const std::optional<int> fallen = SeenPaying == news.TimesConfigured ? Count : FallenBy(news);
    if (!fallen) return {TPayoutStep::Ask};
    return *fallen == Count ? TPayoutStep{TPayoutStep::End}
                            : TPayoutStep{TPayoutStep::GiveBack, Count - *fallen};
}

TPayoutStep TPayout::OnAnswer(int count) const {
    const int fallen = std::clamp(count - KnownPaid(), 0, Count);
    if (Kind == Order)
        return fallen > 0 ? TPayoutStep{TPayoutStep::Book, fallen} : TPayoutStep{TPayoutStep::End};
    return fallen < Count ? TPayoutStep{TPayoutStep::GiveBack, Count - fallen}
                          : TPayoutStep{TPayoutStep::End};
}

// --- What the counts tell

bool TPayout::IsBeingPaid(const TPayerCounts& now) const {
    return Before && now.ToPay > 0 &&
           (now.Paid + now.ToPay == Count || Before->Stock - now.Stock + now.ToPay == Count);
}

// How many of them the player has. Nothing when two stories fit, or none: a board that was exchanged, or has
// lost its memory, contradicts itself.
std::optional<int> TPayout::FallenBy(const TPayerNews& news) const {
    if (!Before || news.HasForgotten) return std::nullopt;
    return CountsAnew ? FallenSinceOrder(news.Counts) : FallenSinceNote(news.Counts);
}

std::optional<int> TPayout::FallenSinceOrder(const TPayerCounts& now) const {
    const int gone = Before->Stock - now.Stock;
    const bool isCountOld = now.Paid == Before->Paid;
    if (IsStockDisturbed) {
        if (isCountOld && now.Paid > Count) return 0;
        return !isCountOld && now.Paid > 0 && now.Paid <= Count ? std::optional(now.Paid) : std::nullopt;
    }
    // The count alone can't tell an order that never arrived from one that was as large as the last.
    if (gone == 0 && now.Stock == 0) {
        const bool mayBeNew = Kind == Falling && now.Paid == 0;
        if (isCountOld) return now.Paid == Count || mayBeNew ? std::nullopt : std::optional(0);
        return now.Paid == Count ? std::optional(Count) : std::nullopt;
    }
    if (gone == 0 && (isCountOld || now.Paid == 0)) return 0;
    // One that was just put in may still arrive.
    if (now.Paid > 0 && gone >= 0 && (gone == now.Paid || gone == now.Paid - 1))
        return std::min(now.Paid, Count);
    // An older board tells no count of paid coins, and a new one has neither that nor a stock.
    if (gone == Count && isCountOld && now.Paid == 0 && now.Stock != 0) return Count;
    return std::nullopt;
}

// Here the count goes on from the noted one. The stock tells whether it is still the same board's.
std::optional<int> TPayout::FallenSinceNote(const TPayerCounts& now) const {
    const int fallen = now.Paid - Before->Paid;
    const int gone = Before->Stock - now.Stock;
    if (fallen == Count && (gone != 0 || now.Stock == 0)) return Count;
    if (fallen == 0 && gone == 0 && (now.Stock != 0 || now.Paid != 0)) return 0;
    if (fallen > 0 && fallen < Count && gone > 0 && gone <= fallen) return fallen;
    return std::nullopt;
}
