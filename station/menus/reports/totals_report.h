#pragma once

#include <string>
#include <vector>

#include "station/gui/panels/log_base.h"
#include "station/menus/reports/report_columns.h"

// A report of amounts, too many for one page.
class TTotalsReport : public TLogBase {
protected:
    // The first column stands on every page.
    TTotalsReport(gcn::Container* parent, int x, int y, int width, int height, const TReportColumn& first,
                  const std::vector<TReportColumns>& pages);

    std::string TitleWithPage(const std::string& name) const;
};
