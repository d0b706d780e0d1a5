#include "station/screen/player_screen_places.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "station/screen/statistics_places.h"

namespace {

struct TNamedArea {
    std::string name;
    TScreenArea area;
};

std::vector<TNamedArea> ButtonsOf(TScreenView view) {
    std::vector<TNamedArea> areas;
    for (const auto& place : BUTTON_PLACES)
        if (place.view == view || place.view == TScreenView::Both) areas.push_back({place.name, place.area});
    if (view == TScreenView::Table)
        for (const auto& place : TABLE_BUTTON_PLACES)
            areas.push_back({"cell " + std::to_string(place.button), place.area});
    return areas;
}

bool Holds(const TScreenPolygon& polygon, double x, double y) {
    bool inside = false;
    for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
        const TScreenPoint& a = polygon[i];
        const TScreenPoint& b = polygon[j];
        if ((a.y > y) != (b.y > y) && x < double(b.x - a.x) * (y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside;
}

// Each button's picture is a rectangle cut out of one full-screen skin, so none may reach into another's.
TEST(PlayerScreenPlaces, ButtonsOfOneViewShareNoPixels) {
    const TScreenArea screen{0, 0, PLAYER_SCREEN_WIDTH, PLAYER_SCREEN_HEIGHT};
    for (TScreenView view : {TScreenView::Table, TScreenView::Track}) {
        const auto areas = ButtonsOf(view);
        for (size_t i = 0; i < areas.size(); ++i) {
            EXPECT_TRUE(screen.Contains(areas[i].area)) << areas[i].name;
            for (size_t j = 0; j < i; ++j) {
                const TScreenArea common = areas[i].area.Common(areas[j].area);
                // Cells of the table share the line between them.
                EXPECT_TRUE(common.width <= 2 || common.height <= 2)
                    << areas[i].name << " and " << areas[j].name;
            }
        }
    }
}

// What it covers can't be touched, so it leaves no part of a key that looks as if it could.
TEST(PlayerScreenPlaces, StatisticsCoverWholeKeysAndLeaveTheTimeLeft) {
    const TScreenArea& window = PictureArea("statisticsWindow");
    EXPECT_TRUE(window.Common(TIME_BAR_AREA).IsEmpty());
    for (TScreenView view : {TScreenView::Table, TScreenView::Track})
        for (const auto& [name, area] : ButtonsOf(view))
            EXPECT_TRUE(window.Contains(area) || window.Common(area).IsEmpty()) << name;
}

TEST(PlayerScreenPlaces, EachListOfTheStatisticsHasAFrameOfItsOwn) {
    for (const TStatisticsPlaces& places : {LARGE_STATISTICS, SMALL_STATISTICS}) {
        const bool isLarge = !places.hotAndColdInRows;
        SCOPED_TRACE(isLarge ? "large" : "small");
        const TScreenArea window{0, 0, isLarge ? 1280 : 1024, isLarge ? 590 : 388};
        std::vector<TScreenArea> frames{places.closeKeyFrame};
        const int wheelX = places.circle.x + places.circle.width / 2;
        const int wheelEdge = wheelX + places.circle.width / 2 + places.numberRing + places.rim;
        EXPECT_GT(places.closeKeyFrame.x, wheelEdge) << "the key would look like a part of the wheel";
        for (const TNumbersPlace& list : {places.history, places.hot, places.cold}) {
            EXPECT_TRUE(window.Contains(list.frame));
            EXPECT_TRUE(list.frame.Contains(list.heading));
            EXPECT_TRUE(places.circle.Common(list.frame).IsEmpty());
            for (const TScreenArea& other : frames) EXPECT_TRUE(other.Common(list.frame).IsEmpty());
            frames.push_back(list.frame);
        }
    }
}

// A finger on a racetrack number finds it, and its chip lies where the finger was.
TEST(PlayerScreenPlaces, RacetrackChipsLieInTheirTouchAreas) {
    ASSERT_EQ(TRACK_SEGMENT_PLACES.size(), 38u);
    ASSERT_EQ(TRACK_NEIGHBOUR_PLACES.size(), 38u);
    for (size_t i = 0; i < 38; ++i) {
        const TTrackSegmentPlace& segment = TRACK_SEGMENT_PLACES[i];
        const double x = segment.chip.x + BOARD_CHIP_SIZE / 2.0;
        const double y = segment.chip.y + BOARD_CHIP_SIZE / 2.0;
        EXPECT_TRUE(Holds(segment.touch, x, y)) << "number " << segment.button;
        EXPECT_TRUE(Holds(segment.shape, x, y)) << "number " << segment.button;
        const TTrackNeighbourPlace& neighbour = TRACK_NEIGHBOUR_PLACES[i];
        EXPECT_TRUE(Holds(neighbour.touch, neighbour.chip.x + BOARD_CHIP_SIZE / 2.0,
                          neighbour.chip.y + BOARD_CHIP_SIZE / 2.0))
            << "neighbours from wheel place " << i;
        EXPECT_EQ(neighbour.cell.x + 26 * (neighbour.cell.y - 9), static_cast<int>(i));
    }
}

// A finger goes where the name stands.
TEST(PlayerScreenPlaces, NamesStandWhereTheyAreTouched) {
    const auto load = [](const char* file) {
        return std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>(
            IMG_Load((std::string(BUILD_DIR "/artwork/OEM_SKIN2/") + file).c_str()), SDL_FreeSurface);
    };
    const auto table = load("00_Screen1280_normal.png"), track = load("00_Track1280_normal.png");
    ASSERT_TRUE(table && track);
    const auto expectInside = [](SDL_Surface& picture, const TScreenPolygon& shape,
                                 const TScreenPolygon& touch, const std::string& name) {
        int ink = 0, touched = 0;
        for (int y = 440; y < 910; ++y)
            for (int x = 0; x < picture.w; ++x) {
                const auto* color = static_cast<Uint8*>(picture.pixels) + y * picture.pitch +
                                    x * picture.format->BytesPerPixel;
                if (color[0] < 235 || color[1] < 225 || color[2] < 200 || !Holds(shape, x, y)) continue;
                ++ink;
                touched += Holds(touch, x, y);
            }
        EXPECT_GT(ink, 20) << name;
        EXPECT_EQ(touched, ink) << name;
    };
    const auto corners = [](const TScreenArea& area) -> TScreenPolygon {
        const int right = area.x + area.width, bottom = area.y + area.height;
        return {{area.x, area.y}, {right, area.y}, {right, bottom}, {area.x, bottom}};
    };
    for (const TBoardButtonPlace& button : TABLE_BUTTON_PLACES)
        for (const TTableSpotPlace& spot : TABLE_SPOT_PLACES)
            if (button.area.Contains(spot.area))
                expectInside(*table, corners(button.area), corners(spot.area),
                             "button " + std::to_string(button.button));
    for (const TTrackSegmentPlace& segment : TRACK_SEGMENT_PLACES)
        expectInside(*track, segment.shape, segment.touch, "number " + std::to_string(segment.button));
}

}  // namespace
