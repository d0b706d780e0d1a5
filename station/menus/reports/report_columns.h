#pragma once

#include <string>
#include <vector>

#include "station/gui/panels/db_grid.h"

// One column of a report's page.
struct TReportColumn {
    static constexpr int REST = -1;  // of the row's width
    enum TKind { LEFT, CENTER, RIGHT, MONEY };

    std::string Caption;
    const char* Field;
    int Width;
    TKind Kind = LEFT;
};
using TReportColumns = std::vector<TReportColumn>;

void AddColumns(TDBGrid& page, const TReportColumns& columns);

// "Profit [Credit]"
std::string InCredits(const std::string& caption);
