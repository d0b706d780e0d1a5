#pragma once

#include <memory>
#include <string>

#include "framework/application.h"
#include "link/server/rpcsrv.h"
#include "master/database_care.h"
#include "master/drivers/cover_guard.h"
#include "master/drivers/smsserver.h"
#include "master/game/rgsa_object.h"
#include "master/gmcounters.h"
#include "master/jackpot/jackpot_server.h"
#include "platform/machine_lock.h"

// The master program: starts everything in order, runs the main loop and ends everything in order.
class TWheelhostObject : public brix2::TApplication {
public:
    TWheelhostObject();

    int Init() override;  // 0, or -1
    int Run() override;
    int Destroy() override;

    // After Destroy: restarts the machine or switches it off when that was asked for.
    void CarryOutPowerRequest();

protected:
    void OnWriteLog(const brix2::TLogEntry& entry, int entriesLeft) override;

    // The steps of the start. Another build of the program does some of them in its own way.
    virtual int LoadEnvironmentVariables();  // -1 when a required one is missing
    virtual void PrintSettings();
    virtual int InitDBConsole();
    virtual int RegisterInstance();
    virtual void SignOff();
    virtual void PrintRouletteName(const std::string& name);
    virtual void PrintInitialized();
    virtual int ServedPort();  // 0 when there is none, or none is known yet
    virtual int InitRPCServer();
    virtual TVCBDriver* NewBoardDriver();  // of the version 3 board
    virtual TRGSAObject* NewGameModule() { return new TRGSAObject; }
    virtual TJackpotServer* NewJackpotServer();

    int InitSDL();
    int InitLogMan();
    int InitCBDriver();
    int InitCoupolaGuard();
    int InitGameMan();
    int InitMCounters();
    int InitSMSModule();

    // Copies a variable of the environment, or the default, into a parameter.
    void LoadOrDefault(const char* variable, const char* name, const char* byDefault);
    bool StartRPCServer(int port, rpcsrv::TSettings settings);

    std::string TagName = "current";
    std::unique_ptr<TCoverGuard> hCoupolaGuard;  // empty when the cover has no guard
    smsserver::TMyData* hSMSSrv = nullptr;
    gmcounters::TMyData* hGMCounters = nullptr;
    rpcsrv::TMyData* hRpcSrv = nullptr;

private:
    int Start();
    bool IsPortFree();
    bool TakeDatabase();
    bool TakeBoard(const std::string& port);
    int GiveUpWithoutSettings();
    void SetClock();
    void ReadRouletteName();
    void CareForDatabase();
    bool DestroyModule(const char* name);

    // Two masters on one of them would play two games with one ball.
    platform::MachineLock databaseLock, boardLock;
    TDatabaseCare databaseCare;
    bool logTransaction = false;
    int powerRequest = -1;
};

// The program's whole life; its exit status.
int RunWheelhost(std::unique_ptr<TWheelhostObject> application);
