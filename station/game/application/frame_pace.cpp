#include "station/game/application/frame_pace.h"

#include <SDL.h>
#include <SDL_syswm.h>

#include <string>

#include "platform/clock.h"
#include "platform/main_loop_rest.h"

namespace {

constexpr uint32_t FRAME_MS = 17;  // never more than 60 frames a second
constexpr uint32_t RESTING_FRAME_MS = 100;
constexpr uint32_t IN_USE_MS = 1000;  // after an event: held keys and buttons repeat by the frame
constexpr int NO_INPUT = -1;

std::optional<int> InputDescriptor() {
    char name[32] = "";
    SDL_VideoDriverName(name, sizeof name);
    const std::string driver = name;
    if (driver == "dummy") return NO_INPUT;
    SDL_SysWMinfo window{};
    SDL_VERSION(&window.version);
    if (driver == "x11" && SDL_GetWMInfo(&window) > 0) return ConnectionNumber(window.info.x11.display);
    return std::nullopt;
}

}  // namespace

TFramePace::TFramePace() : input(InputDescriptor()), lastEvent(platform::Ticks()) {}

void TFramePace::NoteEvent() {
    lastEvent = platform::Ticks();
}

void TFramePace::WaitForNextFrame(uint32_t frameStart) const {
    const auto leftOf = [frameStart](uint32_t period) {
        const uint32_t used = platform::Ticks() - frameStart;
        return used < period ? period - used : 0;
    };
    if (input && frameStart - lastEvent > IN_USE_MS) {
        const uint32_t rest = platform::TakeAllowedRest(leftOf(RESTING_FRAME_MS));
        // Drawing may have taken events off the connection already.
        if (rest > leftOf(FRAME_MS) && !SDL_PollEvent(nullptr)) platform::RestMainLoop(rest, *input);
    }
    if (const uint32_t left = leftOf(FRAME_MS)) platform::SleepMs(left);
}
