#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <thread>
#include <utility>

#include "tests/platform/pseudo_terminal.h"
#include "tests/station/sas/host_bytes.h"
#include "tests/waiting.h"

namespace host {

// A casino's system at the other end of the line, with books of its own. It works only while it is called, on
// the caller's thread.
class TrialHost {
public:
    // Give the station a shorter response time than this, so that no answer comes after it was given up.
    static constexpr int PATIENCE_MS = 1500;
    static constexpr uint8_t ADDRESS = 1;

    // With the port held open here too, the line outlives a station's restart.
    TrialHost() : stationEnd(open(line.Device().c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC)) {}
    ~TrialHost() { close(stationEnd); }
    const std::string& Port() const { return line.Device(); }

    // --- The line

    Bytes Raw(const Bytes& frame, int patienceMs = PATIENCE_MS) {
        line.Receive(SIZE_MAX, 0);
        line.Send(frame);
        const Bytes first = line.Receive(1, patienceMs);
        return first.empty() ? first : first + line.Receive(SIZE_MAX, 1);
    }
    void Sync() { line.Send({0x80}); }
    Bytes Listen(size_t size) { return line.Receive(size, PATIENCE_MS); }

    // Polls and answers go from the command to before the CRC; an ACK or NACK is its byte, silence is empty.
    // The answer is acknowledged.
    Bytes Ask(const Bytes& poll, int patienceMs = PATIENCE_MS) {
        const Bytes frame = poll.size() == 1 && poll[0] > 0x0E && poll[0] != 0x94
                                ? Bytes{ADDRESS} + poll
                                : WithCrc(Bytes{ADDRESS} + poll);
        Bytes answer = Raw(frame, patienceMs);
        if (answersUntilLoss-- == 0) {
            Pause(400);
            answer = Raw(frame, patienceMs);
        }
        Sync();
        if (answer.size() <= 1) return answer;
        if (answer.size() < 4 || answer[0] != ADDRESS || (answer[1] != poll[0] && answer[1] != 0xFF) ||
            WithCrc(Part(answer, 0, answer.size() - 2)) != answer)
            throw std::runtime_error("The station sent " + Digits(answer));
        return Part(answer, 1, answer.size() - 3);
    }
    Bytes Ask(const std::string& poll) { return Ask(Hex(poll)); }
    int64_t Meter(uint8_t code) { return NumberAt(Ask(Hex("6F 04 0000") + Bytes{code, 0}), 7, 6); }

    // That answer of those to come never arrives, and the poll is repeated a while later.
    void LoseAnswer(int index) { answersUntilLoss = index; }
    bool WasLost() const { return answersUntilLoss < 0; }

    // --- The work of a host

    // One general poll, and what its exception asks for. False: no answer.
    bool Serve() {
        Idle();
        Sync();
        Bytes answer = Raw({0x80 | ADDRESS}, isUp ? PATIENCE_MS : PatienceWhileDownMs);
        if (answer.size() == 1 && answer[0] > ADDRESS && answersUntilLoss-- == 0)
            answer = Raw({0x80 | ADDRESS});
        const bool wasUp = std::exchange(isUp, answer.size() == 1 && answer[0] != ADDRESS);
        if (!isUp) return false;
        Sync();
        if (answer[0] != 0) Events.push_back(answer[0]);
        if (IsAttentive) React(answer[0]);
        if (!wasUp && openTransfer) Interrogate();
        return true;
    }
    bool Until(const std::function<bool()>& condition, int seconds = 60) {
        return HoldsWithin(seconds, condition, [this] { Serve(); });
    }
    bool Connect() {
        isUp = false;
        return Until([this] { return isUp; }, 120);
    }
    int Heard(uint8_t event) const {
        return static_cast<int>(std::count(Events.begin(), Events.end(), event));
    }
    bool Hears(uint8_t event, int times = 1) {
        return Until([&] { return Heard(event) >= times; });
    }

    Outcome Request(Transfer transfer) {
        if (transfer.Id.empty()) transfer.Id = "T" + std::to_string(++serial);
        openTransfer = transfer.Id;
        LastOutcome = Outcome(Ask(transfer.Poll()));
        if (LastOutcome.HasMoved()) Interrogate();
        if (LastOutcome.Status > 0x40) openTransfer.reset();
        if (LastOutcome.Status > 0x40 && LastOutcome.Answer.size() > 4 && LastOutcome.Answer[2] != 0)
            Ask("72 02 FF 00");
        return LastOutcome;
    }
    // Asks again for whatever a lost answer may have kept from it.
    void CatchUp() {
        if (openTransfer) Interrogate();
        Settle(Ask("71 01 FF"));
    }
    bool IsSettled() const { return !openTransfer; }
    Outcome Move(const Transfer& transfer) {
        Request(transfer);
        Until([this] { return IsSettled(); });
        return LastOutcome;
    }

