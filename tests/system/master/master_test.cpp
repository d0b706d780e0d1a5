#include <gtest/gtest.h>

#include <future>
#include <map>
#include <memory>

#include "link/wheel_order.h"
#include "tests/database/trial_wheel.h"
#include "tests/master/drivers/simulated_board.h"
#include "tests/system/trial_casino.h"

namespace {

// The real master with a wheel at the end of a cable and a database of its own.
class TrialMaster {
public:
    explicit TrialMaster(int number, int demoTime = 5, int startTime = 0)
        : folder(TrialFolder::Path() / ("master" + std::to_string(number))),
          port(std::to_string(TrialServer::FreePort())) {
        std::filesystem::create_directories(folder / "Wheelhost");
        board = std::make_unique<TSimulatedBoard>(folder / "board");
        board->WithWheel([](TSimulatedWheel& wheel) {
            wheel.Habits.Slots = 38;
            wheel.SerialNumber = 4711;
        });
        program = std::make_unique<Program>(BUILD_DIR "/wheelhost", folder / "master.out");
        const std::map<std::string, std::string> settings = {
            {"CB_PORT", (folder / "board").string()},
            {"DEMO_TIME", std::to_string(demoTime)},
            {"BALL_OUT_TIME", "2"},
            {"WARN_BEFORE_GAME_TIME_ELAPSES", "1"},
            {"WAIT_FOR_IN_INITSA_STATE", std::to_string(startTime)},
            {"SAME_WIN_NUMBER_MAX", "0"}};
        for (const auto& [name, value] : settings) {
            Sql("select RESULT from SET_PARAM('192.168.0.254', 'test', '" + name + "', null, null, 14, " +
                std::to_string(std::atoi(value.c_str())) + ", '" + value + "')");
        }
    }

    void Start() {
        program->Start({{"eSRV_DB_SERVER_IP", ""},
                        {"eSRV_DB_PATH", wheel.Address().Path},
                        {"eSRV_LOG_FILE_PATH", (folder / "master.log").string()},
                        {"eSRV_RPC_PORT", port},
                        {"eSRV_LISTEN_IP_ADDRESS", "127.0.0.1"},
                        {"INSTALL_ROOT", folder.string()},
                        {"SDL_VIDEODRIVER", "dummy"}});
    }
    int Count(const std::string& text) const { return program->Count(text); }
    bool Says(const std::string& text, int seconds, int times = 1) const {
        return TrialCasino::WaitFor([&] { return Count(text) >= times; }, seconds);
    }
    // The number of the slot where the ball lies.
    int BallNumber() const {
        return NumberInSlot(board->WithWheel([](TSimulatedWheel& now) { return now.WinSlot(); }), 0, true);
    }
    std::vector<int64_t> Sql(const std::string& text) const {
        platform::DatabaseConnection connection(wheel.Address());
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, text);
        std::vector<int64_t> column;
        for (statement.Execute(); statement.Fetch();)
            column.push_back(statement.IsNull(0) ? -1 : statement.Integer(0));
        transaction.Commit();
        return column;
    }

    const std::filesystem::path folder;
    const std::string port;
    TrialWheel wheel;
    std::unique_ptr<TSimulatedBoard> board;
    std::unique_ptr<Program> program;
};

constexpr char NUMBER[] = "Phase 40: The number is";

std::vector<int64_t> Numbers(const TrialMaster& master) {
    return master.Sql(
        "select WIN_NUMBER from GAME_PHASE_DATA where GAME_P41_START is not null order by GAME_ID");
}

}  // namespace

TEST(Master, AnswersEveryMethodWhileFortyStationsPoll) {
    TrialMaster master(0, 25, 3);  // a start that lasts long enough to be seen
    master.Start();
    const platform::ChildResult result = platform::RunChild(
        {"python3", SOURCE_DIR "/tests/system/master/live_master.py", master.port}, 280000);
    constexpr int ONLY_A_WAIT = 3;  // a station without its master is out of the game
    EXPECT_EQ(result.ExitCode, 0) << (result.ExitCode == ONLY_A_WAIT ? GAME_LOST : "") << '\n'
                                  << result.Output << master.program->Output();
    master.program->Signal(SIGINT);
    EXPECT_EQ(master.program->Wait(std::chrono::seconds(20)), 0) << "it ends in order";
}

// The master loses its power in every phase and comes back: the players' game is played to its end with the
// number where the ball fell, and the next game follows.
TEST(Master, KilledInEveryPhase) {
    std::map<int, TrialMaster> masters;
    for (const int phase : {20, 21, 22, 23, 24, 30, 31, 40}) masters.try_emplace(phase, phase);
    // Only now, or the first ones would be past their phase before the last has its database.
    for (auto& [phase, master] : masters) master.Start();
    const auto play = [](int phase, TrialMaster& master) {
        SCOPED_TRACE("killed in phase " + std::to_string(phase));
        ASSERT_TRUE(master.Says("Phase " + std::to_string(phase) + ": ", 150));
        master.program->Kill();
        const int shownBefore = master.Count(NUMBER);  // of the same game, which shows it again
        master.Start();
        std::vector<int64_t> shown;
        for (int game = 1; game <= 2; ++game) {
            ASSERT_TRUE(master.Says(NUMBER, 150, shownBefore + game)) << master.program->Output();
            shown.push_back(master.BallNumber());
        }
        TrialCasino::WaitFor([&] { return Numbers(master).size() >= shown.size(); }, 60);
        EXPECT_EQ(Numbers(master), shown);
        EXPECT_EQ(master.Count("Game 1 was interrupted"), 1);
    };
    // Side by side: the wheels don't wait for each other.
    std::vector<std::future<void>> plays;
    for (auto& [phase, master] : masters)
        plays.push_back(std::async(std::launch::async, play, phase, std::ref(master)));
    for (std::future<void>& one : plays) one.get();
}

// The cable to the wheel is pulled out while the ball runs. The game stands until it is back, and is played
// again by the same program.
TEST(Master, BoardOutOfReach) {
    TrialMaster master(1);
    master.Start();
    ASSERT_TRUE(master.Says("Phase 24: ", 60));
    master.board->PullCable();
    ASSERT_TRUE(master.Says("Error 71: ", 60));
    EXPECT_EQ(master.Count("Error 81: "), 0) << "nobody shall look for an open door";
    EXPECT_EQ(master.Count(NUMBER), 0);
    master.board->PlugCable();
    ASSERT_TRUE(master.Says(NUMBER, 60));
    const int number = master.BallNumber();
    ASSERT_TRUE(master.Says("Phase 20: ", 30, 2));
    EXPECT_EQ(Numbers(master), std::vector<int64_t>{number});
}
