#include "station/data/commands/file_cmd_srv.h"

#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <utility>
#include <vector>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/run_aside.h"
#include "station/data/commands/command_file.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/data/memory_pack/external_memory_spain.h"
#include "station/devices/human_input_devices.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/system_gui.h"

using namespace brix2;
namespace fs = std::filesystem;

namespace {

constexpr uint32_t POLL_MS = 5000;
constexpr uint32_t ANSWER_MS = 100;
constexpr uint32_t STICK_ANSWER_MS = 500;
constexpr uint32_t MESSAGE_MS = 10000;
constexpr char STICK_FILE[] = "/.roulette.cmd";
const std::string STICK_MARK = "STICK_COMMAND_DONE";

std::vector<fs::path> FilesOf(const std::string& directory, std::error_code& error) {
    std::vector<fs::path> files;
    for (fs::directory_iterator entry(directory, error); !error && entry != fs::directory_iterator();
         entry.increment(error))
        files.push_back(entry->path());
    return files;
}

}  // namespace

const TFileCmdSrv::TCommand TFileCmdSrv::COMMANDS[] = {
    {"TOUCH_CALIB", &TFileCmdSrv::CalibrateTouch},
    {"PAYOUT", &TFileCmdSrv::PayOut},
    {"RESTART", &TFileCmdSrv::Restart},
    {"LOCK", &TFileCmdSrv::Lock},
    {"UNLOCK", &TFileCmdSrv::Unlock},
    {"OUT_OF_ORDER_LOCK", &TFileCmdSrv::LockOutOfOrder},
    {"OUT_OF_ORDER_UNLOCK", &TFileCmdSrv::UnlockOutOfOrder},
    {"OPEN_EXTERNAL_MEMORY_PANEL", &TFileCmdSrv::OpenExternalMemoryPanel},
    {"OPEN_ADMIN_MENU_ROOT_GRANTS", &TFileCmdSrv::OpenAdminMenu},
    {"OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN", &TFileCmdSrv::AskForPin},
    {"AUTO_START_USB_UPDATE", &TFileCmdSrv::StartUSBUpdate},
    {"SHOW_MESSAGEBOX", &TFileCmdSrv::ShowMessage},
    {"ACCEPT_EXTERNAL_MEMORY_SN", &TFileCmdSrv::AcceptExternalMemory},
    {"RESET_EXTERNAL_MEMORY", &TFileCmdSrv::ResetExternalMemory},
};

TFileCmdSrv::TFileCmdSrv(std::unique_ptr<platform::UsbStick> stick) : stick(std::move(stick)) {}

int TFileCmdSrv::Load(void*) {
    GameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    GameClient = pApplication->FindModule<TGameClient>("GameClient1");
    GUI = pApplication->FindModule<TSystemGUI>("GUI1");
    if (!GameDBSrv || !GameClient || !GUI) return -1;

    directory = pApplication->GetParam("OldGamesDir")->AsString() + "/CMD/";
    Look(EmptyDirectory);
    const auto fromEnvironment = [this](const char* variable, const char* name, const char* usual) {
        if (!std::getenv(variable) || pApplication->LoadParamFromEnvironment(variable, name) != 0)
            pApplication->SetParam(name, usual);
    };
    fromEnvironment("EXPORT_USB_KEY_DEV_NAME", "ExportUSBDevName", "");
    fromEnvironment("EXPORT_USB_KEY_MOUNT_POINT", "ExportUSBMountPoint", "/mnt/tmp1");

    pApplication->RunEvery(POLL_MS, this, &TFileCmdSrv::Poll, "TAppModule::Poll, 5000");
    pApplication->RunEvery(POLL_MS, this, &TFileCmdSrv::PollUSBStick, "TAppModule::PollUSBStick, 5000");
    payout = std::make_unique<TCommandedPayout>(*GameDBSrv, *GameClient);
    return 0;
}

int TFileCmdSrv::Unload() {
    if (reading.valid()) reading.wait();
    payout.reset();
    return 0;
}

void TFileCmdSrv::Log(const std::string& text) {
    pApplication->WriteLog(LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO, text);
}

// --- The command directory

// What was meant for the station before it went down, a restart for example, is no longer wanted.
TFileCmdSrv::TLook TFileCmdSrv::EmptyDirectory(const std::string& directory) {
    std::error_code error;
    for (const fs::path& file : FilesOf(directory, error)) {
        if (fs::symlink_status(file, error).type() != fs::file_type::directory) fs::remove(file, error);
    }
    return {};
}

