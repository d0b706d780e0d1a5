#include "station/data/db_data_set.h"
#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "station/gui/editors/db_button.h"
#include "station/gui/editors/db_edit.h"
#include "station/gui/editors/edit_look.h"
#include "station/gui/editors/param_slide_value.h"
#include "station/gui/panels/db_grid.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/gui/trial_window.h"

namespace {

// The widgets over the station's real connection to a wheel's database.
class Parameters : public testing::Test {
protected:
    Parameters() : station(wheel.Address(), 7), pilot(*new TDBPilot) {
        pilot.Init(&station, "DBPilot1", brix2::LOAD_NOW);
        pilot.dbConnect();
    }

    std::shared_ptr<TDBParam> Param(const std::string& name) {
        return std::make_shared<TDBParam>(name, &pilot);
    }
    void Store(const std::string& name, int64_t number, const std::string& text) {
        station.Db->_SetParam(station.Address, "test", name, number, text.c_str(), nullptr, nullptr, 11,
                              true);
    }
    void Read(TDBParam& param) { param.Read(station.Address, 11); }

    TrialWheel wheel;
    TrialStation station;
    TDBPilot& pilot;
    TTrialWindow window{&station};
};

}  // namespace

TEST_F(Parameters, OpeningAPanelChangesNothing) {
    Store("KNOWN", 7, "7");
    Store("LARGE", 99999999999, "99999999999");
    for (const char* name : {"KNOWN", "LARGE", "NO_SUCH_ROW"}) {
        const auto param = Param(name);
        auto* selector = new TParamSlideValue(window.panel, 100, 100, 300, 32, param, false, false);
        selector->AddValue("One", "", 1);
        selector->AddValue("Two", "", 2);
        auto* button = new TDBButton(param, "");
        button->SetTypeCheckValue("ON", "1", "OFF", "0");
        auto* edit = new TDBEdit(param);
        for (gcn::Widget* widget : {static_cast<gcn::Widget*>(button), static_cast<gcn::Widget*>(edit)})
            window.panel->add(widget);
        Read(*param);
        edit->requestFocus();
        window.panel->requestFocus();
        window.Frame();
        EXPECT_EQ(param->Modified(), 0) << name;
        EXPECT_EQ(selector->GetintValue(), param->NumValue.empty() ? 0 : std::stoll(param->NumValue)) << name;
        EXPECT_FALSE(window.Shows(0xE6E210, 230, 100)) << name;
        selector->requestFocus();
        window.Frame();
        EXPECT_TRUE(window.Shows(0xE6E210, 230, 100)) << "a keyboard's cursor, " << name;
        for (gcn::Widget* widget : {static_cast<gcn::Widget*>(selector), static_cast<gcn::Widget*>(button),
                                    static_cast<gcn::Widget*>(edit)})
            delete widget;
        Read(*param);  // nobody listens any more
    }
}

TEST_F(Parameters, WhatIsChosenIsStored) {
    Store("MODE", 2, "2");
    const auto param = Param("MODE");
    auto* selector = new TParamSlideValue(window.panel, 100, 100, 300, 32, param, false, false);
    for (const char* caption : {"One", "Two", "Three"})
        selector->AddValue(caption, "", selector->Count() + 1);
    Read(*param);
    window.Frame();
    EXPECT_TRUE(window.Shows(0x808080, 222, 103)) << "the second third";

    window.Click(375, 116);  // ">"
    EXPECT_EQ(selector->GetintValue(), 3);
    window.Click(375, 116);
    EXPECT_EQ(selector->GetintValue(), 1) << "around the end";
    window.Click(125, 116);
    EXPECT_EQ(selector->GetintValue(), 3);
    selector->setEnabled(false);
    window.Click(125, 116);
    EXPECT_EQ(selector->GetintValue(), 3);
    EXPECT_EQ(param->Write(), 0);
    EXPECT_EQ(station.Db->GetParamIntForIP(station.Address, "MODE"), 3);

    TParamSlideValue texts(nullptr, 0, 0, 300, 32, nullptr, false, true);
    EXPECT_EQ(texts.SetValue("x", 0), -1);
    texts.AddValue("Letter", "a", 5);
    EXPECT_EQ(texts.SetValue("b", 5), 0);
    EXPECT_EQ(texts.Count(), 2) << "a value that isn't offered is added";
    EXPECT_EQ(texts.GetstrValue(), "b");
    texts.AddValue("Other", "c", 6);
    EXPECT_EQ(texts.GetstrValue(), "a");
}

