#pragma once

#include "station/gui/numbers/number_tiles.h"
#include "station/gui/widgets/style_container.h"

// The last numbers in a row with the newest at the left, or in a column with the newest at the bottom.
class TStyleNumberBar : public TStyleContainer {
public:
    static constexpr int SLOTS = 50;

    TStyleNumberBar(gcn::Container* parent, int x, int y, int width, int height, gcn::Font* font);

    void SetEmptyImage(TPicture image) { tiles.empty = std::move(image); }
    void SetRedImage(TPicture image) { tiles.red = std::move(image); }
    void SetGrnImage(TPicture image) { tiles.green = std::move(image); }
    void SetBlkImage(TPicture image) { tiles.black = std::move(image); }
    void SetRedImageL(TPicture image) { tiles.redLarge = std::move(image); }
    void SetGrnImageL(TPicture image) { tiles.greenLarge = std::move(image); }
    void SetBlkImageL(TPicture image) { tiles.blackLarge = std::move(image); }

    void SetLastNumber(int number, int value);
    virtual void AddNumber(int number, int value);
    virtual void ReverseOrder();
    virtual void ForgetValues();
    const TNumberSlot& GetSlot(int index) const { return slots.at(static_cast<size_t>(index)); }

    void draw(gcn::Graphics* graphics) override;

    int spacing = 0;
    int firstSpacing = 0;
    int textOffsetX = 0;
    int textOffsetY = 0;
    gcn::Color textColor{255, 255, 255, 255};
    int count = SLOTS;
    gcn::Font* numberFont;
    bool vertical = false;
    int colorShift = 0;  // across the bar: black tiles stand so much lower, red ones higher

protected:
    size_t ShownSlots() const;

    TNumberTiles tiles;
    TNumberSlots<SLOTS> slots;

private:
    void DrawTile(gcn::Graphics* graphics, const gcn::Image& tile, const TNumberSlot& slot, int position);
};
