#include "station/gui/numbers/style_number_bar2.h"

#include <algorithm>

TStyleNumberBar2::TStyleNumberBar2(int count, int spacing, int firstSpacing, int buttonWidth,
                                   int buttonHeight, const gcn::Color& captionColor, gcn::Container* parent,
                                   int x, int y, int width, int height, gcn::Font* font)
    : TStyleNumberBar(parent, x, y, width, height, font) {
    this->count = std::clamp(count, 0, SLOTS);
    this->spacing = spacing;
    this->firstSpacing = firstSpacing;
    auto* panel = dynamic_cast<TStyleContainer*>(parent);
    int buttonX = 0;
    for (size_t i = 0; i < ShownSlots(); ++i) {
        auto* button = new TStyleButton2("", captionColor, "button_press.wav");
        if (panel) {
            button->addKeyListener(panel);
            button->addActionListener(panel);
        }
        button->setFont(font);
        button->showCaption2 = false;
        button->setEventId("historyButton");
        button->setSize(buttonWidth, buttonHeight);
        add(button, buttonX, (height - buttonHeight) / 2);
        buttonX += buttonWidth + (i == 0 ? firstSpacing : spacing);
        buttons[i] = button;
    }
}

void TStyleNumberBar2::AddNumber(int number, int value) {
    TStyleNumberBar::AddNumber(number, value);
    UpdateButtons();
}

void TStyleNumberBar2::ReverseOrder() {
    TStyleNumberBar::ReverseOrder();
    UpdateButtons();
}

void TStyleNumberBar2::ForgetValues() {
    TStyleNumberBar::ForgetValues();
    UpdateButtons();
}

void TStyleNumberBar2::UpdateButtons() {
    for (size_t i = 0; i < ShownSlots(); ++i) {
        const TNumberSlot& slot = slots[i];
        const bool known = slot.color != TNumberColor::None;
        TStyleButton2& button = *buttons[i];
        button.setCaption(NumberCaption(slot.number));
        button.tag = slot.value;
        button.normalImage = known ? (slot.value != 0 ? tiles : altTiles).Of(slot.color, i == 0) : nullptr;
        button.downImage = known ? downTiles.Of(slot.color, i == 0) : nullptr;
    }
}

void TStyleNumberBar2::draw(gcn::Graphics* graphics) {
    drawChildren(graphics);
}
