#pragma once

#include <set>

#include "platform/database_statement.h"
#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv_object.h"
#include "station/data/jackpot_client.h"
#include "station/data/lang_messages.h"
#include "station/game/application/roulette_client.h"
#include "station/game/counters/counter_system_object.h"
#include "station/setup/common/settings_panel.h"
#include "tests/database/trial_wheel.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/gui/idle_cabinet.h"
#include "tests/station/gui/trial_window.h"

constexpr char THIS_STATION[] = "192.168.0.7";
constexpr char ALL_STATIONS[] = "192.168.0.0";
constexpr char THE_MASTER[] = "192.168.0.254";

using TLines = std::vector<std::string>;

// The cabinet around the panels. What they ask of it is noted in one list.
struct TTrialCabinet {
    struct TKeys : IdleAdminKeySystem {
        using IdleAdminKeySystem::KeyHasPermissionFor;
        bool KeyHasPermissionFor(int right, int) override { return !Rights || Rights->count(right) != 0; }
        std::optional<std::set<int>> Rights;  // all without a list
    };
    struct TDoors : IdleSystemDevices {
        int GetDoorStatus(bool) override { return Open; }
        int Open = 0;
    };
    struct TClient : IdleGameClient {
        double CreditToMoney(long long credits) override { return static_cast<double>(credits) / 100; }
        long long MoneyToCredit(double money) override { return static_cast<long long>(money * 100 + 0.5); }
    };
    struct TMoney : IdleMoneyAcceptor {
        explicit TMoney(TLines& calls) : calls(calls) {}
        bool IsCoinConnected() override { return true; }
        bool IsBillAcceptorConnected() override { return true; }
        bool IsBillRecyclerCommunicationOK() override { return true; }
        int GetBillRecyclerBillsAvailableToPayout() override { return BillsInStore; }
        std::string getBillAcceptorStatus() override { return BillStatus; }
        bool BillRecyclerEmptyStoreToCashbox() override { return calls.push_back("empty"), false; }
        bool isTestMode() override { return Refilling; }
        bool setTestMode(bool on) override { return calls.push_back("refill"), Refilling = on; }
        bool DisableTestMode() override { return Refilling = false; }
        bool IsTicketPrinterConnected() override { return HasPrinter; }
        bool IsTicketPrinterReady() override { return true; }
        bool PrintTicket(const TTicketTexts& texts) override { return calls.push_back(texts.Kind), true; }
        int PrintLastTicket() override { return -3; }
        TLines& calls;
        bool Refilling = false;
        bool HasPrinter = false;
        int BillsInStore = 12;
        std::string BillStatus = "Ready";
    };
    struct TJackpot : TJackpotClient {
        explicit TJackpot(TLines& calls) : calls(calls) {}
        int Load(void*) override { return 0; }
        int Unload() override { return 0; }
        std::string getStatus() override { return "ACTIVE"; }
        bool isJackpotEnabled() override { return true; }
        int JackpotReset() override { return Note("reset") < 0 ? -1 : ResetResult; }
        int jSetToValue(int64_t cents) override { return Note("set " + std::to_string(cents)); }
        int jOnOff(bool on) override { return Note(on ? "on" : "off"); }
        int64_t getPotValueCents() override { return 123456; }
        int64_t getReloadPotValueCents() override { return 500; }
        int Note(const std::string& call) {
            platform::AdvanceClock(500);  // its server may be another wheel's
            return calls.push_back(call), Result;
        }
        TLines& calls;
        int Result = 0;
        int ResetResult = 0;
    };

    TLines Calls;
    // The application's.
    TKeys* const Keys = new TKeys;
    TDoors* const Doors = new TDoors;
    TClient* const Client = new TClient;
    TMoney* const Money = new TMoney(Calls);
    TJackpot* const Jackpot = new TJackpot(Calls);
};

