#pragma once

#include "station/gui/numbers/number_tiles.h"
#include "station/gui/widgets/style_container.h"

// Many last numbers in lines, the newest one large before them.
class TStyleNumberBlock : public TStyleContainer {
public:
    static constexpr int SLOTS = 250;

    TStyleNumberBlock(gcn::Container* parent, int x, int y, int width, int height, int perLine,
                      gcn::Font* font);

    void SetEmptyImage(TPicture image) { tiles.empty = std::move(image); }
    void SetRedImage(TPicture image) { tiles.red = std::move(image); }
    void SetGrnImage(TPicture image) { tiles.green = std::move(image); }
    void SetBlkImage(TPicture image) { tiles.black = std::move(image); }
    void SetRedImageL(TPicture image) { tiles.redLarge = std::move(image); }
    void SetGrnImageL(TPicture image) { tiles.greenLarge = std::move(image); }
    void SetBlkImageL(TPicture image) { tiles.blackLarge = std::move(image); }

    void SetLastNumber(int number) { slots.SetLast(number, 0); }
    void AddNumber(int number) { slots.Add(number, 0); }

    void draw(gcn::Graphics* graphics) override;

    int spacing = 0;
    int firstSpacing = 0;
    int textOffsetX = 0;
    int textOffsetY = 0;
    gcn::Color textColor{255, 255, 255, 255};
    int count = SLOTS;
    gcn::Font* numberFont;
    bool vertical =
        false;  // true: rows going down below the newest number; false: columns going up behind it

private:
    void DrawTile(gcn::Graphics* graphics, const gcn::Image& tile, int number, int x, int y);
    void DrawRows(gcn::Graphics* graphics, size_t first, int y);
    void DrawColumns(gcn::Graphics* graphics, size_t first, int x, int y);
    const gcn::Image* SmallTile(size_t slot) const;

    const int perLine;
    TNumberTiles tiles;
    TNumberSlots<SLOTS> slots;
};
