#include "artwork/help_parts.h"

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
