#pragma once

#include <cstdint>

#include "framework/app_module.h"
#include "station/game/bets/bet_cells.h"

class TBets;
class TBoardGraphics;
class TGameClient;
class THotSpotIF;

// "Playboard1": turns touches and keys on the board into bets.
//
// In paint mode a touch bets at once and a held finger goes on betting. In drag mode a tap bets when it's
// released, and a finger held on a chip takes it to another cell.
class TPlayboard : public brix2::TAppModule {
public:
    int Load(void* data) override;
    int Unload() override;
    int Ioctl(unsigned code, intptr_t data) override;

    enum EBetMode { BET_MODE_DRAG = 0, BET_MODE_PAINT = 1 };
    void SetBetModePaint() { betMode = BET_MODE_PAINT; }
    void SetBetModeDrag() { betMode = BET_MODE_DRAG; }

    // A pointer event at a point of the screen, or on the given place. 0 when it was used, -1 when not.
    int HandleInput(int x, int y, bool pressed, int mode, THotSpotIF* spot);
    // A key that stands for a cell works like a tap on it.
    int HandleKeyInput(int x, int y);
    int PlaceBet(int x, int y);

private:
    int BetOn(int x, int y);
    void BeginTouch();
    bool MayBet(int x, int y) const;
    void ShowLastBet();
    int LeaveBoard(bool pressed);
    void HoldFinger(THotSpotIF* spot, bool pressed, int mode);
    void DragTo(THotSpotIF* spot, int x, int y, bool pressed);

    TGameClient* pGameClient = nullptr;
    TBets* pBets = nullptr;
    TBoardGraphics* pBoardGraphics = nullptr;
    int betMode = BET_MODE_DRAG;
    bool trackGamesAsCavals = true;

    // ms
    uint32_t betDelay = 200;
    uint32_t initialBetDelay = 700;
    uint32_t liftoffDelay = 200;

    THotSpotIF* currentSpot = nullptr;
    THotSpotIF* dragSpot = nullptr;  // its chip is under the finger
    TCell bettingKey;                // the cabinet's key that may go on betting while it is held
    bool lastPressed = false;
    bool isDown = false;
    uint32_t lastPress = 0;
    bool isErasing = false;      // the touch came down with the eraser
    bool isEraserTap = false;    // and has done nothing yet
    bool isRestingOnly = false;  // no bets were open at some time of this touch
    uint32_t pressTime = 0;
    uint32_t lastRepeatTime = 0;
};
