#include "station/gui/messages/message_box.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"
#include "station/gui/drawing/fonts.h"

namespace {

constexpr uint32_t HAND_COMES_MS = 200;

}  // namespace

TMessageBox::TMessageBox(gcn::Container* parent, int x, int y, int width, int height, int columns, int rows,
                         TPicture image, gcn::Font* font, int topOffset, int margin)
    : TStyleListBox(parent, x, y, width, height, columns, rows, topOffset, margin),
      roomForLines(height - 2 * margin),
      rowHeight(GetCellY(0, 1) - GetCellY(0, 0)) {
    SetBackGroundImage(std::move(image));
    if (!font) return;
    for (TLBCell* cell : Cells) cell->setFont(font);
}

int TMessageBox::ShowMessage(const std::string& title, const std::string& text, const std::string& text2,
                             int showMs, int titleId, int textId, int text2Id) {
    ForgetLongText();
    SetCellCaption(0, 1, title, titleId);
    SetCellCaption(0, 2, text, textId);
    SetCellCaption(0, 3, text2, text2Id);
    return ShowMessage(showMs);
}

int TMessageBox::ShowLongText(const std::string& title, const std::string& text, int showMs) {
    ForgetLongText();
    const int width = GetCellWidth(0, 0);
    const size_t rows = Cells.size() - 1;  // below the title
    constexpr int OVERLAP = 2;             // the free part of a line above its letters
    gcn::Font* font = LowerFont(Cells.front()->getFont(), rowHeight + OVERLAP);
    std::vector<std::string> lines = TextLines(*font, text, width);
    if (lines.size() < 2) return ShowMessage(title, "", text, showMs);

    while (lines.size() > rows) {
        gcn::Font* const smaller = FittingFont(font, text, font->getWidth(text) - 1);
        if (smaller == font) break;
        font = smaller;
        lines = TextLines(*font, text, width);
    }
    if (lines.size() > rows) {
        lines[rows - 1] = FittingText(*font, lines[rows - 1] + " " + lines[rows], width);
        lines.resize(rows);
    }
    lines.insert(lines.begin(), title);
    usualFont = Cells.front()->getFont();
    const size_t first = (Cells.size() - lines.size()) / 2;
    for (size_t row = 0; row < Cells.size(); ++row) {
        Cells[row]->setCaption(row >= first && row - first < lines.size() ? lines[row - first] : "");
        Cells[row]->setFont(font);
    }
    return ShowMessage(showMs);
}

void TMessageBox::ForgetLongText() {
    gcn::Font* const font = std::exchange(usualFont, nullptr);
    if (!font) return;
    for (TLBCell* cell : Cells) {
        cell->setCaption("");
        cell->setFont(font);
    }
}

// Most messages leave rows empty, and the rows are lower than a line of text.
void TMessageBox::SpreadLines() {
    std::vector<TLBCell*> lines;
    for (TLBCell* cell : Cells)
        if (!cell->getCaption().empty()) lines.push_back(cell);
    if (lines.empty()) return;
    const int count = static_cast<int>(lines.size());
    const int apart = lines.front()->getFont()->getHeight() * 3 / 2;
    if (apart <= rowHeight) return;
    const int pitch = std::min(roomForLines / count, apart);
    const int between = count > 3 ? 0 : 6;  // a long text is small enough already
    int y = (getHeight() - count * pitch + between) / 2;
    for (TLBCell* line : lines) {
        line->setY(y);
        line->setHeight(pitch - between);
        y += pitch;
    }
}

int TMessageBox::ShowMessage(int showMs) {
    SpreadLines();
    ShowForTime(static_cast<uint32_t>(showMs));
    requestMoveToTop();
    return 0;
}

void TMessageBox::SetCaption(int column, int row, const std::string& text, int languageId) {
    SetCellCaption(column, row, text, languageId);
}

void TMessageBox::HideMessage() {
    NHide();
    goneAt.reset();
}

void TMessageBox::logic() {
    const bool wasShown = isVisible() && !IsBrief();
    TStyleListBox::logic();
    if (wasShown && !isVisible()) goneAt = platform::Ticks();
}

bool TMessageBox::IsBrief() const {
    return ShowForMs != 0 && ShowForMs <= HAND_COMES_MS;
}

bool TMessageBox::HasJustGoneFrom(int x, int y) const {
    return !isVisible() && goneAt && platform::Ticks() - *goneAt < HAND_COMES_MS &&
           getDimension().isPointInRect(x, y);
}