// As much of a station as the setup panels need, over a wheel's database and at a real window.
class TOperatedStation : public TRouletteClient, public TTrialCabinet {
public:
    explicit TOperatedStation(const platform::DatabaseAddress& database) : database(database) {
        OutputToConsole = false;
        TLogManager::Init((TrialFolder::Path() / "station.log").string(), false);
        pRouletteClient = this;
        for (const auto& [name, value] : std::map<std::string, std::string>{{"ClientIP", THIS_STATION},
                                                                            {"RouletteIP", ALL_STATIONS},
                                                                            {"MasterIP", THE_MASTER},
                                                                            {"PLAYSTATION_NUMBER", "7"},
                                                                            {"ScreenW", "1280"},
                                                                            {"FONT_SZ_MSG_BOX", "18"},
                                                                            {"DBServer", database.Server},
                                                                            {"DBPath", database.Path},
                                                                            {"DBUser", database.User},
                                                                            {"DBPass", database.Password}})
            SetParam(name, value);
        Db->Init(this, "GameDBSrv1", brix2::LOAD_NOW);
        isConnected = true;
        Keys->Init(this, "AdminKeySystem1", nullptr);
        Doors->Init(this, "SystemDevices1", nullptr);
        Client->Init(this, "GameClient1", nullptr);
        Money->Init(this, "MoneyAcceptor1", nullptr);
        Jackpot->Init(this, "JackpotClient1", nullptr);
        (new TLangMessages)->Init(this, "LangMessages1", brix2::LOAD_NOW);
        Counters->Init(this, "CounterSystem1", brix2::LOAD_NOW);
        Pilot->Init(this, "DBPilot1", brix2::LOAD_NOW);
        Window = std::make_unique<TTrialWindow>(this);
        Window->panel->setTabInEnabled(false);
        gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", 15));
    }
    ~TOperatedStation() override {
        Window.reset();
        TLogManager::Destroy();
        isConnected = false;
        while (!Modules().empty()) Modules().back()->Destroy();
        pRouletteClient = nullptr;
    }
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
    int getFPS() override { return 0; }

    template <class Panel>
    Panel& Open() {
        auto* panel = new Panel(Window->panel, 231, 157, 820, 710);
        panel->Show();
        Window->Frame();
        return *panel;
    }

    // Over a connection of its own, as another program would see it. The columns have "|" between them.
    TLines Sql(const std::string& text, const std::vector<platform::DatabaseValue>& values = {}) {
        if (!observer.IsConnected()) observer.Connect();
        platform::DatabaseTransaction transaction(observer);
        platform::DatabaseStatement statement(transaction, text);
        statement.ExecuteWith(values);
        TLines rows;
        while (!statement.Columns().empty() && statement.Fetch()) {
            rows.push_back(statement.Text(0));
            for (size_t i = 1; i < statement.Columns().size(); ++i) rows.back() += "|" + statement.Text(i);
        }
        transaction.Commit();
        return rows;
    }
    // Triggers and tables change while nobody else is connected: the engine may die of it when one is in use.
    void Redefine(const std::vector<std::string>& texts) {
        Db->DBDisconnect();  // it comes back by itself
        Pilot->dbDisconnect();
        for (const std::string& text : texts) Sql(text);
        Pilot->dbConnect();
    }
    void Store(const std::string& owner, const std::string& name, const platform::DatabaseValue& number,
               const platform::DatabaseValue& text) {
        Sql("update or insert into CONFIGURATION(ATTR_NAME, CLIENT_IP, NUM_VALUE, STR_VALUE, LAST_CHANGE) "
            "values (?, ?, ?, ?, current_timestamp) matching (ATTR_NAME, CLIENT_IP)",
            {name, owner, number, text});
    }
    void Store(const std::string& owner, const std::map<std::string, int64_t>& numbers) {
        for (const auto& [name, number] : numbers) Store(owner, name, number, std::to_string(number));
    }
    // "number|text" of the owner's own row.
    std::string Row(const std::string& owner, const std::string& name) {
        const TLines rows =
            Sql("select NUM_VALUE, STR_VALUE from CONFIGURATION where CLIENT_IP = ? and ATTR_NAME = ?",
                {owner, name});
        return rows.empty() ? "none" : rows.front();
    }
    TLines Settings() {
        return Sql(
            "select CLIENT_IP || ' ' || ATTR_NAME, NUM_VALUE, STR_VALUE from CONFIGURATION "
            "where ATTR_NAME not starting with 'LAST_LOADED' order by 1");
    }
    TLines Conversion() {
        return Sql(
            "select MON_C_ID, cast(MON_C_COEFFICIENT as numeric(18,2)), MON_DESCRIPTION, "
            "cast(MON_VALUE as numeric(18,2)), MON_CREDIT_TYPE from MONETARY_CONVERSION order by 1");
    }

