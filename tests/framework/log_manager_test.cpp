#include "framework/log_manager.h"

#include <sys/stat.h>
#include <utime.h>

#include <stdexcept>
#include <thread>

#include "framework/log_time.h"
#include "framework/old_logs.h"
#include "tests/framework/test_application.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class LoggingApplication : public TestApplication {
public:
    void OnWriteLog(const brix2::TLogEntry& entry, int left) override {
        seen.push_back(std::to_string(left) + " " + entry.Message);
        if (entry.Message == "bad") WriteLog("the sink failed");
        if (entry.Message == "bad") throw std::runtime_error("no database");
    }
    std::vector<std::string> seen;
};

std::vector<std::string> LinesWithoutTime(const std::string& file) {
    std::vector<std::string> lines;
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);) lines.push_back(line.substr(brix2::LOG_TIME_LENGTH));
    return lines;
}

TEST(Log, LineShowsTimeLevelAndText) {
    TemporaryFolder folder;
    TestApplication application;
    EXPECT_EQ(application.WriteLog(1, "too early"), -1);
    ASSERT_EQ(application.TLogManager::Init(folder.Path("a.log"), false), 0);
    const struct {
        unsigned type;
        const char* line;
    } cases[] = {
        {brix2::LT_CONSOLE_MESSAGE, ": 100%s"},
        {brix2::LS_SAS | brix2::LT_INFO, ": 100%s"},
        {brix2::LT_DEBUG_INFO, ": debINFO: 100%s"},
        {brix2::LS_GAME | brix2::LT_CRITICAL_INFO, ": INFO: 100%s"},
        {brix2::LT_WARNING, ": WARN: 100%s"},
        {brix2::LT_ERROR, ": ERROR: 100%s"},
        {brix2::LT_DEBUG_ERROR, ": debERROR: 100%s"},
        {brix2::LT_CRITICAL_ERROR, ": CRITICAL: 100%s"},
        {0x10001, ": LT_USER_65537: 100%s"},
    };
    std::vector<std::string> expected;
    for (const auto& entry : cases) {
        application.WriteLog(entry.type, "100%s");
        expected.push_back(entry.line);
    }
    application.WriteLog(0, 17, "%s", std::string(5000, 'x').c_str());
    expected.push_back(": " + std::string(2047, 'x'));
    application.TLogManager::Destroy();
    EXPECT_EQ(LinesWithoutTime(folder.Path("a.log")), expected);
}

TEST(Log, SinkSeesEachEntryOnceAndMayFail) {
    TemporaryFolder folder;
    LoggingApplication application;
    application.TLogManager::Init(folder.Path("a.log"), false);
    for (const char* text : {"one", "bad", "three"}) application.WriteLog(text);
    application.Flush();
    EXPECT_THAT(LinesWithoutTime(folder.Path("a.log")), ElementsAre(": one", ": bad", ": three"));
    application.TLogManager::Poll();
    EXPECT_THAT(application.seen, ElementsAre("2 one", "1 bad", "0 three"));
    application.TLogManager::Poll();
    EXPECT_THAT(application.seen, ElementsAre("2 one", "1 bad", "0 three", "0 the sink failed"));
    EXPECT_THAT(LinesWithoutTime(folder.Path("a.log")),
                ElementsAre(": one", ": bad", ": three", ": the sink failed"));
}

TEST(Log, BeginsAnewWhenItsFileIsDeletedOrRenamed) {
    TemporaryFolder folder;
    TestApplication application;
    application.TLogManager::Init(folder.Path("a.log"), false);
    const auto write = [&application](const char* text) {
        application.WriteLog(text);
        application.TLogManager::Poll();
    };
    write("one");
    std::filesystem::rename(folder.Path("a.log"), folder.Path("a.log.1"));
    write("two");
    EXPECT_THAT(LinesWithoutTime(folder.Path("a.log")), ElementsAre(": two"));
    std::filesystem::remove(folder.Path("a.log"));
    write("three");
    EXPECT_THAT(LinesWithoutTime(folder.Path("a.log")), ElementsAre(": three"));
    EXPECT_THAT(LinesWithoutTime(folder.Path("a.log.1")), ElementsAre(": one"));
    std::filesystem::remove_all(folder.Path(""));
    write("lost");
    std::filesystem::create_directory(folder.Path(""));
    write("four");
    EXPECT_THAT(LinesWithoutTime(folder.Path("a.log")), ElementsAre(": four"));
}

TEST(Log, TakesLinesFromAllThreadsAndRemembersTheLastFifty) {
    TemporaryFolder folder;
    TestApplication application;
    application.TLogManager::Init(folder.Path("a.log"), false);
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t) {
        threads.emplace_back([&application] {
            for (int i = 0; i < 1000; ++i) application.WriteLog(0, 0, "%d", i);
        });
    }
    for (int i = 0; i < 20; ++i) application.TLogManager::Poll();
    for (std::thread& thread : threads) thread.join();
    application.TLogManager::Poll();
    EXPECT_EQ(LinesWithoutTime(folder.Path("a.log")).size(), 4000u);

    int remembered = 0;
    std::string last;
    for (std::string line; !(line = application.PopLogHistory()).empty(); ++remembered) last = line;
    EXPECT_EQ(remembered, 50);
    EXPECT_THAT(last, testing::EndsWith(": 999\n"));
}

TEST(Log, TimeIsWrittenAsAsctimeDoes) {
    for (const time_t seconds :
         {time_t{0}, time_t{951782400}, time_t{951868799}, time_t{1709164800}, time_t{1735689599},
          time_t{1735689600}, time_t{4107542399}, time_t{4107542400}}) {
        tm utc{};
        char expected[26], written[brix2::LOG_TIME_LENGTH + 1];
        asctime_r(gmtime_r(&seconds, &utc), expected);
        brix2::WriteLogTime(written, seconds);
        EXPECT_EQ(std::string(written) + "\n", expected);
    }
}

TEST(Log, OfTheLastRunIsPutAsideAndOnlyOldOnesAreDeleted) {
    constexpr time_t NOW = 1735689600, DAY = 24 * 60 * 60;
    TemporaryFolder folder;
    const auto write = [&folder](const std::string& name, int daysAgo) {
        std::ofstream(folder.Path(name)) << name;
        const utimbuf times{NOW - daysAgo * DAY, NOW - daysAgo * DAY};
        utime(folder.Path(name).c_str(), &times);
    };
    for (int i = 1; i <= 6; ++i) write("Wheel0" + std::to_string(i) + ".01.24_10:00:00.log", 100 - i);
    write("Wheel.conf.log", 500);
    write("Wheel.log", 0);
    brix2::PutOldLogsAside(folder.Path("Wheel.log"), NOW);

    std::vector<std::string> left;
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path(""))) {
        left.push_back(TemporaryFolder::Content(entry.path()));
    }
    std::sort(left.begin(), left.end());
    EXPECT_THAT(left, ElementsAre("Wheel.conf.log", "Wheel.log", "Wheel03.01.24_10:00:00.log",
                                  "Wheel04.01.24_10:00:00.log", "Wheel05.01.24_10:00:00.log",
                                  "Wheel06.01.24_10:00:00.log"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("Wheel.log"))) << "it has its date in its name now";
}

}  // namespace
