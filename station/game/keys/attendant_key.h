#pragma once

#include <cstdint>
#include <string>

// One attendant key and what it may do.
struct TAdminKeyDescriptor {
    int Number = 0;
    std::string Code;
    std::string Rights;  // a letter per right, "y" grants it
    std::string Description;
    int CounterID = 0;
};

// A right is its place in a key's string of rights.
enum EKeyRight : int {
    RIGHT_PAYIN = 1,
    RIGHT_PAYOUT = 2,
    RIGHT_GAMES_HISTORY = 3,
    RIGHT_PERSONAL_COUNTERS = 4,
    RIGHT_TOTAL_COUNTERS = 5,
    RIGHT_RESET_PERSONAL_COUNTERS = 6,
    RIGHT_COVER = 7,
    RIGHT_OTHER_STATIONS = 8,
    RIGHT_POWER = 9,
    RIGHT_MONEY_COLLECT = 10,
    RIGHT_RESET_WON_JACKPOT = 11,
    RIGHT_RESET_COUNTING_JACKPOT = 12,
    RIGHT_GAME_CONTINUE = 13,
    RIGHT_UNLOCK = 14,
    RIGHT_EVENT_LOG = 15,
    RIGHT_PARAMETER_LOG = 16,
    RIGHT_GAMES_LOG = 17,
    RIGHT_CREDIT_LOG = 18,
    RIGHT_MONEY_LOG = 19,
    RIGHT_DAY_TOTALS = 20,
    RIGHT_JACKPOT_LOG = 21,
    RIGHT_PLAYBOARD_SETUP = 22,
    RIGHT_ROULETTE_SETUP = 23,
    RIGHT_GAME_PRESETS = 24,
    RIGHT_PERIPHERAL_SETUP = 25,
    RIGHT_SAS_SETUP = 26,
    RIGHT_TOUCH_CALIBRATION = 27,
    RIGHT_JACKPOT_SETUP = 28,
    RIGHT_KEY_PROGRAM = 29,
    RIGHT_MASTER_KEY = 30,
    RIGHT_GAME_CONTROLS = 32,
    RIGHT_WHEEL_STATISTICS = 33,
    RIGHT_ASSISTANCE_1 = 34,
    RIGHT_ASSISTANCE_2 = 35,
    RIGHT_HOPPERS = 36,
    RIGHT_COINS_SETUP = 37,
    RIGHT_MINI_GAME = 38,
    RIGHT_BONUS_SPIN_SETUP = 39,
    RIGHT_MINI_GAME_SETTINGS = 40,
    RIGHT_PAYMENT_SETUP = 41,
    RIGHT_HOPPER_EMPTY_ACTION = 42,
    RIGHT_BILLS_SETUP = 43,
    RIGHT_GAME_ADVANCED = 44,
};

constexpr int NO_KEY = -1;
constexpr int UNKNOWN_KEY = -2;

extern const std::string ALL_RIGHTS;
extern const std::string NO_RIGHTS;
extern const std::string UNKNOWN_KEY_RIGHTS;
extern const std::string OWNER_RIGHTS;

// Keys of an older wheel have a priority in place of rights.
struct TPriorityRights {
    std::string Rights;
    const char* Description;
};
TPriorityRights RightsOfPriority(int priority);

bool HasRight(const std::string& rights, int right);
// The mini game's two rights can't be given one by one: a key that holds all others has them.
std::string WithMiniGameRights(std::string rights);
// The first bytes of a key's identity, in decimal and joined by dashes.
std::string KeyCode(const unsigned char* bytes, int count);
// False for what a reader tells when it has read nothing.
bool IsKeyCode(const std::string& code);
// A code opens the station, so a log shows only its end. The last group alone is the same in
// all keys of some makes.
std::string MaskedKeyCode(const std::string& code);
