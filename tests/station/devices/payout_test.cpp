#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <unordered_map>

#include "station/devices/payout.h"

namespace {

constexpr int CANNOT_TELL = -1;

int PaidAfterRestart(const TPayout& payout, const TPayerCounts& now) {
    TPayout noted = TPayout::FromNote(payout.Count, payout.NoteText());
    const TPayoutStep step = noted.OnNews({now});
    if (step.What == TPayoutStep::Ask) return CANNOT_TELL;
    return payout.Kind == TPayout::Order ? step.Count : payout.Count - step.Count;
}

TEST(Payout, TheBoardsCountsTellWhatWasPaid) {
    const struct {
        const char* Name;
        int Ordered;
        TPayerCounts Before, Now;
        int Paid;
    } cases[] = {
        {"the order never arrived", 25, {26, 0, 75}, {26, 0, 75}, 0},
        {"or as much came in as was paid", 25, {25, 0, 75}, {25, 0, 75}, CANNOT_TELL},
        {"it was as large as the last", 25, {25, 0, 75}, {25, 0, 50}, 25},
        {"and the player put a coin in", 25, {25, 0, 75}, {25, 0, 51}, 25},
        {"the board has lost the rest of it", 25, {3, 0, 75}, {10, 0, 65}, 10},
        {"taken twice", 3, {1, 0, 75}, {6, 0, 69}, 3},
        {"taken twice, and counted anew in between", 3, {1, 0, 75}, {3, 0, 69}, CANNOT_TELL},
        {"a new machine", 5, {0, 0, 0}, {0, 0, 0}, 0},
        {"nobody has told it the stock", 25, {3, 0, 0}, {25, 0, 0}, 25},
        {"nor does the count tell", 25, {25, 0, 0}, {25, 0, 0}, CANNOT_TELL},
        {"exchanged for a new one", 25, {25, 0, 75}, {0, 0, 0}, CANNOT_TELL},
        {"or for one that has paid elsewhere", 25, {25, 0, 75}, {7, 0, 200}, CANNOT_TELL},
        {"and was as large an order there", 25, {3, 0, 75}, {25, 0, 200}, CANNOT_TELL},
        {"or has less in stock", 25, {3, 0, 75}, {50, 0, 40}, CANNOT_TELL},
        {"exchanged when the order was all there was", 3, {7, 0, 3}, {0, 0, 0}, CANNOT_TELL},
        {"also before its first payout", 3, {0, 0, 3}, {0, 0, 0}, CANNOT_TELL},
        {"an older board tells the stock alone", 3, {0, 0, 75}, {0, 0, 72}, 3},
    };
    for (const auto& row : cases) {
        const TPayout order = TPayout::Begin(TPayout::Order, row.Ordered, {row.Before}, 3010, 200);
        EXPECT_EQ(PaidAfterRestart(order, row.Now), row.Paid) << row.Name;
    }
}

TEST(Payout, TheBoardsCountsTellWhatHasFallenSinceTheyWereNoted) {
    const struct {
        const char* Name;
        TPayerCounts Now;
        int Fallen;
    } cases[] = {
        {"all, after a refill", {25, 0, 130}, 22},
        {"all, and the player put a coin in", {25, 0, 51}, 22},
        {"the board has lost the rest", {10, 0, 65}, 7},
        {"nothing has fallen since", {3, 0, 72}, 0},
        {"a new board", {0, 0, 0}, CANNOT_TELL},
        {"one that has paid elsewhere", {7, 0, 200}, CANNOT_TELL},
        {"one that shows an older payout", {25, 0, 72}, CANNOT_TELL},
    };
    for (const auto& row : cases) {
        const TPayout falling = TPayout::StillFalling({3, 22, 72}, 3010, 200);
        EXPECT_EQ(PaidAfterRestart(falling, row.Now), row.Fallen) << row.Name;
    }
}

// What programs before this one have written.
TEST(Payout, ReadsOlderNotes) {
    const struct {
        const char* Note;
        TPayerCounts Now;
        int Paid;
    } cases[] = {
        {"ordered and not booked: MCID 3010 of 200 cents, after 3 paid with 75 in stock", {22, 0, 53}, 22},
        {"booked as paid and still to fall: MCID 3010 of 200 cents, after 0 paid with 75 in stock",
         {9, 0, 66},
         9},
        {"booked as paid and not handed over: MCID 3010 of 200 cents, after 3 paid with 0 in stock",
         {3, 0, 0},
         0},
        {"ordered and not booked: MCID 3010 of 200 cents, after 3 paid with 75 in stock, 0 to pay, "
         "of 22 in all, money came in: 1",
         {22, 0, 54},
         22},
        {"ordered and not booked", {22, 0, 53}, CANNOT_TELL},
    };
    for (const auto& row : cases)
        EXPECT_EQ(PaidAfterRestart(TPayout::FromNote(22, row.Note), row.Now), row.Paid) << row.Note;
}

// Walks every order of events around the payouts of one payer, the shortest first, and lets each story end
// well: whatever was cut or pulled out comes back. The player must then have his money once, and the
// attendant must not have been asked about what the devices could tell.
constexpr int MOST_FED = 3;

struct TStation {
    TPayout Payout;
    bool IsOrderOpen = false;
    bool IsAsking = false;
};

// All money is counted in coins, or bills, of this payer.
struct TWorld {
    int Fed = 0, Received = 0, PaidByHand = 0;
    int ReceivedOfThis = 0;  // payout
    int TooMany = 0;         // that he was never owed
    bool IsOnItsWayIn = false;
    bool IsSlow = false;  // on that way, so that a payout begins before it has arrived

