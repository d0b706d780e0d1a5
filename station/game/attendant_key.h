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
// The first bytes of a key's identity, in decimal and joined by dashes.
std::string KeyCode(const unsigned char* bytes, int count);
// False for what a reader tells when it has read nothing.
bool IsKeyCode(const std::string& code);
// A code opens the station, so a log shows only its last group.
std::string MaskedKeyCode(const std::string& code);
