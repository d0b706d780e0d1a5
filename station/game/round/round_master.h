#pragma once

#include <cstdint>
#include <memory>

// The master's game, as the link to it last saw it. Every call looks again.
class TRoundMaster {
public:
    virtual ~TRoundMaster() = default;
    virtual bool IsConnected() = 0;
    virtual int GameID() = 0;
    virtual int16_t GamePhase() = 0;
    virtual int16_t GamePhaseSubId() = 0;
    virtual int16_t GameWinNumber() = 0;  // -1: none yet
    virtual void SetPollTime(uint32_t milliseconds) = 0;
};

// Over the station's own link.
std::unique_ptr<TRoundMaster> StationRoundMaster();
