#include "artwork/chips.h"
#include "artwork/help_parts.h"
#include "artwork/numbers.h"
#include "artwork/player_screen.h"
#include "variants/station-1024/artwork/board_cloth.h"
#include "variants/station-1024/artwork/chips.h"
#include "variants/station-1024/artwork/player_screen.h"
#include "variants/station-1024/artwork/screen_keys.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/artwork/wheel_parts.h"

// The game explained to its player, a screen to a page, for each wheel.
namespace screen1024 {
namespace {

constexpr Box BODY{20, 142, 984, 592};
constexpr double GAP = 8;
constexpr double HEADING = 20, TEXT = 16;

// One of the equal panels that fill an area, counted line by line.
Box PaintPanelOf(Canvas& canvas, const Box& area, int columns, int lines, int index) {
    const double width = (area.width + GAP) / columns, height = (area.height + GAP) / lines;
    const Box panel{area.x + index % columns * width, area.y + index / columns * height, width - GAP,
                    height - GAP};
    PaintPanel(canvas, panel, 10);
    return panel;
}

Box Below(double y) {
    return {BODY.x, y, BODY.width, BODY.Bottom() - y};
}

void PaintPageKey(Canvas& canvas, const Box& zone, const char* caption, bool enabled) {
    const Box box{zone.x, zone.y, zone.width - 3, zone.height};
    PaintKey(canvas, box, {KeyKind::Dark, 2, 6, 2.5}, enabled ? KeyLook::Normal : KeyLook::Disabled);
    canvas.Text(caption, Face::App, box.height > 40 ? 19 : 15, enabled ? WHITE : DISABLED_CAPTION,
                box.CentreX(), box.CentreY() - 1);
}

void PaintPageFrame(Canvas& canvas, int page, const char* title) {
    PaintCloth(canvas, SCREEN, LIGHT);
    PaintWalnut(canvas, {0, 0, SCREEN.width, HELP_PAGE.y - 1});
    canvas.Rectangle({0, HELP_PAGE.y - 1, SCREEN.width, 1.5}).Fill(BRASS);
    canvas.Text("ROULETTE", Face::Engraved, 26, BRASS_LETTERS, BODY.x + 8, 38, Align::Left, 6);
    canvas.Text(title, Face::Heavy, 36, DISPLAY, BODY.x + 8, 88, Align::Left);
    canvas.Text(HelpPageNumber(page), Face::App, 22, BRASS_LETTERS, HELP_NEXT_KEY.x - 24, 92, Align::Right);
    PaintPageKey(canvas, HELP_LAST_KEY, "Last page", page + 1 < HELP_PAGES);
    PaintPageKey(canvas, HELP_PREVIOUS_KEY, "Previous", page > 0);
    PaintPageKey(canvas, HELP_NEXT_KEY, "Next", page + 1 < HELP_PAGES);
    canvas.Text("Touch the page to go back to the game", Face::App, 17, ACCENT, BODY.CentreX(), 751);
}

void PaintChipWith(Canvas& canvas, Point centre, int level, const std::string& text, bool won = false) {
    PaintPlacedChip(canvas, centre, level, won);
    canvas.Text(text, Face::Condensed, 19, WHITE, centre.x, centre.y);
}

Point ChipOn(TScreenPoint cell, bool doubleZero) {
    for (const TTableSpotPlace& spot : TableSpots(doubleZero))
        if (spot.cell.x == cell.x && spot.cell.y == cell.y)
            return {double(spot.chipCentre.x), double(spot.chipCentre.y)};
    return {};
}

// With the values that a station has until its casino sets others.
void PaintValuedChip(Canvas& canvas, int level, Point centre, bool isChosen) {
    constexpr const char* VALUES[CHIP_LEVELS] = {"X", "1", "2", "5", "10", "max"};
    PaintChipKey(canvas, level, centre, isChosen ? KeyLook::Pressed : KeyLook::Normal);
    canvas.Text(VALUES[level], Face::Condensed, 23, BLACK, centre.x, centre.y);
}

// ---- how a game goes

void PaintChipChoice(Canvas& canvas, const Box& frame, bool) {
    PaintWell(canvas, frame, 8);
    for (int level = 0; level < CHIP_LEVELS; ++level)
        PaintValuedChip(canvas, level, {frame.CentreX() + (level - 2.5) * 72, frame.CentreY()}, level == 3);
}

void PaintFirstBets(Canvas& canvas, const Box& frame, bool doubleZero) {
    PaintScreenPiece(canvas, frame, {369, 376}, 1, [&] {
        PaintTable(canvas, doubleZero, SkinLook::Normal);
        for (const TScreenPoint cell : {TScreenPoint{6, 3}, {9, 3}, {11, 2}})
            PaintChipWith(canvas, ChipOn(cell, doubleZero), 3, "5");
    });
}

void PaintTimeLeft(Canvas& canvas, const Box& frame, bool doubleZero) {
    PaintWell(canvas, frame, 8);
    PaintScreenKey(canvas, "btnStart", {frame.Right() - 124, frame.CentreY() - 56, 112, 112}, doubleZero,
                   KeyLook::Normal);
    const Box bar{frame.x + 18, frame.CentreY() + 6, frame.width - 160, 14};
    canvas.Text("Place your bets", Face::App, 20, WHITE, bar.CentreX(), bar.y - 20);
    PaintTimeBar(canvas, false, bar);
    canvas.Rectangle({bar.x, bar.y, bar.width * 0.6, bar.height});
    const Canvas::Clip left(canvas);
    PaintTimeBar(canvas, true, bar);
}

void PaintWonNumber(Canvas& canvas, const Box& frame, bool doubleZero) {
    constexpr int WINNER = 17;
    PaintScreenPiece(canvas, frame, {511, 376}, 1, [&] {
        PaintTable(canvas, doubleZero, SkinLook::Normal);
        for (const TBoardButtonPlace& place : TableButtons(doubleZero)) {
            if (place.button != WINNER) continue;
            canvas.Rectangle(place.area);
            const Canvas::Clip clip(canvas);
            PaintTable(canvas, doubleZero, SkinLook::DisableWin);
        }
        PaintChipWith(canvas, ChipOn({11, 2}, doubleZero), 3, "5", true);
    });
}

void PaintGamePage(Canvas& canvas, bool doubleZero) {
    const struct {
        const char* heading;
        const char* text;
        void (*paint)(Canvas&, const Box&, bool);
    } steps[] = {
        {"Choose a chip",
         "The chosen chip has an amber ring. The chip \"max\" stakes the whole limit of the place that you "
         "touch, or all your credit if that is less. With the X, touch a bet to remove it.",
         PaintChipChoice},
        {"Touch the cloth",
         "A touch puts a chip on a number, a line or an outside field, raised to its minimum bet. If the "
         "chip comes as you press, holding or sliding your finger bets more.",
         PaintFirstBets},
        {"Watch the amber bar",
         "It shows how much time is left for bets. When you are ready, press START. When the bar is empty, "
         "the ball decides.",
         PaintTimeLeft},
        {"See what you have won",
         "Chips that won get an amber rim. Your win is added to your credit. A jackpot may come on top: "
         "at random, or when the number in its ball wins with your bet on it.",
         PaintWonNumber},
    };
    for (int i = 0; i < 4; ++i) {
        const Box panel = PaintPanelOf(canvas, BODY, 2, 2, i);
        canvas.Circle(panel.x + 36, panel.y + 32, 15).Fill(BRASS_PLATE);
        canvas.Text(std::to_string(i + 1), Face::Heavy, 19, INK, panel.x + 36, panel.y + 32);
        canvas.Text(steps[i].heading, Face::Heavy, HEADING + 2, HEADING_COLOR, panel.x + 62, panel.y + 32,
                    Align::Left);
        const Box picture{panel.x + 20, panel.y + 56, panel.width - 40, 152};
        steps[i].paint(canvas, picture, doubleZero);
        canvas.Paragraph(steps[i].text, Face::App, TEXT, TEXT_COLOR, picture.x, picture.Bottom() + 10,
                         picture.width);
    }
}

// ---- what can be bet on, and what it pays

void PaintBetsPage(Canvas& canvas, bool doubleZero) {
    const std::vector<HelpBet> bets = HelpBets(doubleZero);
    {
        constexpr double SCALE = 0.86;
        const Canvas::Moved moved(canvas, BODY.CentreX() - 510 * SCALE, BODY.y - 286 * SCALE);
        cairo_scale(canvas.Context(), SCALE, SCALE);
        PaintTable(canvas, doubleZero, SkinLook::Normal);
        for (const HelpBet& bet : bets) PaintChipWith(canvas, ChipOn(bet.cell, doubleZero), 1, bet.letter);
    }
    for (int i = 0; i < 9; ++i) {
        const HelpBet& bet = bets[static_cast<size_t>(i)];
        const Box panel = PaintPanelOf(canvas, {BODY.x, 484, BODY.width, 220}, 3, 3, i % 3 * 3 + i / 3);
        PaintChipWith(canvas, {panel.x + 30, panel.CentreY()}, 1, bet.letter);
        canvas.Text(bet.name, Face::Heavy, 18, DISPLAY, panel.x + 58, panel.y + 23, Align::Left);
        canvas.Text(bet.covers, Face::App, 15, TEXT_COLOR, panel.x + 58, panel.y + 46, Align::Left);
        canvas.Text(bet.pays, Face::Heavy, 21, BRASS_LETTERS, panel.Right() - 14, panel.y + 23, Align::Right);
    }
    canvas.Text(std::string("You keep the stake of every bet that wins. ") +
                    (doubleZero ? "0 and 00 lose" : "0 loses") + " the bets G, H and I.",
                Face::App, TEXT + 1, TEXT_COLOR, BODY.CentreX(), 722);
}

// ---- the racetrack

// Each chip by the numbers that it covers: "26, 0/3, 12/15".
std::string ChipsOf(EBetPattern pattern, bool doubleZero) {
    const TCells& cells = PatternCells(pattern, doubleZero);
    std::string text;
    for (size_t i = 0; i < cells.size(); ++i) {
        const TNumberSet numbers = BetCells(doubleZero).Numbers(cells[i].X, cells[i].Y);
        if (i > 0 && cells[i].X == cells[i - 1].X && cells[i].Y == cells[i - 1].Y) {
            text += " twice";
            continue;
        }
        std::string chip;
        for (int number = 0; number < NUMBERS; ++number)
            if (numbers >> number & 1) chip += (chip.empty() ? "" : "/") + NumberCaption(number);
        text += (text.empty() ? "" : ", ") + chip;
    }
    return text;
}

// The racetrack and the key of the same name don't stake the same.
void PaintWheelPart(Canvas& canvas, const Box& panel, const WheelPart& part, bool doubleZero) {
    canvas.Text(part.name, Face::Heavy, HEADING - 1, HEADING_COLOR, panel.x + 18, panel.CentreY(),
                Align::Left);
    const auto line = [&](const char* where, EBetPattern pattern, double y) {
        canvas.Text(where, Face::App, TEXT, TEXT_COLOR, panel.x + 186, y, Align::Left);
        canvas.Text(std::to_string(PatternCells(pattern, doubleZero).size()) + " chips", Face::Heavy, TEXT,
                    DISPLAY, panel.x + 372, y, Align::Right);
        canvas.Text(ChipsOf(pattern, doubleZero), Face::App, TEXT, TEXT_COLOR, panel.x + 394, y, Align::Left);
    };
    line("On the racetrack", part.onTrack, panel.CentreY() - 10);
    line("With its key", part.onTable, panel.CentreY() + 10);
}

void PaintRacetrackPage(Canvas& canvas, bool doubleZero) {
    {
        constexpr double SCALE = 0.78;
        const Canvas::Moved moved(canvas, BODY.x - 86 * SCALE, BODY.y + 24 - 292 * SCALE);
        cairo_scale(canvas.Context(), SCALE, SCALE);
        PaintRacetrack(canvas, doubleZero, SkinLook::Normal);
    }
    const struct {
        const char* heading;
        const char* text;
    } notes[] = {
        {"The numbers as on the wheel",
         "TRACK LAYOUT brings the racetrack, TABLE VIEW the table. Your bets stay."},
        {"A number and its neighbors",
         "Choose +1, +2, +4 or +6 and touch a number to bet on it and that many on each side. This takes "
         "3, 3, 5 or 7 chips."},
        {"Two at once",
         "With +0, touch the inner end of the line between two numbers: one chip covers both."},
        {"A part of the wheel", "Touch its name inside the oval. 12/35 is one chip on both numbers."},
    };
    constexpr double LEFT = 706;
    double y = BODY.y + 2;
    for (const auto& note : notes) {
        canvas.Text(note.heading, Face::Heavy, HEADING - 1, HEADING_COLOR, LEFT, y + 12, Align::Left);
        y = canvas.Paragraph(note.text, Face::App, TEXT, TEXT_COLOR, LEFT, y + 28, BODY.Right() - LEFT) + 10;
    }
    const std::vector<WheelPart>& parts = WheelParts(doubleZero);
    const int count = static_cast<int>(parts.size());
    for (int i = 0; i < count; ++i)
        PaintWheelPart(canvas, PaintPanelOf(canvas, Below(502), 1, count, i), parts[static_cast<size_t>(i)],
                       doubleZero);
}

// ---- the keys

void PaintKeyPicture(Canvas& canvas, const std::string& id, Point centre, bool doubleZero) {
    const auto around = [&](double width, double height) {
        return Box{centre.x - width / 2, centre.y - height / 2, width, height};
    };
    if (id == "btnChip4") return PaintValuedChip(canvas, 3, centre, true);
    if (id == "btnStatistics") {
        canvas.Rounded(around(40, 40), 5).Fill(PaintOf(23).tile);
        canvas.Hairline(around(40, 40), 5, DISPLAY, 2.5);
        return canvas.Text("23", Face::App, 22, WHITE, centre.x, centre.y);
    }
    if (id == "btnCreditDisplayToggle") {
        PaintWell(canvas, around(78, 34), 5, CLOTH);
        return canvas.Text("25,00", Face::App, 20, WHITE, centre.x, centre.y);
    }
    const Box box = id == "btnLock" ? around(78, 32) : id == "btnDenomi" ? around(80, 80) : around(68, 66);
    PaintScreenKey(canvas, id, box, doubleZero, KeyLook::Normal);
    if (id == "btnLock") canvas.Text("Lock", Face::App, 15, WHITE, centre.x, centre.y - 1);
    if (id == "btnDenomi") canvas.Text("0,01", Face::Condensed, 21, BLACK, centre.x, centre.y + 4);
}

void PaintKeysPage(Canvas& canvas, bool doubleZero) {
    constexpr struct {
        const char* id;
        const char* name;
        const char* text;
    } KEYS[] = {
        {"btnRepeat", "Repeat", "Places the bets of your last game again, or doubles those on the table."},
        {"btnClear", "Clear",
         "Takes away the bet that you touched last. A second press takes all, but not during \"Last bets\"."},
        {"btnNeighb", "Neighbor bet",
         "Bets on the wheel's neighbors of the number you touched last. Again within a second: the next "
         "two."},
        {"btnMax", "Crown", "The number you touched last, with every line and corner around it."},
        {"btnOrphans", "Parts of the wheel",
         "Each of these keys places several chips on the table. The page before says how many."},
        {"btnMem", "Memory", "Remembers the bets on the table. On an empty table it places them again."},
        {"btnChip4", "The chosen chip, pressed again", "Bets once more where you touched last."},
        {"btnDenomi", "What a credit is worth",
         "Where other values or limits are offered, a press takes the next ones while the table is empty."},
        {"btnCreditDisplayToggle", "Your amounts",
         "A touch shows them in credits or in money, where both are offered."},
        {"btnStatistics", "The last numbers", "The newest is at the bottom. A touch opens the statistics."},
        {"btnLock", "Lock", "Press twice to reserve your place. An attendant opens it again."},
        {"btnPay", "Cash out", "Pays out your credit, while you have no bet on the table."},
    };
    int index = 0;
    for (const auto& key : KEYS) {
        const Box row = PaintPanelOf(canvas, BODY, 2, 6, index++);
        PaintKeyPicture(canvas, key.id, {row.x + 54, row.CentreY()}, doubleZero);
        canvas.Text(key.name, Face::Heavy, HEADING - 1, HEADING_COLOR, row.x + 106, row.y + 22, Align::Left);
        canvas.Paragraph(key.text, Face::App, TEXT - 1, TEXT_COLOR, row.x + 106, row.y + 37, row.width - 118);
    }
}

void PaintHelp(Canvas& canvas, bool doubleZero) {
    const auto ofThisWheel = [=](void (*paint)(Canvas&, bool)) {
        return [=](Canvas& page) { paint(page, doubleZero); };
    };
    PaintHelpPages(canvas, SCREEN,
                   {PaintPageFrame, ofThisWheel(PaintGamePage), ofThisWheel(PaintBetsPage),
                    ofThisWheel(PaintRacetrackPage), ofThisWheel(PaintKeysPage)});
}

}  // namespace

// 11 is the language that every other falls back to.
Pictures HelpPages() {
    Pictures pictures;
    for (const bool doubleZero : {false, true})
        pictures.push_back({doubleZero ? "00_Help_11.png" : "Help_11.png", SCREEN.width,
                            HELP_PAGES * SCREEN.height, Cut::None,
                            [=](Canvas& canvas) { PaintHelp(canvas, doubleZero); }});
    return pictures;
}

}  // namespace screen1024
