#include "station/gui/widgets/style_list_box.h"

#include "platform/clock.h"
#include "platform/main_loop_rest.h"

namespace {

constexpr int WHITE = 0xFFFFFF;
constexpr int SLIDE_STEP = 25;
constexpr int CELL_OVERLAP = 4;

}  // namespace

TLBCell::TLBCell(const std::string& caption, int width, int height, int column, int row)
    : TStyleLabel(caption, WHITE), Column(column), Row(row) {
    setSize(width, height);
}

TStyleListBox::TStyleListBox(gcn::Container* parent, int x, int y, int width, int height, int columns,
                             int rows, int topOffset, int margin)
    : TStyleContainer(parent, x, y, width, height), Columns(columns), Rows(rows), Margin(margin) {
    setTabInEnabled(false);
    const int cellWidth = columns > 0 ? (width - 2 * margin) / columns : 0;
    const int cellHeight = rows > 0 ? (height - 2 * margin) / rows : 0;
    for (int column = 0; column < columns; ++column) {
        for (int row = 0; row < rows; ++row) {
            auto* cell = new TLBCell("", cellWidth, cellHeight + CELL_OVERLAP, column, row);
            cell->setAlignment(gcn::Graphics::CENTER);
            cell->captionImageY = 7;
            Cells.push_back(cell);
            add(cell, margin + column * cellWidth, topOffset + margin + row * cellHeight);
        }
    }
    setVisible(false);
}

TLBCell* TStyleListBox::GetCell(int column, int row) const {
    if (column < 0 || column >= Columns || row < 0 || row >= Rows) return nullptr;
    return Cells[static_cast<size_t>(column * Rows + row)];
}

void TStyleListBox::SetCellCaption(int column, int row, const std::string& text, int languageId) {
    if (TLBCell* cell = GetCell(column, row)) cell->setCaption(text, languageId);
}

void TStyleListBox::SetCellFont(int column, int row, gcn::Font* font) {
    if (TLBCell* cell = GetCell(column, row)) cell->setFont(font);
}

void TStyleListBox::SetCellAligment(int column, int row, gcn::Graphics::Alignment alignment) {
    if (TLBCell* cell = GetCell(column, row)) cell->setAlignment(alignment);
}

void TStyleListBox::SetCellBackgroundColor(int column, int row, const gcn::Color& color) {
    if (TLBCell* cell = GetCell(column, row)) cell->setBackgroundColor(color);
}

void TStyleListBox::SetCellX(int column, int row, int value) {
    if (TLBCell* cell = GetCell(column, row)) cell->setX(value);
}

void TStyleListBox::SetCellY(int column, int row, int value) {
    if (TLBCell* cell = GetCell(column, row)) cell->setY(value);
}

void TStyleListBox::SetCellWidth(int column, int row, int value) {
    if (TLBCell* cell = GetCell(column, row)) cell->setWidth(value);
}

void TStyleListBox::SetCellHeight(int column, int row, int value) {
    if (TLBCell* cell = GetCell(column, row)) cell->setHeight(value);
}

int TStyleListBox::GetCellX(int column, int row) const {
    const TLBCell* cell = GetCell(column, row);
    return cell ? cell->getX() : 0;
}

int TStyleListBox::GetCellY(int column, int row) const {
    const TLBCell* cell = GetCell(column, row);
    return cell ? cell->getY() : 0;
}

int TStyleListBox::GetCellWidth(int column, int row) const {
    const TLBCell* cell = GetCell(column, row);
    return cell ? cell->getWidth() : 0;
}

int TStyleListBox::GetCellHeight(int column, int row) const {
    const TLBCell* cell = GetCell(column, row);
    return cell ? cell->getHeight() : 0;
}

void TStyleListBox::NShow() {
    setVisible(true);
}

void TStyleListBox::NHide() {
    setVisible(false);
    ShowForMs = 0;
}

void TStyleListBox::ShowForTime(uint32_t ms) {
    ShowForMs = ms;
    ShownAt = platform::Ticks();
    NShow();
}

void TStyleListBox::Show() {
    setVisible(true);
    SlidingOut = false;
    SlidingIn = true;
}

void TStyleListBox::Hide() {
    SlidingIn = false;
    SlidingOut = true;
    ShowForMs = 0;
}

bool TStyleListBox::IsShownFor(uint32_t ms) const {
    return isVisible() && (ShowForMs == 0 || platform::Ticks() - ShownAt + ms < ShowForMs);
}

int TStyleListBox::VisibleColumnsCount() const {
    int count = 0;
    for (int column = 0; column < Columns; ++column) {
        const TLBCell* last = GetCell(column, Rows - 1);
        if (last && last->ColumnVisible) ++count;
    }
    return count;
}

int TStyleListBox::VisibleColumnsWidth() const {
    int width = 0;
    for (int column = 0; column < Columns; ++column) {
        const TLBCell* last = GetCell(column, Rows - 1);
        if (last && last->ColumnVisible) width += last->getWidth() + Margin;
    }
    return width;
}

void TStyleListBox::AutoDistributeColumns(bool keepWidths, int gap) {
    if (Cells.empty()) return;
    const int visible = VisibleColumnsCount();
    int x = Cells.front()->getX();
    for (TLBCell* cell : Cells) {
        cell->setX(x);
        if (!keepWidths && visible > 0) cell->setWidth((getWidth() - 2 * Margin) / visible);
        if (cell->Row == Rows - 1 && cell->ColumnVisible) x += cell->getWidth() + gap;
    }
}

void TStyleListBox::SetColumnVisible(int column, bool visible, int gap) {
    for (TLBCell* cell : Cells) {
        if (cell->Column != column) continue;
        cell->setVisible(visible);
        cell->ColumnVisible = visible;
    }
    AutoDistributeColumns(true, gap);
}

void TStyleListBox::logic() {
    if (!isVisible()) return;
    const int x = getX();
    if (SlidingIn) {
        if (x >= SLIDE_STEP) {
            SlidingIn = false;
        } else {
            setX(x + (x <= 0 ? SLIDE_STEP : 1));
        }
    } else if (SlidingOut) {
        if (x < -getWidth() - SLIDE_STEP) {
            SlidingOut = false;
            setVisible(false);
        } else {
            setX(x - SLIDE_STEP);
        }
    }
    if (ShowForMs != 0 && platform::Ticks() - ShownAt > ShowForMs) NHide();
    if (SlidingIn || SlidingOut) platform::WakeMainLoop();  // it slides a step a frame
    logicChildren();
}
