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
    bool operator==(const TMoneyIn& other) const {
        return MCID == other.MCID && MoneyId == other.MoneyId && After == other.After;
    }

    int MCID = 0;
    int MoneyId = 0;  // of its unconfirmed record; 0 while none is known
    int After = 0;    // the newest record before it: one that was made and not noted is newer
    bool MayHaveRecord = false;
};

// All that a station must still know of money when its power is back.
struct TMoneyList {
    std::string Station;            // whose records these are
    std::deque<TMoneyIn> Taken;     // in the machine, and not yet on the credit
    std::deque<TMoneyIn> Returned;  // went back, and their records don't say so yet
    std::array<std::optional<TMoneyIn>, BILL_ACCEPTORS> OnTheWay;  // stacked or returned, nobody knows yet
    std::array<bool, BILL_ACCEPTORS> IsInDoubt{};                  // nor can the acceptor tell any more
};

// That list, on the station's own disk, with a line for each piece. Once made the file is never removed:
// without it the next start would believe the list of former versions, which lay where other machines could
// write.
class TUnbookedMoneyFile {
public:
    // --- For the drivers' threads, before they post the event and before the device may forget it. The money
    // module can be held up by the database for many seconds.

    void HearTakenUnasked(int mcid);                     // a coin, or a bill that never waited in escrow
    bool HearStacked(EBillAcceptor acceptor, int mcid);  // counts only for the bill that is expected
    void HearReturned(EBillAcceptor acceptor);           // likewise

    // --- For the money module

    // Empty folder: nothing outlives the station. What stands in `formerFolder` counts for the first start
    // only.
    TMoneyList Load(const std::string& folder, const std::string& formerFolder = "");
    void BelongTo(const std::string& station) { list.Station = station; }  // before the drivers start
    void Expect(EBillAcceptor acceptor, std::optional<TMoneyIn> bill);
    bool Doubt(EBillAcceptor acceptor);  // the expected one; false when a driver has just heard of it
    bool Expects(EBillAcceptor acceptor);
    void SetTestMode(bool on);  // what is taken unasked from now on gives no credit
    void NoteRecord(int moneyId);
    int NewestRecord();
    bool HasHeardUnasked(int mcid);
    // Of an event's money, which is the module's from now on. Nothing when it gives no credit.
    std::optional<TMoneyIn> Take(int mcid, int moneyId = 0);
    // False when the file may still list money without the record that it has by now.
    bool Store(const std::deque<TMoneyIn>& waiting);
    std::deque<TMoneyIn> Returned();
    void ForgetReturned(const TMoneyIn& bill);

private:
    std::deque<TMoneyIn>::iterator FindHeard(int mcid, int moneyId);
    bool Write();

    std::mutex mutex;
    std::string path;
    TMoneyList list;             // its Taken are the module's
    std::deque<TMoneyIn> heard;  // taken too
    bool isTestMode = false;
    int newestRecord = 0;
    std::string stored;
    bool storedLacksRecord = false;
    bool hasComplained = false;
};
