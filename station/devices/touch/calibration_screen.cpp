#include "station/devices/touch/calibration_screen.h"

#include <cstdio>

#include "framework/app_gui_module.h"

using brix2::TAppGuiModule;

TCalibrationScreen::TCalibrationScreen(SDL_Surface* layer, const std::string& imageDir)
    : layer(layer),
      targets(TAppGuiModule::LoadImage(imageDir + "/TouchCalib.png"), SDL_FreeSurface),
      test(TAppGuiModule::LoadImage(imageDir + "/TouchCalibConfirm.png"), SDL_FreeSurface),
      font(TTF_OpenFont((imageDir + "/AppFont.ttf").c_str(), 16), TTF_CloseFont) {
    if (!targets || !test) std::puts("WARNING! Can not load touch screen calibration images!!");
    if (!font) std::printf("Can not open font: %s\n", SDL_GetError());
}

void TCalibrationScreen::ShowTargets(const std::string& text) {
    ShowPicture(targets);
    Write(text, 0);
}

void TCalibrationScreen::ShowTest() {
    ShowPicture(test);
    Write("Calibration OK. Test your touchscreen and save or discard changes.", 0);
    Write("New settings will be discarded automaticaly after 10 seconds of inactivity...", 1);
}

void TCalibrationScreen::MarkTouch(int x, int y, bool isLift) {
    if (x < layer->w && y < layer->h)
        SDL_FillRect(layer, TAppGuiModule::CreateRect(x, y, 1, 1), isLift ? 0xFF00 : 0);
}

void TCalibrationScreen::ShowPicture(const TPicture& picture) {
    SDL_FillRect(layer, nullptr, 0);
    if (picture) SDL_BlitSurface(picture.get(), nullptr, layer, nullptr);
}

void TCalibrationScreen::Write(const std::string& text, int line) {
    if (!font) return;
    const TPicture letters(TTF_RenderUTF8_Blended(font.get(), text.c_str(), {255, 255, 255, 0}),
                           SDL_FreeSurface);
    if (letters)
        SDL_BlitSurface(letters.get(), nullptr, layer, TAppGuiModule::CreateRect(80, 80 + 20 * line, 0, 0));
}
