#pragma once

#include <cstddef>
#include <initializer_list>

#include "station/gui/drawing/screen_area.h"
#include "station/screen/board_graphics.h"

// The places of the player's screen of 1280 x 1024, in pixels of the screen. The widgets, the board and the
// pictures are all made from these tables, so that a button and its picture can't drift apart. The selector
// of denominations, the statistics and the GUI's own windows have theirs in denominations.h,
// statistics_places.h and window_places.h.

constexpr int PLAYER_SCREEN_WIDTH = 1280;
constexpr int PLAYER_SCREEN_HEIGHT = 1024;
constexpr TScreenArea PLAY_BOARD_AREA{0, 348, 1280, 676};
constexpr TScreenArea TIME_BAR_AREA{0, 419, 1280, 14};
constexpr int BOARD_CHIP_SIZE = 42;
constexpr int HISTORY_TILES = 22;

// Where a thing is shown. What only the racetrack view shows is cut out of the racetrack skins, everything
// else out of the table skins.
enum class TScreenView { Both, Table, Track };
enum class TTextAlign { Centre, Right };

struct TScreenPoint {
    int x = 0;
    int y = 0;
};

class TScreenPolygon {
public:
    constexpr TScreenPolygon(std::initializer_list<TScreenPoint> points) {
        for (const TScreenPoint& point : points) corners[count++] = point;
    }
    constexpr const TScreenPoint* begin() const { return corners; }
    constexpr const TScreenPoint* end() const { return corners + count; }
    constexpr size_t size() const { return count; }
    constexpr const TScreenPoint& operator[](size_t corner) const { return corners[corner]; }

private:
    TScreenPoint corners[40];
    size_t count = 0;
};

struct TScreenFont {
    const char* file;
    int size;
};

struct TButtonPlace {
    const char* name;
    const char* eventId;
    TScreenView view;
    TScreenArea area;
    TScreenFont font;
    int secondLineSize;
    int color;  // 0xRRGGBB
    int captionOffsetY;
};

// FONT_SZ_BALANCE and FONT_SZ_GAME_MESSAGE replace the sizes of the amounts and of the status line.
struct TLabelPlace {
    const char* name;
    TScreenArea area;
    TScreenFont font;
    int color;
    TTextAlign align;
};

struct TBoardButtonPlace {
    int button;  // EBoardButtons
    TScreenArea area;
};

struct TTableSpotPlace {
    TScreenPoint cell;
    TScreenArea area;
    TScreenPoint chipCentre;
};

struct TTrackSegmentPlace {
    int button;
    TScreenPoint cell;
    TScreenPolygon shape;
    TScreenPolygon touch;
    TScreenPoint chip;     // top left corner
    TScreenPoint caption;  // top left corner
};

struct TTrackNeighbourPlace {
    TScreenPoint cell;
    TScreenPolygon touch;
    TScreenPoint chip;
};

struct TTrackAreaPlace {
    int button;
    TScreenPolygon shape;
};

template <typename T>
class TPlaces {
public:
    template <size_t N>
    constexpr explicit TPlaces(const T (&places)[N]) : first(places), count(N) {}
    constexpr const T* begin() const { return first; }
    constexpr const T* end() const { return first + count; }
    constexpr size_t size() const { return count; }
    constexpr const T& operator[](size_t place) const { return first[place]; }

private:
    const T* first;
    size_t count;
};

extern const TPlaces<TButtonPlace> BUTTON_PLACES;
extern const TPlaces<TButtonPlace> CHIP_BUTTON_PLACES;  // pictures chip0 to chip5
extern const TPlaces<TButtonPlace> PRESET_PLACES;       // on the presets pop-up

extern const TPlaces<TBoardButtonPlace> TABLE_BUTTON_PLACES;
extern const TPlaces<TTableSpotPlace> TABLE_SPOT_PLACES;            // all but the grid over the numbers
extern const TPlaces<TTrackSegmentPlace> TRACK_SEGMENT_PLACES;      // in the order of the wheel, from 0
extern const TPlaces<TTrackNeighbourPlace> TRACK_NEIGHBOUR_PLACES;  // n lies between segments n and n + 1
extern const TPlaces<TTrackAreaPlace> TRACK_AREA_PLACES;            // inside the oval

// By name; an unknown name is a std::out_of_range.
const TButtonPlace& ButtonPlace(const char* name);
const TLabelPlace& LabelPlace(const char* name);
const TScreenArea& PictureArea(const char* name);

// The touch grid over the numbers: columns 1 to 24, rows 0 to 6, the chip in the middle.
TScreenArea TableGridArea(int column, int row);
