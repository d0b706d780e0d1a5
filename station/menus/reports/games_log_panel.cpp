#include "station/menus/reports/games_log_panel.h"

#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"

using report_sql::TimeText;

TGamesLogPanel::TGamesLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TLogBase(parent, x, y, width, height) {
    pCaptionLabel->setCaption(LanguageText(924, "Old games log"));
    pFilter->setVisible(false);
    pDataSet->SQL = "select RES_GAME_ID as GAME_NUMBER, " + TimeText("RES_GAME_START") +
                    " as GAME_STARTED, " + TimeText("RES_GAME_BETS_CLOSED") + " as BETS_CLOSED, " +
                    TimeText("RES_GAME_FINISHED") +
                    " as GAME_COMPLETED,"
                    " case RES_GAME_WIN_NUMBER when 37 then '00' else RES_GAME_WIN_NUMBER end as WINNUMBER,"
                    " RES_GAME_FINISH_STRING as LAST_MESSAGE"
                    " from LOG_GAMES(1000) order by RES_GAME_ID descending";
    ShowWhole("LAST_MESSAGE");
    AddColumns(*pGrid, {{LanguageText(802, "GameID"), "GAME_NUMBER", 80},
                        {LanguageText(809, "Started"), "GAME_STARTED", 150},
                        {LanguageText(810, "Bets closed"), "BETS_CLOSED", 150},
                        {LanguageText(811, "Finished"), "GAME_COMPLETED", 150},
                        {LanguageText(812, "Win"), "WINNUMBER", 40},
                        {LanguageText(808, "Message"), "LAST_MESSAGE", TReportColumn::REST}});
}
