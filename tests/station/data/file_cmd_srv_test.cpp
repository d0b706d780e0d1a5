#include "station/data/commands/file_cmd_srv.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "station/data/commands/command_file.h"
#include "tests/framework/test_application.h"
#include "tests/station/data/trial_screen.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/gui/idle_cabinet.h"
#include "tests/waiting.h"

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class LockedClient : public IdleGameClient {
public:
    static constexpr int COIN = 20;
    int LockClient(short code) override { return lock = code; }
    int UnlockClient() override {
        ++unlocks;
        return lock = 0;
    }
    int GetClientLock() override { return lock; }
    bool IsPayoutPossible() override { return lock != LOCK_OUT_OF_ORDER; }
    double CreditToMoney(long long credits) override { return credits / 10.0; }
    int Pay(int credits) { return RunJoinedSteps(credits); }
    int GetPlayerPayoutBalance(bool) override { return balance; }
    int GetClientPlayCredit() override { return balance - onTable; }
    int StartUnattendedPayOUT(int) override {
        if (GetClientPlayCredit() >= COIN)
            LockClient(LOCK_HANDPAY_PENDING);
        else if (GetClientPlayCredit() > 0)
            brix2::pApp->GenerateAction("PayoutBelowACoin");
        return 0;
    }
    int lock = 0;
    int unlocks = 0;
    int balance = 0;
    int onTable = 0;
};

class HandPays : public IdleAdminKeySystem {
public:
    int HandpayCommit() override {
        ++commits;
        return book ? book() : 0;
    }
    bool MayBePaidAlready() override { return IsInDoubt; }
    int commits = 0;
    std::function<int()> book;
    bool IsInDoubt = false;
};

// A folder in the place of a stick.
class TrialStick : public platform::UsbStick {
public:
    struct State {
        std::atomic<bool> isIn{false};
        std::atomic<bool> comesOff{true};
        std::atomic<int> mounts{0};
        int looks = 0;  // none while it is being read
    };
    explicit TrialStick(State& state) : state(state) {}
    bool IsInserted(const std::string&, const std::string&) override {
        ++state.looks;
        return state.isIn;
    }
    int Mount(const std::string&, const std::string&) override {
        ++state.mounts;
        return 0;
    }
    bool Unmount(const std::string&) override { return state.comesOff; }

private:
    State& state;
};

class FileCommandStation : public TrialStation {
public:
    FileCommandStation(const platform::DatabaseAddress& database, const TemporaryFolder& folder,
                       TrialStick::State& stick)
        : TrialStation(database, 7), screen(*this) {
        OutputToConsole = false;
        setenv("EXPORT_USB_KEY_MOUNT_POINT", folder.Path("stick").c_str(), 1);
        SetParam("OldGamesDir", folder.Path("games"));
        Client = Add<LockedClient>("GameClient1");
        GUI = Add<TrialGUI>("GUI1");
        Keys = Add<HandPays>("AdminKeySystem1");
        for (const char* action : {"SystemMessage", "RequestOpenAdminMenuWithFullAccess"})
            AddActionListener(action, this, &FileCommandStation::OnAction);
        Commands = new TFileCmdSrv(std::make_unique<TrialStick>(stick));
        EXPECT_EQ(Commands->Init(this, "FileCommandService1", brix2::LOAD_NOW), 0);
        LetLook();
    }

    void Pass(int seconds) {
        for (int i = 0; i < seconds; ++i) screen.Pass(1000);
        LetLook();
    }

    LockedClient* Client;
    TrialGUI* GUI;
    HandPays* Keys;
    TFileCmdSrv* Commands;
    std::vector<std::string> Actions;
    std::string Message;

private:
    template <class Module>
    Module* Add(const char* name) {
        auto* module = new Module;
        module->Init(this, name, nullptr);
        return module;
    }
    // The folder is asked on another thread, by real time.
    void LetLook() {
        while (Commands->Poll() == 1) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ProcessActions();
    }
    void OnAction(const std::string& name, intptr_t data, intptr_t) {
        Actions.push_back(name);
        if (name == "SystemMessage") Message = reinterpret_cast<TGUIMessageData*>(data)->getText();
    }

    TrialScreen screen;
};

class FileCommands : public testing::Test {
protected:
    FileCommands() {
        fs::create_directories(folder.Path("games/CMD"));
        fs::create_directories(folder.Path("stick"));
    }
    std::string Command(const std::string& name) { return folder.Path("games/CMD/" + name); }
    static void Write(const std::string& path, const std::string& text) { std::ofstream(path) << text; }

