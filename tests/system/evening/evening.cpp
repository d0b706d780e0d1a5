#include "tests/system/evening/evening.h"

namespace evening {
namespace {

using std::to_string;

constexpr Moment PATIENCE = 180 * SECOND;
constexpr int GAMES_LOOKED_BACK = 20;

}  // namespace

Evening::Evening(const Plan& plan)
    : plan(plan), hall(plan.Fitted, plan.Seed), faults(hall, plan.Seed), attendant(hall, mood, plan.Seed) {
    programs.push_back({"master", hall.Casino.master, [this] { hall.Casino.StartMaster(); }});
    for (Cabinet& cabinet : hall.Cabinets) {
        const size_t i = cabinet.Index;
        programs.push_back({"station " + to_string(i + 1), hall.Casino.stations[i],
                            [this, i] { hall.StartStation(i); }, &cabinet});
        players.emplace_back(hall, cabinet, mood, plan.Seed);
    }
}

void Evening::PlayUntilEachHasBet() {
    mood = Mood::Steady;
    AwaitEach(PATIENCE, "has stored no bet",
              [since = Now()](const Sight& sight) { return sight.BetsSaved > since; });
}

void Evening::Storm() {
    mood = Mood::Lively;
    Await(plan.Storm, [&] { return faults.Step(true), false; });
    Await(PATIENCE, [&] { return faults.Step(false), faults.AreOver(); });
    mood = Mood::Steady;
    Tell("the last fault is over");
}

void Evening::Recover() {
    AwaitEach(
        plan.Recovery,
        "does not take bets within " + to_string(plan.Recovery / SECOND) + " s of the last fault",
        [since = Now()](const Sight& sight) { return sight.BetsOpened > since && sight.Lock == LOCK_NONE; });
    Tell("every station takes bets");
}

// Nothing tells from outside that the last cent has arrived, so a difference counts when it stays.
void Evening::BalanceBooks(Moment patience) {
    mood = Mood::Resting;
    Pause(2 * SECOND);  // for the hands that are still moving
    Findings open;
    Await(patience, [&] {
        Pause(SECOND);
        const Books books = ReadBooks(hall.Casino.address, hall.Cabinets.size(), 0);
        open = JudgeAtRest(books, hall.Testify(true));
        for (const std::string& line : database::CheckCredits(hall.Casino.address)) open.push_back(line);
        return open.empty();
    });
    Note(open);
    Tell(Summary());
}

bool Evening::Await(Moment patience, const std::function<bool()>& condition) {
    return Within(patience, [&] { return WatchPrograms(), condition(); });
}

void Evening::AwaitEach(Moment patience, const std::string& complaint,
                        const std::function<bool(const Sight&)>& holds) {
    std::set<size_t> done;
    Await(patience, [&] {
        for (Cabinet& cabinet : hall.Cabinets)
            if (holds(cabinet.Look())) done.insert(cabinet.Index);
        return done.size() == hall.Cabinets.size();
    });
    for (Cabinet& cabinet : hall.Cabinets)
        if (!done.count(cabinet.Index))
            Note({"station " + to_string(cabinet.Index + 1) + " " + complaint + ", with lock " +
                  to_string(cabinet.Look().Lock)});
}

// A program that can't start without its database says so and ends, and its machine starts it again.
void Evening::WatchPrograms() {
    const bool isNewGame = std::exchange(gamesMeasured, Games()) != gamesMeasured;
    for (Watched& program : programs) {
        if (faults.IsAtWorkOn(&program.Process)) continue;
        if (const std::optional<int> ending = program.Process.Wait(std::chrono::milliseconds(0))) {
            const std::string text = program.Name + " has ended with status " + to_string(*ending);
            Tell(text);
            if (WIFSIGNALED(*ending) || program.Process.Count("Sanitizer") ||
                program.Process.Count("runtime error"))
                Note({text});
            program.Start();
        }
        if (std::exchange(program.Measured, program.Process.Id()) != program.Measured) {
            program.Sizes.clear();
            program.Started = Now();
        }
        // On a busy machine many games go by while a station is still starting its drivers.
        if (program.Station && program.Station->Look().BetsOpened <= program.Started) continue;
        const std::optional<Size> size = isNewGame ? SizeOf(program.Measured) : std::nullopt;
        if (!size) continue;
        program.Sizes.push_back(*size);
        Note(JudgeGrowth(program.Name, program.Sizes, plan.JudgesMemory));
    }
}

void Evening::JudgeLastGames() {
    try {
        const int decided = hall.Casino.Sql("select count(WIN_NUMBER) from GAME_PHASE_DATA")[0][0];
        if (decided == Games()) return;
        const int first = games.empty() ? 0 : *games.rbegin() - GAMES_LOOKED_BACK;
        const Books books = ReadBooks(hall.Casino.address, hall.Cabinets.size(), first);
        Note(JudgeInPlay(books, hall.Testify(false)));
        const std::lock_guard lock(mutex);
        for (const auto& [id, game] : books.Games)
            if (game.Number) games.insert(id);
    } catch (const platform::DatabaseError&) {
        // It has been killed, and will be back.
    }
}

void Evening::Note(const Findings& more) {
    const std::lock_guard lock(mutex);
    for (const std::string& finding : more)
        if (findings.insert(finding).second) Tell("FINDING " + finding);
}

Findings Evening::AllFindings() {
    const std::lock_guard lock(mutex);
    return {findings.begin(), findings.end()};
}

int Evening::Games() {
    const std::lock_guard lock(mutex);
    return static_cast<int>(games.size());
}

std::string Evening::Summary() {
    const Books books = ReadBooks(hall.Casino.address, hall.Cabinets.size(), 0);
    const Facts facts = hall.Testify(false);
    std::string text = to_string(Games()) + " games, " + to_string(Kills()) + " kills, " +
                       to_string(AllFindings().size()) + " findings; cents";
    const auto add = [&](const std::string& name,
                         const std::function<int64_t(const StationBooks&, const CabinetFacts&)>& of) {
        int64_t sum = 0;
        for (size_t i = 0; i < books.Stations.size(); ++i) sum += of(books.Stations[i], facts.Cabinets[i]);
        text += name + to_string(sum);
    };
    for (int way = 0; way < WAYS; ++way) {
        add(std::string(" by ") + WAY_NAMES[way] + " +",
            [&](auto& station, auto&) { return station.In[way]; });
        add(" -", [&](auto& station, auto&) { return station.Out[way]; });
    }
    add(", staked ", [](auto& station, auto&) { return station.Staked; });
    add(", won ", [](auto& station, auto&) { return station.Won; });
    add(", given back ", [](auto& station, auto&) { return station.Returned; });
    add(", jackpots ", [](auto& station, auto&) { return station.Jackpots; });
    add(", hand pays in doubt ", [](auto&, auto& cabinet) { return cabinet.HandPaysInDoubt; });
    add(", coins cut off ",
        [](auto& station, auto& cabinet) { return cabinet.In[COINS] - station.In[COINS]; });
    return text;
}

}  // namespace evening
