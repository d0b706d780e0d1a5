#include "station/game/round_master.h"

#include "link/whclientdrv.h"
#include "station/game/roulette_client.h"

namespace {

class TStationRoundMaster : public TRoundMaster {
public:
    bool IsConnected() override { return whclientdrv::IsServerCommunicationOK(Handle()); }
    int GameID() override { return static_cast<int>(whclientdrv::GameID(Handle())); }
    int16_t GamePhase() override { return whclientdrv::GamePhase(Handle()); }
    int16_t GamePhaseSubId() override { return whclientdrv::GamePhaseSubId(Handle()); }
    int16_t GameWinNumber() override { return whclientdrv::GameWinNumber(Handle()); }
    void SetPollTime(uint32_t milliseconds) override { whclientdrv::SetGamePollTime(Handle(), milliseconds); }

private:
    static whclientdrv::TMyData* Handle() { return pRouletteClient ? pRouletteClient->hWhClient : nullptr; }
};

}  // namespace

std::unique_ptr<TRoundMaster> StationRoundMaster() {
    return std::make_unique<TStationRoundMaster>();
}
