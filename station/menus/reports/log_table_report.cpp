#include "station/menus/reports/log_table_report.h"

#include "station/data/addresses.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"
#include "station/menus/reports/this_station.h"

namespace {

constexpr int64_t TOPIC_SPAN = 1000000000000000;  // as in TOPIC_LOG

const report_sql::TAddressNames WRITERS{
    "PLAYBOARD", {{"192.168.0.254", "GAME Master"}, {"DB", "DATABASE"}, {"192.168.0.253", "REMOTE ADMIN"}}};

}  // namespace

TLogTableReport::TLogTableReport(gcn::Container* parent, int x, int y, int width, int height, int timeWidth)
    : TFilteredReport(parent, x, y, width, height) {
    AddColumns(*pGrid, {{LanguageText(801, "Time"), "LOG_TIME", timeWidth},
                        {LanguageText(807, "Client"), "CLIENT", 85},
                        {LanguageText(808, "Message"), "LOG_MESSAGE", TReportColumn::REST}});
    ShowWhole("LOG_MESSAGE");
}

std::string TLogTableReport::Select() {
    return "select " + report_sql::TimeText("LOG_TIME") + " as LOG_TIME, " +
           report_sql::AddressName("CLIENT_IP", WRITERS) + " as CLIENT, LOG_MESSAGE, LOG_ID ";
}

void TLogTableReport::SetTopic(const std::string& title, int topic, const std::string& showingOwn,
                               const std::string& showingAll) {
    const std::string entries = Select() + "from TOPIC_LOG where TOPIC_PLACE between ? and ?";
    const std::string newestFirst = " order by TOPIC_PLACE descending";
    const int64_t first = topic * TOPIC_SPAN, last = first + TOPIC_SPAN - 1;
    SetChoices(title, {{this_station::FilterCaption(),
                        showingOwn + " PLAYBOARD " + this_station::Number(),
                        entries + " and CLIENT_IP = ?" + newestFirst,
                        {first, last, StationAddress()}},
                       {"Show ALL", showingAll + " - Filter is OFF", entries + newestFirst, {first, last}}});
}
