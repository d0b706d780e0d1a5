#include "station/setup/common/preset_loader.h"

#include "framework/application.h"
#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/common/master_scripts.h"

namespace {

constexpr uint32_t LOOK_EVERY_MS = 100;
constexpr int LONGEST_WAIT_MS = 65000;

// After a minute the master ends what he runs. A preset goes on in a group of its own, as half of one would
// leave the wheel with mixed settings, and no other runs beside it. Without its last slash flock would make a
// file of a folder that is missing.
std::string PresetScript(const std::string& name) {
    const std::string folder = "/Wheelhost/Presets/";
    return GuardedScript("set -m; flock -n -o " + FileWord(folder) + " bash -c '\"$0\"' " +
                         FileWord(folder + name));
}

}  // namespace

TPresetLoader::~TPresetLoader() {
    brix2::pApp->RemoveTimedTasks(this);
}

void TPresetLoader::Load(const std::string& name, std::function<void()> onLoaded) {
    const bool isRunning = exitCode.valid();
    if (!isRunning && !DoesMasterAnswer()) return panel.ShowError(MASTER_AWAY);
    if (!isRunning) script = name;
    panel.ShowMessage("", LanguageText(787, "Please wait..."), script, LONGEST_WAIT_MS);
    if (isRunning) return;
    whenLoaded = std::move(onLoaded);
    exitCode = whclientdrv::RunScriptAside(MasterLink(), PresetScript(script));
    Await();
}

void TPresetLoader::OnExit() {
    if (!IsRunning()) panel.HideMessage();
}

void TPresetLoader::Await() {
    const bool hasEnded = exitCode.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    const int result = hasEnded ? exitCode.get() : 0;
    if (!hasEnded || (result != 0 && !TellFailure(result))) {
        brix2::pApp->RunOnceAfter(LOOK_EVERY_MS, this, &TPresetLoader::Await, "TPresetLoader::Await");
        return;
    }
    exitCode = {};
    if (result != 0) return;
    panel.HideMessage();
    whenLoaded();
}

bool TPresetLoader::TellFailure(int result) {
    return result == whclientdrv::RET_MASTER_AWAY
               ? TellAttendant(panel, "ERROR", "The master has not told whether it is loaded:", script)
               : TellAttendant(panel, "ERROR", "", "Preset NOT loaded: " + script);
}
