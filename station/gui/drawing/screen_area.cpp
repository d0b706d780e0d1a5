#include "station/gui/drawing/screen_area.h"

#include <limits>

namespace {

constexpr size_t MOST_AREAS = 24;

// The pixels that are in neither of them, but in their common frame.
long JoiningCosts(const TScreenArea& one, const TScreenArea& other) {
    return one.Around(other).Size() - one.Size() - other.Size();
}

void JoinCheapestPair(std::vector<TScreenArea>& areas) {
    long least = std::numeric_limits<long>::max();
    size_t first = 0, second = 1;
    for (size_t i = 0; i < areas.size(); ++i) {
        for (size_t j = i + 1; j < areas.size(); ++j) {
            const long costs = JoiningCosts(areas[i], areas[j]);
            if (costs >= least) continue;
            least = costs;
            first = i;
            second = j;
        }
    }
    const TScreenArea joined = areas[first].Around(areas[second]);
    areas.erase(areas.begin() + static_cast<std::ptrdiff_t>(second));
    areas.erase(areas.begin() + static_cast<std::ptrdiff_t>(first));
    AddArea(areas, joined);
}

}  // namespace

void AddArea(std::vector<TScreenArea>& areas, TScreenArea area) {
    if (area.IsEmpty()) return;
    for (size_t i = 0; i < areas.size();) {
        if (JoiningCosts(area, areas[i]) <= std::min(area.Size(), areas[i].Size())) {
            area = area.Around(areas[i]);
            areas.erase(areas.begin() + static_cast<std::ptrdiff_t>(i));
            i = 0;
        } else {
            ++i;
        }
    }
    areas.push_back(area);
    if (areas.size() > MOST_AREAS) JoinCheapestPair(areas);
}
