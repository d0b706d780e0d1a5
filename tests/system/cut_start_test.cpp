#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <set>
#include <thread>

#include "tests/station/data/cut_line.h"
#include "tests/system/trial_casino.h"

namespace {

constexpr int PACKETS_OF_A_QUERY = 5;  // with its transaction's; a start has some 200 queries
constexpr int NEVER_CUT = 1 << 29;
constexpr int NOT_STARTED = 254;

// Starts a station again and again, each time with another moment at which its cable breaks.
class Starter {
public:
    Starter(const TrialCasino& casino, size_t station)
        : home(casino.folder / ("start" + std::to_string(station))),
          line(casino.address),
          settings(casino.SettingsOf(station)) {
        settings["DB_SRV"] = line.StationSide().Server;
        settings["OLD_GAMES_DIR"] = home;
        settings["LOG_FILENAME"] = home / "log";
    }

    // Until it stands or has ended. It then plays on until the next start.
    void Start(int packets) {
        station.reset();
        std::filesystem::remove_all(home);
        std::filesystem::create_directories(home);
        station = std::make_unique<Program>(BUILD_DIR "/kv7", home / "out");
        WasCut = false;
        line.CutAfter(packets);
        station->Start(settings);
        const bool hasDecided = TrialCasino::WaitFor(
            [&] {
                // Mended at once: whoever asks once more gets his answer, and only the one is missing.
                WasCut = WasCut || line.WasCut();
                if (line.WasCut()) line.Heal();
                Stands = station->Count("SDL_VERSION") > 0;
                return Stands || !station->IsRunning();
            },
            300);
        EXPECT_TRUE(hasDecided);
        if (!Stands) {
            EXPECT_EQ(WEXITSTATUS(station->Wait(std::chrono::seconds(1)).value_or(0)), NOT_STARTED);
        }
    }

    // What a station tells of its parts while it starts.
    std::set<std::string> Parts() const {
        std::set<std::string> parts;
        for (const char* name : {"out", "log"}) {
            std::ifstream file(home / name);
            for (std::string text; std::getline(file, text) && text.find("SDL_VERSION") == std::string::npos;)
                for (const char* sign : {"LOADING", "Loading", "load", "added", "disabled", "separator"})
                    if (text.find(sign) != std::string::npos) parts.insert(text.substr(text.find(": ") + 1));
        }
        return parts;
    }

    bool WasCut = false;
    bool Stands = false;

private:
    const std::filesystem::path home;
    CutLine line;
    Program::Environment settings;
    std::unique_ptr<Program> station;
};

}  // namespace

// The cable breaks once at every query. Either the start ends, and its service begins it anew, or the station
// has all its parts, its language and its texts.
TEST(CutStart, LeavesNoStationWithoutAPartOfItself) {
    TrialCasino casino(BUILD_DIR "/kv7");
    casino.Set("192.168.0.0", "COIN_SYS_TYPE", 0x81000);
    casino.Set("192.168.0.0", "DEF_LANGUAGE", 12);
    casino.Sql("insert into LANGUAGES(LANG_ID, LANG_CAPTION, VISIBLE) values (12, 'Slovensko', 1)");
    const auto stored = [&] {
        return casino.Sql(
            "select count(*), (select count(*) from LANG_MESSAGES), sum(mod(hash(coalesce(NUM_VALUE, 0) || "
            "coalesce(STR_VALUE, '')), 1000000)) "
            "from CONFIGURATION where CLIENT_IP = '192.168.0.0'");
    };
    auto whole = std::make_unique<Starter>(casino, 0);
    whole->Start(NEVER_CUT);
    ASSERT_TRUE(TrialCasino::WaitFor(  // the last setting that it stores
        [&] { return !casino.Sql("select 1 from CONFIGURATION where ATTR_NAME = 'POWER_STATE'").empty(); },
        100));
    whole->Start(NEVER_CUT);
    const auto parts = whole->Parts();
    whole.reset();
    const auto before = stored();

    std::atomic<int> next{0}, standing{0};
    std::vector<std::thread> lanes;
    for (size_t lane = 0; lane < std::max(2u, std::thread::hardware_concurrency()); ++lane)
        lanes.emplace_back([&, lane] {
            Starter starter(casino, lane);
            do {
                const int packets = PACKETS_OF_A_QUERY * next++;
                starter.Start(packets);
                if (!starter.Stands) continue;
                ++standing;
                EXPECT_EQ(starter.Parts(), parts) << "cut after packet " << packets;
            } while (starter.WasCut);
        });
    for (std::thread& lane : lanes) lane.join();
    EXPECT_EQ(stored(), before);
    std::printf("%d of %d starts stand\n", standing.load(), next.load());
}
