#include "station/gui/screen_area.h"

namespace {
constexpr size_t MOST_AREAS = 16;
}

void AddArea(std::vector<TScreenArea>& areas, TScreenArea area) {
    if (area.IsEmpty()) return;
    for (size_t i = 0; i < areas.size();) {
        const TScreenArea joined = area.Around(areas[i]);
        const long apart = area.Size() + areas[i].Size();
        if (joined.Size() <= apart + apart / 4 || areas.size() >= MOST_AREAS) {
            area = joined;
            areas.erase(areas.begin() + static_cast<std::ptrdiff_t>(i));
            i = 0;
        } else {
            ++i;
        }
    }
    areas.push_back(area);
}
