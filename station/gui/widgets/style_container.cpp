#include "station/gui/widgets/style_container.h"

#include "station/gui/input/board_keys.h"

TStyleContainer::TStyleContainer(gcn::Container* parent, int x, int y, int width, int height,
                                 gcn::Font* font) {
    setFont(font);
    setBackgroundColor(TRANSPARENT_COLOR);
    setBaseColor(0x000000);
    setSize(width, height);
    setFocusable(false);
    addKeyListener(this);
    addActionListener(this);
    if (parent) parent->add(this, x, y);
}

// A child that ends leaves the list by itself.
TStyleContainer::~TStyleContainer() {
    while (!mWidgets.empty()) delete mWidgets.back();
}

void TStyleContainer::SetBackGroundImage(TPicture image, int x, int y) {
    backgroundImage = std::move(image);
    backgroundX = x;
    backgroundY = y;
}

void TStyleContainer::SetChildrenVisible(bool visible) {
    for (gcn::Widget* child : mWidgets) SetVisible(child, visible);
}

void TStyleContainer::SetChildrenFocusable(bool focusable) {
    for (gcn::Widget* child : mWidgets) child->setFocusable(focusable);
}

void TStyleContainer::SetChildrenEnabled(bool enabled) {
    for (gcn::Widget* child : mWidgets) SetEnabled(child, enabled);
}

void TStyleContainer::SetChildrenTabInEnabled(bool enabled) {
    for (gcn::Widget* child : mWidgets) child->setTabInEnabled(enabled);
}

void TStyleContainer::action(const std::string&, gcn::Widget*) {}

void TStyleContainer::keyPress(const gcn::Key& key) {
    for (const std::string& eventId : BoardKeyEventIds(key.getValue())) Receive(eventId, this);
}

// Most of a station's widgets lie in closed windows.
void TStyleContainer::logic() {
    if (isVisible()) logicChildren();
}

void TStyleContainer::draw(gcn::Graphics* graphics) {
    if (!graphics) return;
    DrawBackground(graphics);
    graphics->setFont(getFont());
    drawChildren(graphics);
}

gcn::Widget* TStyleContainer::getWidgetAt(int x, int y) {
    for (auto child = mWidgets.rbegin(); child != mWidgets.rend(); ++child) {
        if (!(*child)->isVisible()) continue;
        if ((*child)->getDimension().isPointInRect(x, y) && IsTouchable(**child)) return *child;
        const auto* container = dynamic_cast<const TStyleContainer*>(*child);
        if (container && container->isDialog) return nullptr;
    }
    return nullptr;
}

void TStyleContainer::DrawBackground(gcn::Graphics* graphics) {
    if (!isOpaque()) return;
    if (backgroundImage) {
        graphics->drawImage(backgroundImage.get(), backgroundX, backgroundY);
    } else if (getBackgroundColor() != gcn::Color(TRANSPARENT_COLOR)) {
        graphics->setColor(getBackgroundColor());
        graphics->fillRectangle(gcn::Rectangle(0, 0, getWidth(), getHeight()));
    }
}

const std::list<gcn::KeyListener*>& TStyleContainer::_getKeyListeners() {
    static const std::list<gcn::KeyListener*> none;
    return isFocused() ? mKeyListeners : none;
}