    StoppedClock clock;  // a slow disk fails no command
    TrialWheel wheel;
    TemporaryFolder folder;
    TrialStick::State stick;
};

}  // namespace

TEST_F(FileCommands, AreCarriedOutOnce) {
    Write(Command("from before the start"), "RESTART\n");
    FileCommandStation station(wheel.Address(), folder, stick);
    station.Pass(6);
    EXPECT_FALSE(fs::exists(Command("from before the start")));

    Write(Command("one of them; touch it"), "Lock\nUNLOCK\n");
    ASSERT_TRUE(SendCommandFile(folder.Path("games/CMD"), "SHOW_MESSAGEBOX Please wait"));
    station.Pass(11);
    EXPECT_EQ(station.Client->lock, LOCK_HANDPAY_REQUESTED);
    EXPECT_EQ(station.Client->unlocks, 0);
    EXPECT_THAT(station.Actions, ElementsAre("SystemMessage"));
    EXPECT_EQ(station.Message, " Please wait");
    EXPECT_TRUE(fs::is_empty(folder.Path("games/CMD")));
}

// Elsewhere an attendant is told so whether it was carried out.
TEST_F(FileCommands, TheirSenderSeesWhetherTheyWereTaken) {
    const std::string directory = folder.Path("games/CMD");
    const std::string beforeTheStart = SendWatchedCommandFile(directory, "LOCK");
    EXPECT_EQ(FateOfCommandFile(beforeTheStart), TCommandFate::WAITING);
    FileCommandStation station(wheel.Address(), folder, stick);
    EXPECT_EQ(FateOfCommandFile(beforeTheStart), TCommandFate::LOST);

    const std::string replaced = SendWatchedCommandFile(directory, "LOCK");
    const std::string withdrawn = SendWatchedCommandFile(directory, "LOCK");
    EXPECT_EQ(FateOfCommandFile(replaced), TCommandFate::LOST);
    EXPECT_TRUE(WithdrawCommandFile(withdrawn));
    station.Pass(6);
    EXPECT_EQ(station.Client->lock, LOCK_NONE);

    const std::string taken = SendWatchedCommandFile(directory, "LOCK");
    station.Pass(6);
    EXPECT_EQ(station.Client->lock, LOCK_HANDPAY_REQUESTED);
    EXPECT_FALSE(WithdrawCommandFile(taken));
    EXPECT_EQ(FateOfCommandFile(taken), TCommandFate::TAKEN);
    EXPECT_TRUE(fs::is_empty(directory));
}

TEST_F(FileCommands, WaitUntilTheirFileCanBeRemoved) {
    FileCommandStation station(wheel.Address(), folder, stick);
    fs::create_directories(Command(".command_file.taken/full"));
    Write(Command("a"), "UNLOCK");
    station.Pass(16);
    EXPECT_EQ(station.Client->unlocks, 0);
    fs::remove_all(Command(".command_file.taken"));
    station.Pass(16);
    EXPECT_EQ(station.Client->unlocks, 1);
}

TEST_F(FileCommands, OnlyComeFromRealFiles) {
    FileCommandStation station(wheel.Address(), folder, stick);
    Write(folder.Path("elsewhere"), "OPEN_ADMIN_MENU_ROOT_GRANTS");
    fs::create_symlink(folder.Path("elsewhere"), Command("link"));
    station.Pass(6);
    EXPECT_THAT(station.Actions, IsEmpty());
    EXPECT_TRUE(fs::exists(folder.Path("elsewhere")));
    EXPECT_FALSE(fs::exists(fs::symlink_status(Command("link"))));
}

TEST_F(FileCommands, OfAStickRunOnceForEachTimeItIsPutIn) {
    Write(folder.Path("stick/.roulette.cmd"), "UNLOCK\r\n");
    stick.isIn = true;
    stick.comesOff = false;
    const auto letLook = [&](FileCommandStation& station, int times) {
        const int looks = stick.looks + times;
        const auto hasLooked = [&] { return station.Pass(1), stick.looks >= looks; };
        EXPECT_TRUE(HoldsWithin(30, hasLooked, Sleeping(std::chrono::milliseconds(5))));
    };
    {
        FileCommandStation station(wheel.Address(), folder, stick);
        letLook(station, 4);
        EXPECT_EQ(station.Client->unlocks, 1);
    }
    // It was a restart, say, and the stick is still in.
    FileCommandStation station(wheel.Address(), folder, stick);
    letLook(station, 4);
    EXPECT_EQ(station.Client->unlocks, 0);
    EXPECT_EQ(stick.mounts, 2);
    stick.isIn = false;
    letLook(station, 1);
    stick.isIn = true;
    letLook(station, 4);
    EXPECT_EQ(station.Client->unlocks, 1);
}

