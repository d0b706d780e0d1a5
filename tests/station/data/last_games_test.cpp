#include "station/data/last_games.h"

#include <SDL_image.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>
#include <filesystem>

#include "tests/framework/test_application.h"
#include "tests/station/data/trial_screen.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/game/trial_game.h"

namespace fs = std::filesystem;
using testing::Contains;
using testing::ElementsAre;
using testing::Pair;

namespace {

class PlayedGames : public IdleGameClient {
public:
    bool IsPlayerPresent() override { return isPresent; }
    double CreditToMoney(long long credits) override { return credits / 100.0; }
    int CountGameEvents() override { return static_cast<int>(events.size()); }
    int GetGameEvent(int index, std::string* text, void**, int*) override {
        if (index >= CountGameEvents()) return 0;
        *text = events[index];
        return 1;
    }
    int PopGameEvent() override {
        if (events.empty()) return 0;
        events.pop_front();
        return 1;
    }
    bool isPresent = true;
    std::deque<std::string> events;
};

class LastGames : public testing::Test {
protected:
    LastGames() : station(wheel.Address(), 7), screen(station) {
        station.OutputToConsole = false;
        station.SetParam("OldGamesDir", folder.Path("games"));
        StoreNumber("NUMBER_OF_LAST_GAMES", 3);
        StoreNumber("LAST_G_SAVE_IX", 2);
        counters->IncrementPayINCounters(1000);  // by players of other days
        Add(client, "GameClient1");
        Add(counters, "CounterSystem1");
        Add(gui, "GUI1");
        gui->Load(nullptr);
        EXPECT_EQ(games->Init(&station, "LastGames1", brix2::LOAD_NOW), 0);
    }
    ~LastGames() override {
        while (station.Modules().size() > 1) station.Modules().back()->Destroy();
    }
    template <class Module>
    void Add(Module* module, const char* name) {
        module->Init(&station, name, nullptr);
    }
    void StoreNumber(const char* name, int value) {
        station.Db->_SetParam(station.Address, "test", name, value, std::to_string(value).c_str(), nullptr,
                              nullptr, 11, false);
    }
    int64_t StoredIndex() { return station.Db->GetParamIntForIP(station.Address, "LAST_G_SAVE_IX"); }

    void Raise(const char* action, uint32_t waitMs = 5000) {
        station.GenerateAction(action);
        station.ProcessActions();
        screen.Pass(waitMs);
        games->Unload();  // the last picture is on the disk
    }
    void Play(int game) {
        station.GenerateAction("SAGameInitEnter");
        client->RegGameId = game;
        Raise("ClientAfterBet");
        Raise("SACalculateWinsExecute2");
    }
    brix2::TAppGuiModule::TPNGTexts Texts(const std::string& file) {
        brix2::TAppGuiModule::TPNGTexts texts;
        brix2::TAppGuiModule::GetPNGInfo(folder.Path("games/" + file), texts);
        return texts;
    }
    std::string GameOf(const std::string& file) {
        const auto texts = Texts(file);
        return texts.empty() ? "none" : texts[0].second;
    }

    TrialWheel wheel;
    TemporaryFolder folder;
    TrialStation station;
    TrialScreen screen;
    PlayedGames* client = new PlayedGames;
    TTrialCounters* counters = new TTrialCounters(*station.Db);
    TrialGUI* gui = new TrialGUI;
    TLastGames* games = new TLastGames;
};

}  // namespace

