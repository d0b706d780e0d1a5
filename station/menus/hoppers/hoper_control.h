#pragma once

#include <array>
#include <vector>

#include "framework/timed_task.h"
#include "station/gui/panels/setup_base.h"

// The service screen of the two coin hoppers. While it is open, coins that come in give no credit and coins
// that go out take none. Made for 820 x 710.
class THoperControl : public TSetupBase {
public:
    THoperControl(gcn::Container* parent, int x, int y, int width, int height);
    ~THoperControl() override;

    virtual bool EnableTestModeWithRetry();

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    int OnHide() override;

private:
    struct THopper {
        int number;
        TStyleLabel* coin;
        TStyleLabel* status;
        TStyleLabel* total;
        TStyleLabel* paid;
        TStyleLabel* pending;
        TStyleLabel* stock;
        TDBEdit* fillAmount;
        std::string lastFill;  // since the panel was opened
        bool isFillAmountOld;  // that of the last refill: the next digit begins a new one
        TStyleButton2* retry;
        TStyleButton2* abort;
        TStyleButton2* payUntilEmpty;
        TStyleButton2* refill;
        TStyleButton2* resetStock;

        std::array<TStyleButton2*, 5> Buttons() const {
            return {retry, abort, payUntilEmpty, refill, resetStock};
        }
    };

    void AddHopper(int number);
    TDBEdit* AddAmountField(const char* caption, const std::string& parameter, int x, int y);
    void UpdateButtons() override;
    void Type(const std::string& eventId) override;
    void ShowState(const THopper& hopper);
    int Command(THopper& hopper, const std::string& eventId);
    int Refill(THopper& hopper);
    void KeepAmounts();
    void SetOpen(bool open);
    void EndTestMode();

    inline static int openPanels = 0;  // the menu and the coin setup have one each

    std::vector<THopper> hoppers;  // those with a coin value
    TStyleLabel* lblWarning;
    bool isOpen = false;  // also while its parent is hidden
    brix2::TTimedTaskHandler* nextAttempt = nullptr;
};
