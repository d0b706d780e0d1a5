#include "station/menus/reports/param_log_panel.h"

#include "station/data/addresses.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/reports/report_columns.h"
#include "station/menus/reports/report_sql.h"
#include "station/menus/reports/this_station.h"

namespace {

const report_sql::TAddressNames OWNERS{"PLAYBOARD",
                                       {{"192.168.0.254", "GAME Master"},
                                        {"DB", "DATABASE"},
                                        {"192.168.0.0", "DEFAULT"},
                                        {"192.168.0.253", "REMOTE ADMIN"}}};

}  // namespace

TParamLogPanel::TParamLogPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TFilteredReport(parent, x, y, width, height) {
    AddColumns(*pGrid, {{LanguageText(801, "Time"), "OP_TIME", 120},
                        {LanguageText(807, "Client"), "CLIENT", 85},
                        {LanguageText(808, "Message"), "P_MESSAGE", TReportColumn::REST}});
    ShowWhole("P_MESSAGE");  // the rights of a key are longer than the column

    const std::string changes = "select " + report_sql::TimeText("RES_OP_TIME") + " as OP_TIME, " +
                                report_sql::AddressName("RES_CLIENT_IP", OWNERS) +
                                " as CLIENT, RES_MESSAGE as P_MESSAGE from LOG_PARAM_C(1000)";
    // A station signs with a blank or an underscore before its number, and the pattern's "_" is either.
    const std::string signedHere = "Playboard_" + this_station::Number() + " %";
    SetChoices(LanguageText(905, "Parameter changes log"),
               {{this_station::FilterCaption(),
                 "changes for PLAYBOARD " + this_station::Number(),
                 changes + " where RES_CLIENT_IP = ? or RES_MESSAGE like ?",
                 {StationAddress(), signedHere}},
                {"Only Game",
                 "only changes for GAME parameters",
                 changes + " where RES_CLIENT_IP = ?",
                 {MasterAddress()}},
                {"All Plybrd", "changes for all PLAYBOARDS",
                 changes + " where RES_CLIENT_IP like '192.168.0.%' and RES_CLIENT_IP <> '192.168.0.254'"},
                {"Show ALL", "ALL PARAMETER CHANGES - Filter is OFF", changes}});
}
