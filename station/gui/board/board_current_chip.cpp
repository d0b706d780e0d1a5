#include "station/gui/board/board_current_chip.h"

#include "framework/my_utils.h"
#include "platform/main_loop_rest.h"

TBoardCurrentChip::TBoardCurrentChip(int width, int height, uint32_t frameInterval)
    : width(width), height(height), frameInterval(frameInterval) {}

void TBoardCurrentChip::addFrame(TPicture picture) {
    if (picture) frames.push_back(std::move(picture));
}

void TBoardCurrentChip::setCurrent(int newX, int newY) {
    x = newX;
    y = newY;
}

int TBoardCurrentChip::draw(gcn::Graphics& graphics) {
    if (!IsVisible()) return 0;
    if (frames.empty()) return -1;
    graphics.drawImage(frames[frame].get(), x - width / 2, y - height / 2);
    if (MyUtils::IsTime(lastChange, frameInterval, true)) frame = (frame + 1) % frames.size();
    platform::NeedMainLoopAt(uint64_t{lastChange} + frameInterval + 1);
    return 0;
}
