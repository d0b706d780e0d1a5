#pragma once

#include <memory>

#include "station/gui/widgets/widget_adapter.h"

class TDBParam;

// ON/OFF for one parameter. A press changes the parameter; the panel stores it.
class TDBButton : public TPressedWidget<gcn::Button>, public TActionListener {
public:
    TDBButton(std::shared_ptr<TDBParam> param, const std::string& caption);
    ~TDBButton() override;

    void SetTypeCheckValue(const std::string& onCaption, const std::string& onValue,
                           const std::string& offCaption, const std::string& offValue);
    void setValue(bool on);
    bool isOn() const { return on; }
    int Refresh();  // shows the parameter, which stays as it is

    void setVisible(bool visible) override;
    void draw(gcn::Graphics* graphics) override;
    void drawFrame(gcn::Graphics* graphics) override;
    void focusGained(const gcn::Event& event) override;
    void mousePress(int x, int y, unsigned button) override;
    void mouseRelease(int x, int y, unsigned button) override;
    void action(const std::string& eventId, gcn::Widget* widget) override;

    // Shown and hidden with the button; the panel's.
    gcn::Widget* captionLabel = nullptr;
    gcn::Widget* captionLabel2 = nullptr;

private:
    std::string onValue, onCaption, offValue, offCaption;
    const std::shared_ptr<TDBParam> param;
    bool on = false;
};
