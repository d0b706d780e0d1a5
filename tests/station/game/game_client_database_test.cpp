#include <gtest/gtest.h>

#include <random>

#include "database/wheel_database.h"
#include "framework/action_names.h"
#include "link/game_phases.h"
#include "platform/database_statement.h"
#include "station/data/jackpot_client_object.h"
#include "station/game/counters/counter_system_object.h"
#include "station/game/keys/admin_key_system_object.h"
#include "tests/platform/trial_server.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/game/trial_game.h"

// The game client on the wheel's real database.

namespace {

struct TPlayingStation {
    TPlayingStation(const platform::DatabaseAddress& database, int number) : Station(database, number) {
        Station.Muted = true;
        for (const char* name : {"IS_DOUBLE_ZERO", "JACKPOT_AVAILABLE", "JACKPOT_ENABLE"})
            Station.SetParam(name, 1);
        const auto add = [&](brix2::TAppModule* module, const char* name) {
            module->Init(&Station, name, nullptr);
        };
        add(new TTrialMoneyAcceptor, "MoneyAcceptor1");
        add(new TTrialCabinet, "SystemDevices1");
        add(Counters, "CounterSystem1");
        add(new TLangMessages, "LangMessages1");
        add(Client, "GameClient1");
        add(Bets, "Bets1");
        Counters->Load(nullptr);
        Bets->Load(nullptr);
        Client->Load(nullptr);
        Client->_getClientCredit();
        add(new IdleBets, "GameSA1");
        add(Jackpot, "JackpotClient1");
        Jackpot->Load(nullptr);
    }
    // What of its last bet plays for the jackpot.
    std::string JackpotBet() {
        const auto entry = Station.Db->jGetEntry("GOLD", "R1.Station7");
        return !entry ? "unknown" : entry->GameId == 0 ? "none" : "game " + std::to_string(entry->GameId);
    }
    int64_t Credits() { return Station.Credits(CASHABLE) + Station.Credits(RESTRICTED); }
    void Bet(int game, std::mt19937& random) {
        PlaceBets(game, random);
        ASSERT_EQ(Client->SaveBets(), 0);
    }
    void PlaceBets(int game, std::mt19937& random) {
        Client->PrepareForBets();
        ASSERT_EQ(Client->RegisterClient(game), 0);
        Client->AllowBets();
        for (int chips = 0; chips < 12; ++chips)
            Client->AddBet(random() % BET_COLUMNS, random() % BET_ROWS, 1 + random() % 20);
        Client->DenyBets();
        ASSERT_GT(Client->GetClientBetCredit(), 0);
    }

