#include <gmock/gmock.h>

#include "station/data/device_codes.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/devices/simulated/money_setup.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_ict.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/trial_casino.h"
#include "tests/system/trial_pointer.h"

using namespace money_setup;

namespace {

constexpr int CASHABLE = 11;
constexpr int PATIENCE_S = 150;

// Real stations with simulated money devices.
class MoneyTable : public testing::Test {
protected:
    struct TCabinet {
        std::unique_ptr<TSimulatedCoinBoard> Board;
        std::unique_ptr<TSimulatedBillAcceptor> Validator;
        TSimulatedBillAcceptor& Bills() const { return Validator ? *Validator : *Board; }
        int Paid(int payer) const { return Board->Paid(payer) * PAYER_CENTS[payer]; }
    };

    explicit MoneyTable(const std::string& program = BUILD_DIR "/kv7") : casino(program) {
        for (const std::string& statement : Statements()) casino.Sql(statement);
        casino.stationSettings["TRIAL_MONEY"] = "0";
    }
    ~MoneyTable() override {
        if (!HasFailure()) return;
        for (const Program& station : casino.stations) {
            const std::string told = station.Output();
            std::printf("--- a station\n%s\n",
                        told.substr(told.size() - std::min<size_t>(told.size(), 4000)).c_str());
        }
    }

    template <class Device>
    std::unique_ptr<Device> Attach(const std::string& kind, int type) {
        const std::string ip = casino.Ip(cabinets.size());
        auto device = std::make_unique<TPlugged<Device>>((casino.folder / (kind + ip)).string());
        casino.Set(ip, kind + "_TYPE", type);
        casino.Set(ip, kind + "_PORT", 0, device->Port());
        return device;
    }
    void AddStation(int validator) {
        TCabinet cabinet{Attach<TSimulatedCoinBoard>("COIN_SYS", DEVICE_COIN_BOARD), nullptr};
        if (validator == DEVICE_ID003) cabinet.Validator = Attach<TSimulatedId003>("BILL_ACC", validator);
        if (validator == DEVICE_ICT) cabinet.Validator = Attach<TSimulatedIct>("BILL_ACC", validator);
        cabinets.push_back(std::move(cabinet));
        casino.AddStation();
    }

    template <class Condition>
    static bool Eventually(Condition condition) {
        return TrialCasino::WaitFor(condition, PATIENCE_S);
    }
    bool Said(size_t station, const std::string& text, int times = 1) {
        return Eventually([&] { return casino.stations[station].Count(text) >= times; });
    }
    // One that still starts leaves a bill waiting, which may go back.
    bool Insert(size_t station, int type) {
        return Said(station, "Bets are allowed.") &&
               Eventually([&] { return cabinets[station].Bills().InsertBill(type); });
    }
    bool BalanceBecomes(size_t station, int credits) {
        return Eventually([&] { return casino.Counter(station, CASHABLE) == credits; });
    }
    void Order(size_t station, const std::string& command) {
        const auto home = casino.folder / ("station" + std::to_string(station + 1));
        std::filesystem::create_directories(home / "CMD");
        std::ofstream(home / "order") << command << "\n";
        std::filesystem::rename(home / "order", home / "CMD" / "order");
    }
    int64_t Recorded(size_t station, const std::string& condition) {
        return casino.Sql("select coalesce(sum(MON_CREDIT_VALUE), 0) from MONETARY where CLIENT_IP = '" +
                          casino.Ip(station) + "' and " + condition)[0][0];
    }
    void ExpectCleanBooks() { EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty()); }

    std::vector<TCabinet> cabinets;
    TrialCasino casino;
};

class MoneyEvening : public MoneyTable {
protected:
    MoneyEvening() : MoneyTable(BUILD_DIR "/played-station") {}
};

