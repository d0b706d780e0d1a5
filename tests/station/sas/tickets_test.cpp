#include <set>

#include "tests/station/sas/sas_station.h"

namespace {

class Tickets : public SasTest {
protected:
    void Start(Settings settings = {}, int centsToACredit = 1) {
        settings.insert({{"SAS_CASHOUT_PRIORITY", "TICKET"}, {"AFT_INHOUSE_ENABLED", "0"}});
        SasTest::Start(settings, centsToACredit);
    }
    bool HasPrinted(size_t count) {
        return Devices->Tickets.size() >= count && Devices->IsIdle() && Sas->TicketCanPrint;
    }
    bool Prints(size_t count) {
        return Host.Until([&] { return Host.Printed.size() >= count && HasPrinted(count); });
    }
    // The status that the host reads.
    int Redeem(const std::string& number) {
        Host.Tickets[number].LastStatus = -1;
        Devices->Insert(number);
        EXPECT_TRUE(
            Host.Until([&] { return Host.Tickets[number].LastStatus >= 0 && !Devices->HoldsTicket(); }));
        Frame();
        return Host.Tickets[number].LastStatus;
    }
    void ExpectPaidByHand(int credits) {
        ASSERT_TRUE(HandpayWaits());
        EXPECT_EQ(Keys->GetPayoutCredit(), credits);
        Keys->HandpayCommit();
        EXPECT_TRUE(Unlocks());
        EXPECT_EQ(Balance(), 0);
    }
};

TEST_F(Tickets, ACashOutPrintsEachKindOfCreditUnderItsOwnNumber) {
    Start({{"TICKET_NUMBER", "9998"}}, 29);
    Host.Ask("7D 0C 0300 2D 04 'Nice 00 02 'A2");
    Host.Ask("7D 03 0300 00");  // no expiration
    ASSERT_EQ(Redeem(Host.IssueTicket(145, 1, Hex("12312031 0700"))), 0x01);
    Give(4200);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Prints(2));
    EXPECT_TRUE(Unlocks());
    EXPECT_EQ(Balance(), 0);

    const TTicketTexts cash = Devices->Tickets[0], promotion = Devices->Tickets[1];
    EXPECT_EQ(cash.BarCode, Host.Printed[0]);
    EXPECT_EQ(cash.ValidationNumber + cash.Title + cash.Address1 + cash.Address2 + cash.Kind,
              "07-4000-0000-0000-2002NiceAddress 1A2CASHOUT TICKET");
    EXPECT_EQ(cash.Amount + ", " + cash.AmountInWords,
              "EUR 1218.00, ONE THOUNSAND TWO HUNDRED EIGHTEEN EURO AND NO CENTS");
    EXPECT_EQ(cash.TicketNumber + ", " + cash.Expiration + ", " + cash.Machine,
              "TICKET #9999, 45 days, ASSET# 1");
    EXPECT_EQ(promotion.BarCode, Host.Printed[1]);
    EXPECT_EQ(promotion.Kind + ", " + promotion.AmountInWords,
              "PLAYABLE ONLY, ONE EURO AND FORTY FIVE CENTS");
    EXPECT_EQ(promotion.TicketNumber + ", " + promotion.Expiration, "TICKET #0000, 31/12/2031 (ID=7)");

    const Bytes record = Host.Ask("4D 02");
    EXPECT_EQ(record, Hex("4D 01 02") + Part(record, 3, 7) +
                          Hex("4000000000003003 0000000145 0000 08 12312031 0700"));
    EXPECT_EQ(Stored("VALIDATION_RECORD_0").substr(22),
              "07400000000000200200001218000"
              "00f270000004500000000000000000000");
    EXPECT_EQ(Host.Ask("50 00"), Hex("50 00 00000001 0000121800"));
    EXPECT_EQ(Host.Ask("50 01"), Hex("50 01 00000001 0000000145"));
    EXPECT_EQ(Host.Meter(0x16), 4205);
    EXPECT_EQ(Logged(Host.Printed[0].substr(8)) + Logged("0000001001"), 0)
        << "a number is as good as its money";

    Start({}, 29);
    Host.IsAttentive = false;
    Host.Events.clear();
    Give(3);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Host.Hears(0x57));
    Host.Ask("57");
    EXPECT_EQ(Host.Ask("58" + Host.Printed[1]), Hex("58 80")) << "its ticket is out";
    ExpectPaidByHand(3);
}

