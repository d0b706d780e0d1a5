#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/app_gui_module.h"
#include "station/data/slides.h"

class TAdminKeySystem;
class TGameClient;
class TMoneyAcceptor;
class TSASModuleIF;
class TSystemDevices;
class TSystemGUI;

// Pictures over a station that nobody uses. The first touch only brings the game back. Module "ScreenSaver1".
class TScreenSaver : public brix2::TAppGuiModule {
public:
    int Load(void* data) override;
    int Unload() override;
    int Poll() override;
    int Ioctl(unsigned code, intptr_t data) override;
    void OnShow() override;
    void OnHide() override;

    int CurrentSlide() const { return currentSlide; }

private:
    void FindModules();
    bool IsStationIdle();
    void ShowFrame(int slide);

    TGameClient* pGameClient = nullptr;
    // Made after this module.
    TMoneyAcceptor* pMoneyAcceptor = nullptr;
    TAdminKeySystem* pAdminKeySystem = nullptr;
    TSystemDevices* pSystemDevices = nullptr;
    TSASModuleIF* pSAS = nullptr;  // only where there is such an accounting system
    TAppGuiModule* pCalibration = nullptr;
    TSystemGUI* pGUI = nullptr;

    std::vector<TSurface> slides;
    int currentSlide = 0;
    uint32_t lastSlideChange = 0;
    uint32_t lastActivity = 0;
    bool hasTouch = false;  // the one that brought the game back goes on
    uint32_t lastPress = 0;
    uint32_t idleTime = 0;  // ms without any event; 0: never
    // The pointer, while the pictures showed. Some screens tell of a touch by it first, and then press.
    std::optional<uint32_t> movedAt;
};
