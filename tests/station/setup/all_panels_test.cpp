#include <gmock/gmock.h>

#include <algorithm>

#include "framework/action_names.h"
#include "station/gui/input/board_keys.h"
#include "station/menus/setup_panel.h"
#include "station/setup/all_setup_panels.h"
#include "tests/station/setup/trial_operator.h"

using platform::DatabaseNull;
using platform::DatabaseValue;

namespace {

class AllPanels : public SetupTest {
protected:
    // With those that open from another one.
    AllPanels() {
        for (const TSetupRow& row : AllSetupPanels()) {
            auto* panel = dynamic_cast<TSetupBase*>(row.MakePanel(window.panel, 231, 157, 820, 710));
            panels.push_back(panel);
            const auto inner = ChildrenOf<TSettingsPanel>(*panel);
            if (!inner.empty()) panels.push_back(inner.back());
        }
    }

    void Show(TSetupBase& panel) {
        for (TSetupBase* other : panels) other->Hide();
        if (auto* outer = dynamic_cast<TSetupBase*>(panel.getParent())) outer->Show();
        panel.Show();
        window.Frame();
    }
    void StoreEverywhere(const DatabaseValue& number, const DatabaseValue& text) {
        for (TSetupBase* panel : panels)
            for (const auto& param : TPanelReader::Parameters(*panel))
                if (!param->Name.empty()) station.Store(param->Address, param->Name, number, text);
    }

    std::vector<TSetupBase*> panels;
};

std::set<std::string> CabinetKeys() {
    std::set<std::string> keys;
    for (int column = 0; column < 256; ++column)
        for (int row = 0; row < 256; ++row)
            for (const std::string& id : BoardKeyEventIds(column << 16 | row)) keys.insert(id);
    return keys;
}

}  // namespace

// Of two rows with one event id, both buttons would open the panel of the last.
TEST(SetupMenu, EveryRowHasAnEventOfItsOwn) {
    std::set<std::string> events;
    for (const TSetupRow& row : TSetupPanel::AllRows(AllSetupPanels()))
        EXPECT_TRUE(events.insert(row.Button.eventId).second) << row.Button.eventId << " stands in two rows.";
    EXPECT_GT(events.size(), 20u);
}

TEST_F(AllPanels, StoredValuesOfAnyKindSurviveASave) {
    const std::pair<DatabaseValue, DatabaseValue> oddValues[] = {
        {DatabaseNull{}, std::string()},      {int64_t{-7}, std::string("-7")},
        {INT64_MAX, DatabaseNull{}},          {INT64_MIN, std::string(40, '9')},
        {DatabaseNull{}, std::string("abc")}, {int64_t{12345}, std::string("12345")},
    };
    for (const auto& [number, text] : oddValues) {
        StoreEverywhere(number, text);
        station.Store(ALL_STATIONS, {{"BILL_CURRENCY_TO_CREDIT", 1}, {"BILL_CREDIT_TO_CURRENCY", 100}});
        station.GenerateAction(Action::Meter8ModeSaved);  // the counters' own row follows
        window.Frame();
        const TLines before = station.Settings();
        for (TSetupBase* panel : panels) {
            Show(*panel);
            Key(*panel, "btnBigSeries");
            if (panel != panels.front()) Key(*panel, "btnRepeat");
            window.Frame();
        }
        const TLines after = station.Settings();
        for (const std::string& row : before)
            EXPECT_NE(std::find(after.begin(), after.end(), row), after.end()) << row;
    }
}

TEST_F(AllPanels, WithoutRightsAndWithTheLogicDoorClosedNoKeyChangesAnything) {
    StoreEverywhere(int64_t{1}, std::string("1"));
    station.Store(ALL_STATIONS, {{"J_GOLD_EVERY_MIN", 50}, {"J_GOLD_EVERY_MAX", 30}});
    station.Doors->IOBoardType = 0x801000;
    station.Doors->Open = DOOR_BIG;
    station.Keys->Rights = std::set<int>{RIGHT_RESET_COUNTING_JACKPOT};  // which the door must stop
    const std::set<std::string> needNoRight = {
        "DEMO_TIME",       "BILL_RECYCLE_CHANNEL",         "DEF_LANGUAGE",       "AUDIO_LANG",
        "PLAYBACK_VOLUME", "PLAYBACK_VOICE_VERSION_INDEX", "CLIENT_DEFINE_AUDIO"};
    // The rest have no rights of their own: the menu guards them whole.
    const std::set<std::string> guarded = {"DEMO_TIME", "ALLOW_PAYIN_BY_ATTENDANT", "COIN_1_VALUE",
                                           "JACKPOT_ENABLE", "PAYOUT_FORCE_HANDPAY_TRESHOLD_CENTS"};
    const TLines before = station.Settings();
    int tried = 0;
    for (TSetupBase* panel : panels) {
        const auto& params = TPanelReader::Parameters(*panel);
        if (params.empty() || guarded.count(params.front()->Name) == 0) continue;
        ++tried;
        Show(*panel);
        for (TParamSlideValue* selector : ChildrenOf<TParamSlideValue>(*panel))
            if (needNoRight.count(selector->Param().Name) == 0) selector->action("btnBlack", nullptr);
        for (const std::string& key : CabinetKeys()) {
            if (key == "btnClear") continue;
            Key(*panel, key);
            Key(*panel, key);
            window.Pass(40);
            EXPECT_EQ(panel->FrontPanel(), panel) << key;
        }
        window.BoardKey(218, 218);
        EXPECT_FALSE(panel->isVisible()) << "the cabinet's Clear still leaves " << params.front()->Name;
    }
    EXPECT_EQ(tried, 5);
    EXPECT_EQ(station.Settings(), before);
    EXPECT_THAT(station.Calls, testing::Each("on")) << "a save only tells the jackpot what is stored";
}

