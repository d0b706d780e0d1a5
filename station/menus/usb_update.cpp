#include "station/menus/usb_update.h"

#include "framework/application.h"
#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "platform/machine.h"
#include "platform/run_aside.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/application/roulette_client.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr uint32_t LOOK_EVERY_MS = 1000;
constexpr uint32_t AWAIT_MS = 100;
constexpr int NO_STICK_MS = 3000;
constexpr int RESULT_MS = 6000;
constexpr uint32_t ASK_EVERY_MS = 1000;
constexpr uint32_t ANSWER_MS = 10;  // what the screen can wait for the shared folder; else it is asked again
constexpr uint32_t LONGEST_INSTALLATION_MS = 10 * 60 * 1000;
constexpr TInstallAnswer NOT_LOADED = {"not_loaded", false, "The USB Package was not loaded.",
                                       "Load it at the attendant's menu to read why."};
constexpr TInstallAnswer NO_ANSWER = {"no_answer", false, "The master has not told how the update ended.",
                                      "Look whether it is installed."};

std::string NetworkAddress() {
    return pApp->GetParam("realClientIP")->AsString();
}

void Drop(const std::string& package) {
    platform::HasAnswered(platform::RunAside([package] { DropPackage(package); }), ANSWER_MS);
}

}  // namespace

TUsbUpdate::TUsbUpdate(TMenuPanelBase& menu, std::shared_ptr<platform::UsbStick> stick)
    : menu(menu), stick(std::move(stick)) {
    before = platform::RunAside([station = NetworkAddress()] { return PackageBeforeStart(station); });
    AwaitPackageBefore();
}

TUsbUpdate::~TUsbUpdate() {
    pApp->RemoveTimedTasks(this);
    isRunning = false;
}

bool TUsbUpdate::HasStick() {
    const uint32_t now = platform::Ticks();
    if (!lastLook || now - *lastLook >= LOOK_EVERY_MS) {
        lastLook = now;
        hasStick = stick->IsInserted(pApp->GetParam("ExportUSBDevName")->AsString(),
                                     pApp->GetParam("ExportUSBMountPoint")->AsString());
    }
    return hasStick;
}

void TUsbUpdate::AwaitPackageBefore() {
    if (!platform::HasAnswered(before, ANSWER_MS)) {
        pApp->RunOnceAfter(ASK_EVERY_MS, this, &TUsbUpdate::AwaitPackageBefore,
                           "TUsbUpdate::AwaitPackageBefore, 1000");
        return;
    }
    const TPackageBefore package = before.get();
    if (!package.Folder.empty()) Follow(package.Folder, package.AgeMs);
}

int TUsbUpdate::Start() {
    if (isRunning) return menu.ShowMessage("", "AN UPDATE IS RUNNING!", "", RESULT_MS), -1;
    if (before.valid()) return menu.ShowError("The shared folder does not answer."), -1;
    menu.HideMessage();  // that of the last one
    int64_t allowsUnsigned = 0;
    isSettingKnown =
        TPanelBase::pDBSrv->ReadOrAddParamPS(
            StationAddress(), "ALLOW_UNSIGNED_UPDATE_PACKAGES", &allowsUnsigned, nullptr, 0, nullptr,
            "Allow Unsinged Update Packages",
            "Ali dovolimo attendant-u namestitev nepodpisanih paketov iz USB kljucev na postaji.",
            PARAMETER_LANGUAGE) >= 0;
    fetching = platform::RunAside(
        [stick = stick, allowsUnsigned, device = pApp->GetParam("ExportUSBDevName")->AsString(),
         place = pApp->GetParam("ExportUSBMountPoint")->AsString(), station = NetworkAddress()] {
            return FetchUpdatePackage(*stick, device, place, allowsUnsigned != 0, station);
        });
    isRunning = true;
    AwaitPackage();
    return 0;
}

