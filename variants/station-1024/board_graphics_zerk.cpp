#include "variants/station-1024/board_graphics_zerk.h"

#include <utility>

#include "station/game/bets/bet_cells.h"
#include "variants/station-1024/board_places.h"

using namespace screen1024;

namespace {

constexpr int POCKET_CAPTION_ROOM = 46;  // else it would hide digits of the next pocket's amount

}  // namespace

int TBoardGraphicsZERK::Load(void* data) {
    SetBoard(BOARD, CHIP_SIZE, 0xFFFFFF);
    return TBoardGraphicsObject::Load(data);
}

void TBoardGraphicsZERK::AddButton(TView& view, int button, TBoardShape shape) {
    view.Buttons[button] = std::make_unique<TBoardButton>(std::move(shape));
    view.Buttons[button]->isCaptionNarrow = true;
}

void TBoardGraphicsZERK::InitBoardButtons() {
    for (const TBoardButtonPlace& place : TableButtons(doubleZero))
        AddButton(Table, place.button, ShapeOf(place.area));
}

void TBoardGraphicsZERK::InitHotSpots() {
    for (const TTableSpotPlace& place : TableSpots(doubleZero)) AddTableSpot(place);
}

void TBoardGraphicsZERK::InitTrackButtons() {
    for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets) {
        AddButton(Track, pocket.number, ShapeOf(pocket.shape));
        Track.Buttons[pocket.number]->captionRoom = POCKET_CAPTION_ROOM;
    }
    for (const TSectorPlace& sector : Racetrack(doubleZero).sectors)
        AddButton(Track, sector.button, ShapeOf(sector.shape));
}

void TBoardGraphicsZERK::InitTrackHotSpots() {
    const auto add = [this](TCell cell, const TTrackSpot& place) -> THotSpot& {
        THotSpot& spot = AddSpot(Track, {cell.X, cell.Y}, ShapeOf(place.touch));
        spot.SetSnapPoint(place.chip.x, place.chip.y);
        return spot;
    };
    const TBetCells& cells = BetCells(doubleZero);
    for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets) {
        const THotSpot& plain = add(cells.CellOfNumber(pocket.number), pocket.plain);
        if (pocket.isWinOnChip)
            Track.Buttons[pocket.number]->captionCentre = {plain.GetSnapX(),
                                                           plain.GetSnapY() + CHIP_SIZE / 4};
        add(cells.TrackCavalFrom(pocket.number), pocket.split);
    }
    // A sector is no bet of its own, so nobody else knows what it lights.
    for (const TSectorPlace& sector : Racetrack(doubleZero).sectors) {
        THotSpot& spot = AddSpot(Track, sector.cell, ShapeOf(sector.touch));
        spot.addButton(Track.Buttons[sector.button].get());
        spot.IsCursorAllowed = false;  // it would lie on the name
    }
}
