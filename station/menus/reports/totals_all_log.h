#pragma once

#include "station/menus/reports/totals_report.h"

// The meters of every station and of the whole wheel: since ever, or of one of the last five years.
class TTotalsAllLog : public TTotalsReport {
public:
    TTotalsAllLog(gcn::Container* parent, int x, int y, int width, int height);

    int OnShow() override;
    void OnRefresh() override;
    void OnPageChange() override;
    void OnAfterGridRefresh() override;

private:
    int ChosenYear() const { return BuildYear - FilterValue + 1; }

    int BuildYear = 0;  // that of the last opening: captions and rows both count back from it
};
