#include "station/menus/last_games_panel.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "framework/action_names.h"
#include "framework/app_gui_module.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/menus/reports/report_sql.h"

using brix2::pApp;

namespace {

constexpr int64_t USUAL_RING_SIZE = 4000;
constexpr int64_t NO_GAME = -1;

constexpr int DATA_ROWS = 31;
constexpr int DATA_WIDTH = 380, DATA_HEIGHT = 570;
constexpr int LOG_TITLE_HEIGHT = 30, LOG_ROW_HEIGHT = 15;

int64_t RingSize() {
    constexpr char NAME[] = "NUMBER_OF_LAST_GAMES";
    const TParamAnswer size = TPanelBase::pDBSrv->ReadParam(StationAddress(), NAME);
    if (size.Number >= 1) return size.Number;
    if (size.Answered)
        TPanelBase::pDBSrv->_SetParam(WheelAddress(), pApp->GetParam("PlaystationName")->AsString(), NAME,
                                      USUAL_RING_SIZE, std::to_string(USUAL_RING_SIZE).c_str(), nullptr,
                                      nullptr, DEFAULT_LANGUAGE, true);
    return USUAL_RING_SIZE;
}

// About ten seconds before that moment of the game.
std::string ShortlyBefore(const std::string& phaseStart) {
    return "(select coalesce(" + phaseStart +
           " - cast(1 as float) / cast(8460 as float), current_timestamp) from GAME_PHASE_DATA where GAME_ID "
           "= ?)";
}

}  // namespace

TLastGamesPanel::TLastGamesPanel(gcn::Container* parent, int x, int y, int width, int height,
                                 const TLastGamesBar& bar)
    : TMenuPanelBase(parent, x, y, width, height), ringSize(RingSize()), logBottom(bar.Area.y) {
    logs.Pilot = DBPilot;
    pGrid = new TDBGrid(&logs, LOG_TITLE_HEIGHT, LOG_ROW_HEIGHT, this, 0, 0, width, height,
                        LoadFont("AppFontSlim.ttf", 12));
    pGrid->AddTitleColumn(LanguageText(801, "Time"), "LOG_TIME_STR", 120);
    pGrid->AddTitleColumn(LanguageText(808, "Message"), "LOG_MESSAGE", -1);
    pGrid->getList()->addKeyListener(this);

    pGameData = new TStyleListBox(this, width - DATA_WIDTH - 3, height - DATA_HEIGHT - 3, DATA_WIDTH,
                                  DATA_HEIGHT, 2, DATA_ROWS, 0, 5);
    for (int row = 0; row < DATA_ROWS; ++row) {
        pGameData->SetCellWidth(0, row, 270);
        pGameData->SetCellAligment(0, row, gcn::Graphics::LEFT);
        pGameData->SetCellX(1, row, 275);
        pGameData->SetCellWidth(1, row, 100);
        pGameData->SetCellAligment(1, row, gcn::Graphics::RIGHT);
        for (int column : {0, 1}) pGameData->SetCellHeight(column, row, (DATA_HEIGHT - 10) / DATA_ROWS);
    }
    AddBar(bar);
}

void TLastGamesPanel::AddBar(const TLastGamesBar& bar) {
    const TScreenArea& area = bar.Area;
    (new TStyleContainer(this, area.x, area.y, area.width, area.height))
        ->SetBackGroundImage(LoadPicture("MsgPanel.png", area.width, area.height));
    const auto add = [&](const char* id, const char* caption, const char* key, TMenuPoint place) {
        AddSmallButton(*this, {id, 0, caption, key, area.x + place.x, area.y + place.y});
    };
    add("btnEven", "<<", "[ EVEN ]", bar.TenBack);
    add("btnRed", "<", "[ RED ]", bar.Back);
    add("btnClear", "Exit", "[ CLR ]", bar.Exit);
    add("btnBlack", ">", "[ BLK ]", bar.Forward);
    add("btnOdd", ">>", "[ ODD ]", bar.TenForward);

    rbDetails = AddRadioButton("btnRepeat", LanguageText(1710, "Details.."), "grpHISTSHOWLOGS",
                               area.x + bar.Details.x, area.y + bar.Details.y, 80, 54, pPanelButtons, WHITE);
    rbDetails->caption2 = "[ RPT ]";
    rbDetails->markOnPress = false;
    rbDetails->unmarkOnClick = true;
    lblStatus =
        AddText(*this, "", {area.x, area.y + area.height - 25, area.width, 20}, gcn::Graphics::CENTER);
}

int TLastGamesPanel::OnShow() {
    const TParamAnswer newest = pDBSrv->ReadParam(StationAddress(), "LAST_G_SAVE_IX");
    index.reset();
    if (newest.Answered) index = std::max<int64_t>(0, newest.Number);
    age = 0;
    rbDetails->setMarked(false);
    HideMessage();
    ReloadDisplay();
    if (!index) ShowDatabaseError();
    requestModalFocus();
    return 0;
}

