#pragma once

#include <optional>

#include "master/game/game_state.h"
#include "platform/power_script.h"

// The attendant has stopped the game; it goes on where it was.
class TSGamePaused : public TSAStateMyBase {
public:
    using TSAStateMyBase::TSAStateMyBase;
    int OnEnter() override;
    int Continue() override;
};

// Between two games the wheel does what was asked for meanwhile.
class TSPowerState : public TSAStateMyBase {
public:
    TSPowerState(TRGSAObject* game, TGamePhase state, const char* name, const char* description)
        : TSAStateMyBase(game), state(state), name(name), description(description) {}
    int OnEnter() override;
    int Continue() override;

protected:
    void Show();

    const TGamePhase state;
    const char* const name;  // of its action "RGSAPowerEnter_<name>"
    const char* const description;
};

// 100 and 106: shown to the stations for a moment, then the installation's script restarts the machine or
// switches it off. When that fails the program ends and does it itself.
class TSEndOfMachine : public TSPowerState {
public:
    using TSPowerState::TSPowerState;
    int OnExecute() override;
    int Continue() override;

private:
    bool IsMainPowerBack();  // whose failure ends the machine

    std::optional<platform::PowerScript> script;  // once it has begun
    bool isRequested = false;
};

// 101: the stations see it and restart by themselves.
class TSRestartStations : public TSPowerState {
public:
    using TSPowerState::TSPowerState;
    int OnExecute() override;
};

// 107: the stations' power goes off and on. They see 101.
class TSRestartStationsHard : public TSPowerState {
public:
    using TSPowerState::TSPowerState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

// 102: until somebody wants to play.
class TSPowerSave1 : public TSPowerState {
public:
    using TSPowerState::TSPowerState;
    int OnEnter() override;
    int OnExecute() override;

private:
    uint32_t presses = 0;
};

// 103: the mains power is gone. Waits for it, and shuts down before the battery is empty.
class TSPowerSave2 : public TSPowerState {
public:
    explicit TSPowerSave2(TRGSAObject* game)
        : TSPowerState(game, POWER_POWERSAVE2, "PowerSave2", "Powersave2 mode. Main power supply failure. ") {
    }
    int OnEnter() override;
    int OnExecute() override;
    bool IsBatteryTimeOver() const { return isBatteryTimeOver; }

protected:
    virtual int32_t DelayBeforeShutdownMS() { return Config().DelayBeforeShutdownMS; }

private:
    int GoOn();

    bool isBatteryTimeOver = false;
};

// 110
class TSDatabaseService : public TSPowerState {
public:
    using TSPowerState::TSPowerState;
    int OnExecute() override;
};

// 120, and 121 when it shall end but money doors are still open.
class TSMoneyCollect : public TSPowerState {
public:
    using TSPowerState::TSPowerState;
    int OnExecute() override;
    int Continue() override;

private:
    bool shallEnd = false;
};

TSAStateMyBase* NewPowerState(TRGSAObject* game, TGamePhase state);
