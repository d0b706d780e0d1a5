#pragma once

#include "station/screen/board_graphics_object.h"

// The betting board of the 1024 x 768 screen, for the wheel with one zero or with two.
class TBoardGraphicsZERK : public TBoardGraphicsObject {
public:
    int Load(void* data) override;

protected:
    void InitBoardButtons() override;
    void InitHotSpots() override;
    void InitTrackButtons() override;
    void InitTrackHotSpots() override;

private:
    static void AddButton(TView& view, int button, TBoardShape shape);
};
