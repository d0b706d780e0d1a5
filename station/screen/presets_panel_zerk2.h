#pragma once

#include "station/gui/panels/panel_base.h"
#include "station/screen/player_screen_places.h"

// Of the key that opens the pop-up and of the one that closes it, on the same place.
TScreenFont PresetsKeyFont(const std::string& caption);

// The pop-up with bets that are placed by name.
class TPresetsPanelZERK2 : public TPanelBase {
public:
    TPresetsPanelZERK2(gcn::Container* parent, int x, int y, int width, int height);

    void show();
    void hide();
    void draw(gcn::Graphics* graphics) override;
    void action(const std::string& eventId, gcn::Widget* widget) override;  // every key closes it
    void OnLanguageChange();

private:
    std::vector<TStyleButton2*> buttons;  // in the order of PRESETS
};
