#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "station/devices/cabinet/cabinet_settings.h"
#include "station/devices/cabinet/mechanical_counters.h"
#include "station/devices/cabinet/tower_light.h"
#include "station/devices/system_devices.h"

class TAdminKeySystem;
class TBets;
class TGameClient;
class TGameDBSrv;
class TGameSA;

class TSystemDevicesObject : public TSystemDevices {
public:
    // Makes "SAS1" when the online system is SAS.
    using TAccountingMaker = std::function<brix2::TAppModule*()>;
    explicit TSystemDevicesObject(TAccountingMaker makeAccounting)
        : makeAccounting(std::move(makeAccounting)) {}

    int Load(void* data) override;
    int Unload() override;
    int Open() override;
    int Close() override { return 0; }
    int Poll() override;
    int Ioctl(unsigned request, intptr_t data) override;

    int GetDoorStatus(bool lockingOnly) override;
    int GetKeysStatus() { return board ? board->GetSwitchStatus() & 0xF0 : 0; }  // 1: not pressed
    int GetPowerSavePinStatus() { return 0; }

    int IncrementMechanicalCounter(short counter, unsigned long count) override;  // 1 to 8
    int ClearMechanicalCounter(int counter);                                      // 0 to 7
    bool isMechanicalCountersStatusReady() override { return boardAnswers && countersConnected; }
    int ClearMechanicalCounterError() override;

private:
    bool HasBoard() const;
    int LoadAccounting();
    void LoadBoard();

    void OnSwitchEdge(intptr_t edge, time_t time);
    void OnCountersFailed();
    void SendPendingPulses();
    bool StorePulses(const std::string& parameter, int64_t pulses);
    void WatchDoors();
    TowerLight WantedLight();
    void TellMaster(int stationEvent);
    void Log(unsigned type, const std::string& text);

    const TAccountingMaker makeAccounting;
    TGameDBSrv* pDatabase = nullptr;
    TGameClient* pGameClient = nullptr;
    TBets* pBets = nullptr;
    TAdminKeySystem* pKeys = nullptr;
    TGameSA* pGameSA = nullptr;
    brix2::TAppModule* pAccounting = nullptr;

    bool loaded = false;
    TCabinetSettings settings;
    unsigned stationNumber = 0;
    std::unique_ptr<cntswbatdrv::TDriver> board;
    TMechanicalCounters counters{
        [this](const std::string& name, int64_t pulses) { return StorePulses(name, pulses); }};
    bool boardAnswers = true;
    bool countersConnected = true;
    uint32_t doorTimer = 0;
    std::optional<TowerLight> lightSent;
};
