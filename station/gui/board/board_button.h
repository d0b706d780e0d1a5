#pragma once

#include <string>

#include "station/gui/board/board_shape.h"
#include "station/gui/drawing/pictures.h"

// One area of the drawn table or racetrack: a number, an outside bet. The picture of the board shows its
// normal look; it draws itself only while it looks different or has something to say.
class TBoardButton {
public:
    enum TCaptionStyle { CAPTION_POSSIBLE_WIN = 0, CAPTION_WON = 1 };
    static constexpr int CAPTION_STYLES = 2;

    explicit TBoardButton(TBoardShape shape);

    // The pictures of the whole board, from which the looks are cut, and what captions are written on.
    // Without a background of its own a caption takes the first style; without any it isn't shown.
    void setResource(SDL_Surface* highlight, SDL_Surface* won, const TPicture (&backgrounds)[CAPTION_STYLES]);
    void SetButtonCaptionXY(int x, int y);  // the upper left corner; else it is below the middle
    void SetButtonCaption(const std::string& text, TCaptionStyle style = CAPTION_POSSIBLE_WIN);
    const std::string& Caption() const { return caption; }
    bool isCaptionNarrow = false;   // only as wide as its text, where the buttons stand close together
    MyUtils::TPoint captionCentre;  // below the middle until somebody moves it
    int captionRoom = 0;            // a wider text does without its currency; 0: as wide as the background

    void setHigh() { state |= HIGH; }
    void setNotHigh() { state &= ~HIGH; }
    void setWon() { state |= WON; }
    void setNotWon() { state &= ~WON; }
    void setMarked() { state |= MARKED; }
    void setNotMarked() { state &= ~MARKED; }
    bool IsHigh() const { return (state & (HIGH | MARKED)) != 0; }  // marked: asks to be touched
    bool IsWon() const { return (state & WON) != 0; }

    void drawButton(gcn::Graphics& graphics) const;
    void drawButtonCaption(gcn::Graphics& graphics) const;

private:
    enum TState : unsigned { HIGH = 1, WON = 2, MARKED = 4 };

    TBoardShape shape;
    unsigned state = 0;
    TPicture highlightImage;
    TPicture wonImage;

    TPicture captionBackgrounds[CAPTION_STYLES];
    std::string caption;
    TCaptionStyle captionStyle = CAPTION_POSSIBLE_WIN;
};
