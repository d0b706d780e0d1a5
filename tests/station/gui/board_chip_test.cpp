#include "station/gui/board/board_chip.h"

#include <gtest/gtest.h>

#include "tests/framework/test_application.h"

namespace {

// The colour of a chip follows the values of the player's chips; -1 is no colour at all.
TEST(BoardChip, HasTheColourOfItsValue) {
    const struct {
        int chips[TBoardChipResource::LEVELS];
        int value;
        int level;
    } cases[] = {
        {{1, 5, 10, 25, 100, 0}, 1, 0},     {{1, 5, 10, 25, 100, 0}, 7, 1},
        {{1, 5, 10, 25, 100, 0}, 100, 4},   {{1, 5, 10, 25, 100, 0}, 500, 4},
        {{2, 5, 10, 25, 100, 200}, 200, 5}, {{2, 5, 10, 25, 100, 200}, 1, -1},
        {{0, 1, 5, 10, 25, 100}, 3, 1},  // the first key is the eraser
    };
    for (const auto& c : cases) {
        TBoardChipResource resource;
        resource.SetThresholds(c.chips);
        EXPECT_EQ(resource.Level(c.value), c.level) << c.value << " with chips from " << c.chips[0];
    }
}

TEST(BoardChip, GlidesHomeWhenItIsLetGo) {
    StoppedClock clock;
    TestApplication application;
    TBoardChip chip;
    chip.SetSnapPoint(300, 50);
    chip.drawNormal(5, "5");
    chip.MoveChip(200, 50);
    EXPECT_TRUE(chip.IsMoving());

    chip.MoveChip(-1, -1);
    for (int steps = 0; steps < 3; ++steps) {
        EXPECT_TRUE(chip.IsMoving()) << "after " << steps << " steps";
        platform::AdvanceClock(51);
        application.ProcessTasks();
    }
    EXPECT_FALSE(chip.IsMoving());

    chip.MoveChip(100, 50);
    chip.MoveChip(-1, -1);
    chip.MoveChip(120, 50);  // caught again on its way
    platform::AdvanceClock(200);
    application.ProcessTasks();
    chip.MoveChip(300, 50);
    EXPECT_FALSE(chip.IsMoving()) << "nothing else moves a chip that the finger holds";
}

}  // namespace
