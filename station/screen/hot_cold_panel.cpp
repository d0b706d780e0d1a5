#include "station/screen/hot_cold_panel.h"

#include "framework/application.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/gui/drawing/fonts.h"

THotColdPanel::THotColdPanel(gcn::Container* parent, const std::string& backgroundDir, int x, int y,
                             int width, int height)
    : TPanelBase(parent, x, y, width, height) {
    int64_t isShown = 1;
    if (pDBSrv)
        pDBSrv->ReadOrAddParamPS(
            brix2::pApp->GetParam("ClientIP")->AsString(), "SHOW_HOT_COLD_PANEL_ON_PLAYER_SCREEN", &isShown,
            nullptr, isShown, "1", "Show HotCold Panel On Player Screen",
            "Ali prikazujemo hot cold stevilke na igralcevem ekranu.", PARAMETER_LANGUAGE);
    setVisible(isShown != 0);
    if (isShown == 0) return;
    SetBackGroundImage(LoadPicture(backgroundDir + "hotcold_panel.png", width, height));
    pHotBar = AddBar(107);
    pColdBar = AddBar(284);
}

// The bars keep their place in the parent wherever the panel stands.
TStyleNumberBar* THotColdPanel::AddBar(int parentX) {
    auto* bar =
        new TStyleNumberBar(this, parentX - getX(), 14 - getY(), 200, 32, LoadFont("AppFontNoBld.ttf", 19));
    bar->count = HOT_OR_COLD;
    bar->firstSpacing = bar->spacing = 12;
    const TPicture black = LoadPicture("BlkNum.png");
    const TPicture red = LoadPicture("RedNum.png");
    const TPicture green = LoadPicture("GrnNum.png");
    bar->SetBlkImageL(black);
    bar->SetRedImageL(red);
    bar->SetGrnImageL(green);
    bar->SetBlkImage(black);
    bar->SetRedImage(red);
    bar->SetGrnImage(green);
    return bar;
}

void THotColdPanel::addHotNumber(int number) {
    if (pHotBar) pHotBar->AddNumber(number, 0);
}

void THotColdPanel::addColdNumber(int number) {
    if (pColdBar) pColdBar->AddNumber(number, 0);
}
