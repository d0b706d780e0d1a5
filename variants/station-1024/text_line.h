#pragma once

#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/screen_area.h"
#include "station/gui/panels/panel_base.h"

// A text without a font of its own has the size 0.
inline TStyleLabel* AddTextLine(TPanelBase& panel, const TScreenArea& area, int size,
                                gcn::Graphics::Alignment alignment, int color = 0xFFFFFF) {
    TStyleLabel* label = panel.AddLabel("", area.x, area.y, area.width, area.height, color);
    label->setAlignment(alignment);
    if (size != 0) label->setFont(LoadFont("AppFont.ttf", size));
    return label;
}
