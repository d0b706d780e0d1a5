#include "tests/platform/trial_server.h"
#include "tests/same_day.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/sas/sas_station.h"

namespace {

constexpr uint64_t EVERYTHING = 9999999999;

class Transfers : public SasTest {
protected:
    const Settings allKinds = {
        {"AFT_BONUS_ENABLED", "1"}, {"AFT_RESTRICTED_ENABLED", "1"}, {"AFT_NONRESTRICTED_ENABLED", "1"}};

    void Bet(int number) {
        Client->PrepareForBets();
        Client->RegisterClient(++game);
        Client->AllowBets();
        int x = 0, y = 0;
        station->FindModule<TBets>("Bets1")->GetNumberXY(number, &x, &y);
        Client->AddBet(x, y, 10);
        Client->SaveBets();
        Frame();
    }
    void Win(int number) {
        Bet(number);
        EndGame(number);
    }
    void EndGame(int number) {
        station->GenerateAction("SACalculateWinsExit", Client->CalculateWins(number));
        Client->UnregisterClient(game);
        station->GenerateAction("SAUnregisterFromGameExit");
        Frame();
    }
    int game = 0;
};

// A credit is 1.00; the machine may hold 100.00 and give 50.00.
TEST_F(Transfers, MoveWhatTheRulesAllowOrNothing) {
    Settings settings = allKinds;
    settings.insert({{"AFT_IN_LIMIT", "100"}, {"AFT_MAX_PAY_OUT", "50"}, {"AFT_ASSET_NUMBER", " 1"}});
    Start(settings, 100);
    const struct {
        const char* what;
        int cashable, restricted;
        Transfer transfer;
        int status, cashableAfter, restrictedAfter;
    } cases[] = {
        {"all three kinds", 0, 0, {0x00, 500, 300, 200}, 0x00, 7, 3},
        {"up to the limit", 90, 0, {0x00, 1000}, 0x00, 100, 0},
        {"above the limit", 90, 0, {0x00, 1100}, 0x84, 90, 0},
        {"halves that add up", 0, 0, {0x00, 150, 50}, 0x85, 0, 0},
        {"2^32 + 100 cents", 0, 0, {0x00, 4294967400}, 0x84, 0, 0},
        {"part: the cents are left", 0, 0, {0x00, 150, 0, 0, true}, 0x01, 1, 0},
        {"part: less than a credit", 0, 0, {0x00, 50, 500, 0, true}, 0x85, 0, 0},
        {"part: cashable gives way first", 94, 0, {0x00, 500, 200, 300, true}, 0x01, 98, 2},
        {"part: no room", 100, 0, {0x00, 500, 0, 0, true}, 0x84, 100, 0},
        {"a bonus knows no limit", 100, 0, {0x10, 500, 0, 100}, 0x00, 106, 0},
        {"a restricted bonus", 0, 0, {0x10, 500, 100}, 0x82, 0, 0},
        {"all to the host", 7, 3, {0x80, 700, 300}, 0x00, 0, 0},
        {"not what is there", 7, 3, {0x80, 1000}, 0x86, 7, 3},
        {"nothing at all", 7, 3, {0x80, 0}, 0x86, 7, 3},
        {"more than may leave", 51, 0, {0x80, 5100}, 0x84, 51, 0},
        {"part: as much as may leave", 45, 20, {0x80, EVERYTHING, EVERYTHING, EVERYTHING, true}, 0x01, 0, 15},
        {"part: what was asked for", 7, 3, {0x80, 250, 0, 0, true}, 0x01, 5, 3},
        {"a win that nobody made", 51, 0, {0x90, 5100}, 0x8B, 51, 0},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Empty();
        Give(row.cashable, row.restricted);
        const Outcome outcome = Host.Move(row.transfer);
        EXPECT_EQ(outcome.Status, row.status);
        EXPECT_EQ(Credits(CASHABLE), row.cashableAfter);
        EXPECT_EQ(Credits(RESTRICTED), row.restrictedAfter);
        EXPECT_EQ(outcome.Cashable + outcome.Nonrestricted, 100 * std::abs(row.cashableAfter - row.cashable));
        EXPECT_EQ(outcome.Restricted, 100 * std::abs(row.restrictedAfter - row.restricted));
        EXPECT_EQ(Host.Meter(0x0C), Balance());
        Pass(500);
        ASSERT_EQ(Lock(), LOCK_NONE) << "no player has asked for his money";
    }
    EXPECT_EQ(100 * (Host.Meter(0x17) + Host.Meter(0x1E)), Host.TransferredIn);
    EXPECT_EQ(Host.Meter(0xB8) + Host.Meter(0xBA), Host.TransferredOut);
}

TEST_F(Transfers, AreRefusedAtOnceWhenTheRequestIsUnfit) {
    Start();
    Host.Ask(Hex("73 1D 01 01000000") + Bytes(20, 0x5A) + Bytes(4));
    ASSERT_EQ(Host.Move({0x00, 100, 0, 0, false, "first"}).Status, 0x00);
    const struct {
        const char* what;
        Transfer transfer;
        int status;
    } cases[] = {
        {"restricted money is off", {0x00, 0, 100}, 0xC1},
        {"bonuses are off", {0x10, 100}, 0xC1},
        {"an unknown type", {0x33, 100}, 0xC1},
        {"with a receipt", {0x00, 100, 0, 0, false, "", 0x81}, 0x90},
        {"without the lock that it asks for", {0x00, 100, 0, 0, false, "", 0x40}, 0x94},
        {"another asset", {0x00, 100, 0, 0, false, "", 0, 2}, 0x93},
        {"another key", {0x00, 100, 0, 0, false, "", 0, 1, Bytes(20, 0x5B)}, 0x89},
        {"the last ID", {0x00, 100, 0, 0, false, "first"}, 0x81},
        {"a long ID", {0x00, 100, 0, 0, false, std::string(190, 'x')}, 0x95},
        {"a separator in the ID", {0x00, 100, 0, 0, false, "a|b"}, 0x95},
        {"a zero in the ID", {0x00, 100, 0, 0, false, std::string("a\0b", 3)}, 0x95},
    };
    for (const auto& row : cases) EXPECT_EQ(Host.Request(row.transfer).Status, row.status) << row.what;

    Client->LockClient(LOCK_DOOR_OPEN);
    Frame();
    EXPECT_EQ(Host.Request({0x00, 100}).Status, 0x87);
    Client->UnlockClient();
    EXPECT_EQ(Stored("AFT_CURRENT"), "1");
    for (const char* staked : {"ClientAfterBet", "ClientBetsUnknown"}) {
        station->GenerateAction(staked);
        Frame();
        EXPECT_EQ(Host.Request({0x00, 100}).Status, 0x87) << staked;
        station->GenerateAction("SAOpenBetsEnter");  // the ball was lost
        Frame();
        EXPECT_EQ(Host.Move({0x00, 100}).Status, 0x00) << staked;
    }
    EXPECT_EQ(Balance(), 300);
}

TEST_F(Transfers, AreAnsweredPendingAndThenWithTheirRecord) {
    StayWithinOneDay();
    Start(allKinds);
    EXPECT_EQ(Host.Ask("72 02 FF 05"), Hex("72 03 00 FF FF"));
    Transfer transfer{0x00, 1250, 300, 0, false, "AB", 0x03};
    transfer.Terms = Hex("12312031 3412");
    const Bytes pending =
        Hex("72 2B 00 40 FF 00 0000001250 0000000300 0000000000 03 01000000 02 'AB 00000000 000000 12312031 "
            "3412 00 00 00");
    EXPECT_EQ(Host.Ask(transfer.Poll()), pending);
    EXPECT_EQ(Host.Ask(transfer.Poll()), pending) << "asked again";
    EXPECT_EQ(Host.Raw(WithCrc(Hex("01 72 02 FF 00"))), WithCrc(Bytes{1} + pending));
    ASSERT_TRUE(Alone([&] { return Balance() == 1550; }));
    Host.IsAttentive = false;
    ASSERT_TRUE(Host.Hears(0x69, 2)) << "an acknowledged 'pending' is not the outcome";

    EXPECT_EQ(Outcome(Host.Ask(transfer.Poll())).Status, 0x00);
    EXPECT_EQ(Outcome(Host.Ask(Transfer{0x00, 1, 0, 0, false, "AB"}.Poll())).Status, 0x87);
    const Bytes done = Host.Ask("72 02 FF 00");
    EXPECT_EQ(done, Hex("72 3D 01 00 FF 00 0000001250 0000000300 0000000000 03 01000000 02 'AB") +
                        Part(done, 29, 7) +
                        Hex("12312031 3412 06 000000001250 06 000000000300 06 000000000000"));
    EXPECT_EQ(Part(done, 29, 4), Part(Host.Ask("7E"), 1, 4));
    EXPECT_EQ(Host.Ask("74 FF 00 0000"),
              Hex("74 23 01000000 FF 13 03 B0 46 0000001250 0000000300 0000000000 0009998450 12312031 3412"));

    Host.IsAttentive = true;
    for (const char* left : {"12312031", ""}) {
        const Outcome out = Host.Move({0x80, 0, 150, 0, true});
        EXPECT_EQ(Digits(Part(out.Answer, 36, 6)), "123120313412");
        EXPECT_EQ(out.Answer[21], 0x03) << "the flags that were set last";
        EXPECT_EQ(Stored("PREV_RESTRICTED_EXPIRATION"), left);
    }
}

TEST_F(Transfers, OfAmountsThatCannotBeBookedAreRefused) {
    Start({{"AFT_BONUS_ENABLED", "1"}, {"AFT_IN_LIMIT", "42949673"}});
    Bytes noBcd = Transfer{0x00, 1200, 0, 0, false, "X"}.Poll();
    noBcd[9] = 0xA0;
    Host.Ask(noBcd);
    Host.IsAttentive = false;
    ASSERT_TRUE(Host.Hears(0x69));
    EXPECT_EQ(Outcome(Host.Ask("72 02 FF 00")).Status, 0x83);
    Host.IsAttentive = true;

    EXPECT_EQ(Host.Move({0x00, 1000}).Status, 0x00) << "a limit whose cents don't fit 32 bits";
    EXPECT_EQ(Host.Move({0x10, 2147483000}).Status, 0x84);
    station->Db->SQLExecute("update MONETARY_CONVERSION set MON_C_COEFFICIENT = 10 where MON_C_ID = 1004");
    EXPECT_EQ(Host.Move({0x00, 1000}).Status, 0x9F);
    EXPECT_EQ(Client->GetPlayerBalance(), 1000);
    EXPECT_EQ(Host.Meter(0xA0), 1000);
    EXPECT_EQ(Logged("Payin OK"), 1) << "nobody hears of a booking that was taken back";

    Start({{"BILL_CURRENCY_TO_CREDIT", "15"}, {"BILL_CREDIT_TO_CURRENCY", "1000"}});
    EXPECT_EQ(Host.Move({0x00, 300}).Status, 0x8C);
    Client->StartUnattendedPayOUT(-1);
    EXPECT_TRUE(HandpayWaits());
    EXPECT_EQ(Balance(), 1000);
}

TEST_F(Transfers, HistoryIsARingAndADamagedEntryLosesOnlyItself) {
    Start({{"AFT_CURRENT", "69"}, {"AFT_HISTORY_69", "00|45|zz"}});
    for (const char* id : {"a", "b", "c"}) ASSERT_EQ(Host.Move({0x00, 5, 0, 0, false, id}).Status, 0x00);
    Start();
    const std::pair<const char*, const char*> cases[] = {{"00", "c"}, {"FF", "c"}, {"FE", "b"},
                                                         {"FD", "a"}, {"FC", ""},  {"46", "a"},
                                                         {"01", "b"}, {"47", ""},  {"80", ""}};
    for (const auto& [index, id] : cases)
        EXPECT_EQ(Outcome(Host.Ask(std::string("72 02 FF ") + index)).Id, id) << index;
    EXPECT_EQ(Host.Ask("72 02 FE 45"), Hex("72 03 45 FF FF"));
}

TEST_F(Transfers, TheHostsLockEndsByTimeAndSparesALaterCashOut) {
    Start();
    Give(100);
    EXPECT_EQ(Host.Ask("74 00 08 0700")[6], 0xFF) << "not for a bonus, which is off";
    EXPECT_EQ(Host.Ask("74 00 01 0700")[6], 0x00);
    Frame();
    EXPECT_EQ(Lock(), LOCK_TRANSACTION);
    EXPECT_FALSE(Devices->Enabled);
    ASSERT_TRUE(Unlocks());
    EXPECT_EQ(Host.Heard(0x6F), 2);
    EXPECT_TRUE(Devices->Enabled);

    Set("SAS_CASHOUT_PRIORITY", "TICKET");
    Host.IsAttentive = false;
    Client->StartUnattendedPayOUT(-1);
    Pass(3000);
    EXPECT_EQ(Lock(), LOCK_TRANSACTION);
    EXPECT_EQ(Host.Heard(0x6F), 2);

    // The host's own lock comes and goes meanwhile.
    for (const char* poll : {"74 80 00 0000", "74 00 01 0700", "74 80 00 0000"}) {
        EXPECT_EQ(Host.Ask(poll)[6], 0x00) << "locked";
        Frame();
        EXPECT_EQ(Lock(), LOCK_TRANSACTION) << poll;
    }
    EXPECT_TRUE(Devices->Enabled);
    EXPECT_EQ(Host.Request({0x80, 0, 0, 0, true}).Status, 0x40);
    EXPECT_TRUE(Host.Until([&] { return Stored("AFT_CURRENT_TRANSACTION").empty(); }));
    Pass(500);
    EXPECT_EQ(Lock(), LOCK_TRANSACTION) << "the host has taken nothing";
}

// The words are what the player, an attendant or a door does; "relock" is both at once.
TEST_F(Transfers, TheHostLiftsNoLockThatSomebodyElseHasAskedFor) {
    Start();
    constexpr char LOCK_TRANSFERS[] = "74 00 01 0700", CANCEL[] = "74 80 00 0000";
    const struct {
        std::vector<std::string> steps;
        int lock;
    } cases[] = {
        {{"lock", "02"}, 1},
        {{"lock", "01", "02"}, 1},
        {{"01", "lock", "02"}, 1},
        {{"01", "relock", "02"}, 1},
        {{"01", "unlock", "lock", "01", "02"}, 1},
        {{"lock", LOCK_TRANSFERS, CANCEL}, 1},
        {{LOCK_TRANSFERS, "lock", CANCEL}, 1},
        {{LOCK_TRANSFERS, "lock", "unlock", CANCEL}, 0},
        {{"door", "01", "02", CANCEL}, LOCK_DOOR_OPEN},
        {{"01", "02"}, 0},
        {{"01", LOCK_TRANSFERS, "02"}, LOCK_TRANSACTION},
        {{LOCK_TRANSFERS, "01", CANCEL}, 1},
        {{LOCK_TRANSFERS, "01", CANCEL, "02"}, 0},
    };
    for (const auto& row : cases) {
        std::string story;
        for (const std::string& step : row.steps) {
            story += step + ", ";
            if (step == "unlock" || step == "relock") Client->UnlockClient();
            if (step == "lock" || step == "relock") Client->LockClient(1);
            if (step == "door") Client->LockClient(LOCK_DOOR_OPEN);
            if (std::isdigit(step[0])) Host.Ask(step);
            Frame();
            Frame();
        }
        EXPECT_EQ(Lock(), row.lock) << story;
        for (const char* poll : {"02", CANCEL}) Host.Ask(poll);
        Frame();
        Client->UnlockClient();
        Frame();
        ASSERT_EQ(Lock(), LOCK_NONE) << story;
    }
}

TEST_F(Transfers, ShutdownWaitsForAFreeStationAndStartupLiftsNothingElse) {
    Start();
    Client->LockClient(LOCK_HOPPER);
    for (const char* poll : {"01", "02", "74 00 01 0001", "74 80 00 0000"}) {
        Host.Ask(poll);
        Frame();
        EXPECT_EQ(Lock(), LOCK_HOPPER) << poll;
    }
    Host.Ask("01");
    Frame();
    Client->UnlockClient();
    Frame();
    EXPECT_EQ(Lock(), 1);
    Host.Ask("02");
    Frame();
    EXPECT_EQ(Lock(), LOCK_NONE);
}

TEST_F(Transfers, ALateAnswerToACashOutCannotTakeWhatTheAttendantPays) {
    Start();
    Give(700);
    Host.IsAttentive = false;
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(HandpayWaits());
    EXPECT_GT(Host.Heard(0x6A), 3);
    EXPECT_EQ(Host.Request({0x80, 700}).Status, 0x87);
    ASSERT_TRUE(Host.Hears(0x51));
    Pass(16000);
    Host.Ask("1A");
    ASSERT_TRUE(Host.Hears(0x51, 2)) << "the host has not asked for the amount";
    EXPECT_EQ(Host.Ask("1B"), Hex("1B 00 80 0000000700 0000 00") + Bytes(10));
    EXPECT_EQ(Host.Ask("94"), Hex("94 00"));
    ASSERT_TRUE(Host.Hears(0x52));
    EXPECT_EQ(Host.Ask("94"), Hex("94 02"));
    EXPECT_EQ(Host.Meter(0x03), 700);
    EXPECT_TRUE(Unlocks());

    // Accepted a moment before a hand pay that SAS has not started.
    Host.IsAttentive = true;
    Give(300);
    ASSERT_EQ(Host.Request({0x80, 300}).Status, 0x40);
    Client->StartHandpayPayout();
    ASSERT_TRUE(Host.Until([&] { return Host.IsSettled(); }));
    EXPECT_EQ(Host.LastOutcome.Status, 0x87);
    EXPECT_EQ(NumberAt(Host.Ask("1B"), 3, 5), 300);
    Keys->HandpayCommit();
    EXPECT_TRUE(Unlocks());

    Frame();
    EXPECT_EQ(Host.Move({0x80, 300}).Status, 0x86);
    Pass(1000);
    EXPECT_EQ(Lock(), LOCK_NONE) << "there is nothing to pay by hand";
}

TEST_F(Transfers, AWheelInErrorLetsMoneyOutOnly) {
    Start();
    Give(700);
    station->GenerateAction("SAEnterErrorGameError");
    Pass(100);
    EXPECT_EQ(Host.Request({0x00, 50}).Status, 0x87);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Unlocks());
    EXPECT_EQ(Host.TransferredOut, 700);
    EXPECT_EQ(Host.Heard(0x51), 0);
}

