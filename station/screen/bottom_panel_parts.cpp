// The widgets that every layout has, each at a place of the layout's choice.

#include "framework/application.h"
#include "station/gui/messages/message_font.h"
#include "station/screen/board_graphics_object.h"
#include "station/screen/bottom_panel.h"

bool TBottomPanel::LoadBoard(TBoardGraphicsObject* board) {
    if (board->Init(brix2::pApp, "BoardGraphics1", brix2::LOAD_NOW) == 0) return true;
    brix2::pApp->WriteLog(brix2::LS_GUI | brix2::LT_ERROR, "The betting board did not load");
    board->Destroy();
    return false;
}

void TBottomPanel::AddBoardPanel() {
    pBoardPanel = new TBoardPanel(this, TBoardGraphics::pbX, TBoardGraphics::pbY, TBoardGraphics::pbW,
                                  TBoardGraphics::pbH);
    pBoardPanel->setVisible(true);
    pBoardPanel->setFocusable(false);
}

void TBottomPanel::AddTimeBar(TPanelBase& panel, const TScreenArea& area, bool glides) {
    const auto cut = [&](const TPicture& skin) {
        return SubImage(SurfaceOf(skin.get()), area.x, area.y, area.width, area.height);
    };
    timeBarGlides = glides;
    pTimeBar = new TStyleTimeBar;
    pTimeBar->setSize(area.width, area.height);
    pTimeBar->SetPosition(100, false);
    pTimeBar->SetEmptyImage(cut(pimgHover));
    pTimeBar->SetFullImage(cut(pimgNormal));
    pTimeBar->SetRunToLeft();
    panel.add(pTimeBar, area.x - panel.getX(), area.y - panel.getY());
}

void TBottomPanel::AddKeypad(gcn::Container* parent, const TPayoutPanelMaker& make, const TScreenArea& area) {
    if (make) pPayoutPanel = make(parent, area.x, area.y, area.width, area.height);
    if (!pPayoutPanel) return;
    pPayoutPanel->SetBackGroundImage(LoadPicture("PayPanel.png", area.width, area.height));
    pPayoutPanel->setVisible(false);
}

void TBottomPanel::AddMessageBox(gcn::Container* parent, const TScreenArea& area) {
    pMessageBox = new TMessageBox(parent, area.x, area.y, area.width, area.height, 1, 5,
                                  LoadPicture("MsgPanel.png", area.width, area.height), MessageFont(), 0, 5);
}

void TBottomPanel::AddLockPicture(gcn::Container* parent, const TScreenArea& area) {
    pLockPicture = new TStyleContainer(parent, area.x, area.y, area.width, area.height);
    pLockPicture->SetBackGroundImage(LoadPicture("ClientLock.png", area.width, area.height));
    pLockPicture->setVisible(false);
}
