#include <benchmark/benchmark.h>

#include "tests/station/screen/trial_board.h"

// What a frame of the betting board costs, next to copying the whole screen once. A changed frame may cost
// four copies.

namespace {

void CopyScreen(benchmark::State& state) {
    TTrialBoard board;
    SDL_Surface* copy = SDL_DisplayFormat(board.Screen);
    for (auto _ : state) SDL_BlitSurface(copy, nullptr, board.Screen, nullptr);
    SDL_FreeSurface(copy);
}
BENCHMARK(CopyScreen)->Unit(benchmark::kMicrosecond);

// Half of all numbers and every outside bet
void FillTable(TTrialBoard& board) {
    for (int x = 2; x < BET_COLUMNS; x += 2)
        for (int y = 1; y < 6; y += 2) board.Game.Client.AddBet(x, y);
    for (const auto& [x, y] :
         {std::pair{5, 8}, {13, 8}, {21, 8}, {3, 7}, {7, 7}, {11, 7}, {15, 7}, {19, 7}, {23, 7}})
        board.Game.Client.AddBet(x, y);
    board.Frame();
}

void FrameAtRest(benchmark::State& state) {
    TTrialBoard board;
    FillTable(board);
    for (auto _ : state) board.Frame();
}
BENCHMARK(FrameAtRest)->Unit(benchmark::kMicrosecond);

// From the finger to the pixels.
void TouchToChip(benchmark::State& state) {
    TTrialBoard board;
    FillTable(board);
    for (auto _ : state) {
        board.Tap(640, 535);
        board.Frame();
        state.PauseTiming();
        board.Game.Client.ClrBet(13, 2);
        board.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(TouchToChip)->Unit(benchmark::kMicrosecond);

void OtherView(benchmark::State& state) {
    TTrialBoard board;
    FillTable(board);
    for (auto _ : state) {
        board.Raise("ToggleTrackMode", 3);
        board.Frame();
    }
}
BENCHMARK(OtherView)->Unit(benchmark::kMicrosecond);

// The dearest frame: all chips fade at once.
void FadeStep(benchmark::State& state) {
    TTrialBoard board;
    FillTable(board);
    board.Win(0);
    for (auto _ : state) {
        board.Board->ChipsAlpha = board.Board->ChipsAlpha == 100 ? 107 : 100;
        board.Frame();
    }
}
BENCHMARK(FadeStep)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
