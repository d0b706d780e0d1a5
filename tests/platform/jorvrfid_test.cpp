#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <mutex>
#include <thread>

#include "platform/driver_report.h"
#include "platform/jorvrfid_drv.h"
#include "platform/jorvrfid_key.h"
#include "tests/platform/pseudo_terminal.h"
#include "tests/platform/trial_database.h"

using easyserial::TMessage;
using News = jorvrfid_drv::TKey::News;

namespace {

const std::vector<uint8_t> CARD_A = {0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77, 0x88};
const std::vector<uint8_t> CARD_B = {1, 2, 3, 4, 5, 6, 7, 8};
const std::vector<uint8_t> noCard(8, 0xFF);

enum : int { KEY_OUT = 4, KEY_IN = 2, SILENT = 1 };

std::mutex eventsMutex;
std::vector<std::pair<int, intptr_t>> events;
std::string watchedPort;
std::atomic<bool> wasPortHeld{false};  // at the last event

std::vector<std::pair<int, intptr_t>> Events() {
    std::lock_guard lock(eventsMutex);
    return events;
}

// The reader repeats what it sees until it is told otherwise.
class SimulatedReader {
public:
    ~SimulatedReader() {
        quit = true;
        thread.join();
    }
    void Show(const std::vector<uint8_t>& card) {
        std::lock_guard lock(mutex);
        shown = card;
    }
    void PullOut() {
        Show({});
        std::lock_guard lock(mutex);
        cable.Unplug();
    }
    const std::string& Device() const { return cable.Device(); }

private:
    void Run() {
        while (!quit) {
            {
                std::lock_guard lock(mutex);
                if (!shown.empty()) cable.Send(easyserial::Encode({0, shown}));
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }

    PseudoTerminal cable;
    std::mutex mutex;
    std::vector<uint8_t> shown = noCard;
    std::atomic<bool> quit{false};
    std::thread thread{[this] { Run(); }};
};

// By this process, also when it is gone.
bool IsPortHeld(const std::string& device) {
    for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code closed;
        const std::string name = std::filesystem::read_symlink(file, closed);
        if (name == device || name == device + " (deleted)") return true;
    }
    return false;
}

bool WaitForEvents(size_t count, int milliseconds = 4000) {
    for (int i = 0; i < milliseconds / 10 && Events().size() < count; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return Events().size() == count;
}

}  // namespace

TEST(CardReader, ReportsACardOnceForAsLongAsItStays) {
    const struct {
        TMessage frame;
        std::optional<News> news;
        int index;
    } steps[] = {
        {{0, noCard}, News::None, -1},   {{0, CARD_A}, News::KeyIn, 0},
        {{1, CARD_A}, News::None, 0},    {{0, {0xFF, 2, 3, 4, 5, 6, 7, 8}}, News::None, 0},  // half read
        {{0, CARD_B}, News::KeyIn, 0},  // changed without a gap
        {{0, noCard}, News::KeyOut, -1}, {{0, noCard}, News::None, -1},
        {{2, CARD_A}, std::nullopt, -1}, {{0, {1, 2, 3}}, std::nullopt, -1},
        {{0, CARD_B}, News::KeyIn, 0},
    };
    jorvrfid_drv::TKey key;
    for (const auto& step : steps) {
        EXPECT_EQ(key.Take(step.frame), step.news) << &step - steps;
        EXPECT_EQ(key.Index, step.index) << &step - steps;
    }
    key.Take({0, CARD_A});
    EXPECT_EQ(key.SerialNumber, (jorvrfid_drv::TKeyCode{0x88, 0x77, 0x66, 0x11, 0x33, 0x22, 0x11}));
}

TEST(CardReader, MayMissALyingCardNowAndThen) {
    jorvrfid_drv::TKey key;
    key.MissesUntilOut = 3;
    key.Take({0, CARD_A});
    for (const auto& [frame, news] : {std::pair{noCard, News::None},
                                      {noCard, News::None},
                                      {CARD_A, News::None},
                                      {noCard, News::None},
                                      {noCard, News::None},
                                      {noCard, News::KeyOut},
                                      {noCard, News::None},
                                      {CARD_A, News::KeyIn}})
        EXPECT_EQ(key.Take({0, frame}), news);
}

TEST(CardReader, IsFoundReadLostAndFoundAgain) {
    const auto post = platform::PostDriverEvent;
    SimulatedReader reader;
    watchedPort = reader.Device();
    platform::PostDriverEvent = [](int code, intptr_t data1, intptr_t) {
        std::lock_guard lock(eventsMutex);
        events.emplace_back(code, data1);
        wasPortHeld = IsPortHeld(watchedPort);
    };
    const auto root = TrialFolder::Path() / "reader";
    std::filesystem::create_directories(root / "dev");
    setenv("INSTALL_ROOT", root.c_str(), 1);
    EXPECT_EQ(jorvrfid_drv::Init("AUTO", KEY_IN, KEY_OUT, SILENT), nullptr);
    void* driver = jorvrfid_drv::Init("AUTO", KEY_IN, KEY_OUT, SILENT, 1, true);
    ASSERT_NE(driver, nullptr);
    std::filesystem::create_symlink(reader.Device(), root / "dev/ttyUSB2");

    short index = 5;
    unsigned char code[7];
    EXPECT_TRUE(WaitForEvents(1));
    unsetenv("INSTALL_ROOT");
    EXPECT_EQ(jorvrfid_drv::GetKeyCode(driver, &index, code), 1);
    EXPECT_EQ(jorvrfid_drv::GetKeyCode(driver, nullptr, nullptr), -1);
    EXPECT_EQ(jorvrfid_drv::GetKeyCode(nullptr, &index, code), -1);
    reader.Show(CARD_A);
    EXPECT_TRUE(WaitForEvents(2));
    EXPECT_EQ(jorvrfid_drv::GetKeyCode(driver, &index, code), 0);
    EXPECT_EQ(index, 0);
    EXPECT_EQ(code[0], 0x88);

    reader.Show({});
    EXPECT_TRUE(WaitForEvents(4));
    EXPECT_EQ(jorvrfid_drv::GetKeyCode(driver, &index, code), 1);
    reader.Show(CARD_A);
    EXPECT_TRUE(WaitForEvents(5));
    testing::internal::CaptureStdout();
    reader.Show(noCard);
    EXPECT_TRUE(WaitForEvents(6));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "cardOUT\n");
    EXPECT_TRUE(wasPortHeld);
    reader.Show(CARD_A);
    EXPECT_TRUE(WaitForEvents(7));
    reader.PullOut();
    EXPECT_TRUE(WaitForEvents(9));
    EXPECT_FALSE(wasPortHeld) << "the adapter would come back under another name";
    jorvrfid_drv::Destroy(driver);
    jorvrfid_drv::Destroy(nullptr);
    platform::PostDriverEvent = post;
    const std::vector<std::pair<int, intptr_t>> expected = {{SILENT, 0}, {KEY_IN, 0},   {KEY_OUT, -1},
                                                            {SILENT, 0}, {KEY_IN, 0},   {KEY_OUT, -1},
                                                            {KEY_IN, 0}, {KEY_OUT, -1}, {SILENT, 0}};
    EXPECT_EQ(Events(), expected);
}
