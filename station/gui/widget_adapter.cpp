#include "station/gui/widget_adapter.h"

void SetVisible(gcn::Widget* widget, bool visible) {
    if (auto* own = dynamic_cast<TOwnSetters*>(widget)) {
        own->setVisible(visible);
    } else if (widget) {
        widget->setVisible(visible);
    }
}

void SetEnabled(gcn::Widget* widget, bool enabled) {
    if (auto* own = dynamic_cast<TOwnSetters*>(widget)) {
        own->setEnabled(enabled);
    } else if (widget) {
        widget->setEnabled(enabled);
    }
}
