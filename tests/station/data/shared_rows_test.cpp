#include <gtest/gtest.h>

#include <array>
#include <chrono>
#include <thread>

#include "framework/return_codes.h"
#include "tests/station/data/trial_station.h"

namespace {

constexpr int METER = 53;

// What one program believes to have done to the two stations.
struct Ledger {
    std::array<int64_t, 2> credits{}, meter{};
};

}  // namespace

// Two stations play while a third program pays into the same accounts and drives the same meters: whoever
// meets a held row repeats its whole group, nothing is booked twice, and everybody was told the truth.
TEST(SharedRows, AllBooksAgreeAfterwards) {
    TrialWheel wheel;
    TrialStation first(wheel.Address(), 1), second(wheel.Address(), 2), attendant(wheel.Address(), 3);
    const std::array<TrialStation*, 2> stations{&first, &second};
    for (TrialStation* station : stations) {
        ASSERT_GE(attendant.Db->ClientMoneyIN(station->Address, 1, CASHABLE_MONEY, 100, 1, nullptr), 0);
        ASSERT_EQ(attendant.Db->IncCounter(station->Address, METER, 0), 0);
    }

    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    const auto play = [&](TrialStation& by, int at, Ledger& ledger) {
        const std::string& address = stations[at]->Address;
        // Bet and win in one group, so that a half-done group would show.
        const int result = by.Db->InTransaction([&] {
            if (by.Db->ClientCreditTransfer("Roulette", 1, address, WHEEL, 7, CASHABLE) != 0) return -1;
            if (by.Db->IncCounter(address, METER, 7) != 0) return -1;
            return by.Db->ClientCreditTransfer("Roulette", 1, WHEEL, address, 5, CASHABLE);
        });
        if (result != 0) return;
        ledger.credits[at] -= 2;
        ledger.meter[at] += 7;
    };
    std::array<Ledger, 3> ledgers;
    std::array<std::thread, 3> threads;
    for (int i = 0; i < 2; ++i)
        threads[i] = std::thread([&, i] {
            while (std::chrono::steady_clock::now() < end) play(*stations[i], i, ledgers[i]);
        });
    threads[2] = std::thread([&] {
        for (int i = 0; std::chrono::steady_clock::now() < end; i ^= 1) {
            play(attendant, i, ledgers[2]);
            if (attendant.Db->ClientMoneyIN(stations[i]->Address, 1, CASHABLE_MONEY, 1, 1, nullptr) >= 0)
                ledgers[2].credits[i] += 100;
        }
    });
    for (std::thread& thread : threads) thread.join();

    for (int i = 0; i < 2; ++i) {
        int64_t credits = 10000, meter = 0, counted = 0;
        for (const Ledger& ledger : ledgers) {
            credits += ledger.credits[i];
            meter += ledger.meter[i];
        }
        EXPECT_EQ(stations[i]->Credits(), credits);
        EXPECT_EQ(stations[i]->Db->GetCounter(stations[i]->Address, METER, &counted, nullptr), RET_OK);
        EXPECT_EQ(counted, meter);
        EXPECT_GT(ledgers[i].meter[i], 0);
    }
    EXPECT_EQ(database::CheckCredits(wheel.Address()), std::vector<std::string>{});
}

// At a wheel's first start every station brings the same defaults.
TEST(SharedRows, AParameterThatAnotherStationIsAddingIsStored) {
    TrialWheel wheel;
    TrialStation first(wheel.Address(), 1), second(wheel.Address(), 2);
    const auto store = [](TrialStation& by) {
        return by.Db->_SetParam(WHEEL, by.Address, "NEW_ONE", 1, "1", nullptr, nullptr, 11, true);
    };
    first.Db->StartTransaction();
    ASSERT_EQ(store(first), 0);
    std::thread slow([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(150));
        first.Db->CommitTransaction();
    });
    EXPECT_EQ(store(second), 0);
    slow.join();
}