TEST_F(Tickets, ACashOutThatNoTicketCanPayIsPaidByHand) {
    const struct {
        const char* what;
        Settings settings;
        std::function<void()> spoil;
    } cases[] = {
        {"a silent host", {}, [&] { Host.IsAttentive = false; }},
        {"a denial", {}, [&] { Host.GrantsNumbers = false; }},
        {"no printer", {}, [&] { Devices->HasPrinter = false; }},
        {"a printer that fails before the host has answered",
         {},
         [&] {
             Host.Idle = [&] {
                 Devices->HasPrinter = Sas->TICKETCashoutCredits == 0;
                 Frame();
             };
         }},
        {"above the limit", {{"TICKET_OUT_LIMIT", "4"}}, [] {}},
        {"no seeds",
         {{"TICKET_OUT_LIMIT", "0"},
          {"TICKET_VALIDATION_TYPE", "ENHANCED"},
          {"TICKET_PRINT_HANDPAY_RECEIPT", "0"}},
         [] {}},
        {"no validation", {{"TICKET_VALIDATION_TYPE", "NONE"}}, [] {}},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Host.IsAttentive = Host.GrantsNumbers = true;
        Host.Idle = [this] { Frame(); };
        Start(row.settings);
        row.spoil();
        Give(401);
        Client->StartUnattendedPayOUT(-1);
        ASSERT_TRUE(HandpayWaits());
        if (row.settings.empty()) {
            EXPECT_EQ(Host.Ask("58 07 1111222233334444"), Hex("58 80")) << "too late";
        }
        ExpectPaidByHand(401);
        EXPECT_EQ(Devices->Tickets.size(), 0u);
        EXPECT_EQ(Stored("TICKETS_TO_PRINT") + Stored("VALIDATION_NUMBER_FOR_CASHABLE"), "");
    }
    EXPECT_EQ(Host.Meter(0x16), 0);
}

TEST_F(Tickets, CentsThatNoTicketCanPayCloseNoStationThatPaysInCoins) {
    Start();
    Devices->HasHoppers = true;
    station->AddActionListener("HOPER_CashoutButtonPressed", Devices, &PaperDevices::OnCashout);
    Devices->HasPrinter = false;
    Give(97);
    Client->StartUnattendedPayOUT(-1);
    EXPECT_TRUE(Unlocks());
    EXPECT_FALSE(Keys->isHandpayInsteadOfPayout());
    EXPECT_EQ(Balance(), 97);
    Give(3);
    Client->StartUnattendedPayOUT(-1);
    Frame();
    EXPECT_EQ(Devices->CoinsAskedFor, 100);
}

TEST_F(Tickets, EnhancedNumbersCountOnAndAFullBufferStopsCashOuts) {
    Start({{"TICKET_VALIDATION_TYPE", "ENHANCED"}});
    ASSERT_TRUE(Host.Hears(0x3F));
    EXPECT_EQ(Host.Ask("4C 214365 FFFF00"), Hex("4C 214365 FFFF00"));
    Host.ReadsRecords = false;
    std::set<std::string> numbers;
    for (size_t count = 1; count <= 31; ++count) {
        Give(10);
        Client->StartUnattendedPayOUT(-1);
        ASSERT_TRUE(Host.Until([&] { return HasPrinted(count); }));
        numbers.insert(Devices->Tickets.back().BarCode);
    }
    EXPECT_EQ(numbers.size(), 31u);
    EXPECT_EQ(Devices->Tickets[0].BarCode, "008580944925439488");

    Give(77);
    Client->StartUnattendedPayOUT(-1);
    ExpectPaidByHand(77);
    EXPECT_TRUE(Host.Until([&] { return Logged("Ticket buffer full") > 0; }));
    Pass(2000);
    EXPECT_EQ(Logged("Ticket buffer full"), 1);

    // An operator has asked for new seeds, too.
    Start({{"VALIDATION_RECORD_0", "0100"}, {"VALIDATION_RECORD_7", ""}, {"VALIDATION_CONF_SET", "0"}});
    EXPECT_EQ(Host.Ask("4C 214365 FFFF00"), Hex("4C 214365 1E0001")) << "the same seeds again";
    Host.ReadsRecords = true;
    ASSERT_TRUE(Host.Until([&] { return Host.Printed.size() == 30; }))
        << "all but the two damaged, and the receipt";
    EXPECT_EQ(Host.TicketsOut, 290);
    ASSERT_TRUE(Prints(1));
    EXPECT_EQ(Devices->Tickets[0].Kind + Devices->Tickets[0].Amount, "HANDPAY RECEIPTEUR 0.77");
    EXPECT_EQ(numbers.count(Devices->Tickets[0].BarCode), 0u);
    EXPECT_EQ(Host.Ask("50 10"), Hex("50 10 00000001 0000000077"));

    Host.Ask("4C 214365 1E0001");
    Give(5);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Prints(2)) << "the host has counted back to the number of the receipt";
    EXPECT_NE(Devices->Tickets[1].BarCode, Devices->Tickets[0].BarCode);
}

