#include "station/screen/player_screen_settings.h"

#include <algorithm>

#include "framework/application.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/stake_settings.h"
#include "station/game/wheel_setting.h"
#include "station/gui/panels/panel_base.h"

using brix2::pApp;

namespace {

struct TSetting {
    const char* name;
    const char* caption;
    const char* description;
    int TPlayerScreenSettings::*value;
};

constexpr TSetting STATION_SETTINGS[] = {
    {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", "AllowDenominationSelectWhilePlaying",
     "Ali lahko igralec menja denominacijo(vitual credit coefficient) med igro.",
     &TPlayerScreenSettings::SelectWhilePlaying},
    {"LOCK_BUTTON_DISABLED", "Is Lock Button(inPlayerGUI) Disabled",
     "Ali lahko igralec zaklene igralno mesto.", &TPlayerScreenSettings::LockButtonDisabled},
    {"PAYOUT_BUTTON_DISABLED", "Is Payout(inPlayerGUI) Disabled",
     "Ali je tipka za izplačilo izkljucena. 0-ON with comfirmation, 1-OFF, 2-ON without comfirmation.",
     &TPlayerScreenSettings::PayoutButton},
    {"LATERAL_BET_MAX_WIDTH", "LateralBetMaxWidth",
     "Koliko najvec v sirino dovolimo pri prisiku na tipko Lateral. Max=10!",
     &TPlayerScreenSettings::LateralBetMaxWidth},
};

constexpr TSetting WHEEL_SETTINGS[] = {
    {"FONT_SZ_CHIP", "ChipSelect FontSize", "Velikost pisave [5..100]", &TPlayerScreenSettings::ChipFontSize},
    {"FONT_SZ_MSG_BOX", "MessageBox FontSize", "Velikost pisave [5..100]",
     &TPlayerScreenSettings::MessageFontSize},
    {"FONT_SZ_GAME_MESSAGE", "GameMessage FontSize", "Velikost pisave [5..100]",
     &TPlayerScreenSettings::StatusFontSize},
    {"FONT_SZ_BALANCE", "GameMessage FontSize", "Velikost pisave [5..100]",
     &TPlayerScreenSettings::BalanceFontSize},
};

constexpr TSetting SHOW_GAME_ID{"SHOW_GAME_ID_ON_PLAYER_SCREEN", "Show Game Id On Player Screen",
                                "Ali prikazujemo stevilko igre na igralcevem ekranu.",
                                &TPlayerScreenSettings::ShowGameId};
constexpr TSetting TOUCH_BET_MODE{
    "TOUCH_BET_MODE", "Touch Bet Mode",
    "Beting mode with touch screen. This is default state of the button. 0-dragdrop, 1-paint",
    &TPlayerScreenSettings::TouchBetMode};

void ReadOfStation(TPlayerScreenSettings& settings, const TSetting& setting) {
    int64_t value = settings.*setting.value;
    if (TPanelBase::pDBSrv)
        TPanelBase::pDBSrv->ReadOrAddParamPS(pApp->GetParam("ClientIP")->AsString(), setting.name, &value,
                                             nullptr, value, std::to_string(value).c_str(), setting.caption,
                                             setting.description, PARAMETER_LANGUAGE);
    settings.*setting.value = static_cast<int>(value);
}

void ReadOfWheel(TPlayerScreenSettings& settings, const TSetting& setting) {
    const std::string usual = std::to_string(settings.*setting.value);
    settings.*setting.value = WheelSetting(setting.name, usual, setting.caption, setting.description);
}

}  // namespace

TPlayerScreenSettings ReadPlayerScreenSettings(TPlayerScreenSettings settings) {
    for (const TSetting& setting : STATION_SETTINGS) ReadOfStation(settings, setting);
    // A wheel may still have it from when its players chose denominations.
    if (settings.SelectWhilePlaying == SELECT_BY_PAY_KEY && TPanelBase::pDBSrv &&
        DenominationMode(*TPanelBase::pDBSrv, pApp->GetParam("ClientIP")->AsString()) != MODE_DENOMINATIONS)
        settings.SelectWhilePlaying = 1;
    for (const TSetting& setting : WHEEL_SETTINGS) ReadOfWheel(settings, setting);
    for (const auto fontSize :
         {&TPlayerScreenSettings::MessageFontSize, &TPlayerScreenSettings::StatusFontSize,
          &TPlayerScreenSettings::BalanceFontSize})
        settings.*fontSize = std::clamp(settings.*fontSize, 5, 100);
    return settings;
}

TPlayerScreenSettings ReadLargeScreenSettings() {
    TPlayerScreenSettings settings = ReadPlayerScreenSettings({});
    ReadOfStation(settings, SHOW_GAME_ID);
    ReadOfWheel(settings, TOUCH_BET_MODE);
    return settings;
}