TEST_F(Transfers, OneToTheMachineDoesNotKeepTheHostFromACashOut) {
    Start();
    Give(700);
    Host.IsAttentive = false;
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Host.Hears(0x6A));
    ASSERT_EQ(Host.Request({0x00, 50}).Status, 0x40);
    Host.IsAttentive = true;
    ASSERT_TRUE(Unlocks());
    EXPECT_EQ(Host.TransferredOut, 750);
    EXPECT_EQ(Host.Heard(0x51), 0);
}

TEST_F(Transfers, ACashOutThatTheHostsAnswerDoesNotPayIsPaidByHand) {
    Start();
    const std::pair<const char*, Transfer> answers[] = {
        {"of the wrong type", {0x90, 700}}, {"a part", {0x80, 100}}, {"nothing", {0x80, 0, 0, 0, true}}};
    for (const auto& [what, answer] : answers) {
        SCOPED_TRACE(what);
        Give(700);
        Host.Events.clear();
        Host.IsAttentive = false;
        Client->StartUnattendedPayOUT(-1);
        ASSERT_TRUE(Host.Hears(0x6A));
        ASSERT_EQ(Host.Request(answer).Status, 0x40);
        EXPECT_TRUE(HandpayWaits());
        Host.IsAttentive = true;
        Host.CatchUp();
        Keys->HandpayCommit();
        ASSERT_TRUE(Unlocks());
    }
}

