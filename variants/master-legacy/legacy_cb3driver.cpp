#include "variants/master-legacy/legacy_cb3driver.h"

#include "framework/log_manager.h"

using brix2::logman::WriteLog;

void TLegacyCB3Driver::stateStatusRequest() {
    // Orders that never end would hide the ball that decides, and after a while everything else.
    constexpr size_t COMMANDS_WITH_THE_BALL_OUT = 3;
    const size_t atMost = MayBallDecide() ? COMMANDS_WITH_THE_BALL_OUT : QUEUE_MAX;
    if (commandsSinceReport < atMost && SendQueuedCommand()) {
        ++commandsSinceReport;
    } else {
        commandsSinceReport = 0;
        RequestStatus();
    }
    WatchLink();
}

const char* TLegacyCB3Driver::ErrorText(TBoardError error) const {
    return error == BOARD_ERROR_BALL_LAPS_COUNT
               ? "CB3DRV: Laps count error. The ball made less laps than specified."
               : TCB3Driver::ErrorText(error);
}

void TLegacyCB3Driver::LogCommandRefused(const easyserial::TMessage& command, const easyserial::TMessage&) {
    WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: error sending command(cmd=%2X)", command.Command);
}

void TLegacyCB3Driver::LogCommandFailed(const easyserial::TMessage&, int answer) {
    WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: command SendRecive error(cbresponse: %X) will try again later!",
             answer);
}
