#include "station/menus/reports/roulette_log_panel.h"

#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"

TRouletteLogPanel::TRouletteLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TLogBase(parent, x, y, width, height) {
    pCaptionLabel->setCaption(LanguageText(923, "Roulette day totals log"));
    pFilter->setVisible(false);
    pDataSet->SQL = "select " + report_sql::DateText("RES_OP_DATE") +
                    " as OP_DATE, cast(RES_BET_CRE as varchar(21)) as BET_SUM,"
                    " cast(RES_WIN_CRE as varchar(21)) as WIN_SUM,"
                    " cast(RES_BET_CRE - RES_WIN_CRE as varchar(21)) as PROFIT from LOG_CRE_ROULETTE(21)";
    AddColumns(*pGrid, {{LanguageText(822, "Date"), "OP_DATE", 200},
                        {InCredits(LanguageText(817, "Total bet")), "BET_SUM", 200},
                        {InCredits(LanguageText(818, "Total win")), "WIN_SUM", 200},
                        {InCredits(LanguageText(821, "Profit")), "PROFIT", 200}});
}