TEST_F(MoneyEvening, OnBadLinesTheBooksEqualWhatTheDevicesTookAndPaid) {
    constexpr int CASH_OUTS = 3, WORTH_IT = 3000;
    for (const int validator : {DEVICE_ID003, DEVICE_ICT, 0, 0}) {
        AddStation(validator);
        if (cabinets.size() == 3) cabinets.back().Board->StackUnasked();
        cabinets.back().Board->SetStock(2, 1000);  // no attendant comes to refill it
        cabinets.back().Board->SetFaults({10, 10, 10});
        cabinets.back().Bills().SetFaults({10, 10, 10});
    }

    // Each player feeds whatever the machine takes, at any moment of the game.
    std::mt19937 chance(13);
    std::vector<int> ordered(cabinets.size());
    const auto play = [&](size_t i) {
        Program& station = casino.stations[i];
        // They end when the last coin has fallen, or at once in an error of the game.
        const int cashOuts =
            station.Count("Unlocking client from lock 7") + station.Count("This one is not carried out.");
        if (cashOuts >= CASH_OUTS && cabinets[i].Paid(2) + cabinets[i].Paid(3) > 0) return true;
        if (station.Count("@SAOpenBetsEnter") == 0) return false;
        if (cashOuts < ordered[i] || casino.Counter(i, CASHABLE) < WORTH_IT) {
            cabinets[i].Bills().InsertBill(1 + chance() % 3);
            cabinets[i].Board->InsertCoin(3 + chance() % 4);
        } else if (station.Count("@ClientAfterBet") > 0) {
            Order(i, "PAYOUT");
            ++ordered[i];
        }
        return false;
    };
    ASSERT_TRUE(casino.WaitFor(
        [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(700));
            bool done = true;
            for (size_t i = 0; i < cabinets.size(); ++i) done &= play(i);
            return done;
        },
        300))
        << "cash-outs ordered: " << testing::PrintToString(ordered);
    ASSERT_TRUE(casino.Close());

    for (size_t i = 0; i < cabinets.size(); ++i) {
        SCOPED_TRACE("station " + std::to_string(i + 1));
        const TCabinet& cabinet = cabinets[i];
        ASSERT_TRUE(Eventually([&] { return cabinet.Board->InsertCoin(5); })) << "it is free at the end";
        ASSERT_TRUE(
            Said(i, "Coin accepted and assigned", static_cast<int>(cabinet.Board->TakenCoins().size())));
        int bills = 0, coins = 0, won = 0;
        for (const int type : cabinet.Bills().StackedBills()) bills += BILL_CENTS[type];
        for (const int channel : cabinet.Board->TakenCoins()) coins += COIN_CENTS[channel];
        for (const auto& game : casino.Games(i)) won += game.Won + game.Returned - game.Staked;
        const int hoppers = cabinet.Paid(1) + cabinet.Paid(2), paid = hoppers + cabinet.Paid(3);
        EXPECT_EQ(casino.stations[i].Count("Can not pay via hopper"), 0);
        EXPECT_EQ(Recorded(i, "MON_OPERATION_TYPE = 'IN' and CONFIRMED = 1"), bills + coins);
        EXPECT_EQ(Recorded(i, "MON_OPERATION_TYPE = 'OUT'"), paid);
        const std::pair<int, size_t> counters[] = {{51, bills + coins},
                                                   {52, paid},
                                                   {320, cabinet.Bills().StackedBills().size()},
                                                   {322, bills},
                                                   {324, cabinet.Paid(3)},
                                                   {400, coins},
                                                   {401, hoppers},
                                                   {402, cabinet.Board->TakenCoins().size()},
                                                   {CASHABLE, bills + coins + won - paid}};
        for (const auto& [id, value] : counters)
            EXPECT_EQ(casino.Counter(i, id), static_cast<int64_t>(value)) << id;
    }
    ExpectCleanBooks();
}