// The update's script lasts for minutes, and may itself restart the station.
TEST_F(FileCommands, AStationEndsThoughAnUpdateHasTheStick) {
    const std::lock_guard update(platform::UsbStick::InUse);
    stick.isIn = true;
    FileCommandStation station(wheel.Address(), folder, stick);
    station.Pass(6);
    EXPECT_EQ(stick.mounts, 0);
}

// The hand pay of a commanded payout needs no attendant. Every other one does.
TEST_F(FileCommands, ConfirmNoOtherHandPay) {
    FileCommandStation station(wheel.Address(), folder, stick);
    const auto handPay = [&] {
        station.GenerateAction("DoHandpay");
        station.Pass(3);
    };
    const auto payOut = [&](int balance, int lock = LOCK_NONE) {
        station.Client->lock = lock;
        station.Client->balance = balance;
        ASSERT_TRUE(SendCommandFile(folder.Path("games/CMD"), "PAYOUT"));
        station.Pass(6);
    };
    payOut(0);
    handPay();
    EXPECT_EQ(station.Keys->commits, 0);
    payOut(100);
    handPay();
    EXPECT_EQ(station.Keys->commits, 1);
    handPay();
    EXPECT_EQ(station.Keys->commits, 1);
    for (const auto& [end, lock] : {std::pair{"OnErrorPayOUT", LOCK_HANDPAY_PENDING},
                                    {"OnPayIN", LOCK_NONE},
                                    {"OnClientUnlock", LOCK_NONE}}) {
        payOut(100);
        station.Client->lock = lock;
        station.GenerateAction(end);
        handPay();
        EXPECT_EQ(station.Keys->commits, 1) << end;
    }
    station.Client->onTable = 100;
    payOut(100, LOCK_HANDPAY_REQUESTED);
    handPay();
    EXPECT_EQ(station.Keys->commits, 1) << "locked, with all credits on the table";
}

// It would be paid twice, or from a station that is out of order.
TEST_F(FileCommands, PayNothingOutWhereOthersPayOrNobodyMay) {
    FileCommandStation station(wheel.Address(), folder, stick);
    auto& database = *station.FindModule<TGameDBSrv>("GameDBSrv1");
    station.Client->balance = 100;
    const auto send = [&](const std::string& command) {
        ASSERT_TRUE(SendCommandFile(folder.Path("games/CMD"), command));
        station.Pass(6);
    };
    for (const int lock : {LOCK_OUT_OF_ORDER, LOCK_TRANSACTION, LOCK_HOPPER}) {
        station.Client->lock = lock;
        send("PAYOUT");
        EXPECT_EQ(station.Client->lock, lock);
    }
    station.Client->lock = LOCK_NONE;
    const int64_t order = database.OrderPayout("192.168.0.7", "192.168.0.1");
    send(PayoutCommand(order));
    send("PAYOUT");
    station.GenerateAction("OnPayOUT");
    station.Pass(1);
    EXPECT_EQ(database.GetPayoutOrder("192.168.0.7")->State, TPayoutOrder::PAID_THERE) << "the one under way";
}

TEST_F(FileCommands, OutOfOrderCallsOffNoPayment) {
    FileCommandStation station(wheel.Address(), folder, stick);
    for (const int lock : {LOCK_TRANSACTION, LOCK_HANDPAY_PENDING, LOCK_BILL_ACCEPTOR_ERROR}) {
        station.Client->lock = lock;
        ASSERT_TRUE(SendCommandFile(folder.Path("games/CMD"), "OUT_OF_ORDER_LOCK"));
        station.Pass(6);
        EXPECT_EQ(station.Client->unlocks, lock == LOCK_BILL_ACCEPTOR_ERROR) << lock;
        EXPECT_EQ(station.GetParam("OUT_OF_ORDER")->AsInteger(), 1);
    }
}

