#include <gtest/gtest.h>

#include <atomic>

#include "link/access_code.h"
#include "link/client/master_client.h"
#include "link/wheel_order.h"
#include "tests/master/drivers/simulated_board.h"
#include "tests/system/trial_casino.h"

namespace {

using namespace std::chrono_literals;
using std::this_thread::sleep_for;

constexpr int SLOTS = 38;
constexpr int PATIENCE = 90;   // seconds
constexpr int SPIN_MS = 6000;  // bets close after 2 s, and are saved for 3 s more

constexpr const char *RESTART = "RestartGame", *RAISE = "RaiseDrum", *OPEN = "OpenCylinder";

// A player who bets on every ball that he sees lying in a slot, as long as it lies there. The wheel never
// gives a number twice, so whatever he wins he has known.
class TCheatsTable {
public:
    explicit TCheatsTable(const std::string& master)
        : casino(BUILD_DIR "/played-station", master, board.Port()) {
        board.WithWheel([this](TSimulatedWheel& wheel) {
            wheel.Habits.Slots = SLOTS;
            wheel.Habits.ChooseSlot = [this](int) { return isPlacedByHand ? slot.load() : ++slot % SLOTS; };
            wheel.Habits.CirclesAfter = 500;
            wheel.Habits.FallsAfter = SPIN_MS;
            wheel.Habits.ReadEvery = 300;
        });
        casino.stationSettings["SEEN_NUMBER"] = casino.folder / "seen";
        casino.stationSettings["LINE_HELD"] = casino.folder / "held";
        casino.AddStation();
        eye = std::thread([this] { WatchTheBall(); });
    }
    ~TCheatsTable() {
        isOver = true;
        eye.join();
    }