    int Credits = 0;
    TPayout Note;
    bool HasNetwork = true;

    TPayerCounts Board, FormerCounts;
    bool TellsFormer = false;  // the first answer after an order may know nothing of it
    bool HasBoardPower = true, HasCable = true;
    unsigned TimesConfigured = 1;
    bool HasForgotten = false;
    bool HasBegun = false;  // and the station has seen it

    std::optional<TStation> Station = TStation{};
    int Mishaps = 0;
    bool WasAskedWithoutNeed = false;

    bool HearsBoard() const { return HasBoardPower && HasCable; }
    std::string Key() const;
};

void Append(std::string& key, std::initializer_list<int> values) {
    for (const int value : values) key += static_cast<char>(value);
}

void Append(std::string& key, const TPayout& payout) {
    const TPayerCounts before = payout.Before.value_or(TPayerCounts{});
    Append(key, {payout.Kind, payout.Count, payout.Whole, before.Paid, before.ToPay, before.Stock,
                 payout.IsConfirmed + 2 * payout.IsVoid + 4 * payout.IsHandpayWanted +
                     8 * payout.MayOrderAnew + 16 * payout.IsStockDisturbed,
                 static_cast<int>(payout.TimesConfigured)});
}

std::string TWorld::Key() const {
    std::string key;
    Append(key, Note);
    if (Station) Append(key, Station->Payout);
    Append(key, {Station ? 1 + Station->IsOrderOpen + 2 * Station->IsAsking : 0, Fed, Received, PaidByHand,
                 ReceivedOfThis, TooMany, Credits, Board.Paid, Board.ToPay, Board.Stock, FormerCounts.Paid,
                 FormerCounts.Stock, static_cast<int>(TimesConfigured), Mishaps,
                 IsOnItsWayIn + 2 * HasNetwork + 4 * TellsFormer + 8 * HasBoardPower + 16 * HasCable +
                     32 * HasForgotten + 64 * WasAskedWithoutNeed,
                 HasBegun});
    return key;
}

// --- The station, as the money module carries the steps out

// False: the database didn't answer. Its last commit may have worked all the same.
bool Write(TWorld& world, const TPayoutStep& step, bool isAnswerLost) {
    if (!world.HasNetwork) return false;
    if (step.What == TPayoutStep::Book) world.Credits -= step.Count;
    if (step.What == TPayoutStep::GiveBack) world.PaidByHand += step.Count;
    world.Note = TPayout::FromNote(step.Then.Count, step.Then.NoteText());
    world.HasNetwork = !isAnswerLost;
    return !isAnswerLost;
}

bool IsSameNote(const TPayout& one, const TPayout& other) {
    return one.Kind == other.Kind && one.Count == other.Count;
}

void CarryOut(TWorld& world, const TPayoutStep& step, bool isAnswerLost) {
    TStation& station = *world.Station;
    station.IsAsking = station.IsAsking && step.What == TPayoutStep::Wait;
    switch (step.What) {
        case TPayoutStep::Wait:
            return;
        case TPayoutStep::OrderAnew:
            station.Payout.MayOrderAnew = false;
            station.IsOrderOpen = true;
            return;
        case TPayoutStep::Cancel:
            if (!world.HearsBoard()) return;
            world.Board.ToPay = 0;
            station.Payout.OnCancelled();
            return;
        default:
            break;
    }
    if (!world.HasNetwork) return;
    if (station.Payout.IsOpen() && step.What != TPayoutStep::Note &&
        !IsSameNote(world.Note, station.Payout)) {
        station.Payout.OnNote(world.Note);
        return;
    }
    if (step.What == TPayoutStep::Ask) {
        station.IsAsking = true;
        const TPayerCounts& before = *station.Payout.Before;
        const bool hasStock = before.Stock != 0;  // else nobody may ever have told it one
        // What came in while the station had no power hides as much that was paid.
        const bool isHidden = station.Payout.IsStockDisturbed && world.Board.Paid == before.Paid &&
                              world.Board.Stock >= before.Stock;
        const bool isSeen = station.Payout.Kind == TPayout::Order && station.Payout.IsConfirmed;
        const bool hasBegun =
            world.HasBegun && world.Board.Paid > 0 && station.Payout.TimesConfigured == world.TimesConfigured;
        world.WasAskedWithoutNeed |=
            isSeen || hasBegun || (!world.HasForgotten && !world.IsSlow && hasStock && !isHidden);
    } else if (Write(world, step, isAnswerLost)) {
        station.Payout = step.Then;
    }
}

void Look(TWorld& world, bool isAnswerLost) {
    TPayerNews news;
    news.IsOrderOpen = world.Station->IsOrderOpen;
    news.IsCurrent = world.HearsBoard();
    news.IsOld = std::exchange(world.TellsFormer, world.TellsFormer && !news.IsCurrent);
    news.Counts = news.IsOld ? world.FormerCounts : world.Board;
    news.TimesConfigured = world.TimesConfigured;
    world.HasBegun |= news.IsCurrent && news.Counts.ToPay > 0;
    news.HasBegun = world.HasBegun;
    CarryOut(world, world.Station->Payout.OnNews(news), isAnswerLost);
}

// --- What can happen

enum EOrderEnd { Taken, AnswerLost, Lost, LostBehindOk, Refused };

bool EndOrder(TWorld& world, EOrderEnd end) {
    if (!world.Station || !world.Station->IsOrderOpen) return false;
    TStation& station = *world.Station;
    if (!world.HearsBoard() && end != Lost && end != Refused) return false;
    station.IsOrderOpen = false;
    world.FormerCounts = world.Board;
    world.HasBegun = false;
    if (end == Taken || end == AnswerLost) {
        world.Board = {world.Board.ToPay > 0 ? world.Board.Paid : 0, world.Board.ToPay + station.Payout.Count,
                       world.Board.Stock};
    }
    world.TellsFormer = end != Refused;
    if (end == Taken || end == LostBehindOk) station.Payout.OnConfirmed();
    if (end == Refused) station.Payout.OnRefused();
    return true;
}

bool CashOut(TWorld& world) {
    if (!world.Station || !world.HasNetwork || !world.HearsBoard() || world.Credits == 0) return false;
    if (world.Station->Payout.Kind != TPayout::None || world.Station->IsOrderOpen) return false;
    if (world.IsOnItsWayIn && !world.IsSlow) return false;  // the module waits for it
    TPayerNews news;
    news.Counts = world.Board;
    news.TimesConfigured = world.TimesConfigured;
    const TPayout order = TPayout::Begin(TPayout::Order, world.Credits, news, 2002, 1000);
    world.Note = TPayout::FromNote(order.Count, order.NoteText());
    world.Station->Payout = order;
    world.Station->IsOrderOpen = true;
    world.ReceivedOfThis = 0;
    return true;
}

bool Answer(TWorld& world) {
    if (!world.Station || !world.Station->IsAsking) return false;
    CarryOut(world, world.Station->Payout.OnAnswer(world.ReceivedOfThis), false);
    return true;
}

bool DropCoin(TWorld& world) {
    if (!world.HasBoardPower || world.Board.ToPay == 0 || world.Board.Stock == 0) return false;
    world.Board = {world.Board.Paid + 1, world.Board.ToPay - 1, world.Board.Stock - 1};
    ++world.Received;
    ++world.ReceivedOfThis;
    return true;
}

bool IsStuck(const TWorld& world) {
    return world.HearsBoard() && world.Board.ToPay > 0 && world.Board.Stock == 0;
}

// The module tells the board no new stock while the old one may have to tell what was paid.
bool Refill(TWorld& world) {
    if (!IsStuck(world) || !world.Station || !world.HasNetwork) return false;
    for (const int stock : {0, 3}) {
        for (int looks = 0; looks < 2; ++looks) Look(world, false);
        if (!world.Station->Payout.HasNoted(world.Board)) return false;
        world.Board.Stock += stock;
    }
    Look(world, false);
    return true;
}

bool StartStation(TWorld& world) {
    if (world.Station || !world.HasNetwork) return false;
    world.Station.emplace();
    world.Station->Payout = world.Note;
    return true;
}

bool PowerBoard(TWorld& world) {
    if (world.HasBoardPower) return false;
    world.HasBoardPower = true;
    ++world.TimesConfigured;
    return true;
}

struct TEvent {
    const char* Name;
    bool IsMishap;
    std::function<bool(TWorld&)> Happen;  // false: not now
};

const TEvent EVENTS[] = {
    {"money is put in", false,
     [](TWorld& world) {
         if (!world.Station || world.Station->Payout.Kind != TPayout::None || world.IsOnItsWayIn ||
             world.Fed == MOST_FED)
             return false;
         ++world.Fed;
         return world.IsOnItsWayIn = true;
     }},
    {"it arrives in the payer, and on the credits", false,
     [](TWorld& world) {
         if (!std::exchange(world.IsOnItsWayIn, false)) return false;
         ++world.Board.Stock;
         ++world.Credits;
         if (world.Station && world.Station->Payout.Kind != TPayout::None) world.Station->Payout.OnMoneyIn();
         return true;
     }},
    {"the player touches Cash Out", false, CashOut},
    {"the board takes the order", false, [](TWorld& world) { return EndOrder(world, Taken); }},
    {"a coin falls", false, DropCoin},
    {"the station looks", false, [](TWorld& world) { return world.Station && (Look(world, false), true); }},
    {"the attendant answers", false, Answer},
    {"the attendant refills", false, Refill},
    {"the attendant cancels one of them", false,
     [](TWorld& world) {
         if (!IsStuck(world) || !world.Station) return false;
         world.Station->Payout.OnCancelled();
         --world.Board.ToPay;
         return true;
     }},
    {"the attendant pays the rest by hand", false,
     [](TWorld& world) {
         if (!IsStuck(world) || !world.Station) return false;
         world.Station->Payout.OnHandpay();
         Look(world, false);
         return true;
     }},
    {"the network is back", false, [](TWorld& world) { return !std::exchange(world.HasNetwork, true); }},
    {"the board's cable is back", false, [](TWorld& world) { return !std::exchange(world.HasCable, true); }},
    {"the board has power", false, PowerBoard},
    {"the station has power", false, StartStation},

    {"the last coin draws another with it", true,
     [](TWorld& world) {
         if (world.Board.ToPay != 1 || world.Board.Stock < 2 || !DropCoin(world)) return false;
         ++world.Board.ToPay;
         ++world.TooMany;
         return DropCoin(world);
     }},
    {"the order is taken, and the answer lost", true,
     [](TWorld& world) { return EndOrder(world, AnswerLost); }},
    {"the order is lost", true, [](TWorld& world) { return EndOrder(world, Lost); }},
    {"the order is lost behind the board's OK", true,
     [](TWorld& world) { return EndOrder(world, LostBehindOk); }},
    {"the order is refused", true, [](TWorld& world) { return EndOrder(world, Refused); }},
    {"the network cable is pulled", true,
     [](TWorld& world) { return std::exchange(world.HasNetwork, false); }},
    {"the station looks, and the database's answer is lost", true,
     [](TWorld& world) { return world.Station && world.HasNetwork && (Look(world, true), true); }},
    {"the board's cable is pulled", true, [](TWorld& world) { return std::exchange(world.HasCable, false); }},
    {"the board loses its power", true,
     [](TWorld& world) { return std::exchange(world.HasBoardPower, false); }},
    {"the board loses its power and the rest of the payout", true,
     [](TWorld& world) {
         if (!std::exchange(world.HasBoardPower, false)) return false;
         world.Board.ToPay = 0;
         return true;
     }},
    {"the board is exchanged", true,
     [](TWorld& world) {
         if (world.IsSlow || !std::exchange(world.HasBoardPower, false)) return false;
         world.Board = {};
         return world.HasForgotten = true;
     }},
    {"the station loses its power", true,
     [](TWorld& world) {
         if (!world.Station) return false;
         world.Station.reset();
         return true;
     }},
};

// --- The end of each story

std::string Fault(TWorld world) {
    const int LONG_ENOUGH = 30;
    world.HasNetwork = world.HasCable = true;
    PowerBoard(world);
    StartStation(world);
    for (int step = 0; step < LONG_ENOUGH; ++step) {
        EndOrder(world, Taken);
        while (DropCoin(world)) {
        }
        Look(world, false);
        Refill(world);
        Answer(world);
    }
    if (world.IsOnItsWayIn) ++world.Credits;
    if (world.WasAskedWithoutNeed) return "the attendant was asked without need";
    if (world.Station->Payout.Kind != TPayout::None) return "the payout never ends";
    const int had = world.Fed;
    const int has = world.Credits + world.Received + world.PaidByHand;
    if (has >= had && has <= had + world.TooMany) return "";
    return "of " + std::to_string(had) + " the player has " + std::to_string(has) + ": " +
           std::to_string(world.Credits) + " on the credits, " + std::to_string(world.Received) +
           " paid out, " + std::to_string(world.PaidByHand) + " by hand";
}

struct TVisit {
    std::string From;
    const TEvent* By = nullptr;
};

std::string StoryOf(const std::unordered_map<std::string, TVisit>& visits, std::string key) {
    std::deque<std::string> events;
    for (const TVisit* visit = &visits.at(key); visit->By; visit = &visits.at(visit->From))
        events.push_front(visit->By->Name);
    std::string story;
    for (const std::string& event : events) story += "\n  " + event;
    return story;
}

TEST(Payout, PaysOnceInWhateverOrderThingsHappen) {
    constexpr int MOST_MISHAPS = 3;
    const struct {
        const char* Name;
        int Credits;
        TPayerCounts Board;
        bool IsMoneySlow = false;
    } starts[] = {
        {"a payout as large as the last", 1, {1, 0, 5}},
        {"another one", 2, {1, 0, 5}},
        {"a hopper that runs empty", 2, {2, 0, 1}},
        {"a bill that was stuck", 1, {1, 0, 5}, true},
    };
    for (const auto& start : starts) {
        TWorld first;
        first.Fed = first.Credits = start.Credits;
        first.Board = start.Board;
        first.IsSlow = start.IsMoneySlow;
        std::unordered_map<std::string, TVisit> visits{{first.Key(), {}}};
        std::deque<TWorld> open{first};
        bool isSound = true;
        for (; isSound && !open.empty(); open.pop_front()) {
            const TWorld& world = open.front();
            const std::string key = world.Key();
            const std::string fault = Fault(world);
            if (!fault.empty()) {
                ADD_FAILURE() << start.Name << ": " << fault << StoryOf(visits, key);
                isSound = false;
            }
            for (const TEvent& event : EVENTS) {
                TWorld next = world;
                next.Mishaps += event.IsMishap;
                if (next.Mishaps > MOST_MISHAPS || !event.Happen(next)) continue;
                if (visits.emplace(next.Key(), TVisit{key, &event}).second) open.push_back(next);
            }
        }
    }
}

}  // namespace
