#pragma once

#include <guichan.hpp>

#include "station/gui/drawing/screen_area.h"

// What an open window keeps from being touched must not look as if it could be. Only the area in view, in the
// window's pixels, stays bright.
inline void ShadeBelow(gcn::Graphics& graphics, const gcn::Widget& window, const TScreenArea& inView = {}) {
    graphics.setColor(gcn::Color(10, 18, 28, 170));
    const int width = window.getWidth(), height = window.getHeight();
    const int right = inView.x + inView.width, bottom = inView.y + inView.height;
    for (const TScreenArea& part : {TScreenArea{0, 0, width, inView.y},
                                    {0, inView.y, inView.x, inView.height},
                                    {right, inView.y, width - right, inView.height},
                                    {0, bottom, width, height - bottom}})
        if (part.width > 0 && part.height > 0)
            graphics.fillRectangle(gcn::Rectangle(part.x, part.y, part.width, part.height));
}
