#include <gtest/gtest.h>

#include <ctime>
#include <map>

#include "framework/action_names.h"
#include "station/devices/system_devices.h"
#include "station/game/counters/counter_system_object.h"
#include "tests/same_day.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"

namespace {

class TMeters : public TSystemDevices {
public:
    std::map<int, unsigned long> Steps;

    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int GetDoorStatus(bool) override { return 0; }
    int IncrementMechanicalCounter(short counter, unsigned long count) override {
        Steps[counter] += count;
        return 0;
    }
    bool isMechanicalCountersStatusReady() override { return true; }
    int ClearMechanicalCounterError() override { return 0; }
};

class TCountingClient : public IdleGameClient {
public:
    long long MoneyToCredit(double money) override { return static_cast<long long>(money * 100 + 0.5); }
};

// The station's counters on the wheel's real database.
class Counters : public testing::Test {
protected:
    Counters() { Start(); }
    ~Counters() override { station.reset(); }

    void Start(const std::string& meter8 = "0") {
        station.reset();
        station = std::make_unique<TrialStation>(wheel.Address(), 7);
        station->SetParam("MCNT_8_MODE", meter8);
        station->SetParam("MCNT_CENTRAL_ENABLE", "1");
        (meters = new TMeters)->Init(station.get(), "SystemDevices1", nullptr);
        (new TCountingClient)->Init(station.get(), "GameClient1", nullptr);
        onWheel.clear();
        counters = new TCounterSystemObject([this](int counter, int counts) {
            if (isMasterAway) return -3;
            onWheel[counter] += counts;
            return 0;
        });
        ASSERT_EQ(counters->Init(station.get(), "CounterSystem1", brix2::LOAD_NOW), 0);
    }
    int64_t InDatabase(int id) {
        int64_t value = 0;
        station->Db->GetCounter(station->Address, id, &value, nullptr);
        return value;
    }
    int64_t Known(int id) { return counters->GetCounter(id, nullptr, false); }

