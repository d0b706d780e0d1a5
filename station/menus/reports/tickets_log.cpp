#include "station/menus/reports/tickets_log.h"

#include "station/gui/drawing/language_caption.h"

TTicketsLog::TTicketsLog(gcn::Container* parent, int x, int y, int width, int height)
    : TLogTableReport(parent, x, y, width, height) {
    SetTopic(LanguageText(931, "Ticket log"), TOPIC_TICKETS, "only TICKETS for", "ALL TICKETS");
}
