#pragma once

#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <string>

#include "station/game/client/game_client.h"
#include "tests/system/evening/pace.h"

namespace evening {

// What those in front of a station see on its screen, taken from its log.
struct Sight {
    Moment BetsOpened = 0;  // last
    bool AreBetsOpen = false;
    Moment BetsSaved = 0;   // last
    Moment MoneyMoved = 0;  // last, or is about to
    Moment CashedOut = 0;   // last
    int Lock = LOCK_NONE;
    Moment LockedSince = 0;
    bool IsKeyIn = false;
    std::set<int> PayersInDoubt;                  // whose count doesn't tell what the player has
    int BillInDoubt = 0;                          // the record of one that may have come out again
    int64_t PaidByHand = 0, HandPaysInDoubt = 0;  // cents, of all its runs
};

class StationLog {
public:
    explicit StationLog(std::filesystem::path file) : file(std::move(file)) {}
    Sight Look();

private:
    void Read(const std::string& line);
    void ReadHandPay(const std::string& line);

    const std::filesystem::path file;
    std::mutex mutex;
    std::streamoff readTo = 0;
    Sight sight;
    int64_t openHandPay = 0;
};

}  // namespace evening
