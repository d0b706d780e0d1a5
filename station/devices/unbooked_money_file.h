#pragma once

#include <array>
#include <deque>
#include <mutex>
#include <optional>
#include <string>

// A cabinet may have both, each with a bill on its way.
enum EBillAcceptor { ACCEPTOR_ON_OWN_PORT, ACCEPTOR_ON_COIN_BOARD, BILL_ACCEPTORS };

// A coin or a bill on its way to becoming credit.
struct TMoneyIn {
    bool IsCoin() const;

    int MCID = 0;
    int MoneyId = 0;  // of its unconfirmed record; 0 while it has none
};

// What is in the machine and not yet on the credit, on the station's own disk: MCID and money id, a pair to a
// line. The file is there only while something waits.
class TUnbookedMoneyFile {
public:
    // --- For the drivers' threads, before they post the event and before the device may forget it. The money
    // module can be held up by the database for many seconds.

    void HearTakenUnasked(int mcid);                     // a coin, or a bill that never waited in escrow
    void HearStacked(EBillAcceptor acceptor, int mcid);  // counts only for the bill that is expected

    // --- For the money module

    std::deque<TMoneyIn> Load(const std::string& folder);
    void Expect(EBillAcceptor acceptor, std::optional<TMoneyIn> bill);
    void SetTestMode(bool on);
    // `handledMCID` is that of an event: its money is among the waiting now, or gives no credit. False when
    // the file may still list money without the record that it has by now.
    bool Store(const std::deque<TMoneyIn>& waiting, int handledMCID = 0);

private:
    bool Write();

    std::mutex mutex;
    std::string path;
    std::deque<TMoneyIn> withModule, heard;
    std::array<std::optional<TMoneyIn>, BILL_ACCEPTORS> expected;
    bool isTestMode = false;
    std::string stored;
    bool hasComplained = false;
};
