#pragma once

#include "framework/app_module.h"
#include "station/game/bets/bet_stake.h"

enum EBoardView : int { FITS_TABLE = 1, FITS_TRACK = 2 };

// "Bets1": the player's bets as a grid of 26 x 11 cells, their limits and what they win. Amounts are credits.
class TBets : public brix2::TAppModule {
public:
    // Cells; a cell outside the grid counts as missing.
    virtual int checkBet(int x, int y) = 0;  // 0 when it exists
    virtual TBetField* GetBetField(int x, int y) = 0;
    virtual int getBet(int x, int y) = 0;
    virtual int getWin(int x, int y) = 0;
    virtual int getBetType(int x, int y) = 0;
    virtual int Count() = 0;  // all bets
    virtual int CountChipsOnPlayboard() = 0;

    // Numbers: 0 to 36, and 37 for "00"
    virtual int GetNumberXY(int number, int* x, int* y) = 0;
    virtual int GetNumberFromXY(int x, int y) = 0;
    virtual int FindNumberIndex(int x, int y) = 0;  // place on the wheel
    virtual int GetNumberByIndex(int index) = 0;
    virtual int numToColor(int number) = 0;  // 1 red, 0 black, 3 zeros, -1 no number

    // Limits
    virtual int CheckMinimal(int x, int y, int amount) = 0;
    virtual int CheckLimit(int x, int y, int amount) = 0;
    virtual int GetMinimalLimit(int x, int y) = 0;
    virtual int GetValueToLimit(int x, int y) = 0;

    // Changes
    virtual int addBetXY(int x, int y, int amount) = 0;
    virtual int clrBetXY(int x, int y) = 0;
    virtual int BtnClearBets() = 0;
    virtual int clearBetsNewGame() = 0;
    virtual void clearWins() = 0;
    virtual int StoreInMemory() = 0;
    virtual int ClearMemory() = 0;

    // Wins
    virtual int Calculate(int number) = 0;
    virtual int CalculatePossibleWinCredits(int number) = 0;
    virtual int CalculateTableMaxWinCredits() = 0;
    virtual int IsNumberCovered(int number) = 0;
    virtual int isPlainWin() = 0;
    virtual int CheckBetsBoardCompatibility() = 0;  // bits of EBoardView: what can show all bets

    // Stakes, named by their value
    virtual const TBetStake* GetStake(int /*slot*/) { return nullptr; }  // null: an empty slot, 0 to 7
    virtual int setStake(int value) = 0;
    virtual int getNextStakeValueCredits(int value) = 0;
    virtual int getPreviousStakeValueCredits(int value) = 0;
    virtual int getMinimalStakeValueCredits() = 0;
    virtual int getMaximalStakeValueCredits() = 0;
    virtual bool isStakeConfigured(int value) = 0;

    TBetStake* pCurrentStake = nullptr;
    int doubleZero = 0;
    int MaxTableWin = 0;
    bool LimitsEnabled = true;
    bool MinimalEnabled = true;
};
