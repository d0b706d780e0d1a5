#pragma once

#include "station/screen/board_graphics_object.h"

// The betting board of the 1280 x 1024 screen, which always plays with the double zero.
class TBoardGraphicsZERK2 : public TBoardGraphicsObject {
public:
    int Load(void* data) override;

protected:
    void InitBoardButtons() override;
    void InitHotSpots() override;
    void InitTrackButtons() override;
    void InitTrackHotSpots() override;
};
