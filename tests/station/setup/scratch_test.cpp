#include <gmock/gmock.h>
#include "station/setup/all_setup_panels.h"
#include "tests/station/setup/trial_operator.h"
using platform::DatabaseNull;
using platform::DatabaseValue;
class Scratch : public SetupTest {
protected:
    Scratch() {
        const TSetupPanels makers = AllSetupPanels();
        for (const auto& make : {makers.PlayBoardConfig, makers.GameConfig, makers.MachineConfig,
                                 makers.CylinderControl, makers.SASConfig, makers.JackpotConfig,
                                 makers.BonusSpinConfig, makers.MiniGameConfig, makers.GPRSConfig}) {
            TSetupBase* panel = make(window.panel, 0, 0, 820, 710);
            panels.push_back(panel);
            const auto inner = ChildrenOf<TSettingsPanel>(*panel);
            if (!inner.empty()) panels.push_back(inner.back());
        }
    }
    void Show(TSetupBase& panel) {
        for (TSetupBase* other : panels) other->Hide();
        if (auto* outer = dynamic_cast<TSetupBase*>(panel.getParent())) outer->Show();
        panel.Show();
        window.Frame();
    }
    void All(const std::string& name, const DatabaseValue& number, const DatabaseValue& text) {
        for (TSetupBase* panel : panels)
            for (const auto& param : TPanelReader::Parameters(*panel))
                if (!param->Name.empty()) station.Store(param->Address, param->Name, number, text);
        station.Store(ALL_STATIONS, {{"DENOMINATION_MODE", 1}, {"JACKPOT_ENABLE", 1}, {"JACKPOT_MODE", name == "huge"}, {"BONUSSPIN_ENABLE", 1}});
        int n = 0;
        for (TSetupBase* panel : panels) {
            Show(*panel);
            window.Pass(40);
            window.Save(BUILD_DIR "/look-" + name + "-" + std::to_string(++n) + ".png");
        }
    }
    std::vector<TSetupBase*> panels;
};
TEST_F(Scratch, Huge) { All("huge", INT64_MAX, std::string("9223372036854775807")); }
TEST_F(Scratch, Text) { All("text", int64_t{-1234567}, std::string("-1234567")); }
TEST_F(Scratch, Long) { All("long", DatabaseNull{}, std::string(900, 'W')); }
