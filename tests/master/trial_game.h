#pragma once

#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "framework/application.h"
#include "master/dbcon.h"
#include "master/drivers/void_cb_driver.h"
#include "master/game/rgsa_object.h"
#include "platform/clock.h"
#include "platform/database_statement.h"
#include "tests/database/trial_wheel.h"
#include "tests/master/unreadable_parameter.h"

// The playing null board, and a hand to interfere with its wheel.
class TTrialBoard : public TVoidCBDriver {
public:
    template <class Use>
    auto Wheel(Use use) {
        return WithState([&](TCylinderState& now) {
            board.Advance(0);
            if constexpr (std::is_void_v<decltype(use(board))>) {
                use(board);
                now.Update(board.Report());
            } else {
                return use(board);
            }
        });
    }
    void Raise(TBoardError error) {
        Wheel([=](TSimulatedWheel& wheel) { wheel.RaiseError(error); });
    }
    bool IsCommunicationOK() override { return LinkIsUp; }
    int Blow(int startAtSlot, int blowForMs, int pwmValue) override {
        BlownAtSlot = startAtSlot;
        return TVoidCBDriver::Blow(startAtSlot, blowForMs, pwmValue);
    }
    using TBoardDriver::TellOfBall;  // as a board's own thread does
    using TVoidCBDriver::board;

    bool LinkIsUp = true;
    int BlownAtSlot = SLOT_ANY;
};

struct TTrialApplication : brix2::TApplication {
    int Init() override { return 0; }
    int Run() override { return 0; }
    int Destroy() override { return 0; }
};

// The real game module on the playing board and a real database, with the clock in the test's hands. Stations
// are rows in the database and flags, as the game knows them.
class TrialGame : public testing::Test {
protected:
    TrialGame() {
        const std::filesystem::path root = TrialFolder::Path() / "master";
        std::filesystem::remove_all(root);  // of the test before
        std::filesystem::create_directories(root / "Wheelhost");
        setenv("INSTALL_ROOT", root.c_str(), 1);
        platform::TakeOverClock();
        Set("CB_TYPE", 0);
        Set("DEMO_TIME", 20);
        Set("GAME_TIME_RANDOM", 0);
        Set("WAIT_FOR_IN_INITSA_STATE", 1);
    }
    ~TrialGame() override {
        Stop();
        platform::ReleaseClock();
        unsetenv("INSTALL_ROOT");
    }

    void Set(const std::string& name, int value, const std::string& address = "192.168.0.254") {
        Sql("select RESULT from SET_PARAM('" + address + "', 'test', '" + name + "', null, null, 14, " +
            std::to_string(value) + ", '" + std::to_string(value) + "')");
    }

    // After FAILING_GET_PARAM; "" for none.
    void SetUnreadable(const std::string& name) {
        Sql("select RESULT from SET_PARAM('192.168.0.0', 'test', 'UNREADABLE', null, null, 14, 0, '" + name +
            "')");
    }

    // Runs one text in a connection of its own, and gives the first row's numbers.
    std::vector<int64_t> Sql(const std::string& text) {
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, text);
        statement.Execute();
        std::vector<int64_t> row;
        if (!statement.Columns().empty() && statement.Fetch()) {
            for (size_t i = 0; i < statement.Columns().size(); ++i) {
                row.push_back(statement.IsNull(i) ? -999 : statement.Integer(i));
            }
        }
        transaction.Commit();
        return row;
    }

    // What another build of the program has in place of these.
    virtual TRGSAObject* NewGame() { return new TRGSAObject; }
    virtual TVCBDriver* NewBoard() {
        board = new TTrialBoard;
        if (playedBoard) board->board = *playedBoard;
        return board;
    }
    virtual int StartConsole() { return dbcon::Init("", wheel.Address().Path); }

    void Start() {
        application = std::make_unique<TTrialApplication>();
        application->OutputToConsole = getenv("LOUD") != nullptr;
        application->TLogManager::Init((TrialFolder::Path() / "master.log").string(), false);
        application->SetParam("DBUser", "SYSDBA");
        application->SetParam("DBPass", "");
        application->SetParam("DBServer", "");
        application->SetParam("RouletteName", "Trial");
        application->SetParam("DBPath", wheel.Address().Path);
        application->SetParam("MasterIP", "192.168.0.254");
        application->SetParam("RouletteIP", "192.168.0.0");
        ASSERT_EQ(StartConsole(), 0);
        driver = NewBoard();
        ASSERT_EQ(driver->Init(application.get(), "CBDriver", brix2::LOAD_NOW), 0);
        game = NewGame();
        ASSERT_EQ(game->Init(application.get(), "GameMan1", brix2::LOAD_NOW), 0);
        application->RunEvery(200, game, &TRGSAObject::Poll, "game");
    }

    // As a power cut does it: nothing more is written.
    void Stop() {
        if (!application) return;
        game->Destroy();
        dbcon::Destroy();
        if (board) playedBoard = board->board;  // the ball stays where it is
        driver->Destroy();
        application.reset();
    }

    void Pass(int milliseconds = 100) {
        for (int i = 0; i < milliseconds; i += 50) {
            platform::AdvanceClock(50);
            application->Poll();
            Watch();
        }
    }

    // The main thread waits for something. The wheel turns on, and the stations get their answers.
    void Stand(int milliseconds) {
        for (int i = 0; i < milliseconds; i += 50) {
            platform::AdvanceClock(50);
            board->TellOfBall();
            Phase();
            Watch();
        }
    }

    // What a station sees when it looks at any moment.
    virtual void Watch() {}

    int Phase() const { return game->Exported.Get().GamePhase; }
    int Published() const { return game->Exported.Get().WinNumber; }

    testing::AssertionResult Reaches(int phase, int seconds = 120) {
        for (int i = 0; i < seconds * 10; ++i) {
            if (Phase() == phase) return testing::AssertionSuccess();
            Pass();
        }
        return testing::AssertionFailure() << "phase " << phase << " not reached, it is " << Phase() << " ("
                                           << game->GetCurrentState()->GetDescription() << ")";
    }
    // Leaves the phase first when it is already in it.
    testing::AssertionResult ReachesNext(int phase, int seconds = 120) {
        for (int i = 0; i < seconds * 10 && Phase() == phase; ++i) Pass();
        return Reaches(phase, seconds);
    }

    TrialWheel wheel;
    platform::DatabaseConnection connection{wheel.Address()};
    std::unique_ptr<TTrialApplication> application;
    TVCBDriver* driver = nullptr;
    TTrialBoard* board = nullptr;  // the same, unless a test has one of its own
    std::optional<TSimulatedWheel> playedBoard;
    TRGSAObject* game = nullptr;
};
