#include "station/data/commands/commanded_payout.h"

#include <cmath>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/addresses.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/system_gui.h"
#include "station/sas/sas_module.h"

using namespace brix2;

namespace {

constexpr uint32_t HANDPAY_MS = 1000;

void Log(const std::string& text) {
    pApp->WriteLog(LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO, text);
}

// He hands the money over here, so nobody else may be told to.
bool IsAttendantPayingOut() {
    auto* screen = pApp->FindModule<TSystemGUI>("GUI1");
    return screen && screen->IsAttendantPayingOut();
}

// Whoever has ordered it can't read that here.
bool MayBePaidAlready() {
    auto* keys = pApp->FindModule<TAdminKeySystem>("AdminKeySystem1");
    return keys && keys->MayBePaidAlready();
}

// Whoever has reset it may have paid it, also while that can't be booked yet.
bool HasHostResetIt() {
    auto* sas = pApp->FindModule<TSASModuleIF>("SAS1");
    return sas && sas->HasResetHandpay();
}

}  // namespace

TCommandedPayout::TCommandedPayout(TGameDBSrv& database, TGameClient& client)
    : database(database), client(client) {
    pApp->AddActionListener(Action::DoHandpay, this, &TCommandedPayout::OnHandpay);
    pApp->AddActionListener(Action::PayoutBelowACoin, this, &TCommandedPayout::OnBelowACoin);
    pApp->AddActionListener(Action::OnPayOUT, this, &TCommandedPayout::OnPaid);
    // However the payout ends, the next player's hand pay is none of this command's business.
    for (const char* action :
         {Action::OnErrorPayOUT, Action::OnAttendantCancelPayout, Action::OnAttendantHandpayCanceled})
        pApp->AddActionListener(action, this, &TCommandedPayout::OnEnd);
    for (const char* action : {Action::OnPayIN, Action::OnClientUnlock})
        pApp->AddActionListener(action, this, &TCommandedPayout::OnEndUnlessPaying);
}

TCommandedPayout::~TCommandedPayout() {
    pApp->RemoveActionListeners(this);
    pApp->RemoveTimedTasks(this);
}

void TCommandedPayout::Start(int64_t newOrder) {
    if (newOrder != 0 && database.TakePayoutOrder(StationAddress(), newOrder) != 0)
        return Log("Payout order " + std::to_string(newOrder) + " has ended and is not carried out.");
    Log("Invoking payout...");
    const bool isPayingOut =
        isPending || isBooking || IsMachinePaying(client.GetClientLock()) || IsAttendantPayingOut();
    if (isPayingOut || !client.IsPayoutPossible()) {
        Log(isPayingOut ? "Another payout is going on. This one is not carried out."
                        : "Payouts are not possible now. This one is not carried out.");
        if (newOrder != 0)
            database.EndPayoutOrder(StationAddress(), newOrder,
                                    isPayingOut ? TPayoutOrder::LEFT : TPayoutOrder::DONE);
        return;
    }
    order = newOrder;
    lockBefore = client.GetClientLock();
    if (lockBefore == LOCK_HANDPAY_PENDING) {  // the hand pay that waits is what was ordered
        isPending = true;
        return OnHandpay();
    }

    client._getClientCredit();
    const int result = client.StartUnattendedPayOUT(client.GetPlayerPayoutBalance(false));
    isPending = result == 0 && client.GetClientPlayCredit() > 0;  // chips that stay on the table begin none
    if (!isPending) Answer(TPayoutOrder::DONE);
}

// --- How it goes on

void TCommandedPayout::OnHandpay() {
    if (!isPending) return;
    Log("FileCommand: Handpay condition detected, reseting handpay\n");
    pApp->RunOnceAfter(HANDPAY_MS, this, &TCommandedPayout::Commit, "TAdminKeySystem::PayoutCommit, 1000");
}

// The player was told that an attendant pays it, and one has ordered it.
void TCommandedPayout::OnBelowACoin() {
    if (!isPending) return;
    client.LockClient(LOCK_HANDPAY_PENDING);
    pApp->GenerateAction(Action::DoHandpay, client.GetClientPlayCredit());
}

// By a machine, or by an attendant who stands here.
void TCommandedPayout::OnPaid() {
    if (std::exchange(isPending, false)) Answer(TPayoutOrder::PAID_THERE);
}

void TCommandedPayout::OnEnd() {
    if (std::exchange(isPending, false))
        Answer(client.GetClientLock() == LOCK_NONE ? TPayoutOrder::DONE : TPayoutOrder::LEFT);
}

// The action may be that of an "UNLOCK" just before the command, or of a coin that was on its way.
void TCommandedPayout::OnEndUnlessPaying() {
    if (AreCreditsLeaving(client.GetClientLock())) return;
    isBooking = false;
    OnEnd();
}

// --- The hand pay

void TCommandedPayout::Commit() {
    if (!std::exchange(isPending, false) && !isBooking) return;
    const bool isLeftToHim = !isBooking && ((order != 0 && IsAttendantPayingOut()) || MayBePaidAlready());
    if (isLeftToHim || HasHostResetIt()) {
        isBooking = false;
        return Answer(TPayoutOrder::LEFT);
    }
    isBooking = order != 0;
    if (Book() >= 0) {
        isBooking = false;
        Answer(TPayoutOrder::DONE);
    } else if (isBooking) {
        GiveUpUnlessOrdered();
    }
}

int TCommandedPayout::Book() {
    auto* keys = pApp->FindModule<TAdminKeySystem>("AdminKeySystem1");
    if (!keys) return -1;
    if (order == 0) return keys->HandpayCommit();
    const auto answer = [this](long long credits) {
        return database.BookPayoutOrder(StationAddress(), order,
                                        std::llround(client.CreditToMoney(credits) * 100));
    };
    return client.BookTogether(answer, [&] { return keys->HandpayCommit(); });
}

// While the order is open, or nobody can tell, it is tried again: that also settles a booking whose answer
// was lost. Once it has ended unpaid, the player has his credits as before.
void TCommandedPayout::GiveUpUnlessOrdered() {
    const auto stored = database.GetPayoutOrder(StationAddress());
    if (!stored || (stored->Id == order && !stored->HasEnded())) {
        pApp->RunOnceAfter(HANDPAY_MS, this, &TCommandedPayout::Commit,
                           "TAdminKeySystem::PayoutCommit, 1000");
        return;
    }
    Log("Payout order " + std::to_string(order) + " was withdrawn.");
    isBooking = false;
    order = 0;
    if (lockBefore == LOCK_NONE && client.GetClientLock() == LOCK_HANDPAY_PENDING) client.UnlockClient();
}

// Whoever ordered it asks for its end himself, if this doesn't reach the database.
void TCommandedPayout::Answer(TPayoutOrder::TState state) {
    if (order != 0) database.EndPayoutOrder(StationAddress(), order, state);
    order = 0;
}
