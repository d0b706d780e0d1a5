#include <random>

#include "tests/station/sas/sas_station.h"

namespace {

using Line = SasTest;

constexpr int SILENCE_MS = 150;
const Bytes GENERAL = {0x81}, NACK = {0x81}, ACK = {0x01};

TEST(HostsCrc, HasItsCheckValue) {
    EXPECT_EQ(Crc(Hex("'123456789")), 0x2189);
}

TEST_F(Line, BadFramesGetTheNackOrSilenceAndChangeNothing) {
    Start({{"AFT_ASSET_NUMBER", "77"}});
    const struct {
        const char* what;
        Bytes frame, answer;
    } cases[] = {
        {"wrong CRC", Hex("01 01 0000"), NACK},
        {"wrong CRC, about a game", Hex("01 52 0000 0000"), NACK},
        {"shorter than the table says", WithCrc(Hex("01 74 00 01")), NACK},
        {"shorter than its length byte", WithCrc(Hex("01 73 1D 01 05000000")), NACK},
        {"registration without a key", WithCrc(Hex("01 73 05 01 05000000")), NACK},
        {"transfer without an ID", WithCrc(Hex("01 72 08 00 00 00 0000000100")), NACK},
        {"redemption without a number", WithCrc(Hex("01 71 07 00 0000000100 00")), NACK},
        {"meters without a game", WithCrc(Hex("01 2F 01 00")), NACK},
        {"half an expiration", WithCrc(Hex("01 7B 07 0000 0000 0099 00")), NACK},
        {"unknown command", WithCrc(Hex("01 EE 01")), {}},
        {"another machine", WithCrc(Hex("02 01")), {}},
        {"a broadcast with a wrong CRC", Hex("00 01 0000"), {}},
        {"noise", Bytes(600, 0x05), {}},
    };
    for (const auto& bad : cases) {
        EXPECT_EQ(Host.Raw(bad.frame, bad.answer.empty() ? SILENCE_MS : Host.PATIENCE_MS), bad.answer)
            << bad.what;
        ASSERT_TRUE(Host.Connect()) << bad.what;
    }
    EXPECT_EQ(Lock(), LOCK_NONE);
    EXPECT_EQ(Stored("AFT_ASSET_NUMBER"), "77");
    EXPECT_EQ(Stored("EXPIRATION_7B"), "");
    EXPECT_EQ(Stored("AFT_CURRENT"), "0");
}

TEST_F(Line, AnExceptionIsRepeatedUntilTheHostGoesOn) {
    Start();
    Pass(500);
    for (const char* action : {"doorOpenBig", "doorCloseBig"}) station->GenerateAction(action);
    Frame();
    Sas->SASExceptionAdd(0x52);
    Sas->SASExceptionAdd(0x3E);
    Sas->SASExceptionAdd(0x52);
    for (int polls = 0; polls < 4; ++polls) EXPECT_EQ(Host.Raw(GENERAL), Bytes{0x3E});
    Host.Events.clear();
    Host.IsAttentive = false;
    Pass(500);
    EXPECT_EQ(Host.Events, Hex("3E 52 11 12")) << "from the third poll on nothing is taken out";
}

TEST_F(Line, RealTimeEventsTakeTheAnswersPlaceButNotABroadcasts) {
    Start({{"VIRTUAL_CREDIT_COEFF_2", "10"}});
    Give(500);
    Pass(500);
    ASSERT_EQ(Host.Ask("0E 01"), ACK);
    const auto bet = [this](int game) {
        Client->PrepareForBets();
        Client->RegisterClient(game);
        Client->AllowBets();
        int x = 0, y = 0;
        station->FindModule<TBets>("Bets1")->GetNumberXY(17, &x, &y);
        Client->AddBet(x, y, 25);
        Client->SaveBets();
    };
    bet(1);
    station->GenerateAction("SACalculateWinsCreate", 17);
    Frame();
    Client->CalculateWins(17);
    station->GenerateAction("SAUnregisterFromGameExit");
    Frame();

    EXPECT_EQ(Host.Raw(WithCrc(Hex("00 7D 02 3412")), SILENCE_MS), Bytes{});
    const Bytes started = WithCrc(Hex("01 FF 7E 0025 00000025 41 00"));
    EXPECT_EQ(Host.Raw(Hex("01 1A")), started);
    EXPECT_EQ(Host.Raw(Hex("01 1A")), started) << "the same poll again is no acknowledgement";
    Host.Sync();
    EXPECT_EQ(Host.Raw(GENERAL), WithCrc(Hex("01 FF 88 01 11")));
    EXPECT_EQ(Host.Ask("1A"), Hex("FF 7F 00000900"));
    EXPECT_EQ(Host.Ask("1A"), Hex("1A 00001375"));
    EXPECT_EQ(Host.Ask("8F"), Hex("8F 11 FFFFFFFFFFFFFFFF"));
    EXPECT_EQ(Stored("HOST_ID"), "4660");

    // The ball is lost, and the stake comes back to the player.
    Client->UnregisterClient(1);
    bet(2);
    Frame();
    Client->RestoreBetsCredit(true);
    station->GenerateAction("SAOpenBetsEnter");
    Frame();
    EXPECT_EQ(Host.Ask("1A"), Hex("FF 7E 0025 00000050 41 00"));
    EXPECT_EQ(Host.Ask("1A"), Hex("FF 7F 00000025")) << "not the win of the game before";
}

TEST_F(Line, TheHostReadsWhatTheStationHas) {
    Start({{"VIRTUAL_CREDIT_COEFF_1", "5"}});
    EXPECT_EQ(Host.Ask("2C"), Hex("2C 00000150"));
    EXPECT_EQ(Host.Ask("B2"), Hex("B2 02 01 02")) << "the other denominations are off";
}

TEST_F(Line, AStationThatPutsItselfOutOfOrderTellsTheHost) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"another one runs under its number", [this] { station->Db->HasTwin = true; }},
        {"the value of a credit has changed",
         [this] {
             station->Db->_SetParam(station->Address, "", "BILL_CURRENCY_TO_CREDIT", 5, "5", "", "", 11,
                                    false);
             Client->RegisterClient(1);
         }},
    };
    for (const auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        Start();
        Host.Events.clear();
        happens();
        Client->_getClientCredit();
        EXPECT_EQ(Lock(), LOCK_OUT_OF_ORDER);
        Pass(1000);
        EXPECT_EQ(Host.Heard(0x86), 1);
    }
}

