#pragma once

#include <guichan.hpp>
#include <string>

// The one place that knows the widget library's own way of speaking: it passes event objects, and most of its
// setters can't be overridden. All our widgets build on the classes below and use their short names.

class TActionListener : public gcn::ActionListener {
public:
    virtual void action(const std::string& eventId, gcn::Widget* widget) = 0;
    // Every event passes here on its way to action().
    virtual void Receive(const std::string& eventId, gcn::Widget* widget) { action(eventId, widget); }

private:
    void action(const gcn::ActionEvent& event) final { Receive(event.getId(), event.getSource()); }
};

class TKeyListener : public gcn::KeyListener {
public:
    virtual void keyPress(const gcn::Key&) {}
    virtual void keyRelease(const gcn::Key&) {}

private:
    void keyPressed(gcn::KeyEvent& event) final;
    void keyReleased(gcn::KeyEvent& event) final { keyRelease(event.getKey()); }
};

// Setters that a widget of ours may override.
class TOwnSetters {
public:
    virtual void setVisible(bool visible) = 0;
    virtual void setEnabled(bool enabled) = 0;

protected:
    ~TOwnSetters() = default;
};

// The same for any widget: its own version if it has one, else the library's. Null does nothing.
void SetVisible(gcn::Widget* widget, bool visible);
void SetEnabled(gcn::Widget* widget, bool enabled);

template <class Library>
class TWidget : public Library, public TOwnSetters {
public:
    using Library::Library;

    void setVisible(bool visible) override { Library::setVisible(visible); }
    void setEnabled(bool enabled) override { Library::setEnabled(enabled); }

    virtual void setEventId(const std::string& id) { Library::setActionEventId(id); }
    const std::string& getEventId() const { return Library::getActionEventId(); }

    // Tells every listener, with the event id as it is now. A listener may change it, or delete this widget.
    void generateAction() {
        const gcn::ActionEvent event(this, getEventId());
        const auto listeners = this->mActionListeners;
        for (gcn::ActionListener* listener : listeners) {
            if (!gcn::Widget::widgetExists(this)) return;
            listener->action(event);
        }
    }
};

// A widget that is pressed. A click is a press and a release on the same widget.
template <class Library>
class TPressedWidget : public TWidget<Library> {
public:
    using TWidget<Library>::TWidget;

    virtual void mousePress(int /*x*/, int /*y*/, unsigned /*button*/) {}
    virtual void mouseRelease(int /*x*/, int /*y*/, unsigned /*button*/) {}
    virtual void mouseClick(int /*x*/, int /*y*/, unsigned button) {
        if (button == gcn::MouseEvent::LEFT) this->generateAction();
    }

private:
    void mousePressed(gcn::MouseEvent& event) final {
        mousePress(event.getX(), event.getY(), event.getButton());
    }
    void mouseReleased(gcn::MouseEvent& event) final {
        mouseRelease(event.getX(), event.getY(), event.getButton());
    }
    void mouseClicked(gcn::MouseEvent& event) final {
        mouseClick(event.getX(), event.getY(), event.getButton());
    }
};
