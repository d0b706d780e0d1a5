#include "station/gui/board/style_lights2.h"

#include "framework/application.h"
#include "station/game/bets/bets.h"

TStyleLights2::TStyleLights2(TPicture background, gcn::Container* parent, int x, int y, int width, int height)
    : TStyleContainer(parent, x, y, width, height),
      backgroundImage(std::move(background)),
      bets(brix2::pApp ? brix2::pApp->FindModule<TBets>("Bets1") : nullptr) {
    setTabInEnabled(false);
}

bool TStyleLights2::addLight(int x, int y, unsigned number, TLight2::TImages images, int mask) {
    if (number >= lights.size()) return false;
    lights[number] = std::make_unique<TLight2>(x, y, bets, mask, number, std::move(images));
    return true;
}

bool TStyleLights2::setNumberState(unsigned number, TLight2::TLightState state) {
    if (number >= lights.size() || !lights[number]) return false;
    lights[number]->setState(state);
    return true;
}

void TStyleLights2::clear() {
    for (auto& light : lights)
        if (light) light->setState(TLight2::Off);
}

void TStyleLights2::draw(gcn::Graphics* graphics) {
    if (backgroundImage) graphics->drawImage(backgroundImage.get(), 0, 0);
    for (auto& light : lights) {
        if (!light) continue;
        light->refresh();
        const gcn::Image* image = light->getImage();
        if (SurfaceOf(image)) graphics->drawImage(image, light->x, light->y);
    }
}
