#include <gmock/gmock.h>

#include <thread>

#include "framework/return_codes.h"
#include "platform/clock.h"
#include "platform/database_statement.h"
#include "station/data/log_pieces.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"

using testing::ElementsAre;

namespace {

class NotedEnds : public TTransactionListener {
public:
    void OnDbTransactionCommit() override { notes += 'C'; }
    void OnDbTransactionRollback() override { notes += 'R'; }

    std::string Notes() { return std::exchange(notes, ""); }

private:
    std::string notes;
};

class GameDBSrvTest : public testing::Test {
protected:
    GameDBSrvTest() : station(wheel.Address(), 7), db(*station.Db) { db.TransactionListeners.insert(&ends); }

    void Sql(const std::string& text, const std::vector<platform::DatabaseValue>& values = {}) {
        platform::DatabaseConnection other(wheel.Address());
        platform::DatabaseTransaction transaction(other);
        platform::DatabaseStatement(transaction, text).ExecuteWith(values);
        transaction.Commit();
    }
    std::string Ask(const std::string& text) {
        platform::DatabaseConnection other(wheel.Address());
        platform::DatabaseTransaction transaction(other);
        platform::DatabaseStatement statement(transaction, text);
        statement.Execute();
        return statement.Fetch() ? statement.Text(0) : "no row";
    }

    void PayIn(double money) {
        ASSERT_GE(db.ClientMoneyIN(station.Address, 1, CASHABLE_MONEY, money, 1, nullptr), 0);
    }
    int Bet(int64_t credits) {
        return db.ClientCreditTransfer("Roulette", 1, station.Address, WHEEL, credits, CASHABLE);
    }

