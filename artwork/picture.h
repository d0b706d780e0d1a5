#pragma once

#include <functional>
#include <string>
#include <vector>

#include "artwork/canvas.h"

// How the program cuts a picture out of its rectangle.
enum class Cut {
    None,     // it fills the rectangle
    Soft,     // by its opacity
    Magenta,  // by a key colour, without soft edges
    White,
};

struct Picture {
    std::string file;  // below the image directory; .png or .bmp
    int width;
    int height;
    Cut cut;
    std::function<void(Canvas&)> paint;
};
using Pictures = std::vector<Picture>;

// Every picture that the station of 1280 x 1024 loads, by subject.
Pictures ScreenSkins();
Pictures ChipPictures();
Pictures Miniatures();
Pictures NumberPictures();  // last winning number and history
Pictures StatisticsPictures();
Pictures JackpotPictures();
Pictures PanelPictures();
Pictures PresetPictures();
Pictures HelpPages();
Pictures FullScreenPictures();  // screen saver, start-up
Pictures ConsoleFont();

// Draws and writes one picture; throws std::runtime_error when it can't be written.
void WritePicture(const Picture& picture, const std::string& directory);