TEST_F(MoneyTable, MoneyOnItsWayOutlivesCablePowerAndDatabase) {
    enum { CABLE, VALIDATOR, STATION, PAYING_STATION, STATIONS };
    for (int i = 0; i < STATIONS; ++i) AddStation(i == PAYING_STATION ? 0 : DEVICE_ID003);
    for (int i = 0; i < STATIONS; ++i) ASSERT_TRUE(Said(i, "Bets are allowed."));
    const auto bills = [&](size_t i) -> TSimulatedBillAcceptor& { return cabinets[i].Bills(); };

    bills(CABLE).At(EBillStep::Stacking, [&] { bills(CABLE).Unplug(); });
    bills(VALIDATOR).At(EBillStep::Stacking, [&] { bills(VALIDATOR).SetPower(false); });
    bills(STATION).At(EBillStep::Stacked, [&] { casino.stations[STATION].Signal(SIGKILL); });
    cabinets[PAYING_STATION].Board->OnCommand(
        0x94, [&] { return casino.stations[PAYING_STATION].Signal(SIGKILL), 0; });
    for (int i = 0; i < STATIONS; ++i) ASSERT_TRUE(Insert(i, 3));
    ASSERT_TRUE(BalanceBecomes(PAYING_STATION, 2000));
    Order(PAYING_STATION, "PAYOUT");
    for (const int i : {STATION, PAYING_STATION}) {
        ASSERT_TRUE(casino.stations[i].Wait(std::chrono::seconds(PATIENCE_S)));
        casino.StartStation(i);
    }
    ASSERT_TRUE(Said(CABLE, "Bill acceptor COMMUNICATION ERROR"));
    bills(CABLE).Plug();
    bills(VALIDATOR).SetPower(true);
    EXPECT_TRUE(BalanceBecomes(CABLE, 2000));
    EXPECT_TRUE(BalanceBecomes(VALIDATOR, 2000));

    EXPECT_TRUE(Said(PAYING_STATION, "By the board's count the player has 2"));
    EXPECT_TRUE(BalanceBecomes(PAYING_STATION, 0));
    EXPECT_TRUE(Said(PAYING_STATION, "Unlocking client from lock 7"));

    EXPECT_TRUE(BalanceBecomes(STATION, 2000)) << "the validator has waited for its answer";
    ASSERT_TRUE(Said(STATION, "Device initialized!", 2));
    bills(STATION).At(EBillStep::Stacking, [&] { casino.server.Kill(); });
    ASSERT_TRUE(Insert(STATION, 1));
    ASSERT_TRUE(Said(STATION, "Can not confirm bill"));
    casino.server.Start();
    ASSERT_TRUE(Said(STATION, "Bill confirmed", 2));
    EXPECT_EQ(casino.Counter(STATION, CASHABLE), 2500);
    EXPECT_EQ(Recorded(STATION, "CONFIRMED = 0"), 0);
    for (const int i : {CABLE, VALIDATOR}) EXPECT_EQ(Recorded(i, "1 = 1"), 2000);
    ExpectCleanBooks();
}

