#include "framework/application.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>

#include <thread>

#include "framework/quit_signal_handler.h"
#include "tests/framework/test_application.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Hears SDL events; claims those whose code it was given.
class Module : public brix2::TAppModule {
public:
    explicit Module(std::vector<std::string>& heard, int claims = -1) : heard(heard), claims(claims) {}
    int Load(void* data) override { return *static_cast<int*>(data); }
    int Unload() override {
        heard.push_back("unload " + ModuleName);
        return 0;
    }
    int Ioctl(unsigned code, intptr_t data) override {
        const auto& event = *reinterpret_cast<SDL_Event*>(data);
        if (code != brix2::AIOCTL_HANDLE_SDL_EVENT || event.type != SDL_USEREVENT) return 0;
        heard.push_back(ModuleName + " " + std::to_string(event.user.code));
        return event.user.code == claims ? 1 : 0;
    }

private:
    std::vector<std::string>& heard;
    const int claims;
};

TEST(Application, FindsModulesByFullNameFirstAndThenByTheirBeginning) {
    TestApplication application;
    std::vector<std::string> heard;
    int loaded = -3;
    auto *board = new Module(heard), *spare = new Module(heard), *driver = new Module(heard);
    EXPECT_EQ(board->Init(&application, "CBDriver_ver3", nullptr), 0);
    EXPECT_EQ(driver->Init(&application, "CBDriver", &loaded), -3);
    EXPECT_EQ(spare->Init(&application, "CBDriver_ver3", nullptr), 0);
    EXPECT_EQ(spare->Init(&application, "", nullptr), -1);
    EXPECT_EQ(application.GetModuleByName("CBDriver"), driver);
    EXPECT_EQ(application.GetModuleByName("CBD"), board);
    EXPECT_EQ(application.GetModuleByName(""), nullptr);
    EXPECT_EQ(application.GetModuleByName("CBDriver_VOID"), nullptr);
    for (Module* module : {driver, spare, board}) EXPECT_EQ(module->Destroy(), 0);
    EXPECT_TRUE(application.Modules().empty());
    EXPECT_EQ(heard.size(), 3u);
}

// With a screen SDL has a queue of 128 events, without one it has none at all.
TEST(Application, OffersEveryEventOfEveryThreadToTheListenersInOrder) {
    for (const bool screen : {false, true}) {
        SCOPED_TRACE(screen ? "with a screen" : "without a screen");
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        ASSERT_EQ(SDL_Init(screen ? SDL_INIT_VIDEO : 0), 0);
        TestApplication application;
        std::vector<std::string> heard;
        auto *first = new Module(heard, 3), *second = new Module(heard);
        first->Init(&application, "first", nullptr);
        second->Init(&application, "second", nullptr);
        application.AddEventListener(second);
        application.AddEventListener(first, true);

        std::thread driver([&application] {
            for (int i = 0; i < 300; ++i) application.PostSDLUserEvent(i, nullptr, nullptr);
        });
        driver.join();
        while (application.ProcessNextEvent()) continue;
        ASSERT_EQ(heard.size(), 599u);
        EXPECT_THAT(std::vector<std::string>(heard.begin() + 4, heard.begin() + 9),
                    ElementsAre("first 2", "second 2", "first 3", "first 4", "second 4"));
        EXPECT_EQ(heard.back(), "second 299");
        first->Destroy();
        second->Destroy();
        SDL_Quit();
    }
}

TEST(Application, DestroyedModuleHearsNothingMore) {
    StoppedClock clock;
    TestApplication application;
    std::vector<std::string> heard;
    auto* module = new Module(heard);
    module->Init(&application, "gone", nullptr);
    application.AddEventListener(module);
    application.AddActionListener("Go", static_cast<brix2::TAppModule*>(module), &brix2::TAppModule::Poll);
    application.RunEvery(1, static_cast<brix2::TAppModule*>(module), &brix2::TAppModule::Poll, "poll");
    module->Destroy();
    heard.clear();
    application.GenerateAction("Go");
    application.PostSDLUserEvent(1, nullptr, nullptr);
    platform::AdvanceClock(10);
    EXPECT_EQ(application.ProcessNextEvent(), 1);
    application.Poll();
    EXPECT_TRUE(heard.empty());
}

// Runs `program` in a process of its own; answers its wait status.
int StatusOf(void (*program)(const std::string& log), const std::string& log) {
    const pid_t child = fork();
    if (child == 0) {
        dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
        program(log);
        _exit(99);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return status;
}

TEST(Application, CrashLeavesItsCallsInTheLog) {
    struct CrashingSink : TestApplication {
        void OnWriteLog(const brix2::TLogEntry&, int) override { std::abort(); }
        bool SignalHandler(int signal) override {
            brix2::ReportSignal(signal);
            return false;
        }
    };
    TemporaryFolder folder;
    const auto crash = [](const std::string& log) {
        CrashingSink application;
        application.TLogManager::Init(log, false);
        application.WriteLog("last words");
        application.Poll();
    };
    const int status = StatusOf(crash, folder.Path("a.log"));
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGABRT) << status;
    const std::string text = TemporaryFolder::Content(folder.Path("a.log"));
    const std::string line = ": CRITICAL: Signal 6 received. Exiting...\n";
    EXPECT_THAT(text, HasSubstr(line));
    EXPECT_EQ(text.find(line), text.rfind(line)) << "told twice";
    EXPECT_GT(std::count(text.begin(), text.end(), '\n'), 3);
}

TEST(Application, InterruptEndsTheMainLoopAndTerminationTheProcess) {
    TemporaryFolder folder;
    const auto interrupt = [](const std::string& log) {
        TestApplication application;
        application.TLogManager::Init(log, false);
        raise(SIGINT);
        std::vector<int> events;
        while (application.ProcessNextEvent()) events.push_back(application.LastEvent.type);
        application.TLogManager::Destroy();
        _exit(events == std::vector<int>{SDL_QUIT, SDL_KEYDOWN} ? 7 : 8);
    };
    int status = StatusOf(interrupt, folder.Path("interrupt.log"));
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 7) << status;
    EXPECT_THAT(TemporaryFolder::Content(folder.Path("interrupt.log")),
                HasSubstr(": CRITICAL: Signal 2 received."));

    const auto terminate = [](const std::string& log) {
        TestApplication application;
        application.TLogManager::Init(log, false);
        raise(SIGTERM);
    };
    status = StatusOf(terminate, folder.Path("terminate.log"));
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGABRT) << status;
    EXPECT_THAT(TemporaryFolder::Content(folder.Path("terminate.log")),
                HasSubstr(": CRITICAL: Signal 15 received."));
}

}  // namespace
