#pragma once

#include "station/menus/reports/filtered_report.h"

// Every movement of credits: bets, wins, pay-ins and pay-outs.
class TCreditLogPanel : public TFilteredReport {
public:
    TCreditLogPanel(gcn::Container* parent, int x, int y, int width, int height);
};
