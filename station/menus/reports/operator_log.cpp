#include "station/menus/reports/operator_log.h"

#include "station/gui/drawing/language_caption.h"

TOperatorLog::TOperatorLog(gcn::Container* parent, int x, int y, int width, int height)
    : TLogTableReport(parent, x, y, width, height) {
    SetTopic(LanguageText(932, "Operator activity log"), TOPIC_OPERATOR, "only ACTIVITY on",
             "ACTIVITY on ALL PLAYBOARDS");
}