// And whoever unlocks the station meanwhile.
TEST_F(MoneyTable, ACashOutIsBookedWhateverIsPulledJustAfterIt) {
    enum { CABLE, BOARD, STATION, NETWORK, STATIONS };
    constexpr std::chrono::seconds UNTIL_NOTICED{6};
    CutLine network(casino.address);
    for (int i = 0; i < STATIONS; ++i) {
        if (i == NETWORK) casino.stationSettings["DB_SRV"] = network.StationSide().Server;
        AddStation(0);
    }
    casino.stationSettings.erase("DB_SRV");
    const auto pull = [&](int what) {
        TSimulatedCoinBoard& board = *cabinets[what].Board;
        if (what == CABLE) board.SetSilent(true);
        if (what == BOARD) board.SetPower(false);
        if (what == STATION) casino.stations[STATION].Kill();
        if (what == NETWORK) network.CutAfter(0);
    };
    int taken = 0;
    const auto isNoted = [&](int i) {
        return casino.Sql(
                   "select count(*) from CONFIGURATION where ATTR_NAME starting with "
                   "'PAYOUT_UNSETTLED' and NUM_VALUE <> 0 and CLIENT_IP = '" +
                   casino.Ip(i) + "'")[0][0] != 0;
    };
    const auto paidBy = [&](int i) {
        return cabinets[i].Paid(1) + cabinets[i].Paid(2) + cabinets[i].Paid(3);
    };
    // A board takes bills on while its station has no power, so that alone says nothing.
    const auto isBooked = [&](int i) {
        return !isNoted(i) && casino.Counter(i, CASHABLE) == taken - paidBy(i);
    };
    for (const auto& [delay, payer] : {std::pair{0, 3}, {40, 2}, {80, 3}, {120, 2}}) {
        SCOPED_TRACE(std::to_string(delay) + " ms after the order was noted");
        for (const TCabinet& cabinet : cabinets) cabinet.Board->SetStock(3, payer == 3 ? 100 : 0);
        for (int i = 0; i < STATIONS; ++i) ASSERT_TRUE(Insert(i, 3)) << i;
        taken += BILL_CENTS[3];
        for (int i = 0; i < STATIONS; ++i) ASSERT_TRUE(Eventually([&] { return isBooked(i); })) << i;

        for (int i = 0; i < STATIONS; ++i) {
            const int before = casino.stations[i].Count("starting unattended payout"), paid = paidBy(i);
            Order(i, "PAYOUT");
            ASSERT_TRUE(Said(i, "starting unattended payout", before + 1)) << i;
            // A slow server answers when the note has already gone.
            ASSERT_TRUE(HoldsWithin(
                20, [&] { return isNoted(i) || paidBy(i) > paid; }, Sleeping(std::chrono::milliseconds(5))));
            std::this_thread::sleep_for(std::chrono::milliseconds(delay));
            pull(i);
        }
        std::this_thread::sleep_for(UNTIL_NOTICED);
        cabinets[CABLE].Board->SetSilent(false);
        cabinets[BOARD].Board->SetPower(true);
        const int openings = casino.stations[STATION].Count("Bets are allowed.");
        casino.StartStation(STATION);
        network.Heal();
        for (int i = 0; i < STATIONS; ++i) {
            EXPECT_TRUE(Eventually([&] {
                Order(i, "UNLOCK");
                std::this_thread::sleep_for(std::chrono::milliseconds(500));
                return cabinets[i].Bills().IsTakingBills() && isBooked(i);
            })) << i
                << " has " << casino.Counter(i, CASHABLE);
        }
        ASSERT_TRUE(Said(STATION, "Bets are allowed.", openings + 1)) << "it takes the next bill";
    }
    for (const int payer : {2, 3}) {
        int paid = 0;
        for (const TCabinet& cabinet : cabinets) paid += cabinet.Paid(payer);
        EXPECT_GT(paid, 0) << payer;
    }
    ExpectCleanBooks();
}

TEST_F(MoneyTable, WhatABoardStillOwedInAPowerCutIsNotForgotten) {
    enum { EXCHANGED, FORGETFUL, STATIONS };
    for (int i = 0; i < STATIONS; ++i) AddStation(0);
    for (int i = 0; i < STATIONS; ++i) {
        TSimulatedCoinBoard& board = *cabinets[i].Board;
        ASSERT_TRUE(Said(i, "Bets are allowed."));
        board.SetStock(2, 1);
        board.SetStock(3, 0);
        ASSERT_TRUE(Insert(i, 3));
        ASSERT_TRUE(BalanceBecomes(i, 2000));
        Order(i, "PAYOUT");
        ASSERT_TRUE(Said(i, "Hopper(2) empty"));
        std::this_thread::sleep_for(std::chrono::seconds(2));
        casino.stations[i].Kill();
        board.SetPower(false);
        i == EXCHANGED ? board.LoseMemory() : board.ForgetWhatIsToPay();
    }
    casino.StartStation(EXCHANGED);
    cabinets[EXCHANGED].Board->SetPower(true);
    // The other board is still away when its station looks for it.
    const auto root = casino.folder / "searched";
    std::filesystem::create_directories(root / "dev");
    std::filesystem::create_symlink(cabinets[FORGETFUL].Board->Port(), root / "dev/ttyUSB0");
    casino.Set(casino.Ip(FORGETFUL), "COIN_SYS_PORT", 0, "AUTO");
    casino.stationSettings["INSTALL_ROOT"] = root.string();
    casino.StartStation(FORGETFUL);
    ASSERT_TRUE(Said(FORGETFUL, "zelbo: AUTOCONFIG FAILED!"));
    cabinets[FORGETFUL].Board->SetPower(true);

    EXPECT_TRUE(Said(EXCHANGED, "Nothing tells whether the player has Hoper2: 9 coins (18.00"));
    EXPECT_TRUE(Said(FORGETFUL, "Entering HANDPAY MODE"));
    EXPECT_EQ(casino.Counter(FORGETFUL, CASHABLE), 1800);
    EXPECT_EQ(casino.Counter(FORGETFUL, 401), 200);
    ExpectCleanBooks();
}