    TTrialMaster::TState Master;
    TrialStation Station;  // owns the modules
    TCounterSystemObject* Counters = new TCounterSystemObject([](int, int) { return 0; });
    TBetsObject* Bets = new TBetsObject;
    TGameClientObject* Client = new TGameClientObject(std::make_unique<TTrialMaster>(Master));
    TJackpotClientObject* Jackpot = new TJackpotClientObject([] { return TJackpotNews{}; });
};

TEST(GameOnTheDatabase, AccountsAgreeAfterEveryGameAndAfterPowerCuts) {
    TrialWheel wheel;
    std::mt19937 random(7);
    auto station = std::make_unique<TPlayingStation>(wheel.Address(), 7);
    long restricted = 0, cashable = 0;
    ASSERT_EQ(station->Client->PayIN(MCID_KEY_PLAYABLE, 1.29, 1, &restricted, false), 0);
    ASSERT_EQ(station->Client->PayIN(MCID_KEY_CASHABLE, 50.15, 1, &cashable, false), 0);
    EXPECT_EQ(station->Credits(), 5144);

    int64_t expected = station->Credits();
    for (int game = 1; game <= 12; ++game) {
        station->Bet(game, random);
        const int stake = station->Client->GetClientBetCredit();
        expected -= stake;
        EXPECT_EQ(station->Credits(), expected);
        EXPECT_EQ(station->JackpotBet(), "game " + std::to_string(game));

        const int number = random() % 38;
        if (game % 3 != 0) {  // the power fails in every third game
            expected += station->Client->CalculateWins(number);
            EXPECT_EQ(station->Client->RecoverBets(), 1) << "what has won or lost plays no more";
        } else {
            station.reset();
            station = std::make_unique<TPlayingStation>(wheel.Address(), 7);
            EXPECT_EQ(station->Client->GetLastValidGameId(), game);
            if (game % 2 == 0) {
                EXPECT_EQ(station->Client->RestoreBetsCredit(false), 0);
                EXPECT_EQ(station->JackpotBet(), "none");
                EXPECT_EQ(station->Client->RestoreBetsCredit(false), 1)
                    << "a second time there is nothing to give back";
                expected += stake;
            } else {
                EXPECT_EQ(station->Client->RecoverBets(), 0);
                EXPECT_EQ(station->Client->GetClientBetCredit(), stake);
                expected += station->Client->CalculateWins(number);
            }
        }
        EXPECT_EQ(station->Credits(), expected) << "game " << game;
        EXPECT_EQ(station->Client->GetPlayerBalance(), expected) << "game " << game;
        ASSERT_EQ(station->Client->UnregisterClient(game), 0);
    }
    const int restrictedLeft = station->Client->GetClientRestrictedPlayableCredit();
    EXPECT_EQ(station->Client->PayOUT(MCID_KEY_CASHABLE, station->Client->GetClientCashableCredit(), 0), 0);
    EXPECT_EQ(station->Credits(), restrictedLeft);
    station.reset();
    EXPECT_EQ(database::CheckCredits(wheel.Address()), std::vector<std::string>{});
}

// Else one coin pays out a hundred.
TEST(GameOnTheDatabase, AStationThatKnowsAnOlderValueOfACreditMovesNoMoneyUntilItIsRestarted) {
    TrialWheel wheel;
    auto station = std::make_unique<TPlayingStation>(wheel.Address(), 7);
    const auto pay = [&] { return station->Client->PayOUT(MCID_KEY_CASHABLE, 10, 0); };
    const auto feed = [&](bool isInside) {
        return station->Client->PayIN(MCID_KEY_CASHABLE, 1, 1, nullptr, isInside);
    };
    ASSERT_EQ(feed(false), 0);
    station->Station.Db->_SetParam("192.168.0.0", "", "BILL_CREDIT_TO_CURRENCY", 1, "1", "", "", 14, false);

    EXPECT_LT(pay(), 0) << "before any poll";
    EXPECT_LT(feed(false), 0);
    EXPECT_EQ(feed(true), 0) << "a coin that lies inside is the player's all the same";
    EXPECT_EQ(station->Client->GetPlayerBalance(), 200);
    EXPECT_LT(station->Client->StartUnattendedPayOUT(-1), 0);
    station->Client->UnlockClient();
    EXPECT_EQ(station->Client->GetClientLock(), LOCK_OUT_OF_ORDER);

    station.reset();
    station = std::make_unique<TPlayingStation>(wheel.Address(), 7);
    EXPECT_EQ(station->Client->GetClientLock(), LOCK_NONE);
    EXPECT_EQ(feed(false), 0);
    EXPECT_EQ(pay(), 0);
}

// How often the station had waited for the database when its first transaction was stored.
struct TAnswersToCommit : TTransactionListener {
    TAnswersToCommit(const CutLine& line, TPlayingStation& station) : line(line), station(station) {
        station.Station.Db->TransactionListeners = {this};
    }
    void OnDbTransactionCommit() override {
        if (Count < 0) Count = line.Answers() - before;
        station.Counters->OnDbTransactionCommit();
    }
    void OnDbTransactionRollback() override { station.Counters->OnDbTransactionRollback(); }

