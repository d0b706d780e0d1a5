#include <gmock/gmock.h>

#include "station/game/bets/stake_settings.h"
#include "station/gui/drawing/screen_area.h"
#include "station/setup/play_board/play_board_config.h"
#include "station/setup/play_board/stake_setup.h"
#include "tests/station/setup/trial_operator.h"

using testing::StartsWith;

namespace {

class PlayBoard : public SetupTest {
protected:
    PlayBoard() {
        station.Store(ALL_STATIONS, {{"DENOMINATION_MODE", 2}, {"BILL_1_VALUE", 20}, {"COIN_1_VALUE", 200}});
    }

    // Value, most on a number and first chip, as the game loads them.
    std::string Stake(int slot, const char* address = THIS_STATION) {
        const TBetStake stake = LoadStake(*station.Db, address, slot, true);
        return std::to_string(stake.StakeValue) + " " + std::to_string(stake.MaxBet[BET_PLAIN]) + " " +
               std::to_string(stake.ChipValue[1]) + " " +
               (station.Db->GetParamIntForIP(address, "STAKE_" + std::to_string(slot) + "_ENABLE") ? "on"
                                                                                                   : "off");
    }

    // Every change of a row is a step. One of them can be told to fail, and each notes what a power cut at
    // this moment would leave: what another transaction sees.
    void WatchEveryStep() {
        std::vector<std::string> watch = {
            "create sequence STEP", "create sequence FAILING_STEP",
            "create table AFTER_A_POWER_CUT(STATE bigint)",
            "create view SETTINGS_NOW(STATE) as select "
            "(select sum(mod(hash(CLIENT_IP || ATTR_NAME || coalesce(NUM_VALUE, '')), 1000003)) from "
            "CONFIGURATION) + "
            "(select cast(sum(MON_C_ID * MON_C_COEFFICIENT) as bigint) from MONETARY_CONVERSION) from "
            "RDB$DATABASE"};
        for (const std::string table : {"CONFIGURATION", "MONETARY_CONVERSION"})
            watch.push_back(
                "create trigger WATCH_" + table + " for " + table +
                " after insert or update or delete as begin "
                "if (gen_id(STEP, 1) = gen_id(FAILING_STEP, 0)) then exception COUNTER_REFUSED; "
                "if (gen_id(STEP, 0) + 1 = gen_id(FAILING_STEP, 0)) then in autonomous transaction do "
                "insert into AFTER_A_POWER_CUT select STATE from SETTINGS_NOW; end");
        station.Redefine(watch);
    }

    void ExpectAllOldUntilAllIsNew(TPlayBoardConfig& panel, const char* saveKey) {
        const TLines settings = station.Settings();
        const TLines conversion = station.Conversion();
        WatchEveryStep();
        const TLines oldState = station.Sql("select STATE from SETTINGS_NOW");
        int step = 1;
        for (; step < 500; ++step) {
            station.Sql("select gen_id(STEP, -gen_id(STEP, 0)), gen_id(FAILING_STEP, 1) from RDB$DATABASE");
            Key(panel, saveKey);
            if (Message(panel) != "ERROR||Database error") break;
            ASSERT_EQ(station.Settings(), settings) << "step " << step;
            ASSERT_EQ(station.Conversion(), conversion) << "step " << step;
        }
        EXPECT_GT(step, 60);
        EXPECT_THAT(Message(panel), StartsWith("PARAMETERS SAVED!"));
        EXPECT_EQ(station.Sql("select distinct STATE from AFTER_A_POWER_CUT"), oldState);
        EXPECT_NE(station.Sql("select STATE from SETTINGS_NOW"), oldState);
        station.Sql("select gen_id(FAILING_STEP, -1000) from RDB$DATABASE");
    }

    // The first stake grows beyond the second, and a credit becomes five cents.
    TPlayBoardConfig& Reordered() {
        for (int slot = 0; slot < 8; ++slot)
            station.Store(ALL_STATIONS, {{StakePrefix(slot) + "MIN_BET_35_1", 10 * (slot + 1)}});
        station.Store(THIS_STATION,
                      {{"STAKE_0_ENABLE", 1}, {"STAKE0_MAX_BET_35_1", 777}, {"STAKE5_CHIP_2_VALUE", 60}});
        auto& panel = station.Open<TPlayBoardConfig>();
        panel.Editor(0).Field("MIN_BET_35_1").setText("25");
        Choose(panel.Selector("BILL_CREDIT_TO_CURRENCY"), "20");
        return panel;
    }
    void ExpectReordered(const char* address) {
        EXPECT_EQ(Stake(0, address), "20 30 1 off");
        EXPECT_EQ(Stake(1, address), "25 777 1 on");
        EXPECT_EQ(Stake(5, address), "60 30 60 off");
        EXPECT_THAT(station.Conversion(),
                    testing::IsSupersetOf({"1002|20.00|Key Cashable|1.00|11", "2000|400.00|EUR 20|20.00|11",
                                           "3000|40.00|EUR 2|2.00|11"}));
    }
};

}  // namespace

