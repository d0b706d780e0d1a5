#include <gtest/gtest.h>

#include <fstream>

#include "tests/station/gui/trial_display.h"
#include "tests/system/trial_casino.h"
#include "tests/system/trial_pointer.h"

namespace {

using namespace pointer;

constexpr TPoint KEY_DENOMINATION{316, 246};
constexpr TPoint KEY_REPEAT{1227, 769};
constexpr TPoint KEY_UNDO{1227, 862};
constexpr TPoint KEY_VIEW{52, 861};
constexpr TPoint KEY_NEIGHBOURS_0{69, 965};
constexpr TPoint KEY_NEIGHBOURS_1{163, 965};
constexpr TPoint CHIP_1{966, 965};
constexpr TPoint CHIP_5{1096, 965};
constexpr TPoint RED{530, 879};
constexpr TPoint BLACK{750, 879};
constexpr TPoint BOTH_ZEROS{46, 579};
constexpr TPoint NUMBER_17{595, 580};
constexpr TPoint TRACK_9{767, 470};
constexpr TPoint LAST_NUMBER{640, 130};
constexpr TPoint KEY_NEIGHBOURS{53, 768};
constexpr TPoint KEY_CROWN{373, 965};
constexpr TPoint KEY_PRESETS{530, 965};
constexpr TPoint KEY_BET_MODE{640, 965};
constexpr TPoint PAY_IN{555, 362};
constexpr TPoint PAY_IN_10{643, 512};
constexpr TPoint PAY_IN_OK{643, 653};
constexpr TPoint PIN_DIGIT{552, 387};
constexpr TPoint PIN_OK{727, 648};

TPoint Turned(TPoint point) {
    return {1279 - point.x, 1023 - point.y};
}

// The station program in a real window, played by a real pointer.
class PlayerScreen : public testing::Test {
protected:
    PlayerScreen() : casino(BUILD_DIR "/kv7") {
        UseTrialDisplay();
        casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
        casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
        casino.Set("192.168.0.0", "VIRTUAL_CREDIT_COEFF_2", CREDITS_PER_CREDIT);
        casino.Set("192.168.0.0", "ALLOW_PAYIN_BY_ATTENDANT", 1);
        // A busy machine moves the pointer slowly.
        casino.master.Kill();
        for (const char* time : {"DEMO_TIME", "GAME_TIME"}) casino.Set("192.168.0.254", time, 20);
        const auto home = casino.folder / "station1";
        std::filesystem::create_directories(home);
        for (const char* files : {"OEM_SKIN2", "AUDIO"})
            std::filesystem::create_symlink(std::string(BUILD_DIR "/artwork/") + files, home / files);
        casino.AddStation();
        // However long the station takes to start, the first game has all its time.
        EXPECT_TRUE(casino.WaitFor([&] { return Station().Count("Waiting communication with") > 0; }, 150));
        casino.StartMaster();
    }

    static std::string Look(const std::string& moment) {
        const std::string file = Photograph("player-screen-" + moment), picture = file + ".rgb";
        Shell("convert '" + file + "' -depth 8 'rgb:" + picture + "'");
        std::ifstream raw(picture, std::ios::binary);
        std::string pixels{std::istreambuf_iterator<char>(raw), {}};
        std::filesystem::remove(picture);
        return pixels;
    }
    static std::string Part(const std::string& pixels, TPoint centre) {
        std::string part;
        for (int y = centre.y - 15; y < centre.y + 15; ++y)
            part += pixels.substr(static_cast<size_t>(3 * (y * 1280 + centre.x - 15)), 3 * 30);
        return part;
    }

    bool WaitForBets(int opening) {
        return casino.WaitFor([&] { return Station().Count("Bets are allowed.") >= opening; }, 150);
    }
    bool WaitForWins(int games) {
        return casino.WaitFor([&] { return Station().Count("Unregister OK.") >= games; }, 150);
    }
    Program& Station() { return casino.stations.front(); }
    bool Order(const std::string& command, const std::string& answer) {
        const auto home = casino.folder / "station1";
        const int before = Station().Count(answer);
        std::filesystem::create_directories(home / "CMD");
        std::ofstream(home / "order") << command << "\n";
        std::filesystem::rename(home / "order", home / "CMD" / "order");
        return casino.WaitFor([&] { return Station().Count(answer) > before; }, 60);
    }

