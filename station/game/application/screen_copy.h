#pragma once

#include <SDL.h>

// Copies a part of a layer to the screen, turned by 180 degrees when the screen hangs upside down. Answers
// where on the screen it lies.
SDL_Rect PutOnScreen(SDL_Surface* layer, SDL_Surface* screen, bool rotated, const SDL_Rect& part);
