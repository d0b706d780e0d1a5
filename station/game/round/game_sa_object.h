#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "station/game/round/game_sa.h"
#include "station/game/round/round_master.h"

class TDBPilot;
class TGameClient;
class TGameDBSrv;
class TLangMessages;

// Its states stand in round_states.h (a game from its start to its end), round_error_states.h and
// round_power_states.h.
class TGameSAObject : public TGameSA {
public:
    explicit TGameSAObject(std::unique_ptr<TRoundMaster> master = StationRoundMaster());

    int Load(void* data) override;
    int Unload() override { return 0; }
    int SetNextByIndex(int) override { return 0; }

    bool AreBetsOpen(short phase) override;
    bool IsGameError(short phase) override;
    int RouteGameError(short phase) override;
    int RoutePowerCommand(short phase) override;
    std::string GetGamePhaseDescription(short phase) override;
    void SetGUIAfterGameDone() override { GUIAfterGameDone = true; }
    void setOnlineCommunicationError() override { OnlineCommunicationError = true; }
    void setOnlineCommunicationOk() override { OnlineCommunicationError = false; }

    // For the states.
    brix2::TApplication& Application() const { return *pApplication; }
    TRoundMaster& Master() const { return *master; }
    TGameClient& Client() const { return *pGameClient; }
    TGameDBSrv& Database() const { return *pGameDBSrv; }
    bool HasNumber(int number) const;  // on this wheel; 37 is "00"
    bool IsLockedByOnlineSystem() const { return OnlineCommunicationError && LockIfOnlineCommunicationError; }
    uint32_t SinceOrder() const;  // that ends the station; ms
    void DisconnectDatabase();
    bool ReconnectDatabase();

    uint32_t GUIWaitTimeoutMS = 0;
    bool GUIAfterGameDone = false;
    bool OnlineCommunicationError = false;

protected:
    int BeforePoll() override;

private:
    void HearOrder();
    int FollowMaster();
    int GoToPowerState(int phase);
    bool IsGameOver();
    bool IsDoubleZero() const;
    int64_t ReadNumber(const char* name, int defaultValue, const char* caption, const char* description);

    const std::unique_ptr<TRoundMaster> master;
    TGameClient* pGameClient = nullptr;
    TGameDBSrv* pGameDBSrv = nullptr;
    TLangMessages* pLangMessages = nullptr;
    bool LockIfOnlineCommunicationError = false;

    bool wasConnected = false;
    std::optional<int16_t> heardPhase;
    int order = 0;           // the phase by which the master has told the station to end
    uint32_t orderedAt = 0;  // ticks
};
