#include <malloc.h>

#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "station/data/lang_messages.h"
#include "station/gui/messages/message_font.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/gui/trial_report.h"
#include "tests/station/gui/trial_setup.h"
#include "tests/station/gui/trial_window.h"

#if defined(__SANITIZE_ADDRESS__)
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace {

constexpr char MASTER[] = "192.168.0.250";

size_t AllocatedBytes() {
#if defined(__SANITIZE_ADDRESS__)
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

// Panels on a real window over a wheel's database.
class Panels : public testing::Test {
protected:
    Panels() : station(wheel.Address(), 7), pilot(*new TDBPilot) {
        station.SetParam("MasterIP", std::string(MASTER));
        station.SetParam("ScreenW", TTrialWindow::WIDTH);
        (new TLangMessages)->Init(&station, "LangMessages1", brix2::LOAD_NOW);
        pilot.Init(&station, "DBPilot1", brix2::LOAD_NOW);
        station.SetParam("FONT_SZ_MSG_BOX", 18);
        gcn::Widget::setGlobalFont(LoadFont("AppFont.ttf", 15));
    }

    void Store(const std::string& owner, const std::string& name, int64_t number, const std::string& text) {
        station.Db->_SetParam(owner, "test", name, number, text.c_str(), nullptr, nullptr, 11, true);
    }
    // The five parameters as the wheel has them before anybody edits them.
    void StoreAll() {
        Store(MASTER, "BET_TIME", 45, "45");
        Store(WHEEL, "BILL_CURRENCY", 0, "EUR");
        Store(station.Address, "GAME_SOUND", 1, "1");
        Store(station.Address, "PAYOUT_LIMIT", 500, "500");
        Store(station.Address, "STATION_NAME", 0, "Bar");
    }
    int64_t Number(const std::string& name, const std::string& owner = "") {
        return station.Db->GetParamIntForIP(owner.empty() ? station.Address : owner, name);
    }
    std::string Words(const std::string& name, const std::string& owner = "") {
        return station.Db->GetParamStrForIP(owner.empty() ? station.Address : owner, name);
    }
    static std::string Message(const TMessageBox* box) {
        if (!box->isVisible()) return "";
        return box->GetCell(0, 1)->getCaption() + "|" + box->GetCell(0, 2)->getCaption() + "|" +
               box->GetCell(0, 3)->getCaption();
    }

    TrialWheel wheel;
    TrialStation station;
    TDBPilot& pilot;
    TTrialWindow window{&station};
};

}  // namespace

TEST_F(Panels, WhatTheOperatorEditsIsSavedAndWhatHeMustRestartIsSaid) {
    StoreAll();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Show();
    window.Frame();
    for (const auto& param : panel.Params) EXPECT_EQ(param->Modified(), 0) << param->Name;
    EXPECT_EQ(panel.betTime->GetintValue(), 45);
    EXPECT_EQ(panel.currency->GetstrValue(), "EUR");
    EXPECT_EQ(panel.name->getText(), "Bar");

    window.Click(*panel.pBtnSave);
    EXPECT_EQ(Message(panel.pMessageBox), "|PARAMETERS SAVED!|");
    window.Pass(4000);  // the message lies over the fields

    window.Click(*panel.sound);
    window.Click(*panel.name);
    window.Type("End n o");
    window.Save(BUILD_DIR "/setup_panel_edited.png");
    for (int tap = 0; tap < 2; ++tap) window.Click(*panel.pBtnSave);  // the second saves nothing more
    EXPECT_EQ(Message(panel.pMessageBox),
              "PARAMETERS SAVED!|You must RESTART THIS playboard|for the changes to take effect.");
    EXPECT_EQ(Number("GAME_SOUND"), 0);
    EXPECT_EQ(Words("STATION_NAME"), "Barno");
    window.Save(BUILD_DIR "/setup_panel_saved.png");

    panel.currency->NextValue();
    EXPECT_EQ(panel.Save(), 0);
    EXPECT_EQ(Message(panel.pMessageBox),
              "PARAMETERS SAVED!|You must RESTART ALL playboards|for the changes to take effect.");
    EXPECT_EQ(Words("BILL_CURRENCY", WHEEL), "USD");

    panel.betTime->NextValue();
    panel.sound->setValue(true);
    EXPECT_EQ(panel.Save(), 0);
    EXPECT_EQ(Message(panel.pMessageBox),
              "PARAMETERS SAVED!|You must RESTART THE ROULETTE|for the changes to take effect.");
    EXPECT_EQ(Number("BET_TIME", MASTER), 60);
    EXPECT_EQ(panel.Save(), SAVE_NOTHING_CHANGED);

    window.Click(*panel.pBtnExit);
    EXPECT_FALSE(panel.isVisible());
}

TEST_F(Panels, ARefusedSaveStoresNothing) {
    StoreAll();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Show();
    panel.limit->setText("0");
    panel.sound->setValue(false);
    panel.Save();
    EXPECT_EQ(Message(panel.pMessageBox), "ERROR||A pay-out of 0 pays nobody.");
    EXPECT_EQ(Number("PAYOUT_LIMIT"), 500);
    EXPECT_EQ(Number("GAME_SOUND"), 1);
}

// One row is held by somebody else: then no other row may change either, and the operator can try again.
TEST_F(Panels, AFailedSaveStoresNothingAndKeepsWhatWasEdited) {
    StoreAll();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Show();
    panel.betTime->NextValue();
    panel.limit->setText("700");

    station.Db->StartTransaction();
    Store(station.Address, "PAYOUT_LIMIT", 600, "600");
    EXPECT_LT(panel.Save(), 0);
    EXPECT_EQ(Message(panel.pMessageBox), "ERROR||Database error");
    station.Db->RollbackTransaction();
    EXPECT_EQ(Number("BET_TIME", MASTER), 45);

    EXPECT_EQ(panel.Save(), 0);
    EXPECT_EQ(Number("BET_TIME", MASTER), 60);
    EXPECT_EQ(Number("PAYOUT_LIMIT"), 700);
}

TEST_F(Panels, ValuesThatCanNotBeReadAreNotTakenForUnsetOnes) {
    StoreAll();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Params.front()->Name.assign(500, 'X');  // longer than the database takes
    panel.Show();
    EXPECT_EQ(Message(panel.pMessageBox), "ERROR||Database error");
    EXPECT_EQ(panel.name->getText(), "Bar") << "the others are shown";
}

TEST_F(Panels, AValueForAllStationsLeavesOwnValuesAndDefaultsRemoveThem) {
    StoreAll();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Show();
    panel.limit->setText("800");
    EXPECT_EQ(panel.SaveForAll(), 0);
    EXPECT_EQ(Number("PAYOUT_LIMIT", WHEEL), 800);
    EXPECT_EQ(Number("PAYOUT_LIMIT"), 500);

    EXPECT_EQ(panel.Defaults(), 0);
    EXPECT_EQ(panel.Refresh(), 0);
    EXPECT_EQ(panel.limit->getText(), "800");
    EXPECT_EQ(panel.currency->GetstrValue(), "EUR");
}

TEST_F(Panels, TheCabinetsKeysTypeIntoTheFieldThatHasTheFocus) {
    StoreAll();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Show();
    window.Frame();
    window.Click(*panel.name);
    for (const char* id : {"btn1st12", "btn2", "btn2", "btn3", "btn1st12", "btn7"}) {
        panel.action(id, nullptr);
        window.Frame();
        window.Frame();
    }
    EXPECT_EQ(panel.name->getText(), "BarbdP");
    panel.action("btnEven", nullptr);
    window.Frame();
    EXPECT_TRUE(panel.limit->isFocused()) << "the field before";
}

// As the choice of the credit's value does in a station's first game, and when credits arrive.
TEST_F(Panels, APopUpThatClosesBehindTheMenuTakesNoKeyFromIt) {
    StoreAll();
    auto* table = new TPanelBase(window.panel, 0, 0, 100, 100);
    auto* popUp = new TPanelBase(table, 0, 0, 50, 50);
    popUp->setFocusable(false);
    table->Show();
    TTrialSetup& panel = *new TTrialSetup(window.panel);
    panel.Show();
    panel.requestModalFocus();
    window.Frame();
    window.Click(*panel.name);
    popUp->Show();
    popUp->Hide();
    window.Type("End s");
    EXPECT_EQ(panel.name->getText(), "Bars");

    panel.releaseModalFocus();
    popUp->Show();
    popUp->Hide();
    EXPECT_TRUE(table->isFocused());
}

// A text that is too wide tries every smaller font, and each stays open.
TEST_F(Panels, NoSettingMakesAMessageLargerThanTheScreen) {
    for (const int size : {-5, 0, 1, 18, 3000}) {
        station.SetParam("FONT_SZ_MSG_BOX", size);
        EXPECT_GT(MessageFont()->getHeight(), 4) << size;
        EXPECT_LT(MessageFont()->getHeight(), 150) << size;
    }
}

TEST_F(Panels, AReportShowsAThousandRowsPageByPage) {
    pilot.dbExecuteSQL("delete from LOG");
    pilot.dbExecuteSQL(
        "execute block as declare i integer = 0; begin while (i < 1000) do begin i = i + 1; "
        "execute procedure WRITE_LOG('192.168.0.' || mod(i, 10), i / 3, 3, 'Event ' || i); end end");
    ASSERT_EQ(pilot.dbCommitTR(), 0);

    TTrialReport& report = *new TTrialReport(window.panel);
    report.Show();
    window.Frame();
    EXPECT_EQ(Message(report.pMessageBox), "|Please wait...|");
    EXPECT_EQ(report.pDataSet->Count(), 0) << "the message is drawn before the query runs";
    window.Pass(60);
    EXPECT_EQ(report.pDataSet->Count(), 1000);
    window.Pass(200);
    window.Save(BUILD_DIR "/report.png");

    const auto selected = [&] {
        return report.Pages[report.Pages[0]->isVisible() ? 0 : 1]->getList()->getSelected();
    };
    EXPECT_EQ(selected(), 0);
    report.action("btnBlack", nullptr);
    report.action("btnBlack", nullptr);
    report.action("btnRed", nullptr);
    EXPECT_EQ(selected(), 1);
    window.Click(230 + 772, 157 + 675);  // "NextPage"
    EXPECT_TRUE(report.Pages[1]->isVisible());
    EXPECT_EQ(selected(), 1) << "the same record";
    report.action("btnEven", nullptr);
    EXPECT_TRUE(report.Pages[0]->isVisible());

    window.Click(230 + 172 + 178 - 25, 157 + 675);  // the filter's ">"
    window.Pass(60);
    EXPECT_EQ(report.pDataSet->Count(), 100);
    report.action("btnHelp", nullptr);
    window.Pass(60);
    EXPECT_EQ(report.pDataSet->Count(), 1000) << "after the last filter the first one";

    while (report.AddPage()) {
    }
    EXPECT_EQ(report.Pages.size(), TLogBase::MAX_PAGES);
}

TEST_F(Panels, AReportThatCanNotBeReadSaysSo) {
    TTrialReport& report = *new TTrialReport(window.panel);
    report.Show();
    report.pDataSet->SQL = "select * from NO_SUCH_TABLE";
    window.Pass(60);
    EXPECT_EQ(Message(report.pMessageBox), "ERROR||Database error");
}

TEST_F(Panels, OpeningAndClosingAThousandTimesTakesNoMemory) {
    StoreAll();
    TTrialSetup& setup = *new TTrialSetup(window.panel);
    TTrialReport& report = *new TTrialReport(window.panel);
    const auto openAndClose = [&](int times) {
        for (; times > 0; --times) {
            for (TPanelBase* panel : {static_cast<TPanelBase*>(&setup), static_cast<TPanelBase*>(&report)}) {
                panel->Show();
                platform::AdvanceClock(31);  // until the report is read
                window.Frame();
                panel->Hide();
            }
            if (times % 10 == 0) delete new TTrialSetup(window.panel);
        }
        window.Pass(2000);
        return AllocatedBytes();
    };
    const size_t before = openAndClose(20);
    EXPECT_LT(openAndClose(1000), before + 50000);
}

TEST_F(Panels, AllMenusCloseTogetherAndTheNewestHearsEventsFirst) {
    class TListener : public TMenuPanelBase {
    public:
        TListener(gcn::Container* parent, std::string& heard, char name)
            : TMenuPanelBase(parent, 0, 0, 300, 500), heard(heard), name(name) {}
        int Ioctl(unsigned, intptr_t) override {
            heard += name;
            return 0;
        }
        using TMenuPanelBase::pMessageBox;

    private:
        std::string& heard;
        const char name;
    };
    std::string heard;
    auto* a = new TListener(window.panel, heard, 'a');
    auto* b = new TListener(window.panel, heard, 'b');
    station.PostSDLUserEvent(1, nullptr, nullptr);
    while (heard.empty() && station.ProcessNextEvent() != 0) {
    }
    EXPECT_EQ(heard, "ba");

    a->Show();
    b->Show();
    b->ShareMessageBoxOf(*a);
    b->ShowMessage("", "Said in the menu", "", 1000);
    EXPECT_EQ(Message(a->pMessageBox), "|Said in the menu|");
    a->Exit();
    window.Frame();
    EXPECT_FALSE(a->isVisible() || b->isVisible());
    delete a;
    station.GenerateAction("HideAdminMenu");
    window.Frame();
}

TEST_F(Panels, AButtonIsCutOutOfTheScreensPictureAtItsPlace) {
    SDL_Surface* skin = SDL_CreateRGBSurface(SDL_SWSURFACE, 1280, 1024, 16, 0xF800, 0x07E0, 0x001F, 0);
    SDL_Rect place{100, 700, 50, 40};
    SDL_FillRect(skin, &place, SDL_MapRGB(skin->format, 0xFF, 0xB2, 0x38));
    TPanelBase::pimgNormal = MakePicture(skin);
    auto* panel = new TPanelBase(window.panel, 0, 648, 1280, 376);
    TStyleButton2* button = panel->AddButton("btnPay", "", 100, 700, 50, 40, "", nullptr, 0, 0, 0xFFFFFF);
    TPanelBase::pimgNormal.reset();
    panel->Show();
    window.Frame();
    EXPECT_EQ(button->getY(), 52);
    EXPECT_TRUE(window.Shows(0xFFB238, 100, 700) && window.Shows(0xFFB238, 149, 739));
    EXPECT_TRUE(window.Shows(0x14304A, 99, 700)) << "beside the button";
}