TFileCmdSrv::TLook TFileCmdSrv::TakeFiles(const std::string& directory) {
    TLook look;
    std::error_code error;
    const std::vector<fs::path> files = FilesOf(directory, error);
    if (error) {
        fs::create_directories(directory, error);
        look.IsAway = bool(error);
        return look;
    }
    for (const fs::path& file : files) {
        if (IsCommandFileBusy(file.filename()) ||
            fs::symlink_status(file, error).type() == fs::file_type::directory)
            continue;
        if (auto line = TakeCommandFile(file))
            look.Lines.push_back(std::move(*line));
        else
            look.StuckFile = file;
    }
    return look;
}

int TFileCmdSrv::Poll() {
    if (!Enabled) return -1;
    if (looking.valid()) return AwaitLook();
    Look(TakeFiles);
    return 1;
}

// The directory may lie on another machine, and the game can't wait for that.
void TFileCmdSrv::Look(TLook (*work)(const std::string&)) {
    looking = platform::RunAside([work, place = directory] { return work(place); });
    pApplication->RunOnceAfter(ANSWER_MS, this, &TFileCmdSrv::AwaitLook, "TFileCmdSrv::AwaitLook, 100");
}

int TFileCmdSrv::AwaitLook() {
    if (!looking.valid()) return 0;
    if (!platform::HasAnswered(looking)) return 1;
    const TLook look = looking.get();
    if (!std::exchange(isDirectoryAway, look.IsAway) && look.IsAway)
        std::printf("FileCommandService: Can not open directory %s\n", directory.c_str());
    for (const std::string& line : look.Lines) Execute(ParseOperatorCommand(line));
    if (!look.StuckFile.empty() && look.StuckFile != stuckFile) {
        stuckFile = look.StuckFile;
        pApplication->WriteLog(LS_OPERATOR_ACTIVITY | LT_ERROR,
                               stuckFile + " can not be taken as a command and is not carried out.");
    }
    return 0;
}

// --- The stick

TFileCmdSrv::TStickContent TFileCmdSrv::ReadStick(platform::UsbStick& stick, const std::string& device,
                                                  const std::string& mountPoint) {
    std::puts("checking if usb is connected - YES, trying to mount..");
    TStickContent content;
    // An update may keep it for minutes, for which a station that restarts would stand still.
    const std::unique_lock alone(platform::UsbStick::InUse, std::try_to_lock);
    if (!alone) return content;
    if (stick.Mount(device, mountPoint) != 0) {
        std::printf("MOUNT ERROR for %s on %s\n", device.c_str(), mountPoint.c_str());
        return content;
    }
    std::puts("MOUNT OK, checking for file .roulette.cmd...");
    content.IsRead = true;
    const std::string path = mountPoint + STICK_FILE;
    content.Line = ReadCommandFile(path);
    struct stat status {};
    if (content.Line && lstat(path.c_str(), &status) == 0)
        content.FileMark = std::to_string(status.st_mtime) + " " + std::to_string(status.st_size);
    std::puts(stick.Unmount(mountPoint) ? "UMOUNT OK" : "UMOUNT FAILED");
    return content;
}