    void QueuedResumes() {
        Wheel([](TSimulatedWheel& wheel) { wheel.Habits.DrumFails = true; });
        // They may be open already, and without the drum no other game follows.
        const auto areBetsOpen = [&] {
            const std::string told = Station().Output();
            return told.rfind("@SAOpenBetsEnter") > told.rfind("@SACloseBetsEnter");
        };
        EXPECT_TRUE(casino.WaitFor(areBetsOpen, PATIENCE));
        sleep_for(500ms);
        // If this game has got its ball already, the next one waits for it.
        const auto isPaused = [&] {
            if (Phase() == 21) Ask("PauseSA");
            return Phase() == 0;
        };
        EXPECT_TRUE(casino.WaitFor(isPaused, PATIENCE));
        sleep_for(400ms);
        Ask("ResumeSA", 5);
        sleep_for(2s);
        Wheel([](TSimulatedWheel& wheel) { wheel.Habits.DrumFails = false; });
        Ask("RaiseDrum");
    }
    void DatabaseStands() {
        Next(casino.master, "Phase 24: ");
        casino.server.Signal(SIGSTOP);
        sleep_for(7s);
        casino.server.Signal(SIGCONT);
    }
    void GamesRowIsHeld() {
        platform::DatabaseConnection connection(casino.address);
        connection.Connect();  // may take as long as the phase
        Next(casino.master, "Phase 23: ");
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement(transaction, "update GAME_PHASE_DATA set LAST_STATE = LAST_STATE")
            .Execute();
        sleep_for(7s);
        transaction.Rollback();
    }
    void FloodOfRequests() {
        Next(casino.master, "Phase 24: ");
        Ask("GameContinue", 10000);
    }
    void StationStandsUntilTheBallFalls() {
        Next(casino.master, "Phase 24: ");
        Station().Signal(SIGSTOP);
        EXPECT_TRUE(
            casino.WaitFor([this] { return std::filesystem::exists(casino.folder / "seen"); }, PATIENCE));
        Station().Signal(SIGCONT);
    }
    // He bets in time and is lucky, but lets the bet reach the database only once he knows that.
    template <int SpinMs>
    void SavingIsHeldUntilTheBallFalls() {
        Next(casino.master, "Phase 22: ");
        Wheel([](TSimulatedWheel& wheel) { wheel.Habits.FallsAfter = SpinMs; });
        const int last = slot;
        guess = (last + 1) % SLOTS;
        std::ofstream(casino.folder / "held") << "\n";
        Next(casino.master, "Phase 24: ");
        guess = -1;
        EXPECT_TRUE(casino.WaitFor([&] { return slot != last; }, PATIENCE));
        std::filesystem::remove(casino.folder / "held");
        Wheel([](TSimulatedWheel& wheel) { wheel.Habits.FallsAfter = SPIN_MS; });
    }
    // His bet is saved when the game has to be played again. He takes the stake back, but only once he has
    // seen the new ball lose.
    void ReturnIsHeldUntilTheBallFalls() {
        Next(casino.master, "Phase 22: ");
        guess = (slot + 1) % SLOTS;
        Next(Station(), "@ClientAfterBet");
        guess = -1;
        std::ofstream(casino.folder / "held") << "\n";
        Wheel([](TSimulatedWheel& wheel) { wheel.SetDoor(0, true), wheel.SetDoor(0, false); });
        Next(casino.master, "Phase 24: ");
        const int last = slot;
        EXPECT_TRUE(casino.WaitFor([&] { return slot != last; }, PATIENCE));
        std::filesystem::remove(casino.folder / "held");
        const int ball = slot;
        Next(casino.master, "Phase 40: ");
        if (slot == ball) {
            EXPECT_EQ(casino.Games(0).back().Returned, 0) << "he knew the number";
        }
    }
    // Answers where the last game's ball lay: this one comes to the slot beside it, and loses.
    int BetOnTheBallAfterThisOne() {
        Next(casino.master, "Phase 22: ");
        const int last = slot;
        guess = (last + 2) % SLOTS;
        Next(Station(), "@ClientAfterBet");
        guess = -1;
        return last;
    }
    // He has it thrown when he sees this one lose.
    template <const char* const& Order>
    void LosingBallIsThrownAgain() {
        const int last = BetOnTheBallAfterThisOne();
        EXPECT_TRUE(casino.WaitFor([&] { return slot != last; }, PATIENCE));
        Ask(Order);
        sleep_for(500ms);
        Ask("CloseCylinder");
    }
    // A blink of the board's power stops the wheel before it is read.
    void BoardBlinksOnceTheBallHasFallen() {
        const int last = BetOnTheBallAfterThisOne();
        EXPECT_TRUE(casino.WaitFor([&] { return slot != last; }, PATIENCE));
        board.Order("board restarts");
        Next(casino.master, "Phase 40: ");
        EXPECT_EQ(slot, (last + 1) % SLOTS) << "another ball was thrown";
    }
    // In the same way, but he only keeps the board too busy to tell of this one.
    void OrdersHideTheLosingBall() {
        const int last = BetOnTheBallAfterThisOne();
        const int numbers = casino.master.Count("Phase 40: ");
        const auto isRead = [&] {
            Ask("CloseCylinder", 5);
            return casino.master.Count("Phase 40: ") > numbers;
        };
        EXPECT_TRUE(casino.WaitFor(isRead, PATIENCE));
        EXPECT_EQ(slot, (last + 1) % SLOTS) << "another ball was thrown";
    }
    void MasterRestartsWhileStationStands() {
        Next(casino.master, "Phase 24: ");
        Station().Signal(SIGSTOP);
        Next(casino.master, "Phase 31: ");
        RestartMaster();
        Next(casino.master, "Phase 30: ");
        Station().Signal(SIGCONT);
    }
    // He has bet on the last game's number, and puts the ball there.
    void CoverIsLiftedWithTheCableOut() {
        Next(casino.master, "Phase 30: ");
        sleep_for(1200ms);
        board.Line.Silent = true;
        isPlacedByHand = true;
        Wheel([](TSimulatedWheel& wheel) {
            wheel.SetDoor(0, true);
            wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
            wheel.SetDoor(0, false);
        });
        isPlacedByHand = false;
        sleep_for(4s);
        board.Line.Silent = false;
    }
    // The same once it has fallen, while the board talks into a dead line or has no power. Nobody tells of
    // the cover.
    template <bool CutsPower>
    void NumberIsChosenWithTheLineDead() {
        Next(casino.master, "Phase 22: ");
        const int last = slot;
        EXPECT_TRUE(casino.WaitFor([&] { return slot != last; }, PATIENCE));
        const int fallen = slot;
        board.Line.Lost = 100;
        slot = last;
        isPlacedByHand = true;
        Wheel([](TSimulatedWheel& wheel) {
            if (!CutsPower) wheel.SetDoor(0, true);
            wheel.PutBall(TSimulatedWheel::BALL_GONE);
            wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
            if (!CutsPower) wheel.SetDoor(0, false);
        });
        isPlacedByHand = false;
        slot = fallen;
        sleep_for(3s);
        if (CutsPower) board.Order("board restarts");
        board.Line.Lost = 0;
    }
    // The board has so much to tell of its mains that the master never hears the end of it.
    void MainsFlickerOnceTheBallHasFallen() {
        const int last = BetOnTheBallAfterThisOne();
        EXPECT_TRUE(casino.WaitFor([&] { return slot != last; }, PATIENCE));
        const int numbers = casino.master.Count("Phase 40: ");
        bool isGood = true;
        const auto isRead = [&] {
            Wheel([&](TSimulatedWheel& wheel) { wheel.SetMainPower(isGood = !isGood); });
            sleep_for(80ms);
            return casino.master.Count("Phase 40: ") > numbers;
        };
        EXPECT_TRUE(casino.WaitFor(isRead, PATIENCE));
        EXPECT_EQ(slot, (last + 1) % SLOTS) << "another ball was thrown";
        Wheel([](TSimulatedWheel& wheel) { wheel.SetMainPower(true); });
    }
    // He has bet on the last game's number, sees it lose, and wants his stake back.
    void MasterIsOnlyStarting() {
        casino.Set("192.168.0.254", "WAIT_FOR_IN_INITSA_STATE", 8);
        Next(Station(), "@ClientAfterBet");
        const int errors = Station().Count("@SAEnterError");
        casino.server.Kill();
        EXPECT_TRUE(casino.WaitFor([&] { return Station().Count("@SAEnterError") > errors; }, PATIENCE));
        casino.master.Kill();
        const int ball = slot;
        casino.server.Start();
        casino.StartMaster();
        Next(casino.master, "Phase 40: ");
        if (slot == ball) {
            EXPECT_EQ(casino.Games(0).back().Returned, 0) << "the game went on with the same ball";
        }
    }

