#pragma once

#include <optional>

#include "station/data/db_data_set.h"
#include "station/gui/panels/db_grid.h"
#include "station/gui/panels/menu_panel_base.h"
#include "station/menus/menu_places.h"

// Pages through the pictures that the station took of its games, with each game's data and log on request. It
// covers the screen in the menu's place.
class TLastGamesPanel : public TMenuPanelBase {
public:
    TLastGamesPanel(gcn::Container* parent, int x, int y, int width, int height, const TLastGamesBar& bar);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    int OnHide() override;

private:
    void AddBar(const TLastGamesBar& bar);
    void UpdateButtons() override;
    std::string StatusText() const;
    std::string PicturePath() const;

    void Step(int games);
    void ReloadDisplay();
    int64_t ShowGameData();  // the game's id
    void RefreshLogs(int64_t gameId);
    void ReadLogs();

    const int64_t ringSize;        // the pictures are numbered 0 to ringSize - 1, round and round
    std::optional<int64_t> index;  // of the one that is shown; empty when the database didn't tell the newest
    int64_t age = 0;               // games that were played since
    const int logBottom;

    TDBDataSet logs;
    TDBGrid* pGrid;
    TStyleListBox* pGameData;
    TStyleRadioButton* rbDetails;
    TStyleLabel* lblStatus;
};
