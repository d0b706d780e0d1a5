#pragma once

#include <memory>
#include <string>

// What the game client tells and asks the master.
class TMasterLink {
public:
    virtual ~TMasterLink() = default;
    virtual int GamePhase() = 0;
    // Known before the round hears of it, also to a station that has stood still.
    virtual bool MayBallHaveFallen() { return false; }
    virtual void SetBetFlag() = 0;
    virtual void SetCreditOnTableFlag() = 0;
    virtual void SetStakeWaits(bool isToBeSaved) = 0;
    virtual void SendSMSInfo(const std::string& text) = 0;
    virtual void RunScriptDetached(const std::string& script) = 0;
};

// Over the station's own link.
std::unique_ptr<TMasterLink> StationMasterLink();
