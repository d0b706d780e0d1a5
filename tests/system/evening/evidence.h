#pragma once

// All that the judge is shown. A credit is a cent.
#include <array>
#include <optional>
#include <string>

#include "platform/database_connection.h"
#include "tests/system/evening/pace.h"
#include "tests/system/evening/roulette_rules.h"

namespace evening {

enum Way { BILLS, COINS, TRANSFERS, TICKETS, ATTENDANT, WAYS };
constexpr const char* WAY_NAMES[WAYS] = {"bills", "coins", "transfers", "tickets", "attendant"};

// --- What the database says, at one instant

struct Game {
    std::optional<int> Number;
    std::optional<int> Lucky;  // it plays for the jackpot, with that number
    Moment BetsClosed = 0, Decided = 0;
};

// One station in one game.
struct Play {
    Chips Stored;
    int64_t Staked = 0, Returned = 0, Won = 0;
    int Payments = 0;
    std::vector<int64_t> Jackpots;
    Moment Saved = 0;  // its bets; a game that is played again closes them later once more
};

// While it was won and nobody had reset it.
struct DarkJackpot {
    Moment From = 0, To = INT64_MAX;
};

struct StationBooks {
    int RegisteredIn = 0;
    std::map<int, Play> Plays;        // by game
    int64_t In[WAYS]{}, Out[WAYS]{};  // the money records
    int64_t Staked = 0, Returned = 0, Won = 0, Jackpots = 0;
    int64_t NotPaidByHopper = 0;  // booked as paid at first, and put back for a hand pay
    int64_t JackpotOwed = 0;
    std::map<int, int64_t> Counters;
};

struct Books {
    std::map<int, Game> Games;
    std::vector<StationBooks> Stations;
    int64_t JackpotsDrawn = 0;
    std::vector<DarkJackpot> DarkJackpots;
};

// With the games and plays from `firstGame` on. Throws platform::DatabaseError.
Books ReadBooks(const platform::DatabaseAddress& address, size_t stations, int firstGame);

// --- What really happened

struct Ball {
    Moment Fell;
    int Number;
};

struct Touch {
    static constexpr int ANY = -1;  // a key that places many chips
    Moment When;
    int Number;  // on whose field
};

struct CabinetFacts {
    int64_t In[WAYS]{}, Out[WAYS]{};  // by the devices' and the host's own count; the attendant's: keyed in
    int64_t CutOffCoins = 0;          // by the board: the station never showed that it had heard of them
    int64_t PaidByHand = 0;           // what the station told the attendant to hand over
    int64_t HandPaysInDoubt = 0;      // by the log: the station ended, or lost its database, in the middle
    std::array<int64_t, 8> Meters{}, ForgottenSteps{};  // mechanical, by the I/O board's outputs
    bool HasRestarted = false;
    std::vector<std::string> BadTickets;
    std::vector<Touch> Touches;
    std::map<int, int64_t> SasMeters;  // by code; only when they were polled
};

struct Facts {
    Zeros Wheel = Zeros::Two;
    bool JackpotHasNumber = true;  // else it is won at random
    std::vector<Ball> Balls;
    std::vector<CabinetFacts> Cabinets;
};

// What a running program holds.
struct Size {
    int64_t MemoryKB = 0, Threads = 0, Files = 0;
};
std::optional<Size> SizeOf(int process);

}  // namespace evening
