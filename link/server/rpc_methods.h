#pragma once

#include <flxmlrpc/XmlRpcValue.h>

#include <cstdint>
#include <mutex>
#include <string>

#include "link/server/rpcsrv.h"

class TJackpotServer;
class TRGSA;
class TVCBDriver;

// What the stations may ask of the master: one table of methods over its modules.
class TRpcMethods {
public:
    // How often stations pressed start in this game, and the largest win counted in it.
    struct TGameCounts {
        int BtnStartPreessedBySomePlayer = 0;
        int MaxWinInCurrentGameCredits = 0;
    };

    explicit TRpcMethods(const rpcsrv::TSettings& settings);
    ~TRpcMethods();

    static bool IsMethod(const std::string& name);
    // Such a call may take long and is made on a thread of its own; the others answer at once.
    static bool IsSlow(const std::string& name);
    // An unset value when the parameters are refused. Never throws.
    XmlRpc::XmlRpcValue Execute(const std::string& name, const XmlRpc::XmlRpcValue& parameters);
    // The answer of a method that can't do its work.
    static XmlRpc::XmlRpcValue Failure(const std::string& name);

    bool HasBoard() const { return pCBDriver != nullptr; }

    // For the methods. They throw without the module.
    TVCBDriver& Board() const;
    TRGSA& Game() const;
    TJackpotServer& Jackpot() const;
    const rpcsrv::TSettings& Settings() const { return settings; }
    bool HasAccess(const XmlRpc::XmlRpcValue& code) const;

    TGameCounts Counts() const;
    void CountStart();
    void CountWin(int credits);

    int WheelAtRest();
    int BoardSerialNumber();

private:
    void OnNewGame();

    const rpcsrv::TSettings settings;
    TVCBDriver* pCBDriver = nullptr;
    TRGSA* pRG = nullptr;
    TJackpotServer* pJackpotServer = nullptr;

    mutable std::mutex countsMutex;  // a new game clears them on the main thread
    TGameCounts counts;

    uint32_t mCylinderSpeedAnchor = 0;
    int mLastCylinderSpeed = 100;
    uint16_t serialNumber = 0;
};