TEST_F(Transfers, TheHostTakesWhatTheHoppersCannotPay) {
    Start(allKinds);
    for (const bool isAttentive : {true, false}) {
        Give(300, 500);
        Host.IsAttentive = isAttentive;
        Client->LockClient(LOCK_HOPPER);
        EXPECT_TRUE(Client->CashOutAtHost(800));
        ASSERT_TRUE(isAttentive ? Unlocks() : HandpayWaits());
        EXPECT_EQ(Balance(), isAttentive ? 0 : 800);
    }
    EXPECT_EQ(Host.TransferredOut, 800);
}

TEST_F(Transfers, OneThatWasAcceptedLeavesAloneWhatTheHoppersHaveBegunToPay) {
    Start();
    Give(300);
    ASSERT_EQ(Host.Request({0x80, 300}).Status, 0x40);
    Client->LockClient(LOCK_HOPPER);
    ASSERT_TRUE(Host.Until([&] { return Host.IsSettled(); }));
    EXPECT_EQ(Host.LastOutcome.Status, 0x87);
    Pass(1000);
    EXPECT_EQ(Lock(), LOCK_HOPPER);
    EXPECT_EQ(Balance(), 300);
}

TEST_F(Transfers, ABonusJackpotWaitsForTheAttendantWhateverTheCeiling) {
    Settings settings = allKinds;
    settings["MAX_CREDITS"] = "1000";
    Start(settings);
    Give(10, 30);
    EXPECT_EQ(Host.Move({0x11, 1000, 0, 500}).Status, 0x00);
    ASSERT_TRUE(HandpayWaits());
    Keys->HandpayCommit();
    EXPECT_EQ(Credits(CASHABLE), 10);
    EXPECT_EQ(Credits(RESTRICTED), 30);
    EXPECT_EQ(Host.Meter(0x21), 1500);

    EXPECT_EQ(Host.Move({0x10, 1000}).Status, 0x00);
    ASSERT_TRUE(HandpayWaits());
    EXPECT_EQ(Keys->GetPayoutCredit(), 40) << "of a bonus that the machine pays, only the excess";
}

