#pragma once

#include <string>

#include "master/wheelhost_object.h"

// The master program for wheels in the field that still run the older master: each class in this folder does
// only what that one does in its own way.
class TLegacyWheelhost : public TWheelhostObject {
public:
    TLegacyWheelhost();
    void PrintUsage() override;

protected:
    int LoadEnvironmentVariables() override;
    void PrintSettings() override;
    int InitDBConsole() override;
    // The database knows no instances of this master.
    int RegisterInstance() override { return 0; }
    void SignOff() override {}
    void PrintRouletteName(const std::string& name) override;
    void PrintInitialized() override;
    int ServedPort() override;
    int InitRPCServer() override;  // 0 also when it is switched off

    TVCBDriver* NewBoardDriver() override;
    TRGSAObject* NewGameModule() override;
    TJackpotServer* NewJackpotServer() override;

private:
    bool IsRPCEnabled();
    int RPCPort();
};
