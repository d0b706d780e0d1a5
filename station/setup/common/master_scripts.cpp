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

// The link doesn't hand the exit code on.
bool SucceedsOnMaster(const std::string& command, uint32_t waitMs) {
    return AskMaster(GuardedScript(command + " >/dev/null && printf done"), waitMs) == "done";
}

bool StartOnMaster(const std::string& command) {
    return whclientdrv::ExecuteBashScriptDetach(MasterLink(), GuardedScript(command)) ==
           whclientdrv::RET_SUCCESS;
}
