#pragma once

#include <cstdint>
#include <memory>

#include "station/game/bets/bet_cells.h"
#include "station/game/bets/bets.h"

class TGameClient;

constexpr int STAKE_SLOTS = 8;

class TBetsObject : public TBets {
public:
    int Load(void* data) override;
    int Unload() override;

    int checkBet(int x, int y) override { return GetBetField(x, y) ? 0 : -1; }
    TBetField* GetBetField(int x, int y) override;
    int getBet(int x, int y) override;
    int getWin(int x, int y) override;
    int getBetType(int x, int y) override;
    int Count() override;
    int CountChipsOnPlayboard() override;

    int GetNumberXY(int number, int* x, int* y) override;
    int GetNumberFromXY(int x, int y) override;
    int FindNumberIndex(int x, int y) override;
    int GetNumberByIndex(int index) override;
    int numToColor(int number) override { return static_cast<int>(NumberColor(number)); }

    int CheckMinimal(int x, int y, int amount) override;
    int CheckLimit(int x, int y, int amount) override;
    int GetMinimalLimit(int x, int y) override;
    int GetValueToLimit(int x, int y) override;

    int addBetXY(int x, int y, int amount) override;
    int clrBetXY(int x, int y) override;
    int BtnClearBets() override;
    int clearBetsNewGame() override;
    void clearWins() override;
    int StoreInMemory() override;
    int ClearMemory() override;

    int Calculate(int number) override;
    int CalculatePossibleWinCredits(int number) override;
    int CalculateTableMaxWinCredits() override;
    int IsNumberCovered(int number) override;
    int isPlainWin() override;
    int CheckBetsBoardCompatibility() override;

    const TBetStake* GetStake(int slot) override { return stakes[slot].get(); }
    int setStake(int value) override;
    int getNextStakeValueCredits(int value) override { return StakeValueBeside(value, 1); }
    int getPreviousStakeValueCredits(int value) override { return StakeValueBeside(value, -1); }
    int getMinimalStakeValueCredits() override;
    int getMaximalStakeValueCredits() override;
    bool isStakeConfigured(int value) override { return FindStake(value) >= 0; }

private:
    const TBetCells& Cells() const { return BetCells(doubleZero != 0); }
    long long Coefficient();
    int FindStake(int value) const;  // its slot, or -1
    int StakeValueBeside(int value, int step) const;
    template <class Action>
    void ForEachField(Action action);

    TGameClient* pGameClient = nullptr;
    std::unique_ptr<TBetStake> stakes[STAKE_SLOTS];
    TCell lastClear;
    uint32_t lastClearTime = 0;
};
