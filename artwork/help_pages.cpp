#include <cmath>

#include "artwork/chips.h"
#include "artwork/help_parts.h"
#include "artwork/icons.h"
#include "artwork/numbers.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"
#include "artwork/racetrack_cloth.h"
#include "artwork/screen_keys.h"
#include "artwork/table_cloth.h"

// The game explained to its player, a screen to a page.

namespace {

constexpr double MARGIN = 40;
constexpr double TOP = 104;

constexpr double HEADING = 25;
constexpr double TEXT = 19;

// Inside the places where the program expects the finger.
constexpr Box PREVIOUS_KEY{404, 908, 198, 86};
constexpr Box NEXT_KEY{682, 908, 198, 86};
constexpr Box CLOSE_KEY{1072, 908, 198, 86};

void PaintPageKey(Canvas& canvas, const Box& box, const char* caption, Icon icon, bool enabled) {
    const KeyLook look = enabled ? KeyLook::Normal : KeyLook::Disabled;
    PaintKey(canvas, box, {KeyKind::Dark, 3, 8, 3}, look);
    const Color color = enabled ? WHITE : DISABLED_CAPTION;
    const bool forward = icon == Icon::Forward;
    PaintIcon(canvas, icon, forward ? box.Right() - 32 : box.x + 32, box.CentreY() - 1, color);
    canvas.Text(caption, Face::App, 21, color, box.CentreX() + (forward ? -12 : 14), box.CentreY() - 1);
}

void PaintPageFrame(Canvas& canvas, int page, const char* title) {
    PaintCloth(canvas, {0, 0, 1280, 1024});
    PaintWalnut(canvas, {0, 0, 1280, 76});
    canvas.Rectangle({0, 76, 1280, 1.5}).Fill(BRASS);
    canvas.Text("ROULETTE", Face::Engraved, 32, BRASS_LETTERS, MARGIN, 38, Align::Left, 6);
    canvas.Text(title, Face::Heavy, 30, DISPLAY, 640, 38);
    canvas.Text(HelpPageNumber(page), Face::App, 20, BRASS_LETTERS, 1240, 38, Align::Right);
    PaintPageKey(canvas, PREVIOUS_KEY, "Previous", Icon::Back, page > 0);
    PaintPageKey(canvas, NEXT_KEY, "Next", Icon::Forward, page + 1 < HELP_PAGES);
    PaintPageKey(canvas, CLOSE_KEY, "To the game", Icon::Close, true);
}

void PaintChipWith(Canvas& canvas, Point centre, int level, const std::string& text) {
    PaintPlacedChip(canvas, centre.x - 21, centre.y - 21, level, false);
    canvas.Text(text, Face::Condensed, 20, BLACK, centre.x, centre.y);
}

Point ChipOnGrid(int column, int row) {
    const Box area = TableGridArea(column, row);
    return {area.CentreX(), area.CentreY()};
}

Point ChipOn(TScreenPoint cell) {
    for (const TTableSpotPlace& spot : TABLE_SPOT_PLACES)
        if (spot.cell.x == cell.x && spot.cell.y == cell.y)
            return {double(spot.chipCentre.x), double(spot.chipCentre.y)};
    return ChipOnGrid(cell.x, cell.y);
}

// As it looks in the game, where the program writes the caption.
void PaintCaptionedKey(Canvas& canvas, const TButtonPlace& place, const std::string& line,
                       const std::string& secondLine) {
    PaintScreenKey(canvas, place, KeyLook::Normal);
    const Box box = place.area;
    const double x = box.CentreX();
    const double y = box.CentreY() + place.captionOffsetY;
    const double apart = secondLine.empty() ? 0 : place.font.size * 0.58;
    const Color color{static_cast<unsigned>(place.color)};
    canvas.Text(line, Face::App, place.font.size, color, x, y - apart);
    canvas.Text(secondLine, Face::App, place.secondLineSize, color, x, y + apart);
}

// ---- how a game goes

// With the values that a station has until its casino sets others.
void PaintChipKey(Canvas& canvas, int level, bool isChosen) {
    constexpr const char* VALUES[CHIP_LEVELS] = {"X", "1", "2", "5", "10", nullptr};
    PaintChipButton(canvas, level, isChosen);
    if (VALUES[level]) {
        canvas.Text(VALUES[level], level ? Face::Condensed : Face::Heavy, level ? 32 : 27, BLACK, 48, 49);
        return;
    }
    canvas.Text("max", Face::App, 18, BLACK, 48, 40);
    canvas.Text("bet", Face::App, 16, BLACK, 48, 58);
}

void PaintChipChoice(Canvas& canvas, const Box& frame) {
    PaintWell(canvas, frame, 8);
    for (int level = 0; level < CHIP_LEVELS; ++level) {
        const Canvas::Moved moved(canvas, frame.x + 6 + level * 85, frame.CentreY() - 50);
        PaintChipKey(canvas, level, level == 3);
    }
}

void PaintFirstBets(Canvas& canvas, const Box& frame) {
    PaintScreenPiece(canvas, frame, {415, 580}, 1, [&] {
        PaintCloth(canvas, {0, 434, 1280, 590});
        PaintTable(canvas, SkinLook::Normal);
        PaintChipWith(canvas, ChipOnGrid(6, 3), 3, "5");
        PaintChipWith(canvas, ChipOnGrid(9, 3), 3, "5");
        PaintChipWith(canvas, ChipOnGrid(11, 2), 3, "5");
    });
}

void PaintTimeLeft(Canvas& canvas, const Box& frame) {
    PaintWell(canvas, frame, 8);
    const Box plate{frame.x + 20, frame.y + 18, frame.width - 40, 31};
    PaintPlate(canvas, plate, 4);
    canvas.Text("Place your bets", Face::App, 20, BLACK, plate.CentreX(), plate.CentreY());

    const Box bar{plate.x, plate.Bottom() + 10, plate.width, 16};
    const Box whole = TIME_BAR_AREA;
    for (const bool full : {false, true}) {
        canvas.Rectangle({bar.x, bar.y, full ? bar.width * 0.6 : bar.width, bar.height});
        const Canvas::Clip part(canvas);
        const Canvas::Moved moved(canvas, bar.x, bar.y);
        cairo_scale(canvas.Context(), bar.width / whole.width, bar.height / whole.height);
        cairo_translate(canvas.Context(), -whole.x, -whole.y);
        PaintTimeBar(canvas, full);
    }
    TButtonPlace start = ButtonPlace("btnStart");
    start.area.x = static_cast<int>(frame.CentreX()) - start.area.width / 2;
    start.area.y = static_cast<int>(bar.Bottom()) + 18;
    PaintScreenKey(canvas, start, KeyLook::Pressed);
}

void PaintWonNumber(Canvas& canvas, const Box& frame) {
    PaintScreenPiece(canvas, frame, {595, 580}, 1, [&] {
        PaintCloth(canvas, {0, 434, 1280, 590});
        PaintTable(canvas, SkinLook::Normal);
        const TScreenArea won{550, 535, 90, 90};
        canvas.Rectangle(won);
        const Canvas::Clip clip(canvas);
        PaintTable(canvas, SkinLook::DisableWin);
    });
}

void PaintGamePage(Canvas& canvas) {
    const struct {
        const char* heading;
        const char* text;
        void (*paint)(Canvas&, const Box&);
    } steps[] = {
        {"Choose a chip",
         "The chosen chip has an amber ring. The chip \"max bet\" stakes the whole limit of the place that "
         "you touch, or all your credit if that is less. With the X, touch a bet to remove it.",
         PaintChipChoice},
        {"Touch the cloth",
         "A touch puts your chip on a number, on the line between numbers or on one of the fields around "
         "them. Every further touch adds one more. Some places take a higher minimum at once.",
         PaintFirstBets},
        {"Watch the amber bar",
         "It shows how much time is left for bets. When you are ready, press the bright key with the arrow. "
         "When the bar is empty, the ball decides.",
         PaintTimeLeft},
        {"See what you have won",
         "The winning number lights up, and so does every chip that won. Your win is counted up at the top "
         "right and added to your credit. A jackpot may come on top: at random, or when the number in its "
         "ball wins with your bet on it.",
         PaintWonNumber},
    };
    constexpr double WIDTH = 590, HEIGHT = 382;
    for (int i = 0; i < 4; ++i) {
        const Box panel{MARGIN + (i % 2) * (WIDTH + 20), TOP + (i / 2) * (HEIGHT + 14), WIDTH, HEIGHT};
        PaintPanel(canvas, panel, 12);
        canvas.Circle(panel.x + 42, panel.y + 41, 19).Fill(BRASS_PLATE);
        canvas.Text(std::to_string(i + 1), Face::Heavy, 24, INK, panel.x + 42, panel.y + 41);
        canvas.Text(steps[i].heading, Face::Heavy, HEADING, HEADING_COLOR, panel.x + 76, panel.y + 41,
                    Align::Left);
        const Box picture{panel.x + 28, panel.y + 76, WIDTH - 56, 170};
        steps[i].paint(canvas, picture);
        canvas.Paragraph(steps[i].text, Face::App, TEXT, TEXT_COLOR, picture.x, picture.Bottom() + 18,
                         picture.width);
    }
}

// ---- what can be bet on, and what it pays

void PaintBetsPage(Canvas& canvas) {
    const std::vector<HelpBet> bets = HelpBets(true);
    constexpr double SCALE = 0.9;
    {
        const Canvas::Moved moved(canvas, 640 - 640 * SCALE, TOP + 14 - 427 * SCALE);
        cairo_scale(canvas.Context(), SCALE, SCALE);
        PaintTable(canvas, SkinLook::Normal);
        for (const auto& bet : bets) PaintChipWith(canvas, ChipOn(bet.cell), 1, bet.letter);
    }
    constexpr double WIDTH = 394, HEIGHT = 84, LEGEND_TOP = 568;
    for (int i = 0; i < 9; ++i) {
        const auto& bet = bets[i];
        const Box panel{MARGIN + (i / 3) * (WIDTH + 9), LEGEND_TOP + (i % 3) * (HEIGHT + 8), WIDTH, HEIGHT};
        PaintPanel(canvas, panel, 10);
        PaintChipWith(canvas, {panel.x + 38, panel.CentreY()}, 1, bet.letter);
        canvas.Text(bet.name, Face::Heavy, 21, DISPLAY, panel.x + 72, panel.y + 28, Align::Left);
        canvas.Text(bet.covers, Face::App, 16, TEXT_COLOR, panel.x + 72, panel.y + 57, Align::Left);
        canvas.Text(bet.pays, Face::Heavy, 26, BRASS_LETTERS, panel.Right() - 20, panel.y + 28, Align::Right);
    }
    canvas.Text("You keep the stake of every bet that wins. 0 and 00 lose the bets G, H and I.", Face::App,
                TEXT, TEXT_COLOR, 640, 869);
}

// ---- the racetrack

void PaintRacetrackPage(Canvas& canvas) {
    constexpr double SCALE = 0.8;
    {
        const Canvas::Moved moved(canvas, MARGIN - 96 * SCALE, TOP + 10 - 440 * SCALE);
        cairo_scale(canvas.Context(), SCALE, SCALE);
        PaintRacetrack(canvas, SkinLook::Normal);
        PaintCaptionedKey(canvas, ButtonPlace("btnSeries58Track"), "SINGLE ZERO GAME", "");
        PaintCaptionedKey(canvas, ButtonPlace("btnOrphansTrack"), "ORPHANS", "");
        PaintCaptionedKey(canvas, ButtonPlace("btnBigSeriesTrack"), "DOUBLE ZERO GAME", "");
        PaintChipWith(canvas, {1153, 649}, 2, "2");
        PaintChipWith(canvas, {761, 521}, 3, "5");
    }
    const double textLeft = 940, textWidth = 1240 - textLeft;
    double y = TOP + 12;
    const struct {
        const char* heading;
        const char* text;
    } notes[] = {
        {"The numbers as on the wheel",
         "TRACK LAYOUT brings the racetrack, TABLE VIEW the table. Your bets stay."},
        {"A number and its neighbors",
         "Choose +1, +2 or +4 and touch a number: that many neighbors on each side are bet on with it."},
        {"Two at once", "Touch the inner end of the line between two numbers: one chip covers both."},
    };
    for (const auto& note : notes) {
        canvas.Text(note.heading, Face::Heavy, 20.5, HEADING_COLOR, textLeft, y + 10, Align::Left);
        y = canvas.Paragraph(note.text, Face::App, 17.5, TEXT_COLOR, textLeft, y + 28, textWidth) + 16;
    }

    const struct {
        const char* heading;
        const char* chips;
        const char* text;
    } games[] = {
        {"SINGLE ZERO GAME", "7 chips here, 10 on the table",
         "The part of the wheel around 0:\n16–4, 23–35, 14–2, 0, 28–9, 26–30 and 11–7"},
        {"ORPHANS", "6 chips here, 4 on the table",
         "Both sides of the wheel (on the table without 31 and 34):\n33–21, 6–18, 31–19, 20–32, 17–5 and "
         "22–34"},
        {"DOUBLE ZERO GAME", "7 chips here, 9 on the table",
         "The part of the wheel around 00:\n8–12, 29–25, 10–27, 00, 1–13, 36–24 and 3–15"},
        {"REDS and BLACKS", "6 chips",
         "The six red or the six black numbers on the left or right side of the wheel"},
    };
    constexpr double WIDTH = 595, HEIGHT = 146, GAMES_TOP = 556;
    for (int i = 0; i < 4; ++i) {
        const Box panel{MARGIN + (i % 2) * (WIDTH + 10), GAMES_TOP + (i / 2) * (HEIGHT + 10), WIDTH, HEIGHT};
        PaintPanel(canvas, panel, 12);
        canvas.Text(games[i].heading, Face::Heavy, 23, HEADING_COLOR, panel.x + 28, panel.y + 38,
                    Align::Left);
        canvas.Text(games[i].chips, Face::App, TEXT, DISPLAY, panel.Right() - 28, panel.y + 38, Align::Right);
        canvas.Paragraph(games[i].text, Face::App, TEXT, TEXT_COLOR, panel.x + 28, panel.y + 68, WIDTH - 56);
    }
}

// ---- the keys

Box PaintKeyRow(Canvas& canvas, int index, const char* name, const char* text) {
    constexpr double WIDTH = 595, HEIGHT = 108;
    const Box row{MARGIN + (index % 2) * (WIDTH + 10), TOP - 6 + (index / 2) * (HEIGHT + 6), WIDTH, HEIGHT};
    PaintPanel(canvas, row, 10);
    canvas.Text(name, Face::Heavy, 21, HEADING_COLOR, row.x + 142, row.y + 25, Align::Left);
    canvas.Paragraph(text, Face::App, 16.5, TEXT_COLOR, row.x + 142, row.y + 42, WIDTH - 142 - 14);
    return row;
}

void PaintKeysPage(Canvas& canvas) {
    constexpr struct {
        const char* key;
        const char* caption;
        const char* secondLine;
        const char* name;
        const char* text;
    } KEYS[] = {
        {"btnRepeat", "REPEAT", "", "Repeat",
         "Places the bets of your last game again, or doubles those on the table. Hold it to repeat every "
         "game."},
        {"btnUndo", "UNDO", "", "Undo", "Takes back your last step, then the one before."},
        {"btnNeighb", "NEIGHBOR", "BET", "Neighbor bet",
         "Bets on the wheel's neighbors of the number you touched last. Press again within a second for the "
         "next two."},
        {"btnMax", "CROWN", "", "Crown",
         "The number you touched last, with every line and corner around it."},
        {"btnBigSeries", "DOUBLE", "ZERO GAME", "Parts of the wheel",
         "Places 9 chips on the numbers around 00, 10 on those around 0, or 4 on the orphans between them."},
        {"btnMem", "MEMORY", "", "Memory",
         "Remembers the bets on the table. On an empty table it places them again."},
        {"btnPresets", "PRESETS", "", "Presets",
         "Ready-made bets: final digits, splits, snakes, hot and cold numbers."},
        {"btnBetMode", "", "", "Paint, drag & drop",
         "Paint: every place that your finger slides over gets a chip. Drag & drop: hold a bet, then pull it "
         "to another place."},
        {"btnShowChipsTransparent", "HIDE CHIPS", "", "Hide chips",
         "Lets the numbers under your chips show through for a while."},
        {"btnShowPossibleWins", "SHOW WINS", "", "Show wins",
         "Writes on every number what you win when it comes."},
        {"btnLock", "Lock", "", "Lock", "Press twice to reserve your place. An attendant opens it again."},
        {"btnPay", "Cash Out", "", "Cash out", "Pays out your credit, while you have no bet on the table."},
    };
    constexpr int KEY_WIDTH = 108;
    for (int i = 0; i < 12; ++i) {
        const auto& key = KEYS[i];
        const Box row = PaintKeyRow(canvas, i, key.name, key.text);
        TButtonPlace place = ButtonPlace(key.key);
        if (place.area.width > KEY_WIDTH) {
            place.area.width = KEY_WIDTH;
            place.font.size = 15;
        }
        place.area.x = static_cast<int>(row.x) + 70 - place.area.width / 2;
        place.area.y = static_cast<int>(row.CentreY()) - place.area.height / 2;
        PaintCaptionedKey(canvas, place, key.caption, key.secondLine);
        if (std::string(key.key) == "btnBetMode") {
            canvas.Text("PAINT", Face::App, 16, WHITE, row.x + 62, row.CentreY() - 22);
            canvas.Text("DRAG&DROP", Face::App, 12, WHITE, row.x + 70, row.CentreY() + 20);
        }
    }

    const Box history = PaintKeyRow(
        canvas, 12, "A marked last number",
        "You bet in that game. A touch places the same bets again, in place of those on the table.");
    {
        const Canvas::Moved moved(canvas, history.x + 70 - 26, history.CentreY() - 26);
        PaintHistoryTile(canvas, TNumberColor::Red, false, true);
        canvas.Text("23", Face::Condensed, 26, NUMERAL, 26.5, 26);
    }
    const Box chip = PaintKeyRow(canvas, 13, "The chosen chip, pressed again",
                                 "Bets once more where you touched last. The X takes that bet away, and next "
                                 "all bets, until the ball is thrown.");
    const Canvas::Moved moved(canvas, chip.x + 70 - 48, chip.CentreY() - 49);
    PaintChipKey(canvas, 3, true);
}

void PaintHelp(Canvas& canvas) {
    PaintHelpPages(canvas, {0, 0, 1280, 1024},
                   {PaintPageFrame, PaintGamePage, PaintBetsPage, PaintRacetrackPage, PaintKeysPage});
}

}  // namespace

// 11 is the language that every other falls back to.
Pictures HelpPages() {
    return {{"00_Help_11.png", 1280, HELP_PAGES * 1024, Cut::None, PaintHelp}};
}
