#pragma once

#include "artwork/canvas.h"

// What the screen is made of. Three materials have three meanings: an ivory window set into lacquer is read,
// a key with an amber lower edge is touched, a brass plate is an engraved notice.

// Cloth and walnut are painted in the pixels of the screen, so that pieces of different pictures join.
constexpr Point CLOTH_LIGHT{640, 650};  // where the lamp hangs on the screen of 1280 x 1024
void PaintCloth(Canvas& canvas, const Box& box, Point light = CLOTH_LIGHT);
void PaintWalnut(Canvas& canvas, const Box& box);

void PaintWell(Canvas& canvas, const Box& box, double radius, Color color = LACQUER);  // a recess
void PaintWindow(Canvas& canvas, const Box& box);
void PaintPlate(Canvas& canvas, const Box& box, double radius);

// A panel that is cut out of its picture without soft edges.
void PaintPanel(Canvas& canvas, const Box& box, double radius);
void PaintWholePanel(Canvas& canvas);  // as large as its picture

enum class KeyKind { Dark, Light, Switch, Red, Black };
enum class KeyLook { Normal, Focus, Pressed, Disabled };

struct KeyShape {
    KeyKind kind = KeyKind::Dark;
    double margin = 2;  // between the rectangle and the key, so that neighbours never touch
    double radius = 7;
    double litEdge = 3;
};

void PaintKey(Canvas& canvas, const Box& box, const KeyShape& shape, KeyLook look);

// Of what stands on a key, as the program colours its caption.
Color CaptionColor(Color normal, KeyLook look);
