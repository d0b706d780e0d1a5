#include "station/setup/game/game_config.h"

#include <algorithm>

#include "framework/application.h"
#include "link/client/file_param_script.h"
#include "station/data/db_param.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/common/master_scripts.h"
#include "station/setup/common/presets.h"

namespace {

constexpr char MARKER[] = "LAST_LOADED_GAME_PRESET";
constexpr char FIRMWARE_FILE[] = "/Wheelhost/VER/firmware_version_control_board.txt";
constexpr int PRESETS = 6;
constexpr int CUSTOM_SETTINGS = 0;
constexpr int KEY_OF_FIRST_PRESET = 10;

enum : TConditions { PRESETS_RIGHT = 1, ADVANCED = 2, EITHER_RIGHT = 4 };

TChoices BlowTimes(int shortest, int longest) {
    return Choices(Steps(shortest, longest, 100), [](int64_t ms) {
        if (ms < 1000) return TChoice(std::to_string(ms) + " ms", ms);
        return TChoice(std::to_string(ms / 1000) + "," + std::to_string(ms % 1000 / 100) + " sec", ms);
    });
}

// By the control board's codes.
TChoices Speeds(const TNumbers& codes) {
    static const std::map<int64_t, const char*> NAMES = {
        {8, "Random 1-6"},        {9, "Do not change"}, {10, "Random 0-7"}, {11, "Random 1-7"},
        {12, "Random +/- 0,1,2"}, {13, "Random 4-7"},   {14, "Random 2-5"}, {15, "Random 0-3"},
        {17, "Decrease"},         {18, "Increase"},
    };
    return Choices(codes, [](int64_t code) {
        return TChoice(code <= 7 ? "Speed " + std::to_string(code) : NAMES.at(code), code);
    });
}

std::vector<TSelectorRow> Rows() {
    const TChoices off = {{"OFF", 0}};
    const auto timing = [](const char* name, const std::string& caption, int y, const TChoices& choices) {
        return TSelectorRow{name,      MASTER_COMPUTER, caption,      0,       y, 250,
                            AS_NUMBER, choices,         EITHER_RIGHT, ADVANCED};
    };
    const auto wheel = [](const char* name, const char* caption, int x, int y, int width,
                          const TChoices& choices) {
        return TSelectorRow{name,      MASTER_COMPUTER, caption,       x,       y, width,
                            AS_NUMBER, choices,         PRESETS_RIGHT, ADVANCED};
    };
    // clang-format off
    return {
        {"DEMO_TIME", MASTER_COMPUTER, LanguageText(745, "Demo Time"), 0, 100, 250, AS_NUMBER,
         off + Numbered({1, 2, 5, 15, 30, 60, 120}, "", "min", 60)},
        timing("GAME_TIME", LanguageText(744, "Game Time"), 138, Numbered({20, 25, 30, 35, 40, 50, 60}, "", "s")),
        timing("GAME_TIME_RANDOM", LanguageText(741, "+ Random"), 167, off + Numbered(Steps(5, 20, 5), "+", "s")),
        timing("BET_PLACED_TIME", LanguageText(742, "Bet Time"), 214,
               off + Numbered({2, 3, 5, 7, 10, 12, 14, 16, 18, 20}, "", "s")),
        timing("BET_PLACED_TIME_RANDOM", LanguageText(741, "+ Random"), 243, off + Numbered(Steps(1, 8), "+", "s")),
        timing("BALL_OUT_TIME", LanguageText(739, "Blow Before Bets Close"), 290,
               off + Numbered(Steps(1, 10), "", " sec") + Numbered({11, 12, 14, 16, 18, 20}, "Auto ", " sec")),

        wheel("BLOW_AT_LAST_WIN_NUMBER", "Blow When Wheel At", 0, 404, 250,
              {{"Last Win Number", 1}, {"Random Position", 0}}),
        wheel("BLOW_TIMES_PRESET", "Interval select", 0, 442, 250,
              {{"Short", 0}, {"Medium", 1}, {"Long", 2}, {"Short & Medium", 5}, {"Medium & Long", 6},
               {"Short & Long", 7}, {"ALL", 4}}),
        wheel("BLOW_TIME_0_MAX", " To",                   140, 480, 110, BlowTimes(1500, 2400)),
        wheel("BLOW_TIME_0_MIN", "Short Interval  From",    0, 480, 110, BlowTimes(700, 1400)),
        wheel("BLOW_TIME_1_MAX", "To",                    140, 518, 110, BlowTimes(2100, 3000)),
        wheel("BLOW_TIME_1_MIN", "Medium Interval  From",   0, 518, 110, BlowTimes(1300, 2000)),
        wheel("BLOW_TIME_2_MAX", "To",                    140, 556, 110, BlowTimes(2800, 3700)),
        wheel("BLOW_TIME_2_MIN", "Long Interval  From",     0, 556, 110, BlowTimes(1900, 2700)),

        wheel("MOTOR_SPEED_BETS_OPEN_1", "Bets Open Wheel Speed", 390, 100, 250,
              Speeds(Steps(0, 7) + TNumbers{15, 10, 11, 8, 14, 13, 9, 12})),
        wheel("MOTOR_SPEED_BETS_CLOSING", "Bets Closing Wheel Speed", 390, 138, 250,
              Speeds(Steps(2, 7) + TNumbers{11, 8, 14, 13, 9, 12, 17, 18})),
        wheel("MOTOR_SPEED_BLOW_OUT_1", "Ball Blow Wheel Speed", 390, 176, 250,
              Speeds(Steps(4, 7) + TNumbers{11, 14, 13, 9, 12, 17, 18})),
        wheel("MOTOR_SPEED_BETS_CLOSED_1", "Bets Close Wheel Speed", 390, 214, 250, Speeds({8, 14, 12, 17, 18})),
    };
    // clang-format on
}

}  // namespace

