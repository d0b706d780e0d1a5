#include <gmock/gmock.h>

#include <atomic>
#include <cmath>
#include <map>
#include <thread>

#include "framework/formatted.h"
#include "station/data/jackpot_client_object.h"
#include "tests/database/wheel_test.h"
#include "tests/platform/trial_server.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"

namespace {

constexpr int LUCKY = 17;
constexpr const char* ANNOUNCED = "JackpotWon";

// A player whose credits are worth ten cents and lie in the wheel's real accounts.
class JackpotPlayer : public IdleGameClient {
public:
    double CreditToMoney(long long credits) override { return credits * 0.10; }
    long long MoneyToCredit(double money) override { return std::llround(std::floor(money * 10 + 1e-6)); }
    int GetClientBetCredit() override { return 100; }
    int WinCreditsPayin(std::string source, unsigned credits, int gameId) override {
        if (refusals > 0) return refusals--, -2;
        auto* database = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
        return database->ClientCreditTransfer(
            source, gameId, WHEEL, pApplication->GetParam("ClientIP")->AsString(), credits, CASHABLE);
    }
    void PushGameEvent(std::string text, void*, int) override { events.push_back(text); }

    int refusals = 0;
    std::vector<std::string> events;
};

class OneStraightBet : public IdleBets {
public:
    int GetNumberXY(int number, int* x, int* y) override { return *x = number, *y = 0; }
    int getBet(int x, int) override { return x == LUCKY ? credits : 0; }
    int credits = 5;
};

std::string Ask(platform::DatabaseConnection& connection, const std::string& sql) {
    platform::DatabaseTransaction transaction(connection);
    const std::string answer = ::Ask(transaction, sql);
    transaction.Commit();
    return answer;
}

std::string Ask(const platform::DatabaseAddress& database, const std::string& sql) {
    platform::DatabaseConnection connection(database);
    return Ask(connection, sql);
}

// The master's part, all of which is in the database.
class Games {
public:
    explicit Games(const platform::DatabaseAddress& address) : database(address) {}

    int Open(int lucky = LUCKY) {
        const int game = std::stoi(Ask(database, "select RES_GAME_ID from SRV_OPEN_GAME('')"));
        Ask(database,
            "select * from SRV_LUCKY_NUMBER(" + std::to_string(game) + ", " + std::to_string(lucky) + ")");
        return game;
    }
    void Close(int game) { Save(game, 30, -1); }
    void Decide(int game, int number) { Save(game, 40, number); }

private:
    void Save(int game, int phase, int number) {
        Ask(database, "select * from SRV_SAVE_STATE('', " + std::to_string(game) + ", " +
                          std::to_string(phase) + ", " + std::to_string(number) + ", '')");
    }

    platform::DatabaseConnection database;
};

class JackpotStation : public TrialStation {
public:
    explicit JackpotStation(const platform::DatabaseAddress& database, const std::string& jackpotServer = "",
                            const std::map<std::string, std::string>& settings = {}, int number = 7)
        : TrialStation(database, number) {
        OutputToConsole = false;
        SetParam("JACKPOT_AVAILABLE", 1);
        SetParam("JACKPOT_ENABLE", 1);
        SetParam("JACKPOT_CONNECT_TIMEOUT_MS", 5000);  // a busy machine is no lost line
        for (const auto& [name, value] : settings) SetParam(name, value);
        if (!jackpotServer.empty()) SetParam("JACKPOT_DB_SRV", jackpotServer);
        Player = new JackpotPlayer;
        Player->Init(this, "GameClient1", nullptr);
        Bets = new OneStraightBet;
        Bets->Init(this, "Bets1", nullptr);
        (new IdleBets)->Init(this, "GameSA1", nullptr);
        AddActionListener(ANNOUNCED, this, &JackpotStation::OnWon);
        Jackpot = new TJackpotClientObject([this] { return News; });
        EXPECT_EQ(Jackpot->Init(this, "JackpotClient1", brix2::LOAD_NOW), 0);
        Pass(3);
    }
    ~JackpotStation() override { Jackpot->Destroy(); }

