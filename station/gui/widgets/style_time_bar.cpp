#include "station/gui/widgets/style_time_bar.h"

#include <algorithm>
#include <cmath>

#include "framework/application.h"
#include "framework/my_utils.h"

namespace {

constexpr uint32_t FLICKER_MS = 10;
// It moves for half of every game, and by a pixel or two: every second frame is smooth enough.
constexpr uint32_t MOVE_MS = 33;
constexpr int STEPS_IN_A_MOVE = 2;
constexpr double ARRIVED = 0.05;  // percent; less than a pixel

// The bar slows down towards its end.
double StepsTo(int target) {
    return target > 50 ? 25 : target > 25 ? 12 : target > 10 ? 8 : 5;
}

}  // namespace

TStyleTimeBar::TStyleTimeBar() : task(brix2::pApp->RunEvery(MOVE_MS, this, &TStyleTimeBar::AnimateTask, "")) {
    setFocusable(false);
    setTabInEnabled(false);
}

TStyleTimeBar::~TStyleTimeBar() {
    if (brix2::pApp) brix2::pApp->RemoveTimedTask(task, true);
}

void TStyleTimeBar::SetPosition(int percent, bool animate) {
    percent = std::clamp(percent, 0, 100);
    if (!animate) {
        position = percent;
        task->Disable();
        return;
    }
    target = percent;
    if (!animateFromZero && position == 0) position = percent;
    if (!task->Enabled && (position != target || blinkBelow != 0)) task->Enable();
}

void TStyleTimeBar::AnimateTask() {
    showEmpty = !(blinkBelow != 0 && target <= blinkBelow && MyUtils::IsTime(blinkTick, FLICKER_MS, true) &&
                  showEmpty);
    for (int step = 0; step < STEPS_IN_A_MOVE; ++step) position += (target - position) / StepsTo(target);
    if (std::abs(target - position) < ARRIVED) position = target;
    if (position == target && blinkBelow == 0) task->Disable();
}

void TStyleTimeBar::draw(gcn::Graphics* graphics) {
    if (!isOpaque()) return;
    const int width = getWidth();
    const int elapsed =
        position > 99.9 ? width : std::clamp(static_cast<int>(position * width / 100), 0, width);
    if (emptyImage && showEmpty) graphics->drawImage(emptyImage.get(), 0, 0);
    if (!fullImage || direction == None || elapsed == width) return;
    const int left = direction == ToLeft ? 0 : elapsed;
    graphics->drawImage(fullImage.get(), left, 0, left, 0, width - elapsed, fullImage->getHeight());
}
