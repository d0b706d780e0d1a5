#include "station/gui/board/hot_spot.h"

THotSpot::THotSpot(int column, int row, TBoardShape outline)
    : column(column), row(row), shape(std::move(outline)) {
    const MyUtils::TPoint centre = shape.Centre();
    TBoardChip::SetSnapPoint(centre.x, centre.y);
}

void THotSpot::setButtonsHighlighted() {
    for (TBoardButton* button : buttons) button->setHigh();
}

void THotSpot::setButtonsNormal() {
    for (TBoardButton* button : buttons) button->setNotHigh();
}

int THotSpot::addButton(TBoardButton* button) {
    if (!button) return -1;
    buttons.push_back(button);
    return 0;
}

int THotSpot::SetSnapPoint(int x, int y) {
    const MyUtils::TPoint origin = shape.Origin();
    return TBoardChip::SetSnapPoint(origin.x + x, origin.y + y);
}

int THotSpot::SetSnapPointAbsolute(int x, int y) {
    return TBoardChip::SetSnapPoint(x + chipW / 2, y + chipH / 2);
}
