#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "framework/timed_task.h"
#include "station/data/game_db_srv.h"
#include "station/gui/panels/menu_panel_base.h"

// Has another station pay its balance out, and tells what it has booked for that. Until then the attendant
// hands nothing over, and an order that nobody answers is withdrawn. It goes on when he leaves the panel.
class TRemotePayout {
public:
    TRemotePayout(TMenuPanelBase& panel, std::function<void()> onAnswer)
        : panel(panel), onAnswer(std::move(onAnswer)) {}
    ~TRemotePayout();

    void Order(int station, const std::string& address, const std::string& commandFolder);

private:
    void Look();
    void ReadAnswer();
    void Tell(const std::string& title, const std::string& text, const std::string& text2);
    void TellResult(const TPayoutOrder& order);
    void TellOrderBefore(const std::string& payer);

    TMenuPanelBase& panel;
    const std::function<void()> onAnswer;
    brix2::TTimedTaskHandler* looking = nullptr;  // while an order is open
    int64_t id = 0;
    std::optional<TPayoutOrder> answer;
    uint32_t orderedAt = 0;
    std::string name;  // of the station
    std::string address;
};

std::string OrderedByText(const TPayoutOrder& order);  // from where it was ordered
// For a line of the panel: the money that was handed over, or why none was.
std::string PayoutOrderText(const TPayoutOrder& order);