    void Pass(int seconds) {
        for (int i = 0; i < 2 * seconds; ++i) {
            platform::TakeOverClock();
            platform::AdvanceClock(501);
            platform::ReleaseClock();
            ProcessTasks();
            ProcessActions();
        }
    }
    void Raise(const char* action, intptr_t data = 0) {
        GenerateAction(action, data);
        ProcessActions();
    }
    // From the open bets to the drawn number.
    void Play(Games& master, int number) {
        PlaceBets(master.Open());
        master.Decide(Player->RegGameId, number);
        Raise("SACalculateWinsCreate", number);
    }
    void OpenBets(int game) {
        Player->RegGameId = game;
        Raise("SAGameInitExit");
        Raise("SAOpenBetsEnter");
    }
    bool StoreBets(const char* toldAs = "ClientAfterBet") {
        Raise("SACloseBetsEnter");
        const bool isStored = Db->InTransaction([&] {
            const bool hasGrid = Db->SQLExecute(
                "insert into BETS_HISTORY(GAME_ID, CLIENT_IP, CREDITS_ON_TABLE) values (?, ?, 0)",
                {int64_t{Player->RegGameId}, Address});
            Jackpot->EnterBet(Player->RegGameId, Player->GetClientBetCredit());
            return hasGrid ? 0 : -1;
        }) == 0;
        if (isStored) Raise(toldAs);
        return isStored;
    }
    bool GiveBetsBack() {
        return Db->InTransaction([&] {
            Jackpot->TakeBetBack(Player->RegGameId);
            return Db->EraseClientBets(Address, Player->RegGameId, 0);
        }) == 0;
    }
    // A new connection takes its time by the real clock.
    void Await(const std::function<bool()>& condition) {
        for (int i = 0; i < 500 && !condition(); ++i) {
            if (i > 5) std::this_thread::sleep_for(std::chrono::milliseconds(10));
            Pass(2);
        }
    }
    void AwaitOffer() {
        Await([&] { return Jackpot->IsJackpotGame; });
    }
    void PlaceBets(int game) {
        OpenBets(game);
        AwaitOffer();
        EXPECT_TRUE(StoreBets());
        Pass(3);
    }
    void SetPot(int cents) {
        Db->SQLExecute("delete from JACKPOT_QUEUE");  // no master moves the bets into the pot
        std::string text;
        Db->jSetToValue("GOLD", cents, text);
    }

    JackpotPlayer* Player;
    OneStraightBet* Bets;
    TJackpotClientObject* Jackpot;
    TJackpotNews News{0, 0, "ACTIVE", LUCKY, true};
    int Announced = 0;
    int64_t AnnouncedCents = 0;

private:
    void OnWon(const std::string&, intptr_t cents, intptr_t) {
        ++Announced;
        AnnouncedCents = *reinterpret_cast<int64_t*>(cents);
    }
};

}  // namespace

