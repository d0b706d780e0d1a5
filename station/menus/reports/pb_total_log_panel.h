#pragma once

#include "framework/timed_task.h"
#include "station/menus/reports/totals_report.h"

// The money of the last days, one row to a day: this station's, or that of all.
class TPBTotalLogPanel : public TTotalsReport {
public:
    TPBTotalLogPanel(gcn::Container* parent, int x, int y, int width, int height);

    void OnRefresh() override;
    void OnPageChange() override;
    void logic() override;
    void action(const std::string& eventId, gcn::Widget* widget) override;

private:
    void RefreshAfterLastStep();
    void RefreshNow();

    int64_t Days = 5;
    TParamSlideValue* pDaysSelector;
    brix2::TTimedTaskHandler* pRefreshTask = nullptr;  // while one waits
};