TEST_F(MoneyTable, BooksAndStackerAgreeWhenTheCabinetsPowerFailsWithinATenthOfASecondOfStacking) {
    constexpr int STATIONS = 4, TYPE = 2;
    constexpr EBillStep STEPS[] = {EBillStep::Escrow, EBillStep::Stacking, EBillStep::Stacked};
    for (int i = 0; i < STATIONS; ++i) AddStation(DEVICE_ID003);
    for (const EBillStep step : STEPS) {
        std::vector<std::thread> hands;  // on the power switches
        for (int i = 0; i < STATIONS; ++i)
            hands.emplace_back([&, i] {
                TSimulatedBillAcceptor& bills = cabinets[i].Bills();
                std::atomic<bool> isThere{false};
                bills.At(step, [&] { isThere = true; });
                EXPECT_TRUE(Insert(i, TYPE));
                while (!isThere) {
                    bills.InsertBill(TYPE);  // again, if a station that was too slow let it come out
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(33 * i));
                casino.stations[i].Signal(SIGKILL);
                bills.SetPower(false);
            });
        for (std::thread& hand : hands) hand.join();
        for (int i = 0; i < STATIONS; ++i) {
            ASSERT_TRUE(casino.stations[i].Wait(std::chrono::seconds(PATIENCE_S)));
            if (i % 2 == 0) cabinets[i].Bills().SetPower(true);
            casino.StartStation(i);
            cabinets[i].Bills().SetPower(true);
        }
    }
    for (int i = 0; i < STATIONS; ++i) {
        SCOPED_TRACE("station " + std::to_string(i + 1));
        const auto stacked = [&] {
            return BILL_CENTS[TYPE] * int(cabinets[i].Bills().StackedBills().size());
        };
        ASSERT_TRUE(Eventually([&] { return cabinets[i].Bills().IsTakingBills(); }));
        EXPECT_TRUE(BalanceBecomes(i, stacked())) << casino.Counter(i, CASHABLE) << " of " << stacked();
        EXPECT_TRUE(Eventually([&] { return Recorded(i, "CONFIRMED = 0") == 0; })) << "a claim of nobody's";
    }
    ExpectCleanBooks();
}

TEST_F(MoneyTable, ABillThatNoDeviceKnowsOfAfterAPowerCutIsBookedAsTheAttendantSays) {
    constexpr pointer::TPoint UNLOCK{643, 653}, IT_IS_INSIDE{640, 574};
    UseTrialDisplay();
    casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
    casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
    AddStation(DEVICE_ICT);
    ASSERT_TRUE(Said(0, "Bets are allowed."));
    cabinets[0].Bills().At(EBillStep::Stacked, [&] {
        casino.stations[0].Signal(SIGKILL);
        cabinets[0].Bills().SetPower(false);
    });
    ASSERT_TRUE(Insert(0, 4));
    ASSERT_TRUE(casino.stations[0].Wait(std::chrono::seconds(PATIENCE_S)));
    cabinets[0].Bills().SetPower(true);
    const int games = casino.stations[0].Count("Bets are allowed.");
    casino.StartStation(0);
    ASSERT_TRUE(Said(0, "Bets are allowed.", games + 1));
    pointer::Photograph("money-bill-in-doubt");
    EXPECT_EQ(casino.Counter(0, CASHABLE), 0);

    pointer::PressKey("F1");
    ASSERT_TRUE(Said(0, "full permission"));
    ASSERT_TRUE(Eventually([&] {
        for (const pointer::TPoint key : {UNLOCK, IT_IS_INSIDE}) {
            std::this_thread::sleep_for(std::chrono::seconds(1));
            pointer::Photograph(key.y == UNLOCK.y ? "money-menu-in-doubt" : "money-bill-question");
            pointer::Touch(key);
        }
        return TrialCasino::WaitFor([&] { return casino.Counter(0, CASHABLE) != 0; }, 5);
    }));
    EXPECT_EQ(casino.Counter(0, CASHABLE), BILL_CENTS[4]);
    EXPECT_TRUE(Eventually([&] { return cabinets[0].Bills().IsTakingBills(); }));
    ExpectCleanBooks();
}

