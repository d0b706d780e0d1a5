#include "station/setup/common/master_scripts.h"

#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"

bool IsMasterThere() {
    return MasterLink() && whclientdrv::IsServerCommunicationOK(MasterLink());
}

bool DoesMasterAnswer() {
    return whclientdrv::DoesMasterAnswer(MasterLink());
}

std::string AskMaster(const std::string& script, uint32_t waitMs) {
    return IsMasterThere() ? whclientdrv::ExecuteBashScript(MasterLink(), script, waitMs) : "!timeout!";
}

int StartOnMaster(const std::string& command) {
    return whclientdrv::ExecuteBashScriptDetach(MasterLink(), GuardedScript(command));
}
