#pragma once

#include <array>

#include "station/gui/numbers/style_number_bar.h"
#include "station/gui/widgets/style_button2.h"

// The row of last numbers as buttons. A press reaches the parent as "historyButton"; the button's tag is the
// value that was given with its number.
class TStyleNumberBar2 : public TStyleNumberBar {
public:
    TStyleNumberBar2(int count, int spacing, int firstSpacing, int buttonWidth, int buttonHeight,
                     const gcn::Color& captionColor, gcn::Container* parent, int x, int y, int width,
                     int height, gcn::Font* font);

    void SetTiles(TNumberTiles images) { tiles = std::move(images); }
    void AddNumber(int number, int value) override;
    void ReverseOrder() override;
    void ForgetValues() override;
    void draw(gcn::Graphics* graphics) override;

    TNumberTiles altTiles;   // for numbers with the value 0
    TNumberTiles downTiles;  // pressed

private:
    void UpdateButtons();

    std::array<TStyleButton2*, SLOTS> buttons{};
};