TEST_F(PlayBoard, CaptionsStayApartInEveryFontThatItOffers) {
    constexpr int FREE_ABOVE_LETTERS = 4;
    for (const int size : {11, 15, 30, 32}) {
        gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", size));
        auto& panel = station.Open<TPlayBoardConfig>();
        std::vector<TScreenArea> captions;
        for (const TParamSlideValue* row : ChildrenOf<TParamSlideValue>(panel)) {
            for (const gcn::Widget* line : {row->captionLabel, row->captionLabel2}) {
                if (!line || !row->isVisible() || line->getWidth() == 0) continue;
                const TScreenArea area{line->getX(), line->getY(), line->getWidth(), line->getHeight()};
                for (const TScreenArea& other : captions) {
                    const TScreenArea common = area.Common(other);
                    EXPECT_TRUE(common.width <= 0 || common.height <= FREE_ABOVE_LETTERS)
                        << row->Param().Name << " in " << size;
                }
                captions.push_back(area);
            }
        }
        EXPECT_GT(captions.size(), 20u);
        panel.Hide();
    }
}

TEST_F(PlayBoard, ASaveForThisTerminalIsWholeOrNotAtAll) {
    ExpectAllOldUntilAllIsNew(Reordered(), "btnBigSeries");
    ExpectReordered(THIS_STATION);
    EXPECT_EQ(Stake(0, "192.168.0.8"), "10 30 1 off");
}

TEST_F(PlayBoard, ASaveForAllIsWholeOrNotAtAllAndHandsOnWhatTheTerminalHad) {
    ExpectAllOldUntilAllIsNew(Reordered(), "btnRepeat");
    ExpectReordered(THIS_STATION);
    ExpectReordered("192.168.0.8");
    EXPECT_EQ(
        station.Sql("select ATTR_NAME from CONFIGURATION where CLIENT_IP = ?", {std::string(THIS_STATION)}),
        TLines{"MCNT_8_SEEDED_MODE"});
}

TEST_F(PlayBoard, ARefusedSaveKeepsTheEditsAndTheTerminalsRows) {
    station.Store(THIS_STATION, {{"SCREEN_SAVER", 60}});
    auto& panel = station.Open<TPlayBoardConfig>();
    const TLines before = station.Settings();
    panel.Editor(2).Field("MAX_WIN_PB").setText("2700000000");
    Key(panel, "btnRepeat");
    EXPECT_EQ(Message(panel), "ERROR||Invalid value for \"Max Win\" of stake 3");
    panel.Editor(2).Field("MAX_WIN_PB").setText("2147483647");
    for (const auto& [least, most] :
         {std::pair{"MIN_BET_17_1", "MAX_BET_17_1"}, {"BET_MIN_PB", "BET_MAX_PB"}}) {
        panel.Editor(2).Field(least).setText("4");
        panel.Editor(2).Field(most).setText("3");
        EXPECT_THAT(panel.Editor(2).BeforeSaveData(""), testing::HasSubstr("is above its maximum")) << least;
        panel.Editor(2).Field(most).setText("0");
        EXPECT_EQ(panel.Editor(2).BeforeSaveData(""), "") << most << ": 0 is no limit";
    }

    Choose(panel.Selector("BILL_CURRENCY_TO_CREDIT"), "2");
    station.Counters->IncrementPayINCounters(100);
    Key(panel, "btnRepeat");
    EXPECT_EQ(Message(panel), "ERROR||Can not change \"Base denomination\" if machine is not RAM CLEARED!!!");
    EXPECT_EQ(panel.Selector("BILL_CURRENCY_TO_CREDIT").GetintValue(), 2);
    EXPECT_EQ(station.Settings(), before);

    Key(panel, "btnChip");
    EXPECT_EQ(station.Row(THIS_STATION, "SCREEN_SAVER"), "none");
    EXPECT_THAT(Message(panel), StartsWith("You must RESTART THIS playboard|"));
    panel.Show();
    EXPECT_FALSE(panel.Selector("BILL_CREDIT_TO_CURRENCY").isEnabled());
    EXPECT_TRUE(Reads(panel, "RAM CLEAR needed"));
}

TEST_F(PlayBoard, WhatAnotherStationSavesMeanwhileMixesWithNoStakeAndNoRate) {
    auto& panel = Reordered();
    station.Store(ALL_STATIONS, {{"STAKE2_MIN_BET_35_1", 40}, {"STAKE3_MIN_BET_35_1", 45}});
    const TLines before = station.Settings();
    Key(panel, "btnRepeat");
    EXPECT_THAT(Message(panel), StartsWith("ERROR||Another station has changed the stakes."));
    EXPECT_EQ(station.Settings(), before);

    panel.Show();
    Key(panel, "btn21");
    station.Store(ALL_STATIONS, {{"STAKE2_MIN_BET_35_1", 35}});
    Key(panel, "btnRepeat");
    EXPECT_THAT(Message(panel), StartsWith("ERROR||Another station")) << "the third stake is another one";

    panel.Show();
    Choose(panel.Selector("BILL_CREDIT_TO_CURRENCY"), "20");
    station.Store(ALL_STATIONS, {{"BILL_CURRENCY_TO_CREDIT", 5}, {"STAKE2_MIN_BET_35_1", 41}});
    Key(panel, "btnRepeat");
    EXPECT_THAT(Message(panel), StartsWith("PARAMETERS SAVED!")) << "no stake was edited";
    EXPECT_EQ(station.Row(ALL_STATIONS, "BILL_CURRENCY_TO_CREDIT"), "1|1");
}

