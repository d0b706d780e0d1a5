#pragma once

#include "station/menus/reports/log_table_report.h"

// What attendants and operators did.
class TOperatorLog : public TLogTableReport {
public:
    TOperatorLog(gcn::Container* parent, int x, int y, int width, int height);
};