TEST_F(Line, AHostThatAcknowledgesNoEventResetsTheHandPayItHasAskedAbout) {
    Start();
    Give(700);
    station->GenerateAction("DoHandpay");
    const auto poll = [&](const Bytes& frame) { return Frame(), Host.Raw(frame); };
    ASSERT_TRUE(Alone([&] { return Host.Raw(GENERAL) == Hex("51"); }));
    for (int i = 0; i < 4; ++i) EXPECT_EQ(poll(GENERAL), Hex("51"));
    EXPECT_EQ(poll(WithCrc(Hex("01 94"))), WithCrc(Hex("01 94 01")));
    EXPECT_EQ(NumberAt(poll(Hex("01 1B")), 4, 5), 700);
    EXPECT_EQ(poll(GENERAL), Hex("00"));
    EXPECT_EQ(poll(WithCrc(Hex("01 94"))), WithCrc(Hex("01 94 00")));
}

TEST_F(Line, ASilentHostIsCalledAndHasToSynchronizeAgain) {
    Link.linkTimeoutMs = 8000;
    Start();
    Give(700);
    station->GenerateAction("DoHandpay");
    ASSERT_TRUE(Host.Hears(0x51));
    LetClockRun();
    ASSERT_TRUE(Alone([&] { return Logged("SAS Link Down!") > 0 && Sas->ChannelStateGet(nullptr) == 4; }));
    EXPECT_EQ(Host.Listen(3), Hex("01 01 01"));
    EXPECT_EQ(Logged("SAS communication broken."), 1);

    Host.Sync();  // ends the outage and is lost
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));
    EXPECT_EQ(Host.Raw(Hex("01 1A"), SILENCE_MS), Bytes{});
    Frame();
    Host.Sync();
    EXPECT_EQ(Host.Ask("94"), Hex("94 01")) << "a host that starts anew may repeat an older one";
    ASSERT_TRUE(Host.Connect() && Host.Hears(0x51, 2));
    EXPECT_EQ(Host.Ask("94"), Hex("94 00"));
    const char* text = nullptr;
    EXPECT_EQ(Sas->ChannelStateGet(&text), 5);
    EXPECT_STREQ(text, "communication ok");
    EXPECT_TRUE(Host.Until([&] { return Sas->Poll() == 0; }));

    EXPECT_TRUE(Alone([&] { return Host.Raw({0x82}, 0), Sas->IsLinkDown(); }))
        << "while only others are polled";
    EXPECT_EQ(Sas->ChannelStateGet(nullptr), 5);
}

