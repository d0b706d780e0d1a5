#pragma once

#include <list>

#include "tests/system/evening/hall.h"

namespace evening {

// Whatever goes wrong in the hall, for some seconds each and several at a time. Most faults lie in wait until
// money moves at the station that they are meant for, or until somebody has cashed out. Each is printed.
class Faults {
public:
    Faults(Hall& hall, unsigned seed);

    // Ends those that are over, and while `more` begins another now and then.
    void Step(bool more);
    bool AreOver() const { return running.empty(); }
    int Kills() const { return kills; }
    bool IsAtWorkOn(const void* victim) const;

private:
    struct Fault {
        const void* Victim;
        std::string Text;
        std::function<void()> Begin, End;
        bool IsKill = false;
        Moment Until = 0;
    };

    bool HasComeToPass();
    Fault Draw();
    Fault SpoilCashOut();
    Fault KillStation();
    Fault KillMaster();
    Fault KillDatabase();
    Fault Freeze();
    Fault StallNetwork();
    Fault UpsetDevice();
    Fault UpsetHost();
    Fault UpsetWheel();

    Hall& hall;
    Dice dice;
    const size_t veteran;  // the station that is never killed, so that it has the time to grow
    std::list<Fault> running;
    Cabinet* target;  // of the next one, should it hit a single station
    Moment next = 0;
    enum { Nothing, Money, CashOut } awaited = Nothing;
    int kills = 0;
};

// With the time of day, as the programs' logs have it.
void Tell(const std::string& text);

}  // namespace evening
