#pragma once

#include "station/gui/drawing/pictures.h"

// The part of a picture that isn't transparent, with its place in the whole. Only that has to be drawn.
struct TTrimmedPicture {
    TPicture picture;
    int x = 0;
    int y = 0;
};
TTrimmedPicture Trimmed(const TPicture& picture);
