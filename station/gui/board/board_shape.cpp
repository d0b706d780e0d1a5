#include "station/gui/board/board_shape.h"

#include <algorithm>

#include "framework/app_gui_module.h"

namespace {

std::vector<MyUtils::TPoint> CornersOf(const TScreenArea& area) {
    const int right = area.x + area.width;
    const int bottom = area.y + area.height;
    return {{area.x, area.y}, {right, area.y}, {right, bottom}, {area.x, bottom}};
}

}  // namespace

TBoardShape::TBoardShape(const TScreenArea& rectangle) : TBoardShape(CornersOf(rectangle)) {}

TBoardShape::TBoardShape(std::vector<MyUtils::TPoint> corners) : line(std::move(corners)) {
    const auto [left, right] =
        std::minmax_element(line.begin(), line.end(), [](auto a, auto b) { return a.x < b.x; });
    const auto [top, bottom] =
        std::minmax_element(line.begin(), line.end(), [](auto a, auto b) { return a.y < b.y; });
    box = {left->x, top->y, right->x - left->x, bottom->y - top->y};
    line.push_back(line.front());
}

bool TBoardShape::Contains(int x, int y) const {
    return MyUtils::wn_PnPoly({x, y}, line.data(), Corners()) != 0;
}

MyUtils::TPoint TBoardShape::Centre() const {
    return MyUtils::compute2DPolygonCentroid(line.data(), Corners());
}

SDL_Surface* TBoardShape::Cut(SDL_Surface* board) const {
    SDL_Surface* part =
        brix2::TAppGuiModule::CreateLayer(board, box.width, box.height, true, 255, 0, 255, 16);
    SDL_Rect corner{0, 0, 0, 0};
    MyUtils::PolygonBlit(board, part, &corner, line.data(), Corners());
    return part;
}