TEST_F(Transfers, ABonusThatIsTakenBackAsksForNoHandPay) {
    Start({{"AFT_BONUS_ENABLED", "1"}, {"MAX_CREDITS", "1000"}});
    Give(900);
    for (const char* sql :
         {"create exception FULL_DISK 'full'",
          "create trigger FAIL_BONUS on transaction commit as begin if (exists(select * from "
          "CREDIT_TRANSFERS where CLIENT_IP = 'External Bonus')) then exception FULL_DISK; end"})
        ASSERT_TRUE(station->Db->SQLExecute(sql));
    EXPECT_EQ(Host.Move({0x10, 500}).Status, 0x9F);
    Pass(1000);
    EXPECT_EQ(Lock(), LOCK_NONE);
    EXPECT_EQ(Logged("AFT Bonus IN"), 0);
}

TEST_F(Transfers, AWinAboveTheLimitGoesToTheHostOrElseIsPaidByHand) {
    Start({{"AFT_MAX_PAY_OUT", "5"}});
    Give(300, 200);
    Bet(17);
    station->GenerateAction("SACalculateWinsExit", Client->CalculateWins(17));
    Pass(3000);
    EXPECT_EQ(Host.Heard(0x6B), 0) << "it would be refused";
    Client->UnregisterClient(game);
    station->GenerateAction("SAUnregisterFromGameExit");
    ASSERT_TRUE(Host.Until([&] { return Host.TransferredOut != 0; }));
    EXPECT_EQ(Host.LastOutcome.Cashable, 360);
    EXPECT_EQ(Credits(CASHABLE), 300);
    EXPECT_EQ(Credits(RESTRICTED), 190);

    Host.IsAttentive = false;
    Win(5);
    Client->StartUnattendedPayOUT(-1);
    Frame();
    EXPECT_EQ(Lock(), LOCK_NONE) << "no cash-out begins beside it";
    ASSERT_TRUE(HandpayWaits());
    EXPECT_EQ(Stored("AFT_WIN_CREDITS_TO_PAY"), "0");
    EXPECT_EQ(Keys->GetPayoutCredit(), 840);
}

