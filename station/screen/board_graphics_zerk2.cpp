#include "station/screen/board_graphics_zerk2.h"

#include "station/screen/player_screen_places.h"

namespace {

constexpr int GRID_COLUMNS = 24;          // from 1
constexpr int GRID_ROWS = 7;              // from 0
constexpr int SEGMENT_CAPTION_ROOM = 52;  // the next one begins close behind it

}  // namespace

int TBoardGraphicsZERK2::Load(void* data) {
    SetBoard(PLAY_BOARD_AREA, BOARD_CHIP_SIZE, 0x000000);
    if (const int result = TBoardGraphicsObject::Load(data)) return result;

    // A ring around the oval.
    for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES)
        Track.Buttons[place.button]->SetButtonCaptionXY(BoardX(place.caption.x), BoardY(place.caption.y));
    return 0;
}

void TBoardGraphicsZERK2::InitBoardButtons() {
    for (const TBoardButtonPlace& place : TABLE_BUTTON_PLACES)
        Table.Buttons[place.button] = std::make_unique<TBoardButton>(ShapeOf(place.area));
}

void TBoardGraphicsZERK2::InitHotSpots() {
    for (int x = 1; x <= GRID_COLUMNS; ++x)
        for (int y = 0; y < GRID_ROWS; ++y) AddSpot(Table, {x, y}, ShapeOf(TableGridArea(x, y)));
    for (const TTableSpotPlace& place : TABLE_SPOT_PLACES) AddTableSpot(place);
}

void TBoardGraphicsZERK2::InitTrackButtons() {
    for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES) {
        auto& segment = Track.Buttons[place.button] = std::make_unique<TBoardButton>(ShapeOf(place.shape));
        segment->isCaptionNarrow = true;
        segment->captionRoom = SEGMENT_CAPTION_ROOM;
    }
    for (const TTrackAreaPlace& place : TRACK_AREA_PLACES)
        Track.Buttons[place.button] = std::make_unique<TBoardButton>(ShapeOf(place.shape));
}

void TBoardGraphicsZERK2::InitTrackHotSpots() {
    const auto add = [this](const auto& place) {
        AddSpot(Track, place.cell, ShapeOf(place.touch))
            .SetSnapPointAbsolute(BoardX(place.chip.x), BoardY(place.chip.y));
    };
    for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES) add(place);
    for (const TTrackNeighbourPlace& place : TRACK_NEIGHBOUR_PLACES) add(place);
}
