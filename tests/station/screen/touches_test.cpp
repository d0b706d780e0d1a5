#include <gtest/gtest.h>

#include "tests/station/screen/touch_walk.h"

namespace {

using E = ETapEffect;

// The presets lie over the outside bets.
const std::vector<TTapPlace> PLACES = {
    {"PRESETS", {530, 966}, E::OpensWindow, E::ClosesWindow},
    {"RED SPLIT or 13 - 24", {630, 780}, E::Bets, E::BetsAndClosesWindow},
    {"RED SNAKE or RED", {529, 870}, E::Bets, E::BetsAndClosesWindow},
    {"17, close to 20", {625, 580}, E::Bets, E::ClosesWindow, -1, true},
    {"chip 1", {945, 965}, E::ChoosesChip, E::ClosesWindow, 1},
    {"the edge of chip 2", {1060, 965}, E::ChoosesChip, E::ClosesWindow, 2},
    {"the edge of chip 3, close to chip 2", {1068, 965}, E::ChoosesChip, E::ClosesWindow, 3},
    {"the upper rim of chip 2", {1030, 918}, E::ChoosesChip, E::ClosesWindow, 2},
    {"19 - 36, just above chip 2", {1030, 905}, E::Bets, E::ClosesWindow},
};

TEST(Touches, EachTapDoesWhatThePlayerSawUnderHisFinger) {
    for (const int mode : {0, 1}) TTouchWalk<TLargeLayout>({{"TOUCH_BET_MODE", mode}}).Walk(PLACES, 400);
}

TEST(Touches, WhatBetNothingAtItsTimeBetsNothingLater) {
    TTouchWalk<TLargeLayout>().TouchInVain({529, 870}, {966, 965}, {373, 965});
}

TEST(Touches, AMessageThatLastsLeavesTheTableFree) {
    TTouchWalk<TLargeLayout>().LeavePrinterWithoutPaper({529, 870});
}

}  // namespace
