#pragma once

#include <gmock/gmock.h>

#include "platform/database_statement.h"
#include "station/data/device_codes.h"
#include "station/devices/money_acceptor_object.h"
#include "station/game/counters/counter_system_object.h"
#include "tests/framework/test_application.h"
#include "tests/platform/trial_server.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/devices/simulated/money_setup.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/game/trial_game.h"
#include "tests/waiting.h"

// The money module with its real drivers, the real game client and counters, and a database server.
class TMoneyStation : public TrialStation {
public:
    TMoneyStation(const platform::DatabaseAddress& database, int number, const TemporaryFolder& folder)
        : TrialStation(database, number) {
        Muted = true;
        OutputToConsole = false;
        TLogManager::Init(folder.Path("log" + std::to_string(number)), false);
        SetParam("OldGamesDir", folder.Path("games"));
        SetParam("StateDir", folder.Path("own" + std::to_string(number)));
        const auto add = [&](brix2::TAppModule* module, const char* name) {
            module->Init(this, name, nullptr);
        };
        add(Cabinet, "SystemDevices1");
        add(new TLangMessages, "LangMessages1");
        add(new IdleGameSA, "GameSA1");
        (new TCounterSystemObject)->Init(this, "CounterSystem1", brix2::LOAD_NOW);
        add(Client, "GameClient1");
        add(Bets, "Bets1");
        add(Money, "MoneyAcceptor1");
        Bets->Load(nullptr);
        Client->Load(nullptr);
        Client->_getClientCredit();
        EXPECT_EQ(Money->Load(nullptr), 0);
        AddEventListener(Money);
        for (const char* action :
             {"DoHandpay", "BillStacked", "BillReturned", "CoinStacked", "TicketReturned"})
            AddActionListener(action, this, &TMoneyStation::Note);
        for (const char* action : {"TicketAcceptedNotConfirmed", "TicketStacked"})
            AddActionListener(action, this, &TMoneyStation::NoteText);
    }
    ~TMoneyStation() override { Money->Destroy(); }

    TTrialMaster::TState Master;
    TTrialCabinet* Cabinet = new TTrialCabinet;
    TBetsObject* Bets = new TBetsObject;
    TGameClient* Client = new TGameClientObject(std::make_unique<TTrialMaster>(Master));
    TMoneyAcceptor* Money = new TMoneyAcceptorObject;
    std::map<std::string, std::vector<intptr_t>> Heard;  // the data of each action
    std::vector<std::string> Tickets;

protected:
    int OnRequestValue(const std::string&, const std::string& name, std::string& value, std::string&,
                       std::string&) override {
        const TParamAnswer answer = Db->ReadParam(Address, name);
        value = answer.Text;
        return answer.Answered ? answer.Found : -1;
    }

private:
    void Note(const std::string& action, intptr_t data, intptr_t) { Heard[action].push_back(data); }
    void NoteText(const std::string& action, intptr_t data, intptr_t) {
        Tickets.push_back(action + " " + reinterpret_cast<const char*>(data));
    }
};

// Each case of a table takes a station with a new number. All clocks run fast.
class MoneyTest : public testing::Test {
protected:
    static constexpr int SPEED = 5;

    MoneyTest() {
        TDeviceClock::SetSpeed(SPEED);
        address.Path = stationsLine.Path = wheel.Address().Path;
        for (const std::string& statement : money_setup::Statements()) Sql(statement);
    }
    ~MoneyTest() override {
        station.reset();
        EXPECT_THAT(database::CheckCredits(address), testing::IsEmpty());
        TDeviceClock::SetSpeed(1);
    }

    void NextStation() {
        station.reset();
        ++number;
    }
    std::string Ip() const { return "192.168.0." + std::to_string(number); }
    void Set(const std::string& name, int value) {
        Sql(money_setup::Parameter(Ip(), name, value, std::to_string(value)));
    }

    template <class Device>
    std::unique_ptr<Device> Attach(int type) {
        const std::string kind = HasAllBits(type, DEVCLASS_COINS) ? "COIN_SYS" : "BILL_ACC";
        auto device = std::make_unique<TPlugged<Device>>(folder.Path(kind + std::to_string(number)));
        Set(kind + "_TYPE", type);
        Sql(money_setup::Parameter(Ip(), kind + "_PORT", 0, device->Port()));
        return device;
    }

    // A station that ran has lost its power: it books nothing any more.
    void Start() {
        station.reset();
        station = std::make_unique<TMoneyStation>(stationsLine, number, folder);
    }

    template <class Condition>
    bool Eventually(Condition condition) {
        const auto holdsNow = [&] {
            Pump();
            return condition();
        };
        return HoldsWithin(40, holdsNow, Sleeping(std::chrono::milliseconds(3)));
    }
    void Linger(int ms) {
        const TStopwatch watch;
        Eventually([&] { return watch.Ms() >= ms; });
    }
    void Pump() {
        const int64_t now = TDeviceClock::NowMs();
        platform::AdvanceClock(static_cast<uint32_t>(now - std::exchange(pumped, now)));
        if (!station) return;
        while (station->ProcessNextEvent()) {
        }
        station->Poll();
    }

    int64_t Sql(const std::string& text) {
        platform::DatabaseConnection connection(address);
        connection.Connect();
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, text);
        statement.Execute();
        const int64_t first = !statement.Columns().empty() && statement.Fetch() ? statement.Integer(0) : 0;
        transaction.Commit();
        return first;
    }
    int64_t Counter(int id) {
        return Sql("select RES_COUNTER_VALUE from GET_DIGITAL_CNT('" + Ip() + "', " + std::to_string(id) +
                   ")");
    }
    int64_t Recorded(const std::string& condition) {
        return Sql("select coalesce(sum(MON_CREDIT_VALUE), 0) from MONETARY where CLIENT_IP = '" + Ip() +
                   "' and " + condition);
    }
    std::string Log() { return TemporaryFolder::Content(folder.Path("log" + std::to_string(number))); }
    bool Logged(const std::string& text) {
        return Eventually([&] { return Log().find(text) != std::string::npos; });
    }
    TMoneyAcceptor& Money() { return *station->Money; }
    TGameClient& Client() { return *station->Client; }

    StoppedClock clock;
    TemporaryFolder folder;
    TrialWheel wheel;
    TrialServer server;
    platform::DatabaseAddress address = server.Address(), stationsLine = address;
    int number = 1;
    int64_t pumped = TDeviceClock::NowMs();
    std::unique_ptr<TMoneyStation> station;
};