    static constexpr int CREDITS_PER_CREDIT = 5;
    static constexpr int CHIP = 5 * CREDITS_PER_CREDIT;
    TrialCasino casino;
};

TEST_F(PlayerScreen, GamesArePlayedByTouch) {
    ASSERT_TRUE(WaitForBets(1));
    const std::string empty = Look("1-bets-open");
    Touch(KEY_DENOMINATION);
    ASSERT_TRUE(TouchKey(CHIP_5, CHIP_1));
    for (const TPoint place : {RED, BLACK, BOTH_ZEROS, NUMBER_17}) Touch(place);
    Touch(KEY_UNDO);
    Touch(KEY_REPEAT);  // with bets on the table it doubles them
    // The wheel and the right key of a mouse, on the 17.
    Shell("xdotool mousemove 595 580 click 4 click 3");
    std::string bets;
    const auto showsChips = [&] {
        bets = Look("2-chips");
        const auto hasChip = [&](TPoint place) { return Part(bets, place) != Part(empty, place); };
        return hasChip(RED) && hasChip(BLACK) && hasChip(BOTH_ZEROS) && !hasChip(NUMBER_17);
    };
    const bool wereShown = casino.WaitFor(showsChips, 15);

    ASSERT_TRUE(casino.WaitFor([&] { return Station().Count("Saved bets") == 1; }, 150)) << GAME_LOST;
    EXPECT_TRUE(wereShown) << "the chips in player-screen-2-chips.png";
    Look("3-bets-closed");
    ASSERT_TRUE(WaitForWins(1));
    const std::string result = Look("4-number");
    EXPECT_NE(Part(result, LAST_NUMBER), Part(bets, LAST_NUMBER));

    // The next game: the same bets again, and the neighbours of a number on the racetrack.
    ASSERT_TRUE(WaitForBets(2));
    Touch(KEY_REPEAT);
    ASSERT_TRUE(WaitForWins(2));
    ASSERT_TRUE(WaitForBets(3));
    PressKey("F3");  // hangs the picture upside down
    ASSERT_TRUE(TouchKey(Turned(KEY_VIEW), Turned(KEY_NEIGHBOURS_0)));
    ASSERT_TRUE(TouchKey(Turned(KEY_NEIGHBOURS_1), Turned(KEY_NEIGHBOURS_0)));
    Touch(Turned(TRACK_9));
    Look("5-racetrack");
    ASSERT_TRUE(WaitForWins(3));

    const std::vector<TrialCasino::Game> games = casino.Games(0);
    ASSERT_GE(games.size(), 3U) << GAME_LOST;
    ASSERT_EQ(games.size(), 3U);
    int64_t balance = TrialCasino::PAID_IN;
    for (size_t i = 0; i < games.size(); ++i) {
        const bool isZero = games[i].Number == 0 || games[i].Number == 37;
        balance += games[i].Won - games[i].Staked;
        if (i == 2) break;
        EXPECT_EQ(games[i].Staked, 3 * 2 * CHIP) << "game " << i;
        EXPECT_EQ(games[i].Won, 2 * CHIP * (isZero ? 18 : 2)) << "game " << i;
    }
    EXPECT_EQ(games[2].Staked, 3 * CHIP);
    EXPECT_EQ(casino.Counter(0, 11), balance);
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
}

// Only red is touched while its touch can bet.
TEST_F(PlayerScreen, NoTouchBetsBySurprise) {
    ASSERT_TRUE(WaitForBets(1));
    ASSERT_TRUE(TouchKey(CHIP_5, CHIP_1));
    PressKey("F1");
    ASSERT_TRUE(casino.WaitFor([&] { return Station().Count("was assigned full permission") == 1; }, 10));
    for (const TPoint key : {PAY_IN, PAY_IN_10}) Touch(key);
    const int payIns = Station().Count("Payin OK.");
    DoubleTap(PAY_IN_OK);
    ASSERT_TRUE(casino.WaitFor([&] { return Station().Count("Payin OK.") > payIns; }, 10));
    PressKey("F2");
    ASSERT_TRUE(TouchKey(KEY_PRESETS, BOTH_ZEROS)) << "the table below them is dimmed";
    Look("6-presets");
    DoubleTap(BOTH_ZEROS);  // closes them
    Touch(RED);
    DoubleTap(CHIP_1);  // chooses it
    ASSERT_TRUE(casino.WaitFor([&] { return Station().Count("Saved bets") == 1; }, 150)) << GAME_LOST;
    Touch(NUMBER_17);

    ASSERT_TRUE(WaitForBets(2));
    for (const TPoint place : {KEY_CROWN, RED, CHIP_1}) Touch(place);
    Touch(CHIP_5);
    Touch(KEY_CROWN);
    Touch(KEY_NEIGHBOURS);
    Look("7-touch-a-number");

    const std::string betMode = PixelsAround(KEY_BET_MODE);
    ASSERT_TRUE(Order("LOCK", "LockClient request"));
    Touch(KEY_BET_MODE);
    ASSERT_TRUE(Order("UNLOCK", "Unlocking client"));
    EXPECT_TRUE(casino.WaitFor([&] { return PixelsAround(KEY_BET_MODE) == betMode; }, 10));

    ASSERT_TRUE(Order("OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN 1234 ", "WITH_PIN"));
    ASSERT_TRUE(WaitForBets(Station().Count("Bets are allowed.") + 1));
    Touch(KEY_REPEAT);
    Look("8-pin");
    for (int tries = 0; tries < 3; ++tries)
        for (const TPoint key : {PIN_DIGIT, PIN_OK}) Touch(key);
    ASSERT_TRUE(WaitForBets(Station().Count("Bets are allowed.") + 1));

    const std::vector<TrialCasino::Game> games = casino.Games(0);
    ASSERT_EQ(games.size(), 1U);
    EXPECT_EQ(games[0].Staked, 5);
}

}  // namespace
