#include <gmock/gmock.h>

#include "station/setup/jackpot/bonus_spin_config_panel.h"
#include "station/setup/jackpot/jackpot_config_panel.h"
#include "station/setup/mini_game/mini_game_config.h"
#include "tests/station/setup/trial_operator.h"

namespace {

class JackpotSetup : public SetupTest {
protected:
    JackpotSetup() { station.Store(ALL_STATIONS, {{"JACKPOT_ENABLE", 2}, {"JACKPOT_MODE", 1}}); }
    TLines TakeCalls() { return std::exchange(station.Calls, {}); }
    void PressTwice(TSetupBase& panel, const char* key) {
        for (int press = 0; press < 2; ++press) {
            window.Pass(500);
            Key(panel, key);
        }
    }
};

using BonusSpinSetup = SetupTest;
using MiniGameSetup = SetupTest;

}  // namespace

TEST_F(JackpotSetup, FromNeverStaysAboveToWhereTheListsAllowIt) {
    const struct {
        int from, to;
        const char *moved, *value, *after;
    } cases[] = {
        {10, 30, "J_GOLD_EVERY_MAX", "7", "7..7"},
        {10, 38, "J_GOLD_EVERY_MIN", "45", "45..45"},
        {50, 35, "J_GOLD_EVERY_MAX", "35", "34..35"},
        {300, 0, "J_GOLD_EVERY_MAX", "0", "300..0"},
    };
    for (const auto& one : cases) {
        station.Store(ALL_STATIONS, {{"J_GOLD_EVERY_MIN", one.from}, {"J_GOLD_EVERY_MAX", one.to}});
        auto& panel = station.Open<TJackpotConfigPanel>();
        Choose(panel.Selector(one.moved), one.value);
        window.Frame();
        EXPECT_EQ(panel.Selector("J_GOLD_EVERY_MIN").Param().NewNumValue + ".." +
                      panel.Selector("J_GOLD_EVERY_MAX").Param().NewNumValue,
                  one.after);
        EXPECT_TRUE(panel.Selector("JACKPOT_MIN_BET_CENTS").Offers("29")) << "no cent is cut off";
        delete &panel;
    }
}

TEST_F(JackpotSetup, TheResetNeedsASecondPressAndASaveThatWorked) {
    auto& panel = station.Open<TJackpotConfigPanel>();
    Key(panel, "btnHelp");
    window.Pass(4100);
    Key(panel, "btnHelp");
    EXPECT_EQ(TakeCalls(), TLines{});
    window.Pass(500);
    Key(panel, "btnHelp");
    Key(panel, "btnHelp");  // a double tap, of which the second has waited for the first
    EXPECT_EQ(TakeCalls(), (TLines{"on", "reset"})) << "2 is on";
    EXPECT_EQ(Message(panel), "|Jackpot was reset.|");

    station.Jackpot->ResetResult = TGameDBSrv::JACKPOT_RUNS;
    PressTwice(panel, "btnHelp");
    EXPECT_EQ(TakeCalls(), (TLines{"on", "reset"}));
    EXPECT_EQ(Message(panel), "The jackpot runs: nobody has won it.||Its pot stays as it is.");

    station.Jackpot->Result = -1;
    PressTwice(panel, "btnHelp");
    EXPECT_EQ(TakeCalls(), TLines{"on"});
    EXPECT_EQ(Message(panel), "ERROR||The jackpot was not switched on.");

    station.Pilot->dbDisconnect();
    PressTwice(panel, "btnHelp");
    EXPECT_EQ(TakeCalls(), TLines{});
}

TEST_F(JackpotSetup, ASaveFollowsTheStationThatSwitchedTheJackpotLast) {
    auto& panel = station.Open<TJackpotConfigPanel>();
    station.Store(ALL_STATIONS, {{"JACKPOT_ENABLE", 0}});
    Choose(panel.Selector("JACKPOT_AUTO_RESET"), "1");
    Key(panel, "btnRepeat");
    Choose(panel.Selector("JACKPOT_ENABLE"), "1");
    Key(panel, "btnRepeat");
    EXPECT_EQ(TakeCalls(), (TLines{"off", "on"}));
}

