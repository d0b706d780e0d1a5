#pragma once

#include <flxmlrpc/XmlRpcValue.h>

#include <atomic>

#include "tests/master/drivers/simulated_board.h"
#include "tests/system/evening/cabinet.h"
#include "tests/system/evening/network_line.h"

namespace evening {

struct Equipment {
    std::string Programs;  // the folder of a build
    std::string Master = "wheelhost";
    Zeros Wheel = Zeros::Two;  // only the small stations play with one
};

// One wheel with its master, its database server and four stations. The programs are started and ended only
// by the thread that made it: they end with the thread that started them.
class Hall {
    std::mutex ballsMutex;
    std::vector<Ball> balls;

public:
    Hall(const Equipment& equipment, unsigned seed);

    void StartStation(size_t index);
    std::optional<int> NumberUnderBall();
    // A number of its answer, or -1.
    int AskMaster(const char* method, int place = 0, const XmlRpc::XmlRpcValue& input = {});
    std::optional<int> LuckyNumber();  // the ball loves it too
    Facts Testify(bool withMeters);

    TSimulatedBoard Board;
    TrialCasino Casino;
    NetworkLine DatabaseLine, MasterLine;
    std::deque<Cabinet> Cabinets;

private:
    void SetUpWheel(unsigned seed);
    void SetUpHouseRules();

    const std::string programs;
    const Zeros zeros;
    const bool jackpotHasNumber;
    std::atomic<int> luckyNumber{-1};
};

}  // namespace evening
