#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <functional>
#include <memory>

#include "station/game/bets/playboard.h"
#include "tests/station/screen/trial_screen.h"

// What a frame of the player's screen costs, all that a pass of the main loop does for it included, against
// one copy of the whole screen: the ratio is ours / plain, and its limit is 4. On screens of 16 and of 32
// bits.
template <class Layout>
class TScreenFrames {
public:
    // `corner` is where 17, 18, 20 and 21 meet.
    static void Run(
        int argc, char** argv, TScreenPoint corner, void (*everyFrame)() = [] {}) {
        const struct {
            const char* name;
            std::function<void()> change;
            void (*tidyUp)() = [] {};  // not measured
        } frames[] = {
            {"everything", [] { screen->RedrawAll(); }},
            {"the other view", [] { brix2::pApp->GenerateAction("ToggleTrackMode", 3); }},
            {"a new chip", [corner] { AddChip(corner); }},
            {"a touch anywhere", TouchAnywhere, TakeTouchBack},
            {"fading chips", FadeChips},
            {"nothing new", [] {}},
        };
        for (const int depth : {16, 32})
            for (const auto& frame : frames)
                benchmark::RegisterBenchmark(
                    (std::string(frame.name) + ", " + std::to_string(depth) + " bits").c_str(), Compare,
                    [change = frame.change, everyFrame] { change(), everyFrame(); }, frame.tidyUp, depth)
                    ->Unit(benchmark::kMillisecond)
                    ->Iterations(1000);
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks();
        screen.reset();
    }

private:
    // The processor's time: by the wall clock, one interruption outweighs a hundred frames.
    static double MillisecondsOf(const std::function<void()>& work) {
        const auto now = [] {
            timespec time{};
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
        };
        const double start = now();
        work();
        return now() - start;
    }

    // Half of all numbers and every outside bet
    static void FillTable() {
        for (int x = 2; x < BET_COLUMNS; x += 2)
            for (int y = 1; y < 6; y += 2) screen->Game.Client.AddBet(x, y);
        for (const auto& [x, y] :
             {std::pair{5, 8}, {13, 8}, {21, 8}, {3, 7}, {7, 7}, {11, 7}, {15, 7}, {19, 7}, {23, 7}})
            screen->Game.Client.AddBet(x, y);
        screen->Frame();
    }

    static void ShowFilledTable(int depth) {
        if (screen && SDL_GetVideoSurface()->format->BitsPerPixel == depth) return;
        screen.reset();
        TTrialVideo::Depth = depth;
        screen = std::make_unique<TTrialScreenOf<Layout>>();
        FillTable();
    }

    static void AddChip(TScreenPoint corner) {
        if (screen->Game.Client.GetBet(13, 2) > 20) screen->Game.Client.ClrBet(13, 2);
        Touch(corner);
    }

    static void TouchAnywhere() {
        static int touches = 0;
        ++touches;
        betBeforeTouch = screen->Game.Client.GetClientBetCredit();
        Touch({TBoardGraphics::pbX + touches * 137 % TBoardGraphics::pbW,
               TBoardGraphics::pbY + touches * 59 % TBoardGraphics::pbH});
    }

    static void TakeTouchBack() {
        if (screen->Game.Client.GetClientBetCredit() > betBeforeTouch) screen->Game.Client.BetsUndo();
        screen->Frame();
    }

    // From the finger on
    static void Touch(TScreenPoint place) {
        auto& board = *brix2::pApp->FindModule<TPlayboard>("Playboard1");
        SDL_Event finger{};
        finger.button.x = static_cast<Uint16>(place.x);
        finger.button.y = static_cast<Uint16>(place.y);
        for (const Uint8 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
            finger.type = type;
            board.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&finger));
        }
    }

    // All of them at once
    static void FadeChips() {
        auto& board = *brix2::pApp->FindModule<TBoardGraphics>("BoardGraphics1");
        const int alpha = board.ChipsAlpha == 100 ? 107 : 100;
        board.setChipsTransparent(1000000);
        board.ChipsAlpha = alpha;
    }

    static void Compare(benchmark::State& state, const std::function<void()>& change, void (*tidyUp)(),
                        int depth) {
        ShowFilledTable(depth);
        TPlayboard playboard;
        playboard.Init(brix2::pApp, "Playboard1", brix2::LOAD_NOW);
        playboard.Enable();
        SDL_Surface* const copy = SDL_DisplayFormat(SDL_GetVideoSurface());
        double ours = 0, plain = 0, slowest = 0;
        for (auto _ : state) {
            const double frame = MillisecondsOf([&] { change(), screen->Frame(); });
            ours += frame;
            tidyUp();
            slowest = std::max(slowest, frame);
            plain += MillisecondsOf([&] { SDL_BlitSurface(copy, nullptr, SDL_GetVideoSurface(), nullptr); });
        }
        state.counters["ratio"] = ours / plain;
        state.counters["slowest_ms"] = slowest;
        SDL_FreeSurface(copy);
        brix2::pApp->RemoveModule(&playboard);
    }

    inline static int betBeforeTouch = 0;
    inline static std::unique_ptr<TTrialScreenOf<Layout>> screen;
};
