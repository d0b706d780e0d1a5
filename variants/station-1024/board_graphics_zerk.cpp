#include "variants/station-1024/board_graphics_zerk.h"

#include "station/game/bets/bet_cells.h"
#include "variants/station-1024/board_places.h"

using namespace screen1024;

int TBoardGraphicsZERK::Load(void* data) {
    SetBoard(BOARD, CHIP_SIZE, 0xFFFFFF);
    return TBoardGraphicsObject::Load(data);
}

void TBoardGraphicsZERK::InitBoardButtons() {
    for (const TBoardButtonPlace& place : TableButtons(doubleZero))
        Table.Buttons[place.button] = std::make_unique<TBoardButton>(ShapeOf(place.area));
}

void TBoardGraphicsZERK::InitHotSpots() {
    for (const TTableSpotPlace& place : TableSpots(doubleZero)) AddTableSpot(place);
}

void TBoardGraphicsZERK::InitTrackButtons() {
    for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets)
        Track.Buttons[pocket.number] = std::make_unique<TBoardButton>(ShapeOf(pocket.shape));
    for (const TSectorPlace& sector : Racetrack(doubleZero).sectors)
        Track.Buttons[sector.button] = std::make_unique<TBoardButton>(ShapeOf(sector.shape));
}

void TBoardGraphicsZERK::InitTrackHotSpots() {
    const auto add = [this](TCell cell, const TTrackSpot& spot) {
        AddSpot(Track, {cell.X, cell.Y}, ShapeOf(spot.touch)).SetSnapPoint(spot.chip.x, spot.chip.y);
    };
    const TBetCells& cells = BetCells(doubleZero);
    for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets) {
        add(cells.CellOfNumber(pocket.number), pocket.plain);
        add(cells.TrackCavalFrom(pocket.number), pocket.split);
    }
    // A sector is no bet of its own, so nobody else knows what it lights.
    for (const TSectorPlace& sector : Racetrack(doubleZero).sectors)
        AddSpot(Track, sector.cell, ShapeOf(sector.touch)).addButton(Track.Buttons[sector.button].get());
}
