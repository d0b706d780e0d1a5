#pragma once

#include "framework/app_gui_module.h"

// Buttons of the board. 0 to 36 are the numbers.
enum EBoardButtons : int {
    BUTTON_DOUBLE_ZERO = 37,
    BUTTON_DOZEN_1 = 38,
    BUTTON_DOZEN_2 = 39,
    BUTTON_DOZEN_3 = 40,
    BUTTON_COLUMN_3 = 41,  // 3 to 36
    BUTTON_COLUMN_2 = 42,
    BUTTON_COLUMN_1 = 43,
    BUTTON_LOW_HALF = 44,
    BUTTON_EVEN = 45,
    BUTTON_BLACK = 46,
    BUTTON_RED = 47,
    BUTTON_ODD = 48,
    BUTTON_HIGH_HALF = 49,
    BUTTON_TRACK_ZERO_GAME = 53,
    BUTTON_TRACK_BIG_SERIES = 54,
    BUTTON_TRACK_ORPHANS = 55,
    BUTTON_TRACK_SERIE_58 = 56,
    BOARD_BUTTONS = 60,
};

enum EButtonOperation : int {
    BUTTON_NORMAL = 0,
    BUTTON_HIGHLIGHT = 1,
    BUTTON_SET_WON = 2,
    BUTTON_MARK = 3,
    BUTTON_UNHIGHLIGHT = 4,
    BUTTON_CLEAR_WON = 5,
    BUTTON_CLEAR_MARK = 6,
};

// Which view "ToggleTrackMode" asks for, and which one "OnTableTrackToggle" tells of.
enum EWantedView : int { WANTED_FITTING = 0, WANTED_TRACK = 1, WANTED_TABLE = 2, WANTED_OTHER = 3 };
enum EShownView : int { SHOWN_TABLE = 1, SHOWN_TRACK = 2 };

// A touchable place of the board with the chip that lies on it, as the board input sees it.
class THotSpotIF {
public:
    virtual ~THotSpotIF() = default;
    virtual int GetCellX() = 0;  // cell of the bet grid, or the code of a racetrack area
    virtual int GetCellY() = 0;
    virtual void setButtonsNormal() = 0;
    virtual void setButtonsHighlighted() = 0;
    virtual void MoveChip(int x, int y) = 0;  // board coordinates; (-1, -1) sends the chip home
};

// "BoardGraphics1": draws the table or the racetrack and the chips on it.
class TBoardGraphics : public brix2::TAppGuiModule {
public:
    virtual int setBet(int x, int y, int credits) = 0;
    virtual int clrBet(int x, int y) = 0;
    virtual int clearChips() = 0;
    virtual int setCurrent(int x, int y) = 0;  // (-1, -1) hides the cursor
    virtual void setButtonState(EBoardButtons button, int operation) = 0;
    virtual void clearButtonsMarkedAll() = 0;
    virtual void setChipsTransparent(unsigned int milliseconds) = 0;  // 0: until setChipsOpaque
    virtual void setChipsOpaque() = 0;
    virtual THotSpotIF* getHotSpotGuiXY(int x, int y) = 0;  // a point of the screen; null outside
    virtual THotSpotIF* getHotSpotXY(int x, int y) = 0;     // a cell of the view shown
    virtual int drawWon(int x, int y, int credits) = 0;
    virtual int drawLost(int x, int y, int credits) = 0;
    virtual void setShowValuesInCurrency(bool money) = 0;

    bool DrawOpaqueOnce = false;  // the next drawChips ignores transparency, for the picture of the game
    int ChipsAlpha = 255;

    // The board's rectangle on the screen, set by the layout.
    inline static int pbX = 0;
    inline static int pbY = 0;
    inline static int pbW = 0;
    inline static int pbH = 0;
    inline static int ChipFontColor = 0;  // 0xRRGGBB
};
