#pragma once

#include "station/menus/reports/log_table_report.h"

// Tickets printed and redeemed, and the bill validator through which they come.
class TTicketsLog : public TLogTableReport {
public:
    TTicketsLog(gcn::Container* parent, int x, int y, int width, int height);
};
