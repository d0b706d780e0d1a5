#include "artwork/picture.h"

namespace {

constexpr int GLYPH_WIDTH = 9;
constexpr int GLYPH_HEIGHT = 17;

std::string Latin1AsUtf8(int code) {
    if (code < 128) return std::string(1, static_cast<char>(code));
    return {static_cast<char>(0xC0 | code >> 6), static_cast<char>(0x80 | (code & 63))};
}

bool IsVisible(int code) {
    return (code > 32 && code < 127) || code > 160;
}

// One row with the glyph of every byte. The console has no soft edges, but its ground is always black.
void PaintGlyphs(Canvas& canvas) {
    canvas.Rectangle({0, 0, double(canvas.Width()), double(canvas.Height())}).Fill(BLACK);
    for (int code = 0; code < 256; ++code)
        if (IsVisible(code))
            canvas.Glyph(Latin1AsUtf8(code), Face::Console, 14, {0xE6DFCF}, GLYPH_WIDTH * code, 13);
}

}  // namespace

Pictures ConsoleFont() {
    return {{"ConsoleFont.bmp", 256 * GLYPH_WIDTH, GLYPH_HEIGHT, Cut::None, PaintGlyphs}};
}
