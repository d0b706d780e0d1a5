#pragma once

#include "station/menus/reports/filtered_report.h"

// A report of the wheel's log: when, who and what, the newest entry first.
class TLogTableReport : public TFilteredReport {
protected:
    TLogTableReport(gcn::Container* parent, int x, int y, int width, int height, int timeWidth = 120);

    static std::string Select();  // the columns; "from" follows

    // The entries of one topic of the view TOPIC_LOG: this station's, or everybody's.
    void SetTopic(const std::string& title, int topic, const std::string& showingOwn,
                  const std::string& showingAll);
    static constexpr int TOPIC_SAS = 1, TOPIC_TICKETS = 2, TOPIC_OPERATOR = 3;
};
