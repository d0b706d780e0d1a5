#include <gmock/gmock.h>

#include "framework/app_gui_module.h"
#include "framework/application.h"
#include "platform/clock.h"
#include "station/data/game_db_srv.h"
#include "station/gui/attendant_windows.h"
#include "tests/station/menus/attended_station.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

constexpr char STORED_KEYS[] =
    "select ATTR_NAME, STR_VALUE from CONFIGURATION where ATTR_NAME similar to '%KEY\\_[0-9]%' escape '\\' "
    "order by 1";

std::string Stored(TAttendedStation& station, const std::string& name) {
    return station.Db->ReadParam("192.168.0.0", name).Text;
}

void ChangeKey(TAttendedStation& station, const std::string& code) {
    station.TakeKeyOut();
    station.Insert(code);
}

// --- Rights

// Each panel is opened with the one right that leads to it, which allows none of what can be done there.
TEST(AttendantsRights, NoKeyOfTheCabinetDoesWhatTheKeyMayNot) {
    const struct {
        const char* code;
        std::string rights;
        const char* opener;
        const char* title;
    } ways[] = {
        {"1-1-1-1-1-1", NO_RIGHTS, nullptr, "Key 1"},
        {"1-1-1-1-1-1", NO_RIGHTS, "btn8", "Roulette setup menu"},
        {"2-2-2-2-2-2", Rights({RIGHT_PERSONAL_COUNTERS}), "btn2", "Custom Counters"},
    };
    TAttendedStation station({{{ways[0].code, ways[0].rights}, {ways[2].code, ways[2].rights}}});
    station.Client->PayIN(MCID_KEY_CASHABLE, 10, 1, nullptr, false);
    station.Client->StartUnattendedPayOUT(-1);
    station.Hoppers->Answer = true;
    station.Pass(61000);  // calls for assistance wait a minute after the start
    const auto state = [&] {
        return station.Sql(
                   "select ATTR_NAME, CLIENT_IP, NUM_VALUE, STR_VALUE from CONFIGURATION order by 1, 2") +
               station.Sql(
                   "select CLIENT_IP, COUNTER_INDEX, COUNTER_VALUE from DIGITAL_COUNTERS order by 1, 2");
    };
    const std::string before = state();

    for (const auto& way : ways) {
        for (const std::string& key : TAttendedStation::CabinetKeys()) {
            if (station.Texts().find(way.title) == std::string::npos) {
                ChangeKey(station, way.code);
                if (way.opener) station.Press(way.opener);
            }
            ASSERT_THAT(station.Texts(), HasSubstr(way.title));
            station.Press(key);
            if (key != "btnClear" && key != "btn8") {
                station.Press(key);
                EXPECT_THAT(station.Texts(), HasSubstr(way.title)) << key;
            }
        }
    }
    EXPECT_EQ(state(), before);
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_HANDPAY_PENDING);
    EXPECT_THAT(station.SentToMaster(), IsEmpty());
    EXPECT_THAT(station.Hoppers->Commands, IsEmpty());
    for (int other = 1; other <= 3; ++other)
        EXPECT_TRUE(std::filesystem::is_empty(station.Folder(other) / "CMD"));
}

TEST(AttendantsRights, HiddenButtonsOfAnOpenPanelAnswerNoKey) {
    TAttendedStation station({{{OTHER_KEY, Rights({RIGHT_OTHER_STATIONS, RIGHT_POWER})},
                               {NEW_KEY, Rights({RIGHT_OTHER_STATIONS})}}});
    station.Insert(OTHER_KEY);
    station.Touch("Power");
    station.Press("btn7");
    station.Press("btnClear");
    EXPECT_TRUE(station.Offers("Power")) << "a key closes one panel, and not the menu behind it";
    EXPECT_THAT(station.SentToMaster(), IsEmpty());
    ChangeKey(station, NEW_KEY);
    station.Touch("Terminals");
    for (const char* key :
         {"btn1st12", "btn1st12", "btn2nd12", "btn2nd12", "btn3rd12", "btn3rd12", "btnOdd"}) {
        station.Press(key);
        station.Pass(500);
    }
    EXPECT_TRUE(std::filesystem::is_empty(station.Folder(1) / "CMD"));
    station.Press("btnOdd");
    EXPECT_FALSE(std::filesystem::is_empty(station.Folder(1) / "CMD"));
}

