#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "framework/timed_task.h"
#include "station/game/counters/counter_system.h"

class TGameClient;
class TGameDBSrv;
class TSystemDevices;

class TCounterSystemObject : public TCounterSystem {
public:
    // Counts on the wheel's own mechanical counters. Not 0: the master doesn't take it now.
    using TCentralCounter = std::function<int(int counter, int counts)>;
    explicit TCounterSystemObject(TCentralCounter central = CountOnMaster);

    int Load(void* data) override;
    int Unload() override;

    long long GetCounter(int id, std::string* countingFrom, bool force) override;
    int GetCounter(int id, long long* value, std::string* countingFrom, bool force) override;
    void ReadTotals() override;
    int IncrementCounter(int id, long long amount) override { return Change(id, amount, +1); }
    int DecrementCounter(int id, long long amount) override { return Change(id, amount, -1); }
    int ResetCounter(int id) override;

    int CountBill(int value) override;
    int IncrementPayINCounters(unsigned long credits) override { return ChangeGroup(PAY_IN, credits, +1); }
    int IncrementPayOUTCounters(unsigned long credits) override { return ChangeGroup(PAY_OUT, credits, +1); }
    int IncrementBetsCounters(unsigned long credits) override { return ChangeGroup(BETS, credits, +1); }
    int IncrementWinsCounters(unsigned long credits) override { return ChangeGroup(WINS, credits, +1); }
    int DecrementPayINCounters(unsigned long credits) override { return ChangeGroup(PAY_IN, credits, -1); }
    int DecrementPayOUTCounters(unsigned long credits) override { return ChangeGroup(PAY_OUT, credits, -1); }
    int DecrementBetsCounters(unsigned long credits) override { return ChangeGroup(BETS, credits, -1); }
    int DecrementWinsCounters(unsigned long credits) override { return ChangeGroup(WINS, credits, -1); }

    int MechanicalCountersPoll(int id, long long amount, bool force) override;
    int OnMechanicalCounterTimer() { return MechanicalCountersPoll(0, 0, true); }

    void OnDbTransactionCommit() override;
    void OnDbTransactionRollback() override;

private:
    using TCounterGroup = std::array<int, 4>;
    static const TCounterGroup PAY_IN, PAY_OUT, BETS, WINS;
    static int CountOnMaster(int counter, int counts);

    int Change(int id, long long amount, int sign);
    int ChangeGroup(const TCounterGroup& group, unsigned long credits, int sign);
    int Store(int id, long long amount, int sign);
    void ChangeCache(int id, long long amount, int sign);
    bool IsCached(int id) const { return id >= 0 && id < static_cast<int>(CounterCache.size()); }
    long long Known(int id) const { return IsCached(id) ? CounterCache[id] : -1; }
    void SetCache(int id, long long value);
    void Learn(int id, long long value);
    bool ReadSourcesAnew();
    long long MoneyToCredit(double money);

    struct TMeterStep {
        int Counter;
        unsigned long Steps;
    };
    // Moves the shadow of a mechanical counter up to its source; what the meter has fallen behind, or 0.
    long long CatchUp(int source, int counter);
    void DriveMeter(const TMeterStep& step);
    void CountOnWheel();
    // Counter 8 starts level with the source of a new mode, or its meter would get all that was ever counted.
    void SeedMeter8();
    void OnMeter8ModeSaved();

    void aaCounterZero(const std::string& action, intptr_t data, intptr_t counter);
    void OnStackerBack(const std::string& action, intptr_t data, intptr_t);
    void aaCounterToggle(const std::string& action, intptr_t data, intptr_t counter);
    void aaOnBonusSpinWin(const std::string& action, intptr_t amount, intptr_t);

    const TCentralCounter central;
    std::array<long long, 6000> CounterCache;  // -1: not read
    std::vector<int> ChangedCounters;          // in the transaction that is still open
    TGameDBSrv* pGameDBSrv = nullptr;
    TSystemDevices* pSystemDevices = nullptr;
    TGameClient* pGameClient = nullptr;

    long Mcnt8Mode = 1;
    long modeAtLoad = 1;
    bool isMeter8Seeded = false;  // for Mcnt8Mode; until then it isn't driven
    long long Mcnt8Remainder = 0;
    bool CentralCountersEnabled = true;
    std::map<int, long long> owedToWheel;          // by counter; what the master hasn't taken yet
    std::optional<std::string> storedDebtToWheel;  // nothing: not read yet
    std::map<int, long long> meterLevels;  // of those whose shadow was moved by a try that seemed to fail
    bool metersAreBehind = false;
    bool isCatchingUp = false;
};
