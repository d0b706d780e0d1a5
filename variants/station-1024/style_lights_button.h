#pragma once

#include "station/gui/widgets/style_button2.h"
#include "variants/station-1024/style_lights.h"

// A key among the number lights, which lights its own numbers while it is pressed.
class TStyleLightsButton : public TStyleButton2 {
public:
    TStyleLightsButton(const std::string& caption, TStyleLights& lights)
        : TStyleButton2(caption, 0xFFFFFF, "button_press.wav"), lights(lights) {}

    void AddLights(int number) {
        if (const int light = lights.LightOf(number); light >= 0) lightMark.set(static_cast<size_t>(light));
    }

    void mousePress(int, int, unsigned) override { lights.ButtonMark = lightMark; }
    void mouseRelease(int, int, unsigned) override { lights.ButtonMark.reset(); }

private:
    TStyleLights& lights;
    TStyleLights::TMarks lightMark;
};