TEST(JackpotClient, PaysWhoeverBetEnoughOnTheLuckyNumber) {
    const struct {
        const char* name;
        int number, credits, minimumCents;
        bool isJackpotGame, isOffered;
        int won;
    } cases[] = {
        {"lucky", LUCKY, 5, 50, true, true, 123},
        {"bet too small", LUCKY, 5, 51, true, false, 0},
        {"other number", 18, 5, 50, true, true, 0},
        {"nothing on the number", LUCKY, 0, 10, true, true, 0},
        {"no minimum set", LUCKY, 5, 0, true, false, 0},
        {"no jackpot game", LUCKY, 5, 50, false, false, 0},
    };
    for (const auto& one : cases) {
        TrialWheel wheel;
        JackpotStation station(wheel.Address());
        station.Jackpot->MinBetCents = one.minimumCents;
        station.Bets->credits = one.credits;
        station.SetPot(1229);  // this station's own bet adds 5 cents
        Games master(wheel.Address());
        station.PlaceBets(master.Open(one.isJackpotGame ? LUCKY : -1));
        station.News.isJackpotGame = one.isJackpotGame;
        station.Pass(1);
        EXPECT_EQ(station.Jackpot->IsJackpotGame, one.isOffered) << one.name;
        station.News.status = "WIN";
        station.Pass(1);
        EXPECT_FALSE(station.Jackpot->IsJackpotGame) << one.name << ", and another wheel has won it";
        master.Decide(station.Player->RegGameId, one.number);
        station.Raise("SACalculateWinsCreate", one.number);
        EXPECT_EQ(station.Jackpot->IsJackpotGame, one.isOffered) << one.name << ", for the final picture";
        station.Pass(1);
        EXPECT_EQ(station.Jackpot->IsJackpotGame, one.isOffered) << one.name;
        station.Raise("SAGameInitExit");
        EXPECT_FALSE(station.Jackpot->IsJackpotGame) << one.name << ", in the next game";
        EXPECT_EQ(station.Credits(), one.won) << one.name;
        EXPECT_EQ(station.Announced, one.won > 0) << one.name;
        if (one.won == 0) continue;
        EXPECT_EQ(station.AnnouncedCents, 1230);
        // Four cents are no whole credit: they go into the next pot.
        EXPECT_EQ(Ask(wheel.Address(),
                      "select POT_VALUE_MONEY, STATUS from JACKPOT_PHASE_DATA where JACKPOT_ID = 'GOLD'"),
                  "12.300000|WIN");
        EXPECT_EQ(station.Player->events.at(1), "Jackpot:WIN Amount: 12.30 EUR, 1player(s) won.");
    }
}

TEST(JackpotClient, APrizeIsPaidOnceWhateverStandsInItsWay) {
    TrialWheel wheel;
    Games master(wheel.Address());
    {
        JackpotStation station(wheel.Address());
        station.SetPot(995);
        station.Player->refusals = 2;
        station.Play(master, LUCKY);
        EXPECT_EQ(station.Credits(), 0);
        EXPECT_EQ(station.Announced, 0);
        station.Pass(2);
        EXPECT_EQ(station.Credits(), 0);
        station.Pass(3);
        EXPECT_EQ(station.Credits(), 100);
        EXPECT_EQ(station.Announced, 1);
        station.News.status = "WIN";
        station.Pass(1);
        EXPECT_EQ(station.Jackpot->jSetToValue(5), -1);
        EXPECT_EQ(station.Jackpot->Message, "The jackpot is won and must be reset first.");
        EXPECT_EQ(station.Jackpot->JackpotReset(), 0);
        EXPECT_EQ(station.Jackpot->JackpotReset(), TGameDBSrv::JACKPOT_RUNS);
        station.News.status = "ACTIVE";
        station.Pass(1);

        station.SetPot(2000);
        station.Player->refusals = 1000;
        station.Play(master, LUCKY);
    }
    // The power was cut before the prize could be booked.
    JackpotStation station(wheel.Address());
    EXPECT_EQ(station.Credits(), 300);
    EXPECT_EQ(station.Announced, 1);
    EXPECT_EQ(station.Player->events.at(1), "Jackpot:WIN Amount: 20.00 EUR");
    JackpotStation again(wheel.Address());
    EXPECT_EQ(again.Credits(), 300);
}

