#include "variants/station-1024/playboard_1024.h"

#include "framework/application.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"

int TPlayboard1024::Load(void* data) {
    if (const int result = TPlayboard::Load(data)) return result;
    int64_t mode = BET_MODE_PAINT;
    pApplication->FindModule<TGameDBSrv>("GameDBSrv1")
        ->ReadOrAddParamPS(pApplication->GetParam("ClientIP")->AsString(), "TOUCH_BET_MODE", &mode, nullptr,
                           BET_MODE_PAINT, "1", "Fast bet",
                           "Nacin kako postavljamo bete s pomocjo touchscreena. 0-place bet on "
                           "release-button up(normal), 1-place bet on hold-button down(fastbet)",
                           PARAMETER_LANGUAGE);
    if (mode != BET_MODE_DRAG) SetBetModePaint();
    return 0;
}
