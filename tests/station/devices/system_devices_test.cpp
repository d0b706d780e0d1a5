#include "station/devices/system_devices_object.h"

#include <gtest/gtest.h>

#include "station/data/device_codes.h"
#include "tests/station/game/trial_game.h"

namespace {

class TrialState : public brix2::TSAState {
public:
    TrialState(brix2::TStateAutomat& round, int id) : TSAState(&round) { SetStateID(id, "trial"); }
};

class Cabinet : public testing::Test {
protected:
    Cabinet() {
        game.Watch("SetRGBSemaphore");
        keys.Init(brix2::pApp, "AdminKeySystem1", nullptr);
        round.Init(brix2::pApp, "GameSA1", nullptr);
        EXPECT_EQ(cabinet.Init(brix2::pApp, "Cabinet", brix2::LOAD_NOW), 0);
    }
    void Tell(int event) {
        SDL_Event news{};
        news.type = SDL_USEREVENT;
        news.user.code = event;
        cabinet.Ioctl(brix2::AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&news));
    }
    int LockAfterPoll() {
        cabinet.Poll();
        return game.Client.GetClientLock();
    }
    TowerLight Light() {
        cabinet.Poll();
        return static_cast<TowerLight>(game.DataOf("SetRGBSemaphore"));
    }

    TrialGame game{{{"LOCK_IF_MECHANICAL_COUNTERS_ERROR", 1}}};
    IdleAdminKeySystem keys;
    IdleGameSA round;
    TSystemDevicesObject cabinet{[] { return nullptr; }};
};

// The board tells it once.
TEST_F(Cabinet, MetersThatWereLostBehindAnotherLockLockTheStationWhenThatEnds) {
    for (const int event : {EVENT_COUNTER_WIRES_LOST, EVENT_IO_BOARD_LOST}) {
        game.Client.LockClient(LOCK_OUT_OF_ORDER);
        Tell(event);
        EXPECT_EQ(LockAfterPoll(), LOCK_OUT_OF_ORDER);
        game.Client.UnlockClient();
        EXPECT_EQ(LockAfterPoll(), LOCK_MECHANICAL_COUNTERS);

        Tell(event == EVENT_IO_BOARD_LOST ? EVENT_IO_BOARD_BACK : EVENT_COUNTER_WIRES_BACK);
        game.Client.UnlockClient();
        EXPECT_EQ(LockAfterPoll(), LOCK_NONE);
    }
}

TEST_F(Cabinet, TheTowerShowsAnErrorThatOnlyThisStationHas) {
    for (const int state : {202, 203, 206, 207}) {
        round.SetNext(new TrialState(round, state));
        round.Poll();
        EXPECT_EQ(Light(), TowerLight::GameError) << state;
        round.SetNext(new TrialState(round, 5));
        round.Poll();
        EXPECT_EQ(Light(), TowerLight::Idle) << state;
    }
}

}  // namespace
