#pragma once

#include "station/gui/drawing/pictures.h"
#include "station/gui/widgets/widget_adapter.h"

constexpr int TRANSPARENT_COLOR = 0xFF00FF;  // a background of this colour isn't drawn

// What every screen is built from. It owns its children: a widget made with `new` belongs to the container it
// is added to, until it is removed or deleted.
class TStyleContainer : public TWidget<gcn::Container>, public TActionListener, public TKeyListener {
public:
    TStyleContainer(gcn::Container* parent, int x, int y, int width, int height, gcn::Font* font = nullptr);
    ~TStyleContainer() override;

    void SetBackGroundImage(TPicture image, int x = 0, int y = 0);
    // Direct children only.
    const std::list<gcn::Widget*>& Children() const { return mWidgets; }
    void SetChildrenVisible(bool visible);
    void SetChildrenFocusable(bool focusable);
    void SetChildrenEnabled(bool enabled);
    void SetChildrenTabInEnabled(bool enabled);

    // Where the presses of all buttons end, and those of the cabinet's keys with the panel as the widget.
    void action(const std::string& eventId, gcn::Widget* widget) override;
    void keyPress(const gcn::Key& key) override;

    void logic() override;
    void draw(gcn::Graphics* graphics) override;
    gcn::Widget* getWidgetAt(int x, int y) override;

    bool isDialog = false;  // while it is to be seen nothing behind it takes a touch

    // A key reaches the focused widget and its listeners, not the containers around it a second time.
    const std::list<gcn::KeyListener*>& _getKeyListeners() override;

protected:
    void DrawBackground(gcn::Graphics* graphics);
    virtual bool IsTouchable(const gcn::Widget& /*child*/) const { return true; }

private:
    int backgroundX = 0;
    int backgroundY = 0;
    TPicture backgroundImage;
};