    TrialWheel wheel;
    std::unique_ptr<TrialStation> station;
    TMeters* meters = nullptr;
    TCounterSystemObject* counters = nullptr;
    std::map<int, int> onWheel;
    bool isMasterAway = false;
};

TEST_F(Counters, CountInAllSetsOfAKindAndByYear) {
    StayWithinOneDay();
    EXPECT_EQ(Known(53), 0);
    EXPECT_EQ(counters->IncrementBetsCounters(40), 0);
    EXPECT_EQ(counters->DecrementBetsCounters(15), 0);
    const time_t now = std::time(nullptr);
    const int copies = 1000 + (std::localtime(&now)->tm_year + 1900) % 5 * 1000;
    for (int id : {-3, 53, 107, 207, 53 + copies, 207 + copies})
        EXPECT_EQ(InDatabase(id), 25) << "counter " << id;
    EXPECT_EQ(Known(53), 25);
}

TEST_F(Counters, AreTheSameFromOneQuestionForAll) {
    counters->IncrementBetsCounters(25);
    Start();
    counters->ReadTotals();
    station->Db->IncCounter(station->Address, 53, 1);
    station->Db->IncCounter(station->Address, 600, 1);
    EXPECT_EQ(Known(53), 25) << "it asked again";
    EXPECT_EQ(Known(600), 0);
    EXPECT_EQ(counters->GetCounter(53, nullptr, true), 26);
}

// What a group changed is forgotten with the group, and no meter has moved for it.
TEST_F(Counters, FollowTheTransaction) {
    EXPECT_EQ(counters->IncrementBetsCounters(10), 0);
    EXPECT_EQ(Known(53), 10);
    EXPECT_EQ(meters->Steps[3], 10u);
    const int result = station->Db->InTransaction([&] {
        counters->IncrementBetsCounters(500);
        EXPECT_EQ(Known(53), 510);
        return -5;
    });
    EXPECT_EQ(result, -5);
    EXPECT_EQ(Known(53), 10);
    EXPECT_EQ(counters->IncrementBetsCounters(1), 0);
    EXPECT_EQ(Known(53), 11);
    EXPECT_EQ(meters->Steps[3], 11u);
    EXPECT_EQ(onWheel[3], 11);
}

TEST_F(Counters, DriveEachMeterOnceAlsoAfterARestart) {
    counters->IncrementCounter(COUNTER_GAMES, 2);
    counters->IncrementPayINCounters(100);
    EXPECT_EQ(meters->Steps, (std::map<int, unsigned long>{{1, 100}, {5, 2}}));
    EXPECT_EQ(onWheel, (std::map<int, int>{{1, 100}})) << "games are counted in the station only";
    Start();
    counters->OnMechanicalCounterTimer();
    EXPECT_EQ(meters->Steps, (std::map<int, unsigned long>{}));
    station->Db->IncCounter(station->Address, 51, 7);  // by another program
    counters->OnMechanicalCounterTimer();
    EXPECT_EQ(meters->Steps, (std::map<int, unsigned long>{{1, 7}}));
}

TEST_F(Counters, TheWheelsMetersGetOnceWhatWasPaidWhileTheMasterWasAway) {
    isMasterAway = true;
    counters->IncrementPayINCounters(100);
    counters->IncrementPayOUTCounters(30);
    Start();
    counters->IncrementPayINCounters(5);
    isMasterAway = false;
    counters->OnMechanicalCounterTimer();
    EXPECT_EQ(onWheel, (std::map<int, int>{{1, 105}, {2, 30}}));
    Start();
    counters->OnMechanicalCounterTimer();
    EXPECT_EQ(onWheel, (std::map<int, int>{}));
}

TEST_F(Counters, AMeterGetsItsStepsWhetherOrNotTheTryThatSeemedToFailWasStored) {
    const auto refuse = [&](const std::string& state) {
        ASSERT_TRUE(station->Db->SQLExecute(
            "create or alter trigger REFUSE for DIGITAL_COUNTERS " + state +
            " before insert or update as begin if (new.COUNTER_INDEX = 1001 + 1000 * mod(extract(year from "
            "current_date), 5)) then exception COUNTER_REFUSED; end"));
    };
    unsigned long paidIn = 0;
    for (const bool wasStored : {true, false}) {
        refuse("active");
        counters->IncrementPayINCounters(100);
        EXPECT_EQ(meters->Steps[1], paidIn);
        refuse("inactive");
        if (wasStored) station->Db->IncCounter(station->Address, 1, 100);
        for (int poll = 0; poll < 2; ++poll) counters->OnMechanicalCounterTimer();
        EXPECT_EQ(meters->Steps[1], paidIn += 100);
    }
}

TEST_F(Counters, CountAShareOfTheBetsOnTheEighthMeter) {
    Start("10");
    counters->IncrementBetsCounters(25);
    EXPECT_EQ(meters->Steps[8], 2u);
    counters->IncrementBetsCounters(75);
    EXPECT_EQ(meters->Steps[8], 10u);
}

// A meter can't be turned back, whether the station hears of the change at once or at its next start.
TEST_F(Counters, ANewModeOfTheEighthMeterSendsNoPulse) {
    counters->IncrementBetsCounters(5000);
    counters->IncrementCounter(COUNTER_JACKPOTS, 3);
    for (const bool atOnce : {true, false}) {
        for (const auto& [mode, pulses] : {std::pair{"10", 20u}, {"101", 1u}, {"25", 50u}, {"0", 0u}}) {
            station->Db->_SetParam(WHEEL, "test", "MCNT_8_MODE", std::stoi(mode), mode, "", "", 11, true);
            meters->Steps.clear();
            if (atOnce) {
                station->GenerateAction(Action::Meter8ModeSaved);
                station->ProcessActions();
            } else {
                Start(mode);
            }
            counters->OnMechanicalCounterTimer();
            EXPECT_EQ(meters->Steps[8], 0u) << mode;
            counters->IncrementBetsCounters(200);
            counters->IncrementCounter(COUNTER_JACKPOTS, 1);
            EXPECT_EQ(meters->Steps[8], pulses) << mode;
        }
    }
}

TEST_F(Counters, TheEighthMeterStandsWhileItsNewModeCanNotBeStored) {
    counters->IncrementBetsCounters(5000);
    const auto refuse = [&](const std::string& state) {
        ASSERT_TRUE(station->Db->SQLExecute("create or alter trigger REFUSE for CONFIGURATION " + state +
                                            " before update as begin exception COUNTER_REFUSED; end"));
    };
    refuse("active");
    Start("10");
    counters->IncrementBetsCounters(100);
    EXPECT_EQ(meters->Steps[8], 0u);
    refuse("inactive");
    counters->OnMechanicalCounterTimer();
    counters->IncrementBetsCounters(100);
    EXPECT_EQ(meters->Steps[8], 10u);
}

TEST_F(Counters, CountBillsAndWhatActionsTell) {
    for (const int value : {20, 30}) counters->CountBill(value);
    const struct {
        const char* Action;
        intptr_t Data;
        std::map<int, int64_t> Counted;
    } cases[] = {
        {"BillStacked", 30, {{320, 2}, {321, 5000}, {322, 5000}, {323, 50}, {335, 1}}},
        {"BillStackerClosed", 0, {{320, 0}, {321, 0}, {322, 5000}, {323, 50}}},
        {"doorOpenBig", 0, {{306, 1}}},
        {"BonuSpinWon", 50, {{527, 50}, {528, 1}}},
    };
    for (const auto& it : cases) {
        station->GenerateAction(it.Action, it.Data);
        station->ProcessActions();
        for (const auto& [id, value] : it.Counted)
            EXPECT_EQ(InDatabase(id), value) << it.Action << ", counter " << id;
    }
}

TEST_F(Counters, WrapAboveTheLargestValueAsTheDatabaseDoes) {
    counters->IncrementCounter(600, 9999999999999990);
    EXPECT_EQ(Known(600), 9999999999999990);
    counters->IncrementCounter(600, 20);
    EXPECT_EQ(Known(600), 11);
    EXPECT_EQ(InDatabase(600), 11);
}

}  // namespace
