#pragma once

#include <future>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/app_module.h"
#include "platform/usb_stick.h"
#include "station/data/commands/commanded_payout.h"
#include "station/data/commands/operator_command.h"
#include "station/data/gui_message_data.h"

class TGameClient;
class TGameDBSrv;
class TSystemGUI;

// Carries out what an operator or another station writes into this station's command directory, or what a USB
// stick brings: each command once. Module "FileCommandService1".
class TFileCmdSrv : public brix2::TAppModule {
public:
    explicit TFileCmdSrv(std::unique_ptr<platform::UsbStick> stick = std::make_unique<platform::UsbStick>());

    int Load(void* data) override;
    int Unload() override;
    int Poll() override;  // the command directory; 1 while it has not answered
    int Ioctl(unsigned, intptr_t) override { return 0; }

    void PollUSBStick();
    void Execute(const TOperatorCommand& command);

private:
    struct TStickContent {
        bool IsRead = false;
        std::optional<std::string> Line;  // none: it brings no command
        std::string FileMark;             // tells this file from another
    };
    struct TCommand {
        const char* Keyword;
        void (TFileCmdSrv::*Run)();
    };
    static const TCommand COMMANDS[];

    struct TLook {
        bool IsAway = false;
        std::vector<std::string> Lines;
        std::string StuckFile;  // could not be removed
    };
    static TLook EmptyDirectory(const std::string& directory);
    static TLook TakeFiles(const std::string& directory);
    void Look(TLook (*work)(const std::string&));
    int AwaitLook();

    static TStickContent ReadStick(platform::UsbStick& stick, const std::string& device,
                                   const std::string& mountPoint);
    void OnStickRead(const TStickContent& content);
    void OnStickOut();
    bool ReadStickMark(std::string& mark);
    bool StoreStickMark(const std::string& mark);

    void CalibrateTouch();
    void PayOut();
    void Restart();
    void Lock();
    void Unlock();
    void LockOutOfOrder();
    void UnlockOutOfOrder();
    void OpenExternalMemoryPanel();
    void OpenAdminMenu();
    void AskForPin();
    void StartUSBUpdate();
    void ShowMessage();
    void AcceptExternalMemory();
    void ResetExternalMemory();

    void Log(const std::string& text);

    TSystemGUI* GUI = nullptr;
    TGameDBSrv* GameDBSrv = nullptr;
    TGameClient* GameClient = nullptr;

    std::string directory;
    std::future<TLook> looking;
    std::string stuckFile;  // the last one that was told
    bool isDirectoryAway = false;
    TGUIMessageData MessageData;  // "SystemMessage" points here
    std::string PinCode;          // of the last command that brought one
    std::string PinRights = std::string(ATTENDANT_RIGHTS, 'n');
    int64_t PayoutOrder = 0;
    std::unique_ptr<TCommandedPayout> payout;

    const std::unique_ptr<platform::UsbStick> stick;
    std::future<TStickContent> reading;
    bool StickDone = false;      // this one was read
    bool isMarkCleared = false;  // and there was none since
};
