#pragma once

#include <string>

#include "station/sas/sas_module.h"

class TGameDBSrv;

// The parameters of "SystemDevices1".
struct TCabinetSettings {
    int LockingDoors = 0;  // a bit for each
    bool LockOnCounterError = false;

    int OnlineSystemType = 0;
    TSASInitData OnlineSystem;

    int IOBoardType = 0;
    std::string IOBoardPort;
    // Only with an I/O board
    int ToggleTimeMs = 0;
    bool SenseConnect = false;
    int Divisor = 1;
    int DivisorMask = 0;
    bool ClearPulsesToGo = false;
};

TCabinetSettings ReadCabinetSettings(TGameDBSrv& database, const std::string& address);

// The parameter by which another device of the station has this port; empty for a port of its own.
std::string PortTakenBy(TGameDBSrv& database, const std::string& address, const std::string& port);
