#include "station/setup/all_setup_panels.h"

#include "station/setup/game/cylinder_control.h"
#include "station/setup/game/game_config.h"
#include "station/setup/jackpot/bonus_spin_config_panel.h"
#include "station/setup/jackpot/jackpot_config_panel.h"
#include "station/setup/master_computer/gprs_config.h"
#include "station/setup/mini_game/mini_game_config.h"
#include "station/setup/money/machine_config.h"
#include "station/setup/play_board/play_board_config.h"
#include "station/setup/sas/sas_config_panel.h"

namespace {

template <class Panel>
TSetupBase* Make(gcn::Container* parent, int x, int y, int width, int height) {
    return new Panel(parent, x, y, width, height);
}

}  // namespace

TSetupPanels AllSetupPanels() {
    TSetupPanels panels;
    panels.PlayBoardConfig = Make<TPlayBoardConfig>;
    panels.GameConfig = Make<TGameConfig>;
    panels.MachineConfig = Make<TMachineConfig>;
    panels.CylinderControl = Make<TCylinderControl>;
    panels.SASConfig = Make<TSASConfigPanel>;
    panels.JackpotConfig = Make<TJackpotConfigPanel>;
    panels.BonusSpinConfig = Make<TBonusSpinConfigPanel>;
    panels.MiniGameConfig = Make<TMiniGameConfig>;
    panels.GPRSConfig = Make<TGPRSConfig>;
    return panels;
}
