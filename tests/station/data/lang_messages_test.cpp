#include "station/data/lang_messages.h"

#include <gtest/gtest.h>

#include "platform/database_statement.h"
#include "tests/station/data/trial_station.h"

namespace {

class LangMessagesTest : public testing::Test {
protected:
    LangMessagesTest() : station(wheel.Address(), 7), texts(*new TLangMessages) {
        for (const char* sql :
             {"insert into LANGUAGES(LANG_ID, LANG_CAPTION, VISIBLE) values (12, 'Slovensko', 1)",
              "insert into LANGUAGES(LANG_ID, LANG_CAPTION, VISIBLE) values (13, 'Hidden', 0)",
              "insert into LANG_MESSAGES values (709, 0, 12, 'Kredit')",
              "insert into LANG_MESSAGES values (1720, 0, 12, '')"})
            EXPECT_TRUE(station.Db->SQLExecute(sql));
        texts.Init(&station, "LangMessages1", brix2::LOAD_NOW);
    }

    TrialWheel wheel;
    TrialStation station;
    TLangMessages& texts;
};

TEST_F(LangMessagesTest, ATextComesFromItsLanguageElseFromTheDefaultOne) {
    EXPECT_EQ(texts.CurrentLangID, 11);
    const struct {
        int id, language;
        const char* text;
    } cases[] = {
        {709, 12, "Kredit"},   {709, -1, "Credit"},  {206, 12, "Not enough credit"},
        {206, 13, "?"},        {99999, 11, "?"},     {2, 12, "EUR"},
        {3, -1, "English"},    {3, 12, "Slovensko"}, {-5, 11, ""},
        {1720, 12, "Presets"},
    };
    for (const auto& one : cases)
        EXPECT_EQ(texts.GetMessage(one.id, one.language), one.text) << one.id << " in " << one.language;
    EXPECT_EQ(texts.GetMessage2(206, "built in", 13), "built in");
    EXPECT_EQ(texts.GetImgMessage(3, 11), nullptr);
}

TEST_F(LangMessagesTest, AMissingTextIsStoredOnceWithTheProgramsDefault) {
    EXPECT_EQ(texts.GetMessage2(5000, "player's choice", 12), "player's choice");
    EXPECT_EQ(texts.GetMessage2(5000, "something else", 11), "player's choice");
    EXPECT_EQ(texts.Load(nullptr), 0);
    EXPECT_EQ(texts.GetMessage(5000), "player's choice");
}

TEST_F(LangMessagesTest, ThePlayerWalksThroughTheLanguages) {
    EXPECT_EQ(texts.GetNextLangID(), 12);
    EXPECT_EQ(texts.NextLanguage(), 0);
    EXPECT_EQ(texts.CurrentLangID, 12);
    EXPECT_EQ(texts.NextLanguage(), 0);
    EXPECT_EQ(texts.CurrentLangID, 11);
}

TEST_F(LangMessagesTest, TheNextPlayerHasTheWheelsLanguage) {
    texts.NextLanguage();
    texts.BackToDefault();
    EXPECT_EQ(texts.CurrentLangID, 11);
}

TEST_F(LangMessagesTest, AWheelWhoseLanguageDoesNotExistHasTheDefaultOne) {
    for (const auto& [stored, language] : {std::pair{12, 12}, {13, 11}, {0, 11}, {-1, 11}}) {
        station.Db->_SetParam(WHEEL, "test", "DEF_LANGUAGE", stored, nullptr, nullptr, nullptr, 11, false);
        texts.Load(nullptr);
        EXPECT_EQ(texts.CurrentLangID, language) << stored;
    }
}

}  // namespace
