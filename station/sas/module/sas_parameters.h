#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>

#include "station/sas/line/sas_timer.h"

class TGameDBSrv;

using TParameterValues = std::map<std::string, std::string>;

// The settings of SAS and what it has to remember. Any thread reads and changes them in the application's
// cache; the main thread stores what has changed, all of it in one transaction.
class TSASParameters {
public:
    explicit TSASParameters(std::recursive_mutex& stateMutex) : stateMutex(stateMutex) {}

    std::string Get(const std::string& name) const;
    uint64_t Number(const std::string& name) const;  // 0 when it is none
    // A limit that no balance can reach stands for one that is negative or absurd.
    uint64_t Limit(const std::string& name) const;
    bool IsOn(const std::string& name) const { return Get(name) == "1"; }

    // Not quiet: the change log tells of it.
    void Set(const std::string& name, const std::string& value, bool quiet = true);
    void Set(const TParameterValues& values);

    // --- Main thread

    // Caches them all and stores the defaults of the missing ones. False when one is not known for sure.
    bool Register(TGameDBSrv& database);
    // After a failure it pauses, unless told to try now.
    void StoreChanges(bool now);

    enum class Stored { Yes, No, Unknown };
    // One transaction for the values, for what has changed before and for the steps. The cache is left alone.
    Stored StoreWith(const TParameterValues& values, const std::function<bool()>& steps);
    // While it is not known whether that transaction was committed, nothing else is stored.
    Stored AskAgain();
    bool IsInDoubt() const { return isInDoubt; }
    bool IsStored(const std::string& name);

private:
    using TChanges = std::map<std::string, bool>;  // name: quiet

    bool Transaction(const TParameterValues& values, const std::function<bool()>& steps);
    bool Write(const std::string& name, const std::string& value, bool quiet);

    std::recursive_mutex& stateMutex;
    TChanges changed;
    TChanges beingStored;  // until their transaction has ended

    TGameDBSrv* pGameDBSrv = nullptr;
    std::string station;
    TSASTimer retryTimer;
    uint64_t movementNumber = 0;
    bool isInDoubt = false;
};

// The expiration and pool of the restricted credit on the machine, as they are stored.
TParameterValues RestrictedTerms(const std::string& expiration, uint32_t poolId);
