#include "tests/bench/screen_frames.h"
#include "tests/variants/station-1024/small_screen.h"

// With two zeros, and with the light running in every frame.
int main(int argc, char** argv) {
    TScreenFrames<TSmallLayout>::Run(argc, argv, {511, 376}, [] {
        static_cast<TStyleLights*>(pPanelBottomGlobal->getWidgetAt(screen1024::LIGHTS.x, 1))->Running = true;
    });
}