TEST(AttendantsRights, TheNextKeyFindsNoPanelOfTheLastOne) {
    TAttendedStation station(
        {{{MASTER_KEY, ALL_RIGHTS}, {OTHER_KEY, NO_RIGHTS}}, {{"CLOSE_ADMIN_MENU_ON_KEY_OUT", 0}}});
    for (const char* next : {OTHER_KEY, NEW_KEY}) {
        ChangeKey(station, MASTER_KEY);
        station.Touch("Power");
        ChangeKey(station, MASTER_KEY);
        EXPECT_THAT(station.Texts(), HasSubstr("Roulette power menu")) << "the same key";
        station.Touch(100, 500);  // beside it
        station.Press("btn5");
        EXPECT_THAT(station.Texts(), HasSubstr("Roulette power menu"))
            << "the keys stay with the panel in front";
        ChangeKey(station, next);
        EXPECT_THAT(station.Texts(), Not(HasSubstr("Roulette power menu"))) << next;
        EXPECT_FALSE(station.Offers("Power")) << next;
    }

    ChangeKey(station, MASTER_KEY);
    station.Touch("Setup");
    brix2::pApp->PostSDLUserEvent(0x20001, reinterpret_cast<void*>(2),
                                  reinterpret_cast<void*>(1));  // the event log
    station.Frame();
    station.Raise("HideAdminMenu");
    ChangeKey(station, MASTER_KEY);
    station.Touch("Setup");
    EXPECT_THAT(station.Texts(), HasSubstr("Roulette setup menu")) << "a report that was about to open";
}

TEST(AttendantsRights, APanelThatStaysOpenWithoutItsKeyDoesNothing) {
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}}, {{"CLOSE_ADMIN_MENU_ON_KEY_OUT", 0}}});
    station.Client->PayIN(MCID_KEY_CASHABLE, 10, 1, nullptr, false);
    station.Hoppers->Answer = true;
    for (const char* panel : {"PayIN", "PayOUT", "Power", "Terminals", "Hopers"}) {
        station.Raise("HideAdminMenu");
        station.Insert(MASTER_KEY);
        station.Touch(panel);
        station.TakeKeyOut();
        station.Pass(3600);
        for (const std::string& key : TAttendedStation::CabinetKeys())
            for (int press = 0; press < 2 && key != "btnClear"; ++press) station.Press(key);
        EXPECT_TRUE(station.IsMenuOpen()) << panel;
    }
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 1000);
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
    EXPECT_THAT(station.SentToMaster(), IsEmpty());
    EXPECT_THAT(station.Hoppers->Commands, IsEmpty());
    for (int other = 1; other <= 3; ++other)
        EXPECT_TRUE(std::filesystem::is_empty(station.Folder(other) / "CMD"));
}

TEST(AttendantsRights, ASetupPanelSavesOnlyWithItsKey) {
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}}, {{"CLOSE_ADMIN_MENU_ON_KEY_OUT", 0}}});
    station.Insert(MASTER_KEY);
    station.Touch({"Setup", "PB Setup"});
    station.TakeKeyOut();
    station.Pass(3600);
    station.Touch("Save");
    EXPECT_EQ(station.Message(), "|ERROR|-No key present-|");
    station.Insert(MASTER_KEY);
    station.Touch("Save");
    EXPECT_THAT(station.Message(), HasSubstr("PARAMETERS SAVED!"));
}

TEST(AttendantsRights, TheRightsOfAKeyThatWasTakenOutNeverComeBack) {
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}}});
    station.Insert(MASTER_KEY);
    station.TakeKeyOut();
    platform::AdvanceClock(25u * 24 * 3600 * 1000);
    station.Raise("OnShowExternalMemory");
    EXPECT_TRUE(station.Offers("Setup"));
    EXPECT_FALSE(station.Offers("Power"));
}

