#pragma once

#include "station/gui/panels/panel_base.h"

class TBoardGraphicsObject;

// The betting board among the widgets: what is added to this panel lies on the board and below the chips.
class TBoardPanel : public TPanelBase {
public:
    TBoardPanel(gcn::Container* parent, int x, int y, int width, int height);

    void draw(gcn::Graphics* graphics) override;

    TBoardGraphicsObject* const pBoardGraphics;  // null: an empty panel
    const gcn::Widget* window = nullptr;  // over the board; chips at the edge would look out from under it
};
