#pragma once

#include <array>
#include <memory>

#include "station/gui/board/light2.h"
#include "station/gui/widgets/style_container.h"

// A picture with one light to a number, 0 to 37.
class TStyleLights2 : public TStyleContainer {
public:
    TStyleLights2(TPicture background, gcn::Container* parent, int x, int y, int width, int height);

    bool addLight(int x, int y, unsigned number, TLight2::TImages images, int mask);
    bool setNumberState(unsigned number, TLight2::TLightState state);
    void clear() override;  // all lights off; they stay

    void draw(gcn::Graphics* graphics) override;

private:
    std::array<std::unique_ptr<TLight2>, 38> lights;
    TPicture backgroundImage;
    TBets* bets;
};