namespace {

enum Moment { BETTING, CLOSED, NUMBERED, DRAWN };
enum Ending { LUCKY_CAME, ANOTHER_CAME, VOID };
enum Bets { ONE_ON_IT, BOTH_ON_IT, LEFT_TO_CHANCE };  // which here lets everybody win

struct Course {
    bool wasWonBefore;  // and isn't reset yet
    const char* incident;
    Moment when;
    Ending ending;
    Bets bets;
};

// A wheel with stations 7 and 8, and a judge who knows what each game owes them.
class TwoStations {
public:
    TwoStations() {
        for (const char* setting : {"'J_GOLD_FREQUENCY', null, null, 11, 1, null",
                                    "'J_GOLD_GROUP_ID', null, null, 11, null, 'R1.'"})
            Sql(std::string("select RESULT from SET_PARAM('192.168.0.0', 'test', ") + setting + ")");
        stations[1]->TLogManager::Init(TrialFolder::Path() / "station.log", false);
    }

    void Play(const Course& course) {
        const bool isRandom = course.bets == LEFT_TO_CHANCE;
        mode = isRandom ? 0 : 1;
        for (auto& station : stations) station->Jackpot->Mode = mode;
        Reset();
        if (course.wasWonBefore) {
            Sql("select RES_RESULT from J_BET('GOLD', 'R1.Station9', 1000, 1, ' 5 ', 10)");
            Sql("select RES_RESULT from J_GAMBLE('GOLD', 'R1.Station9', 2, 1, 5)");
        }
        Sql("update JACKPOT_PHASE_DATA set POT_VALUE_MONEY = 20, RELOAD_VALUE_MONEY = 5 where JACKPOT_ID = "
            "'GOLD'");
        game = master.Open(isRandom ? -1 : LUCKY);
        for (auto& station : stations) station->OpenBets(game);
        stations[1]->Bets->credits = course.bets == BOTH_ON_IT ? 5 : 0;

        bool isEntered = !course.wasWonBefore;
        bool hasStake = true;
        for (const Moment now : {BETTING, CLOSED, NUMBERED, DRAWN}) {
            const std::string incident = now == course.when ? course.incident : "";
            if (incident == "reset") Reset();
            if (incident == "restart") Restart(now);
            if (incident == "no database") stations[0]->Db->DBConnect("127.0.0.1/1", "none", "none", "none");
            if (now == BETTING) master.Close(game);
            if (incident == "set") {
                EXPECT_EQ(CanBeSet(), now >= NUMBERED && course.ending == ANOTHER_CAME);
            }
            if (now == BETTING) {
                isEntered = Status() != "WIN";
                hasStake =
                    stations[0]->StoreBets(incident == "no answer" ? "ClientBetsUnknown" : "ClientAfterBet");
                EXPECT_EQ(hasStake, incident != "no database");
                stations[1]->StoreBets();
            }
            if (now == CLOSED) {
                Pass();
                if (incident.empty() && course.incident != std::string("no answer")) {
                    EXPECT_EQ(stations[0]->Jackpot->IsJackpotGame, isEntered && hasStake);
                }
                if (course.ending != VOID) master.Decide(game, Number(course));
            }
            if (now == NUMBERED && course.ending != VOID)
                for (auto& station : stations) station->Raise("SACalculateWinsCreate", Number(course));
            if (incident == "no database") Reconnect();
            for (auto& station : stations) {
                const bool isVoid = now == NUMBERED && course.ending == VOID;
                EXPECT_TRUE(!isVoid || station->GiveBetsBack());
            }
        }
        Pass();
        Judge(course, isEntered, hasStake);
    }

private:
    std::string Sql(const std::string& sql) { return Ask(connection, sql); }
    std::string Status() { return Sql("select RES_JACKPOT_STATUS from J_STATUS('GOLD')"); }
    void Reset() { Sql("select RES_RESULT from J_RESET('GOLD')"); }
    bool CanBeSet() {
        const std::string pot = Sql("select RES_POT_VALUE_CENTS from J_STATUS('GOLD')");
        return Sql("select RES_RESULT from J_SET_TO_VALUE('GOLD', " + pot + ")") == "0";
    }
    static int Number(const Course& course) { return course.ending == LUCKY_CAME ? LUCKY : LUCKY + 1; }

