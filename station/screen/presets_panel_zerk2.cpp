#include "station/screen/presets_panel_zerk2.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/screen/fitting_text.h"
#include "station/screen/shade.h"

namespace {

constexpr int HOT_OR_COLD = 4;

// In the order of PRESET_PLACES.
constexpr struct {
    int textId;
    const char* text;
    int (*place)(TGameClient& client);  // null: the key only closes the pop-up
} PRESETS[] = {
    {1720, "Presets", nullptr},
    {1726, "Finali", [](TGameClient& client) { return client.Finali(); }},
    {1727, "Red Split", [](TGameClient& client) { return client.RedSplit(); }},
    {1728, "Black Split", [](TGameClient& client) { return client.BlackSplit(); }},
    {1729, "Hot Numbers", [](TGameClient& client) { return client.HotNumbers(HOT_OR_COLD); }},
    {1731, "Red Snake", [](TGameClient& client) { return client.RedSnake(); }},
    {1732, "Prison Bets", [](TGameClient& client) { return client.PrisonBets(); }},
    {1733, "Magic Ring", [](TGameClient& client) { return client.MagicRing(); }},
    {1730, "Cold Numbers", [](TGameClient& client) { return client.ColdNumbers(HOT_OR_COLD); }},
};

}  // namespace

TScreenFont PresetsKeyFont(const std::string& caption) {
    return {"AppFont.ttf", CharacterCount(caption) <= 8 ? 16 : 14};
}

TPresetsPanelZERK2::TPresetsPanelZERK2(gcn::Container* parent, int x, int y, int width, int height)
    : TPanelBase(parent, x, y, width, height) {
    setFocusable(false);
    const auto skin = [](const char* file) {
        return LoadPicture(file, PLAYER_SCREEN_WIDTH, PLAYER_SCREEN_HEIGHT);
    };
    const TPicture normal = skin("PresetsPanelN.png");
    const TPicture pressed = skin("PresetsPanelH.png");
    const TPicture disabled = skin("PresetsPanelD.png");
    SetBackGroundImage(normal);
    AddButton("btnBesideKeys", "", 0, 0, width, height, nullptr, "", 0)->sound.clear();
    for (const TButtonPlace& place : PRESET_PLACES) {
        const TScreenArea& area = place.area;
        const auto cut = [&](const TPicture& from) {
            return SubImage(SurfaceOf(from.get()), area.x, area.y, area.width, area.height);
        };
        const TPanelButtonImages images{cut(normal), nullptr, cut(pressed), cut(disabled)};
        TStyleButton2* button = AddButton(place.eventId, "", area.x - x, area.y - y, area.width, area.height,
                                          &images, "", place.color);
        button->setFont(LoadFont(place.font.file, place.font.size));
        button->sound.clear();
        button->showCaption2 = true;
        buttons.push_back(button);
    }
    brix2::pApp->AddActionListener(Action::LanguageChanged, this, &TPresetsPanelZERK2::OnLanguageChange);
    OnLanguageChange();
}

void TPresetsPanelZERK2::show() {
    setVisible(true);
    requestMoveToTop();
}

void TPresetsPanelZERK2::hide() {
    setVisible(false);
}

void TPresetsPanelZERK2::draw(gcn::Graphics* graphics) {
    ShadeBelow(*graphics, *this);
    TPanelBase::draw(graphics);
}

void TPresetsPanelZERK2::OnLanguageChange() {
    for (size_t i = 0; i < buttons.size(); ++i) {
        const std::string text = InCapitals(LanguageText(PRESETS[i].textId, PRESETS[i].text));
        const TScreenFont& font = PRESET_PLACES[i].font;
        if (PRESETS[i].place) {
            CaptionKey(*buttons[i], font, font.size, SplitAtBlank(text));
        } else {
            CaptionKey(*buttons[i], PresetsKeyFont(text), font.size, {text, ""});
        }
    }
}

// What refuses a preset tells the player itself. A touch beside the keys only closes the pop-up.
void TPresetsPanelZERK2::action(const std::string& eventId, gcn::Widget*) {
    for (size_t i = 0; i < buttons.size(); ++i)
        if (PRESETS[i].place && eventId == PRESET_PLACES[i].eventId) PRESETS[i].place(*pClient);
    hide();
}
