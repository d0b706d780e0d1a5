#include "variants/station-1024/style_lights.h"

#include "framework/application.h"
#include "platform/main_loop_rest.h"
#include "station/game/bets/bets.h"
#include "station/gui/board/light2.h"
#include "variants/station-1024/style_lights_button.h"

TStyleLights::TStyleLights(gcn::Container* parent, int x, int y, int width, int height)
    : TStyleContainer(parent, x, y, width, height), pBets(brix2::pApp->FindModule<TBets>("Bets1")) {
    setTabInEnabled(false);
    if (!pBets) return;
    const int count = pBets->doubleZero ? NUMBERS : NUMBERS - 1;
    for (int i = 0; i < count; ++i) lights.push_back({pBets->GetNumberByIndex(i), {}});
}

void TStyleLights::SetImage(int light, int kind, const TPicture& image) {
    if (light < 0 || light >= LightCount() || kind < 0 || kind >= KINDS || !image) return;
    lights[static_cast<size_t>(light)].images[static_cast<size_t>(kind)] = Trimmed(image);
}

TStyleLightsButton* TStyleLights::AddLightButton(const std::string& id, const std::string& caption, int x,
                                                 int y, int width, int height) {
    auto* button = new TStyleLightsButton(caption, *this);
    button->setSize(width, height);
    button->setEventId(id);
    add(button, x, y);
    return button;
}

int TStyleLights::LightOf(int number) const {
    for (size_t i = 0; i < lights.size(); ++i)
        if (lights[i].number == number) return static_cast<int>(i);
    return -1;
}

TStyleLights::EKind TStyleLights::KindOf(int light) const {
    const auto i = static_cast<size_t>(light);
    return runMark[i] ? RUNNING : covered[i] || ButtonMark[i] ? COVERED : IDLE;
}

void TStyleLights::logic() {
    if (!isVisible() || lights.empty()) return;
    ProcessStateRun();
    Check();
}

void TStyleLights::ProcessStateRun() {
    if (Running || TargetNumber == -1) runMark.reset();
    if (!Running) return;
    runPosition = (runPosition + 1) % lights.size();
    runMark.set(runPosition);
    Running = lights[runPosition].number != TargetNumber;
    platform::WakeMainLoop();  // it runs a lamp a frame
}

void TStyleLights::Check() {
    for (size_t i = 0; i < lights.size(); ++i)
        covered[i] = (pBets->IsNumberCovered(lights[i].number) & ~OUTSIDE_BET_KINDS) != 0;
}

void TStyleLights::draw(gcn::Graphics* graphics) {
    for (int i = 0; i < LightCount(); ++i) {
        const TTrimmedPicture& lamp = lights[static_cast<size_t>(i)].images[KindOf(i)];
        if (lamp.picture) graphics->drawImage(lamp.picture.get(), lamp.x, lamp.y);
    }
}
