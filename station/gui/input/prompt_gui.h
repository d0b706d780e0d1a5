#pragma once

#include <guichan.hpp>

// The widget library's, which can also handle its input between two frames.
class TPromptGui : public gcn::Gui {
public:
    void TakeInput() {
        handleKeyInput();
        handleMouseInput();
    }
    gcn::Widget* WidgetAt(int x, int y) { return getWidgetAt(x, y); }
};
