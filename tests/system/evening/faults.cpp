#include "tests/system/evening/faults.h"

namespace evening {
namespace {

constexpr Moment LONGEST_WAIT = 8 * SECOND, LONGEST_WAIT_FOR_CASH_OUT = 20 * SECOND;

std::string NameOf(const Cabinet& cabinet) {
    return "station " + std::to_string(cabinet.Index + 1);
}

}  // namespace

void Tell(const std::string& text) {
    const int day = static_cast<int>(Now() % (24 * 3600 * SECOND));
    std::printf("%02d:%02d:%06.3f %s\n", day / 3600000, day / 60000 % 60, day % 60000 / 1000.0, text.c_str());
    std::fflush(stdout);
}

Faults::Faults(Hall& hall, unsigned seed)
    : hall(hall), dice(seed, 200), veteran(seed % hall.Cabinets.size()), target(&dice.Among(hall.Cabinets)) {}

bool Faults::IsAtWorkOn(const void* victim) const {
    return std::any_of(running.begin(), running.end(),
                       [&](const Fault& fault) { return fault.Victim == victim; });
}

void Faults::Step(bool more) {
    running.remove_if([](const Fault& fault) { return Now() >= fault.Until && (fault.End(), true); });
    if (!more || Now() < next) return;
    const bool isTime = HasComeToPass();
    if (!isTime && Now() < next + (awaited == CashOut ? LONGEST_WAIT_FOR_CASH_OUT : LONGEST_WAIT)) return;
    Fault fault = isTime && awaited == CashOut ? SpoilCashOut() : Draw();
    target = &dice.Among(hall.Cabinets);
    awaited = dice.OneIn(3) ? Nothing : dice.OneIn(2) ? Money : CashOut;
    next = Now() + dice.Between(500, awaited != Nothing ? 2000 : 7000);
    const Moment length = dice.Between(300, fault.IsKill ? 3000 : 7000);
    if (IsAtWorkOn(fault.Victim)) return;
    Tell(fault.Text + " for " + std::to_string(length) + " ms");
    fault.Begin();
    fault.Until = Now() + length;
    kills += fault.IsKill;
    running.push_back(std::move(fault));
}

bool Faults::HasComeToPass() {
    const Moment since = std::max(next, Now() - (awaited == CashOut ? 200 : 100));
    if (awaited != CashOut) return awaited == Nothing || target->Look().MoneyMoved >= since;
    for (Cabinet& cabinet : hall.Cabinets) {
        if (cabinet.Look().CashedOut < since) continue;
        target = &cabinet;
        return true;
    }
    return false;
}

// Within 200 ms: the network's cable, that of a device, or the power of one.
Faults::Fault Faults::SpoilCashOut() {
    Pause(dice.Between(0, 100));
    if (dice.OneIn(2)) return target->Host && dice.OneIn(2) ? UpsetHost() : UpsetDevice();
    if (dice.OneIn(4) && target->Index != veteran) return KillStation();
    return {&hall.DatabaseLine, "the network's cable is pulled as " + NameOf(*target) + " pays,",
            [&] {
                for (NetworkLine* line : {&hall.DatabaseLine, &hall.MasterLine})
                    line->Set(NetworkLine::Stall::Everything);
            },
            [&] {
                for (NetworkLine* line : {&hall.DatabaseLine, &hall.MasterLine}) line->Break();
                Pause(50);
                for (NetworkLine* line : {&hall.DatabaseLine, &hall.MasterLine})
                    line->Set(NetworkLine::Stall::None);
            }};
}

Faults::Fault Faults::Draw() {
    const std::pair<int, Fault (Faults::*)()> inHundred[] = {
        {20, &Faults::KillStation}, {6, &Faults::KillMaster},    {6, &Faults::KillDatabase},
        {14, &Faults::Freeze},      {14, &Faults::StallNetwork}, {26, &Faults::UpsetDevice},
        {9, &Faults::UpsetHost},    {5, &Faults::UpsetWheel},
    };
    auto kind = std::begin(inHundred);
    for (int thrown = dice.Between(1, 100); (thrown -= kind->first) > 0;) ++kind;
    return (this->*kind->second)();
}

Faults::Fault Faults::KillStation() {
    while (target->Index == veteran) target = &dice.Among(hall.Cabinets);
    Cabinet& cabinet = *target;
    Program& station = hall.Casino.stations[cabinet.Index];
    return {&station, NameOf(cabinet) + " is killed", [&] { station.Kill(); },
            [&] { hall.StartStation(cabinet.Index); }, true};
}

Faults::Fault Faults::KillMaster() {
    TrialCasino& casino = hall.Casino;
    return {&casino.master, "the master is killed", [&] { casino.master.Kill(); },
            [&] { casino.StartMaster(); }, true};
}

Faults::Fault Faults::KillDatabase() {
    TrialServer& server = hall.Casino.server;
    return {&server, "the database is killed", [&] { server.Kill(); }, [&] { server.Start(); }, true};
}

Faults::Fault Faults::Freeze() {
    const auto frozen = [](auto& victim, const std::string& name) {
        return Fault{&victim, name + " is frozen", [&] { victim.Signal(SIGSTOP); },
                     [&] { victim.Signal(SIGCONT); }};
    };
    if (dice.OneIn(4)) return frozen(hall.Casino.server, "the database");
    if (dice.OneIn(3)) return frozen(hall.Casino.master, "the master");
    return frozen(hall.Casino.stations[target->Index], NameOf(*target));
}

Faults::Fault Faults::StallNetwork() {
    using Stall = NetworkLine::Stall;
    const bool toMaster = dice.OneIn(3), onlyAnswers = dice.OneIn(2), breaks = dice.OneIn(2);
    NetworkLine& line = toMaster ? hall.MasterLine : hall.DatabaseLine;
    return {&line,
            std::string(onlyAnswers ? "the answers of the " : "the lines to the ") +
                (toMaster ? "master" : "database") + (breaks ? " stall, to break in the end," : " stall"),
            [&line, onlyAnswers] { line.Set(onlyAnswers ? Stall::Answers : Stall::Everything); },
            [&line, breaks] {
                if (breaks) line.Break(), Pause(50);
                line.Set(Stall::None);
            }};
}

Faults::Fault Faults::UpsetDevice() {
    const struct {
        const char *Text, *Begin, *End;
    } mishaps[] = {
        {" has no power", "off", "on"},
        {" is cut off", "silent", "talk"},
        {" is unplugged", "unplug", "plug"},
        {" has a bad cable", "faults 6", "faults 0"},
    };
    Cabinet& cabinet = *target;
    const std::vector<TSimulatedDevice*> devices = cabinet.Devices();
    TSimulatedDevice& device = *dice.Among(devices);
    const auto mishap = dice.Among(mishaps);
    return {&device,
            NameOf(cabinet) + ": " + std::filesystem::path(device.Port()).filename().string() + mishap.Text,
            [&device, mishap] { device.Order(mishap.Begin); },
            [&device, mishap] { device.Order(mishap.End); }};
}

Faults::Fault Faults::UpsetHost() {
    while (!target->Host) target = &dice.Among(hall.Cabinets);
    AccountingHost& host = *target->Host;
    if (dice.OneIn(2))
        return {&host, NameOf(*target) + ": the host is down", [&] { host.SetDown(true); },
                [&] { host.SetDown(false); }};
    return {&host, NameOf(*target) + ": the host loses an answer",
            [&host, index = dice.Between(0, 3)] { host.LoseAnswer(index); }, [] {}};
}

Faults::Fault Faults::UpsetWheel() {
    const std::pair<const char*, const char*> mishaps[] = {
        {"silence", "speak"},
        {"bad line", "good line"},
        {"cover open", "cover closed"},
        {"board restarts", "speak"},
    };
    const auto mishap = dice.Among(mishaps);
    TSimulatedBoard& board = hall.Board;
    return {&board, std::string("the wheel: ") + mishap.first,
            [&board, mishap] { board.Order(mishap.first); },
            [&board, mishap] { board.Order(mishap.second); }};
}

}  // namespace evening
