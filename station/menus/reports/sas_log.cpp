#include "station/menus/reports/sas_log.h"

#include "station/gui/drawing/language_caption.h"

TSASLog::TSASLog(gcn::Container* parent, int x, int y, int width, int height)
    : TLogTableReport(parent, x, y, width, height) {
    SetTopic(LanguageText(930, "SAS log"), TOPIC_SAS, "only SAS events for", "ALL SAS events");
}
