#pragma once

#include "station/menus/reports/log_table_report.h"

// Whatever the log holds beside the accounting link, tickets and the operators' doings.
class TEventLogPanel : public TLogTableReport {
public:
    TEventLogPanel(gcn::Container* parent, int x, int y, int width, int height);
};
