#include "artwork/common_pictures.h"
#include "artwork/menu_pictures.h"
#include "artwork/statistics_pictures.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/panel_places.h"

namespace screen1024 {
namespace {

// Two windows leave part of their places clear: the statistics for the notice below them, the lock for the
// message that says why the station is locked.
constexpr TScreenArea STATISTICS_FACE{0, 0, STATISTICS.width, NOTICE_LINE.y + 1 - STATISTICS.y};
constexpr Box LOCK_FACE{24, 14, 376, MESSAGE_BOX.y - LOCK_PICTURE.y - 14};

}  // namespace

Pictures PanelPictures() {
    Pictures pictures{
        {"MsgPanel.png", MESSAGE_BOX.width, MESSAGE_BOX.height, Cut::Magenta, PaintWholePanel},
        {"AdminPanel.png", 300, 500, Cut::Magenta, PaintWholePanel},
        {"CountersPanel.png", 300, 500, Cut::Magenta, PaintCountersPanel},
        {"ClientLock.png", LOCK_PICTURE.width, LOCK_PICTURE.height, Cut::Magenta,
         [](Canvas& canvas) { PaintLockPicture(canvas, LOCK_FACE); }},
        {"NoLastGame.png", SCREEN.width, SCREEN.height, Cut::None, PaintNoLastGame},
        StatisticsWindow(STATISTICS_FACE, SMALL_STATISTICS, false),
        StatisticsWindow(STATISTICS_FACE, SMALL_STATISTICS, true),
    };
    for (const TSelectKeyKind& key : {SELECTOR_KEYS.key, SELECTOR_KEYS.packedKey})
        AddKeyPictures(pictures, key.pictures, key.width, key.height);
    return pictures;
}

}  // namespace screen1024
