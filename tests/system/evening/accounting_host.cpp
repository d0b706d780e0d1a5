#include "tests/system/evening/accounting_host.h"

namespace evening {
namespace {

constexpr Moment CATCH_UP_EVERY = 3 * SECOND;
constexpr uint8_t RECEIPT = 0x10;
constexpr uint8_t METERS[] = {0x00, 0x01, 0x03, 0x04, 0x0B, 0x0C, 0x24, 0x80,
                              0x82, 0x86, 0x88, 0xA0, 0xA2, 0xB8, 0xBA};

}  // namespace

// A station that is killed or thaws sends halves of answers and late ones. They count as none.
void AccountingHost::Talk(const std::function<void()>& talk) {
    const std::lock_guard lock(mutex);
    try {
        if (!isDown) talk();
    } catch (const std::exception&) {
        caughtUp = 0;
    }
}

void AccountingHost::Poll() {
    Talk([this] {
        if (!host.Serve() || Now() < caughtUp + CATCH_UP_EVERY) return;
        host.CatchUp();
        caughtUp = Now();
    });
}

void AccountingHost::Transfer(int cashable, int restricted) {
    Talk([&] {
        if (host.IsSettled() && host.Serve() && host.IsSettled())
            host.Request({0x00, static_cast<uint64_t>(cashable), static_cast<uint64_t>(restricted)});
    });
}

std::string AccountingHost::TicketToRedeem(int cents) {
    const std::lock_guard lock(mutex);
    return ticketsHandedBack < host.Printed.size() ? host.Printed[ticketsHandedBack++]
                                                   : host.IssueTicket(cents);
}

void AccountingHost::LoseAnswer(int index) {
    Talk([&] { host.LoseAnswer(index); });
}

void AccountingHost::Testify(CabinetFacts& facts, const std::vector<std::string>& printed,
                             const std::vector<std::string>& stacked, bool withMeters) {
    if (withMeters) {
        for (const uint8_t code : METERS) facts.SasMeters[code] = -1;
        Talk([&] {
            for (const uint8_t code : METERS) facts.SasMeters[code] = host.Meter(code);
        });
    }
    const std::lock_guard lock(mutex);
    facts.In[TRANSFERS] = host.TransferredIn;
    facts.Out[TRANSFERS] = host.TransferredOut;
    facts.In[TICKETS] = host.TicketsIn;
    // A print that wasn't confirmed is repeated with its number, which is good only once.
    for (const auto& [number, ticket] : host.Tickets) {
        const bool cameOut = std::any_of(
            printed.begin(), printed.end(),
            [&number = number](const auto& bytes) { return bytes.find(number) != std::string::npos; });
        if (cameOut && ticket.Kind != RECEIPT) facts.Out[TICKETS] += ticket.Cents;
    }
    for (const std::string& number : stacked)
        if (!host.Tickets.count(number) || !host.Tickets[number].IsRedeemed)
            facts.BadTickets.push_back("the ticket " + number + " was kept and not redeemed");
}

}  // namespace evening
