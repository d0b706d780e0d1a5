#pragma once

#include <string>
#include <vector>

#include "station/screen/denominations.h"
#include "variants/station-1024/board_places.h"

// Everything around the board of the screen of 1024 x 768, in pixels of the screen, for its widgets and for
// its pictures.
namespace screen1024 {

struct TKeyPlace {
    const char* id;
    TScreenView view;
    TScreenArea area;
    bool isSilent = false;
};

// The push keys. Their bottom row depends on the wheel.
std::vector<TKeyPlace> Keys(bool doubleZero);

constexpr struct TWideBetPlace {
    const char* id;
    int neighbours;
    TScreenArea area;
} WIDE_BET_KEYS[] = {
    {"btnWideBet0", 0, {10, 686, 65, 66}},  {"btnWideBet1", 1, {82, 686, 65, 66}},
    {"btnWideBet2", 2, {151, 686, 65, 66}}, {"btnWideBet4", 4, {221, 686, 65, 66}},
    {"btnWideBet6", 6, {292, 686, 65, 66}},
};

constexpr struct TChipKeyPlace {
    const char* id;
    TScreenArea area;
    TScreenPoint captionOffset;
} CHIP_KEYS[] = {
    {"btnChip1", {505, 674, 85, 85}, {4, 2}}, {"btnChip2", {591, 674, 85, 85}, {3, 2}},
    {"btnChip3", {677, 674, 85, 85}, {3, 2}}, {"btnChip4", {761, 674, 85, 85}, {3, 2}},
    {"btnChip5", {846, 674, 85, 85}, {3, 2}}, {"btnChip6", {931, 674, 85, 85}, {3, 2}},
};

constexpr TScreenArea START_KEY{796, 73, 153, 153};
constexpr TScreenArea STATISTICS_KEY{23, 15, 55, 258};  // over the history
constexpr TScreenArea CREDIT_TOGGLE{491, 12, 211, 198};

constexpr TScreenArea HISTORY{31, 25, 38, 241};
constexpr TScreenArea HISTORY_PICTURE{0, 0, 24, 27};  // the newest number has all of it
constexpr TScreenArea HISTORY_TILE{3, 3, 21, 21};     // in its picture
constexpr TScreenArea LAST_WIN{85, 19, 283, 133};
constexpr TScreenArea BALANCE{512, 8, 169, 192};
constexpr int BALANCE_ROWS = 6;
constexpr int BALANCE_MARGIN = 3;
constexpr TScreenArea LIGHTS{727, 0, 289, 289};
constexpr TScreenArea TIME_BAR{82, 250, 620, 30};

constexpr TScreenArea STATUS_LINE{90, 224, 601, 37};
constexpr TScreenArea NOTICE_LINE{12, 671, 450, 16};
constexpr TScreenArea VERSION_LINE{8, 749, 120, 20};
constexpr TScreenArea MASTER_LINE{130, 749, 120, 20};
constexpr TScreenArea STATION_LINE{260, 748, 160, 20};
constexpr TScreenArea GAME_LINE{420, 749, 100, 20};
constexpr TScreenArea BILL_LINE{530, 757, 130, 12};
constexpr TScreenArea TICKET_LINE{662, 757, 140, 12};
constexpr TScreenArea COIN_LINE{805, 757, 150, 12};

constexpr TScreenArea JACKPOT{100, 158, 271, 60};
// These three inside it
constexpr TScreenArea LUCKY_NUMBER{73, 8, 30, 34};
constexpr TScreenArea POT{105, 8, 166, 34};
constexpr TScreenArea JackpotBetLine(bool doubleZero) {
    return {41, doubleZero ? 40 : 42, 230, 20};
}
constexpr TScreenArea JACKPOT_WIN_LINE{12, 637, 1000, 100};

constexpr TScreenArea SELECTOR{261, 435, 499, 100};
constexpr TSelectorPlaces SELECTOR_KEYS{SELECTOR,
                                        {82, 226, 620, 52},
                                        "MsgPanel.png",
                                        {"PlayerSelectButton", 140, 54},
                                        {"PlayerSelectSmallButton", 121, 44},
                                        26,
                                        26,
                                        2,
                                        SELECTOR.width,
                                        50};
constexpr TScreenArea PAYOUT_KEYPAD{362, 100, 300, 500};
constexpr TScreenArea STATISTICS{0, 284, 1024, 392};    // the table, with the keys beside it
constexpr TScreenArea MESSAGE_BOX{262, 535, 499, 100};  // where it hides no key
constexpr TScreenArea LOCK_PICTURE{300, 277, 400, 300};

// The keys of the help pages; a touch below the bar in which they stand closes the help.
constexpr TScreenArea HELP_LAST_KEY{909, 1, 115, 30};
constexpr TScreenArea HELP_PREVIOUS_KEY{909, 32, 115, 48};
constexpr TScreenArea HELP_NEXT_KEY{909, 82, 115, 44};
constexpr TScreenArea HELP_PAGE{0, 131, 1024, 637};

// The files of the pictures that there are many of. Lamps count from 0, clockwise from "00".
enum ELampLook { LAMP_IDLE, LAMP_COVERED, LAMP_RUNNING, LAMP_LOOKS };
std::string LampFile(int lamp, int look);
std::string LastWinFile(int number, bool doubleZero);

}  // namespace screen1024