TEST_F(Line, EventsOutliveARestartInOrderAndADamagedOneLosesOnlyItself) {
    std::ofstream(folder / "SAS_exceptions.db") << std::string("11#zz#7f323530##1\0#12#4", 24);
    ASSERT_EQ(Load({}), 0);
    Sas->Open();
    for (int value : {2, 25}) station->GenerateAction("BillStacked", value);
    Frame();
    Start();
    Pass(1000);
    Host.Events.erase(std::remove(Host.Events.begin(), Host.Events.end(), 0x7A), Host.Events.end());
    EXPECT_EQ(Host.Events, Hex("11 7F 12 4D 4F"));

    Host.Events.clear();
    station->GenerateAction("doorOpenBig");
    for (int setting = 0; setting < 40; ++setting) station->GenerateAction("DBParameterChanged");
    Frame();
    Pass(1000);
    EXPECT_EQ(Host.Events, Hex("11 3C")) << "one tells that all of them are to be read again";

    Host.Events.clear();
    for (int code = 0x90; code < 0x90 + 34; ++code) Sas->SASExceptionAdd(code);
    Pass(3000);
    ASSERT_EQ(Host.Events.size(), 33u);
    EXPECT_EQ(Part(Host.Events, 0, 2), Hex("70 92")) << "the overflow, then all but the oldest";
    EXPECT_EQ(Logged("Online events buffer full"), 1);
}

TEST_F(Line, ABadAddressOrAMissingPortIsLoggedAndCashOutsArePaidByHand) {
    Link.address = 200;
    EXPECT_EQ(Load({}), -1);
    Sas->Open();
    EXPECT_EQ(Sas->ChannelStateGet(nullptr), 2);
    EXPECT_EQ(Logged("SAS address 200"), 1);
    EXPECT_EQ(station->GetAction("ONLINE_CashoutButtonPressed"), nullptr);

    Link = {(folder / "no-port").string()};
    ASSERT_EQ(Load({}), 0);
    Sas->Open();
    Give(100);
    EXPECT_EQ(Sas->ChannelStateGet(nullptr), 3);
    EXPECT_EQ(Logged("error on open serial port") + Logged("SAS Link Down!"), 2);
    Client->StartUnattendedPayOUT(-1);
    EXPECT_TRUE(Alone([&] { return Keys->GetPayoutCredit() == 100; }));
}

TEST_F(Line, ACableThatIsPluggedInLaterOrAgainBringsTheHostBack) {
    Link.portName = (folder / "converter").string();
    ASSERT_EQ(Load({}), 0);
    Sas->Open();
    for (const char* plugged : {"later", "again"}) {
        ASSERT_TRUE(Alone([&] { return Sas->ChannelStateGet(nullptr) == 3; })) << plugged;
        TrialHost host;
        host.Idle = Host.Idle;
        std::filesystem::create_symlink(host.Port(), Link.portName);
        ASSERT_TRUE(host.Connect()) << plugged;
        // The first answer may come late, and is then taken for the next one.
        EXPECT_TRUE(host.Until([&] { return host.Ask("1A") == Hex("1A 00000000"); }));
        std::filesystem::remove(Link.portName);
    }
    EXPECT_TRUE(Alone([&] { return Sas->IsLinkDown(); }));
    EXPECT_EQ(Logged("error on open serial port"), 3) << "told once for each time";
}

TEST_F(Line, TheTrafficLogHidesTheKeyAndTheClockIsSetOnlyToRealDates) {
    Start();
    Sas->setRXTXLog(true);
    Transfer transfer{0x00, 100};
    transfer.Key = Bytes(20, 0xAB);
    Host.Ask(Hex("73 1D 01 01000000") + transfer.Key + Bytes(4));
    EXPECT_EQ(Host.Move(transfer).Status, 0x00);
    Sas->setRXTXLog(false);
    EXPECT_EQ(Logged("ab ab"), 0);
    EXPECT_EQ(Logged("** ** "), 3);

    EXPECT_EQ(Host.Ask("7F 02302031 120000"), ACK);
    EXPECT_TRUE(Host.Until([&] { return Logged("SAS:TIME NOT SET 02302031") == 1; }));
    EXPECT_EQ(Host.Ask("7F 02282031 120000"), ACK);
    EXPECT_TRUE(Host.Until([&] { return Logged("SAS:TIME SET 02282031 120000") == 1; }));
    EXPECT_EQ(Logged("set the clock to"), 1);
}

