#include "station/gui/board/board_chip.h"

#include <algorithm>
#include <cstdlib>

#include "framework/application.h"

namespace {

constexpr uint32_t GLIDE_MS = 50;
constexpr int GLIDE_STEP = 40;

int Towards(int from, int to) {
    return std::abs(to - from) < GLIDE_STEP ? to : from + (to > from ? GLIDE_STEP : -GLIDE_STEP);
}

}  // namespace

TBoardChip::~TBoardChip() {
    if (animation && brix2::pApp) brix2::pApp->RemoveTimedTask(animation, true);
}

int TBoardChip::SetSnapPoint(int newX, int newY) {
    x = snapX = newX;
    y = snapY = newY;
    Redraw();
    return 0;
}

int TBoardChip::MoveSnapPoint(int dx, int dy) {
    return TBoardChip::SetSnapPoint(snapX + dx, snapY + dy);
}

TChipLook TBoardChip::GetLook() const {
    const bool isHome = x == snapX && y == snapY;
    return look == TChipLook::Placed && !isHome ? TChipLook::Moving : look;
}

void TBoardChip::changeValue(int newValue, const std::string& newText) {
    if (!IsEmpty()) Put(look, newValue, newText);
}

void TBoardChip::Put(TChipLook newLook, int newValue, const std::string& newText) {
    look = newLook;
    value = newValue;
    text = newValue == 0 ? "" : newText;
    Redraw();
}

void TBoardChip::Redraw() {
    face = resource && !IsEmpty() ? resource->Face(GetLook(), value, text) : nullptr;
}

void TBoardChip::MoveChip(int newX, int newY) {
    if (newX != -1) x = newX;
    if (newY != -1) y = newY;
    if (newX != -1 || newY != -1) {
        if (animation) animation->Disable();
    } else if (animation) {
        animation->Enable();
    } else {
        animation = brix2::pApp->RunEvery(GLIDE_MS, this, &TBoardChip::AnimateChipToSnapPosition,
                                          "TBoardChip::AnimateChipToSnapPosition, 50");
    }
    Redraw();
}

void TBoardChip::AnimateChipToSnapPosition() {
    x = Towards(x, snapX);
    y = Towards(y, snapY);
    Redraw();
    if (x == snapX && y == snapY) animation->Disable();
}

void TBoardChip::draw(gcn::Graphics& graphics) const {
    if (face) graphics.drawImage(face.get(), x - chipW / 2, y - chipH / 2);
}
