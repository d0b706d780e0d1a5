#pragma once

#include "station/gui/widgets/style_container.h"
#include "station/gui/widgets/widget_adapter.h"

enum TVerticalAlignment : unsigned { VERTICAL_CENTER = 1, VERTICAL_TOP = 3, VERTICAL_BOTTOM = 4 };

// A text, or a picture in its place. A text wider than its label is written smaller.
class TStyleLabel : public TWidget<gcn::Label> {
public:
    TStyleLabel(const std::string& caption, const gcn::Color& color);

    // Id above 0: the text (or picture) of that id, the given one being its default; 0: the given text as it
    // is; below 0: none.
    virtual void setCaption(const std::string& text, int languageId = 0);
    virtual void setCaption(gcn::Image* image);  // stays the caller's; null changes nothing
    virtual void setVerticalAlignment(unsigned alignment) { verticalAlignment = alignment; }
    virtual unsigned getVerticalAlignment() const { return verticalAlignment; }

    void draw(gcn::Graphics* graphics) override;

    bool upperCase = false;
    int captionImageX = 0;
    int captionImageY = 0;
    int captionLanguage = -1;

protected:
    void DrawBackground(gcn::Graphics* graphics);

private:
    gcn::Image* captionImage = nullptr;
    unsigned verticalAlignment = VERTICAL_CENTER;
};
