#include "station/gui/numbers/style_number_bar.h"

#include <algorithm>

TStyleNumberBar::TStyleNumberBar(gcn::Container* parent, int x, int y, int width, int height, gcn::Font* font)
    : TStyleContainer(parent, x, y, width, height, font), numberFont(font ? font : getFont()) {
    setTabInEnabled(false);
}

size_t TStyleNumberBar::ShownSlots() const {
    return static_cast<size_t>(std::clamp(count, 0, SLOTS));
}

void TStyleNumberBar::SetLastNumber(int number, int value) {
    slots.SetLast(number, value);
}

void TStyleNumberBar::AddNumber(int number, int value) {
    slots.Add(number, value);
}

void TStyleNumberBar::ReverseOrder() {
    std::reverse(slots.begin(), slots.begin() + static_cast<std::ptrdiff_t>(ShownSlots()));
}

void TStyleNumberBar::ForgetValues() {
    for (TNumberSlot& slot : slots) slot.value = 0;
}

// `position` runs along the bar, from its left or from its top.
void TStyleNumberBar::DrawTile(gcn::Graphics* graphics, const gcn::Image& tile, const TNumberSlot& slot,
                               int position) {
    const int shift = slot.color == TNumberColor::Black ? colorShift
                      : slot.color == TNumberColor::Red ? -colorShift
                                                        : 0;
    const int width = tile.getWidth();
    const int height = tile.getHeight();
    const int x = vertical ? (getWidth() - width) / 2 + shift : position;
    const int y = vertical ? position : (getHeight() - height) / 2 + shift;
    graphics->drawImage(&tile, x, y);
    graphics->setFont(numberFont);
    graphics->setColor(textColor);
    graphics->drawText(NumberCaption(slot.number), x + width / 2 + textOffsetX,
                       y + height / 2 - numberFont->getHeight() / 2 + textOffsetY, gcn::Graphics::CENTER);
}

void TStyleNumberBar::draw(gcn::Graphics* graphics) {
    const gcn::Color savedColor = graphics->getColor();
    const int direction = vertical ? -1 : 1;
    int position = 0;
    for (size_t i = 0; i < ShownSlots(); ++i) {
        if (i > 0 && (vertical ? position < 0 : position > getWidth())) break;
        const TNumberSlot& slot = slots[i];
        const gcn::Image* tile = tiles.Of(slot.color, i == 0).get();
        const bool shown = tile && slot.color != TNumberColor::None;
        if (shown) {
            if (i == 0 && vertical) position = getHeight() - tile->getHeight();
            DrawTile(graphics, *tile, slot, position);
        }
        if (i == 0) {
            if (shown) position += direction * (firstSpacing + tile->getWidth());
        } else {
            const gcn::Image* step = shown ? tile : tiles.black.get();
            position += direction * (spacing + (step ? step->getWidth() : 0));
        }
    }
    graphics->setColor(savedColor);
}
