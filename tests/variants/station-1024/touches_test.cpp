#include <gtest/gtest.h>

#include "tests/station/screen/touch_walk.h"
#include "tests/variants/station-1024/small_screen.h"

namespace {

using E = ETapEffect;

const std::vector<TTapPlace> PLACES = {
    {"the last numbers", {50, 60}, E::OpensWindow, E::ClosesWindow},
    {"13 - 24", {500, 567}, E::Bets, E::Nothing},
    {"RED", {440, 620}, E::Bets, E::Nothing},
    {"17, close to 20", {498, 415}, E::Bets, E::Nothing, -1, true},
    {"ORPHANS", {183, 719}, E::Bets, E::ClosesWindow, -1, false, true},
    {"chip 1", {633, 716}, E::ChoosesChip, E::ClosesWindow, 1},
    {"chip 3", {803, 716}, E::ChoosesChip, E::ClosesWindow, 3},
};

TEST(SmallTouches, EachTapDoesWhatThePlayerSawUnderHisFinger) {
    for (const int mode : {0, 1}) {
        const std::map<std::string, int64_t> parameters{{"TOUCH_BET_MODE", mode}};
        TTouchWalk<TSmallLayout>(parameters, false).Walk(PLACES, 400);
    }
}

TEST(SmallTouches, WhatBetNothingAtItsTimeBetsNothingLater) {
    for (const int mode : {0, 1})
        TTouchWalk<TSmallLayout>({{"TOUCH_BET_MODE", mode}}, false)
            .TouchInVain({440, 620}, {633, 716}, {324, 718});
}

// The help says so.
TEST(SmallTouches, ClearTakesTheBetThatWasTouchedLast) {
    constexpr TScreenPoint NUMBER_17{476, 415}, NUMBER_20{547, 415}, RED{440, 620}, CLEAR{981, 642};
    const struct {
        const char* inVain;
        TScreenPoint point;
        TCell taken;
    } cases[] = {{"17 is at its limit", NUMBER_17, {12, 3}}, {"red costs more than is left", RED, {14, 3}}};
    for (const auto& it : cases) {
        TTouchedStationOf<TSmallLayout> station({{"MAX_BET_35_1", 1}}, false);
        station.Game.GiveCredits(0, 5);
        for (const TScreenPoint point : {NUMBER_17, NUMBER_20, it.point, CLEAR}) {
            station.Tap(point);
            station.Pass(1000);
        }
        EXPECT_EQ(station.Game.Bets.Count(), 1) << it.inVain;
        EXPECT_EQ(station.Game.Bets.getBet(it.taken.X, it.taken.Y), 0) << it.inVain;
    }
}

TEST(SmallTouches, AMessageThatLastsLeavesTheTableFree) {
    TTouchWalk<TSmallLayout>({}, false).LeavePrinterWithoutPaper({500, 567});
}

TEST(SmallTouches, AStatusScreenHidesNothingThatTheAttendantHasToRead) {
    TTouchedStationOf<TSmallLayout> station({}, false);
    station.Panel->TellWhileItLasts(
        "For the attendant:", "STATION_3 HAND OVER 20,00 EUR - It has booked this as paid by hand.", 60000);
    station.Game.Client.LockClient(LOCK_HANDPAY_PENDING);
    station.Pass(30000);
    std::vector<TScreenArea> messages;
    for (gcn::Widget* widget : dynamic_cast<TStyleContainer&>(*station.Panel->getParent()).Children())
        if (widget->isVisible() && dynamic_cast<TMessageBox*>(widget))
            messages.push_back(TSmallScreen::AreaOf(*widget));
    ASSERT_EQ(messages.size(), 2U);
    EXPECT_LE(messages[0].Common(messages[1]).height, 0);
    for (const TScreenArea& message : messages) EXPECT_TRUE(screen1024::SCREEN.Contains(message));
    station.Save(BUILD_DIR "/small-hand-over.png");
}

}  // namespace