TEST_F(AllPanels, AnOpenPanelAsksTheDatabaseNothing) {
    const auto transactions = [this] {
        return std::stoll(station.Sql("select current_transaction from RDB$DATABASE").at(0));
    };
    station.Store(ALL_STATIONS, {{"DENOMINATION_MODE", 2},
                                 {"STAKE_0_ENABLE", 1},
                                 {"STAKE_1_ENABLE", 1},
                                 {"JACKPOT_ENABLE", 1},
                                 {"JACKPOT_MODE", 1},
                                 {"BONUSSPIN_ENABLE", 1}});
    station.Counters->IncrementCounter(820, 1);
    station.Counters->IncrementPayINCounters(1);
    station.Doors->IOBoardType = 0x801000;
    station.Money->HasPrinter = station.Money->Refilling = true;
    station.RemoveTimedTasks(station.Counters);  // which ask it every 15 s, also without a panel
    int picture = 0;
    for (TSetupBase* panel : panels) {
        Show(*panel);
        window.Save(BUILD_DIR "/setup-panel-" + std::to_string(++picture) + ".png");
        const int64_t before = transactions();
        window.Pass(200);
        EXPECT_EQ(transactions(), before + 1) << typeid(*panel).name();
    }
}

TEST_F(AllPanels, WithTheDatabaseAwayTheEditsStayForTheNextSave) {
    station.Money->BillsInStore = 0;  // they would keep their channel
    for (TSetupBase* panel : panels) {
        const auto selectors = ChildrenOf<TParamSlideValue>(*panel);
        if (selectors.empty() || selectors.back()->Param().Name.empty()) continue;
        Show(*panel);
        auto* outer = dynamic_cast<TSetupBase*>(panel->getParent());
        TSetupBase& saving = outer == panels.front() ? *outer : *panel;
        TParamSlideValue& selector = *selectors.back();
        selector.NextValue();
        const std::string chosen = selector.GetstrValue();
        station.Pilot->dbDisconnect();
        EXPECT_LT(saving.Save(), 0);
        EXPECT_EQ(Message(saving), "ERROR||Database error");
        station.Pilot->dbConnect();
        EXPECT_EQ(saving.Save(), SAVE_DONE) << Message(saving);
        EXPECT_EQ(station.Row(selector.Param().Address, selector.Param().Name), chosen + "|" + chosen);
    }
}

TEST_F(AllPanels, NothingIsSavedOverValuesThatWereNotRead) {
    station.Pilot->dbDisconnect();
    for (TSetupBase* panel : panels) Show(*panel);
    station.Pilot->dbConnect();
    for (TSetupBase* panel : {panels[0], panels[7]}) EXPECT_EQ(panel->Save(), SAVE_REFUSED);
    EXPECT_EQ(station.Calls, TLines{}) << "a blank switch is not \"off\"";
}

// The lists are made by rules, in which one step too few is easily overlooked.
TEST_F(AllPanels, TheListsAreComplete) {
    const std::map<std::string, std::string> lists = {
        {"BALL_OUT_TIME", "17 0..20"},
        {"BLOW_TIME_2_MIN", "9 1900..2700"},
        {"MOTOR_SPEED_BETS_OPEN_1", "16 0..12"},
        {"ONLINE_SYSTEM_TYPE", "2 0..2101248"},
        {"J_GOLD_INCREMENT_PERCENT_CENTS", "50 0..390"},
        {"J_GOLD_RELOAD_POT_PERCENT_CENTS", "30 0..190"},
        {"J_GOLD_POT_RELOAD_INIT_CENTS", "19 0..100000"},
        {"J_GOLD_FREQUENCY", "118 10..100000"},
        {"J_GOLD_EVERY_MAX", "59 1..250"},
        {"J_GOLD_EVERY_MIN", "57 1..250"},
        {"J_GOLD_MAX_POT", "32 0..20000000"},
        {"J_GOLD_MIN_PLAYERS", "15 0..20"},
        {"JACKPOT_MIN_BET_CENTS", "64 1..5000"},
        {"PAYOUT_FORCE_HANDPAY_TRESHOLD_CENTS", "31 0..500000"},
        {"MINIGAME_MAX_CREDITOS_CENTS", "101 500..999999999"},
        {"MINIGAME_MAX_BANK_CENTS", "603 0..999999999"},
        {"MINIGAME_CYCLE_PERCENT_CENTS", "31 0..9500"},
        {"MCNT_8_MODE", "102 0..100"},
        {"ATTENDANT_MAX_PAYIN", "37 0..10000000"},
        {"MAX_CREDITS", "27 0..5000000"},
        {"PAY_IN_ALARM", "20 0..500000"},
        {"BILL_9_VALUE", "25 0..10000000"},
        {"COIN_8_VALUE", "7 0..200"},
        {"HOPER_2_CAPACITY", "13 500..4000"},
        {"BILL_CURRENCY", "28 EUR.."},
        {"BILL_CURRENCY_TO_CREDIT", "22 1..1000000"},
        {"FONT_SZ_GLOBAL", "17 11..32"},
        {"STAKE7_CHIP_6_VALUE", "44 1..0"},
    };
    std::map<std::string, std::string> found;
    for (TSetupBase* panel : panels) {
        for (TParamSlideValue* selector : ChildrenOf<TParamSlideValue>(*panel)) {
            if (lists.count(selector->Param().Name) == 0) continue;
            const std::string first = selector->GetstrValue();
            selector->PrevValue();
            found[selector->Param().Name] =
                std::to_string(selector->Count()) + " " + first + ".." + selector->GetstrValue();
        }
    }
    EXPECT_EQ(found, lists);
}