    void Pass() {
        for (auto& station : stations) {
            station->News.status = Status();
            station->Pass(5);
        }
    }
    void Reconnect() {
        const auto& address = wheel.Address();
        stations[0]->Db->DBConnect(address.Server, address.Path, address.User, address.Password);
    }
    void Restart(Moment now) {
        stations[0].reset();
        stations[0] = std::make_unique<JackpotStation>(wheel.Address());
        stations[0]->Jackpot->Mode = mode;
        stations[0]->Player->RegGameId = game;
        stations[0]->Raise("SAPrepareClientRecoverBets", game);
        if (now == BETTING) stations[0]->OpenBets(game);
        stations[0]->Pass(3);
    }

    void Judge(const Course& course, bool isEntered, bool hasStake) {
        const std::string id = std::to_string(game);
        const bool isWon = isEntered && course.ending == LUCKY_CAME;
        const bool winners[] = {isWon && hasStake, isWon && course.bets != ONE_ON_IT};
        const int stakes = course.ending == VOID || !isEntered ? 0 : 1 + hasStake;
        const int pot = (course.wasWonBefore ? 500 : 2000) + 5 * stakes;  // a reset brings the next
        // In cents, and in credits of ten.
        const int prize = winners[0] || winners[1] ? pot / (winners[0] + winners[1]) / 10 * 10 : 0;
        std::string due;
        for (int i = 0; i < 2; ++i)
            if (winners[i])
                due += (due.empty() ? "" : " / ") + stations[static_cast<size_t>(i)]->Address + "|" +
                       std::to_string(prize / 10);
        EXPECT_EQ(Sql("select TO_IP, CREDIT_VALUE from CREDIT_TRANSFERS where CLIENT_IP = 'Jackpot Win' and "
                      "GAME_ID = " +
                      id + " order by 1"),
                  due);
        EXPECT_EQ(Sql("select count(*) from CREDIT_TRANSFERS where CLIENT_IP = 'Jackpot Win'"),
                  std::to_string(paid += winners[0] + winners[1]))
            << "booked to another game";
        if (winners[1]) {
            stations[1]->TLogManager::Poll();
            std::string log;
            for (std::string line; !(line = stations[1]->PopLogHistory()).empty();) log += line;
            EXPECT_THAT(log, testing::HasSubstr(
                                 Formatted("Whole Pot Value %.2fEUR", prize * (1 + winners[0]) / 100.0)));
        }
        // What isn't paid is still there.
        if (course.wasWonBefore) return;
        EXPECT_EQ(Sql("select cast(sum((POT_VALUE_MONEY + RELOAD_VALUE_MONEY) * 100) as integer) from "
                      "JACKPOT_PHASE_DATA where JACKPOT_ID = 'GOLD'"),
                  std::to_string(pot + 500 + 2 * stakes));
    }

    TrialWheel wheel;
    platform::DatabaseConnection connection{wheel.Address()};
    Games master{wheel.Address()};
    std::unique_ptr<JackpotStation> stations[2] = {
        std::make_unique<JackpotStation>(wheel.Address()),
        std::make_unique<JackpotStation>(wheel.Address(), "", std::map<std::string, std::string>{}, 8)};
    int game = 0;
    int paid = 0;
    int mode = 1;
};

}  // namespace

// Whatever comes between, in whatever moment of a game: each winner gets his part once, in that game, or the
// stake goes back with its part of the pot; and nobody is offered what he can't win.
TEST(JackpotClient, EveryCourseOfAGameEndsWithWhatItOwes) {
    TwoStations hall;
    for (const Ending ending : {LUCKY_CAME, ANOTHER_CAME, VOID})
        for (const Bets bets : {ONE_ON_IT, BOTH_ON_IT, LEFT_TO_CHANCE})
            for (const Moment when : {BETTING, CLOSED, NUMBERED, DRAWN})
                for (const char* incident : {"restart", "no database", "no answer", "reset", "set"}) {
                    if (bets == BOTH_ON_IT && ending != LUCKY_CAME) continue;
                    if (bets == LEFT_TO_CHANCE && ending == ANOTHER_CAME) continue;
                    if (incident == std::string("no answer") && when != BETTING) continue;
                    SCOPED_TRACE(std::string(incident) + " in moment " + std::to_string(when) + ", ending " +
                                 std::to_string(ending) + ", bets " + std::to_string(bets));
                    hall.Play({incident == std::string("reset"), incident, when, ending, bets});
                }
}

