#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

#include "framework/app_gui_module.h"
#include "station/game/application/roulette_client.h"
#include "station/game/application/station_module.h"

class TGameDBSrv;
class TGameClient;
class THumanInputDevices;
class TSystemGUI;

// The screen that a build of the station is made for, and the wheels that it can draw.
struct TStationFormat {
    enum TGame { ALWAYS_DOUBLE_ZERO, AS_THE_DATABASE_SAYS };

    int ScreenWidth = 0;
    int ScreenHeight = 0;
    TGame Game = ALWAYS_DOUBLE_ZERO;
};

// The station program: Init stands in roulette_client_start.cpp, Run in roulette_client_loop.cpp.
class TRouletteClientObject : public TRouletteClient {
public:
    TRouletteClientObject(TStationFormat format, std::vector<TStationModule> modules);

    int Init() override;     // 0; -1; -17 when it was called before
    int Run() override;      // until the station is told to quit
    int Destroy() override;  // and the machine, unless a signal has ended the station
    int getFPS() override { return framesPerSecond; }
    bool SignalHandler(int signal) override;

    // Diagnostics, for whoever looks into a station.
    int MEM_INFO_2_FILE();
    int DEBUG_LOAD();

protected:
    int OnRequestValue(const std::string& userAddress, const std::string& name, std::string& value,
                       std::string& caption, std::string& description) override;
    int OnStoreValue(const std::string& userAddress, const std::string& name, const std::string& value,
                     const std::string& caption, const std::string& description, bool quiet) override;
    void OnWriteLog(const brix2::TLogEntry& entry, int entriesLeft) override;

private:
    // --- Start
    int LoadEnvironmentVariables();
    bool LoadDBConfiguration();
    bool ChooseGame();
    bool OpenDatabase();
    bool OpenVideo();
    bool OpenFonts();
    void OpenSounds();
    bool OpenScreen();
    void ShowLoadingPicture();
    void SetNumberFormat();
    bool OpenMasterLink();
    bool CreateModules();
    bool LoadRemainingModules();
    bool StartModule(const TStationModule& module);
    bool HasAllAnswers();
    int64_t ReadNumber(const std::string& address, const char* name, int defaultValue, const char* caption,
                       const char* description);
    std::string WheelText(const char* name, const std::string& defaultValue, const char* caption,
                          const char* description);
    void FlushLog() { TLogManager::Poll(); }

    // --- Main loop
    void StartPlaying();
    void HandleKey(SDLKey key);
    bool CallHome();
    void ShowText(const std::string& title, const std::string& text, const std::string& text2, int showMs);
    void RunFrame();
    void ShowTopLayer();
    brix2::TAppGuiModule* TopLayer() const;
    void CountFrame();

    void EndModules(TStationModule::TEnd when);
    void EndMachine();

    const TStationFormat format;
    const std::vector<TStationModule> moduleList;
    TGameDBSrv* pGameDBSrv = nullptr;
    bool logTransaction = false;  // opened by the log sink

    // Found when the loop starts; any of them may be missing.
    TGameClient* pGameClient = nullptr;
    THumanInputDevices* pHID = nullptr;
    TSystemGUI* pGUI = nullptr;
    brix2::TAppGuiModule* pHelp = nullptr;
    brix2::TAppGuiModule* pScreenSaver = nullptr;
    brix2::TAppGuiModule* pConsole = nullptr;
    brix2::TAppModule* pSystemDevices = nullptr;

    std::atomic<bool> isToldToEnd{false};  // by a signal
    bool endsInPowerOff = false;
    bool isRotated = true;
    bool isScreenStale = true;  // what it shows is no layer's picture
    const brix2::TAppGuiModule* shownLayer = nullptr;
    int framesPerSecond = 0;
    int frames = 0;  // since countStart
    uint32_t countStart = 0;
    int64_t MainRoutineDelayUs = 0;
};
