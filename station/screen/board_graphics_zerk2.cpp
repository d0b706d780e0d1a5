#include "station/screen/board_graphics_zerk2.h"

#include "station/screen/player_screen_places.h"

namespace {

constexpr int GRID_COLUMNS = 24;  // from 1
constexpr int GRID_ROWS = 7;      // from 0

int BoardX(int screenX) {
    return screenX - PLAY_BOARD_AREA.x;
}

int BoardY(int screenY) {
    return screenY - PLAY_BOARD_AREA.y;
}

TBoardShape ShapeOf(const TScreenArea& area) {
    return TBoardShape(TScreenArea{BoardX(area.x), BoardY(area.y), area.width, area.height});
}

TBoardShape ShapeOf(const TScreenPolygon& polygon) {
    std::vector<MyUtils::TPoint> corners;
    for (const TScreenPoint& corner : polygon) corners.push_back({BoardX(corner.x), BoardY(corner.y)});
    return TBoardShape(std::move(corners));
}

std::unique_ptr<THotSpot> TrackSpot(TScreenPoint cell, const TScreenPolygon& touch, TScreenPoint chip) {
    auto spot = std::make_unique<THotSpot>(cell.x, cell.y, ShapeOf(touch));
    spot->SetSnapPointAbsolute(BoardX(chip.x), BoardY(chip.y));
    return spot;
}

}  // namespace

int TBoardGraphicsZERK2::Load(void* data) {
    pbX = PLAY_BOARD_AREA.x;
    pbY = PLAY_BOARD_AREA.y;
    pbW = PLAY_BOARD_AREA.width;
    pbH = PLAY_BOARD_AREA.height;
    TBoardChip::chipW = TBoardChip::chipH = BOARD_CHIP_SIZE;
    ChipFontColor = 0;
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
        for (int y = 0; y < GRID_ROWS; ++y)
            Table.Spots[x][y] = std::make_unique<THotSpot>(x, y, ShapeOf(TableGridArea(x, y)));
    for (const TTableSpotPlace& place : TABLE_SPOT_PLACES) {
        auto spot = std::make_unique<THotSpot>(place.cell.x, place.cell.y, ShapeOf(place.area));
        spot->SetSnapPoint(place.chipCentre.x - place.area.x, place.chipCentre.y - place.area.y);
        Table.Spots[place.cell.x][place.cell.y] = std::move(spot);
    }
}

void TBoardGraphicsZERK2::InitTrackButtons() {
    for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES)
        Track.Buttons[place.button] = std::make_unique<TBoardButton>(ShapeOf(place.shape));
    for (const TTrackAreaPlace& place : TRACK_AREA_PLACES)
        Track.Buttons[place.button] = std::make_unique<TBoardButton>(ShapeOf(place.shape));
}

void TBoardGraphicsZERK2::InitTrackHotSpots() {
    for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES)
        Track.Spots[place.cell.x][place.cell.y] = TrackSpot(place.cell, place.touch, place.chip);
    for (const TTrackNeighbourPlace& place : TRACK_NEIGHBOUR_PLACES)
        Track.Spots[place.cell.x][place.cell.y] = TrackSpot(place.cell, place.touch, place.chip);
}
