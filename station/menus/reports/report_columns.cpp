#include "station/menus/reports/report_columns.h"

#include "station/gui/drawing/language_caption.h"

namespace {

gcn::Graphics::Alignment AlignmentOf(TReportColumn::TKind kind) {
    if (kind == TReportColumn::LEFT) return gcn::Graphics::LEFT;
    return kind == TReportColumn::CENTER ? gcn::Graphics::CENTER : gcn::Graphics::RIGHT;
}

}  // namespace

void AddColumns(TDBGrid& page, const TReportColumns& columns) {
    for (const TReportColumn& column : columns)
        page.AddTitleColumn(column.Caption, column.Field, column.Width, AlignmentOf(column.Kind),
                            column.Kind == TReportColumn::MONEY);
}

std::string InCredits(const std::string& caption) {
    return caption + " [" + LanguageText(709, "Credit") + "]";
}
