#include "variants/master-legacy/legacy_states.h"

#include <algorithm>

#include "framework/log_manager.h"
#include "master/dbcon.h"
#include "master/game/rgsa_object.h"

void TSLegacyPhase21a::DropOldReadings() {
    constexpr int AT_MOST = 1001;
    int dropped = 0;
    while (Board().IsNewWinNumberReady() && ++dropped < AT_MOST) {
        Log(brix2::LT_MESSAGE, "Dropping previous winnumber read %d...", dropped);
    }
    if (dropped > 0) Log(brix2::LT_MESSAGE, "...so win number check will be more accurate");
}

int TSLegacyPhase24::OnEnter() {
    // What was seen on the wheel before the blow must not close the bets.
    Board().WasBallDetectedOnWheel();
    return TSPhase24::OnEnter();
}

bool TSLegacyCanNotFindBall::IsTooOften() const {
    constexpr int STATES_REMEMBERED = 20;
    constexpr int REPEATS = 2;
    return Game().CountStatesInHistory(GetStateID(), STATES_REMEMBERED) > REPEATS;
}

// The battery won't wait for a database that stays away: until that answers, the default holds.
int32_t TSLegacyPowerSave2::DelayBeforeShutdownMS() {
    constexpr int LONGEST_SECONDS = 24 * 3600;
    constexpr uint32_t ASK_EVERY_POLLS = 10;
    if (isDelayRead || (delayMs != 0 && OnExecuteCounter % ASK_EVERY_POLLS != 0)) return delayMs;
    if (delayMs != 0) dbcon::Connect();
    const dbcon::TReading reading;
    int32_t seconds = 0;
    dbcon::ReadOrAddParam("POWER_FAILURE_SHUTDOWN_DELAY_SEC", &seconds, nullptr, 120, "120",
                          "Power Failure Shutdown Delay[sec]",
                          "Koliko casa po izpadu napajanja gremo v izklop rulete(cas v sekundah)", 14);
    isDelayRead = !reading.HasFailed();
    // Here 0 doesn't mean never.
    delayMs = std::max(std::clamp(seconds, 0, LONGEST_SECONDS) * 1000, 1);
    return delayMs;
}
