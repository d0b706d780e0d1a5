#include "station/menus/reports/event_log_panel.h"

#include "station/data/addresses.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/this_station.h"

TEventLogPanel::TEventLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TLogTableReport(parent, x, y, width, height, 127) {
    // Most entries are events, so the newest ones are found soonest by walking back from the end.
    const std::string events = Select() +
                               "from LOG where LOG_TYPE_ID + 0 not in (100601, 100602)"
                               " and LOG_TYPE_ID + 0 not between 1024 and 1535"
                               " and LOG_TYPE_ID + 0 not between 2560 and 2815";
    const std::string ofOne = events + " and CLIENT_IP = ? order by CLIENT_IP descending, LOG_ID descending";
    const std::string newestFirst = " order by LOG_ID descending";
    const std::string master = "192.168.0.254";
    SetChoices(LanguageText(908, "Event log"),
               {{this_station::FilterCaption(),
                 "only events for PLAYBOARD " + this_station::Number(),
                 ofOne,
                 {StationAddress()}},
                {"Only Game", "only events for GAME Master", ofOne, {master}},
                {"All Plybrd",
                 "events for ALL PLAYBOARDS",
                 events + " and CLIENT_IP || '' starting with '192.168.0.' and CLIENT_IP <> ?" + newestFirst,
                 {master}},
                {"Show ALL", "ALL events - Filter is OFF", events + newestFirst}});
}