TEST_F(PlayBoard, AnOddLimitThatNobodyTypedStopsNoSave) {
    station.Store(ALL_STATIONS, {{"STAKE6_MAX_WIN_PB", 2700000000}, {"BET_MAX_PB", -1}});
    auto& panel = station.Open<TPlayBoardConfig>();
    Choose(panel.Selector("SCREEN_SAVER"), "120");
    Key(panel, "btnRepeat");
    EXPECT_EQ(station.Row(ALL_STATIONS, "SCREEN_SAVER"), "120|120") << Message(panel);
    EXPECT_EQ(station.Row(ALL_STATIONS, "STAKE6_MAX_WIN_PB"), "2700000000|2700000000");
}

TEST_F(PlayBoard, ASaveFitsTheSettingsToTheMode) {
    const struct {
        int mode, second, third;
        TLines coefficients;
        const char* stake;
    } cases[] = {{0, 4, 5, {"1", "1", "1"}, "0|0"},
                 {1, 4, 5, {"2", "4", "5"}, "0|0"},
                 {1, 4, 4, {"2", "4", "1"}, "0|0"},
                 {2, 4, 5, {"1", "1", "1"}, "1|1"}};
    for (const auto& one : cases) {
        station.Store(ALL_STATIONS, {{"DENOMINATION_MODE", one.mode},
                                     {"VIRTUAL_CREDIT_COEFF_1", 2},
                                     {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", 2},
                                     {"VIRTUAL_CREDIT_COEFF_2", one.second},
                                     {"VIRTUAL_CREDIT_COEFF_3", one.third}});
        station.Store(THIS_STATION, {{"STAKE_0_ENABLE", one.mode == 2 ? 0 : 1}});
        auto& panel = station.Open<TPlayBoardConfig>();
        Key(panel, "btnBigSeries");
        EXPECT_EQ(station.Sql("select NUM_VALUE from CONFIGURATION where ATTR_NAME starting with "
                              "'VIRTUAL_CREDIT' order by ATTR_NAME"),
                  one.coefficients);
        EXPECT_EQ(station.Row(THIS_STATION, "STAKE_0_ENABLE"), one.stake);
        EXPECT_EQ(station.Row(ALL_STATIONS, "ALLOW_DENOMINATION_SELECT_WHILE_PLAYING"),
                  one.mode == 1 ? "2|2" : "1|1");
        EXPECT_EQ(station.Row(THIS_STATION, "STAKE3_MAX_BET_35_1"), "none")
            << "a default that is shown is no change";
        delete &panel;
    }
}

TEST_F(PlayBoard, AFirstDenominationAboveTheBaseAllowsIndivisibleOnesWhileItLasts) {
    station.Store(
        ALL_STATIONS,
        {{"DENOMINATION_MODE", 1}, {"VIRTUAL_CREDIT_COEFF_1", 1}, {"ALLOW_INDIVISIBLE_DENOMINATIONS", 0}});
    auto& panel = station.Open<TPlayBoardConfig>();
    const TParamSlideValue& indivisible = panel.Selector("ALLOW_INDIVISIBLE_DENOMINATIONS");
    for (const int first : {5, 1}) {
        Choose(panel.Selector("VIRTUAL_CREDIT_COEFF_1"), std::to_string(first));
        window.Frame();
        EXPECT_EQ(indivisible.GetintValue(), first != 1);
        EXPECT_EQ(indivisible.isEnabled(), first == 1);
    }
}

TEST_F(PlayBoard, AutoFillDerivesAStakeFromItsValue) {
    auto& panel = station.Open<TPlayBoardConfig>();
    TStakeSetup& editor = panel.Editor(0);
    Key(panel, "btn14");
    EXPECT_FALSE(editor.isVisible()) << "the stake is off";
    Key(panel, "btn15");
    Key(panel, "btn14");
    ASSERT_TRUE(editor.isVisible());
    const struct {
        const char *value, *filled;
    } cases[] = {
        {"5", "0 5 10 25 50 100 0 4000 5 5 8 8 10 15 20 100 200 300 400 600 1200 1800 70 13500 "},
        {"795365", "0 5 10 25 50 100 0 4000 795365 5 8 8 10 15 20 100 200 300 400 600 1200 1800 70 13500 "},
    };
    for (const auto& one : cases) {
        editor.Field("MIN_BET_35_1").setText(one.value);
        Key(editor, "btn14");
        std::string filled;
        for (const auto& param : editor.Parameters()) filled += param->NewNumValue + " ";
        EXPECT_EQ(filled, one.filled);
    }
    EXPECT_EQ(Message(panel), "Invalid value||795365");
}
