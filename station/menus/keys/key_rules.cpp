#include "station/menus/keys/key_rules.h"

const TRightBox RIGHT_BOXES[RIGHT_BOX_COUNT] = {
    {RIGHT_PAYIN, "PayIN", -10, 100},
    {RIGHT_PAYOUT, "PayOUT", -10, 140},
    {RIGHT_GAMES_HISTORY, "View games history", -10, 180},
    {RIGHT_PERSONAL_COUNTERS, "Personal counters", -10, 220},
    {RIGHT_RESET_PERSONAL_COUNTERS, "Reset Personal counter", -10, 260},
    {RIGHT_TOTAL_COUNTERS, "Total counters", -10, 300},
    {RIGHT_COVER, "Coupola open/close", -10, 340},
    {RIGHT_POWER, "Power options", -10, 380},
    {RIGHT_MONEY_COLLECT, "Money Colect Mode", -10, 420},
    {RIGHT_RESET_WON_JACKPOT, "Win Jackpot reset", -10, 460},
    {RIGHT_RESET_COUNTING_JACKPOT, "Count Jackpot reset", -10, 500},
    {RIGHT_GAME_CONTINUE, "Game Continue", 167, 100},
    {RIGHT_OTHER_STATIONS, "Other Stations", 167, 140},
    {RIGHT_UNLOCK, "Unlock station", 167, 180},
    {RIGHT_EVENT_LOG, "Event log", 167, 220},
    {RIGHT_PARAMETER_LOG, "Param Changes log", 167, 260},
    {RIGHT_GAMES_LOG, "Old Games log", 167, 300},
    {RIGHT_CREDIT_LOG, "PB Credits log", 167, 340},
    {RIGHT_MONEY_LOG, "PB Money log", 167, 380},
    {RIGHT_DAY_TOTALS, "PB Totals log", 167, 420},
    {RIGHT_JACKPOT_LOG, "Totals log", 167, 460},
    {RIGHT_PLAYBOARD_SETUP, "PB Setup", 167, 500},
    {RIGHT_ROULETTE_SETUP, "Roulette Setup", 344, 100},
    {RIGHT_PAYMENT_SETUP, "       Payment", 349, 140},
    {RIGHT_BILLS_SETUP, "       Bills", 349, 180},
    {RIGHT_COINS_SETUP, "       Coins", 349, 220},
    {RIGHT_HOPPERS, "Hoper/Recycler control", 349, 260},
    {RIGHT_HOPPER_EMPTY_ACTION, "Hoper empty action", 349, 300},
    {RIGHT_GAME_PRESETS, "Game Setup Presets", 344, 340},
    {RIGHT_GAME_ADVANCED, "Game Setup Advanced", 344, 380},
    {RIGHT_PERIPHERAL_SETUP, "Peripherial Setup", 344, 420},
    {RIGHT_SAS_SETUP, "SAS Setup", 344, 460},
    {RIGHT_TOUCH_CALIBRATION, "Touch Calibration", 344, 500},
    {RIGHT_JACKPOT_SETUP, "Jackpot Setup", 521, 100},
    {RIGHT_KEY_PROGRAM, "Key Program", 521, 140},
    {RIGHT_MASTER_KEY, "Program MasterKey", 521, 180},
    {RIGHT_GAME_CONTROLS, "Game Controls", 521, 260},
    {RIGHT_WHEEL_STATISTICS, "Wheel Lifetime Statistics", 521, 300},
    {RIGHT_ASSISTANCE_1, "Request remote Assistance 1", 521, 340},
    {RIGHT_ASSISTANCE_2, "Request remote Assistance 2", 521, 380},
    {RIGHT_BONUS_SPIN_SETUP, "Bonus Spin Setup", 521, 500},
};

std::string WritableRights(const std::string& rights) {
    std::string written(RIGHT_GAME_ADVANCED + 1, 'n');
    for (const TRightBox& box : RIGHT_BOXES)
        if (HasRight(rights, box.right)) written[box.right] = 'y';
    return written;
}

bool MayGrant(const std::string& operating, EKeyRight right) {
    return HasRight(operating, right) || HasRight(operating, RIGHT_MASTER_KEY);
}

std::string GrantableRights(const std::string& operating) {
    return WritableRights(HasRight(operating, RIGHT_MASTER_KEY) ? ALL_RIGHTS : operating);
}

bool MayChange(const std::string& operating, const std::string& rightsOfSlot) {
    return HasRight(operating, RIGHT_MASTER_KEY) || !HasRight(rightsOfSlot, RIGHT_MASTER_KEY);
}

bool IsMasterKey(const std::string& rights) {
    return HasRight(rights, RIGHT_KEY_PROGRAM) && HasRight(rights, RIGHT_MASTER_KEY);
}
