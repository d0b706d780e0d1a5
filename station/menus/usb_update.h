#pragma once

#include <future>
#include <memory>
#include <optional>

#include "platform/usb_stick.h"
#include "station/gui/panels/menu_panel_base.h"
#include "station/menus/update_package.h"

// Takes an update package from the USB stick and has the master install it. The game goes on meanwhile.
class TUsbUpdate {
public:
    TUsbUpdate(TMenuPanelBase& menu, std::shared_ptr<platform::UsbStick> stick);
    ~TUsbUpdate();

    bool HasStick();  // as it was up to a second ago
    int Start();      // -1 while the last one still runs; the menu's message box tells how it ends
    static bool IsRunning() { return isRunning; }

private:
    void AwaitPackage();
    void Report(const TFetchedPackage& package);
    void HandOver(const TFetchedPackage& package);
    void AwaitPackageBefore();
    void Follow(const std::string& package, uint32_t ageMs = 0);
    void AskAgain();
    void AwaitAnswer();
    void TellEnd(const TInstallAnswer& answer);
    void TellWhenSeen();

    TMenuPanelBase& menu;
    const std::shared_ptr<platform::UsbStick> stick;
    // Not joined: the installation's script may last for minutes, or itself wait for the station's end.
    std::future<TFetchedPackage> fetching;
    inline static bool isRunning = false;
    std::future<TPackageBefore> before;
    std::future<const TInstallAnswer*> answering;
    std::string folder;  // of the package that the master has
    uint32_t handedOver = 0;
    const TInstallAnswer* untold = nullptr;
    bool isSettingKnown = false;  // whether unsigned packages are allowed
    bool hasStick = false;
    std::optional<uint32_t> lastLook;
};
