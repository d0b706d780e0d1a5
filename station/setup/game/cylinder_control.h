#pragma once

#include <future>

#include "framework/timed_task.h"
#include "station/gui/panels/setup_base.h"

class TTmpPanel;

// Drives the wheel and the master's game by hand, with the control board's state and the master's log to see.
class TCylinderControl : public TSetupBase {
public:
    TCylinderControl(gcn::Container* parent, int x, int y, int width, int height);
    ~TCylinderControl() override;

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    int OnShow() override;
    int OnHide() override;
    void FetchLogHistory();

private:
    void AddStatusGrid();
    void UpdateButtons() override;
    void ShowCylinderState();
    void ShowFetchedLog();

    TStyleListBox* pStatusGrid = nullptr;
    std::vector<TStyleButton2*> coverButtons;
    TTmpPanel* pConsolePanel;  // beside this panel, and so the screen's child
    brix2::TTimedTaskHandler* logFetchTask;
    std::future<std::string> fetchedLog;  // the screen doesn't wait for the master
    bool isOpen = false;                  // also while its parent is hidden
};

// The master's log lines without their time stamps.
std::vector<std::string> ConsoleLines(const std::string& log);
