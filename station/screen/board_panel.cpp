#include "station/screen/board_panel.h"

#include "framework/application.h"
#include "station/gui/drawing/style_graphics.h"
#include "station/screen/board_graphics_object.h"

TBoardPanel::TBoardPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TPanelBase(parent, x, y, width, height),
      pBoardGraphics(brix2::pApp->FindModule<TBoardGraphicsObject>("BoardGraphics1")) {}

void TBoardPanel::draw(gcn::Graphics* graphics) {
    auto* board = pBoardGraphics ? dynamic_cast<TStyleGraphics*>(graphics) : nullptr;
    if (board) pBoardGraphics->drawBoard(*board);
    TPanelBase::draw(graphics);
    if (board && !(window && window->isVisible())) pBoardGraphics->drawChips(*board);
}
