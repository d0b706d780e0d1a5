#include "station/game/client/master_link.h"

#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"

namespace {

class TStationMasterLink : public TMasterLink {
public:
    int GamePhase() override { return whclientdrv::GamePhase(MasterLink()); }
    bool MayBallHaveFallen() override { return whclientdrv::MayBallHaveFallen(MasterLink()); }
    void SetBetFlag() override { whclientdrv::SetBetFlag(MasterLink()); }
    void SetCreditOnTableFlag() override { whclientdrv::SetCreditOnTableFlag(MasterLink()); }
    void SetStakeWaits(bool isToBeSaved) override { whclientdrv::SetStakeWaits(MasterLink(), isToBeSaved); }
    void SendSMSInfo(const std::string& text) override { whclientdrv::SendSMSInfo(MasterLink(), text); }
    void RunScriptDetached(const std::string& script) override {
        whclientdrv::TellByScript(MasterLink(), script);
    }
};

}  // namespace

std::unique_ptr<TMasterLink> StationMasterLink() {
    return std::make_unique<TStationMasterLink>();
}
