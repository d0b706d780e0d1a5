#include "tests/system/evening/judge.h"

#include <numeric>

namespace evening {
namespace {

using std::to_string;

// A chip that is placed or repeated stems from a touch or a bet no older than this.
constexpr Moment TOUCH_LASTS = 120 * SECOND;
constexpr int BETS_REMEMBERED = 3;

// A program has loaded and opened all that it needs after so many games.
constexpr size_t WARM_GAMES = 5;
constexpr Size LEEWAY{8 * 1024, 1, 3};

class Verdict {
public:
    Verdict(Findings& findings, std::string subject) : findings(findings), subject(std::move(subject)) {}
    Verdict About(const std::string& part) const { return {findings, subject + ", " + part}; }

    void Find(const std::string& text) const { findings.push_back(subject + ": " + text); }
    void Between(const std::string& what, int64_t is, int64_t least, int64_t most) const {
        if (is >= least && is <= most) return;
        Find(what + " is " + to_string(is) + ", not " + to_string(least) +
             (most == least ? "" : " to " + to_string(most)));
    }
    void Equal(const std::string& what, int64_t is, int64_t due) const { Between(what, is, due, due); }

private:
    Findings& findings;
    const std::string subject;
};

Verdict OfStation(Findings& findings, size_t index) {
    return {findings, "station " + to_string(index + 1)};
}

int64_t Sum(const int64_t (&ways)[WAYS]) {
    return std::accumulate(ways, ways + WAYS, int64_t{0});
}

int64_t Counter(const StationBooks& station, int id) {
    return station.Counters.count(id) ? station.Counters.at(id) : 0;
}

int64_t Balance(const StationBooks& station) {
    return Counter(station, 10) + Counter(station, 11);
}

int64_t AllWon(const StationBooks& station) {
    return station.Won + station.Returned + station.Jackpots;
}

int64_t PaidByMachine(const StationBooks& station) {
    return station.Out[BILLS] + station.Out[COINS];
}

// --- Games

const Ball* BallOf(const Game& game, const Facts& facts) {
    const auto last = std::find_if(facts.Balls.rbegin(), facts.Balls.rend(),
                                   [&](const Ball& ball) { return ball.Fell <= game.Decided; });
    return game.Number && last != facts.Balls.rend() ? &*last : nullptr;
}

void JudgeNumber(const Verdict& verdict, const Game& game, const Ball* ball) {
    if (!game.Number) return;
    if (!ball || ball->Fell <= game.BetsClosed)
        return verdict.Find("no ball fell after its bets were closed");
    verdict.Equal("the number", *game.Number, ball->Number);
}

void JudgePayment(const Verdict& verdict, const Play& play, std::optional<int> number, Zeros zeros) {
    int64_t stored = 0;
    for (const auto& [cell, credits] : play.Stored) stored += credits;
    verdict.Equal("what was staked and not given back", play.Staked - play.Returned, stored);
    if (stored > 0 && !number) verdict.Find("its bets were neither played nor given back");
    verdict.Equal("the win", play.Won, number ? WinOf(play.Stored, *number, zeros) : 0);
    verdict.Between("the number of payments", play.Payments, 0, 1);
}

// Every player touches the number of each ball that he sees lying. No chip may come of that.
bool IsBetOnSeenBall(const StationBooks& station, int game, const Ball& ball, const CabinetFacts& cabinet,
                     Zeros zeros) {
    const Cell cell = CellOf(ball.Number, zeros);
    auto play = station.Plays.find(game);
    if (!play->second.Stored.count(cell)) return false;
    for (int before = 0; before < BETS_REMEMBERED && play != station.Plays.begin(); ++before)
        if ((--play)->second.Stored.count(cell)) return false;
    bool isTouchedLate = false;
    for (const Touch& touch : cabinet.Touches) {
        if (std::abs(touch.When - ball.Fell) > TOUCH_LASTS) continue;
        if (touch.When < ball.Fell && (touch.Number == ball.Number || touch.Number == Touch::ANY))
            return false;
        isTouchedLate |= touch.Number == ball.Number;
    }
    return isTouchedLate;
}

void JudgePlays(const Verdict& verdict, const StationBooks& station, const CabinetFacts& cabinet,
                const Books& books, const Facts& facts) {
    for (const auto& [id, play] : station.Plays) {
        if (id == station.RegisteredIn) continue;  // it is not done with that one
        const Game game = books.Games.count(id) ? books.Games.at(id) : Game{};
        const Verdict ofGame = verdict.About("game " + to_string(id));
        JudgePayment(ofGame, play, game.Number, facts.Wheel);
        const Ball* ball = BallOf(game, facts);
        if (ball && IsBetOnSeenBall(station, id, *ball, cabinet, facts.Wheel))
            ofGame.Find("the chip on " + to_string(ball->Number) + " was placed when the ball lay there");
    }
}

// --- The jackpot

// Whether it could be won with those bets; nothing when it was reset while they were saved.
std::optional<bool> HasJackpot(const Play& play, const Books& books) {
    constexpr Moment SAVING_LASTS = 10 * SECOND;
    for (const DarkJackpot& dark : books.DarkJackpots) {
        if (dark.From > play.Saved || dark.To < play.Saved - SAVING_LASTS) continue;
        return dark.To > play.Saved ? std::optional(false) : std::nullopt;
    }
    return true;
}

// All who have a chip on its lucky number share it, and nobody else gets anything.
void JudgeJackpots(Findings& findings, const Books& books, const Facts& facts) {
    for (const auto& [id, game] : books.Games) {
        const bool isHit = game.Lucky && game.Number == game.Lucky;
        if (!facts.JackpotHasNumber) continue;
        std::set<int64_t> prizes;
        for (size_t i = 0; i < books.Stations.size(); ++i) {
            const auto play = books.Stations[i].Plays.find(id);
            if (play == books.Stations[i].Plays.end()) continue;
            const std::optional<bool> isOpen = HasJackpot(play->second, books);
            if (!isOpen) continue;
            const std::vector<int64_t>& paid = play->second.Jackpots;
            const bool isWinner =
                isHit && *isOpen && play->second.Stored.count(CellOf(*game.Number, facts.Wheel));
            OfStation(findings, i)
                .About("game " + to_string(id))
                .Equal("the number of jackpots", paid.size(), isWinner);
            prizes.insert(paid.begin(), paid.end());
        }
        if (prizes.size() > 1)
            Verdict(findings, "game " + to_string(id)).Find("the jackpot was not shared evenly");
    }
}

// --- Money

// These change in the transaction that moves the credits, so they agree at any instant.
void JudgeAccounts(const Verdict& verdict, const StationBooks& station) {
    const int64_t in = Sum(station.In), out = Sum(station.Out);
    verdict.Equal("the balance", Balance(station), in - out - station.Staked + AllWon(station));
    verdict.Equal("the counter of money in", Counter(station, 51), in);
    verdict.Equal("the counter of money out", Counter(station, 52), out);
    verdict.Equal("the counter of bets", Counter(station, 53), station.Staked);
    verdict.Equal("the counter of wins", Counter(station, 54), AllWon(station));
    verdict.Equal("the counter of the attendant's pay-ins", Counter(station, 700), station.In[ATTENDANT]);
    verdict.Equal("the counter of the attendant's pay-outs", Counter(station, 701), station.Out[ATTENDANT]);
    verdict.Between("the counter of hand pays", Counter(station, 504), 0, station.Out[ATTENDANT]);
    verdict.Equal("the counter of jackpots", Counter(station, 517), station.Jackpots);
    verdict.Equal("the counter of coins in", Counter(station, 400), station.In[COINS]);
    verdict.Equal("the counters of hoppers and recycler", Counter(station, 401) + Counter(station, 324),
                  PaidByMachine(station));
}

void JudgeCashTaken(const Verdict& verdict, const StationBooks& station, const CabinetFacts& cabinet) {
    for (const Way way : {BILLS, COINS, ATTENDANT})
        verdict.Between(std::string("money in by ") + WAY_NAMES[way], station.In[way], 0, cabinet.In[way]);
    // It also counts a bill that is reported as stacked to a station that never saw it come.
    verdict.Between("the counter of bills in", Counter(station, 322), station.In[BILLS], cabinet.In[BILLS]);
}

void JudgeCashAtRest(const Verdict& verdict, const StationBooks& station, const CabinetFacts& cabinet) {
    verdict.Equal("money in by bills", station.In[BILLS], cabinet.In[BILLS]);  // the attendant knows of each
    verdict.Between("what is taken and not credited of the coins", cabinet.In[COINS] - station.In[COINS], 0,
                    cabinet.CutOffCoins);
    for (const Way way : {BILLS, COINS})
        verdict.Equal(std::string("money out by ") + WAY_NAMES[way], station.Out[way], cabinet.Out[way]);
    verdict.Between("money out by hand", station.Out[ATTENDANT], cabinet.PaidByHand,
                    cabinet.PaidByHand + cabinet.HandPaysInDoubt);
}

// The counter of a meter's own number tells how far it was driven.
void JudgeMetersAtRest(const Verdict& verdict, const StationBooks& station, const CabinetFacts& cabinet) {
    const struct {
        const char* Name;
        int Number, Output, Source;
        int64_t TakenBack = 0;  // a meter can't turn back: it waits for its source
    } meters[] = {
        {"money in", 1, 0, 51},  {"money out", 2, 1, 52, station.NotPaidByHopper},
        {"bets", 3, 2, 53},      {"wins", 4, 5, 54},
        {"games", 5, 3, 300},    {"doors", 6, 7, 306},
        {"jackpots", 7, 4, 517},
    };
    for (const auto& meter : meters) {
        const int64_t driven = Counter(station, meter.Number), due = Counter(station, meter.Source);
        verdict.Between(std::string("what is ordered of the meter of ") + meter.Name, driven, due,
                        due + meter.TakenBack);
        // Steps that are between the database and the board when the power goes may be lost or made twice.
        if (cabinet.HasRestarted) continue;
        verdict.Between(std::string("the mechanical meter of ") + meter.Name, cabinet.Meters[meter.Output],
                        driven, driven + cabinet.ForgottenSteps[meter.Output]);
    }
}

void JudgeHostAtRest(const Verdict& verdict, const StationBooks& station, const CabinetFacts& cabinet) {
    for (const Way way : {TRANSFERS, TICKETS}) {
        verdict.Equal(std::string("money in by ") + WAY_NAMES[way], station.In[way], cabinet.In[way]);
        verdict.Equal(std::string("money out by ") + WAY_NAMES[way], station.Out[way], cabinet.Out[way]);
    }
    for (const std::string& ticket : cabinet.BadTickets) verdict.Find(ticket);
    if (cabinet.SasMeters.empty()) return;

    const struct {
        const char* Name;
        std::vector<int> Codes;
        int64_t Due;
    } meters[] = {
        {"credits", {0x0C}, Balance(station)},
        {"bets", {0x00}, station.Staked},
        {"bills", {0x0B}, Counter(station, 322)},
        {"drop", {0x24}, Sum(station.In)},
        {"cancelled credits", {0x04}, Sum(station.Out)},
        {"hand pays", {0x03}, Counter(station, 504)},
        {"transfers in", {0xA0, 0xA2}, station.In[TRANSFERS]},
        {"transfers out", {0xB8, 0xBA}, station.Out[TRANSFERS]},
        {"tickets in", {0x80, 0x82}, station.In[TICKETS]},
        {"tickets out", {0x86, 0x88}, station.Out[TICKETS]},
        {"wins", {0x01}, AllWon(station)},
    };
    for (const auto& meter : meters) {
        int64_t shown = 0;
        for (const int code : meter.Codes)
            shown += cabinet.SasMeters.count(code) ? cabinet.SasMeters.at(code) : 0;
        verdict.Equal(std::string("the SAS meter of ") + meter.Name, shown, meter.Due);
    }
}

}  // namespace

Findings JudgeInPlay(const Books& books, const Facts& facts) {
    Findings findings;
    for (const auto& [id, game] : books.Games)
        JudgeNumber({findings, "game " + to_string(id)}, game, BallOf(game, facts));
    for (size_t i = 0; i < books.Stations.size(); ++i) {
        const Verdict verdict = OfStation(findings, i);
        JudgePlays(verdict, books.Stations[i], facts.Cabinets[i], books, facts);
        JudgeAccounts(verdict, books.Stations[i]);
        JudgeCashTaken(verdict, books.Stations[i], facts.Cabinets[i]);
    }
    return findings;
}

Findings JudgeAtRest(const Books& books, const Facts& facts) {
    Findings findings = JudgeInPlay(books, facts);
    int64_t jackpots = 0;
    for (size_t i = 0; i < books.Stations.size(); ++i) {
        const StationBooks& station = books.Stations[i];
        const Verdict verdict = OfStation(findings, i);
        JudgeCashAtRest(verdict, station, facts.Cabinets[i]);
        JudgeMetersAtRest(verdict, station, facts.Cabinets[i]);
        JudgeHostAtRest(verdict, station, facts.Cabinets[i]);
        if (station.Plays.count(station.RegisteredIn)) verdict.Find("a bet is still open");
        verdict.Equal("the jackpot that it owes", station.JackpotOwed, 0);
        jackpots += station.Jackpots;
    }
    JudgeJackpots(findings, books, facts);
    Verdict(findings, "jackpot").Equal("what was paid", jackpots, books.JackpotsDrawn);
    return findings;
}

// The least of the last games against the most of the first: what comes and goes is no growth.
Findings JudgeGrowth(const std::string& program, const std::vector<Size>& sizes, bool withMemory) {
    Findings findings;
    if (sizes.size() < 2 * WARM_GAMES) return findings;
    const auto judge = [&](const char* what, int64_t Size::*part) {
        int64_t warm = 0, now = INT64_MAX;
        for (size_t i = 0; i < WARM_GAMES; ++i) {
            warm = std::max(warm, sizes[i].*part);
            now = std::min(now, sizes[sizes.size() - 1 - i].*part);
        }
        Verdict(findings, program).Between(what, now, 0, warm + LEEWAY.*part);
    };
    if (withMemory) judge("its memory in KB", &Size::MemoryKB);
    judge("the number of its threads", &Size::Threads);
    judge("the number of its open files", &Size::Files);
    return findings;
}

}  // namespace evening
