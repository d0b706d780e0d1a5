#pragma once

#include <string>
#include <vector>

#include "station/data/db_pilot.h"
#include "station/data/lang_messages.h"
#include "station/gui/panels/log_base.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/gui/grid_lines.h"
#include "tests/station/gui/trial_window.h"

// What an attendant reads on a report.
class TReportReader : public TLogBase {
public:
    static std::string Title(TLogBase& report) {
        return (report.*&TReportReader::pCaptionLabel)->getCaption();
    }

    static TDBGrid& Page(TLogBase& report) {
        return *(report.*&TReportReader::Pages).at(report.*&TReportReader::CurrentPage);
    }
    static TMessageBox& MessageBox(TLogBase& report) { return *(report.*&TReportReader::pMessageBox); }
};

// A station with what its reports need, at a real window.
class TReportingStation : public TrialStation {
public:
    explicit TReportingStation(const platform::DatabaseAddress& database, int number = 1)
        : TrialStation(database, number) {
        SetParam("MasterIP", std::string("192.168.0.254"));
        SetParam("PlaystationName", "Playboard_" + std::to_string(number));
        SetParam("ScreenW", TTrialWindow::WIDTH);
        SetParam("FONT_SZ_MSG_BOX", 18);
        (new TLangMessages)->Init(this, "LangMessages1", brix2::LOAD_NOW);
        Pilot->Init(this, "DBPilot1", brix2::LOAD_NOW);
        gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", 15));
    }

    template <class Report>
    static TLogBase* New(gcn::Container* parent) {
        return new Report(parent, 231, 157, 820, 710);
    }
    void WaitForRows() { Window.Pass(140); }

    TDBPilot* const Pilot = new TDBPilot;
    TTrialWindow Window{this};
};