TEST_F(JackpotSetup, ThePotIsSetOnlyToTheAmountThatWasAskedAbout) {
    auto& panel = station.Open<TJackpotConfigPanel>();
    for (const char* amount :
         {"-5", "-5", "92233720368547759", "92233720368547759", "21474837", "21474837", "500", "5000"}) {
        panel.Field("JACKPOT_LAST_RESET_TO_VAL").setText(amount);
        Key(panel, "btnMax");
        window.Pass(500);
    }
    EXPECT_EQ(TakeCalls(), TLines{});
    Key(panel, "btnMax");
    EXPECT_EQ(TakeCalls(), TLines{"set 500000"});

    station.Jackpot->Result = -1;
    station.Jackpot->Message = "Bets are in play for the jackpot.";
    PressTwice(panel, "btnMax");
    EXPECT_EQ(Message(panel), "ERROR: Can not set Jackpot value.||Bets are in play for the jackpot.");
}

TEST_F(JackpotSetup, NoBetIsAskedForThatTheTableRefuses) {
    struct : IdleBets {
        const TBetStake* GetStake(int slot) override { return slot == 2 ? &stake : nullptr; }
        TBetStake stake;
    } table;
    table.stake.MaxBet[BET_PLAIN] = 30;
    const struct {
        int stored, mode;
        const char* chosen;
        bool isSaved;
    } cases[] = {{10, 1, "40", false}, {10, 1, "30", true}, {50, 1, "50", true}, {50, 0, "50", false}};
    for (const auto& one : cases) {
        station.Store(ALL_STATIONS, {{"JACKPOT_MIN_BET_CENTS", one.stored}, {"JACKPOT_MODE", one.mode}});
        auto& panel = station.Open<TJackpotConfigPanel>();
        TPanelBase::pBets = &table;
        Choose(panel.Selector("JACKPOT_MODE"), "1");
        Choose(panel.Selector("JACKPOT_MIN_BET_CENTS"), one.chosen);
        Key(panel, "btnRepeat");
        EXPECT_THAT(Message(panel),
                    testing::HasSubstr(one.isSaved ? "PARAMETERS SAVED!" : "ERROR||Jackpot Min Bet"))
            << one.stored << " " << one.chosen;
        delete &panel;
    }
    TPanelBase::pBets = nullptr;
}

TEST_F(JackpotSetup, ThePotCanGrowToWhatARandomWinNeeds) {
    station.Store(ALL_STATIONS, {{"JACKPOT_MODE", 0}, {"J_GOLD_MIN_POT", 10000}});
    auto& panel = station.Open<TJackpotConfigPanel>();
    for (const auto& [largest, message] :
         {std::pair{"5000", "ERROR||Minimum Pot: the pot takes up to 5000.00"},
          {"10000", "SAVED"},
          {"0", "SAVED"}}) {
        Choose(panel.Selector("J_GOLD_MAX_POT"), largest);
        Key(panel, "btnRepeat");
        EXPECT_THAT(Message(panel), testing::HasSubstr(message)) << largest;
    }
}

TEST_F(JackpotSetup, ACautionIsForWhatWasChosen) {
    auto& panel = station.Open<TJackpotConfigPanel>();
    EXPECT_FALSE(Reads(panel, "NOT SAFE"));
    Choose(panel.Selector("J_GOLD_EVERY_MAX"), "20");
    window.Frame();
    EXPECT_TRUE(Reads(panel, "NOT SAFE"));
}

// Also on a station that doesn't play for it.
TEST_F(JackpotSetup, TheLuckyNumberIsShownOnceTheMasterTellsIt) {
    auto& panel = station.Open<TJackpotConfigPanel>();
    for (const auto& [told, shown] : std::map<int, const char*>{{-3, "Number: -1"}, {17, "Number: 17"}}) {
        station.Jackpot->LuckyNumber = told;
        window.Frame();
        EXPECT_TRUE(Reads(panel, shown)) << told;
    }
}

