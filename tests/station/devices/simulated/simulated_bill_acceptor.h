#pragma once

#include <functional>
#include <map>
#include <optional>

#include "tests/station/devices/simulated/simulated_device.h"

enum class EBillStep { Idle, Reading, Escrow, Stacking, Stacked, Returning };

// The way of a bill or a ticket through an acceptor, whatever language it speaks, and its own count of what
// it kept. Orders: "bill TYPE", "ticket NUMBER", "jam", "clear", "stacker 0" (out), "stacker 1".
class TSimulatedBillAcceptor : public TSimulatedDevice {
public:
    // False when it doesn't draw the item in: it is busy, switched off or inhibited.
    bool InsertBill(int type) { return Insert({type, ""}); }
    bool InsertTicket(const std::string& number) { return Insert({0, number}); }
    bool IsTakingBills() const;
    EBillStep Step() const { return Lock(), step; }

    // Once, when the item reaches the step and before the device tells of it.
    void At(EBillStep when, std::function<void()> mishap);
    void SetJam(bool on);  // the item stays where it is
    void SetStackerOut(bool out);
    void TakeOutJammedBill();  // by hand

    std::vector<int> StackedBills() const { return Lock(), bills; }  // their types
    std::vector<std::string> StackedTickets() const { return Lock(), tickets; }
    int Returned() const { return Lock(), returned; }
    int64_t SinceKeptMs() const { return Lock(), sinceKept.Ms(); }  // the last item

    // The news of money is open until the host's next frames show that it has arrived. What is open when the
    // host ends, or is forgotten by the device, no program can be sure to know: it is cut off.
    virtual bool HasOpenNews() const { return Lock(), !openBills.empty(); }
    virtual void NoteHostsEnd() { CutOffOpenBills(); }

protected:
    struct TItem {
        int Type = 0;  // 0: a ticket
        std::string Number;
    };

    virtual bool Accepts() const = 0;
    virtual void OnStep() {}
    virtual void OnTrouble() {}  // a jam or the stacker has changed

    void OnTick() override;
    void OnPowerOn() override;  // what was on its way to the stacker gets there, anything else comes out
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;

    static bool Offered(bool taken);  // an order was understood also when the money is refused

    // These three give false when no item waits.
    bool Stack();
    bool Return();
    bool Hold();
    void Enter(EBillStep next);
    void NoteBillHeard();  // the first one
    void CutOffOpenBills();

    // A frame that begins with 0xFC and its length and ends with a reflected CRC of that polynomial.
    static TFrame Framed(const TFrame& body, uint16_t polynomial);
    static std::optional<TFrame> TakeBody(TInput& input, uint16_t polynomial);

    TItem item;
    bool jammed = false;
    bool stackerOut = false;

private:
    bool Insert(const TItem& inserted);
    void Keep();

    EBillStep step = EBillStep::Idle;
    TStopwatch inStep;
    std::map<EBillStep, std::function<void()>> mishaps;
    std::vector<int> bills;
    std::vector<std::string> tickets;
    int returned = 0;
    TStopwatch sinceKept;
    std::vector<int> openBills;  // their types, from the order to stack them
};
