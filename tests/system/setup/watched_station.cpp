// The station program with an eye in it. Whenever the file QUESTION appears, it writes what can be touched on
// the attendant's front panel to the file ANSWER, a line each: name, x, y and value. A question that holds
// two numbers first presses that key of the cabinet. When the station has started, it prints the names of all
// actions that it listens to.
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "framework/action_names.h"
#include "station/data/db_param.h"
#include "station/gui/attendant_windows.h"
#include "station/gui/panels/log_base.h"
#include "station/gui/panels/setup_base.h"
#include "station/run_station.h"
#include "tests/station/gui/grid_lines.h"

namespace {

constexpr int KEY_PRESS = 0x20001;
constexpr int DAYS_X = 350;  // of a report's second selector

void Describe(std::ostream& out, gcn::Widget& widget) {
    const auto line = [&](const std::string& name, int fromRight, const std::string& value) {
        int x = 0, y = 0;
        widget.getAbsolutePosition(x, y);
        out << name << ' ' << x + widget.getWidth() - fromRight << ' ' << y + widget.getHeight() / 2 << ' '
            << value << '\n';
    };
    if (auto* selector = dynamic_cast<TParamSlideValue*>(&widget)) {
        if (dynamic_cast<TLogBase*>(widget.getParent())) {
            if (widget.getX() < DAYS_X) line("filter", 25, "=");
        } else if (selector->Count() > 1) {
            line("selector:" + selector->Param().Name, 12, "=" + selector->GetstrValue());
        }
    } else if (auto* grid = dynamic_cast<TDBGrid*>(&widget)) {
        for (std::string row : GridLines(*grid)) {
            std::replace(row.begin(), row.end(), '\n', ' ');
            line("row", 0, "=" + row);
        }
    } else if (auto* field = dynamic_cast<TDBEdit*>(&widget)) {
        line("field:" + field->Param().Name, 12, "=" + field->getText());
    } else if (auto* box = dynamic_cast<TMessageBox*>(&widget)) {
        line("message", 0,
             "=" + box->GetCell(0, 1)->getCaption() + box->GetCell(0, 2)->getCaption() +
                 box->GetCell(0, 3)->getCaption());
    } else if (auto* label = dynamic_cast<TStyleLabel*>(&widget)) {
        line(label->getY() < 30 ? "title" : "text", 0, "=" + label->getCaption());
    } else if (!widget.getActionEventId().empty()) {
        line(widget.getActionEventId(), widget.getWidth() / 2, "=");
    }
}

class TEye : public brix2::TAppModule {
public:
    int Load(void*) override {
        pApplication->AddActionListener(Action::PowerUP, this, &TEye::TellListeners);
        if (std::getenv("QUESTION")) pApplication->RunEvery(20, this, &TEye::Look, "TEye::Look");
        return 0;
    }
    int Unload() override { return 0; }

private:
    void TellListeners() {
        for (const auto& action : pApplication->Actions()) std::printf("@listens %s\n", action->Name.c_str());
        std::puts("@listeners told");
    }
    void Look() {
        const std::string question = std::getenv("QUESTION");
        std::ifstream key(question);
        if (!key) return;
        if (intptr_t column = 0, row = 0; key >> column >> row)
            pApplication->PostSDLUserEvent(KEY_PRESS, reinterpret_cast<void*>(column),
                                           reinterpret_cast<void*>(row));
        std::ofstream answer(std::getenv("ANSWER"));
        auto* menu = dynamic_cast<TMenuPanelBase*>(pAttendantMenu);
        if (menu && !menu->isVisible())
            menu = dynamic_cast<TMenuPanelBase*>(pAttendantMenu->getLastGamesWindow());
        if (menu && menu->isVisible())
            for (gcn::Widget* child : menu->FrontPanel()->Children())
                if (child->isEnabled()) Describe(answer, *child);
        answer.close();
        std::filesystem::remove(question);
    }
};

}  // namespace

int main() {
    return RunStation(ThisBuild(), {{"Eye1", Maker<TEye>(), TStationModule::NOW}});
}
