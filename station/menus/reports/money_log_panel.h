#pragma once

#include "station/menus/reports/filtered_report.h"

// Money that came in and went out, by whichever way.
class TMoneyLogPanel : public TFilteredReport {
public:
    TMoneyLogPanel(gcn::Container* parent, int x, int y, int width, int height);
};
