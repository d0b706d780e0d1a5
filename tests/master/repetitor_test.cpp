#include "master/game/rgsa_repetitor.h"

#include <atomic>
#include <thread>

#include "link/game_status.h"
#include "tests/link/scripted_master.h"
#include "tests/master/trial_game.h"

namespace {

class Repetitor : public TrialGame {};

// Stations of a repetitor see the other master's game, and never a number beside the id of another game.
TEST_F(Repetitor, ShowsTheOtherMastersGame) {
    Start();
    std::atomic<int> gameId{100}, shownPhase{40};
    TScriptedMaster master([&](const auto&) {
        TGameStatus status;
        status.GameID = gameId;
        status.GamePhase = shownPhase;
        status.WinNumber = status.GameID % 37;  // so that each number tells its game
        if (shownPhase < 0) return TScriptedMaster::SILENCE;
        return EncodeGameStatus(status).toXml();
    });
    Set("REPETITOR_MASTER_PORT", master.Port);
    Sql("select RESULT from SET_PARAM('192.168.0.254', 't', 'REPETITOR_MASTER_IP', null, null, 14, 0, "
        "'127.0.0.1')");
    auto* repetitor = new TRGSARepetitor;
    ASSERT_EQ(repetitor->Init(application.get(), "Repetitor1", brix2::LOAD_NOW), 0);

    uint32_t id = 0;
    int16_t number = 0, phase = 0;
    int seen = 0;
    for (int look = 0; look < 20000 && seen < 5; ++look) {
        repetitor->GetGameData(&id, nullptr, nullptr, nullptr, nullptr, &phase, &number, nullptr, nullptr);
        // The first answer may come between the id and the phase.
        ASSERT_TRUE(number == (id == 0 ? -1 : static_cast<int>(id % 37)))
            << "game " << id << " with " << number;
        if (phase == 40 && static_cast<int>(id) == gameId) {
            ++seen;
            ++gameId;
        }
        if (look % 10 == 0) platform::AdvanceClock(50);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    EXPECT_EQ(seen, 5);

    const auto shows = [&](int wanted) {
        for (int look = 0; look < 2000 && phase != wanted && phase != 71; ++look) {
            platform::AdvanceClock(10);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            repetitor->GetGameData(nullptr, nullptr, nullptr, nullptr, nullptr, &phase, nullptr, nullptr,
                                   nullptr);
        }
        return phase == wanted;
    };
    shownPhase = 24;
    EXPECT_TRUE(shows(24));
    shownPhase = -1;
    EXPECT_TRUE(shows(30)) << "the last bets outlast the other master's silence";
    EXPECT_EQ(repetitor->GamePause(), -2);
    repetitor->Destroy();
}

}  // namespace