// Otherwise one coin pays out a hundred.
TEST_F(MoneyTable, AStationPaysNothingAtAnOlderValueOfACredit) {
    AddStation(0);
    ASSERT_TRUE(Said(0, "Bets are allowed."));
    // An operator has saved another value at another station.
    casino.Set("192.168.0.0", "BILL_CREDIT_TO_CURRENCY", 10000);
    casino.Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = MON_C_COEFFICIENT * 100");
    cabinets[0].Board->InsertCoin(5);
    EXPECT_TRUE(Said(0, "The value of a credit has changed."));
    Order(0, "PAYOUT");
    ASSERT_TRUE(Said(0, "Invoking payout"));
    std::this_thread::sleep_for(std::chrono::seconds(3));
    EXPECT_EQ(cabinets[0].Paid(1) + cabinets[0].Paid(2), 0);

    casino.stations[0].Kill();
    casino.StartStation(0);
    ASSERT_TRUE(Eventually([&] { return cabinets[0].Board->InsertCoin(5); }));
    const int coins = static_cast<int>(cabinets[0].Board->TakenCoins().size());
    EXPECT_TRUE(BalanceBecomes(0, coins * 100 * COIN_CENTS[5]));
    Order(0, "PAYOUT");
    EXPECT_TRUE(
        Eventually([&] { return cabinets[0].Paid(1) + cabinets[0].Paid(2) == coins * COIN_CENTS[5]; }));
    EXPECT_TRUE(BalanceBecomes(0, 0));
}

TEST_F(MoneyTable, ATouchOnCashOutPaysAndWhatTheHopperLacksIsPaidByHand) {
    constexpr pointer::TPoint KEY_DENOMINATION{316, 246}, KEY_CASH_OUT{713, 288};
    UseTrialDisplay();
    casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
    casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
    casino.Set("192.168.0.0", "PAYOUT_BUTTON_DISABLED", 2);  // pays at once
    casino.Set("192.168.0.0", "HOPER_EMPTY_DO_HANDPAY", 1);
    AddStation(DEVICE_ICT);
    TSimulatedCoinBoard& board = *cabinets[0].Board;
    board.SetStock(2, 47);
    ASSERT_TRUE(Said(0, "Bets are allowed."));
    ASSERT_TRUE(Insert(0, 4));
    ASSERT_TRUE(Insert(0, 4));
    ASSERT_TRUE(Eventually([&] { return board.InsertCoin(5); }));
    ASSERT_TRUE(BalanceBecomes(0, 10100));
    ASSERT_TRUE(Eventually([&] {
        pointer::Touch(KEY_DENOMINATION);
        pointer::Touch(KEY_CASH_OUT);
        return casino.stations[0].Count("starting unattended payout") > 0;
    }));
    ASSERT_TRUE(Eventually([&] { return board.Paid(2) >= 36; }));
    pointer::Photograph("money-paying");
    ASSERT_TRUE(Said(0, "Entering HANDPAY MODE"));
    pointer::Photograph("money-hand-pay");
    EXPECT_EQ(cabinets[0].Paid(1) + cabinets[0].Paid(2), 9500);
    EXPECT_EQ(casino.Counter(0, CASHABLE), 600);
    EXPECT_EQ(casino.Counter(0, 401), 9500);
    ExpectCleanBooks();
}

