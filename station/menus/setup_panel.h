#pragma once

#include <future>
#include <map>
#include <optional>

#include "station/menus/setup_panels.h"

class TExternalMemorySpain;

// The second level of the attendant's menu: reports, parameters, keys and service. Made for 820 x 710.
class TSetupPanel : public TMenuPanelBase {
public:
    TSetupPanel(gcn::Container* parent, int x, int y, int width, int height, const TSetupPanels& setupPanels);

    // With the reports and tools that every station has.
    static TSetupPanels AllRows(TSetupPanels setupPanels);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;

private:
    void AddTexts();

    void UpdateButtons() override;
    bool IsAvailable(const std::string& eventId);
    void CallForAssistance(const char* script);
    void TellFailedCall();
    void OpenDoor(int result, const char* logText);

    const TSetupPanels rows;
    std::map<std::string, TStyleButton2*> buttons;  // by their event ids, like the panels
    std::map<std::string, TMenuPanelBase*> panels;
    TExternalMemorySpain* const pExternalMemory;
    TStyleLabel* lblCreditLogs;
    std::optional<uint32_t> lastAssistanceCall;  // or the start, after which nobody calls for a minute either
    std::string assistanceScript;
    std::future<int> calling;  // 0 when the script has begun
};