// The attendant has paid, and the power goes before the next frame.
TEST_F(Tickets, AHandPayThatAPowerCutKeptFromTheHostIsReportedOnceAtTheStart) {
    Start({{"TICKET_VALIDATION_TYPE", "ENHANCED"}});
    Host.Ask("4C 214365 FFFF00");
    const auto payByHand = [&](int credits) {
        Give(credits);
        station->GenerateAction("DoHandpay");
        ASSERT_TRUE(HandpayWaits());
        Host.Events.clear();
        ASSERT_EQ(Keys->HandpayCommit(), 0);
    };
    const auto reported = [&] {
        Pass(2000);
        return std::vector<int64_t>{Host.Heard(0x52), station->Credits(METER_HANDPAY_RECEIPT_CENTS),
                                    station->Credits(METER_HANDPAY_FROM_CASHOUT_NORECEIPT)};
    };
    const struct {
        const char* what;
        Settings settings;
        int64_t receipts, withoutReceipt;
    } cases[] = {
        {"with a receipt", {}, 77, 0},
        {"without a receipt", {{"TICKET_VALIDATION", "0"}}, 77, 77},
        {"not validated", {{"TICKET_PRINT_HANDPAY_RECEIPT", "0"}}, 77, 77},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Start(row.settings);
        payByHand(77);
        station->Db->StartTransaction();  // so that an orderly end stores nothing
        const std::vector<int64_t> once{1, row.receipts, row.withoutReceipt};
        Start();
        EXPECT_EQ(reported(), once);
        const size_t printed = row.settings.empty() ? 1 : 0;
        EXPECT_TRUE(Host.Until([&] { return Devices->Tickets.size() == printed; }));
        Start();
        EXPECT_EQ(reported(), once);
    }

    Start({{"TICKET_VALIDATION", "1"}, {"TICKET_PRINT_HANDPAY_RECEIPT", "1"}});
    payByHand(5);
    EXPECT_EQ(reported(), (std::vector<int64_t>{1, 82, 77}));
    station->Db->IncCounter(station->Address, COUNTER_HANDPAY_CREDITS, 1000);
    Start();
    EXPECT_EQ(reported(), (std::vector<int64_t>{1, 82, 77})) << "paid while the station had no host";
}

TEST_F(Tickets, AHandPayCountsAReceiptOnlyWhenOneCanCome) {
    Start({{"TICKET_VALIDATION_TYPE", "ENHANCED"}}, 100);
    Host.Ask("4C 214365 FFFF00");
    const struct {
        const char* what;
        bool hasPrinter;
        int credits;
        int receipts;
    } cases[] = {
        {"no printer", false, 7, 0},
        {"above the largest ticket", true, 100'000'000, 0},
        {"one that the printer refuses for now", true, 8, 1},
    };
    Devices->RefusePrints(100);
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Devices->HasPrinter = row.hasPrinter;
        const int64_t without = station->Credits(METER_HANDPAY_FROM_CASHOUT_NORECEIPT);
        Give(row.credits);
        station->GenerateAction("DoHandpay");
        ASSERT_TRUE(HandpayWaits());
        EXPECT_EQ(Keys->HandpayCommit(), 0);
        Pass(2000);
        EXPECT_EQ(station->Credits(METER_HANDPAY_RECEIPT_QTY), row.receipts);
        EXPECT_EQ(station->Credits(METER_HANDPAY_FROM_CASHOUT_NORECEIPT) - without,
                  row.receipts ? 0 : 100LL * row.credits);
        EXPECT_EQ(Stored("TICKET_REC_TO_PRINT").empty(), row.receipts == 0);
    }
    EXPECT_EQ(Part(Host.Ask("4D FF"), 1, 1), Hex("10")) << "its money is paid, whatever becomes of the paper";
}

// Its list of hand pays tells the cage what is still to be paid.
TEST_F(Tickets, AHandPayThatTheHostHasHeardOfEndsForItAlsoAfterAPowerCut) {
    const struct {
        const char* what;
        std::function<void()> ends;
        uint8_t event;
    } cases[] = {
        {"the power ends it", [] {}, 0x55},
        {"it was paid, and the host wasn't there", [this] { EXPECT_EQ(Keys->HandpayCommit(), 0); }, 0x52},
        {"it was called off, and the host wasn't there", [this] { Client->UnlockClient(); }, 0x55},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Start();
        Give(20);
        station->GenerateAction("DoHandpay");
        ASSERT_TRUE(HandpayWaits());
        ASSERT_TRUE(Host.Hears(0x51));
        row.ends();
        for (int frame = 0; frame < 3; ++frame) Frame();
        station->Db->StartTransaction();  // so that an orderly end stores nothing
        Host.Events.clear();
        Start();
        Pass(5000);
        EXPECT_EQ(Host.Heard(row.event), 1);
        EXPECT_EQ(Host.Heard(row.event ^ 0x52 ^ 0x55), 0);
        Host.Events.clear();
        Start();
        Pass(5000);
        EXPECT_EQ(Host.Heard(0x52) + Host.Heard(0x55), 0) << "it has heard of it";
        Empty();
    }
}

