#include "station/devices/open_payout.h"

#include <algorithm>
#include <cstdio>

#include "framework/formatted.h"

namespace {

constexpr int MOST_COINS = 0xFFFF;
constexpr const char* KIND_NAMES[] = {"ordered and not booked", "booked as paid and still to fall",
                                      "booked as paid and not handed over", "ordered as a test"};
constexpr char DETAILS[] = ": MCID %d of %d cents, after %d paid with %d in stock";

}  // namespace

std::string TOpenPayout::NoteText() const {
    const TPayerCounts before = Before.value_or(TPayerCounts{});
    return KIND_NAMES[Kind] + Formatted(DETAILS, MCID, ValueCents, before.Paid, before.Stock);
}

TOpenPayout TOpenPayout::FromNote(int64_t number, const std::string& text) {
    TOpenPayout payout;
    payout.Count = static_cast<int>(std::clamp<int64_t>(number, 0, MOST_COINS));
    const size_t end = std::min(text.find(':'), text.size());
    for (const EKind kind : {Order, Falling, Rest, Test})
        if (text.substr(0, end) == KIND_NAMES[kind]) payout.Kind = kind;
    TPayerCounts before;
    if (std::sscanf(text.c_str() + end, DETAILS, &payout.MCID, &payout.ValueCents, &before.Paid,
                    &before.Stock) == 4)
        payout.Before = before;
    return payout;
}

bool TOpenPayout::IsBeingPaid(const TPayerCounts& now) const {
    return Before && now.ToPay > 0 &&
           (now.Paid + now.ToPay == Count || Before->Stock - now.Stock + now.ToPay == Count);
}

// The count alone can't tell an order that never arrived from one that was as large as the last: then the
// stock does. A board that was exchanged, or has lost its memory, contradicts itself.
std::optional<int> TOpenPayout::PaidBy(const TPayerCounts& now) const {
    if (!Before || now.ToPay > 0) return std::nullopt;
    if (Kind == Rest) return std::clamp(now.Paid - Before->Paid, 0, Count);
    if (Kind == Falling) return FallenBy(now);
    const int gone = Before->Stock - now.Stock;
    if (gone < 0) return std::nullopt;  // nobody refills meanwhile
    const bool isCountOld = now.Paid == Before->Paid;
    // The order never arrived. Without a stock to go by, only a count that can't be this order's tells that.
    if (gone == 0 && (now.Stock != 0 ? isCountOld || now.Paid == 0 : isCountOld && now.Paid != Count))
        return 0;
    if (!isCountOld && now.Paid == Count && gone <= Count) return Count;
    // The board lost its power with a part of them paid, or took the order twice. While a payout is open
    // nobody else takes coins out, and one that was just put in may still arrive.
    if (gone > 0 && (gone == now.Paid || gone == now.Paid - 1)) return std::min(now.Paid, Count);
    // An older board tells no count of paid coins, and a new one has neither that nor a stock.
    if (gone == Count && isCountOld && now.Paid == 0 && now.Stock != 0) return Count;
    return std::nullopt;
}

// Here the count goes on from the noted one. The stock tells whether it is still the same board's.
std::optional<int> TOpenPayout::FallenBy(const TPayerCounts& now) const {
    const int fallen = now.Paid - Before->Paid;
    const int gone = Before->Stock - now.Stock;
    if (fallen == Count && (gone != 0 || now.Stock == 0)) return Count;
    if (fallen == 0 && gone == 0 && (now.Stock != 0 || now.Paid != 0)) return 0;
    if (fallen > 0 && fallen < Count && gone > 0 && gone <= fallen) return fallen;
    return std::nullopt;
}

TOpenPayout TOpenPayout::Left(EKind kind, const TPayerCounts& now) const {
    return {kind, now.ToPay, MCID, ValueCents, now};
}
