#pragma once

#include <memory>

#include "station/gui/panels/log_base.h"

// The jackpot's rounds, and below them the stations that took part in the selected one.
class TJackpotHistoryLog : public TLogBase {
public:
    TJackpotHistoryLog(gcn::Container* parent, int x, int y, int width, int height);

private:
    static int OnMyGridSelect(void* panel, const TDBField* jackpotId);
    void ReloadDetailTable(const TDBField* jackpotId);

    const std::unique_ptr<TDBDataSet> pDetailDataSet;
    TDBGrid* pDetailGrid;
};
