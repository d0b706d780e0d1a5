#include <gmock/gmock.h>

#include "framework/action_names.h"
#include "station/setup/money/coins_config.h"
#include "station/setup/money/machine_config.h"
#include "station/setup/money/monetary_conversion.h"
#include "tests/station/setup/trial_operator.h"

using testing::HasSubstr;

using MoneySetup = SetupTest;

TEST_F(MoneySetup, EveryChannelGetsItsRow) {
    station.Store(ALL_STATIONS, {{"BILL_2_VALUE", 10}, {"COIN_4_VALUE", 50}});
    auto& machine = station.Open<TMachineConfig>();
    machine.Save();
    Choose(machine.Selector("BILL_1_VALUE"), "5");
    Choose(machine.Selector("BILL_2_VALUE"), "0");
    Choose(machine.Selector("BILL_9_VALUE"), "500");
    Key(machine, "btnRepeat");
    Key(machine, "btnLock");
    auto& coins = dynamic_cast<TCoinsConfig&>(*machine.FrontPanel());
    Choose(coins.Selector("COIN_8_VALUE"), "200");
    Key(coins, "btnRepeat");
    EXPECT_EQ(station.Conversion(),
              (TLines{"1001|100.00|Key Playable|1.00|10", "1002|100.00|Key Cashable|1.00|11",
                      "1003|100.00|AFT Playable|1.00|10", "1004|100.00|AFT Cashable|1.00|11",
                      "1005|100.00|Ticket Playable|1.00|10", "1006|100.00|Ticket Cashable|1.00|11",
                      "2000|500.00|EUR 5|5.00|11", "2016|50000.00|EUR 500|500.00|11",
                      "3006|50.00|EUR 50cent|0.50|11", "3014|200.00|EUR 2|2.00|11"}));

    station.Store(ALL_STATIONS, {{"BILL_CURRENCY_TO_CREDIT", 0}, {"BILL_CREDIT_TO_CURRENCY", 2}});
    station.GenerateAction(Action::UpdateMCIDConfigurationAfterDenomiChange);
    window.Frame();
    EXPECT_THAT(station.Conversion(),
                testing::IsSupersetOf({"2000|10.00|EUR 5|5.00|11", "3006|1.00|EUR 50cent|0.50|11"}));
}

TEST_F(MoneySetup, WhatTheCoinPanelShowsGetsItsRowsWithoutAChange) {
    station.Store(ALL_STATIONS, "COIN_3_VALUE", platform::DatabaseNull{}, "20");  // as the station makes it
    auto& coins = station.Open<TCoinsConfig>();
    Key(coins, "btnRepeat");
    EXPECT_THAT(station.Conversion(), testing::Contains("3004|20.00|EUR 20cent|0.20|11"));
}

TEST_F(MoneySetup, AChannelMustBeWorthWholeCredits) {
    const struct {
        int money, credits;
        const char *name, *value, *message;
    } cases[] = {
        {5, 2, "BILL_3_VALUE", "2", "ERROR||\"Bill Channel 3\" must be dividable by 5 EUR"},
        {5, 2, "BILL_3_VALUE", "10", "SAVED"},
        {5, 10, "BILL_3_VALUE", "1", "SAVED"},
        {2, 1, "COIN_2_VALUE", "100", "ERROR||\"Coin Channel 2\" must be dividable by 2 EUR"},
        {1, 1, "COIN_2_VALUE", "50", "ERROR||\"Coin Channel 2\" must be dividable by 1"},
        {1, 2, "COIN_2_VALUE", "50", "SAVED"},
    };
    auto& machine = station.Open<TMachineConfig>();
    for (const auto& one : cases) {
        station.Store(ALL_STATIONS, {{"BILL_CURRENCY_TO_CREDIT", one.money},
                                     {"BILL_CREDIT_TO_CURRENCY", one.credits},
                                     {one.name, 0}});
        TSettingsPanel& panel = one.name[0] == 'B' ? machine : *ChildrenOf<TSettingsPanel>(machine).front();
        panel.Show();
        Choose(panel.Selector(one.name), one.value);
        const bool isSaved = panel.Save() == SAVE_DONE;
        EXPECT_THAT(Message(panel), HasSubstr(one.message));
        EXPECT_EQ(station.Row(ALL_STATIONS, one.name) != "0|0", isSaved) << one.message;
    }
}

TEST_F(MoneySetup, TheRecyclersBillsKeepTheirValue) {
    station.Store(ALL_STATIONS, {{"BILL_RECYCLE_CHANNEL", 2}});
    auto& machine = station.Open<TMachineConfig>();
    Choose(machine.Selector("BILL_RECYCLE_CHANNEL"), "1");
    EXPECT_EQ(machine.Save(), SAVE_REFUSED);
    EXPECT_THAT(Message(machine), HasSubstr("First empty all stations' recyclers"));
    Choose(machine.Selector("BILL_RECYCLE_CHANNEL"), "0");
    EXPECT_EQ(machine.Save(), SAVE_DONE) << "it may be broken";
    Choose(machine.Selector("BILL_RECYCLE_CHANNEL"), "1");
    EXPECT_EQ(machine.Save(), SAVE_REFUSED);
    station.Money->BillsInStore = 0;
    EXPECT_EQ(machine.Save(), SAVE_DONE);
}

TEST_F(MoneySetup, ARecyclerIsNotEmptiedIntoAFullStacker) {
    auto& machine = station.Open<TMachineConfig>();
    for (const auto& [status, calls] : {std::pair{"STACKER FULL", TLines{}}, {"Ready", {"empty"}}}) {
        station.Money->BillStatus = status;
        Key(machine, "btnPay");
        EXPECT_EQ(station.Calls, calls) << status;
    }
}

TEST_F(MoneySetup, ARowThatFailsTakesTheParametersBack) {
    station.Redefine(
        {"create trigger REFUSE for MONETARY_CONVERSION before insert as begin if (new.MON_C_ID = 1006) "
         "then exception COUNTER_REFUSED; end"});
    const TLines before = station.Conversion();
    auto& machine = station.Open<TMachineConfig>();
    Choose(machine.Selector("BILL_1_VALUE"), "5");
    Key(machine, "btnRepeat");
    EXPECT_EQ(Message(machine), "ERROR||Database error");
    station.GenerateAction(Action::UpdateMCIDConfigurationAfterDenomiChange);
    window.Frame();
    EXPECT_EQ(station.Row(ALL_STATIONS, "BILL_1_VALUE"), "none");
    EXPECT_EQ(station.Conversion(), before);
    EXPECT_EQ(station.Pilot->isTransactionStarted(), 0);
}

TEST_F(MoneySetup, TheRefillModeEndsSoonAfterItsKeyOrThePanel) {
    auto& machine = station.Open<TMachineConfig>();
    for (const auto& [key, ms] : {std::pair{"btnBigSeries", 500u}, {"btnClear", 2000u}}) {
        for (int tap = 0; tap < 2; ++tap) Key(machine, "btnBigSeries");  // the second changes nothing
        window.Pass(600);
        EXPECT_TRUE(Reads(machine, "Refill mode enabled!!"));
        Key(machine, key);
        window.Pass(ms - 40);
        EXPECT_TRUE(station.Money->Refilling) << key;
        window.Pass(80);
        EXPECT_FALSE(station.Money->Refilling) << key;
        machine.Show();
    }
    Key(machine, "btnBigSeries");
    Key(machine, "btnClear");
    machine.Show();
    window.Pass(2100);
    EXPECT_TRUE(station.Money->Refilling) << "under whoever has opened the panel again";
}
