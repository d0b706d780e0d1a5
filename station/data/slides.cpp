#include "station/data/slides.h"

#include "framework/app_gui_module.h"
#include "framework/log_manager.h"

using brix2::TAppGuiModule;

std::vector<TSurface> LoadSlides(const std::string& file, int width, int height) {
    const TSurface picture(TAppGuiModule::LoadImage(file, 0, true, 255, 0, 255));
    std::vector<TSurface> slides;
    if (!picture) return slides;
    while (SDL_Surface* slide = TAppGuiModule::GetSlideFromImage(picture.get(), width, height,
                                                                 static_cast<int>(slides.size())))
        slides.emplace_back(slide);
    if (slides.empty())
        brix2::logman::WriteLog(brix2::LS_GUI | brix2::LT_ERROR, 0,
                                "%s has %d x %d pixels, the screen %d x %d.", file.c_str(), picture->w,
                                picture->h, width, height);
    return slides;
}

SDL_Surface* CreateSlideLayer(int width, int height) {
    return TAppGuiModule::CreateLayer(SDL_GetVideoSurface(), width, height, false, 0, 0, 0, 16);
}

void ShowSlide(const TSurface& slide, SDL_Surface* layer) {
    SDL_FillRect(layer, nullptr, 0);  // the last one would show through its gaps
    SDL_BlitSurface(slide.get(), nullptr, layer, nullptr);
}
