#pragma once

#include "framework/timed_task.h"
#include "station/gui/style_button2.h"

// For dangerous commands: the first press only asks, and a second one within five seconds reports the event.
class TStyleComfirmButton2 : public TStyleButton2 {
public:
    using TStyleButton2::TStyleButton2;
    ~TStyleComfirmButton2() override;

    void setEventId(const std::string& id) override;
    void action(const std::string& eventId, gcn::Widget* widget) override;

    std::string armedCaption;
    std::string doneCaption;

private:
    void Arm();
    void Confirm();
    void OnCancelTimer(brix2::TTimedTaskHandler* task, intptr_t userData);
    void SetState(const char* suffix, const std::string& caption);
    void ResetIn(uint32_t lastExecuted);

    std::string normalCaption;
    std::string baseEventId;
    brix2::TTimedTaskHandler* cancelTask = nullptr;
};
