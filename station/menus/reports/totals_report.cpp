#include "station/menus/reports/totals_report.h"

TTotalsReport::TTotalsReport(gcn::Container* parent, int x, int y, int width, int height,
                             const TReportColumn& first, const std::vector<TReportColumns>& pages)
    : TLogBase(parent, x, y, width, height) {
    pGrid->Place({21, 55, width - 40, 578});
    pGrid->setTitleBarHeight(40);
    for (const TReportColumns& columns : pages) {
        TDBGrid& page = &columns == &pages.front() ? *pGrid : *AddPage();
        page.setRowsHeight(17);  // a month, or thirty stations and their sum
        AddColumns(page, {first});
        AddColumns(page, columns);
    }
}

std::string TTotalsReport::TitleWithPage(const std::string& name) const {
    return name + " [values are in " + Currency + " where applicable] - Page " +
           std::to_string(CurrentPage + 1) + " of " + std::to_string(Pages.size());
}
