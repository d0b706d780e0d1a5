#include "artwork/screen_keys.h"

#include <cstring>

#include "artwork/icons.h"

namespace {

struct KeyFace {
    const char* name;
    KeyShape shape;
    Icon icon = Icon::None;
    double iconY = 0;  // below the top of the rectangle
};

constexpr KeyShape DARK_KEY{KeyKind::Dark, 2, 7, 3};
constexpr KeyShape SIDE_KEY{KeyKind::Dark, 1, 7, 2.5};
constexpr KeyShape LIGHT_KEY{KeyKind::Light, 2, 7, 3};
constexpr KeyShape LIGHT_LINE{KeyKind::Light, 1, 7, 2.5};
constexpr KeyShape TRACK_BAND{KeyKind::Switch, 3, 26, 3};

constexpr KeyFace FACES[] = {
    {"btnHelp", {KeyKind::Dark, 3, 7, 3}, Icon::Question, 28},
    {"btnStart", {KeyKind::Light, 3, 7, 3}, Icon::Start, 29},
    {"btnLang", {KeyKind::Light, 1, 5, 2.5}},
    {"btnDenomiLimits", LIGHT_LINE},
    {"btnDenomi", LIGHT_LINE},
    {"btnShowChipsTransparent", LIGHT_LINE},
    {"btnShowPossibleWins", LIGHT_LINE},
    {"btnLock", DARK_KEY},
    {"btnStatistics", DARK_KEY},
    {"btnPay", DARK_KEY},
    {"btnNeighb", SIDE_KEY, Icon::Neighbours, 26},
    {"btnTrack", SIDE_KEY, Icon::Racetrack, 27},
    {"btnTrackToTable", SIDE_KEY, Icon::Table, 27},
    {"btnRepeat", SIDE_KEY, Icon::Repeat, 32},
    {"btnUndo", SIDE_KEY, Icon::Undo, 32},
    {"btnAdditionalBlackLeft", {KeyKind::Black, 3, 7, 3}},
    {"btnAdditionalBlackRight", {KeyKind::Black, 3, 7, 3}},
    {"btnAdditionalRedLeft", {KeyKind::Red, 3, 7, 3}},
    {"btnAdditionalRedRight", {KeyKind::Red, 3, 7, 3}},
    {"btnSeries58Track", TRACK_BAND},
    {"btnOrphansTrack", TRACK_BAND},
    {"btnBigSeriesTrack", TRACK_BAND},
    {"btnBigSeries", LIGHT_KEY, Icon::DoubleZero, 73},
    {"btnSeries58", LIGHT_KEY, Icon::SingleZero, 73},
    {"btnOrphans", LIGHT_KEY, Icon::Dots, 66},
    {"btnMax", LIGHT_KEY, Icon::Crown, 66},
    {"btnWideBet0", LIGHT_KEY},
    {"btnWideBet1", LIGHT_KEY},
    {"btnWideBet2", LIGHT_KEY},
    {"btnWideBet4", LIGHT_KEY},
    {"btnPresets", DARK_KEY, Icon::Up, 22},
    {"btnMem", LIGHT_KEY, Icon::Bookmark, 34},
    {"btnPresetsClose", DARK_KEY, Icon::Down, 22},
    {"btnFinali", DARK_KEY},
    {"btnRedSplit", {KeyKind::Red, 2, 7, 3}},
    {"btnBlackSplit", {KeyKind::Black, 2, 7, 3}},
    {"btnHotNumbers", DARK_KEY},
    {"btnRedSnake", {KeyKind::Red, 2, 7, 3}},
    {"btnPrisonBets", LIGHT_KEY},
    {"btnMagicRing", LIGHT_KEY},
    {"btnColdNumbers", DARK_KEY},
};

const KeyFace* FaceOf(const char* name) {
    for (const KeyFace& face : FACES)
        if (std::strcmp(face.name, name) == 0) return &face;
    return nullptr;
}

Color IconColor(const TButtonPlace& place, const KeyShape& shape, KeyLook look) {
    if (std::strcmp(place.name, "btnStart") == 0 && look == KeyLook::Pressed) return {0x3A2405};
    const Color caption = shape.kind == KeyKind::Light ? DARK_CAPTION : LIGHT_CAPTION;
    return CaptionColor(caption, look);
}

// Two places on one key: the lit half says whether a touch paints bets or drags them.
void PaintBetModeKey(Canvas& canvas, const Box& box, KeyLook look) {
    const bool disabled = look == KeyLook::Disabled;
    PaintKey(canvas, box, {KeyKind::Switch, 2, 7, 3}, disabled ? look : KeyLook::Normal);
    if (!disabled) {
        const bool dragging = look == KeyLook::Pressed;
        canvas.Rounded({box.x + 6, box.y + (dragging ? 50 : 9), box.width - 12, 36}, 5).KeepPath();
        canvas.Fill({0x6E430B});
        canvas.Stroke(ACCENT, 2);
    }
    for (int i = 0; i < 3; ++i)
        canvas.Circle(box.x + 73 + 6.5 * i, box.y + 26.5, 2.2).Fill(CaptionColor(WHITE, look));
}

// The latched repeat key goes on by itself: its arrow is lit, and stands above two lines of text.
void PaintLatchedRepeat(Canvas& canvas, const Box& box) {
    PaintCloth(canvas, box);
    PaintKey(canvas, box, SIDE_KEY, KeyLook::Pressed);
    PaintIcon(canvas, Icon::Repeat, box.CentreX(), box.y + 26, ACCENT);
    canvas.Circle(box.CentreX(), box.y + 27, 3).Fill(ACCENT);
}

}  // namespace

void PaintScreenKey(Canvas& canvas, const TButtonPlace& place, KeyLook look) {
    if (std::strcmp(place.name, "btnBetMode") == 0) return PaintBetModeKey(canvas, place.area, look);
    const KeyFace* face = FaceOf(place.name);
    if (!face) return;
    PaintKey(canvas, place.area, face->shape, look);
    PaintIcon(canvas, face->icon, Box(place.area).CentreX(), place.area.y + face->iconY,
              IconColor(place, face->shape, look));
}

void PaintScreenKeys(Canvas& canvas, SkinLook look, TScreenView view) {
    for (const TButtonPlace& place : BUTTON_PLACES)
        if (place.view == view || place.view == TScreenView::Both)
            PaintScreenKey(canvas, place, KeyLookOf(look));
    // The repeat key is always cut out of the table skins, which leaves its place on the racetrack's free.
    if (view == TScreenView::Track && look == SkinLook::DisableWin)
        PaintLatchedRepeat(canvas, ButtonPlace("btnRepeat").area);
}