TGameConfig::TGameConfig(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, false) {
    SetCaption(LanguageText(918, "Game configuration"));
    AddHeading("Game Duration", 145, 62);
    AddHeading("Blower Behavior", 145, 366);
    AddHeading("Wheel Speed", 535, 62);
    AddSelectors(Rows());
    pFocusWidget = &Selector("DEMO_TIME");

    for (int i = 0; i < PRESETS; ++i)
        presetButtons.push_back(
            Governed(AddPresetButton(KEY_OF_FIRST_PRESET + i, "Preset " + std::to_string(i + 1),
                                     492 + 160 * (i % 2), 404 + 76 * (i / 2)),
                     PRESETS_RIGHT));
    pPresetLabel = AddText(*this, "", {402, 380, 390, 20}, gcn::Graphics::RIGHT);
    pFirmwareLabel = AddText(*this, "", {402, 620, 390, 20}, gcn::Graphics::RIGHT);
}

TConditions TGameConfig::Conditions() {
    return If(KeyHolds(RIGHT_GAME_PRESETS), PRESETS_RIGHT | EITHER_RIGHT) |
           If(KeyHolds(RIGHT_GAME_ADVANCED), ADVANCED | EITHER_RIGHT);
}

int TGameConfig::OnShow() {
    ShowPreset(ReadPresetMarker(MARKER, "1"));
    const std::string version =
        DoesMasterAnswer() ? AskMaster(GetWholeFileScript(FIRMWARE_FILE), 1000) : "!timeout!";
    pFirmwareLabel->setCaption("Control Board Firmware " +
                               (version == "!NoData!" ? "ver.: Unknown" : version));
    return 0;
}

void TGameConfig::ShowPreset(long preset) {
    const bool isKnown = HighlightPreset(presetButtons, preset);
    pPresetLabel->setCaption(isKnown ? "" : "Preset NOT loaded, CUSTOM SETTINGS ARE SELECTED!");
}

void TGameConfig::action(const std::string& eventId, gcn::Widget* widget) {
    for (int i = 0; i < PRESETS; ++i)
        if (eventId == "btn" + std::to_string(KEY_OF_FIRST_PRESET + i)) return LoadPreset(i + 1);
    if (eventId == "btnClear") loader.OnExit();
    TSetupBase::action(eventId, widget);
}

void TGameConfig::LoadPreset(int preset) {
    const std::string script = "game_preset" + std::to_string(preset) + ".sh";
    loader.Load(script, [this, preset] {
        brix2::pApp->RunOnceAfter(500, this, &TGameConfig::Refresh, "TGameConfig::Refresh, 1000");
        StorePresetMarker(MARKER, preset);
        ShowPreset(preset);
    });
}

std::string TGameConfig::BeforeSaveData(const std::string&) {
    isChangedByHand =
        std::any_of(Params.begin(), Params.end(), [](const auto& param) { return param->Modified(); });
    return "";
}

std::string TGameConfig::AfterCommitData() {
    if (!isChangedByHand) return "";
    StorePresetMarker(MARKER, CUSTOM_SETTINGS);
    ShowPreset(CUSTOM_SETTINGS);
    return "";
}
