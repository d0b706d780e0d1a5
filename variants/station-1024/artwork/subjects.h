#pragma once

#include "artwork/picture.h"

// The pictures of the station of 1024 x 768, by subject, for both wheels.
namespace screen1024 {

Pictures ScreenSkins();
Pictures ChipPictures();
Pictures NumberPictures();  // last winning number and history
Pictures LampPictures();
Pictures JackpotPictures();
Pictures PanelPictures();
Pictures HelpPages();
Pictures FullScreenPictures();

}  // namespace screen1024
