#pragma once

#include <string>

#include "station/game/keys/attendant_key.h"

// Who may give a key which rights. `operating` are the rights of the key that opened the key programming.

constexpr int KEY_SLOTS = 10;
constexpr int PROGRAMMED_COUNTER_ID = 2;  // of every key that is written here

// A right that can be given, with its check box in the editor.
struct TRightBox {
    EKeyRight right;
    const char* caption;
    int x, y;
};
constexpr int RIGHT_BOX_COUNT = 41;
extern const TRightBox RIGHT_BOXES[RIGHT_BOX_COUNT];

// The form in which rights are written: only those that have a check box.
std::string WritableRights(const std::string& rights);

bool MayGrant(const std::string& operating, EKeyRight right);
std::string GrantableRights(const std::string& operating);
bool MayChange(const std::string& operating, const std::string& rightsOfSlot);
bool IsMasterKey(const std::string& rights);  // can program every key

constexpr char ONLY_MASTER_MAY_CHANGE[] = "You need to have MASTER KEY permission to change this key.";