    TGameDBSrvObject* const Db = new TGameDBSrvObject;
    TDBPilot* const Pilot = new TDBPilot;
    TCounterSystemObject* const Counters = new TCounterSystemObject([](int, int) { return 0; });
    std::unique_ptr<TTrialWindow> Window;
    TLines OperatorLog;

private:
    int OnRequestValue(const std::string&, const std::string& name, std::string& value, std::string&,
                       std::string&) override {
        if (!isConnected) return 0;
        const TParamAnswer answer = Db->ReadParam(THIS_STATION, name);
        value = answer.Text;
        return answer.Answered ? answer.Found : -1;
    }
    int OnStoreValue(const std::string& owner, const std::string& name, const std::string& value,
                     const std::string&, const std::string&, bool) override {
        return Db->_SetParam(owner.empty() ? THIS_STATION : owner, "test", name, std::nullopt, value.c_str(),
                             "", "", 11, true);
    }
    void OnWriteLog(const brix2::TLogEntry& entry, int) override {
        if (entry.LogType == (brix2::LS_OPERATOR_ACTIVITY | brix2::LT_INFO))
            OperatorLog.push_back(entry.Line);
    }

    const platform::DatabaseAddress database;
    platform::DatabaseConnection observer{database};
    bool isConnected = false;
};

// What the operator sees of a panel.
class TPanelReader : public TSetupBase {
public:
    static std::string Message(TSetupBase& panel) {
        TMessageBox& box = *(panel.*&TPanelReader::pMessageBox);
        if (!box.isVisible()) return "";
        const auto line = [&box](int row) { return box.GetCell(0, row)->getCaption(); };
        return line(1) + "|" + line(2) + "|" + line(3);
    }
    static const auto& Parameters(TSetupBase& panel) { return panel.*&TPanelReader::Params; }
};

inline std::string Message(TSetupBase& panel) {
    return TPanelReader::Message(panel);
}

template <class Child>
std::vector<Child*> ChildrenOf(TStyleContainer& panel) {
    std::vector<Child*> found;
    for (gcn::Widget* child : panel.Children())
        if (auto* wanted = dynamic_cast<Child*>(child)) found.push_back(wanted);
    return found;
}

inline bool Reads(TSetupBase& panel, const std::string& text) {
    for (const TStyleLabel* label : ChildrenOf<TStyleLabel>(panel))
        if (label->isVisible() && label->getCaption().find(text) != std::string::npos) return true;
    return false;
}

// A key of the cabinet.
inline void Key(TSetupBase& panel, const std::string& eventId) {
    panel.Receive(eventId, nullptr);
}

// Steps the selector as the operator does, so only to what it offers.
inline void Choose(TParamSlideValue& selector, const std::string& value) {
    for (int steps = 0; steps <= selector.Count() && (selector.IsBlank() || selector.GetstrValue() != value);
         ++steps)
        selector.action("btnBlack", nullptr);
    EXPECT_EQ(selector.GetstrValue(), value) << selector.Param().Name;
}

class SetupTest : public testing::Test {
protected:
    TrialWheel wheel;
    TOperatedStation station{wheel.Address()};
    TTrialWindow& window = *station.Window;
};
