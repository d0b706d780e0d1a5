#include "station/setup/mini_game/presets_spain_panel.h"

#include <utility>

#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/common/presets.h"

namespace {

constexpr char MARKER[] = "LAST_LOADED_SPAIN_PRESET";
constexpr int COLUMNS = 5;

enum : TConditions { ALLOWED = 1 };

struct TPreset {
    std::string caption;
    std::string script;
};

// The marker holds a place in this list, so the order stays.
const std::vector<TPreset>& Presets() {
    static const std::vector<TPreset> presets = [] {
        const struct {
            std::string caption, file;
            TNumbers limits;
        } regions[] = {
            {"Andalucia", "Andalucia", {1000}},
            {"Aragòn", "Aragon", {1000, 2000, 6000}},
            {"Astuiras", "Asturias", {1000, 2000}},
            {"Baleares", "Baleares", {1000, 3000}},
            {"Basque", "Basque", {1000, 2000, 3000}},
            {"Canarias", "Canarias", {1000}},
            {"Cantabria", "Cantabria", {1000, 2000}},
            {"Castilla Leon", "CastillaLeon", {1000, 3000}},
            {"Cataluña", "Cataluna", {500, 1000, 2000}},
            {"CsLa Mancha", "CsLaMancha", {1000, 2000, 3000, 6000}},
            {"Extremadura", "Extremadura", {1000}},
            {"Galicia", "Galicia", {500, 1800, 3600}},
            {"La Rioja", "LaRioja", {1000, 2000}},
            {"Madrid", "Madrid", {500, 1000, 2000, 3000}},
            {"Murcia", "Murcia", {500, 600, 3000, 6000}},
            {"Navarra", "Navarra", {1000, 2000}},
            {"Valencia", "Valencia", {600, 1000, 2000, 3000}},
        };
        std::vector<TPreset> all;
        for (const auto& region : regions)
            for (const int64_t limit : region.limits)
                all.push_back({region.caption + " " + std::to_string(limit),
                               "spain_" + region.file + std::to_string(limit) + ".sh"});
        return all;
    }();
    return presets;
}

}  // namespace

TPresetsSpainPanel::TPresetsSpainPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, false) {
    SetNavVisible(false);
    pBtnSave->setVisible(false);
    SetCaption(LanguageText(941, "Prests setup"));
    for (const TPreset& preset : Presets()) {
        const int i = static_cast<int>(presetButtons.size());
        auto* button = AddPresetButton(i, preset.caption, 35 + 143 * (i % COLUMNS), 64 + 57 * (i / COLUMNS));
        button->showCaption2 = false;
        presetButtons.push_back(Governed(button, ALLOWED));
    }
    pStatusLabel = AddText(*this, "", {12, 600, 790, 20}, gcn::Graphics::RIGHT, YELLOW);
}

TConditions TPresetsSpainPanel::Conditions() {
    return If(KeyHolds(RIGHT_MINI_GAME_SETTINGS), ALLOWED);
}

int TPresetsSpainPanel::OnShow() {
    const long preset = ReadPresetMarker(MARKER, "0");
    if (HighlightPreset(presetButtons, preset)) {
        pStatusLabel->setCaption(
            "WARNING:Preset may not be consistent, if you change parameters manualy! Last loaded was: " +
            Presets()[static_cast<size_t>(preset - 1)].caption + ".");
    } else {
        pStatusLabel->setCaption("Unknown preset was loaded. Please load one again.");
    }
    return 0;
}

void TPresetsSpainPanel::action(const std::string& eventId, gcn::Widget* widget) {
    for (size_t i = 0; i < Presets().size(); ++i)
        if (eventId == "btn" + std::to_string(i)) return LoadPreset(i);
    if (eventId == "btnClear") loader.OnExit();
    if (eventId == "btnClear" && (std::exchange(wasLoaded, false) || loader.IsRunning())) Exit();
    TSetupBase::action(eventId, widget);
}

void TPresetsSpainPanel::LoadPreset(size_t index) {
    loader.Load(Presets()[index].script, [this, preset = static_cast<long>(index + 1)] {
        wasLoaded = true;
        HighlightPreset(presetButtons, preset);
        StorePresetMarker(MARKER, preset);
        pStatusLabel->setCaption("");
    });
}
