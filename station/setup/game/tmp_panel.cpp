#include "station/setup/game/tmp_panel.h"

#include <SDL_console/SDL_console.h>

#include <algorithm>
#include <cstdio>

#include "framework/app_gui_module.h"
#include "framework/application.h"
#include "station/gui/drawing/screen_area.h"
#include "station/gui/drawing/style_graphics.h"

namespace {

constexpr int LINES = 100;

}  // namespace

TTmpPanel::TTmpPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TStyleContainer(parent, x, y, width, height),
      surface(brix2::TAppGuiModule::CreateLayer(SDL_GetVideoSurface(), width, height, false, 0, 0, 0, 16)) {
    TStyleContainer::setVisible(false);
    const std::string font = brix2::pApp->GetParam("ImageDir")->AsString() + "/ConsoleFont.bmp";
    if (surface) console = CON_Init(font.c_str(), surface, LINES, TScreenArea{0, 0, width, height}.Rect());
    if (!console) {
        std::puts("WARNING: Can not load GUI console!");
        return;
    }
    char noPrompt[] = "";
    CON_SetPrompt(console, noPrompt);
    CON_Alpha(console, 255);
}

// CON_Destroy would also free the font of the station's own console.
TTmpPanel::~TTmpPanel() {
    if (console) CON_Free(console);
    SDL_FreeSurface(surface);
}

void TTmpPanel::Open() {
    if (!console) return;
    CON_Show(console);
    isChanged = true;
    requestMoveToTop();
    setVisible(true);
}

void TTmpPanel::Close() {
    if (!isVisible()) return;
    CON_Hide(console);
    setVisible(false);
}

// What is too long for a line of the console goes on in the next one.
void TTmpPanel::WriteLine(const std::string& line) {
    if (!console) return;
    const auto width = static_cast<size_t>(std::clamp(console->VChars, 1, CON_CHARS_PER_LINE));
    for (size_t at = 0; at < line.size(); at += width) CON_Out(console, "%s", line.substr(at, width).c_str());
    isChanged = true;
}

void TTmpPanel::draw(gcn::Graphics* graphics) {
    auto* screen = dynamic_cast<TStyleGraphics*>(graphics);
    if (!console || !screen) return;
    const SDL_Rect whole = TScreenArea{0, 0, surface->w, surface->h}.Rect();
    if (isChanged || console->Visible == CON_OPENING) {
        CON_DrawConsole(console);
        screen->SurfaceChanged(surface, whole);
        isChanged = false;
    }
    screen->drawSDLSurface(surface, whole, whole);
}
