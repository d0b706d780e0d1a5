#pragma once

#include "station/menus/reports/filtered_report.h"

// Who changed which parameter.
class TParamLogPanel : public TFilteredReport {
public:
    TParamLogPanel(gcn::Container* parent, int x, int y, int width, int height);
};
