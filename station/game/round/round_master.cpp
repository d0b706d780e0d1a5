#include "station/game/round/round_master.h"

#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"

namespace {

class TStationRoundMaster : public TRoundMaster {
public:
    bool IsConnected() override { return whclientdrv::IsServerCommunicationOK(MasterLink()); }
    int GameID() override { return static_cast<int>(whclientdrv::GameID(MasterLink())); }
    int16_t GamePhase() override { return whclientdrv::GamePhase(MasterLink()); }
    int16_t GamePhaseSubId() override { return whclientdrv::GamePhaseSubId(MasterLink()); }
    int16_t GameWinNumber() override { return whclientdrv::GameWinNumber(MasterLink()); }
    void SetPollTime(uint32_t milliseconds) override {
        whclientdrv::SetGamePollTime(MasterLink(), milliseconds);
    }
};

}  // namespace

std::unique_ptr<TRoundMaster> StationRoundMaster() {
    return std::make_unique<TStationRoundMaster>();
}
