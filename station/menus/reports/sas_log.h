#pragma once

#include "station/menus/reports/log_table_report.h"

// What passed between the stations and the casino's accounting system.
class TSASLog : public TLogTableReport {
public:
    TSASLog(gcn::Container* parent, int x, int y, int width, int height);
};