int TLastGamesPanel::OnHide() {
    releaseModalFocus();
    SetBackGroundImage(nullptr);
    return 0;
}

void TLastGamesPanel::UpdateButtons() {
    pGrid->setVisible(rbDetails->isMarked());
    pGameData->setVisible(rbDetails->isMarked());
    lblStatus->setCaption(StatusText());
}

std::string TLastGamesPanel::StatusText() const {
    if (!index) return NOT_AVAILABLE;
    const char* remark = age == 0 ? " (Last Game Played)" : age == ringSize - 1 ? " (Oldest Game Saved)" : "";
    return "Game " + MyUtils::int2str(age + 1) + " of " + MyUtils::int2str(ringSize) + remark;
}

std::string TLastGamesPanel::PicturePath() const {
    return index ? pApp->GetParam("OldGamesDir")->AsString() + "/" + std::to_string(*index) + ".png" : "";
}

void TLastGamesPanel::action(const std::string& eventId, gcn::Widget* widget) {
    constexpr std::pair<const char*, int> STEPS[] = {
        {"btnEven", -10}, {"btnRed", -1}, {"btnBlack", 1}, {"btnOdd", 10}};
    for (const auto& [id, games] : STEPS)
        if (eventId == id) Step(games);
    if (eventId == "btnRepeat") {
        if (widget != rbDetails) rbDetails->setMarked(!rbDetails->isMarked());  // the cabinet's key
        if (rbDetails->isMarked()) ReloadDisplay();
    } else if (eventId == "btnClear") {
        Hide();
        pApp->GenerateAction(Action::OnShowAdminMenu);
    }
}

void TLastGamesPanel::Step(int games) {
    if (!index) return;
    const auto inRing = [this](int64_t number) { return (number % ringSize + ringSize) % ringSize; };
    // Pictures of a ring that was once larger lie beyond this one, and are found by going back.
    index = games < 0 && *index + games >= 0 ? *index + games : inRing(*index + games);
    age = inRing(age - games);
    ReloadDisplay();
}

void TLastGamesPanel::ReloadDisplay() {
    const TPicture picture = index ? MakePicture(IMG_Load(PicturePath().c_str())) : nullptr;
    if (index && !picture) std::printf("IMG_Load: %s\n", IMG_GetError());
    SetBackGroundImage(picture ? picture : LoadPicture("NoLastGame.png", getWidth(), getHeight()));
    if (!rbDetails->isMarked()) return;
    RefreshLogs(ShowGameData());
    pApp->RunOnceAfter(ONE_FRAME_MS, this, &TLastGamesPanel::ReadLogs, "TDBGrid::Refresh, 30");
    ShowPleaseWait();
}

int64_t TLastGamesPanel::ShowGameData() {
    brix2::TAppGuiModule::TPNGTexts texts;
    brix2::TAppGuiModule::GetPNGInfo(PicturePath(), texts);
    if (texts.empty()) texts.resize(DATA_ROWS);
    int64_t gameId = NO_GAME;
    for (int row = 0; row < DATA_ROWS; ++row) {
        const bool isUsed = row < static_cast<int>(texts.size());
        const auto [key, text] = isUsed ? texts[row] : std::pair<std::string, std::string>();
        if (key == "Game ID") gameId = std::strtoll(text.c_str(), nullptr, 10);
        pGameData->SetCellCaption(0, row, key);
        pGameData->SetCellCaption(1, row, text);
        for (int column : {0, 1})
            pGameData->SetCellBackgroundColor(column, row, gcn::Color(0, 0, 0, isUsed ? 208 : 0));
    }
    return gameId;
}

// The expressions around the address and the id leave the database only its index of times. The game's last
// ten seconds hold its bets and its win: of those, and of the hour after, the rows that bear its id are
// shown.
void TLastGamesPanel::RefreshLogs(int64_t gameId) {
    const std::string end = ShortlyBefore("GAME_P41_START");
    logs.SQL = "select " + report_sql::TimeText("LOG_TIME") + " as LOG_TIME_STR, LOG_MESSAGE from LOG" +
               " where CLIENT_IP || '' in (?, '192.168.0.254', 'DB')" +
               " and LOG_TIME >= " + ShortlyBefore("GAME_P20_START") + " and LOG_TIME <= dateadd(1 hour to " +
               end + ") and (GAME_ID = ? or LOG_TIME <= " + end + ")" + " order by LOG_ID + 0 descending";
    logs.Values = {StationAddress(), gameId, gameId, gameId, gameId};
    logs.Close();
    pGrid->Place({0, 0, getWidth(), LOG_TITLE_HEIGHT});
}

void TLastGamesPanel::ReadLogs() {
    if (!isVisible()) return;
    if (pGrid->Refresh() != 0) ShowDatabaseError();
    pGrid->Place(
        {0, 0, getWidth(), std::min(logs.Count() * LOG_ROW_HEIGHT + LOG_TITLE_HEIGHT + 10, logBottom)});
    pGrid->SelectFirst();
}
