#pragma once

#include <set>

#include "tests/system/evening/attendant.h"
#include "tests/system/evening/faults.h"
#include "tests/system/evening/judge.h"

namespace evening {

struct Plan {
    Equipment Fitted;
    unsigned Seed = 0;
    Moment Storm = 0;     // how long faults go on between two breaks
    Moment Recovery = 0;  // after the last of them, until every station has to take bets again
    bool JudgesMemory = false;
};

// Storms of faults over a hall in full play, each followed by a break in which the books are balanced.
class Evening {
public:
    explicit Evening(const Plan& plan);

    void PlayUntilEachHasBet();
    void Storm();
    void Recover();
    void BalanceBooks(Moment patience);

    Findings AllFindings();
    int Games();
    int Kills() const { return faults.Kills(); }
    std::string Summary();
    Hall& TheHall() { return hall; }

private:
    // One of the programs, with its sizes since it was last started.
    struct Watched {
        std::string Name;
        Program& Process;
        std::function<void()> Start;
        Cabinet* Station = nullptr;
        std::vector<Size> Sizes{};
        pid_t Measured = 0;
        Moment Started = 0;
    };

    bool Await(Moment patience, const std::function<bool()>& condition);
    void AwaitEach(Moment patience, const std::string& complaint,
                   const std::function<bool(const Sight&)>& holds);
    void WatchPrograms();
    void JudgeLastGames();
    void Note(const Findings& more);

    const Plan plan;
    Hall hall;
    Faults faults;
    std::vector<Watched> programs;
    std::atomic<Mood> mood{Mood::Steady};
    std::deque<Player> players;
    Attendant attendant;

    std::mutex mutex;
    std::set<std::string> findings;
    std::set<int> games;  // that have a number
    int gamesMeasured = 0;
    Routine judge{SECOND, [this] { JudgeLastGames(); }};
};

}  // namespace evening
