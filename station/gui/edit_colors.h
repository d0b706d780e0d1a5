#pragma once

#include <guichan.hpp>

// Backgrounds that tell the operator how a value stands.
constexpr int EDIT_UNCHANGED = 0xFFFFFF;
constexpr int EDIT_CHANGED = 0xFC1111;
constexpr int EDIT_FOCUSED = 0xB6B200;  // and unchanged
constexpr int EDIT_DISABLED = 0xA0A0A0;

constexpr unsigned EDIT_FOCUSED_FRAME = 3;
constexpr unsigned EDIT_FRAME = 2;
