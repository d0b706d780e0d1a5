#pragma once

#include "framework/timed_task.h"
#include "station/gui/widgets/style_button2.h"

// For dangerous commands: the first press only asks, and a second one within five seconds reports the event.
class TStyleComfirmButton2 : public TStyleButton2 {
public:
    using TStyleButton2::TStyleButton2;

    void setEventId(const std::string& id) override;
    void action(const std::string& eventId, gcn::Widget* widget) override;
    void Press() { generateAction(); }  // by the cabinet's key

    std::string armedCaption;
    std::string doneCaption;

protected:
    std::string OwnEventId() const override { return baseEventId; }

private:
    void Arm();
    void Confirm();
    void Enter(const char* state, const std::string& caption);
    void EndCountdown(uint32_t lastExecuted);
    void OnCancelTimer(brix2::TTimedTaskHandler* task, intptr_t userData);

    std::string normalCaption;
    std::string baseEventId;
    uint32_t armedAt = 0;
    brix2::TTimedTaskHandler* cancelTask = nullptr;
};