TEST_F(Transfers, AWinThatWasPaidBeforeItsGameEndedIsNotTakenFromTheNextPlayer) {
    Start({{"AFT_MAX_PAY_OUT", "5"}});
    Give(300, 10);
    Bet(17);
    station->GenerateAction("SACalculateWinsExit", Client->CalculateWins(17));
    Pass(500);
    ASSERT_EQ(Stored("AFT_WIN_CREDITS_TO_PAY"), "360");
    Client->PayOUT(MCID_KEY_CASHABLE, Credits(CASHABLE), 0);  // by hand, or as coins
    Frame();
    Give(1000);
    Client->UnregisterClient(game);
    station->GenerateAction("SAUnregisterFromGameExit");
    Pass(12000);
    EXPECT_EQ(Host.TransferredOut, 0);
    EXPECT_EQ(Lock(), LOCK_NONE);
}

TEST_F(Transfers, APlayerWhoHasPlayedAllAwayIsCardedOut) {
    Start({{"AFT_AUTO_CASHOUT", "1"}});
    Host.Move({0x00, 10});
    Pass(8000);
    EXPECT_EQ(Host.Heard(0x6A), 0);
    Bet(17);
    ASSERT_EQ(Balance(), 0);
    Pass(8000);
    EXPECT_EQ(Host.Heard(0x6A), 0) << "the ball runs";
    Start();
    Pass(8000);
    EXPECT_EQ(Host.Heard(0x6A), 0) << "the stake is still in the database";
    EXPECT_EQ(Client->RecoverBets(), 0);
    EndGame(5);
    EXPECT_TRUE(Host.Until([&] { return Stored("AFT_AUTO_CASHOUT_STATE") == "4"; }));
    EXPECT_EQ(Host.LastOutcome.Type, 0x80);
}

