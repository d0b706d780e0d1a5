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
    int MoneyId = 0;  // of its unconfirmed record; 0 while none is known
    int After = 0;    // the newest record before it: one that was made and not noted is newer
    bool MayHaveRecord = false;
};

// What is in the machine and not yet on the credit, on the station's own disk, a line for each piece with its
// three numbers. The file is there only while something waits.
class TUnbookedMoneyFile {
public:
    // --- For the drivers' threads, before they post the event and before the device may forget it. The money
    // module can be held up by the database for many seconds.

    void HearTakenUnasked(int mcid);                     // a coin, or a bill that never waited in escrow
    void HearStacked(EBillAcceptor acceptor, int mcid);  // counts only for the bill that is expected

    // --- For the money module

    std::deque<TMoneyIn> Load(const std::string& folder);
    void Expect(EBillAcceptor acceptor, std::optional<TMoneyIn> bill);
    void SetTestMode(bool on);  // what is taken unasked from now on gives no credit
    void NoteRecord(int moneyId);
    int NewestRecord();
    bool HasHeardUnasked(int mcid);
    // Of an event's money, which is the module's from now on. Nothing when it gives no credit.
    std::optional<TMoneyIn> Take(int mcid, int moneyId = 0);
    // False when the file may still list money without the record that it has by now.
    bool Store(const std::deque<TMoneyIn>& waiting);

private:
    std::deque<TMoneyIn>::iterator FindHeard(int mcid, int moneyId);
    bool Write();

    std::mutex mutex;
    std::string path;
    std::deque<TMoneyIn> withModule, heard;
    std::array<std::optional<TMoneyIn>, BILL_ACCEPTORS> expected;
    bool isTestMode = false;
    int newestRecord = 0;
    std::string stored;
    bool storedLacksRecord = false;
    bool hasComplained = false;
};