TEST(AttendantsRights, APinGivesItsRightsUntilTheMenuCloses) {
    struct THelpPages : brix2::TAppGuiModule {
        int Load(void*) override { return 0; }
        int Unload() override { return 0; }
    };
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}}});
    auto* help = new THelpPages;
    help->Init(brix2::pApp, "Help1", nullptr);
    help->Show();
    station.EnterWithPin(ALL_RIGHTS);
    EXPECT_FALSE(help->Visible) << "they cover everything";
    station.Touch({"OK", "1", "OK", "2", "OK"});
    EXPECT_THAT(station.Texts(), HasSubstr("Invalid PIN"));
    station.Photograph("pin");
    station.Touch({"3", "OK"});
    EXPECT_THAT(station.Texts(), Not(HasSubstr("Please Enter PIN"))) << "three tries";
    EXPECT_FALSE(station.IsMenuOpen());

    station.Insert(MASTER_KEY);
    station.EnterWithPin(Rights({RIGHT_GAMES_HISTORY}));
    for (const char* key : {"btn4", "btn7", "btn9", "btnClear", "btn1", "btn1", "btnRepeat"})
        station.Press(key);
    EXPECT_FALSE(station.Offers("Power"));
    station.Touch({"G_Hist", "Exit"});
    EXPECT_TRUE(station.Offers("G_Hist"));
    EXPECT_EQ(station.Raised("AttendantMenuOnOpen"), 2);
    EXPECT_EQ(station.Raised("AttendantMenuOnClose"), 1);

    station.Touch("Exit");
    station.Raise("OnShowExternalMemory");
    EXPECT_FALSE(station.Offers("G_Hist"));
    EXPECT_THAT(station.Logged(), Not(HasSubstr("4711")));

    station.Insert(MASTER_KEY);
    station.Raise("RequestOpenAdminMenuWithFullAccess");
    EXPECT_THAT(station.Texts(), HasSubstr("RootKey")) << "the closing for the last key doesn't end this one";
}

// Nobody can pull its key out, and the next player would have its rights.
TEST(AttendantsRights, AMenuThatAPinHasOpenedClosesByItselfUnlessAPanelIsOpen) {
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}}});
    station.EnterWithPin(ALL_RIGHTS);
    station.Touch({"4", "7", "1", "1", "OK"});
    station.Touch(727, 630);  // a double tap, of which the second would press the menu's "Continue"
    station.Touch("Terminals");
    station.Pass(61000);
    station.Touch({"Exit", "G_Hist"});
    station.Pass(61000);
    station.Touch("Exit");
    station.Pass(29000);
    EXPECT_TRUE(station.IsMenuOpen());
    station.Pass(1200);
    EXPECT_FALSE(station.IsMenuOpen());
    EXPECT_FALSE(station.Keys->IsKeyAuthenticatedAtTheMoment());

    station.Insert(MASTER_KEY);
    station.Pass(61000);
    EXPECT_TRUE(station.IsMenuOpen()) << "his key is in the reader";
}

// --- Programming