    struct Ticket {
        int64_t Cents = 0;
        uint8_t Kind = 0;  // 0 cashable, 1 restricted, 2 nonrestricted, 0x10 a receipt
        bool IsPrinted = false;
        bool IsRedeemed = false;
        int LastStatus = -1;
        Bytes Terms{};
    };
    // One from another machine.
    std::string IssueTicket(int64_t cents, uint8_t kind = 0, const Bytes& terms = {}) {
        const std::string number = NewNumber();
        Tickets[number] = {cents, kind, true, false, -1, terms};
        return number;
    }

    // --- Its books, in cents

    int64_t TransferredIn = 0, TransferredOut = 0, TicketsIn = 0, TicketsOut = 0;
    int64_t OnMachine() const { return TransferredIn + TicketsIn - TransferredOut - TicketsOut; }
    std::map<std::string, Ticket> Tickets;  // by their 18 digits
    std::vector<std::string> Printed;       // in the order of their records
    Outcome LastOutcome;
    Bytes Events;

    bool IsAttentive = true;  // else it only listens
    bool GrantsNumbers = true;
    bool ReadsRecords = true;
    int PatienceWhileDownMs = 100;  // an event that is told later is acknowledged unheard
    std::function<void()> Idle = [] { std::this_thread::sleep_for(std::chrono::milliseconds(30)); };

private:
    void Pause(int milliseconds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
        while (std::chrono::steady_clock::now() < end) {
            Idle();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    }
    std::string NewNumber(const char* system = "07") {
        return system + Digits(Bcd(4000'0000'0000'0000 + 1001 * ++serial, 8));
    }

    void React(uint8_t event) {
        if (event == 0x3D && ReadsRecords) ReadRecords();
        if (event == 0x57) Validate();
        if (event == 0x67) Redeem();
        if (event == 0x68) Settle(Ask("71 01 FF"));
        if (event == 0x69) Interrogate();
        if (event == 0x6A && IsSettled()) Request({0x80, 9999999999, 9999999999, 9999999999, true});
        if (event == 0x6B && IsSettled()) Request({0x90, 9999999999, 0, 0, true});
    }

    void Interrogate() {
        const Outcome outcome(Ask("72 02 FF 00"));
        if (!openTransfer || outcome.Status == 0x40 || outcome.Status < 0) return;
        const bool isKnown = outcome.Id == *std::exchange(openTransfer, std::nullopt);
        LastOutcome = isKnown ? outcome : Outcome(Hex("72 03 00 FF FF"));
        if (LastOutcome.HasMoved()) (outcome.Type >= 0x80 ? TransferredOut : TransferredIn) += outcome.Sum();
    }

    void Validate() {
        const Bytes request = Ask("57");
        if (request.empty()) return;
        const std::string number = GrantsNumbers ? NewNumber(request[1] ? "08" : "07") : std::string(18, '0');
        // Also when the answer is lost: the ticket may come all the same.
        if (GrantsNumbers) Tickets[number] = {NumberAt(request, 2, 5), request[1]};
        if (Ask("58" + number) == Hex("58 80")) Tickets.erase(number);
    }

    void ReadRecords() {
        for (Bytes record; NumberAt(record = Ask("4D 00"), 18, 5) != 0;) {
            const std::string number = Digits(Part(record, 25, 1) + Part(record, 10, 8));
            const int64_t cents = NumberAt(record, 18, 5);
            if (record[25] == 0) Tickets.emplace(number, Ticket{cents, record[1]});
            if (!Tickets.count(number) || Tickets[number].Cents != cents)
                throw std::runtime_error("The host has not validated " + Digits(record));
            if (std::exchange(Tickets[number].IsPrinted, true)) continue;
            Printed.push_back(number);
            if (record[1] != 0x10) TicketsOut += cents;
        }
    }

    void Redeem() {
        const Bytes data = Ask("70");
        if (data.size() < 18) return;
        const Bytes number = Part(data, 9, 9);
        const auto found = Tickets.find(Digits(number));
        const Ticket ticket = found != Tickets.end() ? found->second : Ticket{0, 0x82};
        const uint8_t code = ticket.IsRedeemed ? 0x84 : ticket.Kind;
        Ask(Bytes{0x71} + Counted(Bytes{code} + Bcd(ticket.Cents, 5) + Bytes{0} + number + ticket.Terms));
    }

    void Settle(const Bytes& status) {
        const auto found = Tickets.find(Digits(Part(status, 9, 9)));
        if (found == Tickets.end()) return;
        found->second.LastStatus = status[2];
        if (status[2] <= 2 && !std::exchange(found->second.IsRedeemed, true))
            TicketsIn += NumberAt(status, 3, 5);
    }

    PseudoTerminal line;
    const int stationEnd;
    bool isUp = false;
    int64_t answersUntilLoss = -1;
    int serial = 0;
    std::optional<std::string> openTransfer;
};

}  // namespace host
