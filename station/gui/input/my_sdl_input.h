#pragma once

#include <SDL.h>

#include <guichan.hpp>
#include <guichan/sdl.hpp>

// The widget library's input, to which a key of the cabinet's button board is a key like any other. Its value
// is column << 16 | row of the bet grid; TStyleContainer knows what each one stands for.
class TMYSDLInput : public gcn::SDLInput {
public:
    int MYpushInput(SDL_Event event);  // 1 for a press of such a key
};
