#include "station/gui/panels/db_grid_list_box.h"

#include <algorithm>

#include "station/data/db_data_set.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/panels/db_grid.h"

namespace {

constexpr int FIRST_ROW_Y = 4;
constexpr int TEXT_MARGIN = 4;
constexpr int ROW_COLOR = 0xFCFCFC;
constexpr int SELECTED_ROW_COLOR = 0xFFFF90;
constexpr int TEXT_COLOR = 0x000000;
constexpr int SELECTED_TEXT_COLOR = 0x101010;

int TextX(gcn::Graphics::Alignment alignment, int width) {
    switch (alignment) {
        case gcn::Graphics::CENTER:
            return width / 2 - 2;
        case gcn::Graphics::RIGHT:
            return width - TEXT_MARGIN;
        default:
            return 4;
    }
}

// Prose may end at its column, and isn't written so small that nobody reads it.
gcn::Font* ProseFont(gcn::Font* font, const std::string& text, int width) {
    gcn::Font* const fitting = FittingFont(font, text, width, 10);
    return fitting->getWidth(text) <= width ? fitting : font;
}

}  // namespace

TDBGridListBox::TDBGridListBox(const TDBGrid* grid, TDBDataSet* set) : grid(grid), set(set) {
    setFocusable(false);
    setTabInEnabled(false);
    setTabOutEnabled(false);
}

int TDBGridListBox::setSelected(int index) {
    index = std::min(std::max(0, index), set->Count() - 1);
    if (index < selected) {
        if (index <= topRow) topRow = std::max(0, index);
    } else if (index >= topRow + pageLines) {
        topRow = index - pageLines + 1;
    }
    selected = index;
    const TDBField* key = KeyOfSelected();
    return onSelect ? onSelect(onSelectData, key) : 0;
}

const TDBField* TDBGridListBox::KeyOfSelected() {
    if (selected < 0) return nullptr;
    set->First();
    for (int row = 0; row < selected; ++row) set->Next();
    return set->GetFieldByName(set->KeyField);
}

void TDBGridListBox::Last() {
    topRow = std::max(0, set->Count() - pageLines);
    selected = set->Count() - 1;
}

void TDBGridListBox::setRowHeight(int height) {
    rowHeight = std::max(1, height);
    UpdatePageLines();
}

void TDBGridListBox::setMyHeight(int height) {
    setHeight(height);
    UpdatePageLines();
}

void TDBGridListBox::UpdatePageLines() {
    pageLines = std::max(1, getHeight() / rowHeight);
}

void TDBGridListBox::setOnSelectFunction(TSelectFunction function, void* userData) {
    onSelect = function;
    onSelectData = userData;
}

void TDBGridListBox::mousePress(int, int y, unsigned button) {
    if (button != gcn::MouseEvent::LEFT) return;
    setSelected(std::max(0, y - FIRST_ROW_Y) / rowHeight + topRow);
    generateAction();
}

void TDBGridListBox::draw(gcn::Graphics* graphics) {
    if (set->Empty()) return;
    set->First();
    for (int row = 0; row < topRow; ++row) set->Next();
    const int lines = std::min(pageLines, set->Count() - topRow);
    for (int line = 0; line < lines; ++line) {
        DrawRow(graphics, FIRST_ROW_Y + line * rowHeight, topRow + line == selected);
        set->Next();
    }
}

void TDBGridListBox::DrawRow(gcn::Graphics* graphics, int y, bool isSelected) {
    graphics->setColor(isSelected ? SELECTED_ROW_COLOR : ROW_COLOR);
    graphics->fillRectangle(gcn::Rectangle(0, y + 1, getWidth(), rowHeight - 1));
    int x = 0;
    for (const TDBGrid::TCell& column : grid->getColumns()) {
        graphics->setColor(TEXT_COLOR);
        graphics->drawLine(x - 1, y, x - 1, y + rowHeight);
        if (const TDBField* field = set->GetFieldByName(column.fieldName)) {
            std::string text = field->asString(column.money);
            graphics->pushClipArea(gcn::Rectangle(x, y, column.width - TEXT_MARGIN, rowHeight));
            const int room = column.width - 2 * TEXT_MARGIN;
            // A number that loses its first digits would be another one.
            const bool isNumber = column.alignment == gcn::Graphics::RIGHT;
            gcn::Font* const font =
                isNumber ? FittingFont(getFont(), text, room, 7) : ProseFont(getFont(), text, room);
            if (isNumber) text = FittingText(*font, text, room);
            graphics->setFont(font);
            graphics->setColor(isSelected ? SELECTED_TEXT_COLOR : TEXT_COLOR);
            graphics->drawText(text, TextX(column.alignment, column.width),
                               rowHeight / 2 - font->getHeight() / 2, column.alignment);
            graphics->popClipArea();
        }
        x += column.width;
    }
    graphics->setColor(TEXT_COLOR);
    graphics->drawLine(0, y + rowHeight, getWidth(), y + rowHeight);
}
