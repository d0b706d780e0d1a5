#include <gmock/gmock.h>

#include "tests/system/sas/sas_cabinet.h"

using namespace host;

namespace {

// The parameter is the cents to a credit.
class SasEvening : public testing::TestWithParam<int> {
protected:
    SasEvening() {
        const std::string wheel = "192.168.0.0";
        casino.Set(wheel, "BILL_CURRENCY_TO_CREDIT", unit);
        casino.Set(wheel, "BILL_CREDIT_TO_CURRENCY", 100);
        casino.Set(wheel, "AFT_RESTRICTED_ENABLED", 1);
        casino.Set(wheel, "BILL_1_VALUE", 50);
        casino.Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = 100e0 / " + std::to_string(unit));
        casino.Sql("insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_VALUE) values (2000, " +
                   std::to_string(billCredits) + ", 50)");
    }

    // A running game refuses transfers.
    void TransferIn(uint64_t cashable, uint64_t restricted) {
        ASSERT_TRUE(Host.Until([&] {
            return Host.Move({0x00, cashable * unit, restricted * unit}).Status != 0x87;
        }));
        ASSERT_EQ(Host.LastOutcome.Status, 0x00);
    }
    void Redeem(const std::string& ticket) {
        ASSERT_TRUE(cabinet.Insert(ticket));
        ASSERT_TRUE(Host.Until([&] { return Host.Tickets[ticket].IsRedeemed; }));
    }
    void CashOut() {
        cabinet.CashOut();
        ASSERT_TRUE(Host.Until([&] { return Host.Meter(0x0C) == 0 && Host.IsSettled(); }));
    }
    void Restart() {
        casino.stations[0].Signal(SIGTERM);
        ASSERT_TRUE(casino.stations[0].Wait(std::chrono::seconds(60)));
        ASSERT_EQ(casino.stations[0].CutOffBy(), 0);
        casino.StartStation(0);
        ASSERT_TRUE(cabinet.ComesUp());
    }

    void ExpectAllToAgree() {
        int64_t staked = 0, won = 0;
        for (const auto& game : casino.Games(0)) staked += game.Staked - game.Returned, won += game.Won;
        const int64_t bills = billCredits * cabinet.Validator.StackedBills().size();
        const int64_t balance = cabinet.Balance();
        EXPECT_EQ(unit * balance, Host.OnMachine() + unit * (bills + won - staked));
        EXPECT_EQ(Host.Meter(0x0C), balance);
        EXPECT_EQ(Host.Meter(0x00), staked);
        EXPECT_EQ(Host.Meter(0x01), won);
        EXPECT_EQ(Host.Meter(0x0B), bills);
        EXPECT_EQ(Host.Meter(0x24) - Host.Meter(0x04), balance + staked - won);
        EXPECT_EQ(Host.Meter(0xA0) + Host.Meter(0xA2), Host.TransferredIn);
        EXPECT_EQ(Host.Meter(0xB8) + Host.Meter(0xBA), Host.TransferredOut);
        EXPECT_EQ(Host.Meter(0x80) + Host.Meter(0x82), Host.TicketsIn);
        EXPECT_EQ(Host.Meter(0x86) + Host.Meter(0x88), Host.TicketsOut);
        EXPECT_EQ(cabinet.Printer.Tickets().size(), Host.Printed.size());
        EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty());
    }

    const int unit = GetParam();
    const int64_t billCredits = 5000 / unit;
    TrialCasino casino;
    SasCabinet cabinet{casino, 0};
    TrialHost& Host = cabinet.Host;
};

TEST_P(SasEvening, LedgerMetersBalanceAndBooksAgree) {
    Program& station = casino.AddStation();
    ASSERT_TRUE(cabinet.ComesUp());
    ASSERT_NO_FATAL_FAILURE(TransferIn(333, 50));
    ASSERT_TRUE(Host.Until([&] { return cabinet.Validator.InsertBill(1); }));
    ASSERT_TRUE(Host.Hears(0x4B));
    EXPECT_EQ(Host.Ask("48"), Hex("48 39 06 00000001"));
    ASSERT_NO_FATAL_FAILURE(Redeem(Host.IssueTicket(1234)));
    const size_t rests = 1234 % unit != 0;
    ASSERT_TRUE(Host.Until([&] { return Host.Printed.size() == rests && Host.Heard(0x7F) >= 2; }, 150));

    std::ofstream(casino.folder / "closing-time") << "\n";
    const int games = Host.Heard(0x88);
    ASSERT_TRUE(Host.Until([&] { return Host.Heard(0x88) > games && Host.Heard(0x7E) == Host.Heard(0x7F); }));
    const int opened = station.Count("@SAOpenBetsEnter");
    ASSERT_TRUE(Host.Until([&] { return station.Count("@SAOpenBetsEnter") > opened; }));
    ExpectAllToAgree();
    ASSERT_NO_FATAL_FAILURE(CashOut());
    EXPECT_GT(Host.TransferredOut, 0);

    cabinet.Set("SAS_CASHOUT_PRIORITY", "TICKET");
    ASSERT_NO_FATAL_FAILURE(TransferIn(77, 11));
    ASSERT_NO_FATAL_FAILURE(Restart());
    ExpectAllToAgree();
    ASSERT_NO_FATAL_FAILURE(CashOut());
    ASSERT_TRUE(Host.Until(
        [&] { return Host.Printed.size() == rests + 2 && cabinet.Printer.Tickets().size() == rests + 2; }));
    const std::string ticket = Host.Printed[rests];
    EXPECT_THAT(cabinet.Printer.Tickets()[rests], testing::HasSubstr(ticket));
    ASSERT_NO_FATAL_FAILURE(Redeem(ticket));
    ASSERT_TRUE(cabinet.Insert(ticket));
    EXPECT_TRUE(Host.Until([&] { return cabinet.Validator.Returned() == 1; })) << "it is good only once";
    EXPECT_EQ(cabinet.Balance(), 77);
    ExpectAllToAgree();
}

INSTANTIATE_TEST_SUITE_P(Cents, SasEvening, testing::Values(1, 29, 100), testing::PrintToStringParamName());

}  // namespace