TEST_F(LastGames, TellTheirMoneyInAnOrdinaryPicture) {
    counters->IncrementPayINCounters(500);
    client->RegGameId = 41;
    client->BalanceAtBetsOpen = 500;
    client->TableBetValue = 120;
    client->BalanceAtBetsClose = 380;
    client->events.assign(30, "Payin:");  // while the ball ran
    client->events.push_front("BetsClose:PlayerBET: 1.20EUR");
    client->events.push_back("GameFinish:PlayerWIN: 3.60EUR");
    Raise("ClientAfterBet");
    EXPECT_EQ(StoredIndex(), 2);
    EXPECT_EQ(client->CountGameEvents(), 32);
    client->TableWinValue = 360;
    Raise("SACalculateWinsExecute2");
    EXPECT_EQ(StoredIndex(), 0);
    EXPECT_EQ(client->CountGameEvents(), 0);

    EXPECT_THAT(
        Texts("0.png"),
        ElementsAre(Pair("Game ID", "41"), Pair("Game Payin Total", "5.00EUR"),
                    Pair("Game Payout Total", "0.00EUR"), Pair("Game Bets Open Balance", "5.00EUR"),
                    Pair("Game Table Bet Value", "1.20EUR"), Pair("Game Bets Close Balance", "3.80EUR"),
                    Pair("Game Table Win Value", "3.60EUR"), Pair("Game Finished Balance", "N/A"),
                    Pair("-------------------------------------------------", "")));
    SDL_Surface* picture = IMG_Load(folder.Path("games/0.png").c_str());
    ASSERT_NE(picture, nullptr);
    EXPECT_EQ(picture->w, SCREEN_WIDTH);
    EXPECT_EQ(picture->h, SCREEN_HEIGHT);
    const auto pixel = [&](int x, int y) {
        const auto* bytes = static_cast<Uint8*>(picture->pixels) + y * picture->pitch + 3 * x;
        return std::to_string(bytes[0]) + " " + std::to_string(bytes[1]) + " " + std::to_string(bytes[2]);
    };
    EXPECT_EQ(pixel(5, 1000), "0 0 248");   // the player's screen
    EXPECT_EQ(pixel(1, 321), "248 0 0");    // the caption's band
    EXPECT_EQ(pixel(853, 322), "248 0 0");  // the box of the events
    for (const auto& [what, y] : {std::pair{"stake", 10}, {"win", 310}}) {
        bool isShown = false;
        for (int x = 500; x < 600; ++x) isShown |= pixel(x, y) != "248 0 0";
        EXPECT_TRUE(isShown) << "the " << what << " in a full box";
    }
    SDL_FreeSurface(picture);
}

TEST_F(LastGames, TellTheJackpotThatWasWonInThem) {
    counters->IncrementCounter(COUNTER_JACKPOT_CREDITS, 5000);
    Play(7);
    Play(8);
    EXPECT_THAT(Texts("byGID/G7_1.png"), Contains(Pair("Game Jackpot Value", "50.00EUR")));
    EXPECT_EQ(Texts("byGID/G8_1.png").size(), 9u);
}

// Disputes are settled by this picture, and the counter goes back to the station's first day.
TEST_F(LastGames, DoNotTellMoneyThatNobodyCouldRead) {
    station.RemoveActionListeners(games);
    station.Db->DBConnect("", folder.Path("no database"), "", "");
    games->Load(nullptr);
    station.Db->DBDisconnect();
    while (!station.Db->ReadParam(station.Address, "LAST_G_SAVE_IX").Answered) screen.Pass(100);
    Play(7);
    counters->IncrementPayINCounters(500);
    Play(8);
    EXPECT_THAT(Texts("byGID/G7_1.png"), Contains(Pair("Game Payin Total", "N/A")));
    EXPECT_THAT(Texts("byGID/G8_1.png"), Contains(Pair("Game Payin Total", "5.00EUR")));
}

TEST_F(LastGames, TakeTurnsInAFewFiles) {
    for (int game = 1; game <= 5; ++game) Play(game);
    EXPECT_EQ(GameOf("0.png"), "4");
    EXPECT_EQ(GameOf("1.png"), "5");
    EXPECT_EQ(GameOf("2.png"), "3");
    EXPECT_EQ(GameOf("byGID/G5_0.png"), "5");
    EXPECT_EQ(GameOf("byGID/G5_1.png"), "5");
    EXPECT_FALSE(fs::exists(fs::symlink_status(folder.Path("games/byGID/G2_1.png"))));
    EXPECT_EQ(fs::read_symlink(folder.Path("games/cyl_shoot_1.png")), "./../cylinder_shoots/game_5_1.png");
}