    int Count = -1;

private:
    const CutLine& line;
    TPlayingStation& station;
    const int before = line.Answers();
};

TEST(GameOnTheDatabase, AStationOnASlowLineGetsItsBetsIn) {
    TrialServer server;
    auto direct = server.Address();
    direct.Path += ".wheel";
    database::CreateOrUpdate(direct);
    CutLine line(direct);
    TPlayingStation station(line.StationSide(), 7);
    auto* const keys = new TAdminKeySystemObject;
    (new IdleInputDevices)->Init(&station.Station, "HID1", nullptr);
    keys->Init(&station.Station, "AdminKeySystem1", brix2::LOAD_NOW);
    SDL_Event key{};
    key.type = SDL_KEYDOWN;
    key.key.keysym.sym = SDLK_F1;
    long credits = 0;
    ASSERT_EQ(station.Client->PayIN(MCID_KEY_PLAYABLE, 1.29, 1, &credits, false), 0);
    ASSERT_EQ(station.Client->PayIN(MCID_KEY_CASHABLE, 50.15, 1, &credits, false), 0);
    const auto master = [&](const std::string& text) {
        platform::DatabaseConnection connection(direct);
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement(transaction, text).Execute();
        transaction.Commit();
    };

    std::mt19937 random(7);
    int game = 0;
    for (const int delayMs : {0, 90, 150}) {
        master("insert into GAME_PHASE_DATA(GAME_ID) values (" + std::to_string(++game) + ")");
        line.DelayAnswers(0);
        station.PlaceBets(game, random);
        const int64_t expected = station.Credits() - station.Client->GetClientBetCredit();
        station.Master.Phase = WAITING_WIN_NUMBER_STATE;
        station.Station.GenerateAction(Action::SAEnterErrorOnlineSystemCommunicationError);
        station.Station.ProcessActions();
        EXPECT_FALSE(station.Client->AreBetsClosing()) << "nobody saves them, and the attendant comes";
        station.Station.GenerateAction(Action::SAExitErrorOnlineSystemCommunicationError);
        station.Station.ProcessActions();
        station.Client->LockClient(LOCK_HANDPAY_REQUESTED);
        EXPECT_TRUE(station.Client->AreBetsClosing()) << "a locked station saves them all the same";
        station.Client->UnlockClient();
        line.DelayAnswers(delayMs);
        master("update GAME_PHASE_DATA set GAME_P30_START = current_timestamp");
        TAnswersToCommit answers(line, station);
        keys->Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&key));
        EXPECT_EQ(station.Client->SaveBets(), 0);
        EXPECT_LE(answers.Count, 5);
        int before = line.Answers();
        station.Counters->OnMechanicalCounterTimer();  // which may come just as bets close
        EXPECT_LE(line.Answers() - before, 4);
        before = line.Answers();
        keys->Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&key));
        EXPECT_TRUE(keys->IsKeyAuthenticatedAtTheMoment());
        EXPECT_LE(line.Answers() - before, 4);
        keys->KeyOut();
        line.DelayAnswers(0);
        EXPECT_EQ(station.Credits(), expected) << delayMs << " ms";
        EXPECT_EQ(station.Station.Db->HasClientBets(station.Station.Address, game), 1) << delayMs << " ms";
        station.Client->CalculateWins(0);
        station.Client->UnregisterClient(game);
    }
    EXPECT_TRUE(database::CheckCredits(direct).empty());
}

TEST(GameOnTheDatabase, AStationIsLockedForAsLongAsAnotherHasItsNumber) {
    TrialWheel wheel;
    TPlayingStation station(wheel.Address(), 7);
    struct Twin : TGameDBSrvObject {
        Twin() { ModuleName = "GameDBSrv1"; }
    } twin;
    twin.ConnectionName = station.Station.Address;
    const auto address = wheel.Address();
    ASSERT_EQ(twin.DBConnect(address.Server, address.Path, address.User, address.Password), 0);
    platform::TakeOverClock();
    for (const int lock : {LOCK_OUT_OF_ORDER, LOCK_NONE}) {
        for (int poll = 0; poll < 2; ++poll) {
            platform::AdvanceClock(5000);
            station.Client->_getClientCredit();
        }
        EXPECT_EQ(station.Client->GetClientLock(), lock);
        twin.DBDisconnect();
    }
    platform::ReleaseClock();
}

}  // namespace
