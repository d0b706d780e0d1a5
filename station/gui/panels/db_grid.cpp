#include "station/gui/panels/db_grid.h"

#include "station/data/db_data_set.h"
#include "station/gui/drawing/caption_place.h"
#include "station/gui/drawing/fonts.h"

namespace {

constexpr int BACKGROUND = 0xA3A3A3;
constexpr int TITLE_COLOR = 0x569200;
constexpr int LINE_COLOR = 0x000000;
constexpr int TEXT_MARGIN = 4;

}  // namespace

TDBGrid::TDBGrid(TDBDataSet* set, int titleBarHeight, int rowHeight, gcn::Container* parent, int x, int y,
                 int width, int height, gcn::Font* font)
    : TStyleContainer(parent, x, y, width, height, font), set(set), list(new TDBGridListBox(this, set)) {
    setTabInEnabled(false);
    setTabOutEnabled(false);
    list->setWidth(width - 2);
    list->setFont(font);
    add(list, 1, titleBarHeight);
    setRowsHeight(rowHeight);
    setTitleBarHeight(titleBarHeight);
}

void TDBGrid::Place(const gcn::Rectangle& place) {
    setDimension(place);
    list->setWidth(place.width - 2);
    setTitleBarHeight(titleBarHeight);
}

void TDBGrid::AddTitleColumn(const std::string& caption, const std::string& subCaption,
                             const std::string& fieldName, int width, gcn::Graphics::Alignment alignment,
                             bool money) {
    if (width == -1) {
        width = getWidth() - 2;
        for (const TCell& column : columns) width -= column.width;
    }
    columns.push_back({caption, subCaption, fieldName, width, alignment, money});
}

void TDBGrid::setTitleBarHeight(int height) {
    titleBarHeight = height;
    list->setY(height);
    list->setMyHeight(getHeight() - height);
}

void TDBGrid::setRowsHeight(int height) {
    list->setRowHeight(height);
}

int TDBGrid::Move(int rows) {
    list->setSelected(list->getSelected() + rows);
    return 0;
}

int TDBGrid::Previous() {
    return Move(-1);
}

int TDBGrid::Next() {
    return Move(1);
}

int TDBGrid::PageUp() {
    return Move(-list->getPageLines());
}

int TDBGrid::PageDown() {
    return Move(list->getPageLines());
}

int TDBGrid::SelectFirst() {
    list->setSelected(0);
    return 0;
}

int TDBGrid::SelectLast() {
    list->setSelected(set->Count());
    return 0;
}

int TDBGrid::Refresh() {
    set->Close();
    const int result = set->Open();
    if (list->getSelected() >= set->Count()) list->Last();
    return result;
}

void TDBGrid::setOnSelectFunction(TDBGridListBox::TSelectFunction function, void* userData) {
    list->setOnSelectFunction(function, userData);
}

void TDBGrid::draw(gcn::Graphics* graphics) {
    const int width = getWidth();
    const int height = getHeight();
    graphics->setColor(BACKGROUND);
    graphics->fillRectangle(gcn::Rectangle(0, 0, width, height));
    DrawTitleBar(graphics);
    drawChildren(graphics);
    graphics->setColor(LINE_COLOR);
    graphics->drawRectangle(gcn::Rectangle(0, 0, width, height));
}

void TDBGrid::DrawTitleBar(gcn::Graphics* graphics) {
    const int textHeight = getFont()->getHeight();
    const int y = titleBarHeight / 2 - textHeight / 2;
    int x = 1;
    for (const TCell& column : columns) {
        graphics->pushClipArea(gcn::Rectangle(x, 1, column.width, titleBarHeight));
        graphics->setColor(TITLE_COLOR);
        graphics->fillRectangle(gcn::Rectangle(0, 0, column.width, titleBarHeight));
        graphics->setColor(LINE_COLOR);
        const auto setFittingFont = [&](const std::string& text) {
            graphics->setFont(FittingFont(getFont(), text, column.width - 2 * TEXT_MARGIN));
        };
        const int textX = CaptionX(column.alignment, column.width);
        if (column.subCaption.empty()) {
            setFittingFont(column.caption);
            graphics->drawText(column.caption, textX, y, column.alignment);
        } else {
            setFittingFont(column.caption);
            graphics->drawText(column.caption, textX, y - textHeight / 2, column.alignment);
            setFittingFont(column.subCaption);
            graphics->drawText(column.subCaption, textX, y + textHeight / 2, column.alignment);
        }
        graphics->popClipArea();
        x += column.width;
    }
}