// The recycler's count and stock are then the same as before the order.
TEST_F(MoneyTable, ABillThatGoesInHidesNoneThatWasPaidWhileACableWasOut) {
    constexpr pointer::TPoint KEY_DENOMINATION{316, 246}, KEY_CASH_OUT{713, 288};
    constexpr int TYPE = 2, ANSWERS_AFTER_MS = 120;
    constexpr std::chrono::milliseconds BILL_BEFORE_TOUCH{250};
    constexpr std::chrono::seconds CABLE_IS_OUT{14};
    UseTrialDisplay();
    casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
    casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
    casino.Set("192.168.0.0", "PAYOUT_BUTTON_DISABLED", 2);
    CutLine network(casino.address);
    casino.stationSettings["DB_SRV"] = network.StationSide().Server;
    AddStation(0);
    TSimulatedCoinBoard& board = *cabinets[0].Board;
    board.SetFaults({0, 0, 1, ANSWERS_AFTER_MS});
    ASSERT_TRUE(Said(0, "Bets are allowed."));

    const auto isFreeWith = [&](int credits) {
        return Eventually([&] {
            Order(0, "UNLOCK");
            std::this_thread::sleep_for(std::chrono::milliseconds(500));
            return board.IsTakingBills() && casino.Counter(0, CASHABLE) == credits;
        });
    };
    const auto cashOut = [&] {
        pointer::Touch(KEY_DENOMINATION);
        pointer::Touch(KEY_CASH_OUT);
    };
    const auto feed = [&] { return Insert(0, TYPE) && BalanceBecomes(0, BILL_CENTS[TYPE]); };
    for (const auto& [isNetwork, delay] : {std::pair{true, 100}, {true, 400}, {true, 900}, {false, 700}}) {
        SCOPED_TRACE(std::to_string(delay) + " ms after the touch");
        const int paid = cabinets[0].Paid(3);
        ASSERT_TRUE(feed());
        ASSERT_TRUE(Eventually([&] { return cashOut(), cabinets[0].Paid(3) > paid; }));
        ASSERT_TRUE(isFreeWith(0));

        ASSERT_TRUE(feed());
        ASSERT_TRUE(Insert(0, TYPE));
        std::this_thread::sleep_for(BILL_BEFORE_TOUCH);
        cashOut();
        std::this_thread::sleep_for(std::chrono::milliseconds(delay));
        isNetwork ? network.CutAfter(0) : board.SetSilent(true);
        std::this_thread::sleep_for(CABLE_IS_OUT);
        network.Heal();
        board.SetSilent(false);
        const auto left = [&] {
            return int(board.StackedBills().size()) * BILL_CENTS[TYPE] - cabinets[0].Paid(3);
        };
        std::this_thread::sleep_for(std::chrono::seconds(5));
        EXPECT_TRUE(isFreeWith(left())) << casino.Counter(0, CASHABLE) << " instead of " << left();
        ASSERT_TRUE(Eventually([&] { return left() == 0 || (cashOut(), false); }));
        ASSERT_TRUE(isFreeWith(0));
    }
    EXPECT_EQ(casino.stations[0].Count("Nothing tells whether"), 0);
    ExpectCleanBooks();
}

struct TScreen {
    std::string Build;
    std::vector<pointer::TPoint> CashOut;
    pointer::TPoint SmallPanel, LargePanel;
};

void PrintTo(const TScreen& screen, std::ostream* out) {
    *out << "kv7" << screen.Build;
}

class HopperService : public testing::WithParamInterface<TScreen>, public MoneyTable {
protected:
    HopperService() : MoneyTable(BUILD_DIR "/kv7" + GetParam().Build) {
        UseTrialDisplay();
        casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
        casino.stationSettings["WORKING_DIR"] = BUILD_DIR "/artwork" + GetParam().Build;
        casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
        casino.Set("192.168.0.0", "PAYOUT_BUTTON_DISABLED", 2);
    }

