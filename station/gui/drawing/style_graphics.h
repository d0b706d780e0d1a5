#pragma once

#include <SDL.h>

#include <guichan.hpp>
#include <guichan/sdl.hpp>
#include <memory>
#include <vector>

// Draws only what changed. A draw pass first notes what the widgets want to see; at its end this is compared
// with the pass before, and only the differing rectangles are painted. So a widget needs to tell nobody that
// it changed, and a screen with nothing new costs no pixel.
class TStyleGraphics : public gcn::SDLGraphics {
public:
    TStyleGraphics();
    ~TStyleGraphics() override;

    // For a surface that was painted on since the last pass: everything else is known by itself.
    void SurfaceChanged(SDL_Surface* surface, const SDL_Rect& part);
    void RedrawAll();  // somebody else has painted on the target
    // The rectangles of the target that were painted since the last call.
    std::vector<SDL_Rect> TakeChanged();

    using gcn::SDLGraphics::drawImage;
    void setTarget(SDL_Surface* target) override;  // to read from; a widget paints by the operations below
    void _beginDraw() override;
    void _endDraw() override;
    bool pushClipArea(gcn::Rectangle area) override;
    void popClipArea() override;
    void drawSDLSurface(SDL_Surface* surface, SDL_Rect source, SDL_Rect destination) override;
    void drawImage(const gcn::Image* image, int sourceX, int sourceY, int x, int y, int width,
                   int height) override;
    void drawPoint(int x, int y) override;
    void drawLine(int x1, int y1, int x2, int y2) override;
    void drawRectangle(const gcn::Rectangle& rectangle) override;
    void fillRectangle(const gcn::Rectangle& rectangle) override;

private:
    struct Pass;
    std::unique_ptr<Pass> pass;
};
