#include "master/drivers/board_event.h"

namespace {

constexpr struct {
    uint8_t Event;
    const char* Text;
} TEXTS[] = {
    {EVENT_COVER_OPENED, "Cover was opened."},
    {EVENT_COVER_CLOSED, "Cover was closed."},
    {EVENT_BIG_DOOR_OPENED, "Big door was opened."},
    {EVENT_BIG_DOOR_CLOSED, "Big door was closed."},
    {EVENT_SMALL_DOOR_OPENED, "Small door was opened."},
    {EVENT_SMALL_DOOR_CLOSED, "Small door was closed."},
    {EVENT_MAIN_POWER_FAILED, "Main power supply failed."},
    {EVENT_MAIN_POWER_RESTORED, "Main power supply is back."},
    {EVENT_BOARD_STARTED, "Control board has started."},
};

}  // namespace

const char* BoardEventText(uint8_t event) {
    for (const auto& row : TEXTS) {
        if (row.Event == event) return row.Text;
    }
    return nullptr;
}
