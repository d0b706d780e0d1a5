#pragma once

#include <memory>
#include <optional>
#include <string>

#include "station/game/bets/bet_stake.h"
#include "station/gui/board/board_current_chip.h"
#include "station/gui/board/hot_spot.h"
#include "station/screen/board_graphics.h"
#include "station/screen/player_screen_places.h"

class TBets;
class TGameClient;
class TStyleGraphics;

// The betting board without its geometry: a layout derived from it places the buttons and the cells of both
// views. It keeps no drawn layers: what is to be seen follows from the state of buttons and chips, and the
// graphics paint only what differs from the frame before.
class TBoardGraphicsObject : public TBoardGraphics {
public:
    ~TBoardGraphicsObject() override;

    int Load(void* data) override;  // the layout calls SetBoard before
    int Unload() override;

    int setBet(int x, int y, int credits) override;
    int clrBet(int x, int y) override;
    int clearChips() override;
    int setCurrent(int x, int y) override;
    void setButtonState(EBoardButtons button, int operation) override;
    void clearButtonsMarkedAll() override;
    void setChipsTransparent(unsigned int milliseconds) override;
    void setChipsOpaque() override;
    THotSpotIF* getHotSpotGuiXY(int x, int y) override;
    THotSpotIF* getHotSpotXY(int x, int y) override;
    int drawWon(int x, int y, int credits) override;
    int drawLost(int x, int y, int credits) override;
    void setShowValuesInCurrency(bool money) override;

    // Drawn by the board's panel, below and above its own widgets.
    void drawBoard(TStyleGraphics& graphics);
    void drawChips(TStyleGraphics& graphics);

    // The round and the player's display keys, by their actions
    void clearButtons();
    void ShowIncompatibleBetsAsWinsOnNumbers();
    void showPossibleWinsOnButtons(unsigned int milliseconds);
    void hidePossibleWinsOnButtons();
    void togglePossibleWinsOnButtons(const std::string& name, intptr_t milliseconds, intptr_t userData);
    void toggleChipsTransparent(const std::string& name, intptr_t milliseconds, intptr_t userData);
    void OnStakeChange();
    void OnBetsClose();
    void AfterCalculateWins(const std::string& name, intptr_t number, intptr_t userData);
    void ToggleTrackVisibility(const std::string& name, intptr_t wanted, intptr_t userData);
    void FadeOutLostChips();

protected:
    struct TView {
        std::unique_ptr<TBoardButton> Buttons[BOARD_BUTTONS];  // by EBoardButtons; many are empty
        std::unique_ptr<THotSpot> Spots[BET_COLUMNS][BET_ROWS];
        TPicture Board;  // everything in its normal look
    };

    static void SetBoard(const TScreenArea& area, int chipSize, int chipTextColor);
    // From pixels of the screen to those of the board
    static int BoardX(int screenX) { return screenX - pbX; }
    static int BoardY(int screenY) { return screenY - pbY; }
    static TBoardShape ShapeOf(const TScreenArea& area);
    static TBoardShape ShapeOf(const TScreenPolygon& polygon);
    static THotSpot& AddSpot(TView& view, TScreenPoint cell, TBoardShape shape);
    void AddTableSpot(const TTableSpotPlace& place);

    // Create what the view has, in pixels of the board.
    virtual void InitBoardButtons() = 0;
    virtual void InitHotSpots() = 0;
    virtual void InitTrackButtons() = 0;
    virtual void InitTrackHotSpots() = 0;

    TView Table;
    TView Track;
    bool doubleZero = false;

private:
    struct TChipText {
        int value;
        std::string text;
    };

    void LoadView(TView& view, SDL_Surface* normal, SDL_Surface* highlight, SDL_Surface* won);
    void LoadCaptionBackgrounds();
    void LoadChips(int fontSize);
    void LoadCursor();
    void LinkSpotsToButtons(TView& view);
    void Listen();

    TView& Shown() { return trackShown ? Track : Table; }
    // In both views
    template <class Action>
    void ForEachButton(Action action) {
        for (TView* view : {&Table, &Track})
            for (auto& button : view->Buttons)
                if (button) action(*button);
    }
    template <class Action>
    void ForSpotsOf(int x, int y, Action action) {
        if (x < 0 || x >= BET_COLUMNS || y < 0 || y >= BET_ROWS) return;
        for (TView* view : {&Table, &Track})
            if (view->Spots[x][y]) action(*view->Spots[x][y]);
    }
    template <class Action>
    void ForEachSpot(Action action) {
        for (int x = 0; x < BET_COLUMNS; ++x)
            for (int y = 0; y < BET_ROWS; ++y) ForSpotsOf(x, y, [&](THotSpot& spot) { action(spot, x, y); });
    }

    TChipText ChipText(int credits) const;
    int ShownCredits(const THotSpot& spot, int x, int y) const;
    std::string PossibleWinText(int number) const;
    std::string WinText(int credits) const;
    void ShowView(bool track);
    void MarkBetsWithoutChip();
    void ShowWinOnNumber();
    void CaptionWonNumber();

    TBets* pBets = nullptr;
    TGameClient* pGameClient = nullptr;
    bool trackShown = false;
    std::optional<int> wonNumber;  // of the result that is shown until the next game
    bool captionsInCurrency = false;
    bool chipsInCurrency = false;
    std::string currency;
    int winDisplay = 0;

    TPicture captionBackgrounds[TBoardButton::CAPTION_STYLES];
    std::unique_ptr<TBoardChipResource> chips;
    std::unique_ptr<TBoardCurrentChip> cursor;
    brix2::TTimedTaskHandler* opaqueTask = nullptr;  // enabled while the chips are transparent
    brix2::TTimedTaskHandler* possibleWinsTask = nullptr;
    brix2::TTimedTaskHandler* fadeTask = nullptr;
};
