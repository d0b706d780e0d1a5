#include "artwork/picture.h"
#include "artwork/player_screen.h"

Pictures ScreenSkins() {
    constexpr struct {
        const char* file;
        TScreenView view;
        SkinLook look;
    } skins[] = {
        {"00_Screen1280_normal.png", TScreenView::Table, SkinLook::Normal},
        {"00_Screen1280_hover.png", TScreenView::Table, SkinLook::Hover},
        {"00_Screen1280_disable_win.png", TScreenView::Table, SkinLook::DisableWin},
        {"00_Track1280_normal.png", TScreenView::Track, SkinLook::Normal},
        {"00_Track1280_hover.png", TScreenView::Track, SkinLook::Hover},
        {"00_Track1280_disable_win.png", TScreenView::Track, SkinLook::DisableWin},
    };
    Pictures pictures;
    for (const auto& skin : skins)
        pictures.push_back({skin.file, PLAYER_SCREEN_WIDTH, PLAYER_SCREEN_HEIGHT, Cut::None,
                            [skin](Canvas& canvas) { PaintPlayerScreen(canvas, skin.view, skin.look); }});
    return pictures;
}