TEST_F(JackpotSetup, AnotherWheelsPotIsNotTouched) {
    station.Jackpot->JackpotDBSrv = station.Db;
    auto& panel = station.Open<TJackpotConfigPanel>();
    panel.Field("JACKPOT_LAST_RESET_TO_VAL").setText("5");
    for (const char* key : {"btnMax", "btnMax", "btnRepeat"}) Key(panel, key);
    EXPECT_EQ(TakeCalls(), TLines{});
    EXPECT_TRUE(Reads(panel, "not a Jackpot Controller"));
    EXPECT_FALSE(panel.Selector("J_GOLD_MAX_POT").isVisible());
    EXPECT_TRUE(panel.Selector("J_GOLD_EVERY_MAX").isEnabled());
}

TEST_F(BonusSpinSetup, TheButtonsAreTheMastersTexts) {
    station.Store(ALL_STATIONS, {{"BONUSSPIN_ENABLE", 1}, {"BONUSSPIN_CHANCE", 250}});
    station.Store(ALL_STATIONS, "BONUSSPIN_HOURS", int64_t{0}, std::string("10:15:2"));
    station.Store(ALL_STATIONS, "BONUSSPIN_HOLD_AMOUNT", int64_t{1000}, std::string("30"));
    auto& panel = station.Open<TBonusSpinConfigPanel>();
    station.Store(ALL_STATIONS, "BONUSSPIN_MULTIPLIER", int64_t{0},
                  std::string("50:"));  // by another station
    const auto touch = [&](const std::set<std::string>& ids) {
        for (const TStyleRadioButton* button : ChildrenOf<TStyleRadioButton>(panel))
            if (ids.count(button->getEventId()) != 0) window.Click(*button);
    };
    TDBEdit& hold = panel.Field("BONUSSPIN_HOLD_AMOUNT");
    hold.setText("777");
    hold.requestFocus();
    touch({"btn18", "btn16", "btn34", "btnDays1", "btnDays16"});
    Key(panel, "btnRepeat");
    EXPECT_THAT(Message(panel), testing::HasSubstr("RESTART THE ROULETTE"));
    const std::string texts =
        "select STR_VALUE from CONFIGURATION where ATTR_NAME starting with 'BONUSSPIN' order by ATTR_NAME";
    EXPECT_EQ(station.Sql(texts), (TLines{"50", "0:1:", "1", "30", "0:10:", "50:"}));

    panel.HideMessage();
    touch({"btn27", "btnHold2", "btnDays1", "btnDays16"});
    touch({"btn27"});
    Key(panel, "btnRepeat");
    EXPECT_EQ(station.Sql(texts), (TLines{"", "0:1:", "1", "7", "10:15:", "50:"}));
    EXPECT_EQ(station.Row(ALL_STATIONS, "BONUSSPIN_HOLD_AMOUNT"), "777|7");
}

TEST_F(MiniGameSetup, ANewModeOfCounter8HoldsFromTheCommitOn) {
    station.Counters->IncrementBetsCounters(5000);
    station.Counters->IncrementCounter(COUNTER_JACKPOTS, 3);
    station.Keys->Rights = std::set<int>{RIGHT_MINI_GAME};
    auto& panel = station.Open<TMiniGameConfig>();
    EXPECT_FALSE(panel.Selector("WAIT_BILL_ESCROW_CONFIRMATION_SEC").isVisible());
    Choose(panel.Selector("MCNT_8_MODE"), "101");
    Key(panel, "btnRepeat");
    window.Frame();
    EXPECT_EQ(station.Counters->GetCounter(8, nullptr, true), 3);
    EXPECT_EQ(station.Row(THIS_STATION, "MCNT_8_SEEDED_MODE"), "101|101");
}