// Else a power cut just then would make it forget what the host has heard.
TEST_F(Tickets, WhatIsBeingStoredIsNotStoredYet) {
    Start();
    Set(SAS_HANDPAY_EVENT, "heard");
    bool isStored = true;
    Sas->Parameters.StoreWith({},
                              [&] { return isStored = Sas->Parameters.IsStored(SAS_HANDPAY_EVENT), true; });
    EXPECT_FALSE(isStored);
    EXPECT_TRUE(Sas->Parameters.IsStored(SAS_HANDPAY_EVENT));
    Set(SAS_HANDPAY_EVENT, "");
}

// Two players' hand pays, with the host away until the second one waits, and any end of either.
TEST_F(Tickets, OfEachHandPayTheHostHearsTheBeginningAndThenTheEndOnce) {
    std::string told;
    size_t seen = 0;
    const auto listen = [&] {
        for (; seen < Host.Events.size(); ++seen) {
            const uint8_t event = Host.Events[seen];
            if (event == 0x51) told += "51 of " + std::to_string(NumberAt(Host.Ask("1B"), 3, 5)) + ", ";
            if (told == "51 of 700, ") {
                EXPECT_EQ(Host.Ask("94"), Hex("94 01")) << "another one waits";
            }
            if (event == 0x52 || event == 0x55) told += Digits({event}) + ", ";
        }
    };
    const auto hostHears = [&](const std::string& expected) {
        Host.Until([&] { return listen(), told.size() >= expected.size(); });
        Pass(500);
        listen();
        EXPECT_EQ(told, expected);
    };
    const auto begin = [&](int credits) {
        Give(credits);
        station->GenerateAction("DoHandpay");
        ASSERT_TRUE(Alone([&] { return Keys->isHandpayInsteadOfPayout(); }));
        for (int frame = 0; frame < 3; ++frame) Frame();
    };
    const auto loseThePower = [&] {
        station->Db->StartTransaction();  // so that an orderly end stores nothing
        ASSERT_EQ(Load({}), 0);
        Sas->Open();
        for (int frame = 0; frame < 3; ++frame) Frame();
    };
    const struct {
        const char* what;
        std::function<void()> ends;
        std::string event;
    } fates[] = {
        {"paid", [&] { EXPECT_EQ(Keys->HandpayCommit(), 0); }, "52, "},
        {"called off", [&] { Client->UnlockClient(); }, "55, "},
        {"ended by the power", loseThePower, "55, "},
        {"paid as the power went", [&] { EXPECT_EQ(Keys->HandpayCommit(), 0), loseThePower(); }, "52, "},
    };
    Start();
    for (const auto& first : fates) {
        for (const auto& second : fates) {
            SCOPED_TRACE(std::string(first.what) + ", then one " + second.what);
            told.clear();
            begin(700);
            first.ends();
            for (int frame = 0; frame < 3; ++frame) Frame();
            Empty();
            begin(500);
            hostHears("51 of 700, " + first.event + "51 of 500, ");
            second.ends();
            hostHears("51 of 700, " + first.event + "51 of 500, " + second.event);
            Empty();
        }
    }

    Give(300);
    station->GenerateAction("DoHandpay", 200);
    ASSERT_TRUE(Host.Hears(0x51, Host.Heard(0x51) + 1));
    EXPECT_EQ(NumberAt(Host.Ask("1B"), 3, 5), 200);
    station->GenerateAction("DoHandpay", 100);
    Frame();
    EXPECT_EQ(Host.Ask("94"), Hex("94 01")) << "it has grown";
    told.clear();
    seen = Host.Events.size();
    hostHears("51 of 300, ");
    EXPECT_EQ(Host.Ask("94"), Hex("94 00"));
    hostHears("51 of 300, 52, ");
}

TEST_F(Tickets, OneThatDoesNotComeOutIsOwedUntilItDoes) {
    Start({{"AFT_INHOUSE_ENABLED", "1"}});
    Give(2000);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Host.Until([&] { return Balance() == 0; }));
    EXPECT_EQ(Sas->OwedTicketCents(), 0) << "it is being printed";
    ASSERT_TRUE(Prints(1));
    Pass(10000);
    EXPECT_EQ(Sas->OwedTicketCents(), 0);

    Give(2000);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Host.Until([&] { return Balance() == 0; }));
    EXPECT_EQ(Sas->OwedTicketCents(), 0) << "the time of the last one is over, and not its own";
    Devices->HasPaper = false;
    Pass(10000);
    EXPECT_EQ(Sas->OwedTicketCents(), 2000);
    EXPECT_EQ(Host.Move({0x00, 300}).Status, 0x87) << "it would follow the ticket to the attendant";
    EXPECT_EQ(Balance(), 0);
    Start();
    Devices->HasPaper = false;
    Pass(10000);
    EXPECT_EQ(Sas->OwedTicketCents(), 2000);
    Devices->HasPaper = true;
    ASSERT_TRUE(Prints(1));
    EXPECT_EQ(Sas->OwedTicketCents(), 0);
}

