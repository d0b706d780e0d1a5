#include "station/game/master_link.h"

#include "link/whclientdrv.h"
#include "station/game/roulette_client.h"

namespace {

class TStationMasterLink : public TMasterLink {
public:
    int GamePhase() override { return whclientdrv::GamePhase(Handle()); }
    void SetBetFlag() override { whclientdrv::SetBetFlag(Handle()); }
    void SetCreditOnTableFlag() override { whclientdrv::SetCreditOnTableFlag(Handle()); }
    void SendSMSInfo(const std::string& text) override { whclientdrv::SendSMSInfo(Handle(), text); }
    void RunScriptDetached(const std::string& script) override {
        whclientdrv::ExecuteBashScriptDetach(Handle(), script);
    }

private:
    static whclientdrv::TMyData* Handle() { return pRouletteClient ? pRouletteClient->hWhClient : nullptr; }
};

}  // namespace

std::unique_ptr<TMasterLink> StationMasterLink() {
    return std::make_unique<TStationMasterLink>();
}
