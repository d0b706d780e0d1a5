#pragma once

#include <SDL.h>
#include <SDL_ttf.h>

#include <guichan.hpp>
#include <memory>
#include <string>

namespace gcn {

// The station's font. It keeps the texts it has drawn, so a text that stays costs one copy a frame.
class SDLTrueTypeFont : public Font {
public:
    // A file that can't be opened is named in the log once, and a plain font stands in for it.
    SDLTrueTypeFont(const std::string& filename, int size);
    ~SDLTrueTypeFont() override;
    SDLTrueTypeFont(const SDLTrueTypeFont&) = delete;
    SDLTrueTypeFont& operator=(const SDLTrueTypeFont&) = delete;

    int getWidth(const std::string& text) const override;
    int getHeight() const override;
    void drawString(Graphics* graphics, const std::string& text, int x, int y) override;

    void setRowSpacing(int spacing) { rowSpacing = spacing; }
    int getRowSpacing() const { return rowSpacing; }
    void setGlyphSpacing(int spacing) { glyphSpacing = spacing; }  // kept for its owner, not drawn
    int getGlyphSpacing() const { return glyphSpacing; }
    void setAntiAlias(bool on) { antiAlias = on; }
    bool isAntiAlias() const { return antiAlias; }
    void setRotation(double degrees) { rotation = degrees; }  // only above 0 turns the text

private:
    struct Texts;

    SDL_Surface* Render(const std::string& text, SDL_Color color) const;

    TTF_Font* font = nullptr;  // null: the plain font
    int size;
    int roomAbove = 0;  // for accents: pixels that a drawn text has above its place
    int rowSpacing = 0;
    int glyphSpacing = 0;
    bool antiAlias = true;
    double rotation = 0;
    std::unique_ptr<Texts> texts;
};

}  // namespace gcn