TEST_F(Tickets, OneThatNoPrinterCanPrintIsPaidByHandThoughTheHostLives) {
    for (const bool isBroken : {true, false}) {
        SCOPED_TRACE(isBroken);
        Start();
        Give(2000);
        Client->StartUnattendedPayOUT(-1);
        ASSERT_TRUE(Host.Until([&] { return Balance() == 0; }));
        (isBroken ? Devices->IsBroken : Devices->HasPrinter) = isBroken;
        Pass(40000);
        ExpectPaidByHand(2000);
        EXPECT_EQ(Sas->OwedTicketCents() + Host.TicketsOut, 0);
    }
}

TEST_F(Tickets, OneThatCameOutBetweenTwoTriesIsPaidWhateverIsPrintedNext) {
    Start();
    Devices->IsJammed = true;
    Give(700);
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Host.Until([&] { return Logged("Ticket was possibly not printed") == 1; }));
    EXPECT_TRUE(Sas->IsTicketToCome());
    Devices->IsJammed = false;
    Devices->ComeOut();
    Frame();
    EXPECT_FALSE(Sas->IsTicketToCome());
    EXPECT_EQ(Logged("Print error: Already printed"), 1);
    TTicketTexts another;
    another.ValidationNumber = "another";
    EXPECT_TRUE(Devices->PrintTicket(another));
    Pass(60000);
    EXPECT_EQ(Devices->Tickets.size(), 2u);
    EXPECT_EQ(Sas->OwedTicketCents(), 0);
    EXPECT_EQ(Host.TicketsOut, 700);
}

// It may be printed only with a host, and the player can't wait for one.
TEST_F(Tickets, OneThatIsOwedWhenTheHostDiesIsPaidByHandUnlessItMayBeOut) {
    Link.linkTimeoutMs = 5000;
    LetClockRun();
    const struct {
        const char* what;
        std::function<void()> spoil;
        bool isPaidByHand;
    } cases[] = {
        {"no paper", [this] { Devices->HasPaper = false; }, true},
        {"the printer refuses it", [this] { Devices->RefusePrints(1000); }, true},
        {"the printer has taken it", [this] { Devices->IsJammed = true; }, false},
    };
    int64_t paidByHand = 0, printed = 0;
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Start();
        Host.Events.clear();
        Give(2000, 300);
        Client->StartUnattendedPayOUT(-1);
        ASSERT_TRUE(Host.Until([&] { return Balance() == 0; }));
        row.spoil();
        ASSERT_TRUE(Host.Until([&] { return Sas->OwedTicketCents() == 2300; }));
        for (int record = 0; record <= 31; ++record)
            EXPECT_EQ(NumberAt(Host.Ask(Bytes{0x4D, static_cast<uint8_t>(record)}), 18, 5), 0)
                << "the host would have it in its books beside the hand pay";

        ASSERT_TRUE(Alone([&] { return Keys->isHandpayInsteadOfPayout(); }));
        const int credits = row.isPaidByHand ? 2300 : 300;
        EXPECT_EQ(Keys->GetPayoutCredit(), credits);
        EXPECT_EQ(Balance(), credits);
        EXPECT_EQ(Keys->HandpayCommit(), 0);
        paidByHand += credits;
        printed += 2300 - credits;
        Devices->HasPaper = true;
        Devices->IsJammed = false;
        Devices->RefusePrints(0);
        EXPECT_TRUE(Alone([&] { return Devices->Tickets.size() == (row.isPaidByHand ? 0u : 1u); }))
            << "nobody but the printer can end it";
        ASSERT_TRUE(Host.Connect());
        EXPECT_TRUE(Host.Until([&] { return Host.Heard(0x52) > 0 && Host.TicketsOut == printed; }));
        Pass(10000);
        EXPECT_EQ(Sas->OwedTicketCents(), 0);
        EXPECT_EQ(Devices->Tickets.size(), row.isPaidByHand ? 0u : 1u);
        EXPECT_EQ(Host.Heard(0x51) * 10 + Host.Heard(0x52), 11);
        EXPECT_EQ(Host.TicketsOut, printed);
        EXPECT_EQ(Host.Meter(0x16), printed);
        EXPECT_EQ(station->Credits(COUNTER_HANDPAY_CREDITS), paidByHand);
        EXPECT_EQ(station->Credits(LIFETIME_COUNTER_OUT), paidByHand + printed);
    }
}

// Else the player goes on with credits that become a hand pay a moment later.
TEST_F(Tickets, AHostThatGoesWhileItIsAskedForANumberFreesNoStation) {
    Link.linkTimeoutMs = 5000;
    Start();
    Give(2000);
    Host.IsAttentive = false;
    Client->StartUnattendedPayOUT(-1);
    ASSERT_TRUE(Host.Hears(0x57));
    bool wasFree = false;
    EXPECT_TRUE(Alone([&] { return wasFree |= Lock() == LOCK_NONE, Keys->isHandpayInsteadOfPayout(); }));
    EXPECT_TRUE(Sas->IsLinkDown());
    EXPECT_FALSE(wasFree);
}

