#pragma once

#include <SDL.h>

#include <algorithm>
#include <array>
#include <vector>

// A rectangle of the screen; empty when it has no width or height.
struct TScreenArea {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool IsEmpty() const { return width <= 0 || height <= 0; }
    long Size() const { return IsEmpty() ? 0 : static_cast<long>(width) * height; }
    bool Contains(const TScreenArea& other) const {
        return other.x >= x && other.y >= y && other.x + other.width <= x + width &&
               other.y + other.height <= y + height;
    }
    TScreenArea Common(const TScreenArea& other) const {
        const int left = std::max(x, other.x);
        const int top = std::max(y, other.y);
        return {left, top, std::min(x + width, other.x + other.width) - left,
                std::min(y + height, other.y + other.height) - top};
    }
    TScreenArea Around(const TScreenArea& other) const {
        const int left = std::min(x, other.x);
        const int top = std::min(y, other.y);
        return {left, top, std::max(x + width, other.x + other.width) - left,
                std::max(y + height, other.y + other.height) - top};
    }
    // What is left around a part of it; some of the four may be empty.
    std::array<TScreenArea, 4> Without(const TScreenArea& part) const {
        const int below = part.y + part.height;
        const int behind = part.x + part.width;
        return {{{x, y, width, part.y - y},
                 {x, below, width, y + height - below},
                 {x, part.y, part.x - x, part.height},
                 {behind, part.y, x + width - behind, part.height}}};
    }
    SDL_Rect Rect() const {
        return {static_cast<Sint16>(x), static_cast<Sint16>(y), static_cast<Uint16>(width),
                static_cast<Uint16>(height)};
    }
    bool operator==(const TScreenArea& other) const {
        return x == other.x && y == other.y && width == other.width && height == other.height;
    }
};

// Adds an area to the list, joined with its neighbours where that costs few extra pixels.
void AddArea(std::vector<TScreenArea>& areas, TScreenArea area);
