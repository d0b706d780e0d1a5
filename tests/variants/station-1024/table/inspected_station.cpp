// The station program with an inspector in it, who looks once at every panel and key, open or not, and names
// those that are cut off or lie partly on another key.
#include <cstdio>

#include "station/run_station.h"
#include "station/setup/play_board/play_board_config.h"

namespace {

struct TOpenContainer : gcn::Container {
    static const std::list<gcn::Widget*>& Children(const gcn::BasicContainer& container) {
        return container.*&TOpenContainer::mWidgets;
    }
};

bool IsKey(const gcn::Widget* widget) {
    return dynamic_cast<const TStyleButton2*>(widget) || dynamic_cast<const TStyleRadioButton*>(widget);
}

TScreenArea AreaOf(const gcn::Widget* widget) {
    // The key for the board's limits is never shown together with those of the stakes.
    if (dynamic_cast<const TPlayBoardConfig*>(widget->getParent()) && widget->getActionEventId() == "btn13")
        return {};
    return {widget->getX(), widget->getY(), widget->getWidth(), widget->getHeight()};
}

class TInspector : public brix2::TAppModule {
public:
    int Load(void*) override {
        pApplication->AddActionListener("PowerUP", this, &TInspector::InspectAll);
        return 0;
    }
    int Unload() override { return 0; }

private:
    void InspectAll() {
        Inspect(static_cast<gcn::Container&>(*pAttendantMenu->getParent()));
        std::printf("@keys %d\n", keys);
    }

    // Keys of one place take turns, and neighbours may share the edge that their pictures leave free.
    void Inspect(const gcn::BasicContainer& parent) {
        const auto& children = TOpenContainer::Children(parent);
        for (const gcn::Widget* child : children) {
            const TScreenArea area = AreaOf(child);
            const auto tell = [&](const char* what) {
                std::printf("@wrong: %s \"%s\" at %d, %d of %s %s\n", typeid(*child).name(),
                            child->getActionEventId().c_str(), area.x, area.y, typeid(parent).name(), what);
            };
            if (!IsKey(child) && !dynamic_cast<const TPanelBase*>(child)) continue;
            if (!TScreenArea{0, 0, parent.getWidth(), parent.getHeight()}.Contains(area)) tell("is cut off");
            if (!IsKey(child)) {
                Inspect(static_cast<const TPanelBase&>(*child));
                continue;
            }
            ++keys;
            for (const gcn::Widget* other : children) {
                const TScreenArea common = area.Common(AreaOf(other));
                if (IsKey(other) && !(area == AreaOf(other)) && std::min(common.width, common.height) > 2)
                    tell("lies on another");
            }
        }
    }

    int keys = 0;
};

}  // namespace

int main() {
    return RunStation(ThisBuild(), {{"Inspector1", Maker<TInspector>(), TStationModule::NOW}});
}
