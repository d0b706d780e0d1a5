#include "framework/param_man.h"

#include <future>
#include <map>
#include <thread>

#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "tests/framework/test_application.h"

namespace {

using testing::ElementsAre;

constexpr char REFUSED[] = "A name that the database refuses";

// Parameters as the station has them: the hooks read and write a database.
class StoredParameters : public TestApplication {
public:
    using TParamMan::SetLoopRunning;

    int OnRequestValue(const std::string& address, const std::string& name, std::string& value, std::string&,
                       std::string&) override {
        ++requests;
        if (!readable) return -1;
        const auto row = rows.find(address + "/" + name);
        if (row == rows.end()) return 0;
        value = row->second;
        return 1;
    }
    int OnStoreValue(const std::string& address, const std::string& name, const std::string& value,
                     const std::string& caption, const std::string&, bool) override {
        if (!readable) return RET_CONNECTION_ERROR;
        if (name == REFUSED) return RET_PARAM_ERROR;
        rows[address + "/" + name] = value;
        captions.push_back(caption);
        return 0;
    }

    std::map<std::string, std::string> rows;
    std::vector<std::string> captions;
    int requests = 0;
    bool readable = true;
};

TEST(Parameters, AreAskedForOnceAndCachedByNameAlone) {
    StoredParameters parameters;
    parameters.rows = {{"/LIMIT", "250"}, {"192.168.0.0/LIMIT", "900"}};
    EXPECT_EQ(parameters.GetParam("LIMIT")->AsInteger(), 250);
    EXPECT_EQ(parameters.GetParam("192.168.0.0", "LIMIT", false)->AsInteger(), 250);
    EXPECT_EQ(parameters.requests, 1);
    EXPECT_EQ(parameters.GetParam("192.168.0.0", "LIMIT", true)->AsInteger(), 900);

    for (const char* missing : {"", "NOWHERE"}) {
        EXPECT_TRUE(parameters.GetParam(missing)->IsNull());
        EXPECT_EQ(parameters.GetParam(missing)->AsString(), "");
        EXPECT_EQ(parameters.GetParam(missing)->AsInteger(), 0);
    }
}

TEST(Parameters, StoreADefaultOnlyWhenThereIsSurelyNoValue) {
    StoredParameters parameters;
    parameters.rows = {{"/KNOWN", "5"}};
    EXPECT_EQ(parameters.GetOrSetParam("KNOWN", 1, true)->AsInteger(), 5);
    EXPECT_EQ(parameters.GetOrSetParam("192.168.0.0", "NEW", "2", true, "New", "", false)->AsInteger(), 2);
    parameters.readable = false;
    EXPECT_EQ(parameters.GetOrSetParam("UNREADABLE", 3, true)->AsInteger(), 3);
    parameters.readable = true;
    parameters.TParamMan::Poll();
    EXPECT_EQ(parameters.rows,
              (std::map<std::string, std::string>{{"/KNOWN", "5"}, {"192.168.0.0/NEW", "2"}}));

    parameters.rows["/UNREADABLE"] = "30";
    EXPECT_EQ(parameters.GetParam("UNREADABLE")->AsInteger(), 30);
}

TEST(Parameters, ReachTheDatabaseAtTheNextPollUnderEachAddress) {
    StoredParameters parameters;
    parameters.SetParam("A", "PIN", "1", true, "Pin", "", false);
    parameters.SetParam("B", "PIN", "2", true, "", "", false);
    parameters.SetParam("SESSION", 9);
    EXPECT_TRUE(parameters.rows.empty());
    EXPECT_EQ(parameters.GetParam("B", "PIN", true)->AsString(), "2") << "it waits to be stored";
    parameters.TParamMan::Poll();
    EXPECT_EQ(parameters.rows, (std::map<std::string, std::string>{{"A/PIN", "1"}, {"B/PIN", "2"}}));
    EXPECT_THAT(parameters.captions, ElementsAre("Pin", "Pin"));
}

TEST(Parameters, WaitForADatabaseThatIsAwayAndReplaceNoValueByADefault) {
    const StoppedClock clock;
    StoredParameters parameters;
    parameters.SetParam("FIRST", 1, true);
    parameters.SetParam(REFUSED, 1, true);
    parameters.GetOrSetParam("192.168.0.0", "DEFAULT", "1", true, "", "", false);
    parameters.GetOrSetParam("192.168.0.0", "MISSING", "1", true, "", "", false);
    parameters.readable = false;
    for (int hour = 0; hour < 3; ++hour, platform::AdvanceClock(3600 * 1000)) parameters.TParamMan::Poll();
    parameters.SetParam("FIRST", 2, true);
    parameters.TParamMan::Poll();

    parameters.readable = true;
    parameters.rows["/DEFAULT"] = "7";  // somebody has set it meanwhile
    platform::AdvanceClock(9000);
    parameters.TParamMan::Poll();
    EXPECT_EQ(parameters.rows.size(), 1u) << "a database that is away costs time";
    platform::AdvanceClock(1000);
    parameters.TParamMan::Poll();
    EXPECT_EQ(parameters.rows, (std::map<std::string, std::string>{
                                   {"/FIRST", "2"}, {"/DEFAULT", "7"}, {"192.168.0.0/MISSING", "1"}}));

    parameters.readable = false;
    parameters.SetParam("NEXT", 3, true);
    parameters.TParamMan::Poll();
    parameters.readable = true;
    parameters.SetParam("LAST", 4, true);
    parameters.TParamMan::Poll();
    EXPECT_EQ(parameters.rows["/NEXT"] + parameters.rows["/LAST"], "34");
}

TEST(Parameters, ReadAsNumbersInTheNumberFormatOfTheProgram) {
    struct Grouped : std::numpunct<char> {
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    MyUtils::number_format = std::locale(std::locale(), new Grouped);
    const struct {
        const char* text;
        long number;
    } cases[] = {{"1250", 1250}, {"-7", -7}, {"1.250", 1250}, {" 12", 12}, {"12 s", 12}, {"", 0}, {"abc", 0}};
    StoredParameters parameters;
    for (const auto& expected : cases) {
        EXPECT_EQ(parameters.SetParam("N", expected.text)->AsInteger(), expected.number) << expected.text;
    }
    EXPECT_EQ(parameters.SetParam("N", 1250000)->AsString(), "1250000");
    MyUtils::number_format = std::locale();
}

TEST(Parameters, OfOtherThreadsWaitForTheMainLoopAndNotBeyondItsEnd) {
    StoredParameters parameters;
    parameters.rows = {{"/A", "1"}, {"/B", "2"}};
    const auto ask = [&parameters](const char* name) {
        return std::async(std::launch::async,
                          [&parameters, name] { return parameters.GetParam(name)->AsInteger(); });
    };
    auto a = ask("A"), b = ask("B");
    EXPECT_EQ(a.wait_for(std::chrono::milliseconds(30)), std::future_status::timeout);
    while (a.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready ||
           b.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready) {
        parameters.TParamMan::Poll();
    }
    EXPECT_EQ(a.get(), 1);
    EXPECT_EQ(b.get(), 2);

    parameters.rows = {{"/C", "3"}, {"/D", "4"}};
    auto waiting = ask("C");
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    parameters.SetLoopRunning(false);
    auto late = ask("D");
    EXPECT_EQ(waiting.get(), 0);
    EXPECT_EQ(late.get(), 0);
    EXPECT_EQ(parameters.GetParam("D")->AsInteger(), 4) << "the main thread itself still gets its answers";
}

TEST(Parameters, ComeFromTheEnvironmentWithoutTheirBlanks) {
    StoredParameters parameters;
    setenv("FRAMEWORK_TEST", "  /images/ ", 1);
    EXPECT_EQ(parameters.LoadParamFromEnvironment("FRAMEWORK_TEST", "ImageDir"), 0);
    EXPECT_EQ(parameters.GetParam("ImageDir")->AsString(), "/images/");
    unsetenv("FRAMEWORK_TEST");
    testing::internal::CaptureStdout();
    EXPECT_EQ(parameters.LoadParamFromEnvironment("FRAMEWORK_TEST", "ImageDir"), -1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "PARAMS ERROR: Please set 'FRAMEWORK_TEST' environment variable\n");
}

}  // namespace
