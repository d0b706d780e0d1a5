#include "platform/driver_report.h"

#include <gtest/gtest.h>

#include "framework/application.h"

namespace {

class Program : public brix2::TApplication {
public:
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }

    std::vector<std::pair<unsigned, std::string>> Lines;

protected:
    void OnWriteLog(const brix2::TLogEntry& entry, int) override {
        Lines.emplace_back(entry.LogType, entry.Message);
    }
};

}  // namespace

TEST(DriverReport, ReachesTheProgramsEventsAndLog) {
    Program program;
    platform::PostDriverEvent(0x108004, -1, 5);
    ASSERT_EQ(program.ProcessNextEvent(), 1);
    EXPECT_EQ(program.LastEvent.type, SDL_USEREVENT);
    EXPECT_EQ(program.LastEvent.user.code, 0x108004);
    EXPECT_EQ(reinterpret_cast<intptr_t>(program.LastEvent.user.data1), -1);
    EXPECT_EQ(reinterpret_cast<intptr_t>(program.LastEvent.user.data2), 5);

    ASSERT_EQ(program.TLogManager::Init("/dev/null", false), 0);
    program.OutputToConsole = false;
    platform::WriteDriverLog(platform::DriverNews::Error, "lost");
    platform::WriteDriverLog(platform::DriverNews::Notable, "back");
    while (program.Lines.size() < 2) program.TLogManager::Poll();
    const std::vector<std::pair<unsigned, std::string>> expected = {{0x0D05, "lost"}, {0x0D03, "back"}};
    EXPECT_EQ(program.Lines, expected);
}
