#include "station/data/overlays/screen_saver.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

#include "link/game_phases.h"
#include "station/data/device_codes.h"
#include "tests/framework/test_application.h"
#include "tests/station/data/trial_screen.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/game/linked_station.h"
#include "tests/station/gui/idle_cabinet.h"
#include "tests/station/sas/idle_sas.h"

namespace {

constexpr int COIN = 100;

class Player : public IdleGameClient {
public:
    bool HasPlayerLeft() override { return hasLeft; }
    bool IsPlayerPresent() override { return hasBet; }
    int GetPlayerBalance() override { return credits; }
    bool HasWholeCoin(int credits) override { return credits >= COIN; }
    int GetClientLock() override { return lock; }
    bool hasLeft = false, hasBet = false;
    int credits = COIN - 1, lock = LOCK_NONE;
};

class Hoppers : public IdleMoneyAcceptor {
public:
    int GetHoperCTG(int device) override { return device == 3 ? owed : 0; }
    TPayoutInDoubt PayoutInDoubt() override { return doubt; }
    int owed = 0;
    TPayoutInDoubt doubt;
};

class Cabinet : public IdleSystemDevices {
public:
    int GetDoorStatus(bool lockingOnly) override { return lockingOnly ? openDoors : 0; }
    int openDoors = 0;
};

class KeyReader : public IdleAdminKeySystem {
public:
    int GetCurrentKeyNumber() override { return key; }
    int key = -1;
};

}  // namespace

TEST(ScreenSaver, CoversOnlyAStationThatNobodyUses) {
    constexpr int NO_MASTER = 1024;
    TLinkedStation linked(NO_MASTER);
    const auto hear = [&](int phase) {
        linked.hWhClient->GameStatus.With([phase](TGameStatus& status) { status.GamePhase = phase; });
    };
    hear(BETS_OPEN_STATE);
    TrialWheel wheel;
    TrialStation station(wheel.Address(), 7);
    TrialScreen screen(station);
    const auto add = [&station](auto* module, const char* name) {
        module->Init(&station, name, nullptr);
        return module;
    };
    auto* player = add(new Player, "GameClient1");
    auto* hoppers = add(new Hoppers, "MoneyAcceptor1");
    auto* cabinet = add(new Cabinet, "SystemDevices1");
    auto* accounting = add(new IdleSAS, "SAS1");
    auto* keys = add(new KeyReader, "AdminKeySystem1");
    auto* gui = add(new TrialGUI, "GUI1");
    station.Db->_SetParam(station.Address, "test", "SCREEN_SAVER", 60, "60", nullptr, nullptr, 11, false);
    // A house's own picture of another size doesn't leave the screen black.
    const TemporaryFolder images;
    std::filesystem::create_symlink(BUILD_DIR "/artwork/OEM_SKIN2/ScreenSaver.bmp",
                                    images.Path("ScreenSaver.bmp"));
    SDL_SaveBMP(TSurface(SDL_CreateRGBSurface(SDL_SWSURFACE, 800, 600, 24, 0xFF, 0xFF00, 0xFF0000, 0)).get(),
                images.Path("ScreenSaver.jpg").c_str());
    station.SetParam("ImageDir", images.Path(""));
    auto* saver = new TScreenSaver;
    ASSERT_EQ(saver->Init(&station, "ScreenSaver1", brix2::LOAD_NOW), 0);

    const auto isShownAfter = [&](uint32_t milliseconds) {
        screen.Pass(milliseconds);
        saver->Poll();
        return saver->GetSurface() != nullptr;
    };
    const auto send = [&](Uint8 type, int code = 0) {
        SDL_Event event{};
        event.type = type;
        event.user.code = code;
        return saver->Ioctl(1, reinterpret_cast<intptr_t>(&event));
    };
    EXPECT_FALSE(isShownAfter(59000));
    EXPECT_EQ(send(SDL_USEREVENT), 0);  // also a device's news is a sign of life
    EXPECT_FALSE(isShownAfter(59000));
    EXPECT_TRUE(isShownAfter(2000));
    EXPECT_TRUE(station.Muted);

    const int first = saver->CurrentSlide();
    EXPECT_TRUE(isShownAfter(3100));
    EXPECT_EQ(saver->CurrentSlide(), (first + 1) % 3);

    const struct {
        const char* name;
        std::function<void(bool)> use;
    } uses[] = {
        {"last bet", [&](bool on) { player->hasBet = on; }},
        {"credit", [&](bool on) { player->credits = on ? COIN : COIN - 1; }},
        {"lock", [&](bool on) { player->lock = on ? LOCK_BILL_ACCEPTOR_ERROR : LOCK_NONE; }},
        {"menu", [&](bool on) { gui->IsMenuOpen = on; }},
        {"hopper", [&](bool on) { hoppers->owed = on; }},
        {"door", [&](bool on) { cabinet->openDoors = on; }},
        {"payout in doubt", [&](bool on) { hoppers->doubt.Cents = on; }},
        {"ticket that didn't come out", [&](bool on) { accounting->OwedCents = on; }},
        {"key", [&](bool on) { keys->key = on ? 0 : -1; }},
        {"wheel without its ball",
         [&](bool on) { hear(on ? ERROR_CAN_NOT_FIND_BALL_STATE : BETS_OPEN_STATE); }},
    };
    for (const auto& one : uses) {
        one.use(true);
        EXPECT_FALSE(isShownAfter(100)) << one.name;
        EXPECT_FALSE(station.Muted);
        one.use(false);
        EXPECT_TRUE(isShownAfter(100)) << one.name;
    }

    player->hasBet = player->hasLeft = true;
    EXPECT_TRUE(isShownAfter(100)) << "paid, and the wheel waits for the next player";

    // The touch that wakes the station places no bet, the next one does.
    EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), 1);
    EXPECT_FALSE(isShownAfter(100));
    EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), 1) << "a resting finger repeats its press";
    EXPECT_EQ(send(SDL_MOUSEBUTTONUP), 1);
    EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), 0);
    send(SDL_MOUSEBUTTONUP);

    ASSERT_TRUE(isShownAfter(61000));
    EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), 1);
    EXPECT_FALSE(isShownAfter(400));
    EXPECT_EQ(send(SDL_USEREVENT, EVENT_KEY_PRESSED), 0) << "the release was lost";
    EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), 0);
    send(SDL_MOUSEBUTTONUP);

    // A screen that moves the pointer tells of the same touch twice.
    for (const auto& [pause, isTaken] : {std::pair{100, 1}, {400, 0}}) {
        ASSERT_TRUE(isShownAfter(61000));
        EXPECT_EQ(send(SDL_MOUSEMOTION), 1);
        EXPECT_FALSE(isShownAfter(static_cast<uint32_t>(pause)));
        EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), isTaken) << pause;
        EXPECT_EQ(send(SDL_MOUSEBUTTONUP), isTaken) << pause;
        EXPECT_EQ(send(SDL_MOUSEBUTTONDOWN), 0) << "the next touch";
        send(SDL_MOUSEBUTTONUP);
    }
    while (station.Modules().size() > 1) station.Modules().back()->Destroy();
}