// The line to the database breaks after each single packet of a draw in turn. The player has his prize
// exactly when the jackpot has given it away, whether this wheel keeps the jackpot or another server does.
TEST(JackpotClient, ADrawAndItsPrizeStayTogetherWhenTheLineBreaks) {
    TrialServer server;
    auto direct = server.Address();
    direct.Path += ".wheel";
    database::CreateOrUpdate(direct);
    CutLine line(direct);
    std::string otherName = line.StationSide().Server;
    otherName.replace(0, otherName.find('/'), "localhost");

    for (const std::string& jackpotServer : {line.StationSide().Server, otherName}) {
        JackpotStation station(line.StationSide(), jackpotServer);
        Games master(direct);
        ASSERT_EQ(station.Jackpot->JackpotDBSrv == station.Jackpot->GameDBSrv, jackpotServer != otherName);
        int packets = 0;
        for (bool cut = true; cut; ++packets) {
            station.SetPot(995);
            station.PlaceBets(master.Open());
            const int64_t before = station.Credits();
            master.Decide(station.Player->RegGameId, LUCKY);
            line.CutAfter(packets);
            std::atomic<bool> ended{false};
            std::thread repair([&] {
                while (!line.WasCut() && !ended) std::this_thread::sleep_for(std::chrono::milliseconds(1));
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                cut = line.WasCut();
                line.Heal();
            });
            station.Raise("SACalculateWinsCreate", LUCKY);
            ended = true;
            repair.join();
            station.Await([&] { return station.Credits() >= before + 100; });
            EXPECT_EQ(station.Credits() - before, 100)
                << jackpotServer << ", line cut after packet " << packets;
            EXPECT_EQ(station.Jackpot->JackpotReset(), 0);
        }
        EXPECT_GT(packets, 5);
    }
    EXPECT_TRUE(database::CheckCredits(direct).empty());
}

// The line to the jackpot's server is away for minutes after each single packet of a draw in turn. Somebody
// at another wheel wins the pot meanwhile, if it hasn't heard of the draw.
TEST(JackpotClient, APotIsPaidOnceWhenTheLineToItsServerBreaks) {
    TrialServer server;
    auto shared = server.Address();
    shared.Path += ".wheel";
    database::CreateOrUpdate(shared);
    CutLine line(shared);
    JackpotStation station(shared, line.StationSide().Server, {{"J_GOLD_GROUP_ID", "R2."}});
    Games master(shared);
    int timesTaken = 0;
    bool cut = true;
    for (int packets = 0; cut; ++packets) {
        station.SetPot(995);
        station.PlaceBets(master.Open());
        const int64_t before = station.Credits();
        master.Decide(station.Player->RegGameId, LUCKY);
        line.CutAfter(packets);
        station.Raise("SACalculateWinsCreate", LUCKY);
        cut = line.WasCut();

        Ask(shared, "update JACKPOT_CLIENTS set LAST_UPDATE = dateadd(-3 minute to LAST_UPDATE)");
        Ask(shared, "select RES_RESULT from J_BET('GOLD', 'R1.Station7', 10, 1, ' 5 ', 10)");
        const bool isTaken =
            Ask(shared, "select RES_RESULT from J_GAMBLE('GOLD', 'R1.Station7', 2, 1, 5)") == "2";
        timesTaken += isTaken;
        Ask(shared, "select RES_RESULT from J_RESET('GOLD')");
        line.Heal();
        station.OpenBets(0);
        station.Pass(1);
        station.AwaitOffer();
        EXPECT_EQ(station.Credits() - before, isTaken ? 0 : 100) << "line cut after packet " << packets;
    }
    EXPECT_GT(timesTaken, 5);
}