    // A touch that comes before the screen has followed the last one meets nothing, and is made again.
    template <class Condition>
    bool TouchUntil(pointer::TPoint panel, pointer::TPoint button, Condition condition) {
        return Eventually([&] {
            pointer::Touch({panel.x + button.x, panel.y + button.y});
            return TrialCasino::WaitFor(condition, 10);
        });
    }
    bool OpenMenu(const std::string& picture) {
        const int keys = casino.stations[0].Count("full permission");
        pointer::PressKey("F1");
        const bool isOpen = Said(0, "full permission", keys + 1);
        std::this_thread::sleep_for(std::chrono::seconds(1));
        pointer::Photograph("money-" + picture + GetParam().Build);
        return isOpen;
    }
};

TEST_P(HopperService, AnEmptyHopperIsRetriedThenPaidByHandThenEmptiedWithoutCredits) {
    constexpr pointer::TPoint RETRY{150, 173}, BY_HAND{150, 300}, OK{240, 388}, HOPPERS{240, 322};
    constexpr pointer::TPoint PAY_UNTIL_EMPTY{114, 254};
    constexpr int RESTRICTED = 10;
    const TScreen& screen = GetParam();
    casino.Sql("select RESULT from C_MONEY_IN('192.168.0.1', 0, 1001, 30, 1)");
    AddStation(DEVICE_ICT);
    Program& station = casino.stations[0];
    TSimulatedCoinBoard& board = *cabinets[0].Board;
    board.SetStock(1, 5);
    board.SetStock(2, 3);
    ASSERT_TRUE(Said(0, "Bets are allowed."));
    ASSERT_TRUE(Insert(0, 3));
    ASSERT_TRUE(Said(0, "Bill confirmed"));
    ASSERT_TRUE(Eventually([&] {
        for (const pointer::TPoint key : screen.CashOut) pointer::Touch(key);
        return station.Count("starting unattended payout") > 0;
    }));
    ASSERT_TRUE(Said(0, "Hopper(2) empty"));

    board.SetStock(2, 2);
    ASSERT_TRUE(OpenMenu("hopper-error"));
    ASSERT_TRUE(TouchUntil(screen.SmallPanel, RETRY, [&] { return board.Paid(2) == 5; }));
    ASSERT_TRUE(Said(0, "Hopper(2) empty", 2));
    ASSERT_TRUE(OpenMenu("hopper-error"));
    ASSERT_TRUE(
        TouchUntil(screen.SmallPanel, BY_HAND, [&] { return station.Count("Entering HANDPAY") > 0; }));
    std::this_thread::sleep_for(std::chrono::seconds(1));
    pointer::Photograph("money-rest-by-hand" + screen.Build);
    ASSERT_TRUE(TouchUntil(screen.SmallPanel, OK, [&] { return station.Count("from lock 3") > 0; }));
    EXPECT_EQ(Recorded(0, "MON_C_ID = 1002"), 1000);
    EXPECT_EQ(casino.Counter(0, RESTRICTED), 3000);
    EXPECT_EQ(casino.Counter(0, CASHABLE), 0);

    ASSERT_TRUE(OpenMenu("menu"));
    pointer::Touch({screen.SmallPanel.x + HOPPERS.x, screen.SmallPanel.y + HOPPERS.y});
    ASSERT_TRUE(TouchUntil(screen.LargePanel, PAY_UNTIL_EMPTY, [&] { return board.StillToPay(1) > 0; }));
    ASSERT_TRUE(Said(0, "Payment without credits failed"));
    pointer::Photograph("money-hoppers" + screen.Build);
    pointer::PressKey("F2");
    // The coins of the last moments are still the attendant's.
    ASSERT_TRUE(Eventually([&] {
        board.InsertCoin(5);
        return TrialCasino::WaitFor([&] { return station.Count("Coin accepted and assigned") > 0; }, 3);
    }));
    EXPECT_EQ(board.StillToPay(1), 0);
    EXPECT_EQ(casino.Counter(0, 401), 1000);
    EXPECT_EQ(station.Count("Entering HANDPAY"), 1);
    ExpectCleanBooks();
}

INSTANTIATE_TEST_SUITE_P(, HopperService,
                         testing::Values(TScreen{"", {{316, 246}, {713, 288}}, {490, 265}, {231, 157}},
                                         TScreen{"-1024", {{395, 719}}, {362, 89}, {102, 29}}));

}  // namespace
