#pragma once

#include <mutex>
#include <string>
#include <utility>

// The bill or ticket that waits in an acceptor, and what the station has decided about it. Shared by the
// driver's thread and the money module. A decision holds for that one item, and the first one stands.
class TEscrow {
public:
    enum class EDecision { None, Stack1, Stack2, Return };

    // The module, for every escrow event. One that lags behind the driver is thinking of an item that is
    // gone.
    void NoteAnnounced() {
        std::lock_guard lock(mutex);
        --unseen;
    }
    // False when the item is gone or decided.
    bool BillStack1() { return Decide(EDecision::Stack1); }
    bool BillStack2() { return Decide(EDecision::Stack2); }
    bool BillReturn() { return Decide(EDecision::Return); }
    std::string GetLastTicketData() const {
        std::lock_guard lock(mutex);
        return ticket;
    }

    // The driver, before it posts the escrow event.
    void HoldBill() {
        std::lock_guard lock(mutex);
        Hold();
    }
    void HoldTicket(const std::string& number) {
        std::lock_guard lock(mutex);
        ticket = number;
        Hold();
    }
    EDecision Release() {  // what had been decided
        std::lock_guard lock(mutex);
        held = false;
        return std::exchange(decision, EDecision::None);
    }
    EDecision Decision() const {
        std::lock_guard lock(mutex);
        return decision;
    }
    // The station has had its time. False when it has just decided after all.
    bool TimeOut() {
        std::lock_guard lock(mutex);
        if (decision != EDecision::None) return false;
        decision = EDecision::Return;
        return true;
    }

private:
    void Hold() {
        held = true;
        decision = EDecision::None;
        ++unseen;
    }
    bool Decide(EDecision wanted) {
        std::lock_guard lock(mutex);
        if (!held || unseen > 0 || decision != EDecision::None) return false;
        decision = wanted;
        return true;
    }

    mutable std::mutex mutex;
    bool held = false;
    int unseen = 0;
    EDecision decision = EDecision::None;
    std::string ticket;
};