// An answer that comes too late is logged in the same way, also without the traffic log.
TEST_F(Line, ALoggedFrameShowsOnlyTheEndOfATicketsNumber) {
    const std::string ticket = "079876543210981234";
    Start({{"VALIDATION_RECORD_0", "0101000001022031030405" + ticket + std::string(44, '0')}});
    Host.IsAttentive = false;
    Devices->Insert(ticket);
    ASSERT_TRUE(Host.Hears(0x67));
    Sas->setRXTXLog(true);
    const std::string polls[] = {"70", "71 10 84 0000000000 00" + ticket, "58" + ticket, "4D 01"};
    for (const std::string& poll : polls) Host.Ask(poll);
    Sas->setRXTXLog(false);
    EXPECT_EQ(Logged("98 76") + Logged("10 98"), 0);
    EXPECT_EQ(Logged("** 12 34 "), 5);
}

// Sound requests with a few bytes changed get much further than noise does.
TEST_F(Line, RandomFramesWithRightCrcsLeaveTheBooksBalanced) {
    Start({{"AFT_BONUS_ENABLED", "1"}, {"AFT_RESTRICTED_ENABLED", "1"}, {"AFT_NONRESTRICTED_ENABLED", "1"}},
          5);
    std::mt19937 random(14);
    const auto cents = [&] { return uint64_t{5} * (random() % 200); };
    for (int round = 0; round < 1200; ++round) {
        // A jackpot is paid by hand, and until then the host can take no credits.
        const uint8_t types[] = {0x00, 0x00, 0x10, 0x80, 0x80, 0x90, 0x11};
        const uint8_t type = types[random() % (round < 600 ? 6 : 7)];
        const bool isPartial = type == 0x80 || random() % 2;  // the whole credit is never hit by chance
        const std::string ticket = "070000000000001234";
        const Transfer transfer{type,    cents(),   cents() * (round % 2),
                                cents(), isPartial, std::to_string(round)};
        const Bytes sound[] = {transfer.Poll(),
                               Hex("72 02 FF 00"),
                               Hex("74 00 03 0100"),
                               Hex("70"),
                               Hex("71 01 FF"),
                               Hex("58" + ticket),
                               Hex("4D 00"),
                               Hex("71 10 00 0000000502 00" + ticket),
                               Hex("7C 08 00 02 4142 10 02 4344"),
                               Hex("7D 09 0100 05 01 41 01 42 01 43"),
                               Hex("2F") + Counted(Bytes(2) + Bytes(random() % 250, 0x0D)),
                               Hex("94"),
                               Hex("57")};
        Bytes poll = sound[random() % 2 ? random() % 2 : random() % std::size(sound)];
        for (int changes = random() % 3; changes > 0 && poll.size() > 1 && round % 2; --changes)
            poll[random() % poll.size()] = random();
        if (poll[0] == 0x73 || poll[0] == 0x01 || poll[0] == 0x0E)
            continue;  // would end the trial's transfers
        Host.Raw(poll.size() == 1 && poll[0] != 0x94 ? Bytes{1} + poll : WithCrc(Bytes{1} + poll), 40);
        Host.Sync();
        if (round % 100 == 0 && !Devices->HoldsTicket()) Devices->Insert(ticket);
        Frame();
    }
    Host.IsAttentive = false;
    ASSERT_TRUE(Host.Connect());
    Pass(2000);
    EXPECT_GT(Host.Meter(0x17), 0);
    EXPECT_GT(Host.Meter(0x18), 0);
    EXPECT_EQ(Balance(), Host.Meter(0x17) + Host.Meter(0x1E) + Host.Meter(0x21) + Host.Meter(0x15) -
                             Host.Meter(0x18) - Host.Meter(0x03));
    EXPECT_EQ(Host.Meter(0x0C), Balance());
}

}  // namespace
