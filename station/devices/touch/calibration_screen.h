#pragma once

#include <SDL_ttf.h>

#include <memory>
#include <string>

// Draws the calibration's two pages. It does without a picture or font that is missing.
class TCalibrationScreen {
public:
    TCalibrationScreen(SDL_Surface* layer, const std::string& imageDir);

    void ShowTargets(const std::string& text);
    void ShowTest();
    void MarkTouch(int x, int y, bool isLift);

private:
    using TPicture = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

    void ShowPicture(const TPicture& picture);
    void Write(const std::string& text, int line);

    SDL_Surface* const layer;
    const TPicture targets;
    const TPicture test;
    const std::unique_ptr<TTF_Font, decltype(&TTF_CloseFont)> font;
};