TEST_F(Transfers, ALateEndOfASessionLeavesTheNextPlayersMoneyAlone) {
    Start({{"AFT_AUTO_CASHOUT", "1"}});
    Host.Move({0x00, 100});
    ASSERT_TRUE(Host.Until([&] { return Stored("AFT_AUTO_CASHOUT_STATE") == "1"; }));
    Host.IsAttentive = false;
    Empty();
    ASSERT_TRUE(Host.Hears(0x6A));
    ASSERT_EQ(Host.Request({0x00, 50}).Status, 0x40);
    Host.IsAttentive = true;
    Pass(10000);
    EXPECT_EQ(Balance(), 50);
}

class TransfersOnABadLine : public Transfers {
protected:
    TransfersOnABadLine() { database = cable.StationSide(); }
    ~TransfersOnABadLine() override { station.reset(); }
    platform::DatabaseAddress Created() {
        auto address = server.Address();
        address.Path += ".wheel";
        database::CreateOrUpdate(address);
        return address;
    }
    // The line breaks after other packets each time, until the answer to a commit was lost: halving finds the
    // first packet after which the money has moved. Two tries may differ by a few packets, so a narrow sweep
    // can step over the commit.
    void CutAroundTheCommit(int late, const std::function<bool(int)>& hasMovedWithCutAfter,
                            const std::function<bool()>& wasAnswerLost) {
        int early = 0;
        while (late - early > 1)
            (hasMovedWithCutAfter((early + late) / 2) ? late : early) = (early + late) / 2;
        for (const int reach : {2, 5, 12, 12}) {
            for (int packets = early - reach; packets <= late + reach; ++packets)
                hasMovedWithCutAfter(packets);
            if (wasAnswerLost()) return;
        }
        ADD_FAILURE() << "no answer to a commit was lost";
    }

