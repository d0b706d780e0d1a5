#include "station/gui/messages/message_box.h"

TMessageBox::TMessageBox(gcn::Container* parent, int x, int y, int width, int height, int columns, int rows,
                         TPicture image, gcn::Font* font, int topOffset, int margin)
    : TStyleListBox(parent, x, y, width, height, columns, rows, topOffset, margin) {
    SetBackGroundImage(std::move(image));
    if (!font) return;
    for (TLBCell* cell : Cells) cell->setFont(font);
}

int TMessageBox::ShowMessage(const std::string& title, const std::string& text, const std::string& text2,
                             int showMs, int titleId, int textId, int text2Id) {
    SetCellCaption(0, 1, title, titleId);
    SetCellCaption(0, 2, text, textId);
    SetCellCaption(0, 3, text2, text2Id);
    return ShowMessage(showMs);
}

int TMessageBox::ShowMessage(int showMs) {
    ShowForTime(static_cast<uint32_t>(showMs));
    requestMoveToTop();
    return 0;
}

void TMessageBox::SetCaption(int column, int row, const std::string& text, int languageId) {
    SetCellCaption(column, row, text, languageId);
}

void TMessageBox::HideMessage() {
    NHide();
}
