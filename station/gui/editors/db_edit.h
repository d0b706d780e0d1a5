#pragma once

#include <memory>

#include "station/gui/widgets/widget_adapter.h"

class TDBParam;

// A text field for one parameter. Typing changes the parameter; the panel stores it.
class TDBEdit : public TWidget<gcn::TextField>, public gcn::FocusListener {
public:
    explicit TDBEdit(std::shared_ptr<TDBParam> param);
    ~TDBEdit() override;

    void SetStringType(int type);           // 0: digits only, for the parameter's number; else for its text
    int getValueDB();                       // shows the parameter, which stays as it is
    void setText(const std::string& text);  // as if it had been typed
    TDBParam& Param() const { return *param; }  // only of one that is bound

    void setVisible(bool visible) override;
    void draw(gcn::Graphics* graphics) override;
    void drawFrame(gcn::Graphics* graphics) override;
    void keyPressed(gcn::KeyEvent& event) override;
    void focusGained(const gcn::Event& event) override;
    void focusLost(const gcn::Event& event) override;

    gcn::Widget* captionLabel = nullptr;  // shown and hidden with the field; the panel's

private:
    const std::shared_ptr<TDBParam> param;
    int stringType = 0;
};
