#include "station/gui/drawing/skins.h"

#include <cstdio>

#include "framework/application.h"
#include "station/gui/drawing/gui_files.h"
#include "station/gui/panels/panel_base.h"
#include "station/gui/system_gui.h"

namespace {

constexpr Uint8 KEY_COLOR[] = {255, 0, 255};
constexpr Uint8 PLAIN_COLOR[] = {0x14, 0x30, 0x4A};

struct TSkin {
    SDL_Surface*& surface;
    TPicture& picture;
    const char* view;
    const char* look;
};
const TSkin SKINS[] = {
    {TSystemGUI::psfcNormal, TPanelBase::pimgNormal, "Screen", "_normal.png"},
    {TSystemGUI::psfcHover, TPanelBase::pimgHover, "Screen", "_hover.png"},
    {TSystemGUI::psfcDisabled, TPanelBase::pimgDisable, "Screen", "_disable_win.png"},
    {TSystemGUI::psfcTrackNormal, TPanelBase::pimgNormalTrack, "Track", "_normal.png"},
    {TSystemGUI::psfcTrackHover, TPanelBase::pimgHoverTrack, "Track", "_hover.png"},
    {TSystemGUI::psfcTrackDisabled, TPanelBase::pimgDisableTrack, "Track", "_disable_win.png"},
};

SDL_Surface* PlainSkin(int width, int height) {
    SDL_Surface* skin = SDL_CreateRGBSurface(SDL_SWSURFACE, width, height, 16, 0xF800, 0x07E0, 0x001F, 0);
    if (!skin) return nullptr;
    SDL_FillRect(skin, nullptr, SDL_MapRGB(skin->format, PLAIN_COLOR[0], PLAIN_COLOR[1], PLAIN_COLOR[2]));
    return skin;
}

}  // namespace

void LoadSkins() {
    const auto parameter = [](const char* name) { return brix2::pApp->GetParam(name); };
    const auto width = static_cast<int>(parameter("ScreenW")->AsInteger());
    const auto height = static_cast<int>(parameter("ScreenH")->AsInteger());
    const std::string game = parameter("IS_DOUBLE_ZERO")->AsInteger() != 0 ? "00_" : "";
    std::printf("Loading images from \"%s\"\n", parameter("ImageDir")->AsString().c_str());
    for (const TSkin& skin : SKINS) {
        const std::string path = ImagePath(game + skin.view + std::to_string(width) + skin.look);
        skin.surface =
            brix2::TAppGuiModule::LoadImage(path, 0, true, KEY_COLOR[0], KEY_COLOR[1], KEY_COLOR[2]);
        if (!skin.surface) {
            ReportMissing(path, "no such picture");
            skin.surface = PlainSkin(width, height);
        }
        skin.picture = MakePicture(skin.surface);
        skin.surface = SurfaceOf(skin.picture.get());
    }
}

void FreeSkins() {
    for (const TSkin& skin : SKINS) {
        skin.picture.reset();
        skin.surface = nullptr;
    }
}
