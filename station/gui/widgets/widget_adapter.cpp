#include "station/gui/widgets/widget_adapter.h"

// The library offers a key to the containers around its widget too. One that has got the focus by this very
// key, from a panel that closed, must not act on it again.
void TKeyListener::keyPressed(gcn::KeyEvent& event) {
    const auto* widget = dynamic_cast<gcn::Widget*>(this);
    if (widget && widget != event.getSource() && widget->isFocused()) return;
    keyPress(event.getKey());
}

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
