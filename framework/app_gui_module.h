#pragma once

#include <SDL.h>

#include <string>
#include <utility>
#include <vector>

#include "framework/app_module.h"

namespace brix2 {

// A module with a drawing layer, and the picture helpers that all drawing code shares.
class TAppGuiModule : public TAppModule {
public:
    ~TAppGuiModule() override;

    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual int Show();
    virtual int Hide();

    SDL_Surface* GetSurface() const { return Visible ? pMySurface : nullptr; }

    // Everything below gives null when it can't; the caller owns what it gets.
    static SDL_Surface* CreateLayer(SDL_Surface* formatReference, int width, int height, bool transparent,
                                    int r, int g, int b, int depth);
    static SDL_Surface* LoadImage(const std::string& file, int alphablend = 0, bool transparentColor = false,
                                  int r = 255, int g = 0, int b = 255);
    static SDL_Surface* SubImage(SDL_Surface* source, int x, int y, int width, int height);
    static SDL_Surface* GetSlideFromImage(SDL_Surface* image, int width, int height, int index);

    // One shared rectangle, overwritten by the next call: main thread only.
    static SDL_Rect* CreateRect(int x, int y, int width, int height);

    using TPNGTexts = std::vector<std::pair<std::string, std::string>>;  // keyword, text
    static int SavePNG(SDL_Surface* surface, const std::string& file, const TPNGTexts& texts);
    static int GetPNGInfo(const std::string& file, TPNGTexts& texts);

    // Where the layer was drawn on since the last call: what didn't change isn't copied to the screen again.
    virtual std::vector<SDL_Rect> TakeRedrawn();

    bool Visible = false;

protected:
    bool Redrawn = true;                // all of it; set by whoever draws on the layer
    SDL_Surface* pMySurface = nullptr;  // owned
};

}  // namespace brix2
