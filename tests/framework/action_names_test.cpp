#include <gtest/gtest.h>

#include <regex>

#include "tests/source_code.h"

namespace {

// Without the names that it only listens to: those in the calls and loops of listeners, and those that begin
// a row of a table.
std::string RaisingCodeOf(const std::string& folder) {
    std::string code = SourceCodeOf(folder);
    const std::pair<const char*, char> listening[] = {
        {"AddActionListener(", ','}, {"listen(", ','}, {"for (const char*", ')'}, {"{Action::", ','}};
    for (const auto& [begin, end] : listening)
        for (size_t at = 0; (at = code.find(begin, at)) != std::string::npos;)
            code.erase(at, code.find(end, at) - at);
    return code;
}

std::vector<std::string> AllIn(const std::string& line, const char* pattern) {
    const std::regex wanted(pattern);
    return {std::sregex_token_iterator(line.begin(), line.end(), wanted, 1), {}};
}

// A listener whose action nobody raises waits for ever, in silence.
TEST(ActionNames, AreRaisedByTheFoldersOverThem) {
    std::ifstream list(SOURCE_DIR "/framework/action_names.h");
    std::string heading, code;
    int raised = 0;
    for (std::string line; std::getline(list, line);) {
        if (line.rfind("// ", 0) == 0) {
            heading = line;
            code.clear();
            for (const std::string& folder : AllIn(line, "((?:[a-z]+/)+)")) code += RaisingCodeOf(folder);
        }
        if (line.rfind("NAME(", 0) != 0 || code.empty()) continue;  // nothing raises the last ones yet
        for (const std::string& name : AllIn(line, "NAME\\((\\w+)\\)")) {
            ++raised;
            EXPECT_TRUE(code.find("Action::" + name) != std::string::npos)
                << "Nobody raises " << name << " in " << heading;
        }
    }
    EXPECT_GT(raised, 100);
}

}  // namespace
