#pragma once

#include <cstdlib>
#include <stdexcept>
#include <string>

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

inline void PressKey(const std::string& key) {
    Shell("xdotool key " + key);
}

// The picture stays beside the programs for whoever wants to see it. Answers its file.
inline std::string Photograph(const std::string& name) {
    const std::string file = std::string(BUILD_DIR "/") + name + ".png";
    Shell("import -window root -quality 10 '" + file + "'");  // hardly packed: the betting time runs
    return file;
}

}  // namespace pointer