    TrialWheel wheel;
    NotedEnds ends;
    TrialStation station;
    TGameDBSrvObject& db;
};

TEST_F(GameDBSrvTest, AStationSaysWhenItsDatabaseIsThatOfAnotherVersion) {
    ASSERT_EQ(station.TLogManager::Init("/dev/null", false), 0);
    const auto told = [&] {
        EXPECT_EQ(db.Load(nullptr), 0);
        station.TLogManager::Poll();
        return station.PopLogHistory();
    };
    EXPECT_EQ(told(), "");
    Sql("update SCHEMA_VERSION set DIGEST = 'last year'");
    EXPECT_THAT(told(), testing::HasSubstr("bring it up to date with \"wheeldb update\""));
}

TEST_F(GameDBSrvTest, OnlyTheOutermostEndOfATransactionCounts) {
    PayIn(1);
    ends.Notes();

    db.StartTransaction();
    db.StartTransaction();
    EXPECT_EQ(Bet(30), 0);
    EXPECT_EQ(db.CommitTransaction(), RET_OK);
    EXPECT_EQ(Ask("select COUNTER_VALUE from DIGITAL_COUNTERS where CLIENT_IP = '192.168.0.7'"), "100");
    EXPECT_EQ(ends.Notes(), "");
    EXPECT_EQ(db.CommitTransaction(), RET_OK);
    EXPECT_EQ(Ask("select COUNTER_VALUE from DIGITAL_COUNTERS where CLIENT_IP = '192.168.0.7'"), "70");
    EXPECT_EQ(ends.Notes(), "C");

    // A step that was taken back inside takes the whole group back.
    db.StartTransaction();
    EXPECT_EQ(Bet(10), 0);
    db.StartTransaction();
    db.RollbackTransaction();
    EXPECT_EQ(Bet(10), RET_GENERAL_ERROR);
    EXPECT_EQ(db.CommitTransaction(), RET_TRANSACTION_ERROR);
    EXPECT_EQ(ends.Notes(), "R");
    EXPECT_EQ(station.Credits(), 70);

    db.StartTransaction();
    db.StartTransaction();
    EXPECT_EQ(Bet(10), 0);
    EXPECT_EQ(db.CommitTransaction(true), RET_OK);
    EXPECT_EQ(station.Credits(), 60);
}

TEST_F(GameDBSrvTest, AGroupHappensWholeOrNotAtAll) {
    PayIn(1);
    EXPECT_EQ(db.InTransaction([&] { return Bet(40) == 0 ? Bet(61) : -99; }), -4)
        << "the second bet is too high";
    EXPECT_EQ(station.Credits(), 100);

    // A meter that could not count takes the money back as well, even if nobody looks at its answer.
    EXPECT_EQ(db.InTransaction([&] {
        Bet(40);
        db.IncCounter(station.Address, 6000, 1);
        return 0;
    }),
              RET_TRANSACTION_ERROR);
    EXPECT_EQ(station.Credits(), 100);

    // A log line or the default of a setting that could not be stored does not.
    EXPECT_EQ(db.InTransaction([&] {
        db.ReadOrAddParamPS(station.Address, "BET_MIN_PB", nullptr, nullptr, 5,
                            std::string(2000, 'x').c_str(), "", "", 11);
        return Bet(40);
    }),
              0);
    EXPECT_EQ(station.Credits(), 60);
}

// The row is held by somebody else: everything before it is taken back too, and happens once when it is free.
TEST_F(GameDBSrvTest, AConflictRepeatsTheWholeGroup) {
    PayIn(1);
    db.IncCounter(station.Address, 53, 0);
    platform::DatabaseConnection other(wheel.Address());
    platform::DatabaseTransaction holder(other);
    platform::DatabaseStatement(holder, "execute procedure INC_DIGITAL_CNT('192.168.0.7', 53, 1)").Execute();

    int runs = 0;
    const int result = db.InTransaction([&] {
        if (++runs == 3) holder.Commit();
        const int bet = Bet(40);
        return bet == 0 ? db.IncCounter(station.Address, 53, 40) : bet;
    });
    EXPECT_EQ(result, 0);
    EXPECT_GE(runs, 3);
    EXPECT_EQ(station.Credits(), 60);
    int64_t bets = 0;
    EXPECT_EQ(db.GetCounter(station.Address, 53, &bets, nullptr), 0);
    EXPECT_EQ(bets, 41);
}

TEST_F(GameDBSrvTest, GivesUpAfterElevenConflicts) {
    db.IncCounter(station.Address, 53, 0);
    platform::DatabaseConnection other(wheel.Address());
    platform::DatabaseTransaction holder(other);
    platform::DatabaseStatement(holder, "execute procedure INC_DIGITAL_CNT('192.168.0.7', 53, 1)").Execute();
    platform::TakeOverClock();
    const uint32_t begin = platform::Ticks();
    EXPECT_EQ(db.IncCounter(station.Address, 53, 1), RET_TRANSACTION_ERROR);
    const uint32_t waited = platform::Ticks() - begin;
    platform::ReleaseClock();
    EXPECT_GE(waited, 1000u);
    EXPECT_LT(waited, 5000u);
}

TEST_F(GameDBSrvTest, OfTwoStationsWithOneNumberOnlyTheLaterOnePlays) {
    struct Twin : TGameDBSrvObject {
        Twin() { ModuleName = "GameDBSrv1"; }
    } twin;
    twin.ConnectionName = station.Address;
    const auto address = wheel.Address();
    ASSERT_EQ(twin.DBConnect(address.Server, address.Path, address.User, address.Password), RET_OK);
    platform::TakeOverClock();
    for (int round = 0; round < 3; ++round) {
        platform::AdvanceClock(3000);
        EXPECT_LT(db.IsClientInGame(station.Address), 0);
        EXPECT_EQ(twin.IsClientInGame(station.Address), 0);
    }
    EXPECT_EQ(twin.ConnectionsMade, 1u);

    twin.DBDisconnect();
    platform::AdvanceClock(3000);
    EXPECT_EQ(db.IsClientInGame(station.Address), 0);
    platform::ReleaseClock();
}

// As when the whole wheel is switched on.
TEST_F(GameDBSrvTest, OfTwoStationsWithOneNumberThatStartTogetherOnlyOnePlays) {
    struct Twin : TGameDBSrvObject {
        explicit Twin(brix2::TApplication& station) {
            ModuleName = "GameDBSrv2";
            pApplication = &station;
        }
        ~Twin() override { pApplication = nullptr; }
    };
    const auto address = wheel.Address();
    for (int round = 0; round < 10; ++round) {
        Twin one(station), other(station);
        const auto start = [&](Twin* twin) {
            twin->DBConnect(address.Server, address.Path, address.User, address.Password);
        };
        std::thread beside(start, &other);
        start(&one);
        beside.join();

        const auto plays = [&](Twin& twin) { return twin.IsClientInGame(station.Address) == 0; };
        platform::TakeOverClock();
        int playing = 0;
        for (int look = 0; look < 3; ++look) {
            platform::AdvanceClock(3000);
            playing = plays(one) + plays(other);
        }
        platform::ReleaseClock();
        EXPECT_EQ(playing, 1) << "round " << round;
    }
}

TEST_F(GameDBSrvTest, MoneyBecomesCreditsOnce) {
    int64_t credits = 0;
    const int bill = db.ClientMoneyIN(station.Address, 1, CASHABLE_MONEY, 20, 0, &credits);
    ASSERT_GT(bill, 0);
    EXPECT_EQ(credits, 2000);
    EXPECT_EQ(station.Credits(), 0) << "the bill is still in the validator's throat";
    EXPECT_EQ(db.ConfirmMoneyIN(bill, &credits), 0);
    EXPECT_LT(db.ConfirmMoneyIN(bill, &credits), 0);
    EXPECT_EQ(station.Credits(), 2000);

    EXPECT_EQ(db.ClientMoneyIN(station.Address, 1, 4711, 20, 1, nullptr), -1) << "no such kind of money";
    EXPECT_EQ(db.ClientCreditTransfer("Roulette", 1, station.Address, WHEEL, 0, CASHABLE), -1);
    EXPECT_DOUBLE_EQ(db.ClientMoneyOut(station.Address, 1, CASHABLE_MONEY, 1950, 0), 19.5);
    EXPECT_LE(db.ClientMoneyOut(station.Address, 1, CASHABLE_MONEY, 51, 0), 0);
    EXPECT_DOUBLE_EQ(db.ClientMoneyOut(station.Address, 1, CASHABLE_MONEY, -1, 0), -1);
    EXPECT_EQ(station.Credits(), 50);
    EXPECT_EQ(db.GetGlobalCreditStatus(), 50);
    EXPECT_TRUE(database::CheckCredits(wheel.Address()).empty());
}

TEST_F(GameDBSrvTest, CountersKnowWhetherTheyEverCounted) {
    int64_t value = 77;
    std::string since = "unchanged";
    EXPECT_EQ(db.GetCounter(station.Address, 51, &value, &since), RET_NO_ACCOUNT);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(since, "unchanged");
    EXPECT_TRUE(db.IsMachineRamCleared());

    EXPECT_EQ(db.IncCounter(station.Address, 51, 5'000'000'000), 0);
    EXPECT_EQ(db.DecCounter(station.Address, 51, 1, true), 0);
    EXPECT_EQ(db.GetCounter(station.Address, 51, &value, &since), 0);
    EXPECT_EQ(value, 4'999'999'999);
    EXPECT_EQ(since.substr(0, 2), "20");
    EXPECT_FALSE(db.IsMachineRamCleared());

    EXPECT_EQ(db.ResetCounter(station.Address, 51), 0);
    EXPECT_EQ(db.GetCounter(station.Address, 51, &value, nullptr), 0);
    EXPECT_EQ(value, 0);
}

TEST_F(GameDBSrvTest, ParametersFallBackFromStationToWheelToDefault) {
    int64_t number = 0;
    std::string text;
    const auto read = [&] {
        return db.ReadOrAddParamPS(station.Address, "BET_MIN_PB", &number, &text, 10, "ten", "Min bet", "",
                                   11);
    };
    EXPECT_EQ(read(), 1);
    EXPECT_EQ(number, 10);
    EXPECT_EQ(text, "ten");
    EXPECT_EQ(Ask("select CLIENT_IP from CONFIGURATION where ATTR_NAME = 'BET_MIN_PB'"), WHEEL);

    EXPECT_EQ(db._SetParam(WHEEL, "Playboard 7", "BET_MIN_PB", 20, "it's twenty", nullptr, nullptr, 11, true),
              0);
    EXPECT_EQ(read(), 0);
    EXPECT_EQ(number, 20);
    EXPECT_EQ(text, "it's twenty");

    EXPECT_EQ(
        db._SetParam(station.Address, "Playboard 7", "BET_MIN_PB", 30, nullptr, nullptr, nullptr, 11, true),
        0);
    EXPECT_EQ(db.GetParamIntForIP(station.Address, "BET_MIN_PB"), 30);
    EXPECT_EQ(db.GetParamStrForIP(station.Address, "BET_MIN_PB"), "30")
        << "without a text the number is the text";
    EXPECT_EQ(db.GetParamIntForIP("192.168.0.8", "BET_MIN_PB"), 20);

    EXPECT_EQ(db.DeleteKey("BE"), -1);
    EXPECT_EQ(db.DeleteKey("BET\\_MIN%"), 0);
    EXPECT_EQ(read(), 1);
    EXPECT_EQ(db._GetParamForIP(station.Address, std::string(41, 'N'), &number, nullptr, nullptr, nullptr, 0),
              -1);
}

TEST_F(GameDBSrvTest, ParametersAreTheSameFromOneQuestionForAll) {
    const auto store = [&](const std::string& address, const char* name, std::optional<int64_t> number,
                           const char* text) {
        ASSERT_EQ(db._SetParam(address, "", name, number, text, nullptr, nullptr, 11, false), 0);
    };
    store(WHEEL, "OF_BOTH", 1, "wheel");
    store(station.Address, "OF_BOTH", 2, "station");
    store("192.168.0.8", "OF_ANOTHER", 3, "another");
    store(WHEEL, "NUMBER", 4, nullptr);
    store(WHEEL, "TEXT", std::nullopt, "5");
    const auto all = [&] {
        std::string values;
        for (const char* name : {"OF_BOTH", "OF_ANOTHER", "NUMBER", "TEXT", "NOWHERE"}) {
            const TParamAnswer answer = db.ReadParam(station.Address, name);
            values +=
                std::to_string(answer.Found) + " " + std::to_string(answer.Number) + " " + answer.Text + ", ";
        }
        return values;
    };
    const std::string asked = all();
    EXPECT_EQ(asked, "1 2 station, 0 0 , 1 4 4, 1 5 5, 0 0 , ");
    db.KeepParams();
    Sql("update CONFIGURATION set NUM_VALUE = 9, STR_VALUE = 'nine' where ATTR_NAME <> 'OF_ANOTHER'");
    EXPECT_EQ(all(), asked) << "it asked again";
    store(station.Address, "OF_BOTH", 6, "new");
    EXPECT_EQ(db.GetParamStrForIP(station.Address, "OF_BOTH"), "new");
    EXPECT_EQ(db.GetParamStrForIP(WHEEL, "TEXT"), "nine");
    db.ForgetParams();
    EXPECT_EQ(db.GetParamIntForIP(station.Address, "TEXT"), 9);
}

TEST_F(GameDBSrvTest, AFailedReadLeavesTheStoredValueAlone) {
    ASSERT_EQ(db._SetParam(WHEEL, "Playboard 7", "MAX_CREDITS", 5000, nullptr, nullptr, nullptr, 11, true),
              0);
    db.DBDisconnect();  // procedures change while nobody is connected
    Sql("create or alter procedure GET_PARAM(a varchar(24), n varchar(250), l integer) returns "
        "(RES_NUM_VALUE bigint, "
        "RES_STR_VALUE varchar(1000), RES_PARAM_CAPTION varchar(120), RES_PARAM_DESCRIPTION varchar(500), "
        "RESULT integer) as begin RESULT = 1 / 0; suspend; end");
    int64_t number = 0;
    EXPECT_EQ(db.ReadOrAddParamPS(station.Address, "MAX_CREDITS", &number, nullptr, 100, nullptr, "", "", 11),
              RET_GENERAL_ERROR);
    EXPECT_EQ(number, 100);
    EXPECT_EQ(Ask("select NUM_VALUE from CONFIGURATION where ATTR_NAME = 'MAX_CREDITS'"), "5000");
}

TEST_F(GameDBSrvTest, LongLogMessagesBecomeMarkedPieces) {
    const struct {
        std::string message;
        std::vector<size_t> lengths;
    } cases[] = {
        {"", {}},
        {std::string(115, 'a'), {115}},
        {std::string(116, 'a'), {116, 3}},
        {std::string(114, 'a') + "é", {115, 4}},
        {std::string(3000, 'a'), {116, 118, 118, 118, 118, 118, 118, 118, 118, 118,
                                  118, 118, 118, 118, 118, 118, 118, 118, 118, 118}},
    };
    for (const auto& one : cases) {
        std::vector<size_t> lengths;
        for (const std::string& piece : LogPieces(one.message)) lengths.push_back(piece.size());
        EXPECT_EQ(lengths, one.lengths) << one.message.size() << " bytes";
    }
    db.WriteLog(station.Address, -1, 0x305, "O'Neill's bill " + std::string(110, '.'));
    EXPECT_EQ(Ask("select count(*) from LOG where CLIENT_IP = '192.168.0.7' and LOG_TYPE_ID = 773"), "2");
    EXPECT_EQ(Ask("select left(LOG_MESSAGE, 14) from LOG where LOG_TYPE_ID = 773 order by LOG_ID"),
              "O'Neill's bill");
}

TEST_F(GameDBSrvTest, NumbersOfTheLastGames) {
    const int numbers[] = {17, 5, 23, 17, 5, 23, 17};
    for (int i = 0; i < 7; ++i)
        Sql("insert into GAME_PHASE_DATA(GAME_ID, WIN_NUMBER) values (?, ?)",
            {int64_t{i + 1}, int64_t{numbers[i]}});
    EXPECT_EQ(db.LoadWinNums(3), 0);
    EXPECT_THAT(db.WinNumbers, ElementsAre(5, 23, 17));
    EXPECT_EQ(db.NewestWinNumberGame, 7);
    EXPECT_EQ(db.LoadHotCold(200), 0);
    EXPECT_THAT(db.WinNumbers, ElementsAre(5, 23, 17));
    EXPECT_EQ(db.GetWinNumberForGame(4), 17);
    EXPECT_EQ(db.GetWinNumberForGame(99), -1);
}

// Every cell holds another bet, so a grid that comes back turned or shifted shows.
class NumberedBets : public IdleBets {
public:
    int getBet(int x, int y) override { return (x + y) % 3 == 0 ? 0 : 100 * x + y; }
};
class RestoredBets : public IdleGameClient {
public:
    using IdleGameClient::AddBet;
    int AddBet(int x, int y, int credits) override {
        EXPECT_EQ(credits, NumberedBets().getBet(x, y));
        sum += credits;
        return 0;
    }
    int64_t sum = 0;
};

TEST_F(GameDBSrvTest, StoredBetsComeBackAsTheyLay) {
    const auto save = [&](int limit) {
        TClosingBets bets;
        bets.TooLateSeconds = limit;
        return db.SaveClientBets(station.Address, 5, bets);
    };
    PayIn(9);
    EXPECT_EQ(save(3), -1) << "no bets yet";
    (new NumberedBets)->Init(&station, "Bets1", nullptr);
    auto* client = new RestoredBets;
    client->Init(&station, "GameClient1", nullptr);

    const struct {
        const char* closedSince;  // "" when the game has no such time
        bool isBallSeen;
        int limit;  // seconds
        int result;
    } cases[] = {{"", false, 3, 0},
                 {"-5 second", false, 30, 0},
                 {"-5 second", false, 3, -5},
                 {"-5 second", false, 0, 0},
                 {"1 hour", true, 3, -5}};  // the clock was set back
    for (const auto& one : cases) {
        Sql("delete from GAME_PHASE_DATA");
        Sql("insert into GAME_PHASE_DATA(GAME_ID, GAME_P30_START, GAME_P31_START) values (5, " +
            (*one.closedSince ? "dateadd(" + std::string(one.closedSince) + " to current_timestamp), "
                              : "null, ") +
            (one.isBallSeen ? "current_timestamp)" : "null)"));
        EXPECT_EQ(save(one.limit), one.result) << one.closedSince;
        int64_t credits = -1, bets = -1;
        EXPECT_EQ(db.RestoreClientBets(station.Address, 5, &credits, &bets), one.result == 0 ? 0 : 1);
        if (one.result == 0) {
            EXPECT_EQ(credits, 900);
            EXPECT_GT(bets, 0);
            EXPECT_EQ(bets, std::exchange(client->sum, 0));
        }
        EXPECT_EQ(db.EraseClientBets(station.Address, 5, one.limit), one.result);
    }

    // In time when they were written, and late when they are committed.
    Sql("update GAME_PHASE_DATA set GAME_P30_START = null, GAME_P31_START = null");
    db.StartTransaction();
    EXPECT_EQ(save(3), 0);
    Sql("update GAME_PHASE_DATA set GAME_P30_START = dateadd(-5 second to current_timestamp)");
    EXPECT_EQ(db.CommitTransaction(), TGameDBSrv::TOO_LATE);
    EXPECT_EQ(db.RestoreClientBets(station.Address, 5, nullptr, nullptr), 1);
}

TEST_F(GameDBSrvTest, AStationIsInOneGameAtATime) {
    EXPECT_EQ(db.IsClientInGame(station.Address), 0);
    EXPECT_EQ(db.RegisterClient(station.Address, 5, 100, 11), 0);
    EXPECT_NE(db.RegisterClient(station.Address, 6, 100, 11), 0);
    EXPECT_EQ(db.IsClientInGame(station.Address), 5);
    EXPECT_EQ(db.UnregisterClient(station.Address, 5), 0);
    EXPECT_EQ(db.IsClientInGame(station.Address), 0);
}

TEST_F(GameDBSrvTest, TheJackpotAnswersInItsOwnWords) {
    std::string words;
    EXPECT_EQ(db.jSetToValue("GOLD", 5, words), 0);
    EXPECT_EQ(db.jSetToValue("GOLD", 123456, words), 0);
    EXPECT_EQ(words, "The jackpot was set from 0.05 to 1234.56.");
    std::string status;
    int64_t pot = 0, in = -1, out = -1, win = -1, timeout = -1;
    EXPECT_EQ(db.jBet("GOLD", "R1.Station7", {3, 500, " 17 ", 5}, words), 0);
    EXPECT_EQ(db.jGetStatus("GOLD", pot, status, in, out, win, timeout, words), 0);
    EXPECT_GE(pot, 123456);
    EXPECT_EQ(status, "ACTIVE");
    EXPECT_EQ(in, 1);
    EXPECT_LT(db.jBet("NONE", "R1.Station7", {3, 500, " 17 ", 5}, words), 0);
    EXPECT_EQ(db.jGetEntry("GOLD", "R1.Station7")->GameId, 3);
    EXPECT_EQ(db.jReset("GOLD", words), TGameDBSrv::JACKPOT_RUNS);
    EXPECT_EQ(words, "The jackpot was not won, the pot stays.");
    EXPECT_LT(db.jReset("NONE", words), 0);
}

}  // namespace
