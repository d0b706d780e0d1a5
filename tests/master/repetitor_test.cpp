#include "master/game/rgsa_repetitor.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "link/game_status.h"
#include "tests/link/scripted_master.h"
#include "tests/master/trial_game.h"

namespace {

// A repetitor with the other master in the test's hands.
class Repetitor : public TrialGame {
protected:
    struct TSeen {
        int Game, Phase, Number;
    };

    Repetitor() {
        Set("REPETITOR_MASTER_PORT", master.Port);
        Sql("select RESULT from SET_PARAM('192.168.0.254', 't', 'REPETITOR_MASTER_IP', null, null, 14, 0, "
            "'127.0.0.1')");
        // It has played itself, under the ids that the other master uses now.
        Sql("select RES_GAME_ID from SRV_OPEN_GAME('')");
        Sql("select RESULT from SRV_SAVE_STATE('', 1, 40, 17, 'OK')");
        Start();
        Switch();
    }
    ~Repetitor() override { repetitor->Destroy(); }

    // On, or off and on again.
    void Switch() {
        if (repetitor) repetitor->Destroy();
        repetitor = new TRGSARepetitor;
        EXPECT_EQ(repetitor->Init(application.get(), "Repetitor1", brix2::LOAD_NOW), 0);
    }

    void Tell(int id, int shownPhase, int winNumber = -1) {
        told.With([=](TGameStatus& status) {
            status.GameID = id;
            status.GamePhase = shownPhase;
            status.WinNumber = winNumber;
            status.FullBetTimeWas = 10000;
            status.TimeLeftPercent = 50;
        });
    }

    // As a station sees it.
    TSeen Look() {
        uint32_t id = 0;
        int16_t phase = 0, number = 0;
        repetitor->GetGameData(&id, nullptr, nullptr, nullptr, nullptr, &phase, &number, nullptr, nullptr);
        return {static_cast<int>(id), phase, number};
    }
    // Only the client's own thread hears the other master while the main one waits for the database.
    TSeen LookUntil(int phase, bool isMainThreadFree = true) {
        TSeen seen = Look();
        for (int i = 0; i < 4000 && seen.Phase != phase; ++i) {
            platform::AdvanceClock(10);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            if (isMainThreadFree) repetitor->Poll();
            seen = Look();
        }
        EXPECT_EQ(seen.Phase, phase);
        return seen;
    }
    void Hear(int milliseconds) {
        for (int i = 0; i < milliseconds; i += 10) {
            platform::AdvanceClock(10);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            Look();
        }
    }

    int StoredNumber(int id) {
        return static_cast<int>(Sql("select RES_WIN_NUM from C_GET_WIN_NUM(" + std::to_string(id) + ")")[0]);
    }
    bool AreBetsLate(int id) {
        return Sql("select iif(ARE_BETS_LATE(" + std::to_string(id) + ", 3), 1, 0) from RDB$DATABASE")[0] !=
               0;
    }

    TGuarded<TGameStatus> told;
    std::atomic<bool> isSilent{false};
    TScriptedMaster master{[this](const auto&) {
        return isSilent ? TScriptedMaster::SILENCE : EncodeGameStatus(told.Get()).toXml();
    }};
    TRGSARepetitor* repetitor = nullptr;
};

// Stations pay what they read here, and after an outage what they find in the database.
TEST_F(Repetitor, PlaysTheOtherMastersGamesAsItsOwn) {
    for (int foreign = 1, own = 2; foreign <= 3; ++foreign, ++own) {
        SCOPED_TRACE(foreign);
        for (const int phase : {20, 21, 22, 23, 24, 30, 31}) {
            Tell(foreign, phase);
            const TSeen seen = LookUntil(phase);
            EXPECT_EQ(seen.Game, own);
            EXPECT_EQ(seen.Number, -1);
            if (phase < 24) continue;
            EXPECT_EQ(Sql("select count(GAME_P30_START) from GAME_PHASE_DATA where GAME_ID = " +
                          std::to_string(own))[0],
                      1)
                << "the closing is shown in phase " << phase << " before it is stored";
            EXPECT_EQ(AreBetsLate(own), phase == 31);
            if (phase == 30 && foreign == 2) Switch();
        }
        Tell(foreign, 40, foreign + 10);
        EXPECT_EQ(LookUntil(40).Number, foreign + 10);
        EXPECT_EQ(StoredNumber(own), foreign + 10);
        if (foreign == 2) Switch();
    }
    EXPECT_EQ(StoredNumber(1), 17);
    EXPECT_EQ(repetitor->GamePause(), -2);
    application->Poll();
    std::string log;
    for (std::string line; !(line = application->PopLogHistory()).empty();) log += line;
    EXPECT_THAT(log, testing::HasSubstr("order it there"));
}

TEST_F(Repetitor, LosesNoNumberWhileItWaitsForTheDatabase) {
    Tell(1, 24);
    const int own = LookUntil(24).Game;
    dbcon::Disconnect();
    Tell(1, 30);
    LookUntil(53);
    Tell(1, 40, 0);
    Hear(1000);
    Tell(2, 22);
    Hear(1000);
    EXPECT_EQ(LookUntil(22).Game, own + 1);
    EXPECT_EQ(StoredNumber(own), 0);
    EXPECT_EQ(StoredNumber(own + 1), -1);
}

// The line comes back just before the number, and is trusted again only when the next game has begun.
TEST_F(Repetitor, LosesNoNumberWhileItTriesTheLine) {
    Tell(1, 30);
    const int own = LookUntil(30).Game;
    isSilent = true;
    LookUntil(71);
    Tell(1, 40, 17);
    isSilent = false;
    const auto trials = [&] { return master.Calls("GetGameState").size(); };
    const size_t before = trials();
    for (int i = 0; i < 400 && trials() < before + 3; ++i) {
        platform::AdvanceClock(5);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    EXPECT_GE(trials(), before + 3) << "the number is shown for a few seconds only";
    Tell(2, 22);
    EXPECT_EQ(LookUntil(22).Game, own + 1);
    EXPECT_EQ(StoredNumber(own), 17);
}

// Whoever holds up the line must not bet on a ball that he has seen.
TEST_F(Repetitor, TakesNoBetsThatTheOtherMasterMayHaveClosed) {
    Tell(1, 24);
    LookUntil(24);
    isSilent = true;
    LookUntil(30, false);
    isSilent = false;
    Tell(2, 22);
    const int own = LookUntil(22).Game;
    isSilent = true;
    for (TSeen seen = Look(); seen.Phase != 71; seen = Look()) {
        ASSERT_EQ(seen.Phase, 22) << "its bets would be saved whenever they come";
        Hear(10);
    }
    isSilent = false;
    Tell(2, 30);
    EXPECT_EQ(LookUntil(30).Game, own);
    EXPECT_TRUE(AreBetsLate(own));
}

}  // namespace
