#include "station/gui/widgets/style_odo_value_label.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "platform/clock.h"

int TStyleOdoValueLabel::mAnimateTaskDelayForNextChange = 0;
bool TStyleOdoValueLabel::mIsAnimating = false;

namespace {

std::vector<TStyleOdoValueLabel*> instances;

class TAnimateTask : public brix2::TTimedTaskHandler {
public:
    explicit TAnimateTask(void (*animate)())
        : TTimedTaskHandler(1, ENDLESS, 0, "TStyleOdoValueLabel::AnimateTask, 1"), animate(animate) {}
    void execute(intptr_t) override { animate(); }

private:
    void (*const animate)();
};

TAnimateTask* task = nullptr;  // the task manager's

}  // namespace

TStyleOdoValueLabel::TStyleOdoValueLabel(const std::string& caption, int x, int y, int width, int height,
                                         const gcn::Color& color)
    : TStyleLabel(caption, color), normalColor(color) {
    setDimension(gcn::Rectangle(x, y, width, height));
    if (instances.empty()) {
        task = new TAnimateTask(&AnimateTask);
        task->Disable();
        brix2::pApp->AddTimedTask(task);
    }
    instances.push_back(this);
}

TStyleOdoValueLabel::~TStyleOdoValueLabel() {
    instances.erase(std::find(instances.begin(), instances.end(), this));
    if (!instances.empty()) return;
    if (brix2::pApp) brix2::pApp->RemoveTimedTask(task, true);
    task = nullptr;
}

void TStyleOdoValueLabel::setValue(int64_t value, int8_t newDivisor, bool continueFromShown) {
    divisor = newDivisor != 0 ? newDivisor : int8_t{1};
    if (!continueFromShown || !hasValue) shownValue = targetValue;
    hasValue = true;
    if (value == shownValue || value == targetValue) return;
    targetValue = value;

    step = fixedStep;
    if (fixedStep == 0) {
        task->Interval = static_cast<uint32_t>(std::max(1, mAnimateTaskDelayForNextChange));
        step = std::abs(targetValue - shownValue) / 10;
        if (!unroundedStep) {
            step -= step % divisor;
            if (step < divisor) step += divisor;
        }
        step = std::max<int64_t>(1, step);
    }
    task->ExecutionCounter = 0;
    task->Enable();
    AnimateTask();
}

void TStyleOdoValueLabel::setOdoConfig(int taskInterval, uint16_t newFixedStep, bool rollUp, bool rollDown) {
    task->Interval = static_cast<uint32_t>(taskInterval);
    fixedStep = newFixedStep;
    up.roll = rollUp;
    down.roll = rollDown;
}

void TStyleOdoValueLabel::setOdoConfigWithExpireEnable(uint32_t upPeriod, uint32_t downPeriod) {
    up.period = upPeriod;
    down.period = downPeriod;
    up.enableStart = down.enableStart = platform::Ticks();
}

void TStyleOdoValueLabel::setOdoConfigWithExpireDisable(uint32_t upPeriod, uint32_t downPeriod) {
    up.period = upPeriod;
    down.period = downPeriod;
    up.disableStart = down.disableStart = platform::Ticks();
}

void TStyleOdoValueLabel::drawOdoLabelsWithFinalValuesOnNextDraw() {
    for (TStyleOdoValueLabel* label : instances) label->showFinalOnNextDraw = true;
}

void TStyleOdoValueLabel::AnimateTask() {
    bool stepped = false;
    bool atRest = true;
    for (TStyleOdoValueLabel* label : instances) {
        if (label->shownValue == label->targetValue) {
            label->SetColor(label->normalColor);
            continue;
        }
        atRest = false;
        if (label->Animate()) stepped = true;
    }
    if (atRest) {
        mAnimateTaskDelayForNextChange = 0;
        task->Disable();
    }
    if (stepped) brix2::pApp->PlaySound("credit_transfer.wav", -1);
    mIsAnimating = stepped;
}

// True for a step, false for a jump to the end.
bool TStyleOdoValueLabel::Animate() {
    const bool rising = shownValue < targetValue;
    const bool rolling = IsRolling(rising ? up : down);
    if (!rolling) {
        shownValue = targetValue;
        return false;
    }
    shownValue = rising ? std::min(shownValue + step, targetValue) : std::max(shownValue - step, targetValue);
    if (shownValue != targetValue) SetColor(rising ? risingColor : fallingColor);
    return true;
}

bool TStyleOdoValueLabel::IsRolling(Direction& direction) {
    if (!direction.roll && MyUtils::IsTime(direction.enableStart, direction.period, false)) return false;
    return MyUtils::IsTime(direction.disableStart, direction.period, false);
}

void TStyleOdoValueLabel::SetColor(const gcn::Color& color) {
    setForegroundColor(color);
    if (companion) companion->setForegroundColor(color);
}

void TStyleOdoValueLabel::draw(gcn::Graphics* graphics) {
    if (!hasValue) {
        TStyleLabel::draw(graphics);
        return;
    }
    const int64_t value = showFinalOnNextDraw ? targetValue : shownValue;
    showFinalOnNextDraw = false;
    mCaption =
        prefix +
        (divisor == 1
             ? MyUtils::int2str(value)
             : MyUtils::currency2string(MyUtils::round(static_cast<double>(value) / divisor, decimals))) +
        suffix;
    DrawBackground(graphics);
    gcn::Label::draw(graphics);
}