TEST_F(Parameters, AValueOfAnyLengthLeavesTheArrowsFree) {
    for (const int width : {300, 110}) {
        TParamSlideValue selector(window.panel, 100, 100, width, 32, nullptr, false, true);
        std::vector<std::vector<int>> arrows;
        for (const std::string& value :
             {std::string("1"), std::string(1000, 'W'), std::string(300, '\xC3')}) {
            selector.ClearValues();
            selector.AddValue(value, value, 1);
            window.Frame();
            arrows.emplace_back();
            for (int y = 106; y < 126; ++y)
                for (int x = 103; x < 115; ++x) arrows.back().push_back(window.Pixel(x, y));
        }
        EXPECT_EQ(arrows[1], arrows[0]) << width;
        EXPECT_EQ(arrows[2], arrows[0]) << width;
    }
}

TEST_F(Parameters, ACheckButtonTurnsItsParameter) {
    Store("FLAG", 1, "1");
    const auto param = Param("FLAG");
    auto* button = new TDBButton(param, "");
    button->SetTypeCheckValue("ON", "1", "OFF", "0");
    button->setSize(65, 32);
    window.panel->add(button, 100, 100);
    Read(*param);
    window.Frame();
    EXPECT_EQ(button->getCaption(), "ON");
    EXPECT_TRUE(window.Shows(0x00FF00, 101, 100) && window.Shows(0x006400, 101, 131));
    window.Click(*button);
    EXPECT_EQ(button->getCaption(), "OFF");
    EXPECT_TRUE(window.Shows(0x5F0000, 101, 100) && window.Shows(0xFA0000, 101, 131));
    EXPECT_EQ(param->Write(), 0);
    EXPECT_EQ(station.Db->GetParamIntForIP(station.Address, "FLAG"), 0);

    param->Delete("");
    pilot.dbCommitTR();
    Read(*param);
    EXPECT_EQ(button->getCaption(), "") << "unset";
}

TEST_F(Parameters, AFieldTakesWhatItsKindAllows) {
    Store("LIMIT", 12, "12");
    const struct {
        int type;
        const char* keys;
        const char* text;
        bool changed;
    } cases[] = {
        {0, "3", "312", true},
        {0, "a", "12", false},
        {1, "a", "a12", true},
        {0, "3 BackSpace", "12", false},
        {0, "7 7 7 7 7 7 7 7 7", "777777", true},  // no wider than the field
    };
    for (const auto& one : cases) {
        const auto param = Param("LIMIT");
        auto* edit = new TDBEdit(param);
        edit->SetStringType(one.type);
        edit->setSize(65, 24);
        window.panel->add(edit, 100, 100);
        Read(*param);
        window.Frame();
        EXPECT_TRUE(window.Shows(EDIT_UNCHANGED, 105, 120));
        window.Click(*edit);
        EXPECT_TRUE(window.Shows(EDIT_FOCUSED, 105, 120));
        edit->setCaretPosition(0);
        window.Type(one.keys);
        EXPECT_EQ(edit->getText(), one.text) << one.keys;
        EXPECT_EQ(param->Modified() != 0, one.changed) << one.keys;
        EXPECT_TRUE(window.Shows(one.changed ? EDIT_CHANGED : EDIT_FOCUSED, 105, 120)) << one.keys;
        delete edit;
    }
}

TEST_F(Parameters, ALetterOfSeveralBytesIsDeletedWhole) {
    const auto param = Param("NAME");
    auto* edit = new TDBEdit(param);
    edit->SetStringType(1);
    window.panel->add(edit, 100, 100);
    edit->setText("Touché");
    edit->requestFocus();
    edit->setCaretPosition(7);
    window.Type("BackSpace");
    EXPECT_EQ(param->NewStrValue, "Touch");
}

