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

TSetupPanels AllSetupPanels() {
    constexpr auto BIG = AddBigButton;
    // clang-format off
    return {
        {RIGHT_PLAYBOARD_SETUP, BIG, {"btn1", 620, "PB Setup", "[ 1 ]", 90, 290}, Make<TPlayBoardConfig>},
        {RIGHT_GAME_PRESETS, BIG, {"btn7", 622, "Game Setup", "[ 7 ]", 410, 290}, Make<TGameConfig>},
        {RIGHT_ROULETTE_SETUP, BIG, {"btn4", 621, "Roulette Setup", "[ 4 ]", 250, 290}, Make<TMachineConfig>},
        {RIGHT_GAME_CONTROLS, BIG, {"btn20", 623, "Game Control", "[ 20 ]", 410, 490},
         Make<TCylinderControl>},
        {RIGHT_SAS_SETUP, BIG, {"btn13", 670, "SAS Setup", "[ 13 ]", 90, 390}, Make<TSASConfigPanel>},
        {RIGHT_JACKPOT_SETUP, BIG, {"btn19", 674, "Jackpot Setup", "[ 19 ]", 410, 390},
         Make<TJackpotConfigPanel>},
        // Nothing sends the first one's event; the second one's comes from a key of the cabinet.
        {RIGHT_BONUS_SPIN_SETUP, nullptr, {"btnBonusSpin"}, Make<TBonusSpinConfigPanel>},
        {RIGHT_MINI_GAME, nullptr, {"btnEven"}, Make<TMiniGameConfig>},
        {RIGHT_PERIPHERAL_SETUP, BIG, {"btn10", 662, "Peripherial Setup", "[ 10 ]", 570, 390},
         Make<TGPRSConfig>, "pMasterConfig, &TPanelBase::Show, 30"},
    };
    // clang-format on
}
