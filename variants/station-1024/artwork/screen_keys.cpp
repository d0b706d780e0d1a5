#include "variants/station-1024/artwork/screen_keys.h"

#include <cmath>

#include "artwork/chips.h"
#include "artwork/icons.h"
#include "variants/station-1024/artwork/lamps.h"
#include "variants/station-1024/artwork/wheel_parts.h"
#include "variants/station-1024/board_places.h"

namespace screen1024 {
namespace {

constexpr KeyShape SIDE_KEY{KeyKind::Dark, 2, 7, 2.5};
constexpr KeyShape ROW_KEY{KeyKind::Light, 1, 7, 2.5};
constexpr KeyShape LINE_KEY{KeyKind::Switch, 1, 6, 2.5};

constexpr double WORD_SIZE = 13.5;
constexpr double WORD_LINE = 13;
constexpr Color LIGHT_WORDS{0xE6E6E6};

struct KeyFace {
    const char* id;
    KeyShape shape;
    Icon icon = Icon::None;
    const char* words = "";  // a blank begins a new line
};

constexpr KeyFace FACES[] = {
    {"btnHelp", LINE_KEY},
    {"btnLock", LINE_KEY},
    {"btnLang", LINE_KEY},
    {"btnRepeat", SIDE_KEY, Icon::Repeat, "REPEAT"},
    {"btnClear", SIDE_KEY, Icon::Close, "CLEAR"},
    {"btnNeighb", SIDE_KEY, Icon::Neighbours, "NEIGHBOR BET"},
    {"btnTrack", SIDE_KEY, Icon::Racetrack, "TRACK LAYOUT"},
    {"btnMax", ROW_KEY, Icon::Crown, "CROWN"},
    {"btnMem", ROW_KEY, Icon::Bookmark, "MEMORY"},
    {"btnPay", {KeyKind::Dark, 1, 7, 2.5}, Icon::Up, "CASH OUT"},
};
constexpr KeyFace TO_TABLE{"btnTrack", SIDE_KEY, Icon::Table, "TABLE VIEW"};

Color InkOf(const KeyShape& shape, KeyLook look) {
    if (look == KeyLook::Disabled) return {0x1C2836};
    return shape.kind == KeyKind::Light ? DARK_CAPTION : LIGHT_WORDS;
}

// Answers the middle of the room above them.
Point PaintWords(Canvas& canvas, const std::string& words, const Box& box, Color ink) {
    const size_t blank = words.find(' ');
    const double last = box.Bottom() - 13;
    if (blank == std::string::npos) {
        canvas.Text(words, Face::Condensed, WORD_SIZE, ink, box.CentreX(), last - 3);
        return {box.CentreX(), box.y + box.height * 0.35};
    }
    canvas.Text(words.substr(0, blank), Face::Condensed, WORD_SIZE, ink, box.CentreX(), last - WORD_LINE);
    canvas.Text(words.substr(blank + 1), Face::Condensed, WORD_SIZE, ink, box.CentreX(), last);
    return {box.CentreX(), (box.y + last - WORD_LINE) / 2 - 0.5};
}

void PaintFace(Canvas& canvas, const KeyFace& face, const Box& box, KeyLook look) {
    PaintKey(canvas, box, face.shape, look);
    const Color ink = InkOf(face.shape, look);
    const Point sign = PaintWords(canvas, face.words, box, ink);
    const Canvas::Moved toSign(canvas, sign.x, sign.y);
    cairo_scale(canvas.Context(), 0.9, 0.9);
    PaintIcon(canvas, face.icon, 0, 0, ink);
}

// Its sign is the wheel with 0 at the top, thick where the bet lies.
void PaintWheelPartKey(Canvas& canvas, const WheelPart& part, const Box& box, bool doubleZero, KeyLook look) {
    PaintKey(canvas, box, ROW_KEY, look);
    const Color ink = InkOf(ROW_KEY, look);
    const Point sign = PaintWords(canvas, part.name, box, ink);
    const TPlaces<TPocketPlace>& pockets = Racetrack(doubleZero).pockets;
    const TNumberSet covered = NumbersOf(part.onTable, doubleZero);
    const double step = 2 * M_PI / pockets.size();
    canvas.Circle(sign.x, sign.y, 9.5).Stroke(ink.At(0.6), 1.3);
    for (size_t i = 0; i < pockets.size(); ++i) {
        const double from = -M_PI / 2 + (i - 0.5) * step;
        if (covered >> pockets[i].number & 1) canvas.RingSector(sign.x, sign.y, 7, 12, from, from + step);
    }
    canvas.Fill(ink);
}

void PaintDenominationKey(Canvas& canvas, const Box& box, KeyLook look) {
    PaintKey(canvas, box, {KeyKind::Light, 3, 41, 3}, look);
    canvas.Text("1 CREDIT", Face::Heavy, 11, InkOf(ROW_KEY, look), box.CentreX(), box.y + 26);
}

// The brightest key of the screen, in the middle of the wheel.
void PaintStartKey(Canvas& canvas, const Box& box, KeyLook look) {
    const double radius = box.width / 2;
    if (look == KeyLook::Disabled) {
        canvas.Circle(box.CentreX(), box.CentreY(), radius - 2).Fill({0x16222F});
        canvas.Hairline(box.Inside(2), radius, {0x2A3B4E});
    } else {
        PaintKey(canvas, box, {KeyKind::Light, 2, radius, 3}, KeyLook::Pressed);
        if (look == KeyLook::Pressed)
            canvas.Circle(box.CentreX(), box.CentreY(), radius - 4.5).Fill(WHITE.At(0.45));
    }
    const Color ink = look == KeyLook::Disabled ? Color{0x617B95} : Color{0x3A2405};
    const Canvas::Moved toMiddle(canvas, box.CentreX(), box.CentreY());
    cairo_scale(canvas.Context(), radius / START_KEY_RADIUS, radius / START_KEY_RADIUS);
    canvas.Text("START", Face::Heavy, 22, ink, 0, 26, Align::Centre, 2);
    cairo_scale(canvas.Context(), 1.6, 1.6);
    PaintIcon(canvas, Icon::Start, 0, -9, ink);
}

}  // namespace

void PaintScreenKey(Canvas& canvas, const std::string& id, const Box& box, bool doubleZero, KeyLook look,
                    KeySide side) {
    if (id == "btnStart") return PaintStartKey(canvas, box, look);
    if (id == "btnDenomi") return PaintDenominationKey(canvas, box, look);
    if (id == TO_TABLE.id && side == KeySide::Track) return PaintFace(canvas, TO_TABLE, box, look);
    for (const KeyFace& face : FACES)
        if (id == face.id) PaintFace(canvas, face, box, look);
    for (const WheelPart& part : WheelParts(doubleZero))
        if (id == part.key) PaintWheelPartKey(canvas, part, box, doubleZero, look);
}

void PaintWideBetKey(Canvas& canvas, int neighbours, const Box& box, KeyLook look) {
    PaintKey(canvas, box, ROW_KEY, look);
    canvas.Text("+" + std::to_string(neighbours), Face::Heavy, 26, InkOf(ROW_KEY, look), box.CentreX(),
                box.CentreY() - 1);
}

void PaintChipKey(Canvas& canvas, int level, Point centre, KeyLook look) {
    if (look == KeyLook::Pressed) canvas.Circle(centre.x, centre.y, 34).Fill(ACCENT);
    PaintChip(canvas, centre, 30, 4, ChipOfLevel(level));
    if (look == KeyLook::Disabled) canvas.Circle(centre.x, centre.y, 29).Fill({0x748CA4, 0.8});
}

}  // namespace screen1024