TEST(JackpotClient, AServerThatIsAwayCostsTheJackpotAndNoTime) {
    TrialWheel wheel;
    JackpotStation station(wheel.Address(), "127.0.0.1/1");
    EXPECT_FALSE(station.Jackpot->isJackpotEnabled());
    station.TLogManager::Init(TrialFolder::Path() / "station.log", false);
    station.OpenBets(Games(wheel.Address()).Open());
    EXPECT_TRUE(station.StoreBets());
    station.Pass(3);
    EXPECT_FALSE(station.Jackpot->IsJackpotGame);
    station.TLogManager::Poll();
    EXPECT_THAT(station.PopLogHistory(), testing::HasSubstr("Jackpot(jBet): Bet result: -170, Msg: "));
    EXPECT_EQ(station.Jackpot->JackpotReset(), -1);
}

// The server still thinks when a bet gives it up, and goes away before it has answered.
TEST(JackpotClient, TheFirstBetAfterAnOutageIsInTheJackpot) {
    TrialServer server;
    auto shared = server.Address();
    shared.Path += ".wheel";
    database::CreateOrUpdate(shared);
    CutLine line(shared);
    JackpotStation station(shared, line.StationSide().Server, {{"JACKPOT_CONNECT_TIMEOUT_MS", "1000"}});
    Games master(shared);
    station.OpenBets(master.Open());
    station.AwaitOffer();
    line.DelayAnswers(1500);
    EXPECT_TRUE(station.StoreBets());
    station.Pass(3);
    EXPECT_FALSE(station.Jackpot->isJackpotEnabled());
    line.CutAfter(0);
    std::this_thread::sleep_for(std::chrono::seconds(1));
    line.DelayAnswers(0);
    line.Heal();

    station.PlaceBets(master.Open());
    EXPECT_TRUE(station.Jackpot->IsJackpotGame);
}

TEST(JackpotClient, NobodyCanCountToTheNextJackpotGameOfANewWheel) {
    constexpr int LATEST = 30;  // by the master's default
    TrialWheel wheel;
    JackpotStation station(wheel.Address());
    EXPECT_LT(station.GetParam("J_GOLD_EVERY_MIN")->AsInteger(), LATEST);
}

TEST(JackpotClient, NoParameterIsAPrize) {
    TrialWheel wheel;
    Ask(wheel.Address(),
        "select RESULT from SET_PARAM('192.168.0.7', 'console', 'JACKPOT_OWED_CENTS', null, null, 11, null, "
        "'500000')");
    JackpotStation station(wheel.Address());
    EXPECT_EQ(station.Credits(), 0);
}

// Every wheel has a station 7.
TEST(JackpotClient, StationsOfTwoWheelsShareAServer) {
    TrialServer server;
    auto shared = server.Address();
    shared.Path += ".wheel";
    database::CreateOrUpdate(shared);
    const std::string otherName = "localhost" + shared.Server.substr(shared.Server.find('/'));
    JackpotStation first(shared, otherName);
    first.OpenBets(1);
    first.AwaitOffer();  // until then its connection is in use
    TGameDBSrv& jackpot = *first.Jackpot->JackpotDBSrv;
    std::string answer;
    jackpot.StartTransaction();
    ASSERT_EQ(jackpot.jBet("GOLD", "R1.Station7", {1, 100, " ", 1}, answer), 0);
    JackpotStation second(shared, otherName, {{"J_GOLD_GROUP_ID", "R2."}});
    EXPECT_EQ(jackpot.CommitTransaction(), 0) << "its connection was ended";
}