// Elsewhere an attendant waits with the money in his hand.
TEST_F(FileCommands, APayoutOrderIsAnsweredWithWhatWasBookedForIt) {
    FileCommandStation station(wheel.Address(), folder, stick);
    auto& database = *station.FindModule<TGameDBSrv>("GameDBSrv1");
    const std::string address = "192.168.0.7";
    int64_t id = 0;
    const auto withdraw = [&] { database.EndPayoutOrder(address, id, TPayoutOrder::WITHDRAWN); };
    const auto handPay = [&] { station.GenerateAction("DoHandpay"); };
    const auto attendantComes = [&] { station.GUI->IsPayingOut = true; };
    const std::function<void()> nothing = [] {};
    const auto handPayWaits = [&] { station.Client->lock = LOCK_HANDPAY_PENDING; };
    const struct {
        const char* name;
        int balance;
        std::function<void()> beforeItIsRead, afterwards;
        TPayoutOrder::TState state;
        int cents;
        int lock;
    } cases[] = {
        {"by hand", 250, nothing, handPay, TPayoutOrder::DONE, 2500, LOCK_HANDPAY_PENDING},
        {"less than a coin", 15, nothing, nothing, TPayoutOrder::DONE, 150, LOCK_HANDPAY_PENDING},
        {"all is staked", 0, nothing, nothing, TPayoutOrder::DONE, 0, LOCK_NONE},
        {"by hand, as a coin still falls in", 250, nothing,
         [&] { handPay(), station.GenerateAction("OnPayIN"); }, TPayoutOrder::DONE, 2500,
         LOCK_HANDPAY_PENDING},
        {"by hand, as the hoppers waited for a coin and can't pay", 250, nothing,
         [&] { station.Client->lock = LOCK_HOPPER, station.GenerateAction("OnPayIN"), handPay(); },
         TPayoutOrder::DONE, 2500, LOCK_HOPPER},
        {"a hand pay that waits", 250, handPayWaits, nothing, TPayoutOrder::DONE, 2500, LOCK_HANDPAY_PENDING},
        {"by the hoppers", 250, nothing, [&] { station.GenerateAction("OnPayOUT"); },
         TPayoutOrder::PAID_THERE, 0, LOCK_HANDPAY_PENDING},
        {"withdrawn in time", 250, withdraw, handPay, TPayoutOrder::WITHDRAWN, 0, LOCK_NONE},
        {"withdrawn while it was paid", 250, nothing, [&] { handPay(), withdraw(); }, TPayoutOrder::WITHDRAWN,
         0, LOCK_NONE},
        {"an attendant pays it there", 250, attendantComes, handPay, TPayoutOrder::LEFT, 0, LOCK_NONE},
        {"one comes just before it is booked", 250, nothing, [&] { handPay(), attendantComes(); },
         TPayoutOrder::LEFT, 0, LOCK_HANDPAY_PENDING},
        {"an attendant may have paid it before a restart", 250, nothing,
         [&] { station.Keys->IsInDoubt = true, handPay(); }, TPayoutOrder::LEFT, 0, LOCK_HANDPAY_PENDING},
    };
    station.Keys->book = [&] {
        return database.InTransaction([&] { return station.Client->Pay(station.Client->balance); });
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        station.Client->lock = LOCK_NONE;
        station.Client->balance = test.balance;
        station.GUI->IsPayingOut = false;
        id = database.OrderPayout(address, "192.168.0.1");
        ASSERT_GT(id, 0);
        EXPECT_EQ(database.OrderPayout(address, "192.168.0.2"), 0) << "a second attendant";
        test.beforeItIsRead();
        for (int times = 0; times < 2; ++times) {
            ASSERT_TRUE(SendCommandFile(folder.Path("games/CMD"), PayoutCommand(id)));
            station.Pass(6);
            if (times == 0) test.afterwards();
            station.Pass(3);
        }
        const auto order = database.GetPayoutOrder(address);
        ASSERT_TRUE(order);
        EXPECT_EQ(order->State, test.state);
        EXPECT_EQ(order->PaidCents, test.cents);
        EXPECT_EQ(database.OrderPayout(address, "192.168.0.1") == 0, test.cents > 0) << "nobody was told";
        EXPECT_EQ(database.TellPayoutOrder(id, "192.168.0.1"), test.cents > 0);
        EXPECT_EQ(station.Client->lock, test.lock);
    }
}

TEST_F(FileCommands, AskForThePinThatTheyBring) {
    FileCommandStation station(wheel.Address(), folder, stick);
    ASSERT_TRUE(SendCommandFile(folder.Path("games/CMD"), "OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN 1234 yn"));
    station.Pass(6);
    EXPECT_EQ(station.GUI->AskedFor, "1234/yn");
}
