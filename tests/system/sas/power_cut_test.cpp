#include <gmock/gmock.h>

#include <mutex>

#include "tests/system/sas/sas_cabinet.h"

using namespace host;

namespace {

enum class Movement { TransferIn, TransferOut, TicketOut, Redemption };

// One station that loses its power at the first commit of a movement, then at the second, and so on, until
// the movement ends without meeting the plug.
class PluggedStation {
public:
    PluggedStation(TrialCasino& casino, size_t index, Movement movement, std::string side)
        : cabinet(casino, index), casino(casino), index(index), movement(movement), side(std::move(side)) {
        cabinet.Set("SAS_CASHOUT_PRIORITY", movement == Movement::TicketOut ? "TICKET" : "AFT");
        casino.stations.emplace_back(BUILD_DIR "/played-station", cabinet.Home.string() + ".out");
    }

    void Run() {
        int commit = 1, moved = 0;
        ASSERT_TRUE(Start(commit));
        for (;; ++commit) {
            SCOPED_TRACE("station " + std::to_string(index + 1) + ", " + side + " commit " +
                         std::to_string(commit));
            const bool paysOut = movement == Movement::TransferOut || movement == Movement::TicketOut;
            if (paysOut && cabinet.Balance() == 0) {
                ASSERT_TRUE(Host.Until([&] { return Host.Move({0x00, 700}).HasMoved(); }));
                cabinet.Linger(2);
            }
            const int64_t before = Host.OnMachine();
            std::ofstream(Armed()) << "\n";
            Begin();
            ASSERT_TRUE(Host.Until(
                [&] { return !Station().IsRunning() || (Host.OnMachine() != before && IsAtRest()); }));
            if (Station().IsRunning()) cabinet.Linger(3);
            const bool wasCut = !Station().IsRunning();
            ASSERT_TRUE(!wasCut || (Station().CutOffBy() == SIGKILL && Start(commit + 1)));

            ASSERT_TRUE(Host.Until([&] { return IsAtRest() && cabinet.Balance() == Host.OnMachine(); }))
                << cabinet.Printer.Tickets().size() << " tickets for " << Host.Printed.size() << " records";
            cabinet.Linger(1);
            ASSERT_EQ(cabinet.Balance(), Host.OnMachine());
            EXPECT_THAT(std::abs(Host.OnMachine() - before), testing::AnyOf(0, 700));
            EXPECT_EQ(Host.Meter(0xA0) + Host.Meter(0x80) - Host.Meter(0xB8) - Host.Meter(0x86),
                      Host.OnMachine());
            if (!wasCut) break;
            moved += Host.OnMachine() != before;
        }
        EXPECT_GT(moved, 0) << "station " << index + 1 << " was never cut off after its booking";
        EXPECT_TRUE(side == "after" || moved < commit - 1) << "station " << index + 1 << " never before it";
    }

private:
    Program& Station() { return casino.stations[index]; }
    std::filesystem::path Armed() const { return cabinet.Home.string() + "-armed"; }

    bool Start(int commit) {
        std::filesystem::remove(Armed());
        {
            static std::mutex starting;
            std::lock_guard<std::mutex> lock(starting);
            casino.stationSettings["PLUG_ARMED"] = Armed();
            casino.StartStation(index, side + " " + std::to_string(commit));
        }
        return cabinet.ComesUp();
    }
    void Begin() {
        if (movement == Movement::TransferIn)
            Host.Until([&] { return Host.Request({0x00, 700}).Status != 0x87; });
        else if (movement == Movement::Redemption)
            cabinet.Insert(Host.IssueTicket(700));
        else
            cabinet.CashOut();
    }
    // Every ticket that the host knows of has come out, and once.
    bool IsAtRest() { return Host.IsSettled() && cabinet.Printer.Tickets().size() == Host.Printed.size(); }

    SasCabinet cabinet;
    TrialHost& Host = cabinet.Host;
    TrialCasino& casino;
    const size_t index;
    const Movement movement;
    const std::string side;
};

class PowerCuts : public testing::TestWithParam<const char*> {};

TEST_P(PowerCuts, MoneyMovesOnceOrNotAtAllAndTheHostLearnsWhich) {
    TrialCasino casino(BUILD_DIR "/played-station", BUILD_DIR "/wheelhost", "", 600);
    std::ofstream(casino.folder / "closing-time") << "\n";
    std::deque<PluggedStation> stations;
    for (Movement movement :
         {Movement::TransferIn, Movement::TransferOut, Movement::TicketOut, Movement::Redemption})
        stations.emplace_back(casino, stations.size(), movement, GetParam());
    std::vector<std::thread> hosts;
    for (PluggedStation& station : stations)
        hosts.emplace_back([&station] { EXPECT_NO_THROW(station.Run()); });
    for (std::thread& host : hosts) host.join();
    EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(EachCommit, PowerCuts, testing::Values("before", "after"),
                         [](const auto& side) { return std::string(side.param); });

}  // namespace