// The validator gives it back when the power returns.
TEST_F(Tickets, OneThatWasGrantedJustBeforeAPowerCutIsRefusedAfterTheStart) {
    Start();
    const std::string number = Host.IssueTicket(500);
    Host.IsAttentive = false;
    Devices->Insert(number);
    ASSERT_TRUE(Host.Hears(0x67));
    const Bytes data = Host.Ask("70");
    ASSERT_EQ(Digits(Part(data, 9, 9)), number);
    const Bytes grant = Bytes{0x71} + Counted(Bytes{0} + Bcd(500, 5) + Bytes{0} + Part(data, 9, 9));
    EXPECT_EQ(Host.Ask(grant)[2], 0x40);
    station->Db->StartTransaction();  // so that an orderly end stores nothing
    Host.IsAttentive = true;
    Start();
    ASSERT_TRUE(Host.Until([&] { return Host.Tickets[number].LastStatus >= 0; }));
    EXPECT_EQ(Host.Tickets[number].LastStatus, 0x87);
    EXPECT_EQ(Balance(), 0);
    Pass(1000);
    EXPECT_EQ(Redeem(number), 0);
    EXPECT_EQ(Balance(), 500);
}

// An operator has chosen such a credit while a ticket was owed, and its money is still the player's.
TEST_F(Tickets, CreditsOfBrokenCentsLeaveAnOwedTicketInTheQueue) {
    Start({{"BILL_CURRENCY_TO_CREDIT", "15"},
           {"BILL_CREDIT_TO_CURRENCY", "1000"},
           {"TICKETS_TO_PRINT", "500~CASHOUT TICKET"}});
    Devices->RefusePrints(100);
    ASSERT_TRUE(Host.Until([&] { return Sas->IsTicketToCome(); }));
    EXPECT_TRUE(Sas->IsHandpayToCome());
}

TEST_F(Tickets, TheQueueLosesOnlyADamagedEntryAndAFailedPrintIsTriedAgain) {
    Start({{"TICKETS_TO_PRINT", "junk#500~CASHOUT TICKET#7~WHAT#20~NONRESTRICTED TICKET"},
           {"BILL_CURRENCY", " € "}});
    Devices->RefusePrints(1);
    ASSERT_TRUE(Prints(2));
    ASSERT_EQ(Devices->Tickets.size(), 2u);
    EXPECT_EQ(Devices->Tickets[0].Amount + Devices->Tickets[1].Amount + Devices->Tickets[1].Kind,
              "EUR 5.00EUR 0.20CASHOUT TICKET")
        << "the printer has no euro sign";
    EXPECT_EQ(Devices->Tickets[0].AmountInWords, "FIVE EURO AND NO CENTS");
    EXPECT_EQ(Host.Ask("48").at(1), 0x39) << "nor has the host";
    EXPECT_EQ(Host.Tickets.size(), 2u);
    EXPECT_EQ(Logged("ERROR BARCODE NOT PRINTED!"), 1);
    EXPECT_EQ(Logged("Ticket (junk)") + Logged("Ticket (7~WHAT)"), 2);
}

// A credit is 1.00, and the machine may hold 100.
TEST_F(Tickets, AreCreditedAndStackedOrReturned) {
    Start({{"TICKET_IN_LIMIT", "100"}}, 100);
    const struct {
        const char* what;
        int64_t cents;
        uint8_t kind;
        bool hasPrinter;
        int status, cashable, restricted;
    } cases[] = {
        {"cashable", 1000, 0, true, 0x00, 10, 0},
        {"restricted, with a rest", 250, 1, true, 0x01, 0, 2},
        {"nonrestricted, with a rest", 330, 2, true, 0x02, 3, 0},
        {"a rest and no printer", 1050, 0, false, 0x85, 0, 0},
        {"less than a credit", 99, 0, true, 0x85, 0, 0},
        {"above the limit", 10100, 0, true, 0x84, 0, 0},
        {"2^32 + 100 cents", 4294967396, 0, true, 0x84, 0, 0},
    };
    size_t rests = 0;
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        Empty();
        Devices->HasPrinter = row.hasPrinter;
        const int stacked = Devices->Stacked;
        EXPECT_EQ(Redeem(Host.IssueTicket(row.cents, row.kind)), row.status);
        EXPECT_EQ(Devices->Stacked - stacked, row.status <= 2);
        EXPECT_EQ(Credits(CASHABLE), row.cashable);
        EXPECT_EQ(Credits(RESTRICTED), row.restricted);
        if (row.status <= 2 && row.cents % 100 != 0) {
            ASSERT_TRUE(Prints(++rests));
        }
    }
    EXPECT_EQ(Host.OnMachine(), 1500);
    EXPECT_EQ(Devices->Tickets[0].Expiration, "30 days");
    EXPECT_EQ(Host.Ask("50 01"), Hex("50 01 00000001 0000000050"));
    Start({}, 100);
    EXPECT_EQ(Host.Meter(0x28), 13);

    Host.GrantsNumbers = false;
    for (int rest = 0; rest < 2; ++rest) Redeem(Host.IssueTicket(155));
    EXPECT_TRUE(Sas->IsTicketToCome());
    Pass(10000);
    EXPECT_FALSE(Sas->IsTicketToCome()) << "an operator may clear it";
    EXPECT_EQ(Sas->OwedTicketCents(), 0) << "nobody can pay out 0.55 twice, and it holds up no money";
    Host.GrantsNumbers = true;
    EXPECT_TRUE(Prints(2));
    Empty();

    station->Db->SQLExecute("delete from MONETARY_CONVERSION where MON_C_ID = 1006");
    EXPECT_EQ(Redeem(Host.IssueTicket(500)), 0x87);
    Devices->Insert("070000000000000001");
    EXPECT_TRUE(Host.Until([&] { return Devices->Returned == 2; }));
    EXPECT_EQ(Logged("VALIDATION NUMBER NOT IN SYSTEM (Code: ************0001)"), 1);
    EXPECT_EQ(Balance(), 0);
}