TEST(KeyProgramming, TheFirstKeyIsProgrammedNamedAndNarrowed) {
    TAttendedStation station(TAttendedStation::TSetting{});
    station.Insert(MASTER_KEY);
    EXPECT_THAT(station.Texts(), HasSubstr("NO KEYS PROGRAMMED"));
    EXPECT_THAT(station.Texts(), HasSubstr("|Key - Master Key|"));
    station.Touch({"Setup", "Key program", "PROGRAM"});
    EXPECT_EQ(station.Message(), "|Key 1  Master Key|PROGRAMMED!|KEY CODE: ***-16-17|");
    EXPECT_THAT(station.Texts(), Not(HasSubstr("11-12")));

    ChangeKey(station, NEW_KEY);
    station.Touch("PROGRAM");
    station.Touch(231 + 260, 157 + 297);
    station.Touch({"0", "0"});
    for (const int letter : {'\'', '%', '"'})
        brix2::pApp->PostSDLKeyboardEvent(true, static_cast<SDLKey>(letter), KMOD_NONE);
    station.Touch("Save");
    EXPECT_EQ(Stored(station, "KEY_2_CODE"), NEW_KEY) << "the keypad's 0 deletes nothing";
    EXPECT_EQ(Stored(station, "KEY_2_DESC"), "User Key00'%\"");
    station.Pass(3100);
    station.EnterWithPin(ALL_RIGHTS);
    EXPECT_TRUE(station.Offers("Save")) << "neither it nor the dialog could be touched";
    EXPECT_THAT(station.Logged(), HasSubstr("No PIN was asked for"));
    station.Photograph("keys");

    station.Press("btn11");
    station.Touch({"Preset 1", "Save", "Back", "Exit"});
    EXPECT_EQ(Stored(station, "KEY_1_RIGHTS"), RightsOfPriority(1).Rights.substr(0, 45));
    EXPECT_EQ(Stored(station, "KEY_1_DESC"), "Master Key") << "another slot was selected";
    EXPECT_THAT(station.Texts(), HasSubstr("Roulette setup menu"));
    station.TakeKeyOut();
    EXPECT_FALSE(station.IsMenuOpen());
}

TEST(KeyProgramming, ANameInAnyLettersIsShownAndShortenedByWholeLetters) {
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}}});
    station.Sql("update CONFIGURATION set STR_VALUE = 'Žiga %s Кл' where ATTR_NAME = 'KEY_1_DESC'");
    station.Keys->LoadKeys();
    station.Insert(MASTER_KEY);
    EXPECT_THAT(station.Texts(), HasSubstr("|Key 1 - Žiga %s Кл|"));
    station.Touch({"Setup", "Key program"});
    station.Touch(231 + 260, 157 + 297);
    brix2::pApp->PostSDLKeyboardEvent(true, SDLK_BACKSPACE, KMOD_NONE);
    station.Touch("Save");
    EXPECT_EQ(Stored(station, "KEY_1_DESC"), "Žiga %s К");
}

TEST(KeyProgramming, WithoutTheMastersRightNoMasterKeyIsMadeChangedOrDeleted) {
    const std::string own = Rights({RIGHT_KEY_PROGRAM, RIGHT_PAYIN});
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}, {OTHER_KEY, own}}});
    const std::string before = station.Sql(STORED_KEYS);
    station.Insert(OTHER_KEY);
    station.Touch({"Setup", "Key program"});
    station.TakeKeyOut();
    station.Touch("Key 1");
    const auto isForbidden = [&](std::initializer_list<const char*> keys) {
        station.Pass(3100);
        for (const char* key : keys) station.Press(key);
        return station.Message().find("FORBIDDEN") != std::string::npos;
    };
    EXPECT_TRUE(isForbidden({"btn0", "btn0"})) << "delete";
    EXPECT_TRUE(isForbidden({"btnRepeat"})) << "rename";
    EXPECT_TRUE(isForbidden({"btn11", "btnRepeat", "btnClear"})) << "edit";
    station.Insert(NEW_KEY);
    EXPECT_TRUE(isForbidden({"btnChip", "btnChip", "btn11", "btnRepeat", "btnClear"}))
        << "bind to another card";
    EXPECT_EQ(station.Sql(STORED_KEYS), before);

    station.Touch("PROGRAM");
    EXPECT_EQ(Stored(station, "KEY_3_RIGHTS"), own.substr(0, 45));
    station.Press("btn17");
    station.Touch({"Set All", "Save"});
    EXPECT_THAT(station.Message(), HasSubstr("SAVED!"));
    EXPECT_EQ(Stored(station, "KEY_3_RIGHTS"), own.substr(0, 45));
}

