#pragma once

#include <map>

#include "station/gui/panels/setup_base.h"
#include "station/setup/common/choices.h"

constexpr int YELLOW = 0xFFFF00;

enum EOwner { STATION, WHEEL_WIDE, MASTER_COMPUTER };
enum EStoredAs { AS_NUMBER, AS_TEXT };

// Each panel gives a bit to every condition that its rows depend on: a right, a device, another row's value.
using TConditions = unsigned;
constexpr TConditions ALWAYS = 0;

constexpr TConditions If(bool holds, TConditions condition) {
    return holds ? condition : 0;
}

// A parameter with a list of values. Its caption ends at x + 150, where the selector begins.
struct TSelectorRow {
    std::string name;
    EOwner owner;
    std::string caption;
    int x, y, width;
    EStoredAs storedAs;
    TChoices choices;
    TConditions shownIf = ALWAYS;
    TConditions enabledIf = ALWAYS;
};

// A parameter that is typed. Its caption ends at x.
struct TFieldRow {
    std::string name;
    EOwner owner;
    std::string caption;
    int x, y, width;
    EStoredAs storedAs;
    TConditions shownIf = ALWAYS;
};

// A setup panel that is built from tables of rows, and shows and enables them by what holds in each frame.
class TSettingsPanel : public TSetupBase {
public:
    using TSetupBase::TSetupBase;

    // By the name of its parameter.
    TParamSlideValue& Selector(const std::string& name) const { return *selectors.at(name); }
    TDBEdit& Field(const std::string& name) const { return *fields.at(name); }

    int Show() override;

protected:
    void AddSelectors(const std::vector<TSelectorRow>& rows);
    void AddFields(const std::vector<TFieldRow>& rows);
    TStyleLabel* AddHeading(const std::string& text, int x, int y);
    TStyleComfirmButton2* AddPresetButton(int keyNumber, const std::string& caption, int x, int y);
    // An on/off switch; of several in one group at most one is on. Its touch raises no event.
    TStyleRadioButton* AddToggle(const std::string& eventId, const std::string& caption,
                                 const std::string& group, int x, int y);

    // The widget needs all of these conditions.
    template <class Widget>
    Widget* Governed(Widget* widget, TConditions shownIf, TConditions enabledIf = ALWAYS) {
        if (shownIf != ALWAYS || enabledIf != ALWAYS) governed.push_back({widget, shownIf, enabledIf});
        return widget;
    }

    // Both run in every frame: neither asks the database or the master.
    virtual TConditions Conditions() { return ALWAYS; }
    virtual void UpdateRows() {}  // captions, colours, and values that follow others

private:
    struct TGoverned {
        gcn::Widget* widget;
        TConditions shownIf;
        TConditions enabledIf;
    };

    void UpdateButtons() final;

    std::map<std::string, TParamSlideValue*> selectors;
    std::map<std::string, TDBEdit*> fields;
    std::vector<TGoverned> governed;
};
