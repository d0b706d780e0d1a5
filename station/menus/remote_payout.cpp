#include "station/menus/remote_payout.h"

#include "framework/application.h"
#include "link/counter_ids.h"
#include "platform/clock.h"
#include "station/data/addresses.h"
#include "station/data/commands/command_file.h"
#include "station/data/commands/operator_command.h"
#include "station/game/client/game_client.h"
#include "station/menus/counter_reading.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr uint32_t LOOK_EVERY_MS = 500;
constexpr uint32_t PATIENCE_MS = 20000;  // a station looks for commands every five seconds
constexpr int WARNING_MS = 3000;

constexpr char NOTHING_TO_HAND_OVER[] = "HAND NOTHING OVER";

std::string HandOverText(const TPayoutOrder& order) {
    return "HAND OVER " + MoneyText(static_cast<double>(order.PaidCents) / 100);
}

// An order that pays nothing would take the amount of the last one from the attendant's sight.
std::string PaidAndLeftNothing(const std::string& address) {
    TGameDBSrv& database = *TPanelBase::pDBSrv;
    const auto order = database.GetPayoutOrder(address);
    if (!order || !order->HasEnded() || order->IsUntold || order->PaidCents == 0) return "";
    const auto credits = Plus(ReadCounter(database, address, ACCOUNT_CASHABLE),
                              ReadCounter(database, address, ACCOUNT_PLAYABLE));
    return credits == 0 ? order->OrderTime + ": " + PayoutOrderText(*order) : "";
}

}  // namespace

std::string OrderedByText(const TPayoutOrder& order) {
    return "STATION_" + order.OrderedBy.substr(order.OrderedBy.rfind('.') + 1);
}

std::string PayoutOrderText(const TPayoutOrder& order) {
    if (order.PaidCents > 0)
        return MoneyText(static_cast<double>(order.PaidCents) / 100) +
               (order.IsUntold ? ", nobody told yet" : " by hand");
    if (!order.HasEnded()) return "is going on";
    return order.State == TPayoutOrder::PAID_THERE ? "paid there"
           : order.State == TPayoutOrder::LEFT     ? "not known yet: ask there"
                                                   : "nothing paid";
}

TRemotePayout::~TRemotePayout() {
    pApp->RemoveTimedTasks(this);
}

void TRemotePayout::Order(int station, const std::string& payer, const std::string& commandFolder) {
    const std::string number = std::to_string(station);
    if (looking) return Tell("STATION_" + number, "Please wait for " + name, "Command NOT executed.");
    if (const std::string paid = PaidAndLeftNothing(payer); !paid.empty())
        return Tell("STATION_" + number, "It has no credit.", "Last payout " + paid);
    const int64_t newId = TPanelBase::pDBSrv->OrderPayout(payer, StationAddress());
    if (newId < 0) return panel.ShowDatabaseError();
    name = "STATION_" + number;
    if (newId == 0) return TellOrderBefore(payer);
    if (!SendCommandFile(commandFolder, PayoutCommand(newId))) {
        TPanelBase::pDBSrv->EndPayoutOrder(payer, newId, TPayoutOrder::WITHDRAWN);
        return panel.ShowMessage("Warning:", "", "Failed while sending command to " + name, WARNING_MS);
    }
    pApp->WriteLog(OPERATOR_COMMAND, "Command PAYOUT sent to Station" + number);
    id = newId;
    answer.reset();
    address = payer;
    orderedAt = platform::Ticks();
    looking = pApp->RunEvery(LOOK_EVERY_MS, this, &TRemotePayout::Look, "TRemotePayout::Look, 500");
    Tell(name, "Please wait...", "Hand nothing over before it has answered.");
}

void TRemotePayout::Look() {
    if (TPanelBase::pClient->AreBetsClosing()) return;
    if (!answer) ReadAnswer();
    if (!answer || !CanTellAttendant(panel)) return;
    const bool isPaid = answer->Id == id && answer->PaidCents > 0;
    const int told = isPaid ? TPanelBase::pDBSrv->TellPayoutOrder(id, StationAddress()) : 0;
    if (told < 0) return;
    pApp->RemoveTimedTasks(this);
    looking = nullptr;
    onAnswer();
    if (isPaid && told == 0) return Tell(name, NOTHING_TO_HAND_OVER, "Another attendant was told to pay it.");
    answer->IsUntold = false;
    TellResult(*answer);
}

void TRemotePayout::ReadAnswer() {
    TGameDBSrv& database = *TPanelBase::pDBSrv;
    const auto isOpen = [this](const auto& order) { return order && order->Id == id && !order->HasEnded(); };
    auto order = database.GetPayoutOrder(address);
    if (isOpen(order) && platform::Ticks() - orderedAt > PATIENCE_MS) {
        // The station may just be booking: the database lets one of the two win.
        database.EndPayoutOrder(address, id, TPayoutOrder::WITHDRAWN);
        order = database.GetPayoutOrder(address);
    }
    if (!isOpen(order)) answer = order;
}

void TRemotePayout::TellResult(const TPayoutOrder& order) {
    if (order.Id != id) return Tell(name, NOTHING_TO_HAND_OVER, "Another order has replaced this one.");
    pApp->WriteLog(OPERATOR_COMMAND, "Payout of " + name + ": " + PayoutOrderText(order));
    if (order.PaidCents > 0) return Tell(name, HandOverText(order), "It has booked this as paid by hand.");
    Tell(name, NOTHING_TO_HAND_OVER,
         order.State == TPayoutOrder::DONE        ? "It has paid nothing out."
         : order.State == TPayoutOrder::WITHDRAWN ? "It did not answer. The order is withdrawn."
                                                  : "It pays out itself, or calls its attendant.");
}

// Its attendant's station may have lost its power before it could tell him.
void TRemotePayout::TellOrderBefore(const std::string& payer) {
    TGameDBSrv& database = *TPanelBase::pDBSrv;
    auto order = database.GetPayoutOrder(payer);
    const int told = order && order->IsUntold && order->HasEnded()
                         ? database.TellPayoutOrder(order->Id, StationAddress())
                         : 0;
    if (!order || told < 0) return panel.ShowDatabaseError();
    onAnswer();
    if (told == 0)
        return Tell(name, "Ask again in a minute",
                    OrderedByText(*order) + " has ordered this payout. Hand nothing over yet.");
    order->IsUntold = false;
    pApp->WriteLog(OPERATOR_COMMAND,
                   "Payout of " + name + " on " + order->OrderTime + ": " + PayoutOrderText(*order));
    Tell(name, HandOverText(*order), "Booked " + order->OrderTime + ". Nobody was told of it yet.");
}

void TRemotePayout::Tell(const std::string& title, const std::string& text, const std::string& text2) {
    TellAttendant(panel, title, text, text2);
}