    TrialServer server;
    CutLine cable{Created()};
};

// The line to the database breaks at one step of a transfer after the other, also at its commit, and stays
// broken for longer than the database service waits.
TEST_F(TransfersOnABadLine, TheHostIsToldWhatTheDatabaseDid) {
    Start();
    int refused = 0;
    const auto isMovedWithCutAfter = [&](int packets) {
        Host.Request({0x00, 100});
        cable.CutAfter(packets);
        Pass(3000);
        EXPECT_EQ(Host.Ask("1A").size(), 5u);
        cable.Heal();
        EXPECT_TRUE(Host.Until([&] { return Host.IsSettled() && Client->_getClientCredit() == 0; }));
        EXPECT_EQ(Balance(), Host.TransferredIn) << packets;
        EXPECT_TRUE(Host.Until([&] { return Stored("AFT_TRANSFER_STATUS") == "0"; }));
        Pass(1500);
        EXPECT_EQ(Host.Meter(0xA0), Host.TransferredIn) << packets;
        EXPECT_EQ(Host.Meter(0x0C), Host.TransferredIn) << packets;
        refused += Host.LastOutcome.Status == 0x9F;
        return Host.LastOutcome.HasMoved();
    };
    ASSERT_TRUE(isMovedWithCutAfter(100000));
    ASSERT_FALSE(isMovedWithCutAfter(0));
    CutAroundTheCommit(1024, isMovedWithCutAfter, [&] { return Logged("It stays pending") > 0; });
    EXPECT_GT(refused, 1);
}