TEST_F(LastGames, AGameWhosePictureCanNotBeStoredShowsNoOther) {
    for (int game = 1; game <= 3; ++game) Play(game);
    fs::create_directory(folder.Path("games/0.png.tmp"));  // in the way of the next one
    Play(4);
    EXPECT_EQ(StoredIndex(), 0);
    EXPECT_EQ(GameOf("0.png"), "none");
    fs::remove(folder.Path("games/0.png.tmp"));
    for (int game = 5; game <= 7; ++game) Play(game);
    EXPECT_EQ(GameOf("0.png"), "7");
}

TEST_F(LastGames, ALinkGoesWithItsPicture) {
    for (const int game : {10, 13, 30, 40}) Play(game);
    EXPECT_FALSE(fs::exists(fs::symlink_status(folder.Path("games/byGID/G10_1.png"))));
    Play(33);
    EXPECT_FALSE(fs::exists(fs::symlink_status(folder.Path("games/byGID/G13_0.png"))));
    EXPECT_EQ(GameOf("byGID/G30_1.png"), "30");
}

// The number may come before the picture of the bets is stored.
TEST_F(LastGames, AQuickGameKeepsItsPlace) {
    client->RegGameId = 7;
    station.GenerateAction("ClientAfterBet");
    Raise("SACalculateWinsExecute2");
    EXPECT_EQ(StoredIndex(), 0);
    Play(8);
    EXPECT_EQ(GameOf("0.png"), "7");
    EXPECT_EQ(GameOf("1.png"), "8");
}

TEST_F(LastGames, AStationThatEndsStoresThePictureThatWaits) {
    client->RegGameId = 7;
    Raise("SACalculateWinsExecute2", 0);
    EXPECT_EQ(GameOf("0.png"), "7");
}

TEST_F(LastGames, AnInterruptedGameKeepsThePictureOfItsBets) {
    const auto restart = [this] {
        station.RemoveActionListeners(games);
        games->Load(nullptr);
        Raise("SAGameInitEnter");
    };
    Play(6);
    client->RegGameId = 70;
    Raise("ClientAfterBet");
    restart();              // after a power cut
    client->RegGameId = 8;  // a restored database counts on from its own last game
    Raise("ClientAfterBet");
    Raise("SAGameInitEnter");  // the stake was given back
    client->RegGameId = 9;
    station.GenerateAction("ClientAfterBet");
    Raise("SAGameInitEnter");  // before the picture was stored
    restart();
    EXPECT_EQ(GameOf("1.png"), "70");
    EXPECT_EQ(GameOf("2.png"), "8");
    EXPECT_EQ(GameOf("0.png"), "9");
    EXPECT_EQ(StoredIndex(), 0);
}

TEST_F(LastGames, AGameWhoseDatabaseWasAwayKeepsItsPlace) {
    client->RegGameId = 7;
    Raise("ClientAfterBet");
    station.Db->DBConnect("", folder.Path("no database"), "", "");
    Raise("SACalculateWinsExecute2");
    station.Db->DBDisconnect();
    while (!station.Db->ReadParam(station.Address, "LAST_G_SAVE_IX").Answered) screen.Pass(100);
    Play(8);
    EXPECT_EQ(GameOf("0.png"), "7");
    EXPECT_EQ(GameOf("1.png"), "8");
}

TEST_F(LastGames, WithoutAPlayerLeaveOnlyOneMorePicture) {
    Play(1);
    client->isPresent = false;
    for (int game = 2; game <= 4; ++game) {
        client->events = {"left over"};
        Play(game);
        EXPECT_EQ(client->CountGameEvents(), 0);
    }
    EXPECT_EQ(StoredIndex(), 1);
    station.GenerateAction("ForceHistoryImageInCurrentGame");
    Play(5);
    EXPECT_EQ(GameOf("2.png"), "5");
}
