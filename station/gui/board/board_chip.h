#pragma once

#include <string>

#include "framework/timed_task.h"
#include "station/gui/board/board_chip_resource.h"

// The chip on one cell of the board. It shows what is bet there, follows the finger while it is dragged, and
// glides home when it is let go.
class TBoardChip {
public:
    inline static int chipW = 0;  // set by the layout before anything is built
    inline static int chipH = 0;

    TBoardChip() = default;
    virtual ~TBoardChip();
    TBoardChip(const TBoardChip&) = delete;
    TBoardChip& operator=(const TBoardChip&) = delete;

    virtual int SetSnapPoint(int x, int y);  // where the chip's centre rests
    int MoveSnapPoint(int dx, int dy);
    int GetSnapX() const { return snapX; }
    int GetSnapY() const { return snapY; }
    void setChipResource(TBoardChipResource* shared) { resource = shared; }

    // The value chooses the chip's colour, the text is written on it. A value of 0 takes the chip away.
    void drawNormal(int value, const std::string& text) { Put(TChipLook::Placed, value, text); }
    void drawWon(int value, const std::string& text) { Put(TChipLook::Won, value, text); }
    void drawLost(int value, const std::string& text) { Put(TChipLook::Lost, value, text); }
    void drawEmpty() { Put(TChipLook::Placed, 0, ""); }
    void changeValue(int value, const std::string& text);  // of a chip that is there

    bool IsEmpty() const { return value == 0; }
    int GetValue() const { return value; }
    const std::string& GetText() const { return text; }
    TChipLook GetLook() const;
    bool IsMoving() const { return GetLook() == TChipLook::Moving; }

    // -1 keeps a coordinate; (-1, -1): the finger was lifted.
    void MoveChip(int newX, int newY);
    void AnimateChipToSnapPosition();

    void draw(gcn::Graphics& graphics) const;

private:
    void Put(TChipLook newLook, int newValue, const std::string& newText);
    void Redraw();

    TBoardChipResource* resource = nullptr;
    TPicture face;
    int x = -1;
    int y = -1;
    int snapX = -1;
    int snapY = -1;
    TChipLook look = TChipLook::Placed;
    int value = 0;
    std::string text;
    brix2::TTimedTaskHandler* animation = nullptr;  // the task manager's; made when it is first needed
};