void TUsbUpdate::AwaitPackage() {
    if (!platform::HasAnswered(fetching)) {
        pApp->RunOnceAfter(AWAIT_MS, this, &TUsbUpdate::AwaitPackage, "TUsbUpdate::AwaitPackage, 100");
        return;
    }
    const TFetchedPackage package = fetching.get();
    isRunning = false;
    Report(package);
    // The menu may have been closed meanwhile, or a stick's command has begun it.
    const bool hasFailed = !isRunning && package.Outcome != TFetchedPackage::DONE_BY_STATION;
    if (hasFailed && !menu.isVisible()) TellEnd(NOT_LOADED);
}

void TUsbUpdate::Report(const TFetchedPackage& package) {
    constexpr char NO_DATA[] = "USB does not contain valid data.";
    switch (package.Outcome) {
        case TFetchedPackage::DONE_BY_STATION:
            return;
        case TFetchedPackage::NOT_MOUNTED:
            return menu.ShowMessage("ERROR", "Can not connect with USB device.",
                                    "Result = " + std::to_string(package.MountStatus), NO_STICK_MS);
        case TFetchedPackage::NO_SIGNED_PACKAGE:
            if (!isSettingKnown) return menu.ShowDatabaseError();
            return menu.ShowMessage("ERROR:", "Unsinged packages are not enabled.", NO_DATA, RESULT_MS);
        case TFetchedPackage::NO_PACKAGE:
            return menu.ShowMessage("ERROR:", "Unsinged packages are enabled, but still", NO_DATA, RESULT_MS);
        case TFetchedPackage::NOT_COPIED:
            return menu.ShowMessage("ERROR:", "", "Error copying file from USB to roulette.", RESULT_MS);
        case TFetchedPackage::COPIED:
            return HandOver(package);
    }
}

void TUsbUpdate::HandOver(const TFetchedPackage& package) {
    const bool isInstalledAtRoot = platform::IsCabinet() && platform::InstalledPath("/data") == "/data";
    const auto script =
        InstallScript(package, NetworkAddress(), isInstalledAtRoot ? "" : "\"$INSTALL_ROOT\"");
    if (!script) return menu.ShowError("The station's address is not valid.");
    if (!IsSentToMaster(menu, whclientdrv::ExecuteBashScriptDetach(MasterLink(), GuardedScript(*script))))
        return Drop(package.Folder);
    menu.ShowMessage("", "Thank you. You may remove the USB stick NOW.",
                     "Please allow 1 minute for the USB Package to install.", RESULT_MS);
    Follow(package.Folder);
}

void TUsbUpdate::Follow(const std::string& package, uint32_t ageMs) {
    folder = package;
    handedOver = platform::Ticks() - ageMs;
    isRunning = true;
    AskAgain();
}

void TUsbUpdate::AwaitAnswer() {
    if (!answering.valid())
        answering = platform::RunAside([package = folder] { return TakeInstallAnswer(package); });
    if (!platform::HasAnswered(answering, ANSWER_MS)) return AskAgain();
    if (const TInstallAnswer* answer = answering.get()) return TellEnd(*answer);
    if (platform::Ticks() - handedOver > LONGEST_INSTALLATION_MS) return Drop(folder), TellEnd(NO_ANSWER);
    AskAgain();
}

void TUsbUpdate::AskAgain() {
    pApp->RunOnceAfter(ASK_EVERY_MS, this, &TUsbUpdate::AwaitAnswer, "TUsbUpdate::AwaitAnswer, 1000");
}

void TUsbUpdate::TellEnd(const TInstallAnswer& answer) {
    isRunning = false;
    pApp->WriteLog(answer.IsInstalled ? OPERATOR_NOTE : OPERATOR_WARNING, answer.Text);
    untold = &answer;
    TellWhenSeen();
}

void TUsbUpdate::TellWhenSeen() {
    if (!untold) return;
    if (TellAttendant(menu, untold->IsInstalled ? "SUCCESS!" : "ERROR:", untold->Text, untold->Text2))
        untold = nullptr;
    else
        pApp->RunOnceAfter(ASK_EVERY_MS, this, &TUsbUpdate::TellWhenSeen, "TUsbUpdate::TellWhenSeen, 1000");
}
