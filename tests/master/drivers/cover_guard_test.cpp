#include "master/drivers/cover_guard.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/easyserial.h"
#include "tests/platform/pseudo_terminal.h"

// The cover counts as guarded only while the reader is heard and sees a card.
TEST(CoverGuard, FailsWithoutCardAndWithoutReader) {
    const std::vector<uint8_t> card = {1, 2, 3, 4, 5, 6, 7, 8}, noCard(8, 0xFF);
    PseudoTerminal cable;
    const TCoverGuard guard(cable.Device());
    EXPECT_TRUE(guard.IsFailed());

    // The reader repeats what it sees; an empty frame is a reader that has gone silent.
    const auto becomes = [&](bool failed, const std::vector<uint8_t>& seen) {
        for (int repeat = 0; repeat < 100; ++repeat) {
            if (!seen.empty()) cable.Send(easyserial::Encode({1, seen}));
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            if (guard.IsFailed() == failed) return true;
        }
        return false;
    };
    EXPECT_TRUE(becomes(false, card));
    EXPECT_TRUE(becomes(true, noCard));
    EXPECT_TRUE(becomes(false, card));
    EXPECT_TRUE(becomes(true, {}));
}