// A worn stick may take half a minute, for which the game can't stand still.
void TFileCmdSrv::PollUSBStick() {
    if (reading.valid()) {
        if (reading.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            OnStickRead(reading.get());
        return;
    }
    const std::string device = pApplication->GetParam("ExportUSBDevName")->AsString();
    const std::string mountPoint = pApplication->GetParam("ExportUSBMountPoint")->AsString();
    if (!stick->IsInserted(device, mountPoint)) {
        OnStickOut();
        return;
    }
    if (StickDone) return;
    reading = std::async(std::launch::async, ReadStick, std::ref(*stick), device, mountPoint);
    pApplication->RunOnceAfter(STICK_ANSWER_MS, this, &TFileCmdSrv::PollUSBStick,
                               "TAppModule::PollUSBStick, 500");
}

// The command is marked as done before it is carried out: a stick that stays in must not restart the station
// for ever.
void TFileCmdSrv::OnStickRead(const TStickContent& content) {
    if (!content.IsRead) return;
    if (content.Line) {
        std::string mark;
        if (!ReadStickMark(mark)) return;
        if (mark != content.FileMark) {
            if (!StoreStickMark(content.FileMark)) return;
            std::puts("FILE FOUND, executing command...");
            if (const auto command = ParseStickCommand(*content.Line)) Execute(*command);
        }
    }
    isMarkCleared = false;
    StickDone = true;
}

void TFileCmdSrv::OnStickOut() {
    StickDone = false;
    std::string mark;
    if (!isMarkCleared && ReadStickMark(mark)) isMarkCleared = mark.empty() || StoreStickMark("");
}

bool TFileCmdSrv::ReadStickMark(std::string& mark) {
    return GameDBSrv->_GetParamForIP(pApplication->GetParam("ClientIP")->AsString(), STICK_MARK, nullptr,
                                     &mark, nullptr, nullptr, DEFAULT_LANGUAGE) != RET_GENERAL_ERROR;
}

bool TFileCmdSrv::StoreStickMark(const std::string& mark) {
    const std::string station = pApplication->GetParam("ClientIP")->AsString();
    return GameDBSrv->_SetParam(station, station, STICK_MARK, std::nullopt, mark.c_str(), nullptr, nullptr,
                                DEFAULT_LANGUAGE, false) >= 0;
}

// --- The commands

void TFileCmdSrv::Execute(const TOperatorCommand& command) {
    if (!command.Message.empty()) MessageData.set(command.Message, MESSAGE_MS);
    if (!command.Pin.empty()) {
        PinCode = command.Pin;
        PinRights = command.Rights;
    }
    PayoutOrder = command.PayoutOrder;
    const std::string keyword = MyUtils::ToUppercase(command.Keyword);
    const std::string logged = LoggedCommand(command.Keyword);
    Log("Command " + logged + " recived from File");
    for (const TCommand& known : COMMANDS) {
        if (keyword == known.Keyword) {
            (this->*known.Run)();
            return;
        }
    }
    pApplication->WriteLog(LS_OPERATOR_ACTIVITY | LT_ERROR, "Unknown command " + logged + ".");
}

void TFileCmdSrv::CalibrateTouch() {
    if (auto* devices = pApplication->FindModule<THumanInputDevices>("HID1"))
        devices->StartTouchCalibration();
}

void TFileCmdSrv::PayOut() {
    payout->Start(PayoutOrder);
}

void TFileCmdSrv::Restart() {
    Log("Restarting playboard...");
    pApplication->PostSDLKeyboardEvent(true, SDLK_ESCAPE, KMOD_NONE);
}

void TFileCmdSrv::Lock() {
    Log("Station is going to LOCK PLAY...");
    GameClient->LockClient(LOCK_HANDPAY_REQUESTED);
}

void TFileCmdSrv::Unlock() {
    Log("Station is going to UNLOCK PLAY...");
    GameClient->UnlockClient();
}

// Unlocking looks at OUT_OF_ORDER and locks again by it. It would call off a hand pay, or a transfer: these
// unlock by themselves when they are done.
void TFileCmdSrv::LockOutOfOrder() {
    Log("Station is going to OUT OF ORDER lock...");
    pApplication->SetParam("OUT_OF_ORDER", 1, true);
    const int lock = GameClient->GetClientLock();
    if (lock != LOCK_HANDPAY_PENDING && lock != LOCK_TRANSACTION) GameClient->UnlockClient();
}

void TFileCmdSrv::UnlockOutOfOrder() {
    Log(GameClient->GetClientLock() == LOCK_OUT_OF_ORDER
            ? "Station is going from OUT OF ORDER lock to OPERATIONAL state..."
            : "Station is going only to UNLOCK PLAY, because it is not in OUT OF ORDER LOCK...");
    pApplication->SetParam("OUT_OF_ORDER", 0, true);
    GameClient->UnlockClient();
}

void TFileCmdSrv::OpenExternalMemoryPanel() {
    pApplication->GenerateAction(Action::OnShowExternalMemory);
}

void TFileCmdSrv::OpenAdminMenu() {
    pApplication->GenerateAction(Action::RequestOpenAdminMenuWithFullAccess);
}

void TFileCmdSrv::AskForPin() {
    GUI->AuthenticateWithPin(PinCode, PinRights);
}

void TFileCmdSrv::StartUSBUpdate() {
    pApplication->GenerateAction(Action::OnUSBUpdateRequest);
}

void TFileCmdSrv::ShowMessage() {
    pApplication->GenerateAction(Action::SystemMessage, reinterpret_cast<intptr_t>(&MessageData));
}

void TFileCmdSrv::AcceptExternalMemory() {
    Log("Accepting current external memory serial number...");
    if (auto* memory = pApplication->FindModule<TExternalMemorySpain>("ExternalMemorySpain1"))
        memory->AcceptCurrentMemorySerialNumber();
}

void TFileCmdSrv::ResetExternalMemory() {
    Log("Reset current external memory to 0 values...");
    if (auto* memory = pApplication->FindModule<TExternalMemorySpain>("ExternalMemorySpain1")) {
        memory->EraseEeprom();
        memory->ReadFromEeprom();
    }
}
