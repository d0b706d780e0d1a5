#pragma once

struct SDL_Surface;

// Puts a layer on the screen, turned by 180 degrees when the screen hangs upside down.
void PutOnScreen(SDL_Surface* layer, SDL_Surface* screen, bool rotated);
