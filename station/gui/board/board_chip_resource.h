#pragma once

#include <map>
#include <string>
#include <tuple>

#include "station/gui/drawing/pictures.h"

class TStyleGraphics;

// How a chip lies on the board. Chips of one look fade together.
enum class TChipLook { Placed, Won, Lost, Moving };

// What all chips of a board share: their pictures by value, and the font of the values on them.
class TBoardChipResource {
public:
    static constexpr int LEVELS = 6;

    // A level without a picture shows only the value.
    void SetImages(int level, TPicture normal, TPicture won);
    void SetFont(const std::string& file, int size, int color);  // 0xRRGGBB
    // The values from which on a chip has each level's colour; 0 behind the first: the stake doesn't use it.
    void SetThresholds(const int (&values)[LEVELS]);
    int Level(int value) const;  // -1 below the first

    // The chip with its text, ready to draw.
    TPicture Face(TChipLook look, int value, const std::string& text);
    void SetAlpha(TChipLook look, int alpha, TStyleGraphics& graphics);

private:
    using TFaceKey = std::tuple<TChipLook, int, std::string>;  // look, level, text

    SDL_Surface* PictureOf(TChipLook look, int level) const;  // null when there is none
    SDL_Surface* DrawFace(TChipLook look, int level, const std::string& text) const;
    void ForgetUnused();

    TPicture normalImages[LEVELS];
    TPicture wonImages[LEVELS];
    int thresholds[LEVELS] = {};
    std::string fontFile;
    int fontSize = 0;
    int fontColor = 0;
    int alphas[4] = {255, 255, 255, 255};  // by look
    std::map<TFaceKey, TPicture> faces;
};