TEST_F(Tickets, ARedemptionNeverGoesBackAndNeverCreditsATicketThatHasGone) {
    Start();
    Host.IsAttentive = false;
    const std::string first = "070000000000000011", second = "070000000000000022";
    const auto request = [](const std::string& number) { return "71 10 00 0000000500 00" + number; };
    const auto answer = [](const char* status, const char* cents, const std::string& number) {
        return Hex(std::string("71 10 ") + status + " " + cents + " 00" + number);
    };
    EXPECT_EQ(Host.Ask("71 01 FF"), Hex("71 01 FF"));
    Devices->Insert(first);
    ASSERT_TRUE(Host.Hears(0x67));
    EXPECT_EQ(Host.Ask("70"), Hex("70 10 00 0000000000 00" + first));
    EXPECT_EQ(Host.Ask("71 01 FF"), answer("20", "0000000000", first));
    EXPECT_EQ(Host.Ask(request(second)), answer("81", "0000000000", first));
    EXPECT_EQ(Host.Ask(request(first)), answer("40", "0000000500", first));
    Host.Ask("70");
    EXPECT_EQ(Host.Ask("71 10 00 0000000900 00" + first), Hex("71 01 C0"));
    ASSERT_TRUE(Host.Hears(0x68, 2)) << "until it is read";
    EXPECT_EQ(Host.Ask(request(first)), answer("00", "0000000500", first));

    Devices->Insert(second);
    ASSERT_TRUE(Host.Hears(0x67, 2));
    EXPECT_EQ(Host.Ask(request(first))[2], 0x81);
    Host.Ask("70");
    Devices->ReturnItem();
    Frame();
    Host.Ask(request(second));
    ASSERT_TRUE(Host.Hears(0x68, 3));
    EXPECT_EQ(Host.Ask("71 01 FF"), answer("8B", "0000000000", second));

    Devices->Insert(second);
    ASSERT_TRUE(Host.Hears(0x68, 4));
    EXPECT_EQ(Host.Ask("71 01 FF"), Hex("71 01 88")) << "the host never fetched it";
    EXPECT_TRUE(Host.Until([&] { return !Devices->HoldsTicket(); }));

    Devices->Insert(second);
    ASSERT_TRUE(Host.Hears(0x67, 4));
    Host.Ask("70");
    ASSERT_TRUE(Alone([&] { return Sas->IsLinkDown(); }));
    Devices->Insert(first);
    EXPECT_TRUE(Alone([&] { return !Devices->HoldsTicket(); }));
    EXPECT_EQ(Balance(), 500);
    EXPECT_EQ(Devices->Stacked, 1);
}

// While the station stood in the booking, the validator gave the ticket back and drew in another.
TEST_F(Tickets, TheNextTicketIsNotTakenForTheOneThatWasJustCredited) {
    Start();
    for (const bool isReturnTold : {true, false}) {
        SCOPED_TRACE(isReturnTold);
        const std::string first = Host.IssueTicket(500), second = Host.IssueTicket(300);
        const int64_t before = Balance();
        bool isSwapped = false;
        Host.Idle = [&] {
            Frame();
            if (isSwapped || Balance() == before) return;
            isSwapped = true;
            if (isReturnTold) Devices->ReturnItem();
            Devices->Insert(second);
            Frame();
        };
        Devices->Insert(first);
        EXPECT_TRUE(Host.Until([&] { return isSwapped && !Devices->HoldsTicket(); }));
        Host.Idle = [this] { Frame(); };
        Pass(2000);
        EXPECT_EQ(Devices->Stacked, 0);
        EXPECT_EQ(Balance() - before, 500);
        EXPECT_TRUE(Host.Tickets[first].IsRedeemed) << "the player has it back";
    }
}

