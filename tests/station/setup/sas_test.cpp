#include "station/setup/sas/sas_config_panel.h"
#include "tests/station/sas/idle_sas.h"
#include "tests/station/setup/trial_operator.h"

namespace {

class SASSetup : public SetupTest {
protected:
    SASSetup() {
        station.Store(
            ALL_STATIONS,
            {{"ONLINE_SYSTEM_TYPE", 0x201000}, {"TICKET_VALIDATION", 1}, {"TICKET_EXPIRATION", 15}});
        station.Store(ALL_STATIONS, "TICKET_LOCATION", int64_t{0}, std::string("Casino"));
    }
};

}  // namespace

TEST_F(SASSetup, WhatTheHostHasSetIsShownAndNeverSaved) {
    auto& panel = station.Open<TSASConfigPanel>();
    const TLines before = station.Settings();
    station.SetParam("TICKET_LOCATION", "By the host");
    station.SetParam("EXPIRATION_7B", 7);
    window.Pass(40);
    EXPECT_EQ(panel.Field("TICKET_LOCATION").getText(), "By the host");
    EXPECT_EQ(panel.Selector("TICKET_EXPIRATION").GetintValue(), 7);
    EXPECT_EQ(panel.Selector("TICKET_EXPIRATION").Count(), 11);
    EXPECT_FALSE(panel.Selector("TICKET_EXPIRATION").isEnabled());
    EXPECT_EQ(panel.Save(), SAVE_NOTHING_CHANGED);
    EXPECT_EQ(station.Settings(), before);
}

TEST_F(SASSetup, WhatTheOperatorHasEditedStaysAndIsUsedAtOnce) {
    // The host's values are kept as the station's own.
    station.Store(THIS_STATION, "TICKET_LOCATION", platform::DatabaseNull{}, std::string("By the host"));
    station.Store(THIS_STATION, "TICKET_ADDRESS_1", platform::DatabaseNull{}, std::string("Its street"));
    auto& panel = station.Open<TSASConfigPanel>();
    panel.Field("TICKET_ADDRESS_2").setText(std::string(1001, 'x'));
    EXPECT_EQ(panel.Save(), SAVE_REFUSED);
    EXPECT_EQ(Message(panel), "ERROR||The text of \"Ticket Address 2\" is too long.");
    panel.Field("TICKET_ADDRESS_2").setText("");

    panel.Field("TICKET_LOCATION").setText("Bob's");
    Choose(panel.Selector("TICKET_EXPIRATION"), "60");
    window.Frame();
    Key(panel, "btnRepeat");
    window.Frame();
    EXPECT_EQ(station.Row(ALL_STATIONS, "TICKET_EXPIRATION"), "60|60");
    EXPECT_EQ(station.GetParam("TICKET_LOCATION")->AsString(), "Bob's");
    EXPECT_EQ(panel.Field("TICKET_LOCATION").getText(), "Bob's");
    EXPECT_EQ(panel.Selector("TICKET_EXPIRATION").GetintValue(), 60);
    EXPECT_EQ(station.Row(THIS_STATION, "TICKET_ADDRESS_1"), "|Its street");
}

TEST_F(SASSetup, TheServiceKeysActOnlyWhereTheirButtonsAre) {
    station.Store(THIS_STATION, {{"VALIDATION_CONF_SET", 1}, {"TICKETS_TO_PRINT", 4}});
    auto& panel = station.Open<TSASConfigPanel>();
    Choose(panel.Selector("TICKET_VALIDATION_TYPE"), "ENHANCED");
    for (const bool isThere : {false, true}) {
        Choose(panel.Selector("ONLINE_SYSTEM_TYPE"), isThere ? "2101248" : "0");
        station.Money->HasPrinter = isThere;
        for (const char* key : {"btn24", "btn26", "btn27", "btn25"}) Key(panel, key);
        window.Frame();
        EXPECT_EQ(station.Calls, isThere ? TLines{"VOID  DEMO  VOID"} : TLines{});
        EXPECT_EQ(station.Db->GetParamStrForIP(THIS_STATION, "TICKETS_TO_PRINT"), isThere ? "" : "4");
        EXPECT_EQ(station.Db->GetParamStrForIP(THIS_STATION, "VALIDATION_CONF_SET"), isThere ? "0" : "1");
    }
    EXPECT_EQ(Message(panel), "Printing LAST ticket|ERROR!!!|There is no last ticket to print");
}

TEST_F(SASSetup, TheServiceKeysLeaveATicketThatIsOwed) {
    station.Store(THIS_STATION, {{"TICKETS_TO_PRINT", 4}});
    auto* const sas = new IdleSAS;
    sas->OwedCents = 700;
    sas->Init(&station, "SAS1", nullptr);
    auto& panel = station.Open<TSASConfigPanel>();
    const struct {
        const char* Key;
        bool HasPrinter, HasBegun;
        std::string Answer;
    } cases[] = {
        {"btn24", true, false, "Another ticket has to come out first"},
        {"btn26", true, true, "Another ticket has to come out first"},
        {"btn26", false, false, "A ticket has to be paid by hand first"},
        {"btn26", false, true, "Print QUEUE cleared."},
    };
    for (const auto& row : cases) {
        station.Money->HasPrinter = row.HasPrinter;
        sas->HasBegun = row.HasBegun;
        window.Frame();
        Key(panel, row.Key);
        EXPECT_THAT(Message(panel), testing::HasSubstr(row.Answer));
        const bool isCleared = station.Db->GetParamStrForIP(THIS_STATION, "TICKETS_TO_PRINT").empty();
        EXPECT_EQ(isCleared, &row == std::end(cases) - 1);
    }
    Choose(panel.Selector("ONLINE_SYSTEM_TYPE"), "0");
    EXPECT_EQ(panel.Save(), SAVE_REFUSED);
    EXPECT_EQ(station.Calls, TLines{});
}

TEST_F(SASSetup, WhatTheDatabaseRefusesIsNotCalledCleared) {
    station.Store(THIS_STATION, {{"VALIDATION_CONF_SET", 1}, {"TICKETS_TO_PRINT", 4}});
    station.Redefine(
        {"create trigger REFUSE for CONFIGURATION before update as begin exception COUNTER_REFUSED; end"});
    auto& panel = station.Open<TSASConfigPanel>();
    Choose(panel.Selector("TICKET_VALIDATION_TYPE"), "ENHANCED");
    for (const char* key : {"btn26", "btn27"}) {
        panel.HideMessage();
        Key(panel, key);
        EXPECT_EQ(Message(panel), "ERROR||Database error") << key;
    }
    EXPECT_EQ(station.GetParam("TICKETS_TO_PRINT")->AsString(), "4");
}
