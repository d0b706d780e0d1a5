#include <gmock/gmock.h>

#include "tests/system/sas/sas_cabinet.h"

using namespace host;

namespace {

// Real stations side by side, each with a host of its own.
class SasMishaps : public testing::Test {
protected:
    SasCabinet& Add(const char* cashOutBy) {
        cabinets.emplace_back(casino, cabinets.size()).Set("SAS_CASHOUT_PRIORITY", cashOutBy);
        return cabinets.back();
    }
    void SideBySide(const std::function<void(size_t)>& play) {
        for (size_t i = 0; i < cabinets.size(); ++i) casino.AddStation();
        std::vector<std::thread> hosts;
        for (size_t i = 0; i < cabinets.size(); ++i) hosts.emplace_back([&, i] { EXPECT_NO_THROW(play(i)); });
        for (std::thread& host : hosts) host.join();
        EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty());
    }
    static bool TransferIn(TrialHost& host) {
        return host.Until([&] { return host.Move({0x00, 700}).HasMoved(); }, 120);
    }
    // It takes bills again only without a lock.
    static bool IsFree(SasCabinet& cabinet) {
        return cabinet.Host.Ask("74 FF 00 0000").at(6) == 0xFF && cabinet.Validator.IsTakingBills();
    }

    TrialCasino casino{BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 600};
    std::deque<SasCabinet> cabinets;
};

TEST_F(SasMishaps, ACashOutThatNoTicketCanPayIsPaidByHandAndOnlySo) {
    enum { DENYING_HOST, LATE_HOST, NO_PRINTER, FULL_BUFFER, CASES };
    for (int i = 0; i < CASES; ++i) Add("TICKET").Set("AFT_MAX_PAY_OUT", 1);
    cabinets[DENYING_HOST].Host.GrantsNumbers = false;
    cabinets[NO_PRINTER].Set("TICKET_TYPE", 0);
    cabinets[FULL_BUFFER].Host.ReadsRecords = false;
    for (int position = 0; position < 31; ++position) {
        cabinets[FULL_BUFFER].Set("VALIDATION_RECORD_" + std::to_string(position),
                                  Digits(LowFirst(position + 1, 4) + Hex("01022031 030405 07") +
                                         Bcd(position + 1, 8) + Bcd(100, 5) + Bytes(17)));
    }

    SideBySide([&](size_t mishap) {
        SCOPED_TRACE("station " + std::to_string(mishap + 1));
        SasCabinet& cabinet = cabinets[mishap];
        TrialHost& host = cabinet.Host;
        ASSERT_TRUE((mishap == NO_PRINTER ? host.Connect() : cabinet.ComesUp()) && TransferIn(host));
        host.IsAttentive = mishap != LATE_HOST;
        cabinet.CashOut();
        ASSERT_TRUE(host.Hears(0x51));
        EXPECT_EQ(host.Heard(0x57) > 0, mishap == DENYING_HOST || mishap == LATE_HOST);
        host.Ask("57");
        EXPECT_EQ(host.Ask("58 07 1111222233334444"), Hex("58 80"));
        ASSERT_TRUE(host.Hears(0x52));
        EXPECT_TRUE(host.Until([&] { return IsFree(cabinet); }));
        EXPECT_EQ(host.Meter(0x03), 700);
        EXPECT_EQ(host.Meter(0x16) + host.Meter(0x18) + cabinet.Balance(), 0);
        EXPECT_THAT(cabinet.Printer.Tickets(), testing::IsEmpty());
    });
}

TEST_F(SasMishaps, NoLostAnswerDoublesOrHidesMoney) {
    enum { TRANSFER_IN, REDEMPTION, TRANSFER_OUT, TICKET_OUT, CASES };
    for (int i = 0; i < CASES; ++i) Add(i == TICKET_OUT ? "TICKET" : "AFT");

    SideBySide([&](size_t flow) {
        SasCabinet& cabinet = cabinets[flow];
        TrialHost& host = cabinet.Host;
        ASSERT_TRUE(cabinet.ComesUp());
        int answer = 0;
        bool wasLost = true;
        for (; wasLost; ++answer) {
            SCOPED_TRACE("station " + std::to_string(flow + 1) + ", answer " + std::to_string(answer));
            ASSERT_TRUE(flow == REDEMPTION || TransferIn(host));
            const int64_t before = host.OnMachine();
            host.LoseAnswer(answer);
            if (flow == TRANSFER_IN) host.Request({0x00, 700});
            if (flow == REDEMPTION) cabinet.Insert(host.IssueTicket(700));
            if (flow >= TRANSFER_OUT) cabinet.CashOut();
            ASSERT_TRUE(host.Until([&] { return host.OnMachine() != before; }));
            wasLost = host.WasLost();
            host.LoseAnswer(-1);

            ASSERT_TRUE(host.Until([&] { return IsFree(cabinet); }) && cabinet.ComesUp());
            EXPECT_EQ(std::abs(host.OnMachine() - before), 700);
            ASSERT_EQ(cabinet.Balance(), host.OnMachine());
            ASSERT_EQ(cabinet.Printer.Tickets().size(), host.Printed.size());
        }
        EXPECT_GT(answer, 3);
        EXPECT_EQ(cabinet.Validator.Returned(), 0);
    });
}

// The station had booked it when the power went, and the host doesn't come back.
TEST_F(SasMishaps, ATicketThatNoHostLetsOutIsPaidByHand) {
    SasCabinet& cabinet = Add("TICKET");
    cabinet.Set("TICKETS_TO_PRINT", "700~CASHOUT TICKET");
    casino.AddStation();
    ASSERT_TRUE(casino.WaitFor([&] { return cabinet.Balance() == 700; }, 120));
    EXPECT_TRUE(casino.WaitFor([&] { return !cabinet.Validator.IsTakingBills(); }, 20));

    TrialHost& host = cabinet.Host;
    ASSERT_TRUE(host.Connect() && host.Hears(0x51));
    EXPECT_EQ(NumberAt(host.Ask("1B"), 3, 5), 700);
    EXPECT_EQ(host.Ask("94"), Hex("94 00"));
    ASSERT_TRUE(host.Hears(0x52));
    EXPECT_TRUE(host.Until([&] { return IsFree(cabinet); }));
    EXPECT_EQ(host.Meter(0x03), 700);
    EXPECT_EQ(cabinet.Balance(), 0);
    EXPECT_THAT(cabinet.Printer.Tickets(), testing::IsEmpty());
    EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty());
}

}  // namespace
