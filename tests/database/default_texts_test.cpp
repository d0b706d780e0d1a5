#include <gtest/gtest.h>

#include <map>
#include <regex>
#include <set>

#include "database/schema.h"
#include "tests/source_code.h"

namespace {

using Texts = std::set<std::pair<int, std::string>>;  // number and words

// Mostly the number comes first. In tables it counts from 600 on: smaller ones are states, keys and places.
const std::regex DEFAULT_TEXT(R"re((?:LanguageText\(|\b(?=[6-9]\d\d|1\d{3}))(\d+),\s*"([^"]*)")re"
                              R"re(|(?:ShowText|setCaption)\("([^"]*)",(?: \w+,)? (\d+)\))re");
const std::regex SEEDED_TEXT(R"(SEED_MESSAGE\((\d+), '([^']*)'\))");

Texts Read(const std::string& source, const std::regex& form) {
    Texts texts;
    for (std::sregex_iterator text(source.begin(), source.end(), form), end; text != end; ++text)
        texts.emplace(std::stoi(text->str(1) + text->str(4)), text->str(2) + text->str(3));
    return texts;
}

}  // namespace

// A station shows the seeded text and not its own default, so whoever changes one of them changes both.
TEST(DefaultTexts, AreTheSeededOnes) {
    std::string seeds;
    for (const database::Script& seed : database::BuiltInSchema().Seeds) seeds += seed.Text;
    const Texts seeded = Read(seeds, SEEDED_TEXT);
    const std::map<int, std::string> shown(seeded.begin(), seeded.end());
    const std::string code = SourceCodeOf("station") + SourceCodeOf("variants");

    Texts different;
    for (const auto& [number, words] : Read(code, DEFAULT_TEXT))
        if (shown.count(number) && shown.at(number) != words) different.emplace(number, words);
    // Two places share such a number, and the other one's words are seeded.
    EXPECT_EQ(different, (Texts{{207, "Playboard is locked"},
                                {624, "Statistics"},
                                {634, "Save4All"},
                                {655, "PWR Undo"},
                                {727, "Press RESTART AGAIN to restart..."},
                                {765, "Malfunction voids all payments"},
                                {790, "Terminal"},
                                {802, "Game ID"},
                                {804, "Transaction type"},
                                {807, "Terminal"},
                                {817, "Total bet"},
                                {818, "Total win"},
                                {1011, "Credits"},
                                {1521, "If not enough "}}))  // goes on with the word for credits
        << "Seed the new words too, or take a number that is free in database/seed/messages.sql.";

    Texts absent;
    for (const auto& [number, words] :
         Read(seeds.substr(seeds.find("With the default of the programs")), SEEDED_TEXT))
        if (code.find('"' + words + '"') == std::string::npos) absent.emplace(number, words);
    EXPECT_EQ(absent, (Texts{{1521, "If not enough credit for min bet"}}));
}