TEST(KeyProgramming, DeletesOnlyWhatWasAskedTwiceAndKeepsAMasterKey) {
    std::vector<TAttendedStation::TKey> keys = {{MASTER_KEY, ALL_RIGHTS}};
    while (keys.size() < 10) keys.push_back({"9-9-9-9-9-" + std::to_string(keys.size() + 1), NO_RIGHTS});
    TAttendedStation station({keys, {}, true});
    const std::string before = station.Sql(STORED_KEYS);
    station.EnterWithPin(ALL_RIGHTS);
    station.Touch({"4", "7", "1", "1", "OK", "Setup", "Key program"});
    EXPECT_TRUE(station.Offers("Delete key 1")) << "a PIN is not the key of slot 9";
    station.Insert(NEW_KEY);
    station.Touch("Save");
    EXPECT_THAT(station.Message(), HasSubstr("ERROR PROGRAMMING!!!")) << "no slot is free";
    EXPECT_THAT(station.Texts(), HasSubstr("|All slots are taken. Take this key out"));

    station.TakeKeyOut();
    station.Touch({"Key 2", "Delete key 2", "Key 1", "Delete key 1"});
    station.CutDatabase();
    station.Pass(500);
    station.Touch({"Delete key 1", "Delete ALL keys", "Delete ALL keys"});
    EXPECT_THAT(station.Message(), HasSubstr("|ERROR|"));
    station.MendDatabase();
    EXPECT_EQ(station.Sql(STORED_KEYS), before);

    station.Touch({"Delete key 1", "Delete key 1"});
    EXPECT_THAT(station.Message(), HasSubstr("DELETED!"));
    EXPECT_EQ(station.Keys->GetProgrammedKeysCount(), 9) << "key 10 stays";
    station.Touch("Save");
    EXPECT_THAT(station.Message(), HasSubstr("ERROR PROGRAMMING!!!")) << "the slot is empty";
    station.Press("btnClear");
    EXPECT_THAT(station.Message(), HasSubstr("You can not leave"));

    station.Touch({"Delete ALL keys", "Delete ALL keys"});
    EXPECT_EQ(station.Sql(STORED_KEYS), "");
    pAttendantMenu->_getFocusHandler()->focusNone();
    station.Pass(40);
    station.Press("btnClear");
    EXPECT_THAT(station.Message(), HasSubstr("Please insert at least one key"));
    station.Insert(NEW_KEY);
    station.Touch("Exit");
    EXPECT_THAT(station.Texts(), HasSubstr("Roulette setup menu"));
}

TEST(KeyProgramming, ClosesWhenNobodyComesBackUnlessItLacksAMasterKey) {
    for (const bool hasMaster : {true, false}) {
        TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}, {OTHER_KEY, NO_RIGHTS}}});
        station.Insert(MASTER_KEY);
        station.Touch({"Setup", "Key program"});
        station.TakeKeyOut();
        if (!hasMaster) station.Touch({"Key 1", "Delete key 1", "Delete key 1"});
        station.Raise("HideAdminMenu");
        EXPECT_TRUE(pAttendantMenu->IsAttendantMenuOpened()) << "keys are changed in the reader";
        station.Raise("AdminMenuIsUnattended");
        station.Raise("HideAdminMenu");
        EXPECT_EQ(pAttendantMenu->IsAttendantMenuOpened(), !hasMaster);
    }
}

TEST(KeyProgramming, AWheelWithOnlyAnOwnersKeyGetsAMasterKey) {
    TAttendedStation station(TAttendedStation::TSetting{});
    station.Db->_SetParam("192.168.0.0", "test", "OWNER_KEY_1_CODE", std::nullopt, OTHER_KEY, nullptr,
                          nullptr, 11, true);
    station.Keys->LoadKeys();
    station.Insert(OTHER_KEY);
    station.Touch({"Setup", "Key program", "Delete key 8", "Delete key 8"});
    EXPECT_THAT(station.Message(), HasSubstr("|ERROR|"));
    ChangeKey(station, NEW_KEY);
    station.Touch({"PROGRAM", "Exit"});
    EXPECT_TRUE(HasRight(Stored(station, "KEY_1_RIGHTS"), RIGHT_MASTER_KEY));
    EXPECT_THAT(station.Texts(), HasSubstr("Roulette setup menu"));
}

}  // namespace
