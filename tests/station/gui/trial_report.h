#pragma once

#include "station/gui/panels/log_base.h"

// The wheel's log on two pages, of all stations or of this one.
class TTrialReport : public TLogBase {
public:
    explicit TTrialReport(gcn::Container* parent) : TLogBase(parent, 230, 157, 820, 710) {
        pGrid->AddTitleColumn("Time", "LOG_TIME", 180);
        pGrid->AddTitleColumn("Station", "CLIENT_IP", 150, gcn::Graphics::CENTER);
        pGrid->AddTitleColumn("What happened", "LOG_MESSAGE", -1);
        TDBGrid* details = AddPage();
        details->AddTitleColumn("No.", "LOG_ID", 150, gcn::Graphics::RIGHT);
        details->AddTitleColumn("Game", "GAME_ID", 150, gcn::Graphics::RIGHT);
        details->AddTitleColumn("Kind", "LOG_TYPE_ID", -1);
        pFilter->AddValue("All", "", 0);
        pFilter->AddValue("This one", "", 1);
        pCaptionLabel->setCaption("EVENTS - press [ PAY ] button to change filter");
    }

    void OnRefresh() override {
        const std::string own = " where CLIENT_IP = '" + brix2::pApp->GetParam("ClientIP")->AsString() + "'";
        pDataSet->SQL = "select * from LOG" + (FilterValue == 0 ? "" : own) + " order by LOG_ID";
    }

    using TLogBase::Pages;
    using TLogBase::pDataSet;
    using TLogBase::pFilter;
    using TLogBase::pMessageBox;
};
