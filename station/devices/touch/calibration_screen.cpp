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
    constexpr int LEFT = 80, TOP = 80, LINE_HEIGHT = 20, HALF_TARGET = 60;
    const int room = layer->w * 7 / 8 - HALF_TARGET - LEFT;  // the second target is at that height
    std::string fitting = text;
    for (int width = 0; TTF_SizeUTF8(font.get(), fitting.c_str(), &width, nullptr) == 0 && width > room;) {
        const size_t blank = fitting.rfind(' ');
        if (blank == std::string::npos) break;
        fitting.resize(blank);
    }
    const TPicture letters(TTF_RenderUTF8_Blended(font.get(), fitting.c_str(), {255, 255, 255, 0}),
                           SDL_FreeSurface);
    if (letters)
        SDL_BlitSurface(letters.get(), nullptr, layer,
                        TAppGuiModule::CreateRect(LEFT, TOP + LINE_HEIGHT * line, 0, 0));
    if (fitting.size() < text.size()) Write(text.substr(fitting.size() + 1), line + 1);
}
