#include "station/menus/reports/jackpot_history_log.h"

#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"

TJackpotHistoryLog::TJackpotHistoryLog(gcn::Container* parent, int x, int y, int width, int height)
    : TLogBase(parent, x, y, width, height), pDetailDataSet(new TDBDataSet) {
    using C = TReportColumn;
    const std::string lastChange = report_sql::TimeText("LAST_UPDATE") + " as LAST_UPDATE_STR";
    pCaptionLabel->setCaption(LanguageText(942, "Jackpot History Log"));
    pFilter->setVisible(false);

    pDataSet->SQL = "select STATUS, cast(POT_VALUE_MONEY as numeric(18,2)) as POT_VALUE_MONEY, " +
                    lastChange +
                    ", JACKPOT_ID, DESCRIPTION from JACKPOT_PHASE_DATA where JACKPOT_ID like '%GOLD%'"
                    " order by LAST_UPDATE descending, JACKPOT_ID";
    pDataSet->KeyField = "JACKPOT_ID";
    pGrid->Place({pGrid->getX(), pGrid->getY(), pGrid->getWidth(), 378});
    pGrid->setOnSelectFunction(OnMyGridSelect, this);
    AddColumns(*pGrid, {{"Last Change", "LAST_UPDATE_STR", 150},
                        {"Jackpot Id", "JACKPOT_ID", 160},
                        {"Pot Value[money]", "POT_VALUE_MONEY", 110, C::MONEY},
                        {"Jackpot Status", "STATUS", 90},
                        {"Description", "DESCRIPTION", C::REST}});

    pDetailDataSet->Pilot = DBPilot;
    pDetailDataSet->SQL = "select CLIENT_IP, STATUS, JACKPOT_ID, " + lastChange +
                          " from JACKPOT_CLIENTS where JACKPOT_ID = ?"
                          " order by iif(STATUS in ('WIN', 'PAID'), 0, 1), LAST_UPDATE descending";
    pDetailGrid = new TDBGrid(pDetailDataSet.get(), 30, 20, this, 6, 433, width - 13, 200, pFont);
    AddColumns(*pDetailGrid, {{"Last Change", "LAST_UPDATE_STR", 150},
                              {"Slot Name", "CLIENT_IP", 160},
                              {"Jackpot Id", "JACKPOT_ID", 200},
                              {"Status", "STATUS", C::REST}});
}

int TJackpotHistoryLog::OnMyGridSelect(void* panel, const TDBField* jackpotId) {
    static_cast<TJackpotHistoryLog*>(panel)->ReloadDetailTable(jackpotId);
    return 0;
}

void TJackpotHistoryLog::ReloadDetailTable(const TDBField* jackpotId) {
    if (jackpotId == nullptr) return pDetailDataSet->Close();
    pDetailDataSet->Values = {jackpotId->asString()};
    Read(*pDetailGrid);
    pDetailGrid->SelectFirst();
}