TEST_F(Tickets, ALateHostStillHearsOfEveryCreditedTicket) {
    Start();
    Host.IsAttentive = false;
    const std::string numbers[] = {"070000000000000011", "070000000000000022", "070000000000000033"};
    for (const std::string& number : numbers) {
        Devices->Insert(number);
        ASSERT_TRUE(Host.Until([&] { return Host.Ask("70").size() > 3; }));
        Host.Ask("71 10 00 0000000500 00" + number);
        ASSERT_TRUE(Host.Until([&] { return !Devices->HoldsTicket(); }));
        Pass(500);
    }
    Devices->Insert(numbers[0]);
    EXPECT_TRUE(Host.Until([&] { return Devices->Returned == 1; })) << "a copy";

    // The station's next answer shows that it knows.
    const auto reads = [&](const std::string& number) {
        return Host.Until([&] { return Host.Ask("71 01 FF") == Hex("71 10 00 0000000500 00" + number); }) &&
               Host.Serve();
    };
    EXPECT_TRUE(reads(numbers[2]) && reads(numbers[1]));
    Start();
    EXPECT_TRUE(reads(numbers[0]));
    Start();
    EXPECT_EQ(Host.Ask("71 01 FF"), Hex("71 01 FF"));
}

// Else the ticket, which the player has back, would stay pending there.
TEST_F(Tickets, AHostThatFailedWhileItReadARefusalIsToldAgain) {
    Link.linkTimeoutMs = 5000;
    Start({{"TICKET_IN_LIMIT", "4"}});
    Host.IsAttentive = false;
    const std::string number = Host.IssueTicket(500);
    Devices->Insert(number);
    ASSERT_TRUE(Host.Until([&] { return Host.Ask("70").size() > 3; }));
    Host.Ask("71 10 00 0000000500 00" + number);
    ASSERT_TRUE(Host.Hears(0x68));
    Host.Raw(WithCrc(Hex("01 71 01 FF")));
    ASSERT_TRUE(Alone([&] { return Sas->ChannelStateGet(nullptr) == 4; }));
    ASSERT_TRUE(Host.Connect());
    std::this_thread::sleep_for(
        std::chrono::milliseconds(500));  // a late answer isn't taken for the next one
    Host.IsAttentive = true;
    EXPECT_TRUE(Host.Until([&] { return Host.Tickets[number].LastStatus == 0x84; }));
}

TEST_F(Tickets, AHostThatFailedAsItGrantedOneHearsThatThePlayerHasItBack) {
    Link.linkTimeoutMs = 5000;
    Start();
    Host.IsAttentive = false;
    const std::string number = Host.IssueTicket(500);
    Devices->Insert(number);
    ASSERT_TRUE(Host.Until([&] { return Host.Ask("70").size() > 3; }));
    EXPECT_EQ(Host.Raw(WithCrc(Hex("01 71 10 00 0000000500 00" + number)))[3], 0x40);
    Devices->ReturnItem();
    ASSERT_TRUE(Alone([&] { return Sas->ChannelStateGet(nullptr) == 4; }));
    ASSERT_TRUE(Host.Connect());
    std::this_thread::sleep_for(
        std::chrono::milliseconds(500));  // a late answer isn't taken for the next one
    Host.IsAttentive = true;
    EXPECT_TRUE(Host.Until([&] { return Host.Tickets[number].LastStatus == 0x8B; }));
    EXPECT_EQ(Redeem(number), 0);
}

TEST_F(Tickets, NoLostAnswerDoublesOrHidesMoney) {
    SasTest::Start();
    const auto cashOut = [&](const char* way) {
        Set("SAS_CASHOUT_PRIORITY", way);
        Host.Move({0x00, 70});
    };
    const struct {
        const char* what;
        std::function<void()> prepare, begin;
    } flows[] = {
        {"transfer in", [] {},
         [&] {
             Host.Request({0x00, 100});
         }},
        {"redemption", [] {}, [&] { Devices->Insert(Host.IssueTicket(300)); }},
        {"transfer out", [&] { cashOut("AFT"); }, [&] { Client->StartUnattendedPayOUT(-1); }},
        {"ticket out", [&] { cashOut("TICKET"); }, [&] { Client->StartUnattendedPayOUT(-1); }},
    };
    for (const auto& flow : flows) {
        int answer = 0;
        do {
            SCOPED_TRACE(flow.what + std::string(", answer ") + std::to_string(answer));
            flow.prepare();
            const int64_t before = Host.OnMachine();
            Host.LoseAnswer(answer++);
            flow.begin();
            ASSERT_TRUE(Host.Until([&] { return Host.OnMachine() != before; }));
            Pass(1000);
            ASSERT_EQ(Balance(), Host.OnMachine());
            ASSERT_EQ(Lock(), LOCK_NONE);
            ASSERT_EQ(Devices->Tickets.size(), Host.Printed.size());
        } while (Host.WasLost());
        Host.LoseAnswer(-1);
        EXPECT_GT(answer, 3) << flow.what;
    }
    EXPECT_EQ(Devices->Returned, 0);
}

}  // namespace