// The line breaks while a hand pay is booked or reported. The attendant tries again until it is done.
TEST_F(TransfersOnABadLine, AHandPayIsReportedOnceWhateverTheDatabaseAnswered) {
    Start({{"TICKET_VALIDATION_TYPE", "ENHANCED"}});
    int paid = 0, lostAnswers = 0;
    const auto isBookedWithCutAfter = [&](int packets) {
        Give(10);
        station->GenerateAction("DoHandpay");
        EXPECT_TRUE(HandpayWaits());
        cable.CutAfter(packets);
        const bool isBooked = Keys->HandpayCommit() == 0;
        Pass(2000);
        cable.Heal();
        Pass(4000);  // what was missed is reported by then
        lostAnswers += !isBooked && Balance() == 0;
        EXPECT_TRUE(Host.Until([&] { return Keys->HandpayCommit() == 0; }));
        Pass(4000);
        EXPECT_EQ(station->Credits(METER_HANDPAY_RECEIPT_CENTS) +
                      station->Credits(METER_HANDPAY_FROM_CASHOUT_NORECEIPT),
                  paid += 10)
            << packets;
        return isBooked;
    };
    CutAroundTheCommit(256, isBookedWithCutAfter, [&] { return lostAnswers > 0; });
}

TEST_F(TransfersOnABadLine, AHandPayThatTheHostHasResetIsBookedOnceTheDatabaseAnswers) {
    Start();
    Give(700);
    station->GenerateAction("DoHandpay");
    ASSERT_TRUE(Host.Hears(0x51));
    Pass(1000);
    cable.CutAfter(0);
    ASSERT_EQ(Host.Ask("94").back(), 0x00);
    ASSERT_TRUE(Alone([&] { return Sas->IsLinkDown(); }));
    EXPECT_TRUE(Sas->HasResetHandpay()) << "nobody else may pay it meanwhile";
    cable.Heal();
    ASSERT_TRUE(Host.Connect());
    EXPECT_TRUE(Host.Hears(0x52));
    EXPECT_EQ(Host.Heard(0x51), 1) << "a host that pays at each reset would pay twice";
    EXPECT_EQ(Balance(), 0);
    EXPECT_TRUE(Sas->HasResetHandpay());
    Give(500);
    station->GenerateAction("DoHandpay");
    Frame();
    EXPECT_FALSE(Sas->HasResetHandpay());
    Keys->HandpayCommit();
}

// The station loses its power before the line is back.
TEST_F(TransfersOnABadLine, AHandPayThatTheHostHasHeardOfEndsForItOnce) {
    constexpr int ONCE_IT_IS_STORED = -1;  // the host hears it while the database is away
    Start();
    for (const bool isPaid : {false, true}) {
        for (const int packets : {ONCE_IT_IS_STORED, 0, 10, 20, 30, 40, 60, 80}) {
            SCOPED_TRACE((isPaid ? "paid, cut after " : "begun, cut after ") + std::to_string(packets));
            const auto cutOnceStoredIs = [&](const char* news) {
                if (packets != ONCE_IT_IS_STORED) return;
                EXPECT_TRUE(Alone([&] { return Stored(SAS_HANDPAY_EVENT) == news; }));
                cable.CutAfter(0);
            };
            Give(700);
            Host.Events.clear();
            if (!isPaid && packets >= 0) cable.CutAfter(packets);
            station->GenerateAction("DoHandpay");
            if (!isPaid) cutOnceStoredIs("700|0|0");
            Pass(1000);
            if (isPaid && packets >= 0) cable.CutAfter(packets);
            if (isPaid) Keys->HandpayCommit();
            if (isPaid) cutOnceStoredIs("700|1|82");
            Pass(1000);
            cable.CutAfter(0);
            station.reset();
            cable.Heal();
            Start();
            Pass(5000);
            EXPECT_EQ(Host.Heard(0x51), Host.Heard(0x52) + Host.Heard(0x55)) << Digits(Host.Events);
            EXPECT_LE(Host.Heard(0x51), 1);
            EXPECT_EQ(Host.Heard(0x52), isPaid && Balance() == 0);
            if (Balance() != 0) Client->PayOUT(MCID_KEY_CASHABLE, Credits(CASHABLE), 0);
        }
    }
}

}  // namespace
