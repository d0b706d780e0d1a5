#pragma once

#include <cstdint>
#include <vector>

#include "station/gui/drawing/pictures.h"

// The moving frame around the cell that the next bet belongs to.
class TBoardCurrentChip {
public:
    TBoardCurrentChip(int width, int height, uint32_t frameInterval);  // ms

    void addFrame(TPicture frame);
    void setCurrent(int x, int y);  // its centre; a negative coordinate hides it
    bool IsVisible() const { return x >= 0 && y >= 0; }
    int draw(gcn::Graphics& graphics);  // -1 without frames

private:
    const int width;
    const int height;
    const uint32_t frameInterval;
    int x = -1;
    int y = -1;
    std::vector<TPicture> frames;
    size_t frame = 0;
    uint32_t lastChange = 0;
};
