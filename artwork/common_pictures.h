#pragma once

#include "artwork/materials.h"
#include "artwork/picture.h"

// The pictures that are the same on every screen.
Pictures CommonPictures();

void PaintName(Canvas& canvas, Point centre, double size);  // of the game, over a line
void PaintLockPicture(Canvas& canvas, const Box& panel);

// A key without a caption, in its four looks.
void PaintBareKey(Canvas& canvas, KeyLook look);
void AddKeyPictures(Pictures& pictures, const std::string& name, int width, int height,
                    void (*paint)(Canvas&, KeyLook) = PaintBareKey);
