#pragma once

#include <vector>

#include "station/gui/board/board_button.h"
#include "station/gui/board/board_chip.h"
#include "station/screen/board_graphics.h"

// A cell of the betting board as the player touches it: its area, its chip, and the buttons that light up
// because the bet covers them.
class THotSpot : public THotSpotIF, public TBoardChip {
public:
    THotSpot(int column, int row, TBoardShape shape);  // the chip rests in the middle

    int GetCellX() override { return column; }
    int GetCellY() override { return row; }
    void setButtonsHighlighted() override;
    void setButtonsNormal() override;
    void MoveChip(int x, int y) override { TBoardChip::MoveChip(x, y); }

    int addButton(TBoardButton* button);  // not owned
    bool checkHotSpotByXY(int x, int y) const { return shape.Contains(x, y); }
    int SetSnapPoint(int x, int y) override;  // from the area's first corner
    int SetSnapPointAbsolute(int x, int y);   // the chip's upper left corner

    bool IsCursorAllowed = true;

private:
    const int column;
    const int row;
    const TBoardShape shape;
    std::vector<TBoardButton*> buttons;
};
