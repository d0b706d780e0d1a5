#pragma once

#include <cstdint>

#include "framework/timed_task.h"
#include "station/gui/drawing/pictures.h"
#include "station/gui/widgets/widget_adapter.h"

// Time left, as a picture that shrinks over another one and moves by itself.
class TStyleTimeBar : public TWidget<gcn::Container> {
public:
    TStyleTimeBar();
    ~TStyleTimeBar() override;

    void SetEmptyImage(TPicture image) { emptyImage = std::move(image); }
    void SetFullImage(TPicture image) { fullImage = std::move(image); }
    void SetRunToLeft() { direction = ToLeft; }
    void SetRunToRight() { direction = ToRight; }
    void SetPosition(int percent, bool animate);  // of the time that is over
    double GetPosition() const { return position; }

    void draw(gcn::Graphics* graphics) override;

    int blinkBelow = 0;  // percent; 0: never
    bool animateFromZero = true;

private:
    enum Direction { None, ToLeft, ToRight };

    void AnimateTask();

    brix2::TTimedTaskHandler* task;
    TPicture emptyImage;
    TPicture fullImage;
    uint32_t blinkTick = 0;
    bool showEmpty = true;
    double position = 0;
    int target = 0;
    Direction direction = None;
};
