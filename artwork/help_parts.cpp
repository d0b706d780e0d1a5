#include "artwork/help_parts.h"

void PaintHelpPages(Canvas& canvas, const Box& screen, const HelpPainters& painters) {
    const struct {
        const char* title;
        const std::function<void(Canvas&)>& paint;
    } pages[HELP_PAGES] = {
        {"How to play", painters.game},
        {"Bets and what they pay", painters.bets},
        {"The racetrack", painters.racetrack},
        {"The keys", painters.keys},
    };
    for (int page = 0; page < HELP_PAGES; ++page) {
        const Canvas::Moved down(canvas, 0, page * screen.height);
        canvas.Rectangle(screen);
        const Canvas::Clip clip(canvas);
        painters.frame(canvas, page, pages[page].title);
        pages[page].paint(canvas);
    }
}

std::string HelpPageNumber(int page) {
    return std::to_string(page + 1) + " / " + std::to_string(HELP_PAGES);
}

std::vector<HelpBet> HelpBets(bool doubleZero) {
    return {
        {"A", {12, 3}, "One number", "on the number", "35 : 1"},
        {"B", {15, 3}, "Two numbers", "on the line between them", "17 : 1"},
        {"C", {6, 0}, "Three numbers", "above or below their row", "11 : 1"},
        {"D", {19, 2}, "Four numbers", "where they meet", "8 : 1"},
        {"E",
         {1, 0},
         doubleZero ? "0, 00, 1, 2 and 3" : "0, 1, 2 and 3",
         "on the outer corner of 3 or 1",
         doubleZero ? "6 : 1" : "8 : 1"},
        {"F", {9, 6}, "Six numbers", "between two rows, on the edge", "5 : 1"},
        {"G", {25, 3}, "A column", "12 numbers in a line", "2 : 1"},
        {"H", {13, 8}, "A dozen", "1 – 12, 13 – 24 or 25 – 36", "2 : 1"},
        {"I", {15, 7}, "Half the numbers", "red, black, even, odd, low, high", "1 : 1"},
    };
}
