#include "station/game/keys/attendant_key.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr size_t RIGHTS = 55;
constexpr size_t SHORTEST_CODE = 9;

constexpr int WITHOUT_CHECK_BOX[] = {31, RIGHT_MINI_GAME, RIGHT_BONUS_SPIN_SETUP, RIGHT_MINI_GAME_SETTINGS};

// From priority 1 on.
const struct {
    const char* Rights;
    const char* Description;
} PRIORITIES[] = {
    {"nyynynnnnnnnnnynnnnnnnnnnnnnnnnnnnyynnnnnnnnnnnnnnnnnnn", "USER KEY(C)"},
    {"nyyyynnnyynynnyynyyynnnnnnnynnnnnnyynnnnnnnnnnnnnnnnnnn", "USER KEY(C)"},
    {"nyyyynnnyynynnyynyyyyynnnnnynnnnnnyyynnnnnnnnnnnnnnnnnn", "USER KEY(C)"},
    {"nyyyynnnyyyynyyynyyyyynnnnnynnnnnnyyynnnnnnnnnnnnnnnnnn", "USER KEY(C)"},
    {"nyyyyyyyyyyyyyyyyyyyyyyyyyyyyynyynyyyyyyyyyyyyyyyyyyyyy", "OWNER KEY(C)"},
    {"yyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyyy", "MASTER KEY(C)"},
};

}  // namespace

const std::string ALL_RIGHTS(RIGHTS, 'y');
const std::string NO_RIGHTS(RIGHTS, 'n');
const std::string UNKNOWN_KEY_RIGHTS = PRIORITIES[1].Rights;
const std::string OWNER_RIGHTS = PRIORITIES[4].Rights;

TPriorityRights RightsOfPriority(int priority) {
    if (priority < 1 || priority > static_cast<int>(std::size(PRIORITIES)))
        return {NO_RIGHTS, "KEY LOAD ERROR"};
    return {PRIORITIES[priority - 1].Rights, PRIORITIES[priority - 1].Description};
}

bool HasRight(const std::string& rights, int right) {
    return right >= 0 && static_cast<size_t>(right) < rights.size() &&
           rights[static_cast<size_t>(right)] == 'y';
}

std::string WithMiniGameRights(std::string rights) {
    for (int right = RIGHT_PAYIN; right <= RIGHT_GAME_ADVANCED; ++right) {
        const bool canBeGiven = std::find(std::begin(WITHOUT_CHECK_BOX), std::end(WITHOUT_CHECK_BOX),
                                          right) == std::end(WITHOUT_CHECK_BOX);
        if (canBeGiven && !HasRight(rights, right)) return rights;
    }
    rights[RIGHT_MINI_GAME] = rights[RIGHT_MINI_GAME_SETTINGS] = 'y';
    return rights;
}

std::string KeyCode(const unsigned char* bytes, int count) {
    std::string code;
    for (int i = 0; i < count; ++i) code += (i > 0 ? "-" : "") + std::to_string(bytes[i]);
    return code;
}

bool IsKeyCode(const std::string& code) {
    return code.size() >= SHORTEST_CODE && code.find_first_not_of("0-") != std::string::npos;
}

std::string MaskedKeyCode(const std::string& code) {
    const size_t last = code.rfind('-');
    if (last == std::string::npos) return "***";
    return "***" + code.substr(std::min(last, code.rfind('-', last - 1)));
}
