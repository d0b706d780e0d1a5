#pragma once

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <thread>

#include "tests/waiting.h"

// A hand and an eye at the display that UseTrialDisplay() has opened.
namespace pointer {

struct TPoint {
    int x, y;
};

inline void Shell(const std::string& command) {
    if (std::system(command.c_str()) != 0) throw std::runtime_error(command);
}

inline void Touch(TPoint point) {
    Shell("xdotool mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) +
          " mousedown 1 sleep 0.05 mouseup 1 sleep 0.05");
}

// As people do who know it from their computer.
inline void DoubleTap(TPoint point) {
    Shell("xdotool mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) +
          " mousedown 1 sleep 0.05 mouseup 1 sleep 0.1 mousedown 1 sleep 0.05 mouseup 1");
}

inline std::string PixelsAround(TPoint point) {
    const std::string command = "import -window root -crop 80x80+" + std::to_string(point.x - 40) + "+" +
                                std::to_string(point.y - 40) + " -depth 8 rgb:-";
    std::string pixels(80 * 80 * 3, '\0');
    FILE* const picture = popen(command.c_str(), "r");
    if (!picture) throw std::runtime_error(command);
    pixels.resize(std::fread(pixels.data(), 1, pixels.size(), picture));
    if (pclose(picture) != 0) throw std::runtime_error(command);
    return pixels;
}

// What a hand does shows from the station's next frame on, and until then a touch belongs to what still
// stands there. These wait until the key has changed the screen at `sign`.
template <class Act>
[[nodiscard]] bool Changes(TPoint sign, Act act) {
    const std::string before = PixelsAround(sign);
    act();
    return HoldsWithin(
        10, [&] { return PixelsAround(sign) != before; }, Sleeping(std::chrono::milliseconds(20)));
}

[[nodiscard]] inline bool TouchKey(TPoint key, TPoint sign) {
    return Changes(sign, [key] { Touch(key); });
}

inline void PressKey(const std::string& key) {
    Shell("xdotool key " + key);
}
[[nodiscard]] inline bool PressKey(const std::string& key, TPoint sign) {
    return Changes(sign, [&key] { PressKey(key); });
}

// The picture stays beside the programs for whoever wants to see it. Answers its file.
inline std::string Photograph(const std::string& name) {
    const std::string file = std::string(BUILD_DIR "/") + name + ".png";
    Shell("import -window root -quality 10 '" + file + "'");  // hardly packed: the betting time runs
    return file;
}

}  // namespace pointer