class Grid : public Parameters {
protected:
    Grid() {
        data.Pilot = &pilot;
        data.KeyField = "ID";
        Fill(40);
        grid = new TDBGrid(&data, 30, 20, window.panel, 100, 100, 602, 300, nullptr);
        grid->AddTitleColumn("Id", "ID", 150);
        grid->AddTitleColumn("Name", "NAME", 160, gcn::Graphics::CENTER);
        grid->AddTitleColumn("Sum", "of all", "VALUE", -1, gcn::Graphics::RIGHT, true);
        grid->Refresh();
        grid->SelectFirst();
    }

    void Fill(int rows) {
        data.SQL =
            "select 0 ID, 'row' NAME, cast(1.5 as numeric(10,2)) \"VALUE\" from RDB$DATABASE where 1 = 0";
        for (int row = 0; row < rows; ++row)
            data.SQL += " union all select " + std::to_string(row) + ", 'row', 1.5 from RDB$DATABASE";
    }

    TDBDataSet data;
    TDBGrid* grid;
};

TEST_F(Grid, WalksThroughItsRows) {
    TDBGrid& table = *grid;  // in a call through grid-> the sanitizer of g++ 12 takes `this` for null
    const TDBGridListBox& list = *table.getList();
    EXPECT_EQ(list.getPageLines(), 13);
    EXPECT_EQ(grid->getColumns()[2].width, 290);
    const struct {
        int (TDBGrid::*move)();
        int times, selected, topRow;
    } moves[] = {
        {&TDBGrid::Next, 12, 12, 0},       {&TDBGrid::Next, 1, 13, 1},      {&TDBGrid::Next, 7, 20, 8},
        {&TDBGrid::PageUp, 1, 7, 7},       {&TDBGrid::PageUp, 2, 0, 0},     {&TDBGrid::Previous, 1, 0, 0},
        {&TDBGrid::SelectLast, 1, 39, 27}, {&TDBGrid::PageDown, 1, 39, 27}, {&TDBGrid::SelectFirst, 1, 0, 0},
    };
    for (const auto& step : moves) {
        for (int i = 0; i < step.times; ++i) (table.*step.move)();
        EXPECT_EQ(list.getSelected(), step.selected);
        EXPECT_EQ(list.getTopRow(), step.topRow);
    }
}

TEST_F(Grid, ANumberLosesNoDigits) {
    data.SQL =
        "select 88888888 ID from RDB$DATABASE union all select 8888888888 from RDB$DATABASE union all "
        "select 888888888888888888 from RDB$DATABASE";
    auto* narrow = new TDBGrid(&data, 30, 20, window.panel, 800, 100, 200, 300, nullptr);
    narrow->AddTitleColumn("Id", "ID", 60, gcn::Graphics::RIGHT);
    narrow->Refresh();
    window.Frame();
    for (const int row : {0, 20, 40}) {
        int ink = 0;
        for (int y = 137 + row; y < 152 + row; ++y) {
            EXPECT_TRUE(window.Shows(0xFCFCFC, 803, y)) << "a digit is cut at " << y;
            for (int x = 803; x < 860; ++x) ink += !window.Shows(0xFCFCFC, x, y);
        }
        EXPECT_GT(ink, 50);
    }
}

TEST_F(Grid, APressedRowIsSelectedAndHandsOverItsKey) {
    int64_t key = -5;
    grid->setOnSelectFunction(
        [](void* target, const TDBField* field) {
            *static_cast<int64_t*>(target) = AsInt64(field);
            return 0;
        },
        &key);
    grid->getList()->addActionListener(window.panel);
    grid->SelectLast();
    window.Click(200, 100 + 30 + 4 + 2 * 20 + 19);  // the lowest line of the third row
    EXPECT_EQ(key, 29);
    EXPECT_EQ(window.panel->TakeEvents().size(), 1u);
    EXPECT_TRUE(window.Shows(0xFFFF90, 110, 100 + 30 + 4 + 2 * 20 + 2));
    EXPECT_TRUE(window.Shows(0xFCFCFC, 110, 100 + 30 + 4 + 3 * 20 + 2));

    Fill(5);
    grid->Refresh();
    EXPECT_EQ(grid->getList()->getSelected(), 4);
    EXPECT_EQ(grid->getList()->getTopRow(), 0);
    Fill(0);
    grid->Refresh();
    grid->Next();
    EXPECT_EQ(key, -1) << "no row, no key";
    window.Frame();
    data.SQL = "nonsense";
    EXPECT_EQ(grid->Refresh(), -1);
}
