#pragma once

#include <cstdint>
#include <string>

namespace platform {

enum class DriverNews { Message, Notable, Error };

// How the drivers of this folder reach the program that they serve: its event queue and its log. The
// application sets both before it starts a driver. They are called from the drivers' threads.
extern void (*PostDriverEvent)(int code, intptr_t data1, intptr_t data2);
extern void (*WriteDriverLog)(DriverNews news, const std::string& text);

}  // namespace platform
