#include "variants/station-1024/artwork/player_screen.h"

#include "artwork/player_screen.h"
#include "variants/station-1024/artwork/board_cloth.h"
#include "variants/station-1024/artwork/lamps.h"
#include "variants/station-1024/artwork/screen_keys.h"
#include "variants/station-1024/artwork/subjects.h"

namespace screen1024 {
namespace {

constexpr Box HEADER{0, 0, 1024, 284};
constexpr Box JACKPOT_WELL{82, 158, 293, 62};
constexpr Box JACKPOT_BAND{82, 199, 293, 21};
constexpr Box AMOUNTS_WELL{491, 14, 211, 206};
constexpr Box CHIPS_WELL{507, 680, 510, 76};
constexpr Box FOOTER{0, 748, 1024, 20};
constexpr Color CHIP_TRAY{0x0B1724};
constexpr Color MIDDLE_BRASS{0x8B7346};

void PaintWheelWindow(Canvas& canvas) {
    PaintWell(canvas, LAST_WIN_WELL, 10);
    {
        canvas.Rounded(
            {LAST_WIN_WELL.x + 7, LAST_WIN.y + 2.0, LAST_WIN_WELL.width - 14, LAST_WIN.height - 7.0},
            5);  // a number covers it
        const Canvas::Clip clip(canvas);
        PaintWheel(canvas, {LAST_WIN_WELL.CentreX(), LAST_WIN_WELL.y + 212}, 200);
        canvas.Rectangle(LAST_WIN_WELL)
            .FillDown(LAST_WIN_WELL.y, LAST_WIN_WELL.height, {{0.6, LACQUER.At(0)}, {0.95, LACQUER}});
        canvas.Rectangle(LAST_WIN_WELL)
            .FillAcross(LAST_WIN_WELL.x + 7, LAST_WIN_WELL.Right() - 7,
                        {{0, LACQUER}, {0.12, LACQUER.At(0)}, {0.88, LACQUER.At(0)}, {1, LACQUER}});
    }
}

// Where a station without a jackpot has room for its name.
void PaintTitle(Canvas& canvas, bool doubleZero) {
    PaintJackpotWell(canvas);
    const double x = JACKPOT_WELL.CentreX();
    canvas.Text("ROULETTE", Face::Engraved, 32, BRASS_LETTERS, x, 179, Align::Centre, 6);
    canvas.Text(doubleZero ? "DOUBLE ZERO" : "SINGLE ZERO", Face::Heavy, 12, BLACK, x, 209, Align::Centre, 4);
}

// The amounts are white here, so their windows are dark.
void PaintAmountWindows(Canvas& canvas) {
    PaintWell(canvas, AMOUNTS_WELL, 10);
    const double row = (BALANCE.height - 2 * BALANCE_MARGIN) / BALANCE_ROWS;
    for (int i = 1; i < BALANCE_ROWS; i += 2) {
        const Box window{BALANCE.x - 7.0, BALANCE.y + BALANCE_MARGIN + i * row - 1, BALANCE.width + 14.0,
                         row + 4};
        canvas.Rounded(window, 5).FillDown(window.y, window.height,
                                           {{0, CLOTH_RIM}, {0.25, CLOTH}, {1, CLOTH_CENTRE}});
        canvas.Hairline(window, 5, BRASS.At(0.7));
    }
}

// A touch on the last numbers opens the statistics: their well has a key's edge.
void PaintHistoryWell(Canvas& canvas) {
    const Box well = Box{STATISTICS_KEY.x - 3.0, 14, STATISTICS_KEY.width + 2.0, STATUS_WELL.Bottom() - 14};
    canvas.Rounded(well, 9).Fill(ACCENT);
    const Box face{well.x, well.y, well.width, well.height - 2.5};
    canvas.Rounded(face, 9).Fill(LACQUER);
    canvas.Hairline(face, 9, BRASS_QUIET);
}

void PaintHeader(Canvas& canvas, bool doubleZero, SkinLook look) {
    PaintWalnut(canvas, HEADER);
    canvas.Rectangle({0, HEADER.Bottom() - 1, HEADER.width, 1}).Fill(BRASS);
    PaintHistoryWell(canvas);
    PaintWheelWindow(canvas);
    PaintTitle(canvas, doubleZero);
    PaintAmountWindows(canvas);
    PaintStatusWell(canvas, look == SkinLook::Normal);
    PaintStartWheel(canvas, doubleZero);
}

// Lines of text run close above and below the bottom row, so the keys there leave some of their places free.
Box FaceOf(const TScreenArea& key) {
    if (key == START_KEY) return Box{WHEEL_CENTRE.x, WHEEL_CENTRE.y, 0, 0}.Inside(-START_KEY_RADIUS);
    Box face = key;
    if (key.y > NOTICE_LINE.y) return {face.x, face.y + 1, face.width, face.height - 4};
    if (face.Bottom() > NOTICE_LINE.y) face.height -= 2;
    return face;
}

void PaintKeys(Canvas& canvas, bool doubleZero, TScreenView view, KeyLook look) {
    const bool isTrack = view == TScreenView::Track;
    for (const TKeyPlace& key : Keys(doubleZero)) {
        if (key.view != view && key.view != TScreenView::Both) continue;
        PaintScreenKey(canvas, key.id, FaceOf(key.area), doubleZero, look,
                       isTrack ? KeySide::Track : KeySide::Table);
    }
    if (isTrack)
        for (const TWideBetPlace& key : WIDE_BET_KEYS)
            PaintWideBetKey(canvas, key.neighbours, FaceOf(key.area), look);
    int level = 0;
    for (const TChipKeyPlace& key : CHIP_KEYS)
        PaintChipKey(canvas, level++,
                     {double(key.area.x + key.area.width / 2 + key.captionOffset.x),
                      double(key.area.y + key.area.height / 2 + key.captionOffset.y)},
                     look);
}

}  // namespace

void PaintStatusWell(Canvas& canvas, bool isTimeLeft) {
    PaintWell(canvas, STATUS_WELL, 8);
    PaintTimeBar(canvas, isTimeLeft, {TIME_BAR.x + 5.0, TIME_BAR.y + 10.0, TIME_BAR.width - 10.0, 13});
}

void PaintJackpotWell(Canvas& canvas) {
    PaintWell(canvas, JACKPOT_WELL, 8);
    canvas.Rounded(JACKPOT_WELL.Inside(1), 7);
    const Canvas::Clip clip(canvas);
    canvas.Rectangle(JACKPOT_BAND).Fill(MIDDLE_BRASS);
}

void PaintPlayerScreen(Canvas& canvas, bool doubleZero, TScreenView view, SkinLook look) {
    PaintCloth(canvas, SCREEN, LIGHT);
    PaintHeader(canvas, doubleZero, look);
    (view == TScreenView::Table ? PaintTable : PaintRacetrack)(canvas, doubleZero, look);
    canvas.Rectangle(FOOTER).FillDown(FOOTER.y, FOOTER.height, {{0, BLACK.At(0)}, {0.25, BLACK.At(0.5)}});
    PaintWell(canvas, CHIPS_WELL, 12, CHIP_TRAY);
    PaintKeys(canvas, doubleZero, view, KeyLookOf(look));
}

Pictures ScreenSkins() {
    constexpr struct {
        const char* suffix;
        SkinLook look;
    } looks[] = {{"1024_normal.png", SkinLook::Normal},
                 {"1024_hover.png", SkinLook::Hover},
                 {"1024_disable_win.png", SkinLook::DisableWin}};
    Pictures pictures;
    for (const bool doubleZero : {false, true})
        for (const TScreenView view : {TScreenView::Table, TScreenView::Track})
            for (const auto& skin : looks)
                pictures.push_back({std::string(doubleZero ? "00_" : "") +
                                        (view == TScreenView::Table ? "Screen" : "Track") + skin.suffix,
                                    SCREEN.width, SCREEN.height, Cut::None, [=](Canvas& canvas) {
                                        PaintPlayerScreen(canvas, doubleZero, view, skin.look);
                                    }});
    return pictures;
}

}  // namespace screen1024
