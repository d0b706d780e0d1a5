#pragma once

#include <SDL.h>

#include <functional>
#include <guichan.hpp>
#include <guichan/sdl.hpp>

// The widget library's input, to which a key of the cabinet's button board is a key like any other. Its value
// is column << 16 | row of the bet grid; TStyleContainer knows what each one stands for.
class TMYSDLInput : public gcn::SDLInput {
public:
    int MYpushInput(SDL_Event event);  // 1 for a press of such a key

    bool isKeyQueueEmpty() override { return IsEmpty(mKeyInputQueue); }
    bool isMouseQueueEmpty() override { return IsEmpty(mMouseInputQueue); }

    // Asked when a press has its turn: what it was meant for may have gone while it waited.
    std::function<bool()> IsPressNobodys = [] { return false; };

private:
    template <class Queue>
    bool IsEmpty(Queue& waiting) const {
        while (!waiting.empty() && waiting.front().getType() == Queue::value_type::PRESSED &&
               IsPressNobodys())
            waiting.pop();
        return waiting.empty();
    }
};
