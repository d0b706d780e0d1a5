#pragma once

#include <string>

#include "artwork/materials.h"

// The keys of the player's screen. Most bear their words in the picture.
namespace screen1024 {

enum class KeySide { Table, Track };  // the view in which the key is seen

void PaintScreenKey(Canvas& canvas, const std::string& id, const Box& box, bool doubleZero, KeyLook look,
                    KeySide side = KeySide::Table);
void PaintWideBetKey(Canvas& canvas, int neighbours, const Box& box, KeyLook look);
void PaintChipKey(Canvas& canvas, int level, Point centre, KeyLook look);  // the program writes its value

}  // namespace screen1024
