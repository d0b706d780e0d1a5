#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "tests/source_code.h"

namespace {

std::set<std::string> AllIn(const std::string& code, const char* pattern) {
    const std::regex wanted(pattern);
    return {std::sregex_token_iterator(code.begin(), code.end(), wanted, 1), {}};
}

}  // namespace

// Whoever looks for a module under a misspelt name does without it, in silence.
TEST(ModuleNames, AreThoseUnderWhichModulesAreLookedFor) {
    std::string code;
    for (const char* folder : {"framework", "master", "link", "station", "variants"})
        code += SourceCodeOf(folder);
    std::set<std::string> names = AllIn(code, R"re(\bInit\([^;"]*"(\w+)")re");
    names.merge(AllIn(SourceCodeOf("station"), R"re(\{"(\w+1)", +\w)re"));
    const auto wanted = AllIn(code, R"re((?:FindModule<\w+>|GetModuleByName)\(\s*"(\w+)")re");
    EXPECT_GE(wanted.size(), 20u);
    for (const std::string& name : wanted) {
        const auto found = names.lower_bound(name);  // the beginning of a name is enough
        EXPECT_TRUE(found != names.end() && found->rfind(name, 0) == 0) << "No module is called " << name;
    }
}
