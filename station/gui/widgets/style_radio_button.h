#pragma once

#include "station/gui/widgets/style_button_base.h"

// One choice out of its group.
class TStyleRadioButton : public TStyleButtonBase<gcn::RadioButton> {
public:
    TStyleRadioButton(const std::string& caption, const gcn::Color& color);

    bool isMarked() const { return isSelected(); }
    virtual void setMarked(bool marked) { setSelected(marked); }  // unmarks the others of the group
    void setAlignment(gcn::Graphics::Alignment value) { alignment = value; }
    gcn::Graphics::Alignment getAlignment() const { return alignment; }

    void draw(gcn::Graphics* graphics) override;
    void mousePress(int x, int y, unsigned button) override;
    void mouseRelease(int x, int y, unsigned button) override;
    void mouseClick(int x, int y, unsigned button) override;

    bool markOnPress = true;  // else at the release
    bool unmarkOnClick = false;
    bool readOnly = false;
    int lineSpacing = 0;
    bool highlighted = false;  // the high picture stands for the normal one

private:
    const gcn::Image* CurrentImage() const;

    gcn::Graphics::Alignment alignment = gcn::Graphics::CENTER;
    bool markedByThisPress = false;
};
