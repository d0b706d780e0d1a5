#include <gtest/gtest.h>

#include "station/gui/drawing/row_caption.h"
#include "station/gui/input/keypad_typing.h"

// '<' stands for a backspace.
TEST(KeypadTyping, RepeatedPressesStepThroughAKeysLetters) {
    const struct {
        int modeSteps;
        const char* ids;  // one character of the event id "btn.." to a press, a blank for a pause
        const char* typed;
    } cases[] = {
        {0, "2201", "2201"}, {1, "222 2", "a<b<ca"}, {2, "77777", "P<Q<R<S<P"},
        {1, "00", " <0"},    {1, "11", " <!"},       {1, "23", "ad"},
        {3, "2", "2"},       {2, "232", "AD<A"},
    };
    for (const auto& one : cases) {
        TKeypadTyping typing;
        for (int i = 0; i < one.modeSteps; ++i) typing.NextMode();
        std::string typed;
        uint32_t now = 5000;
        for (const char* id = one.ids; *id; ++id) {
            now += *id == ' ' ? 1500 : 200;
            if (*id == ' ') continue;
            for (const TTypedKey& key : typing.Press(std::string("btn") + *id, now))
                typed += key.key == SDLK_BACKSPACE ? '<' : static_cast<char>(key.key);
        }
        EXPECT_EQ(typed, one.typed) << one.ids;
    }
}

TEST(KeypadTyping, OtherKeysTypeTheirSignInEveryMode) {
    TKeypadTyping typing;
    const std::vector<TTypedKey> previousField{{SDLK_TAB, KMOD_RSHIFT}};
    EXPECT_EQ(typing.Press("btnEven", 1), previousField);
    EXPECT_EQ(typing.Press("btn2to1_1", 1), std::vector<TTypedKey>{{'@'}});
    EXPECT_EQ(typing.Press("btn2to1_3", 1), std::vector<TTypedKey>{{' '}});
    EXPECT_TRUE(typing.Press("btn36", 1).empty());
}

TEST(RowCaption, IsWrappedBetweenWords) {
    const struct {
        const char* caption;
        bool longFirstLine;
        const char *first, *second;
    } cases[] = {
        {"one two three four", false, "one two ", "three four "},
        {"one two three four", true, "one two ", "three four "},
        {"one two three", false, "one ", "two three "},
        {"one two three", true, "one two ", "three "},
        {"Unterhaltungselektronik", true, "Unterhaltungselektronik ", ""},
        {"Unterhaltungselektronik", false, "Unterhaltungselektronik ", ""},
    };
    for (const auto& one : cases) {
        const auto [first, second] = WrapCaption(one.caption, one.longFirstLine);
        EXPECT_EQ(first, one.first);
        EXPECT_EQ(second, one.second);
    }
}
