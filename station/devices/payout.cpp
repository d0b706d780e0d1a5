#include "station/devices/payout.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "framework/formatted.h"

namespace {

constexpr int MOST_COINS = 0xFFFF;
constexpr const char* KIND_NAMES[] = {"", "ordered and not booked", "booked as paid and still to fall",
                                      "booked as paid and not handed over", "ordered as a test"};
constexpr char DETAILS[] = ": MCID %d of %d cents, after %d paid with %d in stock";
constexpr char FURTHER_DETAILS[] = ", %d to pay, of %d in all";  // older programs' lack them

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
    TPayerNews news;
    news.Counts = now;
    return Begin(Falling, now.ToPay, news, mcid, valueCents);
}

// --- The note

std::string TPayout::NoteText() const {
    if (Kind == None) return "";
    const TPayerCounts before = Before.value_or(TPayerCounts{});
    return KIND_NAMES[Kind] + Formatted(DETAILS, MCID, ValueCents, before.Paid, before.Stock) +
           Formatted(FURTHER_DETAILS, before.ToPay, Whole);
}

TPayout TPayout::FromNote(int64_t number, const std::string& text) {
    TPayout payout;
    if (number <= 0) return payout;
    payout.Kind = Order;
    payout.Count = payout.Whole = static_cast<int>(std::min<int64_t>(number, MOST_COINS));
    const size_t end = std::min(text.find(':'), text.size());
    for (const EKind kind : {Order, Falling, Rest, Test})
        if (text.substr(0, end) == KIND_NAMES[kind]) payout.Kind = kind;
    TPayerCounts before{0, payout.Kind == Order ? 0 : payout.Count, 0};
    const std::string format = std::string(DETAILS) + FURTHER_DETAILS;
    if (std::sscanf(text.c_str() + end, format.c_str(), &payout.MCID, &payout.ValueCents, &before.Paid,
                    &before.Stock, &before.ToPay, &payout.Whole) >= 4)
        payout.Before = before;
    payout.IsStockDisturbed = true;  // nobody has heard whether money came in meanwhile
    return payout;
}

TPayout TPayout::Left(EKind kind, int fallen, const TPayerCounts& now) const {
    TPayout left = *this;
    left.Kind = kind;
    left.Count = Count - fallen;
    left.Before = now;
    return left;
}

// --- Events

void TPayout::OnCancelled() {
    IsConfirmed = MayOrderAnew = false;
}

void TPayout::OnNote(const TPayout& noted) {
    const TPayout before = std::exchange(*this, noted);
    IsHandpayWanted = before.IsHandpayWanted;
    IsStockDisturbed = before.IsStockDisturbed;
}

TPayoutStep TPayout::OnNews(const TPayerNews& news) const {
    if (!IsOpen()) return {TPayoutStep::End};
    if (news.IsOrderOpen) return {};
    if (Kind == Order && IsConfirmed) {
        TPayoutStep step{TPayoutStep::Book, Count, *this};
        step.Then.Kind = Falling;
        return step;
    }
    if (!news.HasBoard) return {Kind == Test ? TPayoutStep::End : TPayoutStep::Ask};
    if (!news.IsCurrent || news.IsOld || (news.Counts.ToPay == 0 && news.IsBusy)) return {};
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
    if (news.Counts.ToPay > 0) {
        const std::optional<int> soFar = FallenSoFar(news.Counts);
        if (soFar) return {TPayoutStep::Book, Count, Left(Falling, *soFar, news.Counts)};
        return {TPayoutStep::Cancel};
    }
    const std::optional<int> fallen = FallenBy(news);
    if (!fallen) return {TPayoutStep::Ask};
    if (*fallen > 0) return {TPayoutStep::Book, *fallen};
    const bool neverArrived = news.Counts == Before && news.Counts.Stock != 0 && !IsStockDisturbed &&
                              news.TimesConfigured == TimesConfigured;
    return {neverArrived && MayOrderAnew ? TPayoutStep::OrderAnew : TPayoutStep::End};
}

// What the board has lost of it is paid by hand, as with an empty hopper.
TPayoutStep TPayout::OnNewsOfFalling(const TPayerNews& news) const {
    const TPayerCounts& now = news.Counts;
    if (!Before) return {TPayoutStep::Ask};
    if (now.ToPay > Count) return {TPayoutStep::Cancel};
    if (now.ToPay > 0) {
        const std::optional<int> soFar = FallenSoFar(now);
        if (IsHandpayWanted)
            return {TPayoutStep::Note, 0, Left(Rest, soFar.value_or(Count - now.ToPay), now)};
        // For a board that dies and is exchanged. A refill changes the stock, too.
        if (soFar && !(now == Before)) return {TPayoutStep::Note, 0, Left(Falling, *soFar, now)};
        return {};
    }
    const std::optional<int> fallen = FallenBy(news);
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

// While the board pays on. Nothing if that isn't this payout, all of it, from the first coin to the last.
std::optional<int> TPayout::FallenSoFar(const TPayerCounts& now) const {
    if (!Before) return std::nullopt;
    const int open = Count - now.ToPay;
    const int counted = now.Paid - (WasOrderAhead() ? 0 : Before->Paid);
    const bool isUncounted = now.Paid == 0 && Before->Paid == 0 && now.Stock != 0;  // by an older board
    if (counted == open || (isUncounted && Before->Stock - now.Stock == open)) return open;
    return counted >= 0 && counted < open ? std::optional(counted) : std::nullopt;
}

std::optional<int> TPayout::FallenBy(const TPayerNews& news) const {
    const bool hasForgotten = news.HasForgotten && news.TimesConfigured != TimesConfigured;
    if (!Before || hasForgotten) return std::nullopt;
    const bool hasBegun = news.HasBegun && news.TimesConfigured == TimesConfigured;
    const int counted = news.Counts.Paid - (WasOrderAhead() ? 0 : Before->Paid);
    // Then it is this order's count, whatever the stock says.
    if (hasBegun && counted > 0) return std::min(counted, Count);
    return WasOrderAhead() ? FallenSinceOrder(news.Counts) : FallenSinceNote(news.Counts);
}

std::optional<int> TPayout::FallenSinceOrder(const TPayerCounts& now) const {
    const int gone = Before->Stock - now.Stock;
    const bool isCountOld = now.Paid == Before->Paid;
    if (IsStockDisturbed && now.Paid > 0) {
        // As much may have come in as was paid, but nothing else takes from the stock.
        if (isCountOld && gone <= 0) return now.Paid > Count ? std::optional(0) : std::nullopt;
        if (now.Paid <= Count && gone >= 0 && gone <= now.Paid) return now.Paid;
    }
    // The count alone can't tell an order that never arrived from one that was as large as the last.
    if (gone == 0 && now.Stock == 0) {
        if (isCountOld) return now.Paid == Count ? std::nullopt : std::optional(0);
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
    const bool isOneTooMany = fallen == Count + 1;  // drawn along by the last coin
    if ((fallen == Count || isOneTooMany) && (gone != 0 || now.Stock == 0)) return Count;
    if (fallen == 0 && gone == 0 && (now.Stock != 0 || now.Paid != 0)) return 0;
    if (fallen > 0 && fallen < Count && gone > 0 && gone <= fallen) return fallen;
    return std::nullopt;
}