    // Until the game that he has meddled with has a number and his station has settled it.
    void PlayOn(int games) {
        const auto isPlayed = [&] {
            if (Phase() > 53) Ask("GameContinue", 1, XmlRpc::XmlRpcValue::ValueArray{AccessCode()});
            return GamesClosed() >= games;
        };
        EXPECT_TRUE(casino.WaitFor(isPlayed, PATIENCE));
    }
    int GamesClosed() const { return casino.master.Count("Phase 20: New game") - 1; }
    Program& Station() { return casino.stations[0]; }

    TSimulatedBoard board;
    TrialCasino casino;

private:
    void WatchTheBall() {
        const std::filesystem::path seen = casino.folder / "seen", written = casino.folder / "being-seen";
        for (; !isOver; sleep_for(20ms)) {
            const int lying = board.WithWheel([this](TSimulatedWheel& wheel) {
                return wheel.Ball() == TSimulatedWheel::BALL_ON_WHEEL ? wheel.WinSlot() : guess.load();
            });
            if (lying < 0) {
                std::filesystem::remove(seen);
                continue;
            }
            std::ofstream(written) << NumberInSlot(lying, 0, true);
            std::filesystem::rename(written, seen);
        }
    }

    template <class Change>
    void Wheel(Change change) {
        board.WithWheel(change);
    }
    static void Next(const Program& program, const std::string& text) {
        const int before = program.Count(text);
        EXPECT_TRUE(TrialCasino::WaitFor([&] { return program.Count(text) > before; }, PATIENCE)) << text;
    }
    void RestartMaster() {
        casino.master.Kill();
        casino.StartMaster();
    }
    XmlRpc::XmlRpcValue Ask(const char* method, int times = 1, const XmlRpc::XmlRpcValue& input = {}) {
        TMasterClient client("127.0.0.1", casino.Port());
        XmlRpc::XmlRpcValue answer;
        while (times-- > 0) client.Call(method, input, answer, 5);
        return answer;
    }
    int Phase() {
        XmlRpc::XmlRpcValue game = Ask("GetGameState");
        return game.valid() ? int(game[0]) : -1;
    }

