#include "artwork/common_pictures.h"
#include "artwork/menu_pictures.h"
#include "artwork/statistics_pictures.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/panel_places.h"

namespace screen1024 {

Pictures PanelPictures() {
    Pictures pictures{
        {"MsgPanel.png", MESSAGE_BOX.width, MESSAGE_BOX.height, Cut::Magenta, PaintWholePanel},
        {"AdminPanel.png", 300, 500, Cut::Magenta, PaintWholePanel},
        {"CountersPanel.png", 300, 500, Cut::Magenta, PaintCountersPanel},
        {"NoLastGame.png", SCREEN.width, SCREEN.height, Cut::None, PaintNoLastGame},
        StatisticsWindow(STATISTICS, SMALL_STATISTICS, false),
        StatisticsWindow(STATISTICS, SMALL_STATISTICS, true),
    };
    for (const TSelectKeyKind& key : {SELECTOR_KEYS.key, SELECTOR_KEYS.packedKey})
        AddKeyPictures(pictures, key.pictures, key.width, key.height);
    return pictures;
}

}  // namespace screen1024
