#include "station/gui/numbers/style_number_block.h"

#include <algorithm>

TStyleNumberBlock::TStyleNumberBlock(gcn::Container* parent, int x, int y, int width, int height, int perLine,
                                     gcn::Font* font)
    : TStyleContainer(parent, x, y, width, height, font),
      numberFont(font ? font : getFont()),
      perLine(std::max(1, perLine)) {
    setTabInEnabled(false);
}

void TStyleNumberBlock::DrawTile(gcn::Graphics* graphics, const gcn::Image& tile, int number, int x, int y) {
    graphics->drawImage(&tile, x, y);
    graphics->setFont(numberFont);
    graphics->setColor(textColor);
    graphics->drawText(NumberCaption(number), x + tile.getWidth() / 2 + textOffsetX,
                       y + tile.getHeight() / 2 - numberFont->getHeight() / 2 + textOffsetY,
                       gcn::Graphics::CENTER);
}

const gcn::Image* TStyleNumberBlock::SmallTile(size_t slot) const {
    const TNumberColor color = slots[slot].color;
    return color == TNumberColor::None ? nullptr : tiles.Of(color, false).get();
}

void TStyleNumberBlock::draw(gcn::Graphics* graphics) {
    const gcn::Color savedColor = graphics->getColor();
    const bool newestIsLarge = tiles.redLarge && tiles.greenLarge && tiles.blackLarge;
    int x = 0;
    int y = vertical || !tiles.black ? 0 : getHeight() - tiles.black->getHeight();
    if (newestIsLarge && slots[0].color != TNumberColor::None) {
        const gcn::Image& tile = *tiles.Of(slots[0].color, true);
        if (vertical) {
            DrawTile(graphics, tile, slots[0].number, getWidth() / 2 - tile.getWidth() / 2, 0);
            y = firstSpacing;
        } else {
            x = getWidth() - tile.getWidth();
            y = getHeight() / 2 - tile.getHeight() / 2;
            DrawTile(graphics, tile, slots[0].number, x, y);
            x += firstSpacing;
        }
    }
    if (vertical) {
        DrawRows(graphics, newestIsLarge ? 1 : 0, y);
    } else {
        DrawColumns(graphics, newestIsLarge ? 1 : 0, x, y);
    }
    graphics->setColor(savedColor);
}

void TStyleNumberBlock::DrawRows(gcn::Graphics* graphics, size_t first, int y) {
    const auto shown = static_cast<size_t>(std::clamp(count, 0, SLOTS));
    const int place = getWidth() / perLine;
    int column = 0;
    for (size_t i = first; i < shown; ++i, column = (column + 1) % perLine) {
        const gcn::Image* tile = SmallTile(i);
        if (!tile) continue;
        if (column == 0) y += spacing + tile->getWidth();
        if (y < 0) break;
        DrawTile(graphics, *tile, slots[i].number, place * column + place / 2 - tile->getWidth() / 2, y);
    }
}

void TStyleNumberBlock::DrawColumns(gcn::Graphics* graphics, size_t first, int x, int y) {
    const auto shown = static_cast<size_t>(std::clamp(count, 0, SLOTS));
    int line = 0;
    for (size_t i = first; i < shown && x <= getWidth(); ++i, line = (line + 1) % perLine) {
        const gcn::Image* tile = SmallTile(i);
        if (!tile) continue;
        DrawTile(graphics, *tile, slots[i].number, x, y);
        if (line == perLine - 1) {
            x += spacing + tile->getWidth();
            y = getHeight() - tile->getHeight();
        } else {
            y -= spacing + tile->getWidth();
        }
    }
}