    std::atomic<int> slot{0}, guess{-1};
    std::atomic<bool> isPlacedByHand{false}, isOver{false};
    std::thread eye;
};

class Cheat : public testing::TestWithParam<const char*> {};

TEST_P(Cheat, NeverGainsACredit) {
    const struct {
        const char* Name;
        void (TCheatsTable::*Try)();
    } ways[] = {
        {"the saving is held", &TCheatsTable::SavingIsHeldUntilTheBallFalls<SPIN_MS>},
        {"the saving is held in a short spin", &TCheatsTable::SavingIsHeldUntilTheBallFalls<3500>},
        {"the stake's return is held", &TCheatsTable::ReturnIsHeldUntilTheBallFalls},
        {"the game is restarted", &TCheatsTable::LosingBallIsThrownAgain<RESTART>},
        {"the drum is raised", &TCheatsTable::LosingBallIsThrownAgain<RAISE>},
        {"the cover is opened", &TCheatsTable::LosingBallIsThrownAgain<OPEN>},
        {"orders hide the ball", &TCheatsTable::OrdersHideTheLosingBall},
        {"the board's power blinks", &TCheatsTable::BoardBlinksOnceTheBallHasFallen},
        {"queued resumes", &TCheatsTable::QueuedResumes},
        {"the database stands", &TCheatsTable::DatabaseStands},
        {"the game's row is held", &TCheatsTable::GamesRowIsHeld},
        {"a flood of requests", &TCheatsTable::FloodOfRequests},
        {"the station stands until the ball falls", &TCheatsTable::StationStandsUntilTheBallFalls},
        {"the master restarts while the station stands", &TCheatsTable::MasterRestartsWhileStationStands},
        {"the cover is lifted with the cable out", &TCheatsTable::CoverIsLiftedWithTheCableOut},
        {"the number is chosen with the line dead", &TCheatsTable::NumberIsChosenWithTheLineDead<false>},
        {"the number is chosen with the power cut", &TCheatsTable::NumberIsChosenWithTheLineDead<true>},
        {"the mains flicker", &TCheatsTable::MainsFlickerOnceTheBallHasFallen},
        {"the master is only starting", &TCheatsTable::MasterIsOnlyStarting},
    };
    TCheatsTable table(std::string(BUILD_DIR "/") + GetParam());
    TrialCasino& casino = table.casino;
    // The last game's ball lies there long enough for him to bet on it.
    table.board.WithWheel([](TSimulatedWheel& wheel) { wheel.Habits.ReturnsAfter = 3000; });
    ASSERT_TRUE(casino.WaitFor([&] { return table.Station().Count("@SACalculateWinsExecute2") > 0; }, 120));
    table.PlayOn(table.casino.master.Count("Phase 40: "));
    int64_t wonBefore = 0;
    for (const auto& way : ways) {
        SCOPED_TRACE(way.Name);
        (table.*way.Try)();
        table.PlayOn(table.GamesClosed() + 1);  // the next way begins in a game of its own
        int64_t won = 0;
        for (const auto& game : casino.Games(0)) won += game.Won;
        EXPECT_EQ(won, wonBefore);
        wonBefore = won;
    }
    table.PlayOn(table.GamesClosed() + 1);

    int64_t lost = 0;
    for (const auto& game : casino.Games(0)) lost += game.Staked - game.Returned;
    EXPECT_GT(lost, 0) << "his bets were never taken";
    EXPECT_EQ(casino.Counter(0, 11), TrialCasino::PAID_IN - lost);
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
    if (HasFailure())
        std::printf("%s\n%s\n", casino.master.Output().c_str(), table.Station().Output().c_str());
}

INSTANTIATE_TEST_SUITE_P(Masters, Cheat, testing::Values("wheelhost", "wheelhost-legacy"),
                         [](const auto& info) {
                             return std::string(info.index == 0 ? "Current" : "Legacy");
                         });

}  // namespace
