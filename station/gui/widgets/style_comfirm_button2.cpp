#include "station/gui/widgets/style_comfirm_button2.h"

#include "framework/application.h"
#include "platform/clock.h"
#include "station/gui/widgets/second_press.h"

namespace {

// What the next press does; it stands behind the event id.
constexpr char WILL_ARM[] = "_PRESS1";
constexpr char WILL_CONFIRM[] = "_PRESS2";
constexpr char WILL_RESET[] = "_PRESS3";

constexpr uint32_t COUNTDOWN_STEP_MS = 1000;
constexpr uint32_t COUNTDOWN_STEPS = 6;
constexpr uint32_t LONG_AGO = 1;

bool Holds(const std::string& text, const char* part) {
    return text.find(part) != std::string::npos;
}

}  // namespace

void TStyleComfirmButton2::setEventId(const std::string& id) {
    baseEventId = id;
    TStyleButton2::setEventId(id + WILL_ARM);
}

void TStyleComfirmButton2::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    if (Holds(eventId, WILL_ARM)) {
        Arm();
    } else if (Holds(eventId, WILL_CONFIRM)) {
        Confirm();
    } else if (Holds(eventId, WILL_RESET)) {
        EndCountdown(LONG_AGO);
    }
}

void TStyleComfirmButton2::Enter(const char* state, const std::string& caption) {
    TStyleButton2::setEventId(baseEventId + state);
    setCaption(caption);
}

void TStyleComfirmButton2::Arm() {
    if (normalCaption.empty()) normalCaption = getCaption();
    Enter(WILL_CONFIRM, armedCaption);
    armedAt = platform::Ticks();
    cancelTask = brix2::pApp->AddTimedTask(new brix2::TtthMemberLarge<TStyleComfirmButton2>(
        this, &TStyleComfirmButton2::OnCancelTimer, COUNTDOWN_STEP_MS,
        brix2::TTimedTaskHandler::EXECUTE_COUNT, 0, "TStyleComfirmButton2::OnCancelTimer, 1"));
    cancelTask->ExecutionsLimit = COUNTDOWN_STEPS;
    cancelTask->LastExecuted = LONG_AGO;
}

void TStyleComfirmButton2::Confirm() {
    if (platform::Ticks() - armedAt < TSecondPress::DOUBLE_TAP_MS) return;
    TStyleButton2::setEventId(baseEventId);
    generateAction();
    if (!gcn::Widget::widgetExists(this)) return;
    Enter(WILL_RESET, doneCaption);
    showCaption2 = false;
    EndCountdown(platform::Ticks());
}

// The countdown's last step comes one interval after `lastExecuted`, and brings the button back.
void TStyleComfirmButton2::EndCountdown(uint32_t lastExecuted) {
    if (!brix2::pApp->IsTimedTaskValid(cancelTask)) return;
    cancelTask->ExecutionCounter = 0;
    cancelTask->ExecutionsLimit = 1;
    cancelTask->Enable();
    cancelTask->LastExecuted = lastExecuted;
}

void TStyleComfirmButton2::OnCancelTimer(brix2::TTimedTaskHandler* task, intptr_t) {
    const uint32_t remaining = task->ExecutionsLimit - task->ExecutionCounter - 1;
    caption2 = "..." + std::to_string(remaining) + " sec";
    showCaption2 = remaining != 0;
    if (remaining == 0) Enter(WILL_ARM, normalCaption);
}
